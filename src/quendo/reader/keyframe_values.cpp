/*
 * Turns a protobuf value into the engine's generic Value, with the property type deciding which
 * field of the message is read. Pairs and most records become vectors whose order carries the
 * meaning, colours and skeleton frames become maps with named entries, and strings stored as an
 * index are fetched through the reader. Nothing is kept between calls, but the reader must still
 * hold the file that the indices belong to.
 */
#include "src/quendo/reader/keyframe_values.h"

#include "src/quendo/loaders/property_type.h"
#include "src/quendo/reader/kiv_reader.h"
#include "src/quendo/schema/quendo_info.pb.h"

using vestra::Value;
using vestra::ValueMap;
using vestra::ValueVector;

namespace quendo {

namespace {

Value number(double value) { return Value(value); }

Value point(const QuendoInfo::Vec2& vec2) { return Value(ValueVector { number(vec2.x()), number(vec2.y()) }); }

// Keeps the lowest eight bits and does not clamp: 255 stays, 300 becomes 44 and -1 becomes 255.
Value channel(int value) { return Value(value & 0xFF); }

}

Value assignProtobufToQSValue(const KIVReader& reader, int type, const QuendoInfo::Value& value, bool isBase)
{
    auto cached = [&](int index) { return Value(reader.readCachedString(index)); };
    switch (type) {
    case PropertyType::Position: {
        // The two forms sit in different fields of the message, so isBase also decides where the
        // numbers are read from.
        if (!isBase)
            return point(value.vec2());
        const QuendoInfo::Position& position = value.position();
        return Value(ValueVector { number(position.x()), number(position.y()), Value(position.referencecorner()),
            Value(position.xunit()), Value(position.yunit()) });
    }
    case PropertyType::Point:
    case PropertyType::ScaleLock:
    case PropertyType::FloatVar:
    case PropertyType::FloatXY: return point(value.vec2());
    case PropertyType::Degrees: return number(value.floatvalue());
    case PropertyType::Check: return Value(value.boolvalue());
    case PropertyType::SpriteFrame:
        // Sheet first, then frame. An index outside the file's string table gives an empty string
        // in its place.
        return Value(ValueVector { cached(value.spriteframe().spritesheet()), cached(value.spriteframe().spriteframename()) });
    case PropertyType::Byte:
    case PropertyType::Integer2:
    case PropertyType::TimelineEvent: return Value(value.intvalue());
    case PropertyType::Color3:
        return Value(ValueMap {
            { "r", channel(value.color3().r()) }, { "g", channel(value.color3().g()) }, { "b", channel(value.color3().b()) } });
    // Here the integer is an index into the string table, while the types above use the same field
    // as the number itself.
    case PropertyType::Text: return cached(value.intvalue());
    case PropertyType::SkelFrame:
        return Value(ValueMap { { "animation", cached(value.skelframe().animation()) },
            { "progress", number(value.skelframe().progress()) }, { "loop", Value(value.skelframe().loop()) } });
    case PropertyType::BakeAnimation:
        return Value(ValueVector { Value(value.bakeanimation().animationname()), number(value.bakeanimation().time()),
            Value(value.bakeanimation().loop()) });
    case PropertyType::SpineSkin: return Value(value.stringvalue());
    case PropertyType::PolygonVerts: {
        ValueVector vertices;
        for (const QuendoInfo::Vec2& vertex : value.polygonverts().verts())
            vertices.push_back(point(vertex));
        // Without vertices this is an empty vector, which differs from the null of an unknown
        // type.
        return Value(vertices);
    }
    case PropertyType::VideoConfig:
        return Value(ValueVector { cached(value.videoconfig().videofile()), Value(value.videoconfig().keepaspectratio()),
            Value(value.videoconfig().loop()) });
    default: return {};
    }
}

}
