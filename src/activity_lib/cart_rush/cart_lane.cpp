/*
 * Draws one racer's lane and moves its cart and marker when the score has grown. It works with two
 * numbers: shownProgress, which the lane displays, and progress(), the score held within the
 * track. doOwnInit() places everything at the old progress without movement, updateTrackZappet()
 * writes texts and finish state, and updateProgress() drives to the new place and writes them
 * again on arrival. The page sets the rank between these steps.
 */
#include "src/activity_lib/cart_rush/cart_lane.h"

#include "platform/base/unicode.h"
#include "platform/engine/action/composite_actions.h"
#include "platform/engine/action/instant_actions.h"
#include "platform/engine/action/interval_actions.h"
#include "src/activity_lib/pages/effects.h"
#include "src/kivutils/node_helpers.h"

#include <algorithm>

using vestra::Node;

namespace actlib {

namespace {

constexpr float beyondFinish = 400, drivingSecondsPerPoint = 0.002F;

std::string nameOnLane(const std::string& name)
{
    // A name of five bytes stays whole, while "Abcdef" has six and becomes "Abcd...".
    constexpr size_t longest = 5, kept = 4; // Bytes.
    return name.size() <= longest ? name : os::cutToWholeCharacters(name, kept) + "...";
}

}

// A saved progress above the present score is lowered, so the cart doesn't drive backwards: saved
// 7 with score 3 starts at 3. progress() reads racer and race, so the class must declare both
// before shownProgress.
ShoppingCartBotTrack::ShoppingCartBotTrack(ShoppingCartCtlRuntime& race, Racer racer, int shownProgress)
    : racer(std::move(racer))
    , race(race)
    , shownProgress(std::clamp(shownProgress, 0, progress()))
{
}

void ShoppingCartBotTrack::doOwnInit(const Scenes& given, const ScriptTable& rowsOfPage)
{
    // The order in which the script binds the anchors is their meaning: the first is progress 0,
    // the next 1.
    const ScriptTable ownRows {
        { "绑定定位点", [this](const ScriptCall& call) { anchors.emplace_back(call.node); } },
        { "绑定计分板", &scoreboard },
        { "绑定阶段数字", &stageLabel },
        { "绑定赛道进度", &marker },
    };
    scenes = { ScriptScene::of(given.lane.node(), ownRows + rowsOfPage), given.cart, given.finishBoard };
    scenes.lane.run("本地初始化");
    showScore();
    for (Node* moving : { scenes.cart.node(), marker.get() }) {
        if (moving)
            moving->setPosition(placeFor(*moving));
    }
}

void ShoppingCartBotTrack::updateTrackZappet()
{
    showScore();
    scenes.lane.set("P-玩家名字", nameOnLane(racer.name));
    scenes.lane.set("P-头像plist", race.delegate->getPicturesPlist());
    scenes.lane.set("P-头像png", race.delegate->getPictureName(racer.pictureId));
    scenes.lane.set("P-是否是当前玩家", racer.isMe);
    scenes.lane.set("P-是否冲线", showsFinish());
    scenes.cart.set("P-阶段数", shownProgress);
    scenes.cart.set("P-是否冲线", showsFinish());
    // Only the player's cart is told about losing; the others' carts leave the variable alone.
    if (racer.isMe)
        scenes.cart.set("P-是否失败", !race.playerFinished);
    scenes.finishBoard.set("P-活动进程", showsFinish() ? "已冲线" : "未冲线");
    scenes.finishBoard.set("P-排名", rank);
    scenes.finishBoard.run("初始化");
    scenes.lane.run("刷新");
    if (showsFinish())
        scenes.finishBoard.run("冲线更新");
}

void ShoppingCartBotTrack::updateProgress()
{
    Node* cart = scenes.cart.node();
    // Stores the new progress and compares the old one with it: going from 2 to 5 drives, 5 to 5
    // returns. Without a cart the number still moves on.
    if (std::exchange(shownProgress, progress()) == progress() || !cart)
        return;
    // Texts and the finish board wait for the cart to arrive, though shownProgress already holds
    // the new value.
    const auto arrive = vestra::guard(this, [this] {
        scenes.cart.run("停止前进");
        updateTrackZappet();
    });
    scenes.cart.run("开始前进");
    cart->runAction(vestra::Sequence::create(driveOf(*cart), vestra::CallFunc::create(arrive)));
    if (marker)
        marker->runAction(driveOf(*marker.get()));
}

int ShoppingCartBotTrack::progress() const { return std::max(0, std::min(racer.score, race.conf->getStagesCnt())); }

vestra::Vec2 ShoppingCartBotTrack::placeFor(const Node& node) const
{
    if (anchors.empty())
        return node.getPosition();
    // Progress past the last anchor stays on it: with 6 anchors, 8 uses index 5. A finished racer
    // is then moved 400 further right.
    const Node* anchor = anchors[std::min<size_t>(shownProgress, anchors.size() - 1)].get();
    return placeOf(anchor, node.getParent()) + vestra::Vec2 { showsFinish() ? beyondFinish : 0, 0 };
}

vestra::FiniteTimeAction* ShoppingCartBotTrack::driveOf(const Node& node) const
{
    const vestra::Vec2 target = placeFor(node);
    // The time follows the distance, which keeps the speed constant: 500 points take one second.
    return vestra::MoveTo::create(node.getPosition().distance(target) * drivingSecondsPerPoint, target);
}

void ShoppingCartBotTrack::showScore() const
{
    kivutils::setKivLabelOrLabelString(stageLabel.get(), std::to_string(shownProgress));
    if (scoreboard)
        scoreboard->setVisible(shownProgress > 0);
}

}
