/*
 * Asks fontconfig for the font nearest to a pattern, and takes it only if its family is what the
 * pattern begins with.
 */
#include "content/tool/builders/font_file.h"

#include <fontconfig/fontconfig.h>

namespace content {

FontFile findFont(const std::string& pattern)
{
    FcPattern* wanted = FcNameParse(reinterpret_cast<const FcChar8*>(pattern.c_str()));
    FcConfigSubstitute(nullptr, wanted, FcMatchPattern);
    FcDefaultSubstitute(wanted);
    FcResult result;
    FcPattern* found = FcFontMatch(nullptr, wanted, &result);
    FcPatternDestroy(wanted);

    FontFile font;
    FcChar8 *file = nullptr, *family = nullptr;
    if (found) {
        FcPatternGetString(found, FC_FILE, 0, &file);
        FcPatternGetString(found, FC_FAMILY, 0, &family);
        FcPatternGetInteger(found, FC_INDEX, 0, &font.index);
        // A match alone proves nothing, as fontconfig falls back to other fonts. "Some Sans:bold"
        // accepts the family "Some Sans". The path is copied here because both strings belong to
        // the found pattern, destroyed below.
        if (file && family && pattern.starts_with(reinterpret_cast<const char*>(family)))
            font.path = reinterpret_cast<const char*>(file);
        FcPatternDestroy(found);
    }
    if (font.path.empty()) // fontconfig has offered another one
        throw std::runtime_error("the font \"" + pattern + "\" is not installed");
    return font;
}

}
