/*
 * Shows the groups as a book that is filled little by little. Group ids count from 1 and page
 * indexes from 0, so group 3 is on page index 2. Opening makes an empty frame for each group but
 * just the current page; its neighbours follow after a delay, and later turns do the same around
 * the new page. When a turn ends, _onPageTurning() moves `current` on, marks the new page's cards
 * as seen and renews the background, while the number below follows the scroll position.
 */
#include "src/activity_lib/cards/views/album.h"

#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/scene/director.h"

#include <algorithm>

using vestra::PagedView;

namespace actlib {

void MergeCardAlbum::show(vestra::Node* parent, int groupId, Done closeCallback)
{
    const ScriptTable table {
        { "关闭", [this, closeCallback] { leave(closeCallback); } },
        { "左翻页", [this] { turnBy(-1); } },
        { "右翻页", [this] { turnBy(1); } },
        { "获取内容框", &contentFrame },
    };
    if (!open(parent, "mc_卡牌组详情_合集.quendo", table + pageLabels.toldAs("获取卡组序号框")))
        return;
    scene.node()->setName("MergeCardAlbumView");
    parentNode = parent;
    current = groupId;
    _refreshBackground();
    scene.run("初始化");
    // The frame is set while the scene opens. Without it there is nowhere to put the pages, and
    // turnBy() then does nothing.
    if (!contentFrame)
        return;
    createPageView();
    _createPageView(current);
    markCardsAsSeen();
    _refreshBelowNum();
    after(0.3F, "create_other_pages", [this] { _startGradualPageCreation(); });
}

void MergeCardAlbum::obtainPremiumCardView(const MergeCard& card)
{
    // A page not made yet has nothing to play; it reads the player's cards when it is made.
    if (pages.contains(card.groupId))
        pages.at(card.groupId)->obtainPremiumCardView(card.id);
}

// --- Pages ------------------------------------------------------------------------------------------------------------

void MergeCardAlbum::createPageView()
{
    pagedView = PagedView::create();
    pagedView->setCascadeOpacityEnabled(true);
    pagedView->setAnchorPoint({});
    pagedView->setContentSize(contentFrame->getContentSize());
    // Empty frames for the whole book give the pages their final indexes at once, so their
    // contents can be made later in any order.
    for (int i = 0; i < groupCount(); ++i) {
        frames.push_back(vestra::Widget::create());
        frames.back()->setCascadeOpacityEnabled(true);
        pagedView->addPage(frames.back());
    }
    pagedView->setCurrentPageIndex(current - 1);
    pagedView->addEventListener(vestra::guard(this, [this](vestra::Ref*, int event) {
        if (event == PagedView::Turned)
            _onPageTurning();
        _refreshBelowNum();
    }));
    contentFrame->addChild(pagedView.get());
}

void MergeCardAlbum::_createPageView(int groupId)
{
    // Ids outside the book are ignored, so callers may ask for the neighbours of the first and
    // last page without checking.
    if (groupId < 1 || groupId > groupCount() || pages.contains(groupId))
        return;
    const auto& page = pages[groupId]
        = vestra::makeRef<MergeCardAlbumPage>(cards, cards.model.getCardGroupById(groupId), parentNode.get());
    const vestra::Size size = pagedView->getContentSize();
    page->show(frames[groupId - 1], { size.width / 2, size.height / 2 });
}

// The two neighbours are made in different frames.
void MergeCardAlbum::_startGradualPageCreation()
{
    _createPageView(current + 1);
    // `current` is read when the delay is over, so a turn made meanwhile gives the left neighbour
    // of the newer page.
    after(0.1F, "create_left_pages", [this] { _createPageView(current - 1); });
}

void MergeCardAlbum::markCardsAsSeen()
{
    for (const MergeCard& card : cards.model.getCardGroupById(current).cards) {
        // The event goes out just for cards whose mark changes here. The page keeps the tags it
        // has drawn until the player turns away from it.
        if (!cards.model.isFresh(card))
            continue;
        cards.userData.setIsCardNew(current, card.id, false);
        vestra::Director::getInstance()->getEventDispatcher()->dispatchCustomEvent(cardViewedEvent, &current);
    }
}

// --- Turning ----------------------------------------------------------------------------------------------------------

void MergeCardAlbum::turnBy(int steps)
{
    if (!pagedView)
        return;
    // At either end the target stays where it is: index 0 turned by -1 is still 0.
    const int target = std::clamp(pagedView->getCurrentPageIndex() + steps, 0, groupCount() - 1);
    // The target is made before the scroll begins, so that no empty frame slides in.
    _createPageView(target + 1);
    pagedView->scrollToItem(target);
}

void MergeCardAlbum::_onPageTurning()
{
    const int old = std::exchange(current, pagedView->getCurrentPageIndex() + 1);
    // Makes sure the page exists even if the player swiped there faster than the neighbours were
    // made; pages.at() below relies on it.
    _createPageView(current);
    // Must come before markCardsAsSeen(), since it picks the cards to blink by whether they are
    // still fresh.
    pages.at(current)->showPageCardBlinkAnim();
    markCardsAsSeen();
    _startGradualPageCreation();
    // The page just left loses its new tags now. If the scroll fell back to the same page, its
    // tags stay.
    if (old != current)
        pages.at(old)->refreshPageCardNewTag();
    _refreshBackground();
}

void MergeCardAlbum::_refreshBelowNum()
{
    // The container moves left as the book advances. At x = -1400 with pages 1000 wide, 1.4 pages
    // are turned, which rounds to 1 and shows number 2; from 1.5 on it shows 3. The clamp holds
    // the number when the scroll overshoots an end.
    const float turned = -pagedView->getInnerContainer()->getPosition().x / pagedView->getContentSize().width;
    const int shown = std::clamp(static_cast<int>(turned + 0.5F) + 1, 1, groupCount());
    writeFraction(pageLabels, shown, groupCount());
    scene.set("P-隐藏右", shown == groupCount());
    scene.set("P-隐藏左", shown == 1);
    scene.run("刷新按钮");
}

void MergeCardAlbum::_refreshBackground()
{
    const MergeCardGroup& group = cards.model.getCardGroupById(current);
    scene.set("P-卡组名字", cards.nameOf(group));
    scene.set("P-卡组详情标题背景Plist", group.detailTitleSheet);
    scene.set("P-卡组详情标题背景png", group.detailTitle);
    scene.set("P-卡组详情背景png", group.detailBackground);
    scene.set("P-卡组详情背景图片", group.nameFont);
    scene.run("更新底板样式");
}

}
