// The shape of a special bottle: its skeleton, and for each of its parts the bones that show the liquid.
#pragma once

#include "src/tullo/views/bottle/water_config_loader.h"

#include <map>
#include <string>
#include <vector>

namespace tullo {

struct HeartWaterLevelProperty {
    int level = 0; // its row
    float y = 0; // of the level bone
    float scaleX = 1; // of the surface bone
    float x = 0; // of the surface bone
    bool hasX = false;
};

struct HeartBoneNames {
    std::string levelBoneName, surfaceBoneName; // empty: not there
};

struct HeartBoneAnim {
    int bone = 0; // its part
    int levelFrom = 0, levelTo = 0; // rows
    Frames rise, riseOfFullColumn;
};

// Bones that move together while the bottle takes the next units. The first one tells how many those are.
struct HeartAnimStage {
    std::vector<HeartBoneAnim> anims;
    int timeline = 0; // the number of the animation for a filling that ends here
    int crossTimeline = 0; // the same for a filling that goes on into the next stage

    int getSpan() const { return anims.empty() ? 0 : anims.front().levelTo - anims.front().levelFrom; }
};

class HeartConfigLoader {
public:
    bool load(int shapeId); // once; false when one of its files is missing or damaged

    const std::string& getSkeletonName() const { return skeletonName; } // empty for an unknown shape
    bool hasOnePart() const { return partCount == 1; }
    const std::vector<int>& getBoneIds() const { return boneIds; }
    const std::vector<HeartAnimStage>& getStages() const { return stages; }
    HeartWaterLevelProperty getWaterProperty(int bone, int level) const;
    HeartBoneNames getBoneNames(int bone) const;

private:
    bool csvLoad();
    bool stageJsonLoad();

    std::string propertyFile, skeletonName, stageFile;
    int partCount = 0;
    std::vector<int> boneIds; // in the order of the parts
    std::map<int, std::map<int, HeartWaterLevelProperty>> levels; // by bone and row
    std::map<int, HeartBoneNames> boneNames;
    std::vector<HeartAnimStage> stages; // in the order of filling
};

}
