// A short-lived layer on which a bottle plays one movement. The scene's script moves; its skeleton, or its baked animation,
// shows the bottle and the liquid, whose slots it asks this layer to colour.
//
//     layer = BottleSpineView::create(sceneFile("水瓶类型A_接水"));
//     layer->initUI(bottleView, colors);
//     layer->setNotifyHandler(handler);
//     layer->getSpineLayer().run("初始化");
//     ...
//     layer->releaseSpineLayer(); // always, in the end
//
// A skeleton with the bones of the water configuration stands at the level of its colours, until the script lets the level
// rise or fall: "接水者水位" and "倒水者可倒水位" with "水位上升动画播放", or "回退初始水位" and "水位改变值" with
// "水位回退动画播放".
#pragma once

#include "src/kivutils/script_scene.h"
#include "src/tullo/views/bottle/slot_painter.h"
#include "src/tullo/views/bottle/track_run.h"
#include "src/tullo/views/bottle/water_layer_nodes.h"

namespace tullo {

class BottleSpineView : public vestra::Node {
public:
    using Handler = std::function<void(const kivutils::ScriptCall& call)>;

    static BottleSpineView* create(const std::string& sceneFile);
    ~BottleSpineView() override;
    void initUI(vestra::Node* bottle, const std::vector<ColorId>& colors); // stands at the bottle's bottom centre
    void setNotifyHandler(const Handler& newHandler) { handler = newHandler; } // gets what is not for this layer
    const kivutils::ScriptScene& getSpineLayer() const { return scene; }

    // Disappears at once, and leaves with the next frame. Its script is not heard any more.
    void releaseSpineLayer();
    bool isReleased() const { return released; }

    // --- The nodes of the scene; null until the script has bound them -------------------------------------------------
    vestra::Node* getBottleNode() const { return bottleNode.get(); }
    vestra::Node* getFrontNode() const { return frontNode.get(); }
    vestra::Node* getBackNode() const { return backNode.get(); }
    void setLayerNode(int index, vestra::Node* node); // moves the node to the place of that unit

    // --- Liquid: one colour a unit, bottom first -----------------------------------------------------------------------
    void setLayerColors(const std::vector<ColorId>& colors) { layerColors = colors; } // for slots coloured from now on
    void setLayerColorsAlpha(const std::vector<float>& alphas); // at once
    skeleton::SkeletonAnimation* getSpine() const { return spineHelper.getSpine(); }

    void setWaterLevel(float level);
    void setUpdateWaterLevelCallback(std::function<void(float level)> callback) { levelChanged = std::move(callback); }
    void stopWaterListener() { unschedule("waterListener"); }

private:
    void hear(const kivutils::ScriptCall& call);
    bool bindNode(const kivutils::ScriptCall& call);
    bool bindSlotColor(const std::string& slot);
    vestra::Color4F colorOf(size_t layer) const;
    void showLevel();
    void playLevel(const char* animation, Frames frames, int target);

    kivutils::ScriptScene scene;
    Handler handler;
    bool released = false;
    vestra::Weak<vestra::Node> bottleNode, frontNode, backNode;
    WaterLayerNodes layerNodes;

    BottleSpineHelper spineHelper;
    BottleBakeHelper bakeHelper;
    std::vector<ColorId> layerColors;
    std::vector<float> layerColorsAlpha;

    float waterLevel = 0; // in units
    std::function<void(float)> levelChanged;
    int receiverLevel = 0, levelChange = 0; // for the next rise or fall
};

}
