// The player's switches for sound effects, music and vibration.
#include "src/audio/kiv_wise.h"

#include "platform/engine/device/vibrator.h"

// Passes the stored values through the setters, since a freshly started engine knows nothing of
// them. A switch that was never stored counts as on.
void KivWise::loadSwitches()
{
    switches.setup("_2021_02_27_KivWise", false);
    switches.loadData();
    setBGMEnable(isBGMEnable());
    setSFXEnable(isSFXEnable());
    setVibrateEnable(isVibrateEnable());
}

// Forced, so that quick toggling is not held back by an earlier post that still plays.
void KivWise::setSFXEnable(bool on)
{
    postEvent(on ? "unmuteSFX" : "muteSFX", true);
    switches.set(Slot::Effects, on);
}

void KivWise::setBGMEnable(bool on)
{
    postEvent(on ? "unmuteBGM" : "muteBGM", true);
    switches.set(Slot::Music, on);
}

void KivWise::setVibrateEnable(bool on)
{
    vestra::Vibrator::getInstance()->setEnable(on);
    switches.set(Slot::Vibration, on);
}
