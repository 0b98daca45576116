// A short way from what a node shows to the first frame of another animation.
#pragma once

#include "src/spine_bake/animation_bake_model.h"

class KivMixAnimationBakeModel : public KivAnimationBakeModel {
public:
    using Records = std::map<int, BKAE_FRAME_PLAY>; // by the slot's index, with their present vertices

    // False when the two animations do not fit together.
    bool setMixInfo(int frame, float mixTime, const Records& records, const std::string& toName, const std::string& fromName,
        const std::string& fileKey, const vestra::Vec2& offset);
    static bool animationCanbeMix(const std::string& firstName, const std::string& secondName, const std::string& fileKey);

    std::vector<int> getMixBakeFrameArrAllKey() const; // in drawing order
    vestra::Texture2D* getTexture(int key) const;
    vestra::BlendFunc getBlendFunc(int key) const;
    vestra::Triangles getTriangles(int key, float time); // frames since the mix began
    const std::shared_ptr<KivAnimationBakeModel>& getNextAnimation() const { return target; }

    bool isMixAnimation() const override { return true; }
    int getSlotCount() const override { return target ? target->getSlotCount() : 0; }
    using KivAnimationBakeModel::getABakeModePoint;
    vestra::Vec2 getABakeModePoint(const std::string& name, int frame) const override;

private:
    struct MixedSlot {
        vestra::RefPtr<vestra::Texture2D> texture;
        vestra::BlendFunc blend;
        std::vector<vestra::Vertex> from, output;
        BKAE_FRAME_PLAY to;
    };
    struct Way {
        vestra::Vec2 to, from;
    };

    std::shared_ptr<KivAnimationBakeModel> target, source;
    std::map<int, MixedSlot> mixedSlots;
    std::map<std::string, Way> ways; // of the attachment points
    vestra::Vec2 offset; // of the points, fades out
};
