// Reads scene files for all screens. Every other loading function forwards to this one.
#pragma once

#include "src/quendo/reader/kiv_reader.h"
#include "src/quendo/script/zappet_kiv_manager.h"

#include <functional>
#include <optional>
#include <string>
#include <unordered_set>

namespace kivutils {

struct SceneOptions {
    quendo::NodeLoaderLibrary* library = nullptr; // null: the shared one
    vestra::Ref* owner = nullptr; // gets the nodes that the file publishes
    std::optional<std::unordered_set<std::string>> sheets {}; // for a batched file: its pictures are looked for in these alone
    bool batched = false;
};

struct LoadedScene {
    vestra::RefPtr<vestra::Node> root; // lives to the end of the frame at least; null when the file can't be shown
    vestra::RefPtr<quendo::ZappetKivManager> scripts; // null for a file without scripts
    quendo::KIVReader::ScriptManagers allScripts {}; // those of the embedded files too, by their roots
    quendo::KIVReader::AnimationManagers allTimelines {}; // likewise
};

LoadedScene loadScene(const std::string& file, const SceneOptions& options = {});

// Tests put scenes of their own in the place of files; an empty function brings the files back.
void replaceScenes(std::function<LoadedScene(const std::string& file)> source);

}
