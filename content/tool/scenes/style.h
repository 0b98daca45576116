// The values that the style gives a name: lengths, durations, colours, eases, text styles and root classes.
#pragma once

#include "content/tool/scenes/entry.h"

#include <map>
#include <optional>

namespace content {

// A share of the parent's side, and so many points more.
struct Length {
    float points = 0, share = 0;

    Length within(std::optional<float> side) const { return side ? Length { points + share * *side } : *this; }
    std::optional<float> known() const { return share == 0 ? std::optional(points) : std::nullopt; }
};

class SceneStyle {
public:
    struct TextStyle {
        int size = 0;
        uint32_t color = 0;
        float opacity = 1, shadow = 0;
    };

    explicit SceneStyle(const Content& content);

    Length length(const Entry& entry, const std::string& formula) const; // 12, 50%+120, panel-height.large-2*margin
    float number(const Entry& entry, const std::string& formula) const; // The same, where 50% is a half.
    uint32_t color(const Entry& entry, const std::string& name) const; // 0xRRGGBB
    std::string ease(const Entry& entry, const std::string& name) const; // The scripts' name for it.
    bool isEase(const std::string& word) const { return eases.contains(word); }
    const Entry* table(const std::string& name) const { return tables.find(name); } // One that steps may ask, or null.
    const TextStyle& textStyle(const Entry& entry, const std::string& name) const;
    bool isRootClass(const std::string& name) const { return rootClasses.find(name); }
    bool isLayerClass(const std::string& name) const { return rootClasses.text(name) == "layer"; }

    static constexpr const char* languages[] = { "en", "zh-cn", "ar" };
    std::string systemFont, commonTexts, tapSound;
    std::vector<Path> sources;

private:
    std::map<std::string, float> numbers;
    std::map<std::string, uint32_t> colors;
    std::map<std::string, std::string> eases;
    std::map<std::string, TextStyle> textStyles;
    Entry tables, rootClasses;
};

}
