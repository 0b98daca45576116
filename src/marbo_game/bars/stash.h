// The base of the bars above the board, each of which counts one kind of thing that the player gathers.
#pragma once

#include "platform/engine/object/geometry.h"
#include "src/kivutils/script_scene.h"

namespace z5 {

class Stash {
public:
    Stash() = default;
    Stash(const Stash&) = delete;
    virtual ~Stash();

    // At every start of a level. A bar that is not enabled shows and counts nothing.
    void createNode(vestra::Node* barParent, vestra::Node* flightParent, bool enabled);
    void destoryNode(); // with its timers and all that flies to it
    int getCount() const { return count; }

protected:
    virtual void build() = 0;
    virtual void tearDown() { }

    // The timers of a bar end with it. Scheduling a key that is still live keeps the old function.
    void every(float seconds, int times, const std::string& key, std::function<void()> function);
    void stop(const std::string& key);

    bool isEnabled = false;
    int count = 0;
    vestra::Weak<vestra::Node> parent, flyLayer;
    kivutils::ScriptScene scene;
};

}
