// Bubbles that explain a reward: a line of text, or what is in a box.
#pragma once

#include "src/activity_lib/framework/rewards.h"
#include "src/activity_lib/pages/activity_page.h"

#include <map>

namespace kivutils {
class RUTableView;
}

namespace vestra {
class Control;
}

namespace actlib {

// Where the bubble lies, seen from its pointer.
enum class TipPos { middle = 0, left = 1, right = 2, farLeft = 3, farRight = 4, onScreen = 5 };

// It lives as long as it shows, so keep it as a Weak.
class CtlTip : public ActivityPage {
public:
    static CtlTip* create() { return vestra::keepForFrame(vestra::makeRef<CtlTip>()); }

    // A bubble with the items, or with the text when there are none, that points at the upper edge of the node.
    static CtlTip* showOver(vestra::Node* node, vestra::Node* parent, PicturedRewards items, const std::string& text = {},
        TipPos pos = TipPos::onScreen);

    void setContent(const std::string& /*title*/, const std::string& line) { text = line; } // A key of "activities.plist".
    void setBoxItems(std::vector<BoxItemInTips> items) { boxItems = std::move(items); }
    void setBGRect(const vestra::Rect& capInsets) { backgroundInsets = capInsets; }
    void showAt(vestra::Node* parent, vestra::Vec2 position, TipPos pos);
    void disappear(bool immediately);

private:
    vestra::Node* _getTextNode(vestra::Size& size);
    vestra::Node* _getBoxNode(vestra::Size& size);
    vestra::Node* onBackground(vestra::Node* content, vestra::Size size, float lift) const;

    std::vector<BoxItemInTips> boxItems;
    std::string text;
    vestra::Rect backgroundInsets { 68, 68, 64, 64 };
};

// Opens the tips of the buttons in a list, one at a time, and closes them when the list is touched.
class CtlTableViewTip : public vestra::Ref {
public:
    using Factory = std::function<CtlTip*()>; // Shows a tip, or gives null.

    static CtlTableViewTip* create() { return vestra::keepForFrame(vestra::makeRef<CtlTableViewTip>()); }
    void setTableView(kivutils::RUTableView* list);
    void setTableViewScrollable(bool on);
    void addItemClickable(vestra::Control* control, Factory factory);
    void hideTip();

    bool isEnabled = true; // While it is off, a tap opens no tip.

private:
    void onButtonClick(vestra::Ref* sender, int event);
    void onListTouchEnded(bool isScrolling);
    void showTipOf(vestra::Ref* control);

    vestra::Weak<kivutils::RUTableView> tableView;
    std::map<vestra::Ref*, std::pair<vestra::Weak<vestra::Ref>, Factory>> factories; // The Weak tells a reused address.
    vestra::Weak<vestra::Ref> currentControl, pressedControl;
    vestra::Weak<CtlTip> currentTip;
    uint64_t openFrame = 0;
    bool scrollable = true;
};

}
