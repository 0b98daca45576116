// A node that shows particles, from a property list or by its settings.
#pragma once

#include "platform/engine/draw/particle_model.h"
#include "platform/engine/render/renderer.h"
#include "platform/engine/scene/node.h"
#include "platform/engine/texture/sprite_frame.h"

#include <optional>
#include <unordered_set>

namespace vestra {

// What the two families of particle systems share.
class ParticleNode : public Node, public TextureProtocol, public PlayableProtocol, public ParticleModel {
public:
    // The limit for a node made without a list or a count.
    static constexpr int usualParticles = 150;

    // Only makes room: emissionRate and `life` stay at zero until the caller sets them.
    bool init() override { return initWithTotalParticles(usualParticles); }
    virtual bool initWithTotalParticles(int count);
    bool initWithFile(const std::string& plist);
    // `folder` is empty or ends in a slash. It takes the place of the texture name's own folder.
    bool initWithDictionary(const ValueMap& map, const std::string& folder);

    // --- Emission ---------------------------------------------------------------------------------------------------------
    void resetSystem() { restart(); }
    void stopSystem() { stopEmission(); }
    void start() override { resetSystem(); }
    void stop() override { stopSystem(); }
    bool isActive() const { return isEmitting(); }
    bool isFull() const { return getParticleCount() == totalParticles; }
    // Differs from stopSystem: the flag is just passed to each step, and isActive does not look at
    // it.
    void pauseEmissions() { emissionPaused = true; }
    void resumeEmissions() { emissionPaused = false; }
    bool isPaused() const { return emissionPaused; }
    void setTotalParticles(int count); // restarts
    int getTotalParticles() const { return totalParticles; }
    void setAutoRemoveOnFinish(bool on) { autoRemoveOnFinish = on; } // when the last particle has died
    bool isAutoRemoveOnFinish() const { return autoRemoveOnFinish; }
    const std::string& getPlistFile() const { return plistName; } // as passed
    const std::string& getConfigName() const { return configName; }

    // --- Looks --------------------------------------------------------------------------------------------------------------
    void setTexture(Texture2D* newTexture) override; // the whole picture
    // `rect` has the upright size even when `rotated`. `offset` is the distance of the trimmed
    // picture's middle from the untrimmed one's; without `untrimmed` the size of `rect` counts as
    // the whole.
    void setTextureWithRect(Texture2D* newTexture, const Rect& rect, bool rotated = false, const Vec2& offset = {},
        std::optional<Size> untrimmed = {});
    void setDisplayFrame(SpriteFrame* frame);
    Texture2D* getTexture() const override { return texture; }
    void setBlendFunc(const BlendFunc& newBlend) override;
    const BlendFunc& getBlendFunc() const override { return blend; }
    void setBlendAdditive(bool on);
    bool isBlendAdditive() const { return blend == BlendFunc::ADDITIVE; }
    // updateBlendFunc decides this anew for a new texture or blend mode, so a value set by hand
    // holds only until then.
    void setOpacityModifyRGB(bool on) override { opacityModifiesRGB = on; }
    bool isOpacityModifyRGB() const override { return opacityModifiesRGB; }

    // Where the texture came from, so that it is found again in a merged sheet.
    void setParticlyKeyInfo(bool useKeyInfo, const std::string& frameName, const std::unordered_set<std::string>& sheets);
    void resetTextureByKeyInfo(const std::unordered_set<std::string>& sheets);
    bool onMergeFinished(const MergeResult& result) override;

    void onEnter() override;
    void onExit() override;
    void update(float dt) override;
    // No particle ages, but the quads are rebuilt for the node's present place, colour and
    // opacity. As in any update, a finished node may be removed here.
    void updateWithNoTime() { update(0); }
    void updateDisplayedOpacity(uint8_t parentOpacity) override;
    void draw(Renderer* renderer, const Mat4& transform, uint32_t flags) override;

protected:
    // Asked again in each step. Memory is reserved for totalParticles, which an override that
    // returns more has to allow for.
    virtual int mostParticles() const { return totalParticles; }

private:
    bool readTexture(const ValueMap& map, const std::string& folder);
    void updateBlendFunc();

    int totalParticles = 0;
    bool emissionPaused = false, autoRemoveOnFinish = false;
    // The list's path as passed, its resolved path, and the name written inside the list.
    std::string plistName, plistPath, configName;

    // Holds a reference, so the texture outlives its removal from the cache while this node shows
    // it.
    RefPtr<Texture2D> texture;
    // Worked out in setTextureWithRect and read in every rebuild of the quads; a new frame shows
    // from the next update on.
    Look look;
    // A starting value: the first texture turns it into the non-premultiplied mode if it has to.
    BlendFunc blend = BlendFunc::ALPHA_PREMULTIPLIED;
    bool opacityModifiesRGB = false;
    // A member and not a local in draw, because the renderer is given its address.
    QuadCommand command;

    bool usesKeyInfo = false;
    std::string keyFrameName;
    std::unordered_set<std::string> keySheets;

    struct OwnColors {
        Color4F startColor, startColorVar, endColor, endColorVar;
        BlendFunc blend;
    };
    // Empty until updateDisplayedOpacity first runs with its switch on.
    std::optional<OwnColors> ownColors; // before a parent's opacity changed them
};

class ParticleSystem : public ParticleNode {
public:
    void setVisible(bool on) override; // only hides, unless the switch getParticleVisibleReset is on
};

class ParticleSystemQuad : public ParticleSystem {
public:
    static ParticleSystemQuad* create();
    static ParticleSystemQuad* create(const std::string& plist);
    static ParticleSystemQuad* create(const ValueMap& map);
    static ParticleSystemQuad* createWithTotalParticles(int count);
};

}
