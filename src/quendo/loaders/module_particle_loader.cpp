// The loader of module-based particle systems. Its rows are made from the lists of fields that the modules keep.

#include "src/engine_ext/particles/r_particle_system.h"
#include "src/quendo/loaders/class_loaders.h"

using RRP::RParticleSystem;

namespace quendo {

namespace {

// The choice is made at compile time from the type of the data. Burst data has a setter of its
// own; any other value is passed on under the property name that it carries, so one function
// serves all fields of the same type.
template <typename Data> void setModuleProperty(RParticleSystem& system, const PropertyValue& value)
{
    if constexpr (std::is_same_v<Data, RRP::EmissionData>)
        system.setEmissionModuleBurstData(value.as<Data>());
    else
        system.setProperty(value.getName(), value.as<Data>());
}

// The types under which a file may store each kind of value.
std::vector<int> storedTypesOf(bool) { return { PropertyType::Check, PropertyType::SeparatorCheck }; }
// Only the type of the argument selects the overload; its value is ignored, which is why the
// parameter has no name.
std::vector<int> storedTypesOf(int32_t) { return { PropertyType::Integer }; }
std::vector<int> storedTypesOf(float) { return { PropertyType::Float }; }
std::vector<int> storedTypesOf(vestra::Vec2) { return { PropertyType::FloatXY }; }
// Text has two stored forms, so a text field gets two rows.
std::vector<int> storedTypesOf(const std::string&) { return { PropertyType::String, PropertyType::MaterialFile }; }
std::vector<int> storedTypesOf(const RRP::MinMaxCurveData&) { return { PropertyType::MinMaxCurveData }; }
std::vector<int> storedTypesOf(const RRP::MinMaxGradientData&) { return { PropertyType::MinMaxGradientData }; }
std::vector<int> storedTypesOf(const RRP::EmissionData&) { return { PropertyType::EmissionData }; }

std::vector<PropertySetter> moduleParticleRows()
{
    // These rows belong to the node or the system as a whole and not to a module's field. The
    // material properties appear twice because a file may store them under either of two types.
    std::vector<PropertySetter> rows {
        { PropertyType::Float, "PositionZ", set<&vestra::Node::setPositionZ> },
        { PropertyType::FloatXYZ, "Rotation3D", set<&vestra::Node::setRotation3D> },
        { PropertyType::SpriteFrame, "displayFrame", set<&RParticleSystem::setDisplayFrame> },
        { PropertyType::Texture, "texture", set<&RParticleSystem::setTexture> },
        { PropertyType::BlendFunc, "blendFunc", set<&RParticleSystem::setBlendFunc> },
        { PropertyType::Check, "useMaterialFile", set<&RParticleSystem::setUseMaterialFile> },
        { PropertyType::SeparatorCheck, "useMaterialFile", set<&RParticleSystem::setUseMaterialFile> },
        { PropertyType::MaterialFile, "MaterialFile", set<&RParticleSystem::setMaterialFile> },
        { PropertyType::String, "MaterialFile", set<&RParticleSystem::setMaterialFile> },
    };
    // The default settings are created only to list the fields and their types; none of their
    // values is applied. Declaring them in the loop's head keeps them alive while their fields are
    // read.
    for (RRP::ParticleSystemSettings defaults; const RRP::Field& field : defaults.properties()) {
        // std::visit calls this with the field's actual type. A float field adds one row under
        // Float, while a bool field adds two with the same name and setter, one under Check and
        // one under SeparatorCheck.
        const auto addRows = [&]<typename Data>(const Data& data) {
            for (const int type : storedTypesOf(data))
                rows.push_back({ type, field.property, with<RParticleSystem, setModuleProperty<Data>> });
        };
        std::visit(addRows, field.get());
    }
    return rows;
}

// Integer fields have rows under Integer only, so the last flag lets values stored as choices
// reach them too.
const PropertyTable moduleParticleSystem {
    .base = &NodeLoader::nodeProperties,
    .rows = moduleParticleRows(),
    .takesChoicesAsIntegers = true,
};

}

std::span<const ClassLoader> moduleParticleLoaders()
{
    // Static, since the span that is returned refers to this array and does not copy it.
    static constexpr ClassLoader loaders[] = { { "RParticleSystem", loaderOf<RParticleSystem, moduleParticleSystem> } };
    return loaders;
}

}
