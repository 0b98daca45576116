/*
 * Helpers for merging sheets and fonts: the folder for the results, sets of characters, and sets
 * of frame names by sheet. Characters pass through a set of code points, which drops duplicates
 * and sorts them. Frame names are gathered by area, joined into one table by sheet, and can be
 * turned into JSON and back. The merging functions for names and tables tell whether anything new
 * came in.
 */
#include "src/engine_ext/atlas/merge/merge_utils.h"

#include "platform/base/unicode.h"
#include "platform/engine/file/encoding.h"
#include "platform/engine/file/file_utils.h"

#include <algorithm>

namespace mtp {

using json11::Json;
using vestra::FileUtils;

namespace {

// "font.big.fnt" gives "font.big". Without a dot, npos makes substr() return the whole name.
std::string withoutExtension(const std::string& name) { return name.substr(0, name.rfind('.')); }

}

std::string prepareMergeFolder()
{
    FileUtils* files = FileUtils::getInstance();
    const std::string folder = files->getInsyncPath() + "mergeTexture/";
    files->createFolder(folder);
    files->addSearchPath(files->getInsyncPath());
    // The folder is made and returned in any case; the switch decides only whether files are
    // looked up in it.
    if (__TextureBatchService_Enable)
        files->addSearchPath(folder);
    return folder;
}

std::string pageNameOfFont(const std::string& fontFile) { return withoutExtension(fontFile) + ".png"; }

// --- Characters -------------------------------------------------------------------------------------------------------

// Decoding skips what is malformed, so only a sound text comes back the same.
bool isValidUtf8(const std::string& text) { return os::toUtf8(os::toCodePoints(text)) == text; }

void stringInsertToUtf32CodePoint(const std::string& text, CodePoints& set)
{
    // One malformed place makes the whole text fall back to its ASCII bytes: "é", "a" and a broken
    // byte leave only "a".
    if (isValidUtf8(text))
        std::ranges::copy(os::toCodePoints(text), std::inserter(set, set.end()));
    else
        std::ranges::copy_if(text, std::inserter(set, set.end()), [](unsigned char byte) { return byte < 0x80; });
}

std::string codePointSetToUtf8String(const CodePoints& set) { return os::toUtf8(std::u32string(set.begin(), set.end())); }

bool isInCharSet(const std::string& text, const CodePoints& set)
{
    CodePoints used;
    // An empty text is in every set, and a malformed one is judged by its ASCII characters alone.
    stringInsertToUtf32CodePoint(text, used);
    return std::ranges::all_of(used, [&](char32_t code) { return set.contains(code); });
}

bool isInCharSet(const std::string& text, const std::string& characters)
{
    CodePoints set;
    stringInsertToUtf32CodePoint(characters, set);
    return isInCharSet(text, set);
}

// --- Sheets and their frames ------------------------------------------------------------------------------------------

Names getSpriteFramesNamesFromPlistFile(const std::string& plist)
{
    vestra::ValueMap sheet = FileUtils::getInstance()->getValueMapFromFile(plist);
    Names names;
    for (const auto& [name, frame] : sheet["frames"].asValueMap())
        names.insert(name);
    return names;
}

std::string getExistTextureFullPathOfPlistName(const std::string& plist)
{
    const FileUtils* files = FileUtils::getInstance();
    if (plist.empty())
        return {};
    // A picture beside the sheet wins over the one its metadata names, and the order here decides
    // between several: "ui.webp" is taken before "ui.png".
    for (const char* extension : { ".webp", ".png", ".jpg" }) {
        if (files->isFileExist(withoutExtension(plist) + extension))
            return files->fullPathForFilename(withoutExtension(plist) + extension);
    }
    // This has to be a copy, as the map it comes from is a temporary that ends with the line.
    vestra::ValueMap metadata = files->getValueMapFromFile(plist)["metadata"].asValueMap();
    const std::string texture = metadata["textureFileName"].asString();
    return texture.empty() ? texture : files->fullPathRelativeTo(texture, plist);
}

bool merge2SetFromSet(Names& names, const Names& more)
{
    // Known names are not inserted again, so a larger size proves a new one: {a, b} with {b, c}
    // grows from 2 to 3.
    const size_t before = names.size();
    names.insert(more.begin(), more.end());
    return names.size() > before;
}

bool merge2MapFromMap(NameSets& sets, const NameSets& more)
{
    bool grown = false;
    for (const auto& [key, names] : more) {
        // Must come before the next line, where sets[key] creates the key. A new key counts as
        // growth even if its set is empty.
        grown |= !sets.contains(key);
        // With || in place of |=, the merge would be skipped once `grown` is true.
        grown |= merge2SetFromSet(sets[key], names);
    }
    return grown;
}

void merge2MapFromMap_2(std::map<std::string, NameSets>& areas, const std::map<std::string, NameSets>& more)
{
    for (const auto& [area, sets] : more)
        merge2MapFromMap(areas[area], sets);
}

// A sheet used in several areas gets the frames of all of them: {x} in one and {x, y} in another
// give {x, y}.
NameSets getPlistFrames(const std::map<std::string, NameSets>& areas)
{
    NameSets all;
    for (const auto& [area, sets] : areas)
        merge2MapFromMap(all, sets);
    return all;
}

Names namesOf(const Json& list)
{
    Names names;
    // json11 returns an empty text for an item that is not a string, so such an item adds the
    // empty name.
    for (const Json& name : list.array_items())
        names.insert(name.string_value());
    return names;
}

void readJson2Map(const Json& object, NameSets& sets)
{
    for (const auto& [key, list] : object.object_items()) {
        // The list replaces what the key had and is not merged into it. Keys that are absent here
        // or have no array keep their old sets.
        if (list.is_array())
            sets[key] = namesOf(list);
    }
}

// Each set becomes an array, the form that readJson2Map() accepts.
Json serializeMap2Json(const NameSets& sets) { return Json::object(sets.begin(), sets.end()); }

std::string ProtobufString2Base64String(const std::string& bytes) { return vestra::base64Encode(bytes); }

std::string Base64String2ProtobufString(const std::string& text)
{
    const std::optional<vestra::Data> bytes = vestra::base64Decode(text);
    // Text that cannot be decoded gives an empty string, which a caller cannot tell from encoded
    // empty data.
    return bytes ? std::string(bytes->getBytes(), bytes->getBytes() + bytes->getSize()) : "";
}

}
