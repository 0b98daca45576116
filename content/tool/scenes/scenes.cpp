// Scenes: what content/scenes/ describes becomes scene files, script trees and small animations.
#include "content/tool/builders.h"
#include "content/tool/scenes/nodes.h"
#include "content/tool/scenes/steps.h"

#include <algorithm>
#include <memory>

namespace content {

static void writeScene(const SceneStyle& style, Entry source, const std::string& name, Package& package)
{
    SceneFile scene;
    NodeWishes wishes;
    NodeWriter nodes(style, scene, wishes);
    QuendoInfo::Node* root = scene.message().mutable_root();
    root->set_classname(scene.cached(source.text("class", "QSNode")));
    const Entry* size = source.find("size"); // of the screen, unless the scene is a part of another
    const bool fillsParent = !size;
    QuendoInfo::Size* rootSize = scene.property(*root, 1, "contentSize").mutable_size();
    rootSize->set_width(fillsParent ? 100 : style.number(*size, size->children.at(0).value));
    rootSize->set_height(fillsParent ? 100 : style.number(*size, size->children.at(1).value));
    rootSize->set_widthunit(fillsParent ? 2 : 0);
    rootSize->set_heightunit(fillsParent ? 2 : 0);
    nodes.writeChildren(source.member("nodes"), *root);
    nodes.writeTimelines(source.member("timelines"), *root);

    Entry& functions = source.member("does");
    if (!wishes.beginning.empty()) {
        Entry& beginning = functions.member("初始化");
        beginning.isList = true;
        beginning.children.insert(beginning.children.begin(), wishes.beginning.begin(), wishes.beginning.end());
    }
    StepWriter steps(style, scene, nodes, name);
    for (const Entry& function : functions.children)
        steps.writeFunction(function);
    for (const auto& [button, what] : wishes.taps)
        steps.writeTap(button, what, functions.find(what.value) != nullptr);
    if (!functions.children.empty() || !wishes.taps.empty())
        scene.message().mutable_zappet()->set_iszappetnode(true);
    if (steps.needsClock()) {
        QuendoInfo::Node* clock = root->add_children();
        clock->set_classname(scene.cached("QSNode"));
        clock->set_zappetname(scene.cached(StepWriter::clockNode));
        clock->set_zappetkey(scene.cached(StepWriter::clockNode));
    }

    package.write(name + ".quendo", scene.bytes());
    for (const auto& [other, bytes] : steps.files)
        package.write(other, bytes);
}

// One scene may serve under several names: "file: [A, B]".
static void writeScenes(const Content& content, const SceneStyle& style, const Path& file, Package& package)
{
    std::vector<Path> sources;
    const Entry source = readScene(content, file, sources);
    const Entry* names = source.find("file");
    if (!names || names->children.empty())
        return writeScene(style, source, source.text("file", file.stem().string()), package);
    for (const Entry& name : names->children)
        writeScene(style, source, name.value, package);
}

std::vector<Job> scenes(const Content& content)
{
    std::vector<Job> jobs;
    const std::vector<Path> files = content.files("scenes", ".yaml");
    if (files.empty())
        return jobs;
    const auto style = std::make_shared<SceneStyle>(content);
    std::vector<Path> shared = style->sources;
    for (const Path& base : content.files("style/scenes", ".yaml"))
        shared.push_back(base);
    for (const Path& file : files) {
        std::vector<Path> sources = shared;
        sources.push_back(file);
        jobs.push_back(
            { "scene " + file.stem().string(), sources, [=](Package& package) { writeScenes(content, *style, file, package); } });
    }
    return jobs;
}

}
