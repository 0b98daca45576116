// One stored property on its way to a node: the value in the form that the node's setter takes.
#pragma once

#include "platform/engine/object/value.h"
#include "platform/engine/render/vertex.h"
#include "platform/engine/text/localization.h"
#include "src/audio/kiv_audio.h"
#include "src/engine_ext/text/label_plus.h"
#include "src/quendo/reader/interfaces.h"

#include <optional>
#include <string>
#include <vector>

namespace QuendoInfo {
class Value;
}

namespace vestra {
class SpriteFrame;
class Texture2D;
}

namespace quendo {

class KIVReader;

struct BlockControlData {
    ControlHandler handler; // empty: none
    int controlEvents = 0;
};

struct FramePath {
    std::string path;
    bool isFrameName = false; // of a loaded sheet; else an image file, or nothing
};

struct WiseEventData {
    std::string bnkFile, eventName;
    std::vector<kivprotocol::AudioParam> params;
    bool isForce = false;
};

struct ColorWithVariance {
    vestra::Color4F color, variance;
};

struct Flips {
    bool x = false, y = false;
};

class PropertyValue {
public:
    PropertyValue(KIVReader& reader, vestra::Node* parent, int type, const std::string& name, const QuendoInfo::Value& value,
        const std::string& zappetKey)
        : reader(reader)
        , parent(parent)
        , type(type)
        , name(name)
        , value(value)
        , zappetKey(zappetKey)
    {
    }

    // A value that holds something else than its type says reads as 0, false or empty.
    //
    // bool, int, uint8_t, float; Vec2 (a position in points), Vec3, Size; Color3B, Color4B, ColorWithVariance; BlendFunc,
    // Flips; std::string; SpriteFrame*, Texture2D*; Node* (the root of an embedded file); MenuItemHandler,
    // BlockControlData, WiseEventData; std::vector<FramePath>, std::vector<Vec2>; LocalizationModel, LocalizationModelV2,
    // LocalizationFonts, FontOptConfig, std::vector<STLabelConfig>, ValueMap (a picture by language); RRP::MinMaxCurveData,
    // RRP::MinMaxGradientData, RRP::EmissionData
    template <typename T> T as() const;

    // The handler of the named callback: empty when nobody has one, nothing when there is no name or no target.
    using AskForHandler = WidgetHandler (KIVSelectorResolver::*)(vestra::Ref* target, const char* name);
    std::optional<WidgetHandler> callback(AskForHandler ask) const;

    int getType() const { return type; }
    const std::string& getName() const { return name; }
    KIVReader& getReader() const { return reader; }
    vestra::Node* getParent() const { return parent; }
    const QuendoInfo::Value& message() const { return value; }

private:
    vestra::Ref* target(int code) const;

    KIVReader& reader;
    vestra::Node* parent;
    int type;
    const std::string& name;
    const QuendoInfo::Value& value;
    const std::string& zappetKey;
};

template <> bool PropertyValue::as() const;
template <> int PropertyValue::as() const;
template <> uint8_t PropertyValue::as() const;
template <> float PropertyValue::as() const;
template <> vestra::Vec2 PropertyValue::as() const;
template <> vestra::Vec3 PropertyValue::as() const;
template <> vestra::Size PropertyValue::as() const;
template <> std::vector<vestra::Vec2> PropertyValue::as() const;
template <> vestra::Color3B PropertyValue::as() const;
template <> vestra::Color4B PropertyValue::as() const;
template <> ColorWithVariance PropertyValue::as() const;
template <> vestra::BlendFunc PropertyValue::as() const;
template <> Flips PropertyValue::as() const;
template <> std::string PropertyValue::as() const;
template <> vestra::SpriteFrame* PropertyValue::as() const;
template <> vestra::Texture2D* PropertyValue::as() const;
template <> std::vector<FramePath> PropertyValue::as() const;
template <> vestra::Node* PropertyValue::as() const;
template <> MenuItemHandler PropertyValue::as() const;
template <> BlockControlData PropertyValue::as() const;
template <> WiseEventData PropertyValue::as() const;
template <> LocalizationModel PropertyValue::as() const;
template <> LocalizationModelV2 PropertyValue::as() const;
template <> LocalizationFonts PropertyValue::as() const;
template <> std::vector<STLabelConfig> PropertyValue::as() const;
template <> vestra::ValueMap PropertyValue::as() const;
template <> FontOptConfig PropertyValue::as() const;

}
