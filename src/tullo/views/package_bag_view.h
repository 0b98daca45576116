// A bag above the board. Finished bottles of its colour disappear in it: they stand between its back and its front. A cover
// with a button lies over a bag that a rewarded video opens.
#pragma once

#include "src/kivutils/script_scene.h"
#include "src/tullo/play/bags/package_bag_controller.h"
#include "src/tullo/views/bottle/slot_painter.h"

namespace tullo {

class PackageBagJMView final : public IPackageBagView {
public:
    explicit PackageBagJMView(PackageBagController* controller) : controller(controller) { }
    void initUI(); // once it stands in its place

    void displayColor() override;
    void playInAnim(Done done) override { play(in, "进入", std::move(done)); }
    void playOutAnim(Done done) override { play(out, "退出", std::move(done)); }
    void playOpenAnim(Done done) override { play(open, "打开", std::move(done)); }

    vestra::Node* getBottleNode() override { return bottleNode; }
    vestra::Vec2 getUpNodeWorldPos() const override { return above; }
    vestra::Vec2 getEndNodeWorldPos() const override { return inside; }

    void setButtonClickCallback(Done callback) override { clicked = std::move(callback); }
    void playCoverOutAnim(Done done) override;

private:
    // A part of the bag: its scene, and the skeleton in it.
    struct Part {
        kivutils::ScriptScene scene;
        BottleSpineHelper painter;
    };
    void openPart(Part& part, vestra::Node* holder, const std::string& file);
    void openCover(vestra::Node* holder);
    void play(Done& ended, const char* function, Done done);

    const vestra::RefPtr<PackageBagController> controller;
    vestra::RefPtr<vestra::Node> bottleNode;
    Part front, back;
    kivutils::ScriptScene cover;
    vestra::Vec2 above, inside; // the way of a bottle, in world space
    Done in, out, open; // called once by the front and once by the back
    Done clicked, uncovered;
};

}
