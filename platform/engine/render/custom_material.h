// A material for sprites, from a file: shaders beside the file, uniforms that an editor may change, samplers that stand for
// the sprite's own picture, and the time.
#pragma once

#include "platform/engine/render/material.h"

#include <type_traits>
#include <unordered_map>

namespace vestra {

class SpriteFrame;

template <typename T> struct UniformParam {
    std::string name;
    T value {};
};
using UniformParamFloat = UniformParam<float>;
using UniformParamVec2 = UniformParam<Vec2>;
using UniformParamVec3 = UniformParam<Vec3>;
using UniformParamVec4 = UniformParam<Vec4>;
using UniformParamMat4 = UniformParam<Mat4>;
using UniformParamString = UniformParam<std::string>; // a parameter auto-binding
using UniformParamTexture = UniformParam<TexParameters>;

class CustomMaterial : public Material {
public:
    static CustomMaterial* createWithFilename(const std::string& path); // null on failure

    // Advances "u_time" in every pass that has it; from 10,000 seconds on it starts again.
    virtual void updateUniformTime(float dt);

    // Change the recorded value and the uniform of the first technique's first pass.
    void setParamFloat(const std::string& name, float value) { setParam(floats, name, value); }
    void setParamsVec2(const std::string& name, const Vec2& value) { setParam(vec2s, name, value); }
    void setParamsVec3(const std::string& name, const Vec3& value) { setParam(vec3s, name, value); }
    void setParamsVec4(const std::string& name, const Vec4& value) { setParam(vec4s, name, value); }
    void setParamsMat4(const std::string& name, const Mat4& value) { setParam(matrices, name, value); }
    void setParamsString(const std::string& name, const std::string& value) { setParam(strings, name, value); }
    void setParamsTexture(SpriteFrame* frame); // for the samplers that stand for the sprite's own picture

    std::vector<UniformParamFloat> getParamsFloat() const { return floats; }
    std::vector<UniformParamVec2> getParamsVec2() const { return vec2s; }
    std::vector<UniformParamVec3> getParamsVec3() const { return vec3s; }
    std::vector<UniformParamVec4> getParamsVec4() const { return vec4s; }
    std::vector<UniformParamMat4> getParamsMat4() const { return matrices; }
    std::vector<UniformParamString> getParamsString() const { return strings; }

    bool useBlendFunc() const { return usesBlendFunc; }
    BlendFunc getBlendFunc() const { return blend; }
    const std::string& getRelativePath() const { return relativePath; } // the folder of the file
    const std::string& getMaterialPath() const { return materialPath; } // by which the material was asked for
    void setMaterialPath(const std::string& path) { materialPath = path; }

protected:
    std::string pathOf(const std::string& written) const override { return relativePath + written; }
    void parseRenderState(RenderState& state, Properties& block) override;
    void parseSampler(ProgramState& state, Properties& block) override;
    bool parsePassBlock(Pass& pass, Properties& block) override;

private:
    void parseUniforms(ProgramState& state, Properties& block);
    ProgramState* firstState() const;
    template <typename T>
    void setParam(std::vector<UniformParam<T>>& params, const std::string& name, const std::type_identity_t<T>& value);

    std::vector<UniformParamFloat> floats;
    std::vector<UniformParamVec2> vec2s;
    std::vector<UniformParamVec3> vec3s;
    std::vector<UniformParamVec4> vec4s;
    std::vector<UniformParamMat4> matrices;
    std::vector<UniformParamString> strings;
    std::vector<UniformParamTexture> samplers;
    std::unordered_map<std::string, bool> editorUniforms;

    bool usesBlendFunc = false;
    BlendFunc blend;
    float time = 0;
    std::string relativePath, materialPath;
};

}
