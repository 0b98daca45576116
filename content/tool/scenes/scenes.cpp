// Scenes: what content/scenes/ describes becomes scene files, script trees and the samples that check them.
#include "content/tool/builders.h"
#include "content/tool/scenes/scene.h"

namespace content {

// Names that differ in nothing are checked once.
static void writeVariants(const SceneCatalogue& catalogue, const std::string& file, Package& package)
{
    // Each variant becomes a scene of its own, composed afresh from the same written entry, so
    // nothing carries over between them but the names and the flag below.
    const Lookup lookup(catalogue, package);
    const Entry& written = lookup.source(file);
    if (written.isEmpty())
        written.fail("the scene is empty");
    std::set<std::string> names;
    bool plainOneIsChecked = false;
    for (const Entry& variant : variantsOf(written)) {
        if (!names.insert(variant.key).second)
            variant.fail(variant.key + " is given twice");
        // Looks the name up among all scenes and compares addresses: another entry than this one
        // means that a second file claims the same name.
        if (const Entry& first = lookup.scene(variant.scalar("", variant.key)); &first != &written)
            variant.fail(variant.key + " is also a name of " + first.file->shown);
        Scene scene(lookup, variant.key, composeScene(lookup, written, variant));
        scene.write(package);
        // A variant with content is checked. Of the empty ones the first is checked and later ones
        // go to "Samples/parts/": with A and B empty and C not, A and C are checked. The flag is
        // touched by empty variants alone, because || stops early for the others.
        if (!variant.key.ends_with(".anim"))
            writeSamples(scene, !variant.isEmpty() || !std::exchange(plainOneIsChecked, true), package);
    }
}

std::vector<Job> scenes(const Content& content)
{
    const std::vector<Path> files = content.files("scenes", ".yaml");
    if (files.empty())
        return {};
    // Shared, since the jobs run after this function has returned; each lambda holds its own
    // pointer and keeps the catalogue alive.
    const auto catalogue = std::make_shared<const SceneCatalogue>(content);
    std::string style;
    for (const Path& file : catalogue->style.sources)
        style += content.hashOf(file);

    // This job names no source files, so the text that it writes also serves as its recipe.
    const std::string keys = catalogue->allTextKeys();
    std::vector<Job> jobs { { "text keys", {}, [=](Package& package) { package.write("Samples/keys.txt", keys); }, keys } };
    for (const Path& path : files) {
        const std::string file = content.relative(path);
        // The recipe joins the hashes of all style sources, so a change to the style shows in the
        // job of each scene, though `sources` names just the scene's file.
        jobs.push_back({ .name = file,
            .sources = { path },
            .run = [=](Package& package) { writeVariants(*catalogue, file, package); },
            .recipe = style,
            .answer = [=](const std::string& question) { return catalogue->answer(question); } });
    }
    return jobs;
}

}
