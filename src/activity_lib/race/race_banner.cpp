/*
 * Shows a race inside a level, either as an invitation to start or as the five best racers with a
 * countdown. show() loads the scene once and afterwards only refreshes it through updateView(),
 * which fills the places from the current standings. The start button begins a round and schedules
 * the same refresh, so both states pass through one method.
 */
#include "src/activity_lib/race/race_banner.h"

#include "src/activity_lib/framework/base_system.h"
#include "src/activity_lib/pages/effects.h"
#include "src/kiv_core/picks.h"

namespace actlib {

void RaceBanner::show(vestra::Node* parent)
{
    if (!scene)
        load(parent);
    updateView();
}

void RaceBanner::clear()
{
    scene.close();
    // The scenes of the places hang on anchors of the scene that was just closed, so they are
    // dropped with it and opened anew after the next load.
    places = {};
}

void RaceBanner::load(vestra::Node* parent)
{
    const auto showTime = [this](const ScriptCall& call) {
        // While the clock reads earlier than the stored activation, the countdown gets 0 instead
        // of the round's remaining seconds.
        showCountdown(call.node, &runtime,
            [this] { return ActivityUtils::getUTC() < runtime.userData->getTSActivated() ? 0 : runtime.secondsLeftInRound(); });
    };
    ScriptTable table { { "开始游戏按钮点击", [this] { startRound(); } }, { "绑定节点", "文本_倒计时", showTime } };
    // The scene numbers its places from the last to the first: number 1 binds to places[4] and
    // number 5 to places[0], the leader.
    for (int number = 1; number <= placeCount; number++)
        table.emplace_back("绑定节点", look.anchorPrefix + std::to_string(number), &places[placeCount - number].anchor);
    scene = ScriptScene::open(parent, look.file, std::move(table));
    if (scene)
        scene.node()->setPosition(parent->getContentSize().width / 2, 0);
}

void RaceBanner::updateView()
{
    const bool hasEnded = runtime.system->hasFinished(), isRacing = runtime.system->participated() && !hasEnded;
    scene.set("P-是否参加活动", isRacing);
    scene.set("P-活动是否结束", hasEnded);
    scene.set("P-活动剩余时间", hasEnded ? "Finish" : "-:-:-");
    scene.run("初始化弹窗底部模块");
    scene.run("更新倒计时");
    if (!isRacing)
        return;
    std::vector<Racer> racers = standings(botsOf(runtime), playerOf(runtime));
    // Gives exactly five racers. A shorter list is filled up with nameless ones at score 0, and a
    // longer one is cut, so a player on rank 6 is not shown.
    racers.resize(placeCount);
    for (int i = 0; i < placeCount; i++)
        fillPlace(places[i], racers[i], i + 1);
}

void RaceBanner::fillPlace(Place& place, const Racer& racer, int rank)
{
    constexpr int chanceOfSpecialName = 30;
    if (!place.scene) {
        place.scene = ScriptScene::open(place.anchor.get(), look.placeFile);
        centreInParent(place.scene.node());
    }
    place.scene.set("P-是否是玩家", racer.isMe);
    place.scene.set("P-头像Plist名", runtime.delegate->getPicturesPlist());
    place.scene.set("P-头像图片名", runtime.delegate->getPictureName(racer.pictureId));
    place.scene.set("P-角色名", racer.name);
    // Drawn anew at each refresh, so the same racer's name can change its look.
    place.scene.set("P-角色名状态", kivutils::randomInt(0, 100) > chanceOfSpecialName ? "普通" : "特殊");
    place.scene.set("P-活动信息", racer.score);
    place.scene.set("P-排名", rank);
    place.scene.run("初始化角色信息");
}

// A second tap must not throw the round away that the first has begun.
void RaceBanner::startRound()
{
    if (!runtime.isRoundRunning())
        runtime.startANewRound();
    runtime.refreshEntry();
    runtime.userData->entryRewardGived();
    runtime.startupPageWanted = runtime.detailPageWanted = false;
    runAfter(scene.node(), look.refreshDelay, "SCH_Refresh", [this] { updateView(); });
}

}
