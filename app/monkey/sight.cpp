/*
 * Reads the running stage into a Sight: the buttons that a tap reaches, what covers the others,
 * and whether a board is open. The other methods judge from these stored fields, except that place
 * asks the running game for its level number, so it belongs to the moment of take. The two free
 * functions walk the stage anew at each call.
 */
#include "app/monkey/sight.h"

#include "app/screen_reader.h"
#include "app/script/board_steps.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/scene/scene.h"
#include "src/quendo/script/scene_notes.h"
#include "src/tullo/play/game_controller.h"
#include "src/tullo/views/game_view.h"

#include <algorithm>

namespace monkey {

namespace {

using vestra::Node;

// The nearest ancestor with a scene file gives the first part. In "shop.quendo", a node
// "row0x7f3a" becomes "shop/row/" and then what it sends.
std::string nameOfNode(const Node* node)
{
    std::string file;
    for (const Node* outer = node; outer && file.empty(); outer = outer->getParent())
        file = screen_reader::sceneFileOf(outer);
    const std::string name = node->getName().substr(0, node->getName().find("0x")); // An address differs from run to run.
    return file.substr(0, file.rfind('.')) + "/" + name + "/" + quendo::tapOf(node);
}

// The content size leaves out the node's scale. On a screen of 1000 by 2000, it takes about 900 by
// 1600.
bool fillsScreen(const Node* node)
{
    const vestra::Size screen = vestra::Director::getInstance()->getWindowSize(), size = node->getContentSize();
    return size.width >= screen.width * 0.9F && size.height >= screen.height * 0.8F;
}

void countScenes(const Node* node, std::map<std::string, int>& counts)
{
    if (dynamic_cast<const tullo::GameView*>(node))
        return;
    if (const std::string file = screen_reader::sceneFileOf(node); !file.empty())
        ++counts[file];
    for (const Node* child : node->getChildren())
        countScenes(child, counts);
}

}

Sight Sight::take()
{
    Sight sight { .isBoardOpen = ::isBoardOpen() };
    // The check for an open board comes first, so that findBoard is not asked without one.
    sight.isBoardUntouched
        = sight.isBoardOpen && findBoard()->getGame().getGameModel().getUndoModel().getOperationHistorySize() == 0;
    for (const screen_reader::Button& button : screen_reader::buttons()) {
        if (!button.coveredBy)
            sight.buttons.push_back({ nameOfNode(button.node), button.middle, fillsScreen(button.node) });
        else if (sight.cover.empty())
            sight.cover = nameOfNode(button.coveredBy);
    }
    return sight;
}

// The result points into this Sight's own buttons and must not outlive them.
const Sight::Button* Sight::find(const std::string& partOfName) const
{
    const auto found
        = std::ranges::find_if(buttons, [&](const Button& button) { return button.name.find(partOfName) != std::string::npos; });
    return found == buttons.end() ? nullptr : &*found;
}

std::string Sight::place() const
{
    return isBoardOpen ? "level " + std::to_string(levelOnScreen()) : find(playButton) ? "home" : "";
}

// With no button in reach, all_of is true, so an empty list counts as blocked too.
bool Sight::isBlocked() const
{
    return !isBoardOpen && (find(pauseButton) || std::ranges::all_of(buttons, &Button::fillsScreen));
}

std::vector<vestra::Vec2> topmostPieces()
{
    const vestra::Rect screen({}, vestra::Director::getInstance()->getWindowSize());
    std::vector<vestra::Vec2> middles;
    screen_reader::forEachVisibleNode(vestra::Director::getInstance()->getRunningScene(), [&](Node* node) {
        if (screen_reader::sceneFileOf(node).empty() || screen_reader::sceneFileOf(node).find('~') != std::string::npos)
            return;
        const vestra::Size size = node->getContentSize();
        const vestra::Vec2 middle = node->convertToWorldSpace({ size.width / 2, size.height / 2 });
        // What was gathered so far lies beneath this node, so it is dropped.
        if (fillsScreen(node))
            middles.clear();
        else if (screen.containsPoint(middle))
            middles.push_back(middle);
    });
    return middles;
}

std::map<std::string, int> countScenesBesideBoard()
{
    std::map<std::string, int> counts;
    countScenes(vestra::Director::getInstance()->getRunningScene(), counts);
    return counts;
}

}
