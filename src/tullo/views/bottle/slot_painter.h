// Colours the slots of a bottle's animation, which is either a skeleton or a baked one.
#pragma once

#include "platform/skeleton/spine4.h"
#include "src/spine_bake/kiv_bake_node.h"
#include "src/tullo/model/types.h"

namespace tullo {

class SlotPainter {
public:
    virtual ~SlotPainter() = default;

    // If a picture is given, the slot shows it from now on.
    virtual void setColor(const std::string& slot, const vestra::Color4F& color, const std::string& picture = "") = 0;
    virtual void showSlot(const std::string& slot, const std::string& picture) = 0;
    virtual void hideSlot(const std::string& slot) = 0;
    void setColor(const std::string& slot, ColorId color, const std::string& picture = ""); // of the liquid
};

class BottleSpineHelper : public SlotPainter {
public:
    void setSpine(vestra::Node* node) { spine = dynamic_cast<skeleton::SkeletonAnimation*>(node); } // others leave it without
    skeleton::SkeletonAnimation* getSpine() const { return spine.get(); }

    using SlotPainter::setColor;
    void setColor(const std::string& slot, const vestra::Color4F& color, const std::string& picture = "") override;
    void showSlot(const std::string& slot, const std::string& picture) override;
    void hideSlot(const std::string& slot) override;

private:
    vestra::Weak<skeleton::SkeletonAnimation> spine;
};

class BottleBakeHelper : public SlotPainter {
public:
    void setBake(vestra::Node* node) { bake = dynamic_cast<KivBakeNode*>(node); }
    KivBakeNode* getBake() const { return bake.get(); }

    using SlotPainter::setColor;
    void setColor(const std::string& slot, const vestra::Color4F& color, const std::string& picture = "") override;
    void showSlot(const std::string& slot, const std::string& picture) override;
    void hideSlot(const std::string& slot) override { showSlot(slot, ""); }

private:
    bool isReady() const; // logs an error if not

    vestra::Weak<KivBakeNode> bake;
};

}
