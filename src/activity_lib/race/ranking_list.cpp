/*
 * Builds the scrolling ranking, with one cell for each racer and a row inside it that loads its
 * scene on entering. Rows that are in view at the start slide in one after another. If the
 * player's row starts out of view and is to stay visible, a scheduled check moves it between its
 * cell and the container, while the empty cell keeps its place in the list.
 */
#include "src/activity_lib/race/ranking_list.h"

#include "platform/base/unicode.h"
#include "platform/engine/action/composite_actions.h"
#include "platform/engine/action/ease_actions.h"
#include "platform/engine/action/interval_actions.h"
#include "platform/engine/widget/control.h"
#include "src/activity_lib/pages/effects.h"

using vestra::Node;

namespace actlib {

namespace {

// At 3 bytes for a Chinese character in UTF-8, this has room for 3 whole ones.
constexpr size_t longestNameInRow = 10; // Bytes.
constexpr float pinnedOverhang = 8, slideSeconds = 0.4F, slideDelayPerCell = 0.05F;

// A row of the ranking. It loads its scene when it first comes into view.
class CtlListItem4Bots : public Node {
public:
    CtlListItem4Bots(ALBaseRuntime* runtime, Racer racer, int rank, CtlTableViewTip* tips)
        : runtime(runtime)
        , racer(std::move(racer))
        , rank(rank)
        , tips(tips)
    {
        setCascadeOpacityEnabled(true);
    }

    void onEnter() override
    {
        Node::onEnter();
        // A row can enter more than once, for example when pinning gives it another parent. Its
        // scene is loaded only the first time.
        if (!scene)
            load();
    }

private:
    void load()
    {
        constexpr float avatarScale = 0.4F, sizeOfBotAvatars = 572.5F;
        const ALBaseConf& conf = *runtime->conf;
        ALBaseDelegate& host = *runtime->delegate.get();
        const std::string prize = conf.getRewardItemForRank(rank).reward;
        scene = ScriptScene::open(
            this, conf.getRes4ListItem(), { { "绑定奖品节点", [this](const ScriptCall& call) { bindPrize(call.node); } } });
        centreInParent(scene.node());
        scene.set("P-玩家姓名", os::cutToWholeCharacters(racer.name, longestNameInRow));
        scene.set("P-名次", rank);
        scene.set("P-数量", racer.score);
        scene.set("P-显示奖品", yesOrNo(!prize.empty()));
        scene.set("P-是当前玩家", yesOrNo(racer.isMe));
        // The host's size for the player's own picture is divided by the scale, so 200 becomes
        // 500. Bots all get the fixed size.
        scene.set("P-头像尺寸", racer.isMe ? static_cast<float>(host.getUserPictureSize()) / avatarScale : sizeOfBotAvatars);
        scene.set("P-头像plist", host.getPicturesPlist());
        scene.set("P-头像png", host.getPictureName(racer.pictureId));
        if (!prize.empty()) {
            scene.set("P-宝箱plist", conf.getRewardResPlist(prize));
            scene.set("P-宝箱png", conf.getRewardResPng(prize));
        }
        scene.run("初始化");
    }

    void bindPrize(Node* button)
    {
        // The callback copies the runtime and the rank instead of holding the row, and looks the
        // prize up at the tap. A rank without prize items gives null and so no tip.
        tips->addItemClickable(dynamic_cast<vestra::Control*>(button), [button, runtime = runtime, rank = rank]() -> CtlTip* {
            const PicturedRewards items = runtime->conf->withPictures(runtime->conf->getRewardItemForRank(rank).content);
            return items.empty() ? nullptr : CtlTip::showOver(button, runtime->delegate->getActivityScene(), items);
        });
    }

