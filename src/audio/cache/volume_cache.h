// The game objects that play events at a volume of their own, one a volume.
#pragma once

#include <cstdint>
#include <map>

class VolumeCache {
public:
    static inline uint64_t GAMEOBJECTID = 2; // the next one to give out

    uint64_t getGameObjectID(int volume) const; // the default game object when the volume has none
    void cacheVolume(int volume); // in percent; 100 needs none
    void clear();

private:
    std::map<int, uint64_t> objects;
};
