// Scene files for tests, put together in a few lines and read through the file utilities like any other.
#pragma once

#include "platform/engine/file/file_utils.h"
#include "src/quendo/loaders/node_loader_library.h"
#include "src/quendo/loaders/property_type.h"
#include "src/quendo/reader/kiv_reader.h"
#include "src/quendo/reader/protobuf_cache.h"
#include "src/quendo/schema/quendo_info.pb.h"
#include "tests/support/stage.h"

#include <filesystem>

// Builds one scene file in memory, then lets the real reader load it. The helpers add nodes,
// properties, timelines and tracks to `file` and return references into it, which the test fills
// in; save() writes the message to `folder`, a search path, and show() does that and reads it
// back. Texts go into the file's string cache, and the other parts hold only their index.
class SceneTest : public Stage {
protected:
    void SetUp() override
    {
        Stage::SetUp();
        // With the process id in its name, test processes running at the same time don't delete
        // each other's folder.
        folder = testing::TempDir() + "scenes_" + std::to_string(getpid()) + "/";
        std::filesystem::create_directories(folder);
        vestra::FileUtils::getInstance()->addSearchPath(folder, true);
        // Index 0 has to be the empty text: an integer field that was never set reads as 0, and as
        // an index it then means no text.
        file.add_stringcache("");
        // Left unset it would read as 0, which a test may give to a timeline as its id.
        file.set_autoplaysequenceid(-1);
        file.mutable_root()->set_classname(cached("QSNode"));
    }

    void TearDown() override
    {
        // show() writes scene.quendo each time, so contents cached by one test must not be found
        // by the next.
        quendo::QuendoProtobufCache::getInstance()->removeAllQuendoInfo();
        std::filesystem::remove_all(folder);
        Stage::TearDown();
    }

    // Gives the index of a text and adds it only if it is new. After SetUp() "" is 0 and "QSNode"
    // is 1; a first cached("position") gives 2, and so does a second.
    int cached(const std::string& text)
    {
        for (int i = 0; i < file.stringcache_size(); ++i) {
            if (file.stringcache(i) == text)
                return i;
        }
        file.add_stringcache(text);
        return file.stringcache_size() - 1;
    }

    QuendoInfo::Node& addNode(QuendoInfo::Node& parent, const std::string& className)
    {
        QuendoInfo::Node* node = parent.add_children();
        node->set_classname(cached(className));
        return *node;
    }

    QuendoInfo::Value& property(QuendoInfo::Node& node, int type, const std::string& name)
    {
        QuendoInfo::Property* added = node.add_properties();
        added->set_type(type);
        added->set_name(cached(name));
        return *added->mutable_value();
    }

    void name(QuendoInfo::Node& node, const std::string& memberName) // published on the owner
    {
        node.set_membervarassignmenttype(2);
        node.set_membervarassignmentname(cached(memberName));
    }

    QuendoInfo::Sequences& addTimeline(int id, const std::string& timelineName, float duration, int chained = -1)
    {
        QuendoInfo::Sequences* timeline = file.add_sequences();
        timeline->set_sequenceid(id);
        timeline->set_name(cached(timelineName));
        timeline->set_duration(duration);
        timeline->set_chainedsequenceid(chained);
        return *timeline;
    }

    QuendoInfo::SequenceProperty& addTrack(QuendoInfo::Node& node, int timeline, int type, const std::string& propertyName)
    {
        QuendoInfo::SequencePropertyMap* map = nullptr;
        // A node has one map for each timeline, so a second track for the same timeline joins the
        // first.
        for (auto& known : *node.mutable_animatedproperties())
            map = known.sequenceid() == timeline ? &known : map;
        if (!map)
            (map = node.add_animatedproperties())->set_sequenceid(timeline);
        QuendoInfo::SequenceProperty* track = map->add_properties();
        track->set_type(type);
        track->set_name(cached(propertyName));
        return *track;
    }

    QuendoInfo::Value& keyframe(QuendoInfo::SequenceProperty& track, float time, int easing = 1)
    {
        QuendoInfo::Keyframe* added = track.add_keyframes();
        added->set_time(time);
        added->mutable_easing()->set_type(easing);
        return *added->mutable_value();
    }

    void save(const std::string& fileName)
    {
        vestra::FileUtils::getInstance()->writeStringToFile(file.SerializeAsString(), folder + fileName);
    }

    // Saves the file, reads it and puts it on stage.
    vestra::Node* show(vestra::Ref* owner = nullptr)
    {
        save("scene.quendo");
        reader = vestra::makeRef<quendo::KIVReader>(quendo::NodeLoaderLibrary::getInstance());
        // Read by its name without the extension. A null root is handed back unadded, for the test
        // to check.
        vestra::Node* root = reader->readNodeGraphFromFile("scene", owner);
        if (root)
            scene->addChild(root);
        return root;
    }

    std::string folder;
    QuendoInfo::KivFile file;
    vestra::RefPtr<quendo::KIVReader> reader;
};
