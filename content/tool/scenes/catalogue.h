// What scenes may name of the other content: pictures, texts, sounds, skeletons, bases and each other.
#pragma once

#include "content/tool/scenes/style.h"

#include <mutex>
#include <set>

namespace content {

// Read once for all scenes. Everything is asked as a question in words, so that the build can ask again later: a scene is
// only built again when one of its answers has changed.
class SceneCatalogue {
public:
    explicit SceneCatalogue(const Content& content);

    std::string answer(const std::string& question) const; // "picture coin"; empty when there is no such thing.
    const Entry& entries(const std::string& file) const; // Of a file below the content's folder.
    std::string allTextKeys() const; // One a line.

    const Content content;
    const SceneStyle style;

private:
    void addSounds(const Entry& bank, const std::string& name);
    void addSkeleton(const Path& file);
    void addScenes(const Path& file);

    std::map<std::string, std::string> answers;
    mutable std::map<std::string, Entry> files;
    mutable std::mutex filesMutex;
};

// The catalogue as one job sees it. What is missing is an error of the entry that names it.
class Lookup {
public:
    struct Picture {
        std::string sheet, frame; // The sheet is empty for a picture by itself.
        float border = 0; // What must not stretch; with 0, a third of each side.
    };

    Lookup(const SceneCatalogue& catalogue, Package& package) : style(catalogue.style), catalogue(catalogue), package(package) { }

    Picture picture(const Entry& entry, const std::string& name) const; // A family is named with its variable: "drop_{V}".
    std::string textTable(const Entry& entry, const std::string& name) const; // With or without its extension.
    std::vector<std::string> tablesWith(const std::string& key) const; // A key may end in a variable.
    std::string bank(const Entry& entry, const std::string& soundEvent) const;
    void checkSkeleton(const Entry& entry, const std::string& name) const;
    void checkAnimation(const Entry& entry, const std::string& skeleton, const std::string& name) const;
    void checkSkin(const Entry& entry, const std::string& skeleton, const std::string& name) const;
    const Entry& base(const Entry& name, bool piecesFirst) const;
    const Entry& particles(const Entry& name) const;
    const Entry& scene(const Entry& name) const; // The source that has a scene of this name.
    const Entry& source(const std::string& file) const;

    const SceneStyle& style;

private:
    std::string ask(const std::string& question) const;
    std::string demand(const Entry& entry, const std::string& kind, const std::string& name) const;

    const SceneCatalogue& catalogue;
    Package& package;
};

std::vector<Entry> variantsOf(const Entry& scene); // Each has a name of the scene as its key.

}
