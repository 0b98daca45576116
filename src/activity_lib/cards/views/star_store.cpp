/*
 * Trades the stars of repeated cards for chests. The store screen offers the chests, a
 * confirmation lists the cards that would go, and buy() gives the rewards and then takes the
 * cards. The payment is worked out once, on the tap, and passed by value through the confirmation,
 * so the cards listed are the ones consumed.
 */
#include "src/activity_lib/cards/views/star_store.h"

#include "src/activity_lib/cards/parts/card_list.h"
#include "src/kivutils/node_helpers.h"
#include "src/kivutils/qcore_layer.h"

using kivutils::QCoreLayer;
using vestra::Node;

namespace actlib {

namespace {

// The position here is the index into the store's configuration, which must therefore hold at
// least three chests in this order.
constexpr const char* chestNames[] = { "初级", "中级", "高级" };
constexpr int overTheStore = 999;

// Lists the cards that a chest would cost.
class ExchangeConfirmation : public CardScreen {
public:
    using CardScreen::CardScreen;

    void show(Node* parent, const ConsumeResult& payment, vestra::Size slot, Done confirmed)
    {
        // Both buttons empty the list before leaving. Cancelling passes an empty callback, so
        // nothing is bought.
        const auto leaveWith = [this](Done next) {
            return [this, next] {
                list.clear();
                leave(next);
            };
        };
        open(parent, "mc_星星兑换_确认界面.quendo",
            { { "获取滑动区域", &area }, { "点击交换", leaveWith(confirmed) }, { "关闭确认兑换", leaveWith({}) } });
        scene.set("P-重复星星数", payment.stars);
        scene.set("P-卡牌数", payment.cards.size());
        scene.run("初始化");
        // Rounds up: 7 cards need (7 + 2) / 3 = 3 rows, the last holding only index 6. No cards
        // give no rows.
        const size_t rows = (payment.cards.size() + cardsInRow - 1) / cardsInRow;
        // The payment is copied into the callback, since a row may be built after show() has
        // returned.
        list.show(area.get(), std::vector(rows, slot.height), [this, payment, slot](Node* middle, size_t row) {
            for (size_t i = row * cardsInRow; i < std::min((row + 1) * cardsInRow, payment.cards.size()); ++i) {
                const auto& [card, taken] = payment.cards[i];
                Node* view = cards.cache.showCard(middle, card, { .givenCount = taken, .newTag = false });
                view->setScale(0.45F);
                // Columns 0, 1 and 2 become -1, 0 and 1 slot widths around the middle of the row.
                view->setPosition((static_cast<float>(i % cardsInRow) - 1) * slot.width, 0);
            }
        });
    }

private:
    static constexpr size_t cardsInRow = 3;

    vestra::Weak<Node> area;
    CardList list { cards.cache };
};

}

void MergeCardStarStore::show(Node* parent)
{
    ScriptTable table {
        { "关闭星星兑换", [this] { close(); } },
        { "关闭提示", [this] { closeTip(); } },
        { "获取卡牌高度", [this](const ScriptCall& call) { cardSlotSize = sizeInText(call.value); } },
        { "获取全屏按钮",
            [](const ScriptCall& call) {
                // The button covers the whole screen, so it must let touches through to the
                // controls beneath it.
                if (auto* button = dynamic_cast<vestra::Control*>(call.node))
                    button->setControlSwallowTouches(false);
            } },
    };
    for (size_t i = 0; i < std::size(chestNames); ++i) {
        // The callbacks keep this pointer, so the configuration must stay in place as long as the
        // store is open.
        const StarStoreChest* chest = &cards.model.getStarStoreCfg()[i];
        table.emplace_back("兑换星星", chestNames[i], [this, chest] { _popupStarExchangeLayer(*chest); });
        table.emplace_back(
            "查看礼盒", chestNames[i], [this, chest](const ScriptCall& call) { _popupRewardTips(call.node, chest->rewards); });
        table.emplace_back(chestNames[i] + std::string("按钮"), [this, chest](const ScriptScene& button) {
            // Worked out when the script asks rather than when the table is built, so a later call
            // sees the stars left after a purchase.
            button.set("P-是否足够", cards.model.countTotalRepeatedCardStars() >= chest->price);
            button.set("P-星星价格", chest->price);
        });
    }
    open(parent, "mc_星星兑换_主界面.quendo", std::move(table));
    showStars();
    scene.run("初始化");
}

void MergeCardStarStore::showStars() const { scene.set("P-重复星星数", cards.model.countTotalRepeatedCardStars()); }

void MergeCardStarStore::_popupStarExchangeLayer(const StarStoreChest& chest)
{
    const ConsumeResult payment = cards.model.getConsumeRepeatedCards(chest.price);
    // The payment may exceed the price. For a price of 100, cards worth 101 open the confirmation,
    // while 99 brings only the notice.
    if (payment.stars >= chest.price) {
        vestra::makeRef<ExchangeConfirmation>(cards)->show(
            scene.node(), payment, cardSlotSize, vestra::guard(this, [this, &chest, payment] { buy(chest, payment); }));
    } else if (QCoreLayer* notice = QCoreLayer::Layer("mc_通用_提示文字.quendo")) {
        scene.node()->addChild(notice, overTheStore);
        kivutils::setKivLabelOrLabelString(notice->getByName("提示文字"), cards.text("星星小铺_不足提示"));
        notice->playAnimAndRemoveSelf("进入");
    }
}

// The cards are taken once the rewards are the player's, so that a kill in between costs none.
void MergeCardStarStore::buy(const StarStoreChest& chest, const ConsumeResult& payment)
{
    // Holds a counted reference instead of a guard: if the store is closed while the rewards are
    // being given, the cards must still be taken.
    cards.give(chest.rewards, [self = vestra::RefPtr(this), payment] {
        self->cards.model.consume(payment);
        // Follows consume(), so that whoever reacts to the change reads the reduced counts.
        self->cards.announceChange();
        self->showStars();
        self->scene.run("刷新状态");
    });
}

void MergeCardStarStore::_popupRewardTips(Node* anchor, const MergeCardRewards& rewards)
{
    // Keeps at most one bubble open; the old one goes even when no new one can be shown.
    closeTip();
    QCoreLayer* bubble = anchor ? QCoreLayer::Layer("mc_星星兑换_提示.quendo") : nullptr;
    if (!bubble)
        return;
    anchor->addChild(bubble, overTheStore);
    // The number of rewards picks the layout: three play 奖励数量_3 and fill 奖励1 to 奖励3.
    bubble->playAnim("奖励数量_" + std::to_string(rewards.size()));
    for (size_t i = 0; i < rewards.size(); ++i)
        MergeCardRewardIcon::show(bubble->getByName("奖励" + std::to_string(i + 1)), cards.delegate, rewards[i]);
    tip = bubble;
}

void MergeCardStarStore::closeTip()
{
    if (tip)
        tip->removeFromParent();
}

}
