// content_tool [--content DIR] [--output DIR]   builds the content package
// content_tool --only BUILDER                   builds only its part of it: "scenes"
// content_tool --look FILE                      draws all pictures on one, to look at
// content_tool --pack DIR                       builds it and copies it there, renamed and enciphered
#include "content/tool/builders.h"
#include "content/tool/package_packing.h"
#include "content/tool/pictures/look.h"
#include "platform/base/log.h"

#include <iostream>

static constexpr const char* applicationName = "com.example.game"; // as the application layer tells the game

int main(int count, char** arguments)
{
    content::Path sources = SOURCE_FOLDER "/content", output = SOURCE_FOLDER "/build/content", look, packed, only;
    for (int i = 1; i < count; i += 2) {
        std::string option = arguments[i];
        content::Path* value = option == "--content" ? &sources
            : option == "--output"                   ? &output
            : option == "--look"                     ? &look
            : option == "--only"                     ? &only
            : option == "--pack"                     ? &packed
                                                     : nullptr;
        if (!value || i + 1 == count) {
            std::cerr << "usage: content_tool [--content DIR] [--output DIR] [--only BUILDER] [--look FILE] [--pack DIR]\n";
            return 2;
        }
        *value = arguments[i + 1];
    }
    if (!std::filesystem::is_directory(sources)) {
        std::cerr << "no such folder: " << sources.string() << '\n';
        return 2;
    }
    // The game's code also notes files that it can do without.
    os::setLogSink([](int priority, const std::string& tag, const std::string& text) {
        if (priority >= os::LogWarning)
            std::cerr << tag << ": " << text << '\n';
    });
    content::Content content { std::filesystem::canonical(sources) };
    if (!look.empty()) {
        content::drawContactSheet(content, look);
        return 0;
    }
    if (!content::build(content, output, content::builders, only.string()))
        return 1;
    if (only.empty() && !content::build(content, output.parent_path() / "outside", content::outsideBuilders))
        return 1;
    if (!packed.empty())
        content::packPackage(output, packed, applicationName);
    return 0;
}
