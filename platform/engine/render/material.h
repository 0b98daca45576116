// Shaders, uniforms, samplers and render states from a properties document.
#pragma once

#include "platform/engine/render/program.h"
#include "platform/engine/render/properties.h"
#include "platform/engine/render/vertex.h"

#include <memory>
#include <optional>

namespace vestra {

// What a material or a pass says of "blend", "blendSrc", "blendDst", "cullFace", "depthTest" and "depthWrite".
struct RenderState {
    std::optional<bool> blend, cullFace, depthTest, depthWrite;
    std::optional<uint32_t> blendSrc, blendDst;

    void setState(const std::string& key, const std::string& value); // other keys are ignored
    static uint32_t parseBlend(std::string word); // "SRC_ALPHA" and the like; ONE for anything else
};

class Pass : public Ref {
public:
    ProgramState* getProgramState() const { return programState; }
    void setProgramState(ProgramState* state) { programState = state; }
    void setState(const std::string& key, const std::string& value) { renderState.setState(key, value); }

    void bind(const Mat4& modelView = {}); // vertices in world space take the identity
    void unbind();

private:
    friend class Technique;
    friend class Material;
    RefPtr<ProgramState> programState;
    RenderState renderState;
    std::shared_ptr<RenderState> general; // The material's state, which applies where the pass sets nothing.
};

class Technique : public Ref {
public:
    const std::string& getName() const { return name; }
    void setName(const std::string& newName) { name = newName; }
    void addPass(Pass* pass);
    const RefVector<Pass>& getPasses() const { return passes; }

private:
    friend class Material;
    std::string name;
    RefVector<Pass> passes;
    std::shared_ptr<RenderState> general;
};

class Material : public Ref {
public:
    static Material* createWithFilename(const std::string& path); // null on failure
    virtual Material* clone() const;

    const std::string& getName() const { return name; }
    void setName(const std::string& newName) { name = newName; }
    void addTechnique(Technique* technique);
    const RefVector<Technique>& getTechniques() const { return techniques; }
    Technique* getTechnique() const { return techniques.empty() ? nullptr : techniques.front().get(); } // the current one
    void setState(const std::string& key, const std::string& value) { renderState->setState(key, value); }

protected:
    bool initWithFile(const std::string& fullPath);
    void parseProperties(Properties& document);
    void parseTechnique(Properties& block);
    void parsePass(Technique& technique, Properties& block);
    void parseShader(Pass& pass, Properties& block);

    // Derived materials override these parts of the parsing.
    virtual std::string pathOf(const std::string& written) const { return written; }
    virtual void parseRenderState(RenderState& state, Properties& block);
    virtual void parseSampler(ProgramState& state, Properties& block);
    virtual bool parsePassBlock(Pass& pass, Properties& block); // Returns false for an unknown block, which ends the pass.

    static void setUniform(ProgramState& state, const Properties& block, const std::string& name);
    static TexParameters parseTexParameters(const Properties& block, bool mipmap);

private:
    std::string name;
    RefVector<Technique> techniques;
    std::shared_ptr<RenderState> renderState = std::make_shared<RenderState>();
};

}
