// Baked animations to and from their messages and files.
#pragma once

#include "src/spine_bake/animation_bake_model.h"

#include <unordered_map>

namespace KivSpineBakeProto {
// Declared here without the generated protobuf header, which just the sources that touch messages
// need. The messages share their names with the global model classes, so the namespace tells them
// apart.
class KivAnimationBakeModel;
class KivSlotBakeModel;
}

namespace spine {

class KivBakeSpineIO {
public:
    using Animations = std::unordered_map<std::string, std::shared_ptr<KivAnimationBakeModel>>; // by name

    static KivBakeSpineIO* getInstance();

    void write(const std::string& path, const Animations& animations); // nothing for none
    // Fills a model that the caller made; the manager passes one with nothing but its name and
    // keeps it if isSound() holds afterwards.
    void readAnimationBakeModel(const KivSpineBakeProto::KivAnimationBakeModel& message, KivAnimationBakeModel& model);

    void _writeAnimationBakeModel(const KivAnimationBakeModel& model, KivSpineBakeProto::KivAnimationBakeModel& message);
    void _writeSlotBakeModel(const KivSlotBakeModel& slot, KivSpineBakeProto::KivSlotBakeModel& message);
    void _readSlotBakeModel(const KivSpineBakeProto::KivSlotBakeModel& message, KivSlotBakeModel& slot);
};

}
