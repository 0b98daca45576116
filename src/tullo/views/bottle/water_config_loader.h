// Where the bones of a bottle's skeleton stand for each level of the liquid, and when its animations move it.
#pragma once

#include <map>

namespace tullo {

struct WaterLevelProperty {
    float level = 0; // in units
    float height = 0; // of the height bone
    float scaleX = 1, scaleY = 1; // of the surface, as below
    float offsetX = 0, offsetY = 0;
};

struct Frames { // thirty a second
    int start = 0, end = 0;
};

class WaterConfigLoader {
public:
    static WaterConfigLoader& getInstance(); // reads the file of the player's group on first use
    static void destroyInstance(); // the next use reads again

    WaterLevelProperty getWaterLevelProperty(float level) const;
    Frames getWaterInFrames(bool normalRise) const { return normalRise ? rise : riseOfFullColumn; }
    Frames getRollbackFrames() const { return fall; }

private:
    void _load();

    std::map<float, WaterLevelProperty> levels;
    Frames rise, riseOfFullColumn, fall;
};

}
