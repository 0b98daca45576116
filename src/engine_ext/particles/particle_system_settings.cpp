/*
 * Gives scene files and streams access to the same settings by two routes. Both start from
 * groups(), which pairs each part of the object with its key in streams. Scene properties are
 * looked up by name and stored one at a time without limits, while Transfer runs through all
 * groups on a copy, applies the limits and replaces the object only on success. Both routes end by
 * copying the renderer's scale into the read-only state.
 */
#include "src/engine_ext/particles/particle_system_settings.h"

#include "src/engine_ext/particles/streams/transfer_kind.h"

#include <algorithm>
#include <map>

namespace RRP {

// The groups refer to the members of this very object, so the list must not outlive it. Its order
// is the order in which Transfer visits the groups, and findProperty remembers positions in it.
std::vector<ParticleSystemSettings::Group> ParticleSystemSettings::groups()
{
    return {
        { nullptr, readOnlyState },
        { "InitialModule", initialModule },
        { "ShapeModule", shapeModule },
        { "EmissionModule", emissionModule },
        { "SizeModule", sizeModule },
        { "RotationModule", rotationModule },
        { "ColorModule", colorModule },
        { "UVModule", uvModule },
        { "VelocityModule", velocityModule },
        { "ForceModule", forceModule },
        { "ExternalForcesModule", externalForcesModule },
        { "ClampVelocityModule", clampVelocityModule },
        { "SizeBySpeedModule", sizeBySpeedModule },
        { "RotationBySpeedModule", rotationBySpeedModule },
        { "ColorBySpeedModule", colorBySpeedModule },
        { "CollisionModule", collisionModule },
        { "SubEmitterModule", subEmitterModule },
        { "ParticleSystemRenderer", rendererData },
    };
}

std::vector<Field> ParticleSystemSettings::properties()
{
    std::vector<Field> all;
    // The property name serves as the test here: fields whose name is null exist for streams only
    // and are left out.
    for (const Group& group : groups())
        std::ranges::copy_if(group.settings.fields(), std::back_inserter(all), &Field::property);
    return all;
}

// A scene sets dozens of properties on each particle system, so only the fields of the one group that has it are listed.
std::optional<Field> ParticleSystemSettings::findProperty(std::string_view name)
{
    struct Place {
        size_t group, field;
    };
    const std::vector<Group> all = groups();
    // The table is built once, from whichever object asks first, and then serves all objects. It
    // therefore holds positions instead of references, and fields() has to list the same fields in
    // the same order for every object. If a name occurs twice, the first one counts.
    static const auto places = [&all] {
        std::map<std::string_view, Place> found;
        for (size_t group = 0; group < all.size(); group++) {
            const std::vector<Field> fields = all[group].settings.fields();
            for (size_t field = 0; field < fields.size(); field++) {
                if (fields[field].property)
                    found.emplace(fields[field].property, Place { group, field });
            }
        }
        return found;
    }();
    const auto place = places.find(name);
    if (place == places.end())
        return std::nullopt;
    return all[place->second.group].settings.fields()[place->second.field];
}

bool ParticleSystemSettings::setProperty(std::string_view name, const PropertyData& data)
{
    const std::optional<Field> field = findProperty(name);
    // Types are compared by their place in the variant and never converted, so an integer for a
    // float field is refused.
    if (!field || field->get().index() != data.index())
        return false;
    field->set(data);
    readOnlyState.rendererScale = rendererData.m_Scale;
    return true;
}

std::optional<PropertyData> ParticleSystemSettings::getProperty(std::string_view name)
{
    const std::optional<Field> field = findProperty(name);
    return field ? std::optional(field->get()) : std::nullopt;
}

bool ParticleSystemSettings::Transfer(TransferKind& transfer)
{
    // Everything happens on a copy, whose groups() refer to the copy, so a stream that turns out
    // to be damaged halfway leaves this object as it was.
    ParticleSystemSettings result = *this;
    result.initialModule.enabled = true;
    for (const Group& group : result.groups()) {
        if (group.key)
            transfer.TransferDeepData(group.key, [&] { group.settings.Transfer(transfer); });
        else
            group.settings.Transfer(transfer);
        group.settings.CheckConsistency();
    }
    if (transfer.isDamaged())
        return false;
    // This comes after the consistency checks, so the scale that is passed on is the limited one.
    result.readOnlyState.rendererScale = result.rendererData.m_Scale;
    *this = std::move(result);
    return true;
}

}
