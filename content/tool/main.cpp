// content_tool [--content DIR] [--output DIR]: builds the content package.
#include "content/tool/builders.h"

#include <iostream>

int main(int count, char** arguments)
{
    content::Path sources = SOURCE_FOLDER "/content", output = SOURCE_FOLDER "/build/content";
    for (int i = 1; i < count; i += 2) {
        std::string option = arguments[i];
        content::Path* value = option == "--content" ? &sources : option == "--output" ? &output : nullptr;
        if (!value || i + 1 == count) {
            std::cerr << "usage: content_tool [--content DIR] [--output DIR]\n";
            return 2;
        }
        *value = arguments[i + 1];
    }
    if (!std::filesystem::is_directory(sources)) {
        std::cerr << "no such folder: " << sources.string() << '\n';
        return 2;
    }
    return content::build({ std::filesystem::canonical(sources) }, output, content::builders) ? 0 : 1;
}
