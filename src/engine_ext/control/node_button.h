// Buttons without a picture of their own: what is put inside them is their look.
#pragma once

#include "platform/engine/widget/control.h"
#include "src/audio/kiv_audio.h"

#include <string>
#include <vector>

class EXControlButton : public vestra::ZoomingControl {
public:
    static EXControlButton* create() { return vestra::createWith<EXControlButton>(&EXControlButton::init); }
    bool init() override;
};

namespace quendo {

// The button of the scene files: makes sounds, and may give a press up when the finger wanders off.
class KIVNodeButton : public EXControlButton {
public:
    static KIVNodeButton* create() { return vestra::createWith<KIVNodeButton>(&KIVNodeButton::init); }

    void setTouchMovedCanceled(bool cancel, float distance); // in points from where the finger went down
    bool isTouchMoveCancel() const { return touchMoveCancel; }
    float getTouchMoveCancelDistance() const { return touchMoveCancelDistance; }

    // Nothing is played when the bank file or the event has no name.
    void setTouchDownAudioData(const std::string& bankFile, const std::string& eventName,
        const std::vector<kivprotocol::AudioParam>& parameters, bool isForce);
    void setTouchUpInsideAudioData(const std::string& bankFile, const std::string& eventName,
        const std::vector<kivprotocol::AudioParam>& parameters, bool isForce);

    void onTouchMoved(vestra::Touch* touch, vestra::Event* event) override;
    void onTouchEnded(vestra::Touch* touch, vestra::Event* event) override;

protected:
    void willReport(int event) override;

private:
    struct Audio {
        std::string bankFile, eventName;
        std::vector<kivprotocol::AudioParam> parameters;
        bool isForce = false;
        void play() const;
    };
    bool isTooFar(const vestra::Touch* touch) const;

    Audio touchDownAudio, touchUpInsideAudio;
    bool touchMoveCancel = false;
    float touchMoveCancelDistance = 20;
};

}
