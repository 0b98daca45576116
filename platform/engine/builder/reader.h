// Reads the node graph of a scene-builder file, the form in which house ads come. Such a file is JSON:
//
//     { "sequences": [ {"id": 0, "name": "open", "length": 0.5, "autoPlay": false} ],
//       "root": { "class": "Layer", "member": "panel", "of": "root",
//                 "props": [ ["position", [50, 50, 1]], ["control", ["onCloseClick", "root", 32]] ],
//                 "tracks": { "0": { "opacity": [ [0, 0, 1, 0], [0.5, 255, 1, 0] ] } },
//                 "children": [ ] } }
#pragma once

#include "platform/engine/builder/node_factory.h"
#include "platform/engine/builder/timeline_player.h"
#include "platform/engine/widget/control.h"

namespace vestra::builder {

inline constexpr char kFileExtension[] = ".qsb";

// What the root, or the owner, may implement to be connected with the nodes below it.
class ReaderHooks {
public:
    virtual ~ReaderHooks() = default;
    virtual bool onAssignMember(const std::string& /*name*/, Node*) { return false; } // True when it has such a member.
    virtual Control::Handler onResolveControlSelector(const std::string& /*name*/) { return {}; }
    virtual void onNodeLoaded() { } // Called on the node itself, when its properties and children are complete.
};

class Reader {
public:
    explicit Reader(NodeFactories factories) : factories(std::move(factories)) { }

    // Null for a missing or damaged file. A node of an unknown class is left out, with all below it.
    Node* readNodeGraphFromFile(const std::string& name, Ref* owner = nullptr);
    TimelinePlayer* getTimelinePlayer() const { return animations; }

private:
    Node* readNode(const Json& description, const Size& container);
    void connectControl(Node& node, const Json& value) const;
    Ref* targetNamed(const Json& name) const { return name == "owner" ? owner : root; }

    NodeFactories factories;
    RefPtr<TimelinePlayer> animations;
    Node* root = nullptr;
    Ref* owner = nullptr;
};

}
