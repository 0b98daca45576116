// Sounds of the user interface by event name. A piece of music has two events: its name with "start" and with "end".
#pragma once

#include <string>

namespace kivutils {

class CtlAudioMgr {
public:
    static CtlAudioMgr* getInstance();

    void playEffect(const std::string& eventName);
    void playMusic(const std::string& name);
    void stopMusic();

    // The player's switches, stored for the settings; they silence nothing here.
    bool getSoundEnabled();
    bool getMusicEnabled();
    void setSoundEnabled(bool on);
    void setMusicEnabled(bool on);

private:
    std::string currentMusic;
};

}
