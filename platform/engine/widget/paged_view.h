// Pages side by side, each as large as the view, turned by a swipe.
#pragma once

#include "platform/engine/widget/scroll_view.h"
#include "platform/engine/widget/widget.h"

namespace vestra {

class PagedView : public Widget, private ScrollViewDelegate {
public:
    enum Change { Moved = 4, Turned = 12 };
    static PagedView* create();
    PagedView();
    ~PagedView() override;

    void addPage(Widget* page);
    void insertPage(Widget* page, int index);
    int getPageCount() const { return static_cast<int>(pages.size()); }

    void setCurrentPageIndex(int index); // jumps, and sends nothing
    int getCurrentPageIndex() const { return current; }
    void scrollToItem(int index);

    // Moved: with every move of the content. Turned: it has settled, also on the page where it was.
    void addEventListener(std::function<void(Ref*, int)> newListener) { listener = std::move(newListener); }
    Node* getInnerContainer() const; // its x is 0 at the first page and one width less for each further one

protected:
    void initRenderer() override;
    void onSizeChanged() override;

private:
    class Strip;

    void scrollViewDidScroll(ScrollView*) override;
    void released(float seconds);
    void settled();
    void arrange();
    void send(Change change);
    Vec2 offsetOf(int index) const;

    RefPtr<Strip> strip;
    RefVector<Widget> pages;
    int current = 0;
    bool jumping = false;
    std::function<void(Ref*, int)> listener;
};

}
