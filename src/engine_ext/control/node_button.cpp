/*
 * Gives a zooming control sounds and lets a press lapse when the finger strays. Both touch
 * handlers consult isTooFar: near touches go on to the base class, while far ones are reported
 * here as a drag out or a release outside. willReport picks the sound by event, so a press given
 * up that way has no release sound.
 */
#include "src/engine_ext/control/node_button.h"

bool EXControlButton::init()
{
    if (!ZoomingControl::init())
        return false;
    setOpacityModifyRGB(true);
    return true;
}

namespace quendo {

void KIVNodeButton::setTouchMovedCanceled(bool cancel, float distance)
{
    touchMoveCancel = cancel;
    touchMoveCancelDistance = distance;
}

void KIVNodeButton::setTouchDownAudioData(const std::string& bankFile, const std::string& eventName,
    const std::vector<kivprotocol::AudioParam>& parameters, bool isForce)
{
    touchDownAudio = { bankFile, eventName, parameters, isForce };
}

void KIVNodeButton::setTouchUpInsideAudioData(const std::string& bankFile, const std::string& eventName,
    const std::vector<kivprotocol::AudioParam>& parameters, bool isForce)
{
    touchUpInsideAudio = { bankFile, eventName, parameters, isForce };
}

void KIVNodeButton::Audio::play() const
{
    if (!bankFile.empty() && !eventName.empty())
        kivprotocol::KivAudio::getInstance()->playAudio(bankFile, eventName, isForce, parameters);
}

void KIVNodeButton::willReport(int event)
{
    if (event == TouchDown)
        touchDownAudio.play();
    else if (event == TouchUpInside)
        touchUpInsideAudio.play();
}

bool KIVNodeButton::isTooFar(const vestra::Touch* touch) const
{
    // Measured in a straight line from the touch's start, not along its path: with the default of
    // 20, a move by (12, 16) is exactly 20 and still near.
    return touchMoveCancel && touch->getStartLocation().distance(touch->getLocation()) > touchMoveCancelDistance;
}

void KIVNodeButton::onTouchMoved(vestra::Touch* touch, vestra::Event* event)
{
    if (!isEnabled() || !pushed || isSelected() || !isTooFar(touch)) {
        EXControlButton::onTouchMoved(touch, event);
        return;
    }
    // pushed stays set until the touch ends, so coming back within the distance hands the press to
    // the base class again.
    setHighlighted(false);
    sendActionsForControlEvents(DragExit);
}

void KIVNodeButton::onTouchEnded(vestra::Touch* touch, vestra::Event* event)
{
    if (!isTooFar(touch)) {
        EXControlButton::onTouchEnded(touch, event);
        return;
    }
    // The base handler is skipped, so the press has to be cleared here.
    pushed = false;
    setHighlighted(false);
    sendActionsForControlEvents(TouchUpOutside);
}

}
