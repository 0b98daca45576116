// A layer of a scene file that is a button: the control inside the file reports to it. It plays a timeline when pressed
// and another when released. After a click it takes no touches until ResetButton().
#pragma once

#include "src/kivutils/qcore_layer.h"

namespace kivutils {

class QCoreBtn : public QCoreLayer {
public:
    static QCoreBtn* Layer(const std::string& path); // null when there is no such file, or its root is something else
    static QCoreBtn* create() { return vestra::createWith<QCoreBtn>(&QCoreBtn::init); }

    std::function<void(QCoreBtn*, int tag)> clickCallback; // with the tag of the control, or -1
    void setTimelines(const char* press, const char* release);
    virtual void setTouchEnable(bool on) { touchEnable = on; }
    virtual void ResetButton() { touchEnable = true; }
    virtual void clScheduOnce(float delay); // a click without a touch
    virtual void resetParticle(const std::string& outlet); // it begins anew
    virtual void ingroPlayEffect() { } // a button has no sound of its own

    virtual void OnClickQSBButton(vestra::Ref* sender, int event); // of the control
    virtual void clickBtnSechel(float);
    quendo::ControlHandler onResolveKIVQSControlSelector(vestra::Ref* target, const char* name) override;
    void onNodeLoaded(vestra::Node* node, quendo::NodeLoader* loader) override;

private:
    void playEnd(const std::string& timeline); // once for each press

    int lastTag = 0;
    bool touchEnable = false; // true from the moment that the file is loaded
    bool endPlayed = true;
    vestra::Vec2 pressPosition; // of the button, in the world
    std::string pressTimeline, releaseTimeline;
};

using QCoreBtnLoader = quendo::LoaderOf<QCoreBtn, quendo::LayerLoader>;

}
