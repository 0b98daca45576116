/*
 * Extends the reading of a material file so that chosen uniforms, sampler settings and the blend
 * function are also recorded for later use. The base class drives the reading and calls the
 * overrides here for pass blocks, render states and samplers. Within a pass the order of blocks
 * matters: the shader block creates the program state that the uniforms block fills, and the
 * editorUniforms block must precede the uniforms it marks. Afterwards setParam() and
 * setParamsTexture() change the first pass of the first technique, while the time goes to all
 * passes.
 */
#include "platform/engine/render/custom_material.h"

#include "platform/engine/file/file_utils.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/texture/sprite_frame_cache.h"
#include "platform/engine/texture/texture_cache.h"

#include <strings.h>

namespace vestra {

namespace {

constexpr float longestTime = 10000;

// These overloads let setParam() pick the right call from the type of the value. A string does not
// become a uniform's value but names an automatic binding.
void set(ProgramState& state, const std::string& name, float value) { state.setUniformFloat(name, value); }
void set(ProgramState& state, const std::string& name, const Vec2& value) { state.setUniformVec2(name, value); }
void set(ProgramState& state, const std::string& name, const Vec3& value) { state.setUniformVec3(name, value); }
void set(ProgramState& state, const std::string& name, const Vec4& value) { state.setUniformVec4(name, value); }
void set(ProgramState& state, const std::string& name, const Mat4& value) { state.setUniformMat4(name, value); }
void set(ProgramState& state, const std::string& name, const std::string& value) { state.setParameterAutoBinding(name, value); }

// Shaders find a picture inside its sheet by these two uniforms.
void bindPicture(ProgramState& state, const std::string& sampler, Texture2D* texture, const Rect& pixels)
{
    // Both uniforms are fractions of the texture: a picture of 64 x 32 pixels at (128, 0) in a
    // texture of 256 x 256 gets the offset (0.5, 0) and the size (0.25, 0.125). The texture must
    // not be null.
    const auto width = static_cast<float>(texture->getPixelWidth()), height = static_cast<float>(texture->getPixelHeight());
    state.setUniformTexture(sampler, texture);
    state.setUniformVec2("u_texRectOffset", { pixels.origin.x / width, pixels.origin.y / height });
    state.setUniformVec2("u_texRectSize", { pixels.size.width / width, pixels.size.height / height });
}

}

CustomMaterial* CustomMaterial::createWithFilename(const std::string& path)
{
    const std::string fullPath = FileUtils::getInstance()->fullPathForFilename(path);
    auto material = makeRef<CustomMaterial>();
    // This has to be set before initWithFile(), because pathOf() puts it before shader and texture
    // names during the reading. "fx/glow.material" gives "fx/"; without a separator, npos + 1
    // wraps to 0 and the folder is empty.
    material->relativePath = path.substr(0, path.find_last_of("/\\") + 1);
    if (fullPath.empty() || !material->initWithFile(fullPath))
        return nullptr;
    // The local reference ends with this function. The extra one is handed to the autorelease
    // pool, so a caller that wants to keep the material must retain it.
    material->retain();
    material->autorelease();
    return material;
}

// --- Reading ----------------------------------------------------------------------------------------------------------

bool CustomMaterial::parsePassBlock(Pass& pass, Properties& block)
{
    // The marks belong to the whole material, so a name marked in one pass is also marked in the
    // passes read after it.
    if (block.getNamespace() == "editorUniforms") {
        while (const char* name = block.nextProperty())
            editorUniforms[name] = block.getBool(name);
        return true;
    }
    if (block.getNamespace() == "uniforms") {
        // Without a program state the block is skipped, yet the result is still true, since false
        // would end the reading of the pass.
        if (ProgramState* state = pass.getProgramState())
            parseUniforms(*state, block);
        return true;
    }
    return Material::parsePassBlock(pass, block);
}

void CustomMaterial::parseUniforms(ProgramState& state, Properties& block)
{
    while (const char* name = block.nextProperty()) {
        setUniform(state, block, name);
        // A name that was never marked is inserted as false here and so is not recorded. Marked
        // uniforms that occur in several passes get an entry for each occurrence.
        if (!editorUniforms[name])
            continue;
        switch (block.getType(name)) {
        case Properties::Type::Number: floats.push_back({ name, block.getFloat(name) }); break;
        case Properties::Type::Vec2: vec2s.push_back({ name, block.getVec2(name) }); break;
        case Properties::Type::Vec3: vec3s.push_back({ name, block.getVec3(name) }); break;
        case Properties::Type::Vec4: vec4s.push_back({ name, block.getVec4(name) }); break;
        case Properties::Type::Matrix: matrices.push_back({ name, block.getMat4(name) }); break;
        case Properties::Type::Text: strings.push_back({ name, block.getString(name) }); break;
        }
    }
}

// All render states of the file share one blend function.
void CustomMaterial::parseRenderState(RenderState& state, Properties& block)
{
    Material::parseRenderState(state, block);
    // One render state that turns blending on is enough; a later one cannot take it back.
    usesBlendFunc |= block.getBool("blend");
    // Factors change only where the block names them, so a block without them keeps what an
    // earlier one set, and the last one named wins.
    if (block.exists("blendSrc"))
        blend.src = RenderState::parseBlend(block.getString("blendSrc"));
    if (block.exists("blendDst"))
        blend.dst = RenderState::parseBlend(block.getString("blendDst"));
}

void CustomMaterial::parseSampler(ProgramState& state, Properties& block)
{
    const bool editorTexture = block.getBool("editorTexture");
    const std::string path = block.getString("path");
    const bool mipmap = strcasecmp(block.getString("mipmap").c_str(), "true") == 0;
    const TexParameters parameters = parseTexParameters(block, mipmap);

    // The path is tried as the name of a sprite frame first; only if there is none is it loaded as
    // a file. An editor texture's path is then used as written, others are relative to the
    // material's folder.
    SpriteFrame* frame = SpriteFrameCache::getInstance()->getSpriteFrameByName(path);
    Texture2D* texture
        = frame ? frame->getTexture() : Director::getInstance()->getTextureCache()->addImage(editorTexture ? path : pathOf(path));
    if (texture) {
        if (mipmap)
            texture->generateMipmap();
        // For a sprite frame this is the texture of the whole sheet, so the parameters affect its
        // other pictures too.
        texture->setTexParameters(parameters);
        bindPicture(state, block.getId(), texture, frame ? frame->getRectInPixels() : Rect({}, texture->getContentSize()));
    }
    // Recorded even if no texture was loaded, so that setParamsTexture() can still supply one with
    // the same parameters.
    if (editorTexture)
        samplers.push_back({ block.getId(), parameters });
}

// --- Changing ---------------------------------------------------------------------------------------------------------

ProgramState* CustomMaterial::firstState() const
{
    const Technique* first = getTechnique();
    return first && !first->getPasses().empty() ? first->getPasses().front()->getProgramState() : nullptr;
}

// T is deduced from the list alone; type_identity_t keeps the value out of the deduction, so it
// may convert. All entries of that name are updated, as there may be duplicates. A name without an
// entry is not added, but its uniform is still set.
template <typename T>
void CustomMaterial::setParam(std::vector<UniformParam<T>>& params, const std::string& name, const std::type_identity_t<T>& value)
{
    for (UniformParam<T>& param : params) {
        if (param.name == name)
            param.value = value;
    }
    if (ProgramState* state = firstState())
        set(*state, name, value);
}

// The setters in the header call this template, whose body is only here, so each type they use
// needs an instantiation. A new type also needs its own overload of set().
template void CustomMaterial::setParam(std::vector<UniformParamFloat>&, const std::string&, const float&);
template void CustomMaterial::setParam(std::vector<UniformParamVec2>&, const std::string&, const Vec2&);
template void CustomMaterial::setParam(std::vector<UniformParamVec3>&, const std::string&, const Vec3&);
template void CustomMaterial::setParam(std::vector<UniformParamVec4>&, const std::string&, const Vec4&);
template void CustomMaterial::setParam(std::vector<UniformParamMat4>&, const std::string&, const Mat4&);
template void CustomMaterial::setParam(std::vector<UniformParamString>&, const std::string&, const std::string&);

// A null frame or one without a texture changes nothing, and the previous picture stays bound.
void CustomMaterial::setParamsTexture(SpriteFrame* frame)
{
    ProgramState* state = firstState();
    Texture2D* texture = frame ? frame->getTexture() : nullptr;
    if (!state || !texture)
        return;
    for (const UniformParamTexture& sampler : samplers) {
        texture->setTexParameters(sampler.value);
        bindPicture(*state, sampler.name, texture, frame->getRectInPixels());
    }
}

void CustomMaterial::updateUniformTime(float dt)
{
    // The excess is dropped, not carried over: 9999.5 + 0.75 gives 0, not 0.25. The limit also
    // keeps the float fine enough for animation, with steps of about 0.001 just below 10,000.
    time = time + dt >= longestTime ? 0 : time + dt;
    for (const auto& technique : getTechniques()) {
        for (const auto& pass : technique->getPasses()) {
            if (ProgramState* state = pass->getProgramState())
                state->setUniformFloat("u_time", time);
        }
    }
}

}
