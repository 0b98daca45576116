// A skeleton small enough to work out by hand: an arm of two bones, and a glass.
#pragma once

#include "platform/skeleton/spine.h"
#include "platform/skeleton/spine4.h"

#include <gtest/gtest.h>

// The square has the same size both ways and lies straight, which keeps sums easy. The hat brings
// in what the square lacks: a turned region, an offset and an original size larger than the
// picture.
inline const char* const smallAtlas = R"({"pages": [{"name": "page.png", "size": [100, 100], "regions": [
    {"name": "square", "x": 10, "y": 20, "width": 20, "height": 20},
    {"name": "hat", "x": 50, "y": 50, "width": 20, "height": 40, "rotated": true, "offset": [3, -2], "size": [50, 30]}
]}]})";

// At rest the lower bone is at (100, 90), and the surface at 50 of 100 makes the glass half full.
// Tests search this text for exact pieces to damage, and expect the numbers, so a change in
// wording or spacing can break them as well.
inline const char* const smallSkeleton = R"({
    "bones": [
        {"name": "root"},
        {"name": "upper", "parent": "root", "x": 100, "y": 50, "rotation": 90},
        {"name": "lower", "parent": "upper", "x": 40, "scaleX": 2},
        {"name": "glass", "parent": "root"},
        {"name": "surface", "parent": "glass", "y": 50}
    ],
    "vessels": [{"name": "glass", "bone": "glass", "surface": "surface", "outline": [[-20, 0], [20, 0], [20, 100], [-20, 100]]}],
    "slots": [
        {"name": "hand", "bone": "lower", "color": "#FF800080", "attachment": "hand"},
        {"name": "water", "bone": "root", "attachment": "water"}
    ],
    "skins": [
        {"name": "default", "attachments": {
            "hand": {"hand": {"region": "square", "x": 10}, "fist": {"region": "square", "scaleX": 0.5}},
            "water": {"water": {"region": "square", "vessel": "glass", "from": 0, "to": 100}}}},
        {"name": "glove", "attachments": {"hand": {"hand": {"region": "hat"}}}}
    ],
    "animations": [
        {"name": "wave", "duration": 1, "bones": {
            "upper": {"rotation": [[0, 90], [1, 0]], "x": [[0.5, 100, "step"], [1, 0]]}},
            "slots": {"hand": {"a": [[0, 1], [1, 0]], "attachment": [[0.5, "fist"]]}},
            "order": [[0.5, ["water", "hand"]]], "events": [[0, "begin"], [0.5, "half"]]},
        {"name": "point", "duration": 0.5, "bones": {"lower": {"y": [[0, 7]]}}}
    ]
})";

// Parses both texts anew at each call, so callers get separate data. A fault in either is reported
// by the check but doesn't stop the test. The scale applies to lengths: 0.5 halves the place of a
// bone.
inline skeleton::DataPointer smallData(float scale = 1)
{
    std::string error;
    skeleton::DataPointer data
        = skeleton::SkeletonData::parse(smallSkeleton, skeleton::Atlas::parse(smallAtlas, error), scale, error);
    EXPECT_EQ(error, "");
    return data;
}
