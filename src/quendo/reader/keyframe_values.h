// Stored values in the form that timelines work with.
#pragma once

#include "platform/engine/object/value.h"

namespace QuendoInfo {
class Value;
}

namespace quendo {

class KIVReader;

// Null for a type that timelines don't know. A node's own position has five elements (x, y, corner, units), a keyframe's
// only the first two.
vestra::Value assignProtobufToQSValue(const KIVReader& reader, int type, const QuendoInfo::Value& value, bool isBase);

}
