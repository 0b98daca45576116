// content_tool [--content DIR] [--output DIR]   builds the content package
// content_tool --look FILE                      draws all pictures on one, to look at
#include "content/tool/builders.h"
#include "content/tool/look.h"

#include <iostream>

int main(int count, char** arguments)
{
    content::Path sources = SOURCE_FOLDER "/content", output = SOURCE_FOLDER "/build/content", look;
    for (int i = 1; i < count; i += 2) {
        std::string option = arguments[i];
        content::Path* value = option == "--content" ? &sources
            : option == "--output"                   ? &output
            : option == "--look"                     ? &look
                                                     : nullptr;
        if (!value || i + 1 == count) {
            std::cerr << "usage: content_tool [--content DIR] [--output DIR] [--look FILE]\n";
            return 2;
        }
        *value = arguments[i + 1];
    }
    if (!std::filesystem::is_directory(sources)) {
        std::cerr << "no such folder: " << sources.string() << '\n';
        return 2;
    }
    content::Content content { std::filesystem::canonical(sources) };
    if (!look.empty()) {
        content::drawContactSheet(content, look);
        return 0;
    }
    return content::build(content, output, content::builders) ? 0 : 1;
}
