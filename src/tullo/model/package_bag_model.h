// The colour bags that finished bottles leave in, and the colours still to come.
#pragma once

#include "src/tullo/model/base_model.h"

#include <map>

namespace tullo {

class PackageBagModel : public BaseModel {
public:
    PackageBagType getType() const { return type; }
    void setType(PackageBagType value) { type = value; }
    int getIdx() const { return idx; }
    void setIdx(int value) { idx = value; }

    PackageBagData serialize() const;
    void deserialize(const PackageBagData& data);

private:
    PackageBagType type = PackageBagType::BAG_NORMAL;
    int idx = 0;
};

using ColorCounts = std::map<ColorId, int>;

// A colour drawn with a chance proportional to its count; noColor when there is nothing to draw.
ColorId getRandomColorByWeight(const ColorCounts& counts);

class PackageBagAreaModel : public vestra::Ref {
public:
    // For each colour, how many more bags of it may be made.
    const ColorCounts& getUnusedColorsForPackageBags() const { return unusedColors; }
    void setUnusedColorsForPackageBags(ColorCounts colors) { unusedColors = std::move(colors); }
    void useColorForPackageBag(ColorId color);

private:
    ColorCounts unusedColors;
};

}
