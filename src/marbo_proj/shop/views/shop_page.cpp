/*
 * Fills a table with goods cells, at first a short selection with a button that expands it to all
 * offers. createUI() opens the scene, whose script binds the display area, then builds the table
 * and its rows. tableModel holds the rows' nodes and rowHeights their heights, and both must be
 * filled and cleared together. After a purchase a popup closes, while the tab sends the player to
 * the home tab.
 */
#include "src/marbo_proj/shop/views/shop_page.h"

#include "platform/engine/action/composite_actions.h"
#include "platform/engine/action/ease_actions.h"
#include "platform/engine/action/interval_actions.h"
#include "platform/engine/scene/director.h"
#include "src/audio/kiv_wise.h"
#include "src/kiv_core/platform.h"
#include "src/marbo_game/common/scene_helpers.h"
#include "src/marbo_proj/shop/views/goods_cell.h"

#include <cmath>
#include <numeric>

using kivutils::ScriptScene;
using vestra::Node;

namespace z5 {

namespace {

constexpr float topMarginShare = 0.08F;
constexpr float rowGap = 15, goodsScale = 1.07F;
constexpr float moreButtonHeight = 130, bottomMargin = 150;
// Shares are parts of the display area: its width here, its height for the top margin.
constexpr float slideSeconds = 0.3F, slideStagger = 0.06F, slideShare = 0.3F;

}

IAPCtlShopUI::IAPCtlShopUI(PurchaseLayerControlDelegate& host, Impl_data_InAppPurchase& history, bool isPopup)
    : delegate(&host)
    , purchaseData(&history)
    , isPopup(isPopup)
{
    setContentSize(vestra::Director::getInstance()->getWindowSize());
}

IAPCtlShopUI::~IAPCtlShopUI()
{
    if (tableView) { // The table goes after the members, of which its model is one.
        tableView->setDataSource(nullptr);
        tableView->setDelegate(nullptr);
    }
}

void IAPCtlShopUI::createUI()
{
    const auto fillCoinBar = [this](const kivutils::ScriptCall& call) {
        const ScriptScene bar = ScriptScene::of(call.scripts->getRootNode());
        bar.set("P-tCoins", delegate->getCoin());
        bar.run("本地初始化");
    };
    scene = ScriptScene::open(this, "shop_interface.quendo",
        {
            { "绑定显示区域", &displayArea },
            { "绑定coin节点", fillCoinBar },
            { "退出", [this] { close(); } },
        });
    scene.set("P-显示关闭按钮", isPopup ? "Yes" : "No");
    scene.run("初始化");
    KivWise::getInstance()->postEvent("Common_popup", true);
    if (displayArea)
        createTable();
    constructShopItem(false);
}

void IAPCtlShopUI::updateCoinUI() { scene.run("刷新金币", {}, { { "金币数", std::to_string(delegate->getCoin()) } }); }

// --- The list ---------------------------------------------------------------------------------------------------------

void IAPCtlShopUI::hide()
{
    if (scene)
        scene.node()->setVisible(false);
}

void IAPCtlShopUI::createTable()
{
    const vestra::Size size = displayArea->getContentSize();
    tableModel.setCascadeOpacity(true);
    // The table asks for sizes by row, so a row without an entry in rowHeights would get no room.
    tableModel.cellSizeForIndexCallback = [this, width = size.width](auto*, int64_t row) {
        return row >= 0 && row < std::ssize(rowHeights) ? vestra::Size(width, rowHeights[row]) : vestra::Size();
    };
    kivutils::RUTableView* table = kivutils::RUTableView::create(&tableModel, size);
    table->setCascadeOpacityEnabled(true);
    table->getContainer()->setCascadeOpacityEnabled(true);
    table->setVerticalFillOrder(kivutils::RUTableView::TopDown, false);
    table->setDelegate(&tableModel);
    table->bounceAllowed = true;
    // Rows that scroll out of sight are kept, as they are made only once for each build.
    table->setOutSightClean(false);
    displayArea->addChild(table);
    tableView = table;
}

// All rows are made here, so that scrolling never has to load a scene.
void IAPCtlShopUI::constructShopItem(bool showAll)
{
    if (!tableView)
        return;
    scene.set("P-是否展开", showAll);
    tableModel.clear();
    rowHeights.clear();
    // An empty row serves as the margin: an area 960 high gives 76.8, cut to 76. It also has to be
    // the first row, because slideIn() leaves it out of its count.
    addRow(std::trunc(displayArea->getContentSize().height * topMarginShare));
    const GoodsList catalogue = IAPConf::getInstance()->getAllGoods();
    // Read anew for each build, so that the choice of offers takes account of what has been bought
    // since.
    const ProductIds bought = purchaseData->getPidsPurchased();
    for (const GoodsInfo& goods : showAll ? allOffers(catalogue, bought) : firstOffers(catalogue, bought))
        addGoods(goods);
    if (showAll)
        addRow(bottomMargin);
    else
        addMoreButton();
    // Comes last, because the table then asks for the height of each row.
    tableView->reloadData(true);
}

void IAPCtlShopUI::addRow(float height, Node* content)
{
    Node* holder = Node::create();
    holder->setCascadeOpacityEnabled(true);
    if (content) {
        holder->addChild(content);
        content->setPosition(displayArea->getContentSize().width / 2, height / 2);
        // The sum is where this row begins, as its own height isn't in the list yet. Rows that
        // begin below the visible area appear without sliding.
        if (std::accumulate(rowHeights.begin(), rowHeights.end(), 0.F) <= displayArea->getContentSize().height)
            slideIn(content);
    }
    // The size before push_back is the new row's index, which keeps the model and the heights in
    // step.
    tableModel.insertCell(static_cast<int>(rowHeights.size()), holder);
    rowHeights.push_back(height);
}

void IAPCtlShopUI::addGoods(const GoodsInfo& goods)
{
    // The store may answer after the page has gone, and the guard then drops the call.
    const auto cell = vestra::makeRef<IAPCtlShopItem>(goods, delegate, vestra::guard(this, [this] { onBuyFinish(); }));
    cell->setScale(goodsScale);
    // The size is the unscaled one, so the scaling takes up part of the gap: a cell 200 high gets
    // a row of 215 and is drawn 214 high.
    addRow(cell->getSize().height + rowGap, cell);
}

void IAPCtlShopUI::addMoreButton()
{
    const auto expand = [this] {
        answerTap("Common_click");
        scheduleOnce([this](float) { constructShopItem(true); }, 0.03F, "expand"); // Not inside the button's own script.
    };
    // The scene sits in a node of its own, which addRow() can place and slide as one piece.
    Node* holder = Node::create();
    holder->setCascadeOpacityEnabled(true);
    moreButton = openCentred(holder, "shop_more_btn.quendo", { { "点击", expand } });
    moreButton.run("初始化");
    addRow(moreButtonHeight, holder);
}

void IAPCtlShopUI::slideIn(Node* content)
{
    using namespace vestra;
    const float way = displayArea->getContentSize().width * slideShare;
    // The first goods start at once, and the third after 2 * 0.06 = 0.12 s. Without the margin row
    // the subtraction would wrap around.
    const auto earlierRows = static_cast<float>(rowHeights.size() - 1);
    // The content starts to the right of its place by as much as MoveBy takes it back, so it ends
    // where addRow() put it.
    content->setPositionX(content->getPositionX() + way);
    content->setOpacity(0);
    content->runAction(Sequence::create(DelayTime::create(earlierRows * slideStagger),
        Spawn::create(EaseBackOut::create(MoveBy::create(slideSeconds, { -way, 0 })), FadeIn::create(0.08F))));
}

// --- Leaving ----------------------------------------------------------------------------------------------------------

void IAPCtlShopUI::onBuyFinish()
{
    if (isPopup)
        quit();
    else
        delegate->gotoMainTab();
}

void IAPCtlShopUI::close()
{
    answerTap("Common_quit");
    kivutils::Platform::getInstance()->reportLog("iap closed");
    // This runs inside a handler of the scene that is being closed, and removal may drop the last
    // reference to the page. It has to be held before either happens.
    vestra::keepForFrame(this);
    scene.close();
    removeFromParent();
}

}
