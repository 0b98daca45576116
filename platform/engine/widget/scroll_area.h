// A window onto a container node that can be moved and zoomed below it. Touch handling is left to its two subclasses,
// ScrollView and the smooth scroll view.
#pragma once

#include "platform/engine/action/interval_actions.h"
#include "platform/engine/scene/layer.h"

namespace vestra {

class ScrollArea : public Layer, public ActionTweenDelegate {
public:
    enum Direction { Horizontal = 0, Vertical = 1, Both = 2 };

    bool init() override; // 200 x 200
    virtual bool initWithViewSize(const Size& size, Node* newContainer);

    bool bounceAllowed = false; // content may be dragged past its bounds and comes back; off: offsets are clamped

    void setViewSize(const Size& size);
    const Size& getViewSize() const { return viewSize; }
    virtual void setDirection(Direction newDirection) { direction = newDirection; }
    Direction getDirection() const { return direction; }
    void setContainer(Node* node); // Replaces the container and removes all children.
    Node* getContainer() const { return container; }

    // --- The content offset is the container's position ---------------------------------------------------------------
    Vec2 getContentOffset() const { return container->getPosition(); }
    Vec2 minContainerOffset() const; // above the maximum where the content is smaller than the view
    Vec2 maxContainerOffset() const;
    Vec2 clampedOffset(const Vec2& offset) const; // the nearest one between the two
    void setContentOffset(const Vec2& offset, bool animated = false);
    void setContentOffsetInDuration(const Vec2& offset, float duration);
    void stopAnimatedContentOffset();

    float getZoomScale() const { return container->getScale(); }
    void setZoomScale(float scale);
    void setZoomScale(float scale, bool animated);
    void setZoomScaleInDuration(float scale, float duration);
    void updateTweenAction(float value, const std::string& key) override;

    Rect getViewRect() const; // in world space
    bool isNodeVisible(Node* node) const; // a child of the container

    // --- Everything but the container itself lives in the container ---------------------------------------------------
    void setContentSize(const Size& size) override;
    const Size& getContentSize() const override;
    void addChild(Node* child) override;
    void addChild(Node* child, int localZ) override;
    void addChild(Node* child, int localZ, int tag) override;
    void addChild(Node* child, int localZ, const std::string& name) override;
    void removeChild(Node* child, bool cleanup = true) override;
    void removeAllChildren() override;
    void removeAllChildrenWithCleanup(bool cleanup) override;
    using Layer::pause;
    using Layer::resume;
    void pause(Ref* sender); // the content
    void resume(Ref* sender);

    void setTouchEnabled(bool on) override;
    void onExit() override;
    void visit(Renderer* renderer, const Mat4& parentTransform, uint32_t parentFlags) override;

protected:
    virtual void tellScrolled() = 0;
    virtual void tellZoomed() = 0;
    virtual void forgetTouches() = 0; // Drops the tracked touches, whose end events may never come.
    virtual Vec2 allowedOffset(Vec2 offset) const; // where the content comes to lie when it is put there

    // Runs the move on the container and reports every frame of it.
    void startAnimatedScroll(ActionInterval* move);
    void performedAnimatedScroll(float dt);
    virtual void stoppedAnimatedScroll(Node* node);

    float inches(float points) const; // on the screen
    const Size& ownSize() const override { return Layer::getContentSize(); }

    Direction direction = Both;
    bool dragActive = false; // by one finger
    RefPtr<Node> container;
    bool moveStarted = false; // the drag has passed its threshold
    bool clipToView = false;
    Vec2 dragDistance; // of the last move
    Vec2 touchAnchor; // the last point of a drag, or the middle of a pinch
    float pinchStartLength = 0; // 0: no pinch
    Size viewSize;
    float minZoomScale = 0, maxZoomScale = 0;
    RefPtr<Action> animatedScrollAction; // stays after its end

private:
    void onBeforeDraw();
    void onAfterDraw();

    Rect outerScissorRect;
    bool outerScissorActive = false;
    CustomCommand clipBegin, clipEnd;
};

}
