/*
 * Lends each cached volume other than 100 a game object whose output is scaled to it.
 */
#include "src/audio/cache/volume_cache.h"

#include "src/audio/button_wwise.h"

uint64_t VolumeCache::getGameObjectID(int volume) const
{
    auto found = objects.find(volume);
    return found == objects.end() ? ButtonWwise::listener : found->second;
}

void VolumeCache::cacheVolume(int volume)
{
    if (volume == 100 || objects.contains(volume))
        return;
    sound::registerGameObj(GAMEOBJECTID, "VolumeCache");
    // Percent becomes a factor: 50 gives 0.5.
    sound::setGameObjectOutputBusVolume(GAMEOBJECTID, volume / 100.f);
    objects[volume] = GAMEOBJECTID++;
}

void VolumeCache::clear()
{
    // Numbering starts at 2 because 1 is the listener.
    GAMEOBJECTID = 2;
    for (const auto& [volume, object] : objects)
        sound::unregisterGameObj(object);
    objects.clear();
}
