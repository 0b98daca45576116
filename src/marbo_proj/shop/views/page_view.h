// A window onto a row or column of pages, with a dot for each. A drag of any length turns one page.
#pragma once

#include "platform/engine/draw/sprite.h"
#include "platform/engine/scene/layer.h"
#include "platform/engine/widget/scroll_view.h"

#include <optional>

namespace z5 {

class PageView;

class PageViewCell : public vestra::Node {
public:
    int getIdx() const { return idx; }
    void setIdx(int page) { idx = page; }

private:
    int idx = 0;
};

class PageViewDelegate {
public:
    virtual vestra::RefPtr<PageViewCell> pageCellAtIndex(PageView* view, int index) = 0; // A new page; never null.
    virtual void pageCellTouched(vestra::Touch*, PageViewCell*) { }
    virtual void onPageChanged(int /*index*/, bool /*jumped*/) { }
    virtual void onPageTouchBegan(vestra::Touch*) { }

protected:
    ~PageViewDelegate() = default;
};

class PageView : public vestra::Layer, private vestra::ScrollViewDelegate {
public:
    struct sDotCfg {
        int gap = 0; // 0: no dots.
        int y = 0;
        std::string selectedFrame, unselectedFrame;
    };
    struct Options {
        bool keepAllPages = false; // Otherwise only the current page and its neighbours exist.
        bool horizontal = true;
    };

    static PageView* create(const vestra::Size& pageSize, sDotCfg dots, Options options);
    PageView(const vestra::Size& pageSize, sDotCfg dots, Options options);
    void setDelegate(PageViewDelegate* source) { delegate = source; } // It must outlive the view.

    void reloadData(int count, int current);
    void addBanner(PageViewCell* page); // Appends a page, and shows the first.
    int getPageCount() const { return pageCount; }
    int getCurrentPageIdx() const { return currentPage; }
    PageViewCell* getCurrentPage() const { return pageAt(currentPage); }

    void setCurrentPageIndex(int index); // Jumps; the others glide.
    void moveReferToPageIndex(int steps);
    void moveToPrePage() { moveReferToPageIndex(-1); }
    void moveToNextPage() { moveReferToPageIndex(1); }
    void moveToFirstPage();

    void onEnter() override;
    bool onTouchBegan(vestra::Touch* touch, vestra::Event*) override;
    void onTouchEnded(vestra::Touch* touch, vestra::Event*) override;
    void onTouchCancelled(vestra::Touch*, vestra::Event*) override;

private:
    void scrollViewDidScroll(vestra::ScrollView*) override { touchMoved |= scrollView->isTouchMoved(); }
    void glideInNextFrame();
    void glide();
    void announcePage(bool jumped);

    bool hasPage(int index) const { return index >= 0 && index < pageCount; }
    PageViewCell* pageAt(int index) const;
    vestra::Vec2 placeOf(int index) const;
    void layOutPages();
    void addPage(PageViewCell* page, int index);
    void updatePages();
    void buildDots();
    void updateDots();

    const sDotCfg dotStyle;
    const Options options;
    PageViewDelegate* delegate = nullptr;
    vestra::RefPtr<vestra::ScrollView> scrollView;
    vestra::RefVector<vestra::Sprite> dots;
    int pageCount = 0, currentPage = 0;
    bool wasLoaded = false;

    std::optional<vestra::Vec2> touchStart; // While a finger is down.
    bool touchMoved = false; // The scroll view has forgotten this by the time the touch ends here.
};

}
