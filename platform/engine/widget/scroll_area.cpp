/*
 * Shows part of a container node through a window, and moves, zooms and clips it. Nodes added to
 * the area go into the container, while the container itself is a child of the layer. A direct
 * move passes through allowedOffset and is then reported by tellScrolled; an animated one runs as
 * an action on the container while a scheduled callback reports its progress. initWithViewSize has
 * to create the container before offsets, zoom or children are used.
 */
#include "platform/engine/widget/scroll_area.h"

#include "platform/engine/action/composite_actions.h"
#include "platform/engine/action/ease_actions.h"
#include "platform/engine/action/instant_actions.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/scene/gl_view.h"

#include <algorithm>

namespace vestra {

namespace {

constexpr float animationTime = 0.15f;
constexpr float animationRate = 1.6f;
constexpr const char* animationKey = "performedAnimatedScroll";

}

bool ScrollArea::init() { return initWithViewSize({ 200, 200 }, nullptr); }

bool ScrollArea::initWithViewSize(const Size& size, Node* newContainer)
{
    if (!Layer::init())
        return false;
    container = newContainer ? newContainer : Layer::create();
    // With the anchor at the lower left corner and not ignored, the position is where that corner
    // lies, and the greatest offset is 0.
    container->setIgnoreAnchorPointForPosition(false);
    container->setAnchorPoint({});
    container->setPosition(0, 0);
    setViewSize(size);
    setTouchEnabled(true);
    bounceAllowed = true;
    clipToView = true;
    // Equal limits hold the zoom at 1 until a subclass widens them.
    minZoomScale = maxZoomScale = 1;
    // container must be set by now: addChild compares with it to send this one node to the layer
    // instead of into the container.
    addChild(container);
    return true;
}

void ScrollArea::setViewSize(const Size& size)
{
    viewSize = size;
    // The layer's version, because this class's own setContentSize resizes the container.
    Layer::setContentSize(size);
}

void ScrollArea::setContainer(Node* node)
{
    if (!node)
        return;
    // The node may be among the children about to be removed, so it is held here. The removal
    // works through the old container and has to come before the assignment.
    const RefPtr<Node> next = node;
    removeAllChildren();
    container = next;
    container->setIgnoreAnchorPointForPosition(false);
    container->setAnchorPoint({});
    addChild(container);
    setViewSize(viewSize);
}

// --- Offsets ----------------------------------------------------------------------------------------------------------

static Vec2 contentExtent(const Node& container)
{
    // The size as it appears in the window: 400 points wide at scale 1.5 cover 600.
    const Size& size = container.getContentSize();
    return { size.width * container.getScaleX(), size.height * container.getScaleY() };
}

Vec2 ScrollArea::maxContainerOffset() const
{
    const Vec2 anchor = container->isIgnoreAnchorPointForPosition() ? Vec2() : container->getAnchorPoint();
    const Vec2 extent = contentExtent(*container);
    return { anchor.x * extent.x, anchor.y * extent.y };
}

// At this offset the content's far edge meets the view's far edge. View 200, content 500, anchor
// 0: 200 - 500 = -300, with a maximum of 0. With anchor 0.5 the range is 200 - 250 = -50 up to
// 250.
Vec2 ScrollArea::minContainerOffset() const
{
    const Vec2 anchor = container->isIgnoreAnchorPointForPosition() ? Vec2() : container->getAnchorPoint();
    const Vec2 extent = contentExtent(*container);
    return { viewSize.width - (1 - anchor.x) * extent.x, viewSize.height - (1 - anchor.y) * extent.y };
}

Vec2 ScrollArea::clampedOffset(const Vec2& offset) const
{
    const Vec2 min = minContainerOffset(), max = maxContainerOffset();
    // The minimum is applied last and wins where it exceeds the maximum: content of 120 in a view
    // of 200 has minimum 80 and maximum 0, and comes to lie at 80. std::clamp would be undefined
    // for such a pair.
    return { std::max(min.x, std::min(max.x, offset.x)), std::max(min.y, std::min(max.y, offset.y)) };
}

Vec2 ScrollArea::allowedOffset(Vec2 offset) const { return bounceAllowed ? offset : clampedOffset(offset); }

void ScrollArea::setContentOffset(const Vec2& offset, bool animated)
{
    if (animated) {
        setContentOffsetInDuration(offset, animationTime);
        return;
    }
    container->setPosition(allowedOffset(offset));
    tellScrolled();
}

void ScrollArea::setContentOffsetInDuration(const Vec2& offset, float duration)
{
    // The target doesn't pass through allowedOffset as in a direct move, so the caller has to
    // choose one within the bounds if it should end there.
    startAnimatedScroll(EaseInOut::create(MoveTo::create(duration, offset), animationRate));
}

void ScrollArea::startAnimatedScroll(ActionInterval* move)
{
    // Two moves at once would both set the container's position and share one schedule key.
    if (animatedScrollAction)
        stopAnimatedContentOffset();
    // The action belongs to the container, which another owner may keep beyond the life of this
    // area; hence the weak reference.
    const auto stopped = [self = Weak<ScrollArea>(this)](Node* node) {
        if (self)
            self->stoppedAnimatedScroll(node);
    };
    // The action remains stored after it has finished, so a set pointer means that a move was
    // started, not that one is still running.
    animatedScrollAction = container->runAction(Sequence::create(move, CallFuncN::create(stopped)));
    schedule([this](float dt) { performedAnimatedScroll(dt); }, 0, animationKey);
}

void ScrollArea::performedAnimatedScroll(float)
{
    // A drag reports its own moves through setContentOffset, so the report for each frame ends
    // here.
    if (dragActive)
        unschedule(animationKey);
    else
        tellScrolled();
}

void ScrollArea::stoppedAnimatedScroll(Node*)
{
    unschedule(animationKey);
    tellScrolled();
}

void ScrollArea::stopAnimatedContentOffset()
{
    // Removing the sequence also drops its closing callback, so stoppedAnimatedScroll isn't
    // called; the position reached is reported below instead.
    container->stopAction(animatedScrollAction);
    animatedScrollAction = nullptr;
    unschedule(animationKey);
    tellScrolled();
}

// --- Zoom -------------------------------------------------------------------------------------------------------------

void ScrollArea::setZoomScale(float scale)
{
    if (container->getScale() == scale)
        return;
    // The point that should stay in place while zooming: the middle of the view, or of the pinch
    // during one.
    const Vec2 centre = pinchStartLength == 0 ? convertToWorldSpace({ viewSize.width / 2, viewSize.height / 2 }) : touchAnchor;
    const Vec2 point = container->convertToNodeSpace(centre);
    container->setScale(std::max(minZoomScale, std::min(maxZoomScale, scale)));
    const Vec2 newCentre = container->convertToWorldSpace(point);
    tellZoomed();
    // Scaling moved the content point under the centre to newCentre, and this shifts it back. For
    // an unscaled area at the world origin, zoomed from 1 to 2 around 100 with offset 0: newCentre
    // is 200, the offset becomes -100, and content point 100 appears at -100 + 200 = 100 again.
    // allowedOffset may still alter the result.
    setContentOffset(container->getPosition() + (centre - newCentre));
}

void ScrollArea::setZoomScale(float scale, bool animated)
{
    if (animated)
        setZoomScaleInDuration(scale, animationTime);
    else
        setZoomScale(scale);
}

void ScrollArea::setZoomScaleInDuration(float scale, float duration)
{
    if (duration <= 0)
        setZoomScale(scale);
    else if (container->getScale() != scale)
        runAction(TweenTo::create(duration, "zoomScale", container->getScale(), scale));
}

// Called by the tween with the scale in between; the key needs no check, since zoomScale is the
// one value tweened here.
void ScrollArea::updateTweenAction(float value, const std::string&) { setZoomScale(value); }

// --- Where it is ------------------------------------------------------------------------------------------------------

Rect ScrollArea::getViewRect() const
{
    Vec2 origin = convertToWorldSpace({});
    Vec2 scale { 1, 1 };
    for (const Node* node = this; node; node = node->getParent())
        scale = { scale.x * node->getScaleX(), scale.y * node->getScaleY() };
    // A mirrored area has its origin at the right edge. Origin 300, width 200, scale -1: the
    // origin becomes 100 and the width stays positive, as the scissor and the hit test need it.
    if (scale.x < 0) {
        origin.x += viewSize.width * scale.x;
        scale.x = -scale.x;
    }
    if (scale.y < 0) {
        origin.y += viewSize.height * scale.y;
        scale.y = -scale.y;
    }
    return { origin, { viewSize.width * scale.x, viewSize.height * scale.y } };
}

bool ScrollArea::isNodeVisible(Node* node) const
{
    const float scale = container->getScale();
    // The window in the container's own coordinates, where its children's bounding boxes lie.
    // Offset -300, scale 1.5, view width 300: from 200 on, 200 wide.
    return Rect(-getContentOffset() / scale, viewSize * (1 / scale)).intersectsRect(node->getBoundingBox());
}

float ScrollArea::inches(float points) const
{
    const GLView* view = Director::getInstance()->getGLView();
    if (!view)
        return points / 160;
    // The mean of both scales turns points into pixels: 20 points at scale 2 on 320 DPI are 40
    // pixels, or 0.125 inches.
    return points * (view->getScaleX() + view->getScaleY()) / 2 / static_cast<float>(view->getDPI());
}

// --- Children ---------------------------------------------------------------------------------------------------------

void ScrollArea::setContentSize(const Size& size)
{
    // Until there is a container, the layer's own size is used.
    if (container)
        container->setContentSize(size);
    else
        Layer::setContentSize(size);
}

const Size& ScrollArea::getContentSize() const { return container ? container->getContentSize() : Layer::getContentSize(); }

void ScrollArea::addChild(Node* child)
{
    if (child == container)
        Layer::addChild(child);
    else
        container->addChild(child);
}

void ScrollArea::addChild(Node* child, int localZ)
{
    if (child == container)
        Layer::addChild(child, localZ);
    else
        container->addChild(child, localZ);
}

void ScrollArea::addChild(Node* child, int localZ, int tag)
{
    if (child == container)
        Layer::addChild(child, localZ, tag);
    else
        container->addChild(child, localZ, tag);
}

void ScrollArea::addChild(Node* child, int localZ, const std::string& name)
{
    if (child == container)
        Layer::addChild(child, localZ, name);
    else
        container->addChild(child, localZ, name);
}

void ScrollArea::removeChild(Node* child, bool cleanup)
{
    if (child == container)
        Layer::removeChild(child, cleanup);
    else
        container->removeChild(child, cleanup);
}

void ScrollArea::removeAllChildren() { removeAllChildrenWithCleanup(true); }

void ScrollArea::removeAllChildrenWithCleanup(bool cleanup)
{
    container->removeAllChildrenWithCleanup(cleanup);
    Layer::removeAllChildrenWithCleanup(cleanup);
}

void ScrollArea::pause(Ref*)
{
    container->pause();
    // Goes through a copy, so a change to the container's children meanwhile doesn't upset the
    // loop.
    for (const auto& child : RefVector<Node>(container->getChildren()))
        child->pause();
}

void ScrollArea::resume(Ref*)
{
    for (const auto& child : RefVector<Node>(container->getChildren()))
        child->resume();
    container->resume();
}

// --- On stage ---------------------------------------------------------------------------------------------------------

void ScrollArea::setTouchEnabled(bool on)
{
    Layer::setTouchEnabled(on);
    // A touch left on record would make the next onTouchBegan refuse its finger.
    if (!on)
        forgetTouches();
}

void ScrollArea::onExit()
{
    forgetTouches();
    Layer::onExit();
}

void ScrollArea::visit(Renderer* renderer, const Mat4& parentTransform, uint32_t parentFlags)
{
    if (!isVisible())
        return;
    if (!clipToView) {
        Layer::visit(renderer, parentTransform, parentFlags);
        return;
    }
    // Drawing is queued, so the scissor is set and restored by commands placed around those of the
    // children.
    clipBegin.init(getGlobalZOrder());
    clipBegin.func = [this] { onBeforeDraw(); };
    renderer->addCommand(&clipBegin);
    Layer::visit(renderer, parentTransform, parentFlags);
    clipEnd.init(getGlobalZOrder());
    clipEnd.func = [this] { onAfterDraw(); };
    renderer->addCommand(&clipEnd);
}

void ScrollArea::onBeforeDraw()
{
    GLView* view = Director::getInstance()->getGLView();
    const Rect frame = getViewRect();
    // Remembered for onAfterDraw, so that an area nested in another clipped one gives back the
    // outer scissor.
    outerScissorActive = view->isScissorEnabled();
    if (!outerScissorActive) {
        view->setScissorEnabled(true);
        view->setScissor(frame);
        return;
    }
    outerScissorRect = view->getScissor();
    if (!frame.intersectsRect(outerScissorRect))
        return;
    // The overlap of both rectangles: x from 50 to 250 within 100 to 300 leaves 100 to 250, a
    // width of 150.
    const float left = std::max(frame.getMinX(), outerScissorRect.getMinX());
    const float bottom = std::max(frame.getMinY(), outerScissorRect.getMinY());
    const float right = std::min(frame.getMaxX(), outerScissorRect.getMaxX());
    const float top = std::min(frame.getMaxY(), outerScissorRect.getMaxY());
    view->setScissor({ left, bottom, right - left, top - bottom });
}

void ScrollArea::onAfterDraw()
{
    GLView* view = Director::getInstance()->getGLView();
    if (outerScissorActive)
        view->setScissor(outerScissorRect);
    else
        view->setScissorEnabled(false);
}

}
