// One sample of a scene, played without the game behind it. docs/content.md tells how samples are written.
#pragma once

#include "platform/base/json.h"
#include "platform/engine/object/callbacks.h"
#include "src/kivutils/scene_loading.h"

#include <set>

namespace samples {

// What the content tool has noted about a scene: its samples, and where its nodes are written. Null for an unknown scene.
const json11::Json& notesOf(const std::string& scene);

// The scenes that are written below a folder of content/scenes/. Of several names for the same scene, only the first.
std::vector<std::string> scenesIn(const std::string& folder);

// A node that the scene, or one embedded in it, has written.
struct WrittenNode {
    vestra::Node* node;
    json11::Json notes;
    quendo::ZappetKivManager* scripts; // Of the file in which it is written.
    const vestra::Node* panel; // What it must stay within, or null.
    bool overhangs;

    const std::string& kind() const { return notes["kind"].string_value(); }
};

class PlayedSample : quendo::NotifyDevelopmentDelegate, quendo::KIVSelectorResolver, quendo::KIVMemberVariableAssigner {
public:
    static constexpr float patience = 3; // Seconds that a function, timeline or tap may take.

    struct Told {
        std::string name, value;
        vestra::Weak<vestra::Node> node;
        bool atOnce; // Before the function first waited.
    };

    // The stage has the size of the screen. A scene with a size of its own stands in its middle.
    PlayedSample(const std::string& scene, json11::Json sample, vestra::Node& stage, const vestra::Rect& safeArea);
    ~PlayedSample();

    void update(float dt); // After each frame.
    std::function<void()> onLook; // Called once, when the scene stands as the sample means it.
    std::function<void(const Told&)> onTold;
    bool hasEnded() const { return ended; }

    bool isAtRest() const;
    std::vector<WrittenNode> nodes() const; // Hidden ones too.
    vestra::Node* root() const { return loaded.root; }
    size_t answers() const { return told.size() + callbacks; } // How often the scene has turned to the game.
    void addFault(const json11::Json& written, const std::string& message);

    const json11::Json notes, sample;
    vestra::Node& stage;
    const vestra::Rect safeArea;
    std::vector<Told> told;
    std::set<std::string> faults; // Each begins with file and line.

private:
    struct RunCounter;
    struct Outlet {
        vestra::Ref* owner;
        std::string name;
        vestra::Weak<vestra::Node> node;
    };

    void load(const std::string& scene);
    void setUp();
    void beginNextAction();
    void press(const json11::Json& button);
    void checkTells();
    void checkOutlets();
    bool isOfClass(vestra::Node* node, const std::string& name) const;
    quendo::ZappetKivManager* scriptsAt(const json11::Json& line) const;
    vestra::Node* nodeAt(const json11::Json& line) const;
    void collect(vestra::Node& parent, const json11::Json& fileNotes, WrittenNode around, std::vector<WrittenNode>& found) const;

    void onNotifyDevelopment(quendo::ZappetKivManager*, quendo::NotifyDevelopmentWaiter* waiter, std::string name,
        std::string value, bool wait, vestra::Node* node) override;
    quendo::MenuItemHandler onResolveKIVQSMenuItemSelector(vestra::Ref*, const char*) override { return {}; }
    quendo::CallFuncHandler onResolveKIVQSCallFuncSelector(vestra::Ref*, const char*) override { return {}; }
    quendo::ControlHandler onResolveKIVQSControlSelector(vestra::Ref*, const char* name) override;
    bool onAssignKIVMemberVariable(vestra::Ref* owner, const char* name, vestra::Node* node) override;

    kivutils::LoadedScene loaded;
    std::unique_ptr<RunCounter> runs;
    std::vector<Outlet> outlets;
    std::vector<std::function<void()>> actions;
    vestra::Connection faultListener;
    vestra::Lifetime lifetime;
    size_t nextAction = 0, callbacks = 0;
    float sinceAction = 0;
    bool acting = false, looked = false, ended = false;
};

}
