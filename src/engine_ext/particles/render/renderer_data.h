// The settings of how particles are drawn.
#pragma once

#include "src/engine_ext/particles/streams/settings.h"

namespace RRP {

struct ParticleSystemRendererData : Settings {
    enum RenderMode {
        Flat, // faces the viewer and turns with the particle
        Stretched, // reaches backwards along the velocity
        Horizontal, // lies in the x-z plane
        Vertical, // stands in the x-y plane, on a corner
        Hidden,
    };
    enum SortMode { Unsorted, ByDepth, OldestOnTop, YoungestOnTop };

    std::vector<Field> fields() override
    {
        return {
            { &orthographic, nullptr, "RendererOrthographic" },
            { &m_Scale, "m_Scale", "RendererScale" },
            { &m_RenderMode, "m_RenderMode", "RendererRenderMode" },
            { &m_MaxParticleSize, "m_MaxParticleSize", "RendererMaxParticleSize" },
            { &m_CameraVelocityScale, "m_CameraVelocityScale", "RendererCameraVelocityScale" },
            { &m_VelocityScale, "m_VelocityScale", "RendererVelocityScale" },
            { &m_LengthScale, "m_LengthScale", "RendererLengthScale" },
            { &m_SortingFudge, "m_SortingFudge", "RendererSortingFudge" },
            { &m_NormalDirection, "m_NormalDirection", "RendererNormalDirection" },
            { &m_SortMode, "m_SortMode", "RendererSortMode" },
        };
    }

    bool orthographic = false; // A material's shader then gets positions without z.
    float m_Scale = 1;
    int32_t m_RenderMode = Flat;
    int32_t m_SortMode = Unsorted;
    float m_VelocityScale = 0; // the stretch for each unit of speed
    float m_LengthScale = 2; // the stretch for each unit of size

    // Files hold these, but they do not change the picture.
    float m_MaxParticleSize = 0.5f, m_CameraVelocityScale = 0, m_SortingFudge = 0, m_NormalDirection = 1;
};

}
