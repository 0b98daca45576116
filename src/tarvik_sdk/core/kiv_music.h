// Decides when the game's music gives way to an ad or to another application's music, and when the ads are muted.
#pragma once

#include "platform/engine/object/callbacks.h"

namespace tarvik {

class KivMusicDelegate : public vestra::Watchable {
public:
    virtual ~KivMusicDelegate() = default;
    virtual void pauseGameMusic() = 0;
    virtual void resumeGameMusic() = 0;
    virtual bool isGameMuted() = 0;
};

class KivMusic {
public:
    static KivMusic* getInstance();
    KivMusic() { _init(); }

    void onGameLaunch();
    void onAppBecomeActive();
    void onAdShowStart();
    void onAdShowClosed();
    bool isCanPlayGameMusic() const { return !otherAppMusicPlaying || playWithOtherAppMusic; }

    vestra::Watched<KivMusicDelegate> delegate;
    bool playWithOtherAppMusic = false;
    bool enabled = true;

private:
    void _init();
    bool _isGameMuted() const { return delegate && delegate->isGameMuted(); }
    void _check3rdAppMusicStatus();
    void _setupGameMusicStatus();
    void _delegatePauseGameMusic();
    void _delegateResumeGameMusic();
    void _setAdMuted(bool mute);

    bool otherAppMusicPlaying = false; // when it was last looked at
};

}
