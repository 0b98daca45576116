/*
 * Answers questions about the running scene in two ways: by walking its visible nodes, and by
 * going through the dispatcher's touch receivers to see who would take a touch first. Each
 * listening node is reduced to a rule, how far it reaches and whether it is a button. The list of
 * buttons joins these rules with the texts found below each node and with whatever covers its
 * middle. No answers are kept between calls, so each question reads the scene anew.
 */
#include "app/screen_reader.h"

#include "platform/engine/draw/sprite.h"
#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/scene/scene.h"
#include "platform/engine/widget/control.h"
#include "platform/engine/widget/edit_box.h"
#include "platform/engine/widget/scroll_area.h"
#include "src/engine_ext/control/block_touch_layer.h"
#include "src/quendo/script/scene_notes.h"
#include "src/quendo/timeline/animation_manager.h"
#include "src/zaroz/node/touch_component.h"

#include <algorithm>

namespace screen_reader {

namespace {

using namespace vestra;
using Receivers = std::vector<EventDispatcher::TouchReceiver>;

// OwnArea takes touches inside the node's bounds, Everywhere takes them at any point, whatever the
// node's size.
enum class Reach { Nowhere, OwnArea, Everywhere };

// How a node that listens for touches treats them.
struct TouchRule {
    Reach reach = Reach::Nowhere;
    bool isButton = false;
};

// The first kind that fits decides. A disabled control or widget therefore counts as neither
// button nor shield, even if it also has a touch component. A listener without a node gets the
// empty rule.
TouchRule touchRuleOf(const Node* node)
{
    if (!node || !node->isVisible() || !node->hasVisibleParents())
        return {};
    if (const auto* control = dynamic_cast<const Control*>(node))
        return control->isEnabled() ? TouchRule { Reach::OwnArea, true } : TouchRule();
    // A layout that takes touches shields what lies below it but is not offered as a button.
    if (const auto* widget = dynamic_cast<const Widget*>(node); widget && widget->isTouchEnabled())
        return widget->isEnabled() ? TouchRule { Reach::OwnArea, !dynamic_cast<const Layout*>(node) } : TouchRule();
    if (dynamic_cast<const QSBlockTouchLayer*>(node))
        return { Reach::Everywhere };
    if (const auto* touches = node->getComponent<zaroz::TouchComponent>(zaroz::kTouchComponentName))
        return { touches->getTouchOwnerBoundsOnly() ? Reach::OwnArea : Reach::Everywhere, touches->onClick != nullptr };
    return {};
}

// Relies on the receivers standing in the order in which they are offered a touch. The caller's
// own rule is asked even for listeners that are not set to swallow.
Node* coverAmong(const Receivers& receivers, const Node* target, Vec2 point, const OwnRule& swallows = {})
{
    for (const auto& [listener, node] : receivers) {
        // Whoever comes after the target is too late to cover it. A null target matches no entry,
        // so the whole list is searched.
        if (node && node == target)
            break;
        const Reach reach = listener->isSwallowTouches() ? touchRuleOf(node).reach : Reach::Nowhere;
        if (reach == Reach::Everywhere || (reach == Reach::OwnArea && zaroz::isPointInNode(node, point)))
            return node;
        if (swallows && swallows(node, point))
            return node;
    }
    return nullptr;
}

Receivers touchReceivers() { return Director::getInstance()->getEventDispatcher()->getTouchReceivers(); }

Vec2 middleOf(const Node* node)
{
    return node->convertToWorldSpace({ node->getContentSize().width / 2, node->getContentSize().height / 2 });
}

// The middle alone decides: a button that is half off the screen is in view as long as its middle
// is on it. The climb starts at the node itself, and a scale of 0 anywhere above hides it as well.
bool isInView(const Node* node)
{
    const Vec2 middle = middleOf(node);
    for (const Node* outer = node; outer; outer = outer->getParent()) {
        const auto* list = dynamic_cast<const ScrollArea*>(outer);
        if (outer->getScaleX() == 0 || outer->getScaleY() == 0 || (list && !list->getViewRect().containsPoint(middle)))
            return false;
    }
    return Rect({}, Director::getInstance()->getWindowSize()).containsPoint(middle);
}

std::vector<Text> textsIn(Node* root)
{
    std::vector<Text> found;
    forEachVisibleNode(root, [&](Node* node) {
        // Nodes that are neither label nor edit box keep an empty text and drop out below. An edit
        // box sets no key, and shows its placeholder while nothing is typed.
        Text shown { node };
        if (const auto* label = dynamic_cast<Label*>(node))
            shown = { node, label->getString(), label->getLocalizationKey() };
        else if (const auto* box = dynamic_cast<EditBox*>(node))
            shown.text = box->getText().empty() ? box->getPlaceHolder() : box->getText();
        if (!shown.text.empty() && node->getDisplayedOpacity() > 0 && isInView(node))
            found.push_back(shown);
    });
    return found;
}

std::vector<std::string> namesOf(Node* button)
{
    const std::vector<Text> shown = textsIn(button);
    std::vector<std::string> names;
    for (const Text& text : shown)
        names.push_back(text.text);
    // A tap "close map" can be named by "close" or in full. Without a space, find returns npos and
    // both entries are the same, which does no harm to isNamed.
    names.push_back(quendo::tapOf(button).substr(0, quendo::tapOf(button).find(' ')));
    names.push_back(quendo::tapOf(button));
    names.push_back(button->getName());
    for (const Text& text : shown)
        names.push_back(text.key);
    std::erase(names, "");
    return names;
}

}

// Looks at the root's own visibility but not at that of its parents. The children are sorted
// before the loop, as the order of the answers depends on it.
void forEachVisibleNode(Node* root, const std::function<void(Node*)>& visit)
{
    if (!root || !root->isVisible())
        return;
    visit(root);
    root->sortAllChildren();
    for (Node* child : root->getChildren())
        forEachVisibleNode(child, visit);
}

std::string sceneFileOf(const Node* node)
{
    // The cast gives null both for a node without a user object and for one that holds something
    // else.
    const auto* timelines = dynamic_cast<quendo::KIVAnimationManager*>(node->getUserObject());
    return timelines ? timelines->getKIVFileName() : "";
}

std::vector<std::string> scenes()
{
    std::vector<std::string> files;
    forEachVisibleNode(Director::getInstance()->getRunningScene(), [&](const Node* node) {
        if (std::string file = sceneFileOf(node); !file.empty())
            files.push_back(std::move(file));
    });
    return files;
}

// Starts at the node itself and climbs. File names with a '~' are passed over, so a node in such a
// piece gets the name of the scene around it.
std::string sceneAround(const Node* node)
{
    for (; node; node = node->getParent()) {
        if (std::string file = sceneFileOf(node); !file.empty() && file.find('~') == file.npos)
            return file;
    }
    return {};
}

std::vector<Text> texts() { return textsIn(Director::getInstance()->getRunningScene()); }

std::vector<Button> buttons(const OwnRule& swallows)
{
    const Receivers receivers = touchReceivers();
    std::vector<Button> found;
    for (const auto& [listener, node] : receivers) {
        // A node can stand in the list more than once, with several listeners; its first, topmost
        // place is kept. All covers are judged by the same list of receivers.
        if (touchRuleOf(node).isButton && isInView(node) && !std::ranges::count(found, node, &Button::node))
            found.push_back({ node, middleOf(node), namesOf(node), coverAmong(receivers, node, middleOf(node), swallows) });
    }
    return found;
}

std::vector<Button> buttonsThatCanBeHit(const OwnRule& swallows)
{
    std::vector<Button> found = buttons(swallows);
    std::erase_if(found, [](const Button& button) { return button.coveredBy; });
    return found;
}

// Labels hold Arabic in joined forms, while a script is written in plain letters.
static std::string asShown(const std::string& text) { return labelTexts().transormArabic(text); }

bool isNamed(const Button& button, const std::string& name)
{
    // "play in map" asks for "play" in a scene whose file name contains "map". If the scene does
    // not fit, the whole text is tried as a name, so a button that reads "Log in now" can still be
    // found.
    if (const size_t in = name.find(" in "); in != name.npos && sceneAround(button.node).find(name.substr(in + 4)) != name.npos)
        return isNamed(button, name.substr(0, in));
    return std::ranges::count(button.names, name) || std::ranges::count(button.names, asShown(name));
}

std::optional<Vec2> findButton(const std::string& name, const OwnRule& swallows)
{
    for (const Button& button : buttonsThatCanBeHit(swallows)) {
        if (isNamed(button, name))
            return button.middle;
    }
    return {};
}

// Texts and file names match by a part, in plain or joined letters, but a key must match as a
// whole.
bool shows(const std::string& wanted)
{
    const auto contains = [&, shown = asShown(wanted)](const std::string& text) {
        return text.find(wanted) != text.npos || text.find(shown) != text.npos;
    };
    return std::ranges::any_of(scenes(), contains)
        || std::ranges::any_of(texts(), [&](const auto& label) { return contains(label.text) || label.key == wanted; });
}

bool showsPicture(const std::string& partOfPath)
{
    bool isShown = false;
    forEachVisibleNode(Director::getInstance()->getRunningScene(), [&](const Node* node) {
        // The walk cannot be stopped early, so a hit is kept with |=. Unlike texts, pictures count
        // even when they are transparent or off the screen.
        if (const auto* sprite = dynamic_cast<const Sprite*>(node); sprite && sprite->getTexture())
            isShown |= sprite->getTexture()->getPath().find(partOfPath) != std::string::npos;
    });
    return isShown;
}

// If the target does not listen for touches itself, no entry ends the search, and the topmost
// shield at the point is the answer.
Node* coverOf(const Node* target, Vec2 point) { return coverAmong(touchReceivers(), target, point); }

}
