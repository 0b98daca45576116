// What the monkey makes of the screen.
#pragma once

#include "platform/engine/object/geometry.h"

#include <map>
#include <string>
#include <vector>

namespace monkey {

struct Sight {
    static Sight take();

    struct Button {
        std::string name; // Its scene's file and what it sends; the rows of a list share one.
        vestra::Vec2 middle;
        bool fillsScreen;
    };
    const Button* find(const std::string& partOfName) const;

    std::string place() const; // "home", "level 12", or empty while anything lies over them.
    bool isBlocked() const; // Nothing but the whole screen can be tapped, or a bare board takes no taps.

    std::vector<Button> buttons; // Those that can be hit.
    std::string cover; // What lies over the topmost button that cannot.
    bool isBoardOpen = false;
    bool isBoardUntouched = false; // It is open, and no move stands on it.
};

inline constexpr char playButton[] = "关卡进入按钮点击", pauseButton[] = "点击暂停按钮";

std::vector<vestra::Vec2> topmostPieces(); // The middles of the small scenes that are drawn last.

// How often each scene file is on the stage, also hidden ones. The board does not count, since its levels differ in size.
std::map<std::string, int> countScenesBesideBoard();

}
