// The temple's screen: the gate with a slot for each gem of the stage, the boxes, and a place for the host's dig game.
// Its scene leads from stage to stage; this class decides when one is complete.
#pragma once

#include "platform/engine/object/callbacks.h"
#include "src/activity_lib/temple/temple_boxes.h"
#include "src/activity_lib/temple/temple_guide.h"
#include "src/kivutils/qcore_layer.h"

namespace actlib {

class HTempleGameLayer : public ActivityPage {
public:
    HTempleGameLayer(HTempleRunTime* runtime, Done onClosed);
    void show();

    vestra::Node* getTopEffectNode() const { return topEffectNode; }
    vestra::Node* getTargetNode(int instanceId) const; // The slot of a buried object; null when it has none.
    void onCollected(int instanceId); // Its gem has reached the slot.
    void setQuickPassButton(bool isShown) { scene.run("设置快速通关按钮", {}, { { "显示", yesOrNo(isShown) } }); }
    void playGuide(int step) { scene.run("播放新手", {}, { { "步骤", std::to_string(step) } }); }

private:
    struct Slot {
        vestra::Weak<vestra::Node> node;
        bool isFilled = false;
    };

    ScriptTable answers();
    void loadStage(const ScriptCall& call);
    void addSlot(const ScriptCall& call);
    void startGame(bool isFirstStart);
    void startGuide();
    void fillSlot(const std::string& name);
    bool areAllSlotsFilled() const;
    void completeStage();
    void playFireworks();
    void showRules();
    void startClosing();
    void closed();

    int stage() const { return runtime->saved().getStage(); }
    bool isOver() const { return delegate && delegate->getLeftTime() < 0; } // Won levels bring no more pickaxes.
    const StageConf& stageConf() const { return runtime->currentStage(); }

    const vestra::RefPtr<HTempleRunTime> runtime;
    const vestra::Weak<HTempleDelegate> delegate;
    const vestra::RefPtr<vestra::Node> topEffectNode = vestra::Node::create();
    vestra::RefPtr<kivutils::QCoreLayer> fireworks; // Made with the page, since that takes longer than a frame may.
    HTempleBoxes boxes { *runtime, *topEffectNode };
    std::map<std::string, Slot> slots; // By name.
    vestra::Weak<HTemplePlayGuide> guide;
    bool firstLoad = true, isClosing = false;
    Done onClosed;
};

}
