/*
 * Passes the settings' questions and switches on to the sound engine and the SDK, and builds or
 * removes the settings button as the player moves between tabs. The switches are read from KivWise
 * each time, with no copy kept here. AudioEngine has a switch of its own, which setUp() and
 * setSoundEffectEnable() keep equal to the sound effect switch.
 */
#include "src/marbo_proj/settings/setting_adapter.h"

#include "platform/engine/device/audio_engine.h"
#include "src/audio/kiv_wise.h"
#include "src/tarvik_sdk/core/tarvik_sdk.h"

namespace z5 {

void z5SettingAdapter::setUp() { vestra::AudioEngine::setEnabled(getSoundEffectEnable()); }

void z5SettingAdapter::onTabChange(z5NavTabType, z5NavTabType to)
{
    // Moving to another tab than these two leaves the button and the music as they are.
    if (to == z5NavTabType::home)
        settings.initSettingEntrance();
    else if (to == z5NavTabType::none)
        settings.destorySettingEntrance();
}

bool z5SettingAdapter::getMusicEnable() { return KivWise::getInstance()->isBGMEnable(); }

void z5SettingAdapter::setMusicEnable(bool on) { KivWise::getInstance()->setBGMEnable(on); }

bool z5SettingAdapter::getSoundEffectEnable() { return KivWise::getInstance()->isSFXEnable(); }

void z5SettingAdapter::setSoundEffectEnable(bool on)
{
    KivWise::getInstance()->setSFXEnable(on);
    vestra::AudioEngine::setEnabled(on); // It plays the sounds that are in no bank.
}

bool z5SettingAdapter::getVibrateEnable() { return KivWise::getInstance()->isVibrateEnable(); }

void z5SettingAdapter::setVibrateEnable(bool on) { KivWise::getInstance()->setVibrateEnable(on); }

bool z5SettingAdapter::isPraivecyVisible() { return TarvikSdk::getInstance()->isPrivacySettingsButtonEnabled(); }

void z5SettingAdapter::showPrivacy() { TarvikSdk::getInstance()->showGDPRPrivacySettings(); }

}
