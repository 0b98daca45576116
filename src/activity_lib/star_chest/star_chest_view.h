// What the star chest shows: its entry, the window with the chest, and the stars that fly in. It decides nothing.
#pragma once

#include "src/activity_lib/pages/activity_page.h"

struct StarChestSystemNodes {
    vestra::Weak<vestra::Node> entryParent, windowParent, flyParent;
};

class StarChestViewCtrl {
public:
    using Done = actlib::Done;

    void setNodes(const StarChestSystemNodes& given) { nodes = given; }
    void setProgress(int count, int need); // For the entry and the window, now and when they are next shown.

    void showEntranceButton();
    void removeEntranceButton() { entry.close(); }
    void createFlyStarAni(int stars, const Done& done);

    void createWindow();
    void closeWindow();

    // The steps of opening a chest. Each calls back at once when the window cannot be shown.
    void showFullChest(const Done& done); // Leaves the window hidden, for the rewards to be shown.
    void showNextChest(int count, int need, const Done& done); // Its bar fills up from 0.

    bool closeable = true; // Otherwise the window's buttons do nothing.
    Done onWindowRemoved;

private:
    void showProgressIn(const actlib::ScriptScene& scene) const;

    StarChestSystemNodes nodes;
    int shownCount = 0, shownNeed = 1;
    actlib::ScriptScene entry, window;
    bool isClosing = false;
    Done stepDone;
};
