// The places on the screen that tabs and adapters hang their nodes on. Keep them as Weak<Node>; each may be null.
#pragma once

#include <array>

namespace vestra {
class Node;
}

namespace z5 {

// What the scene of the tab bar reports.
struct z5NavigatorNodes {
    vestra::Node *homePage, *shopPage, *rankPage, *guildPage, *cardPage;
    vestra::Node *popups, *activityScenes, *testPage;
    vestra::Node *scrollContentBottom, *scrollBoundaryBottom;
    vestra::Node *cardFlightEnd, *cardPropFlightEnd;
};

// What the scene of the home page reports.
struct z5HomeNodes {
    static constexpr int entriesPerColumn = 13;
    using Column = std::array<vestra::Node*, entriesPerColumn>;

    vestra::Node *settingsButton, *coinBar, *lifeBar, *avatar, *startButton;
    vestra::Node *goldSheetProgress, *propFlightLayer, *propFlightEnd;
    Column leftEntries, rightEntries;
};

struct z5PosNodes {
    z5NavigatorNodes navigator {};
    z5HomeNodes home {};
    vestra::Node* root = nullptr; // Above all of these, and never hidden: it holds the level and the notices of ads.
};

}
