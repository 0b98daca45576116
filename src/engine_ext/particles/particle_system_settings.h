// Everything that describes one effect: the main settings, the modules and how it is drawn. It is a plain value.
#pragma once

#include "src/engine_ext/particles/modules/emission_module.h"
#include "src/engine_ext/particles/modules/initial_module.h"
#include "src/engine_ext/particles/modules/look_modules.h"
#include "src/engine_ext/particles/modules/rotation_modules.h"
#include "src/engine_ext/particles/modules/shape_module.h"
#include "src/engine_ext/particles/modules/sub_emitter_module.h"
#include "src/engine_ext/particles/modules/velocity_modules.h"
#include "src/engine_ext/particles/render/renderer_data.h"

namespace RRP {

class ParticleSystemSettings {
public:
    // The properties of scene files, such as "ShapeModuleRadius". Values are stored as they come, without limits.
    std::vector<Field> properties();
    bool setProperty(std::string_view name, const PropertyData& data); // false for an unknown name or another type
    std::optional<PropertyData> getProperty(std::string_view name);

    // Reads or writes what streams hold, and applies the limits. A damaged stream changes nothing and gives false.
    bool Transfer(TransferKind& transfer);

    ParticleSystemReadOnlyState readOnlyState;
    InitialModule initialModule;
    ShapeModule shapeModule;
    EmissionModule emissionModule;
    SizeModule sizeModule;
    RotationModule rotationModule;
    ColorModule colorModule;
    UVModule uvModule;
    VelocityModule velocityModule;
    ForceModule forceModule;
    ExternalForcesModule externalForcesModule;
    ClampVelocityModule clampVelocityModule;
    SizeBySpeedModule sizeBySpeedModule;
    RotationBySpeedModule rotationBySpeedModule;
    ColorBySpeedModule colorBySpeedModule;
    CollisionModule collisionModule;
    SubEmitterModule subEmitterModule;
    ParticleSystemRendererData rendererData;

private:
    struct Group {
        const char* key; // in streams; null for the one whose fields stand at the top level
        Settings& settings;
    };
    std::vector<Group> groups();
    std::optional<Field> findProperty(std::string_view name);
};

}
