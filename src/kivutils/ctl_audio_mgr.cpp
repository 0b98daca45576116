/*
 * Passes sounds of the user interface to KivWise as named events and remembers which piece of
 * music was asked for last. The player's two switches live in the user defaults and take no part
 * in playing.
 */
#include "src/kivutils/ctl_audio_mgr.h"

#include "platform/base/singleton.h"
#include "platform/engine/file/user_defaults.h"
#include "src/audio/kiv_wise.h"

using vestra::UserDefaults;

namespace kivutils {

namespace {
constexpr const char* soundKey = "user.sound.switch";
constexpr const char* musicKey = "user.music.switch";
}

CtlAudioMgr* CtlAudioMgr::getInstance()
{
    return os::singleton<CtlAudioMgr>([] { return new CtlAudioMgr; });
}

void CtlAudioMgr::playEffect(const std::string& eventName) { KivWise::getInstance()->postEvent(eventName, true); }

void CtlAudioMgr::playMusic(const std::string& name)
{
    // stopMusic() builds its event from this name: "menu" posts "menustart" here and "menuend"
    // there.
    currentMusic = name;
    playEffect(name + "start");
}

void CtlAudioMgr::stopMusic() { playEffect(currentMusic + "end"); }

// Both switches count as on until the player has stored a choice.
bool CtlAudioMgr::getSoundEnabled() { return UserDefaults::getInstance()->getBoolForKey(soundKey, true); }
bool CtlAudioMgr::getMusicEnabled() { return UserDefaults::getInstance()->getBoolForKey(musicKey, true); }
void CtlAudioMgr::setSoundEnabled(bool on) { UserDefaults::getInstance()->setBoolForKey(soundKey, on); }
void CtlAudioMgr::setMusicEnabled(bool on) { UserDefaults::getInstance()->setBoolForKey(musicKey, on); }

}
