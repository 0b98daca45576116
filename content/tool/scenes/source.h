// A scene as it is written: with its base scene taken in, and every value that the style gives a name looked up.
#pragma once

#include "content/tool/build.h"

#include <map>
#include <set>
#include <string>
#include <vector>

namespace content {

// A piece of a source file that can be changed, and still knows its line.
struct Entry {
    std::string key;
    std::string value; // of a scalar
    bool quoted = false;
    bool isList = false;
    std::vector<Entry> children; // of a map or a list
    Path file;
    size_t line = 0;

    const Entry* find(const std::string& name) const; // null without it
    Entry& member(const std::string& name); // made when it is missing
    std::string text(const std::string& name, const std::string& otherwise = "") const;
    [[noreturn]] void fail(const std::string& message) const;
};

// What the style and the other content say; read once for all scenes.
class SceneStyle {
public:
    explicit SceneStyle(const Content& content);

    float number(const Entry& entry, const std::string& word) const; // 12, 50%, panel-width, panel-height.large+80, flight
    uint32_t color(const Entry& entry, const std::string& word) const; // 0xRRGGBB, by name or "#RRGGBB"
    std::string ease(const Entry& entry, const std::string& word) const; // the script's name for it
    bool isEase(const std::string& word) const { return eases.contains(word); }
    const Entry* function(const std::string& name) const; // a table that steps may call; null when unknown

    struct TextStyle {
        int size = 0;
        uint32_t color = 0;
        float opacity = 1, shadow = 0;
    };
    const TextStyle& textStyle(const Entry& entry, const std::string& name) const;
    std::vector<std::string> languages() const { return { "en", "zh-cn", "ar" }; }

    std::string sheetOf(const Entry& entry, const std::string& picture) const; // "" for a picture by itself
    float borderOf(const std::string& picture) const; // of one that stretches; 0: thirds
    std::string textTableOf(const std::string& key) const; // "" when the key has no text
    std::string bankOf(const Entry& entry, const std::string& soundEvent) const;

    std::vector<Path> sources; // a scene is built again when one of them has changed

private:
    std::map<std::string, float> numbers, borders;
    std::map<std::string, uint32_t> colors;
    std::map<std::string, std::string> eases, sheets, textTables, banks;
    std::map<std::string, TextStyle> textStyles;
    Entry functions;
};

// The file's nodes, timelines and functions, with the base scene's around them. Gives the files that were read.
Entry readScene(const Content& content, const Path& file, std::vector<Path>& sources);

// "50%" is half.
float plainNumber(const Entry& entry, const std::string& word);

}
