// The overlay's main switch and the column of group buttons under it. A group's nodes show while both its own switch and the
// main switch are on. Apart from the log's, only one group is on at a time.
#pragma once

#include "platform/engine/object/callbacks.h"
#include "platform/engine/widget/control_button.h"

namespace zaroz::libdebug {

class Panel {
public:
    static constexpr const char* logGroup = "日志";

    Panel();
    ~Panel();

    void addGroup(const std::string& name); // unless it is there
    void addNode(const std::string& group, vestra::Node* node);
    bool isShown(const std::string& group) const { return mainOn && groups.at(group).on; }
    vestra::ControlButton* getMainSwitch() const { return mainSwitch; }

    void update(vestra::Node* scene); // every frame: shows and hides the nodes, lines up the buttons, follows the scene

private:
    struct Group {
        vestra::RefPtr<vestra::ControlButton> button;
        bool on = false;
        int liveCount = 0; // of its nodes that are on stage in this frame
    };

    vestra::ControlButton* createSwitch(const std::string& name, std::function<void()> onClick);
    void toggleMain();
    void toggleGroup(const std::string& name);
    void showSwitches();

    bool mainOn = false;
    vestra::RefPtr<vestra::ControlButton> mainSwitch;
    std::map<std::string, Group> groups;
    vestra::Lifetime life;
};

}
