/*
 * Runs a draggable main switch with a button for each group, and decides which nodes are visible.
 * update() sets the counts to zero and sends an event; nodes that hear it count themselves into
 * their group and take on its visibility. Clicks change only the flags, the saved setting and the
 * buttons, so the nodes follow at the next update().
 */
#include "src/debug/overlay/panel.h"

#include "platform/engine/file/user_defaults.h"
#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/scene/director.h"
#include "src/debug/overlay/compo_debug_button.h"
#include "src/debug/overlay/placing.h"

namespace zaroz::libdebug {

using namespace vestra;

namespace {

constexpr char mainSwitchName[] = "显示";
constexpr char nodeVisibleKey[] = "2021_11_02_20_14_LibDebugData_NodeVisible";
constexpr char visibleEventKey[] = "2025_01_11_17_21_LibDebug_VisibleEventKey";

std::string switchTitle(const std::string& name, bool on) { return name + (on ? ":开" : ":关"); }

}

Panel::Panel() : mainOn(UserDefaults::getInstance()->getBoolForKey(nodeVisibleKey))
{
    mainSwitch = createSwitch(mainSwitchName, [this] { toggleMain(); });
    mainSwitch->setControlSwallowTouches(false);
    dragMove(mainSwitch, "_mainSwitch");
    // Needs mainSwitch to exist, since the group's button is hung under it.
    addGroup(logGroup);
}

Panel::~Panel() { mainSwitch->removeFromParent(); }

void Panel::addGroup(const std::string& name)
{
    if (groups.contains(name))
        return;
    Group& group = groups[name];
    // The log's group starts as the saved main switch does; the others start off.
    group.on = name == logGroup && mainOn;
    group.button = createSwitch(name, [this, name] { toggleGroup(name); });
    group.button->setAnchorPoint({});
    // The holder hides a group without live nodes, while the button's own visibility follows the
    // main switch, so neither setting overwrites the other.
    Node* holder = Node::create();
    holder->addChild(group.button);
    mainSwitch->addChild(holder);
    showSwitches();
}

void Panel::addNode(const std::string& group, Node* node)
{
    // The group must have been added before: isShown() uses at(), which throws for an unknown
    // name.
    node->setVisible(isShown(group));
    // The listener goes with the node, and hears only while the node is on stage.
    const auto report = life.guard([this, group, node](CustomEvent*) {
        ++groups[group].liveCount;
        node->setVisible(isShown(group));
    });
    Director::getInstance()->getEventDispatcher()->addListener(CustomEventListener::create(visibleEventKey, report), node);
}

void Panel::update(Node* scene)
{
    // Without this reset the counts would grow from frame to frame, and a group whose nodes are
    // gone would keep its button.
    for (auto& [name, group] : groups)
        group.liveCount = 0;
    Director::getInstance()->getEventDispatcher()->dispatchCustomEvent(visibleEventKey);

    int row = 0;
    for (const auto& [name, group] : groups) {
        Node* holder = group.button->getParent();
        holder->setVisible(group.liveCount > 0 || name == logGroup);
        // Hidden groups use up no row: with a switch 40 high, the first two visible buttons stand
        // at -40 and -80.
        if (holder->isVisible())
            holder->setPosition(0, -mainSwitch->getContentSize().height * ++row);
    }

    if (scene && mainSwitch->getParent() != scene) {
        mainSwitch->removeFromParentAndCleanup(false);
        scene->addChild(mainSwitch, topmost);
    }
}

ControlButton* Panel::createSwitch(const std::string& name, std::function<void()> onClick)
{
    // The title first shows the main switch's state; for a group, showSwitches() corrects it at
    // the end of addGroup().
    ControlButton* button = CompoDebugButton::createDebugButton(switchTitle(name, mainOn), CompoDebugButton::fontSize);
    button->setName(name);
    button->addTarget(nullptr, life.guard([onClick](Ref*, int) { onClick(); }), Control::TouchUpInside);
    return button;
}

void Panel::toggleMain()
{
    mainOn = !mainOn;
    UserDefaults::getInstance()->setBoolForKey(nodeVisibleKey, mainOn);
    showSwitches();
}

void Panel::toggleGroup(const std::string& name)
{
    // Turning on a group, the log's included, turns off all but the log's; turning one off leaves
    // the others alone. The group's own flag is set after the loop, which clears it too.
    const bool turnsOn = !groups[name].on;
    for (auto& [other, group] : groups) {
        if (turnsOn && other != logGroup)
            group.on = false;
    }
    groups[name].on = turnsOn;
    showSwitches();
}

void Panel::showSwitches()
{
    looks::setTitle(mainSwitch, switchTitle(mainSwitchName, mainOn), false);
    for (const auto& [name, group] : groups) {
        looks::setTitle(group.button, switchTitle(name, group.on), false);
        group.button->setVisible(mainOn);
    }
}

}
