/*
 * Shows a bag as two script scenes, a back and a front, with a holder for bottles between them.
 * The scenes deliver their skeletons to the painters and the front also delivers the points of a
 * bottle's way. An animation runs in both scenes at once, and its callback waits until both have
 * told their end. A bag of the advertisement type gets a third scene as its cover, with its own
 * click and exit callbacks.
 */
#include "src/tullo/views/package_bag_view.h"

#include "platform/base/completion.h"
#include "platform/engine/object/callbacks.h"
#include "src/kivutils/node_parent.h"
#include "src/tullo/config/color_config_loader.h"

namespace tullo {
namespace {

using kivutils::ScriptCall;

constexpr const char* frontSlots[] = { "外带1_调色", "外带_调色", "里壳1_调色", "里壳_调色", "贴纸_调色" };
constexpr const char* backSlots[] = { "里带1_调色", "里带_调色" };

}

void PackageBagJMView::initUI()
{
    // The bottle holder doubles as the mark that the bag is built, so a second call changes
    // nothing.
    if (bottleNode)
        return;
    const vestra::RefPtr<vestra::Node> behind(vestra::Node::create()), before(vestra::Node::create());
    bottleNode = vestra::Node::create();
    // This order of adding puts the bottles before the back and behind the front.
    for (vestra::Node* holder : { behind.get(), bottleNode.get(), before.get() })
        addChild(holder);
    openPart(front, before, "KIV玩法_手提袋_通用手提袋_前");
    openPart(back, behind, "KIV玩法_手提袋_通用手提袋_后");
    // Colours come after both parts are opened, because the scenes first have to bind the
    // skeletons that are painted.
    displayColor();
    if (controller->getModel()->getType() == PackageBagType::BAG_AD)
        openCover(before);
}

void PackageBagJMView::openPart(Part& part, vestra::Node* holder, const std::string& file)
{
    // The callback is bound by reference to the member, not by its present value. Thus the one
    // table made here serves whatever play stores there later.
    const auto tell = [this](Done& ended) {
        return vestra::guard(this, [&ended] {
            if (const Done callback = ended)
                callback();
        });
    };
    // Both scenes get the same table, but only the front may set the points; a call from the back
    // is ignored.
    const auto place = [this, isFront = &part == &front](vestra::Vec2& point) {
        return vestra::guard(this, [&point, isFront](const ScriptCall& call) {
            if (isFront)
                point = kivutils::worldPosition(call.node);
        });
    };
    part.scene = kivutils::ScriptScene::open(holder, file,
        {
            { "手提袋进入动画播放完成", tell(in) },
            { "手提袋退出动画播放完成", tell(out) },
            { "手提袋打开动画播放完成", tell(open) },
            { "绑定节点", "包装袋Spine",
                vestra::guard(this, [&part](const ScriptCall& call) { part.painter.setSpine(call.node); }) },
            { "绑定节点", "水瓶上方位置", place(above) },
            { "绑定节点", "水瓶终点位置", place(inside) },
        });
    part.scene.run("初始化");
}

void PackageBagJMView::displayColor()
{
    const ColorId color = controller->getModel()->getColor();
    for (const char* slot : frontSlots)
        front.painter.setColor(slot, color);
    for (const char* slot : backSlots)
        back.painter.setColor(slot, color);
}

void PackageBagJMView::play(Done& ended, const char* function, Done done)
{
    // The counter has to be stored before either scene runs, since their end messages look it up
    // in the member. It expects two calls, one from each part. A null callback is replaced by an
    // empty function.
    ended = os::afterAll(
        2, done ? std::move(done) : [] {});
    front.scene.run(function);
    back.scene.run(function);
}

// --- The cover ------------------------------------------------------------------------------------------------------

void PackageBagJMView::openCover(vestra::Node* holder)
{
    auto onClick = [this] {
        if (const Done callback = clicked)
            callback();
    };
    auto onGone = [this] {
        if (cover)
            cover.node()->setVisible(false);
        // Taken out of the member first, so a repeated end message finds nothing to call, and the
        // callback may store a new one.
        if (const Done callback = std::exchange(uncovered, nullptr))
            callback();
    };
    cover = kivutils::ScriptScene::open(holder, "KIV玩法_手提袋_广告手提袋",
        { { "点击手提袋_广告按钮", vestra::guard(this, onClick) }, { "广告袋_退出播放完了", vestra::guard(this, onGone) } });
    cover.run("初始化");
}

void PackageBagJMView::playCoverOutAnim(Done done)
{
    uncovered = std::move(done);
    cover.run("退出");
}

}
