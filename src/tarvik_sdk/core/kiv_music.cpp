/*
 * Compares whether another application plays music with what was last noted, and pauses or resumes
 * the game through the delegate and mutes the ads through their service. The four event methods do
 * nothing while enabled is false.
 */
#include "src/tarvik_sdk/core/kiv_music.h"

#include "platform/base/singleton.h"
#include "src/tarvik_sdk/bridge/tarvik_platform.h"
#include "src/tarvik_sdk/services.h"

namespace tarvik {

KivMusic* KivMusic::getInstance() { return os::singleton<KivMusic>(); }

void KivMusic::onGameLaunch()
{
    if (enabled)
        _setAdMuted(_isGameMuted() || TarvikPlatform::is3rdAppMusicPlaying());
}

void KivMusic::onAppBecomeActive()
{
    if (enabled && TarvikPlatform::is3rdAppMusicPlaying() != otherAppMusicPlaying)
        _check3rdAppMusicStatus();
}

void KivMusic::onAdShowStart()
{
    if (enabled)
        _delegatePauseGameMusic();
}

void KivMusic::onAdShowClosed()
{
    if (enabled)
        _setupGameMusicStatus();
}

void KivMusic::_init() { otherAppMusicPlaying = TarvikPlatform::is3rdAppMusicPlaying(); }

void KivMusic::_check3rdAppMusicStatus()
{
    _setupGameMusicStatus();
    const bool playing = TarvikPlatform::is3rdAppMusicPlaying();
    if (playing == otherAppMusicPlaying)
        return;
    _setAdMuted(playing);
    otherAppMusicPlaying = playing;
}

void KivMusic::_setupGameMusicStatus()
{
    if (TarvikPlatform::is3rdAppMusicPlaying() && !playWithOtherAppMusic)
        _delegatePauseGameMusic();
    else
        _delegateResumeGameMusic();
}

void KivMusic::_delegatePauseGameMusic()
{
    if (delegate)
        delegate->pauseGameMusic();
}

void KivMusic::_delegateResumeGameMusic()
{
    // A game that the player has muted stays silent when an ad closes or the other music stops.
    if (delegate && !_isGameMuted())
        delegate->resumeGameMusic();
}

void KivMusic::_setAdMuted(bool mute)
{
    // Muting passes at once, but ads get their sound back only if the game itself is not muted.
    if (mute || !_isGameMuted())
        services().ads->setMuteAd(mute);
}

}
