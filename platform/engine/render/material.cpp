/*
 * Reads a material file into techniques and passes, and sets up OpenGL for a pass when it is
 * drawn. The reading descends from initWithFile() through parseProperties(), parseTechnique() and
 * parsePass() to parsePassBlock(), which hands shaders and render states to their own parsers. The
 * material's render state is one object that its techniques and passes point to, so a change to it
 * reaches all of them. Programs are shared through a cache, whereas uniform values live in the
 * program state of each pass.
 */
#include "platform/engine/render/material.h"

#include "platform/engine/file/file_utils.h"
#include "platform/engine/render/gl.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/texture/texture_cache.h"

#include <GLES2/gl2.h>
#include <algorithm>

namespace vestra {

namespace {

struct Word {
    const char* text;
    GLenum value;
};

// The words must be in capitals, because text from the file is converted to capitals before the
// search.
constexpr Word blendWords[] = {
    { "ZERO", GL_ZERO },
    { "ONE", GL_ONE },
    { "SRC_COLOR", GL_SRC_COLOR },
    { "ONE_MINUS_SRC_COLOR", GL_ONE_MINUS_SRC_COLOR },
    { "SRC_ALPHA", GL_SRC_ALPHA },
    { "ONE_MINUS_SRC_ALPHA", GL_ONE_MINUS_SRC_ALPHA },
    { "DST_ALPHA", GL_DST_ALPHA },
    { "ONE_MINUS_DST_ALPHA", GL_ONE_MINUS_DST_ALPHA },
    { "DST_COLOR", GL_DST_COLOR },
    { "ONE_MINUS_DST_COLOR", GL_ONE_MINUS_DST_COLOR },
    { "SRC_ALPHA_SATURATE", GL_SRC_ALPHA_SATURATE },
};

constexpr Word samplerWords[] = {
    { "REPEAT", GL_REPEAT },
    { "CLAMP_TO_EDGE", GL_CLAMP_TO_EDGE },
    { "NEAREST", GL_NEAREST },
    { "LINEAR", GL_LINEAR },
    { "NEAREST_MIPMAP_NEAREST", GL_NEAREST_MIPMAP_NEAREST },
    { "LINEAR_MIPMAP_NEAREST", GL_LINEAR_MIPMAP_NEAREST },
    { "NEAREST_MIPMAP_LINEAR", GL_NEAREST_MIPMAP_LINEAR },
    { "LINEAR_MIPMAP_LINEAR", GL_LINEAR_MIPMAP_LINEAR },
};

// Changes only the letters a to z, so the result does not depend on the locale.
std::string upperCase(std::string text)
{
    for (char& letter : text) {
        if (letter >= 'a' && letter <= 'z')
            letter = static_cast<char>(letter - 'a' + 'A');
    }
    return text;
}

// The match must be exact. A missing property, read as empty text, and a misspelt word both end in
// the fallback.
template <size_t count> uint32_t valueOf(const Word (&words)[count], const std::string& text, uint32_t fallback)
{
    for (const Word& word : words) {
        if (text == word.text)
            return word.value;
    }
    return fallback;
}

void enable(GLenum what, bool on)
{
    if (on)
        glEnable(what);
    else
        glDisable(what);
}

}

// --- RenderState, Pass, Technique -------------------------------------------------------------------------------------

uint32_t RenderState::parseBlend(std::string word) { return valueOf(blendWords, upperCase(std::move(word)), GL_ONE); }

// A key that occurs counts as said, even when its value is not "true", and then overrides the
// outer state. Flags compare exactly, so "TRUE" means false. Unknown keys are ignored.
void RenderState::setState(const std::string& key, const std::string& value)
{
    if (key == "blendSrc")
        blendSrc = parseBlend(value);
    else if (key == "blendDst")
        blendDst = parseBlend(value);
    else if (key == "blend")
        blend = value == "true";
    else if (key == "cullFace")
        cullFace = value == "true";
    else if (key == "depthTest")
        depthTest = value == "true";
    else if (key == "depthWrite")
        depthWrite = value == "true";
}

void Pass::bind(const Mat4& modelView)
{
    if (programState)
        programState->apply(modelView);

    const RenderState none;
    // A pass that was never added to a technique of a material has no outer state and goes
    // straight to the defaults.
    const RenderState& outer = general ? *general : none;
    // The pass's own word comes first, then the material's, then the default. If the pass says
    // only blendSrc SRC_ALPHA and the material says blendSrc ONE and blendDst ONE, the result is
    // SRC_ALPHA with ONE.
    auto said
        = [](const auto& own, const auto& inherited, auto otherwise) { return own.value_or(inherited.value_or(otherwise)); };
    const bool blends = said(renderState.blend, outer.blend, true);
    // Blending goes through the cache in gl, which would otherwise hold a stale value. Culling and
    // depth are not tracked there and are set each time.
    gl::blendFunc(blends ? BlendFunc { said(renderState.blendSrc, outer.blendSrc, uint32_t { GL_ONE }),
                      said(renderState.blendDst, outer.blendDst, uint32_t { GL_ONE_MINUS_SRC_ALPHA }) }
                         : BlendFunc::DISABLE);
    enable(GL_CULL_FACE, said(renderState.cullFace, outer.cullFace, false));
    enable(GL_DEPTH_TEST, said(renderState.depthTest, outer.depthTest, false));
    glDepthMask(said(renderState.depthWrite, outer.depthWrite, false));
}

// Restores what bind() set outside the cache. The depth mask must be on again because glClear()
// obeys it and would leave the depth buffer as it was. Program and blending stay, since the cache
// knows them.
void Pass::unbind()
{
    glDisable(GL_CULL_FACE);
    glDisable(GL_DEPTH_TEST);
    glDepthMask(GL_TRUE);
}

// Passes added after the technique has joined a material get its render state here; addTechnique()
// sees to those added before. Either order therefore works.
void Technique::addPass(Pass* pass)
{
    pass->general = general;
    passes.push_back(pass);
}

// --- Material ---------------------------------------------------------------------------------------------------------

Material* Material::createWithFilename(const std::string& path)
{
    const std::string fullPath = FileUtils::getInstance()->fullPathForFilename(path);
    auto material = makeRef<Material>();
    if (fullPath.empty() || !material->initWithFile(fullPath))
        return nullptr;
    material->retain();
    material->autorelease();
    return material;
}

// Builds a new tree in which render states and program states are copies, so a uniform set on the
// clone does not reach this material. The result is a plain Material, whatever the class of this
// one.
Material* Material::clone() const
{
    auto* copy = new Material;
    copy->autorelease();
    copy->name = name;
    *copy->renderState = *renderState;
    for (const auto& technique : techniques) {
        auto newTechnique = makeRef<Technique>();
        newTechnique->name = technique->name;
        // Joining the material first gives the technique its outer render state, which addPass()
        // then hands to each new pass.
        copy->addTechnique(newTechnique);
        for (const auto& pass : technique->passes) {
            auto newPass = makeRef<Pass>();
            newPass->renderState = pass->renderState;
            if (pass->programState)
                newPass->programState = makeRef<ProgramState>(*pass->programState);
            newTechnique->addPass(newPass);
        }
    }
    return copy;
}

void Material::addTechnique(Technique* technique)
{
    // The pointer is shared, not the contents, so a renderState block read later still applies to
    // passes that were read before it.
    technique->general = renderState;
    for (const auto& pass : technique->passes)
        pass->general = renderState;
    techniques.push_back(technique);
}

bool Material::initWithFile(const std::string& fullPath)
{
    const RefPtr<Properties> document = Properties::create(fullPath);
    // The document owns the blocks and must live until parsing is done. Its root may have no name
    // of its own; then the first block inside is the material. A file that cannot be read or holds
    // no block makes the whole creation fail.
    Properties* top = document;
    if (top && top->getNamespace().empty())
        top = top->nextNamespace();
    if (!top)
        return false;
    parseProperties(*top);
    return true;
}

void Material::parseProperties(Properties& document)
{
    name = document.getId();
    // Blocks of other kinds are passed over, and techniques and render states may come in any
    // order.
    while (Properties* block = document.nextNamespace()) {
        if (block->getNamespace() == "technique")
            parseTechnique(*block);
        else if (block->getNamespace() == "renderState")
            parseRenderState(*renderState, *block);
    }
}

void Material::parseTechnique(Properties& document)
{
    auto technique = makeRef<Technique>();
    technique->setName(document.getId());
    // Added before its passes are read, so that they find the outer render state.
    addTechnique(technique);
    while (Properties* block = document.nextNamespace()) {
        if (block->getNamespace() == "pass")
            parsePass(*technique, *block);
        else if (block->getNamespace() == "renderState")
            parseRenderState(*renderState, *block); // the material's, not the technique's
    }
}

void Material::parsePass(Technique& technique, Properties& document)
{
    auto pass = makeRef<Pass>();
    technique.addPass(pass);
    while (Properties* block = document.nextNamespace()) {
        // The first block that parsePassBlock() does not know ends the pass. Blocks after it are
        // not read, but the pass stays in its technique with what it has so far.
        if (!parsePassBlock(*pass, *block))
            return;
    }
}

bool Material::parsePassBlock(Pass& pass, Properties& block)
{
    if (block.getNamespace() == "shader")
        parseShader(pass, block);
    else if (block.getNamespace() == "renderState")
        parseRenderState(pass.renderState, block);
    else
        return false;
    return true;
}

void Material::parseShader(Pass& pass, Properties& block)
{
    const std::string vertex = block.getString("vertexShader"), fragment = block.getString("fragmentShader");
    const std::string defines = block.getString("defines");
    // Both shaders must be named. Otherwise the pass gets no program state, and bind() sets only
    // its render state.
    if (vertex.empty() || fragment.empty())
        return;

    // Compiling is slow; the values are the material's own.
    ProgramCache& cache = *ProgramCache::getInstance();
    // The defines are part of the key because they change the compiled program. In a folder "fx/",
    // the shaders a.vert and b.frag without defines give "fx/a.vert|fx/b.frag|".
    const std::string key = pathOf(vertex) + "|" + pathOf(fragment) + "|" + defines;
    Program* program = cache.getProgram(key);
    // A program that failed to build is not cached, so the next material that names it tries
    // again.
    if (!program && (program = Program::createFromFiles(pathOf(vertex), pathOf(fragment), defines)))
        cache.addProgram(program, key);
    pass.setProgramState(ProgramState::create(program));
    ProgramState* state = pass.getProgramState();
    if (!state)
        return;

    while (const char* uniform = block.nextProperty()) {
        // A string_view compares the text; comparing the bare pointers would not. Whatever is not
        // one of the three reserved names is taken for a uniform.
        const std::string_view each = uniform;
        if (each != "vertexShader" && each != "fragmentShader" && each != "defines")
            setUniform(*state, block, uniform);
    }
    while (Properties* inner = block.nextNamespace()) {
        if (inner->getNamespace() == "sampler")
            parseSampler(*state, *inner);
    }
}

// A later block replaces only the keys it names; the others keep their earlier values.
void Material::parseRenderState(RenderState& state, Properties& block)
{
    while (const char* key = block.nextProperty())
        state.setState(key, block.getString(key));
}

void Material::parseSampler(ProgramState& state, Properties& block)
{
    Texture2D* texture = Director::getInstance()->getTextureCache()->addImage(pathOf(block.getString("path")));
    // Without a texture the sampler is left unset, and the reading goes on with the next block.
    if (!texture)
        return;
    const bool mipmap = upperCase(block.getString("mipmap")) == "TRUE";
    if (mipmap)
        texture->generateMipmap();
    texture->setTexParameters(parseTexParameters(block, mipmap));
    // The id of the block is the name of the sampler in the shader.
    state.setUniformTexture(block.getId(), texture);
}

TexParameters Material::parseTexParameters(const Properties& block, bool mipmap)
{
    auto word = [&block](const char* key, uint32_t fallback) {
        return valueOf(samplerWords, upperCase(block.getString(key)), fallback);
    };
    // The default filter uses mipmaps only if they were generated: OpenGL treats a texture with
    // such a filter but no levels as incomplete, and it samples as black. Clamping suits any size,
    // as OpenGL ES 2 by itself does not allow repeating for sides that are not powers of two.
    return { word("minFilter", mipmap ? GL_LINEAR_MIPMAP_NEAREST : GL_LINEAR), word("magFilter", GL_LINEAR),
        word("wrapS", GL_CLAMP_TO_EDGE), word("wrapT", GL_CLAMP_TO_EDGE) };
}

// The type of the written value, not the shader's declaration, chooses the call. Text stands for
// an automatic binding, whose value is not in the file.
void Material::setUniform(ProgramState& state, const Properties& block, const std::string& uniform)
{
    switch (block.getType(uniform)) {
    case Properties::Type::Number: state.setUniformFloat(uniform, block.getFloat(uniform)); break;
    case Properties::Type::Vec2: state.setUniformVec2(uniform, block.getVec2(uniform)); break;
    case Properties::Type::Vec3: state.setUniformVec3(uniform, block.getVec3(uniform)); break;
    case Properties::Type::Vec4: state.setUniformVec4(uniform, block.getVec4(uniform)); break;
    case Properties::Type::Matrix: state.setUniformMat4(uniform, block.getMat4(uniform)); break;
    case Properties::Type::Text: state.setParameterAutoBinding(uniform, block.getString(uniform)); break;
    }
}

}