    ALBaseRuntime* runtime; // Both outlive the row.
    Racer racer;
    int rank;
    CtlTableViewTip* tips;
    ScriptScene scene;
};

void slideIn(Node* row, float distance, float delay)
{
    using namespace vestra;
    // The row is first moved away by the distance and then moves back by the same amount, so it
    // ends where it was placed.
    row->setPositionX(row->getPosition().x + distance);
    row->runAction(
        Sequence::create(DelayTime::create(delay), EaseBackOut::create(MoveBy::create(slideSeconds, { -distance, 0 }))));
}

}

CtlListView4Bots::~CtlListView4Bots()
{
    if (const vestra::RefPtr<Node> row = myRow.get()) // A pinned row is not in the list.
        row->removeFromParent();
}

void CtlListView4Bots::initBots(const std::vector<Racer>& racers, bool alwaysShowMe)
{
    if (!container)
        return;
    const vestra::Size view = container->getContentSize();
    const auto height = static_cast<float>(runtime->conf->getListItemHeight());
    // From here on this is the distance from the upper end of the list to the current cell. A
    // height of 0 or less means no spacer.
    auto top = static_cast<float>(std::max(0, runtime->conf->getHeight4TopItemInList()));
    const int spacers = top > 0 ? 1 : 0;
    if (spacers > 0)
        list.addSpacer(top);

    bool isMyRowInView = true;
    for (int rank = 1; rank <= std::ssize(racers); rank++, top += height) {
        const Racer& racer = racers[rank - 1];
        Node* cell = list.addRow(height);
        // The row is a child of the cell and not the cell itself, so that it can leave while the
        // list keeps its layout.
        const auto row = vestra::makeRef<CtlListItem4Bots>(runtime, racer, rank, &list.tips());
        row->setPosition(view.width / 2, height / 2);
        cell->addChild(row);
        // The player's row must fit as a whole, while for a bot's it is enough to begin in view.
        // In a view 500 high with rows of 100, a row at 450 counts for a bot but not for the
        // player.
        const bool isInView = view.height >= top + (racer.isMe ? height : 0);
        // Each row starts 0.05 seconds after the one above it, and a spacer counts as a row: rank
        // 4 below a spacer waits 0.25 seconds.
        if (isInView)
            slideIn(row, view.width, static_cast<float>(rank + spacers) * slideDelayPerCell);
        if (racer.isMe) {
            myRow = row.get();
            myCell = cell;
            isMyRowInView = isInView;
            // The distance from the lower end of the content to the lower edge of the cell. With
            // 10 racers and rows of 100, rank 3 gives 800: seven rows below it and the closing
            // spacer. A change to that spacer has to be made here too.
            heightBelowMyCell = static_cast<float>(std::ssize(racers) - rank + 1) * height;
        }
    }
    list.addSpacer(height);
    list.show(container.get());
    list.view()->setOutSightClean(false);
    // A row that fits at the start needs no check, since scrolling on moves it upwards and only a
    // cell below the lower edge is pinned.
    if (alwaysShowMe && !isMyRowInView)
        list.view()->schedule([this](float) { updatePinnedRow(); }, 0, "SCH_UpdatePos");
}

void CtlListView4Bots::whenTouched(Done callback)
{
    if (!list.view())
        return;
    Done& onTouch = list.view()->touchBeganCallback;
    // The handler that was there is kept and called first, as it would otherwise be lost. A
    // further call adds its callback behind the earlier ones.
    onTouch = [ofTips = onTouch, callback = std::move(callback)] {
        callIfSet(ofTips);
        callback();
    };
}

void CtlListView4Bots::updatePinnedRow()
{
    // The sum is the height of the cell's lower edge in the view. With 800 below the cell, an
    // offset of -805 puts the edge at -5 and leaves the row in its cell, while -810 pins it.
    const bool isPinned = list.view()->getContentOffset().y + heightBelowMyCell < -pinnedOverhang;
    Node* parent = isPinned ? container.get() : myCell.get();
    // This runs again and again while the list is shown, so the row is touched only when its
    // parent has to change.
    if (myRow->getParent() == parent)
        return;
    changeNodeParent(myRow.get(), parent);
    // A pinned row sits lower by the same overhang that the check above uses. At the moment of the
    // change both places coincide, so the row does not jump.
    myRow->setPosition(
        container->getContentSize().width / 2, myCell->getContentSize().height / 2 - (isPinned ? pinnedOverhang : 0));
}

}
