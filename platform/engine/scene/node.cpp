/*
 * Keeps the scene tree and everything that hangs on a node: its running state, timers, actions,
 * transform, colour, drawing and components. Adding a child links it, gives it the inherited
 * colour and opacity, and enters it if the parent runs; removal goes the other way, from exit
 * through clean-up to unlinking. Setters mostly store a value and mark a cache stale, and visit()
 * then sorts the children, brings the model view up to date and draws in order. Since callbacks
 * may change the tree, the walks that call them use copies of the lists and hold references to
 * what they stand on.
 */
#include "platform/engine/scene/node.h"

#include "platform/base/log.h"
#include "platform/engine/action/action_manager.h"
#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/render/program.h"
#include "platform/engine/scene/director.h"

#include <algorithm>

namespace vestra {

namespace {

Scheduler& scheduler() { return *Director::getInstance()->getScheduler(); }
ActionManager& actionManager() { return *Director::getInstance()->getActionManager(); }
EventDispatcher& eventDispatcher() { return *Director::getInstance()->getEventDispatcher(); }

// While the tree is visited, removed nodes live to the end of the frame: the walk may stand on them.
int visitsUnderWay = 0;

}

Node* Node::create() { return createWith<Node>(&Node::init); }

Node::Node() = default;

Node::~Node()
{
    // These are cleared first, so that the components can see that their owner is being destroyed.
    beingDestroyed = true;
    setUserObject(nullptr);
    programState = nullptr;
    batchNode = nullptr;
    removeAllComponents();

    // The list is emptied before the callbacks run, so a child that tries to remove itself from
    // this dying node finds nothing to remove. The parent pointer is cleared last, because
    // children may be kept alive by others.
    for (const auto& child : std::exchange(children, {})) {
        child->onExit();
        child->cleanup();
        child->setParent(nullptr);
    }
    // The managers know this node by its address, so their entries have to go before the memory
    // does.
    actionManager().removeAllActionsFromTarget(this);
    scheduler().unscheduleAll(this);
    eventDispatcher().removeListenersOf(this);
}

// --- The tree ---------------------------------------------------------------------------------------------------------

void Node::addChild(Node* child)
{
    if (child)
        addChild(child, child->localZ);
    else
        os::log(os::LogError, "node", "no child to add");
}

void Node::addChild(Node* child, int z) { adopt(child, z); }

void Node::addChild(Node* child, int z, int newTag)
{
    // Set before adoption so that onEnter() already sees the tag. A child that has a parent will
    // be refused, and keeps its old tag.
    if (child && !child->parent)
        child->tag = newTag;
    adopt(child, z);
}

void Node::addChild(Node* child, int z, const std::string& newName)
{
    if (child && !child->parent)
        child->name = newName;
    adopt(child, z);
}

void Node::adopt(Node* child, int z)
{
    if (!child || child->parent || child == this) {
        os::log(os::LogError, "node", child ? "the child already has a parent: " + child->getDescription() : "no child to add");
        return;
    }
    const RefPtr<Node> kept = child; // it may leave as soon as it enters
    child->localZ = z;
    // Counts per parent and grows with each adoption; it decides the order among children of equal
    // z.
    child->orderOfArrival = ++nextArrival;
    children.push_back(child);
    childrenUnsorted = true;
    child->setParent(this);
    // A fractional position can only be worked out now that there is a parent with a size.
    if (child->followsParentSize)
        child->setNormalizedPosition(child->normalizedPosition);
    // Position, opacity and colour are settled before onEnter(), so the child never enters with
    // stale values. Without cascading, 255 and white are the neutral factors.
    child->updateDisplayedOpacity(cascadeOpacity ? displayedOpacity : 255);
    child->updateDisplayedColor(cascadeColor ? displayedColor : Color3B::WHITE);
    if (running)
        child->onEnter();
}

// A null or foreign child is not in the list and is ignored, which lets the removals by tag and by
// name pass on a failed lookup unchecked.
void Node::removeChild(Node* child, bool cleanup)
{
    auto found = std::find(children.begin(), children.end(), child);
    if (found != children.end())
        detach(found - children.begin(), cleanup);
}

// The index is valid only on entry. The child leaves the stage and is cleaned up while still
// linked, so its callbacks can reach the parent; unlinking comes last.
void Node::detach(size_t index, bool cleanup)
{
    const RefPtr<Node> stillHere = this; // what leaves may take this node with it
    RefPtr<Node> child = children[index];
    if (visitsUnderWay > 0) {
        child->retain();
        child->autorelease();
    }
    if (child->running)
        child->onExit();
    if (cleanup)
        child->cleanup();

    // What ran meanwhile may have changed the list, or taken the child away already.
    auto place = std::find(children.begin(), children.end(), child);
    // A callback has already removed the child. Erasing by the old index would hit a neighbour or
    // run past the end.
    if (place == children.end())
        return;
    children.erase(place);
    child->setParent(nullptr);
}

void Node::removeAllChildren() { removeAllChildrenWithCleanup(true); }

void Node::removeAllChildrenWithCleanup(bool cleanup)
{
    const RefPtr<Node> stillHere = this; // as above
    // Works from a copy, as each removal shortens the real list. Children that callbacks add
    // meanwhile are not in the copy and stay.
    for (const auto& child : RefVector<Node>(children))
        removeChild(child, cleanup);
}

void Node::removeFromParent() { removeFromParentAndCleanup(true); }

void Node::removeFromParentAndCleanup(bool cleanup)
{
    if (parent)
        parent->removeChild(this, cleanup);
}

void Node::removeChildByTag(int childTag, bool cleanup) { removeChild(getChildByTag(childTag), cleanup); }

void Node::removeChildByName(const std::string& childName, bool cleanup) { removeChild(getChildByName(childName), cleanup); }

Node* Node::getChildByTag(int childTag) const
{
    for (const auto& child : children) {
        if (child->tag == childTag)
            return child;
    }
    return nullptr;
}

Node* Node::getChildByName(const std::string& childName) const
{
    for (const auto& child : children) {
        if (child->name == childName)
            return child;
    }
    return nullptr;
}

static bool walkDescendants(const Node& node, const std::function<bool(Node*)>& callback)
{
    // Depth first, over a copy of each list so that the callback may add or remove nodes. One true
    // result travels up through all the levels and ends the whole walk.
    for (const auto& child : RefVector<Node>(node.getChildren())) {
        if (callback(child) || walkDescendants(*child, callback))
            return true;
    }
    return false;
}

void Node::enumerateChildren(const std::string& pattern, const std::function<bool(Node*)>& callback) const
{
    // Compared as plain text, not evaluated as an expression; other patterns are logged and the
    // callback is not called.
    if (pattern == "//.*")
        walkDescendants(*this, callback);
    else
        os::log(os::LogError, "node", "unknown pattern: " + pattern);
}

void Node::setLocalZOrder(int z)
{
    if (localZ == z)
        return;
    localZ = z;
    // Only marks the parent. The list keeps its old order until the next visit or an explicit
    // sortAllChildren().
    if (parent)
        parent->childrenUnsorted = true;
}

void Node::sortAllChildren()
{
    if (!childrenUnsorted)
        return;
    childrenUnsorted = false;
    // std::sort does not keep equal elements in order, so the arrival number breaks ties. Children
    // with (z, arrival) of (0, 1), (0, 2) and (-1, 3) end up as 3, 1, 2.
    std::sort(children.begin(), children.end(), [](const Node* a, const Node* b) {
        return a->localZ != b->localZ ? a->localZ < b->localZ : a->orderOfArrival < b->orderOfArrival;
    });
}

std::string Node::getDescription() const { return "<Node | Tag = " + std::to_string(tag) + ", Name = " + name + ">"; }

// --- On and off stage -------------------------------------------------------------------------------------------------

void Node::onEnter()
{
    if (running)
        return;
    // Set before the callbacks, so a child added by one of them is entered by adopt() straight
    // away; the check in the loop then skips it.
    running = true;
    for (const auto& component : RefVector<Component>(components))
        component->onEnter();
    for (const auto& child : RefVector<Node>(children)) {
        // An earlier callback may have moved this child to another parent or entered it already.
        if (child->parent == this && !child->running)
            child->onEnter();
    }
    // Timers and actions start only after the components and the whole subtree have entered.
    resume();
}

void Node::onExit()
{
    if (!running)
        return;
    // The reverse of onEnter(): time stops first, and the node counts as running until its
    // components and children have left.
    pause();
    for (const auto& component : RefVector<Component>(components))
        component->onExit();
    for (const auto& child : RefVector<Node>(children)) {
        if (child->running)
            child->onExit();
    }
    running = false;
}

void Node::pause()
{
    paused = true;
    scheduler().pause(this);
    actionManager().pauseTarget(this);
}

void Node::resume()
{
    paused = false;
    scheduler().resume(this);
    actionManager().resumeTarget(this);
}

void Node::cleanup()
{
    // Dropping actions and timers can release the last outside reference to this node, while the
    // loop below still needs it.
    const RefPtr<Node> stillHere = this;
    stopAllActions();
    unscheduleAllCallbacks();
    for (const auto& child : RefVector<Node>(children))
        child->cleanup();
}

// --- Timers -----------------------------------------------------------------------------------------------------------

void Node::schedule(Tick tick, float interval, int repeat, float delay, const std::string& key)
{
    // The paused state goes along because a node starts out paused: a timer set before onEnter()
    // waits until resume().
    scheduler().schedule(std::move(tick), this, interval, repeat, delay, paused, key);
}

void Node::schedule(Tick tick, float interval, const std::string& key)
{
    schedule(std::move(tick), interval, Scheduler::forever, 0, key);
}

// Zero repeats means a single run, after the delay.
void Node::scheduleOnce(Tick tick, float delay, const std::string& key) { schedule(std::move(tick), 0, 0, delay, key); }

bool Node::isScheduled(const std::string& key) const { return scheduler().isScheduled(key, this); }

void Node::unschedule(const std::string& key) { scheduler().unschedule(key, this); }

void Node::unscheduleAllCallbacks() { scheduler().unscheduleAll(this); }

void Node::scheduleUpdate(int priority) { scheduler().schedulePerFrame(this, priority, paused); }

void Node::unscheduleUpdate() { scheduler().unscheduleUpdate(this); }

void Node::update(float dt)
{
    for (const auto& component : RefVector<Component>(components)) {
        // A component removed by an earlier one in this round is still in the copy, but has lost
        // its owner and is skipped.
        if (component->isEnabled() && component->getOwner())
            component->update(dt);
    }
}

// --- Actions ----------------------------------------------------------------------------------------------------------

Action* Node::runAction(Action* action)
{
    // An action started before the node enters is added paused and begins with resume(). Null is
    // passed back without being added.
    if (action)
        actionManager().addAction(action, this, paused);
    return action;
}

void Node::stopAction(Action* action) { actionManager().removeAction(action); }

void Node::stopAllActions() { actionManager().removeAllActionsFromTarget(this); }

void Node::stopActionByTag(int actionTag) { actionManager().removeActionByTag(actionTag, this); }

Action* Node::getActionByTag(int actionTag) const { return actionManager().getActionByTag(actionTag, const_cast<Node*>(this)); }

RefVector<Action> Node::getActions() const { return actionManager().getActions(const_cast<Node*>(this)); }

RefVector<Action> Node::getActions(int actionTag) const { return actionManager().getActions(const_cast<Node*>(this), actionTag); }

// --- Transform --------------------------------------------------------------------------------------------------------

void Node::setPosition(const Vec2& point)
{
    if (position == point)
        return;
    position = point;
    markTransformDirty();
}

void Node::setPosition(float x, float y) { setPosition(Vec2 { x, y }); }

void Node::setPositionZ(float z)
{
    positionZ = z;
    markTransformDirty();
}

// Without a parent the share is only stored, and adopt() applies it later. In a parent of 200 by
// 100, a share of (0.5, 0.25) gives the position (100, 25).
void Node::setNormalizedPosition(const Vec2& share)
{
    normalizedPosition = share;
    followsParentSize = true;
    if (parent) {
        const Size& size = parent->getContentSize();
        setPosition(size.width * share.x, size.height * share.y);
    }
}

void Node::followParentSize()
{
    if (followsParentSize)
        setNormalizedPosition(normalizedPosition);
}

void Node::setContentSize(const Size& size)
{
    // An equal size stops here, so it neither raises SizeChanged nor places the children again.
    if (contentSize == size)
        return;
    contentSize = size;
    sizeChanged = true;
    // The anchor offset is a fraction of the size, so the matrix depends on it too.
    markTransformDirty();
    for (const auto& child : children)
        child->followParentSize();
}

void Node::setAnchorPoint(const Vec2& share)
{
    anchorPoint = share;
    markTransformDirty();
}

Vec2 Node::getAnchorPointInPoints() const
{
    const Size& size = ownSize();
    return { size.width * anchorPoint.x, size.height * anchorPoint.y };
}

void Node::setIgnoreAnchorPointForPosition(bool ignore)
{
    ignoreAnchor = ignore;
    markTransformDirty();
}

void Node::setScale(float factor)
{
    scale = { factor, factor, factor };
    markTransformDirty();
}

void Node::setScale(float x, float y)
{
    setScaleX(x);
    setScaleY(y);
}

void Node::setScaleX(float factor)
{
    scale.x = factor;
    markTransformDirty();
}

void Node::setScaleY(float factor)
{
    scale.y = factor;
    markTransformDirty();
}

void Node::setScaleZ(float factor)
{
    scale.z = factor;
    markTransformDirty();
}

void Node::setRotation(float degrees)
{
    rotationX = rotationY = degrees;
    markTransformDirty();
}

void Node::setRotationSkewX(float degrees)
{
    rotationX = degrees;
    markTransformDirty();
}

void Node::setRotationSkewY(float degrees)
{
    rotationY = degrees;
    markTransformDirty();
}

void Node::setRotation3D(const Vec3& degrees)
{
    tilt = { degrees.x, degrees.y };
    setRotation(degrees.z);
}

// The z angle is negated because rotation is stored clockwise, while the axis rotation counts the
// other way.
Quaternion Node::getRotationQuaternion() const
{
    return Quaternion::fromAxisAngle({ 1, 0, 0 }, degreesToRadians(tilt.x))
        * Quaternion::fromAxisAngle({ 0, 1, 0 }, degreesToRadians(tilt.y))
        * Quaternion::fromAxisAngle({ 0, 0, 1 }, -degreesToRadians(rotationX));
}

// A plain sum of the z rotations up to the root; tilt, skew and mirrored scales do not enter.
float Node::getWordRoation() const
{
    float degrees = 0;
    for (const Node* node = this; node; node = node->parent)
        degrees += node->getRotation();
    return degreesToRadians(degrees);
}

void Node::setSkewX(float degrees)
{
    skew.x = degrees;
    markTransformDirty();
}

void Node::setSkewY(float degrees)
{
    skew.y = degrees;
    markTransformDirty();
}

void Node::markTransformDirty() { transformDirty = true; }

// Rebuilds the cached matrix only when it is marked stale, so whatever changes a value used below
// has to call markTransformDirty().
const Mat4& Node::nodeToParent() const
{
    if (!transformDirty)
        return toParent;
    transformDirty = false;

    // Rotation and scale; both rotations are equal unless somebody turned the axes apart.
    Vec2 xAxis { 1, 0 }, yAxis { 0, 1 };
    if (rotationX != 0 || rotationY != 0) {
        // The names cross over: rotationX turns the y axis and rotationY the x axis. At 90 degrees
        // for both, the x axis becomes (0, -1) and the y axis (1, 0), a clockwise quarter turn.
        const float forY = degreesToRadians(rotationX), forX = degreesToRadians(rotationY);
        xAxis = { std::cos(forX), -std::sin(forX) };
        yAxis = { std::sin(forY), std::cos(forY) };
    }
    xAxis *= scale.x;
    yAxis *= scale.y;
    if (skew != Vec2()) {
        // The x axis is saved because the next line changes it, and each skew must work on the
        // axes as they were. With a skew x of 45 degrees alone, the y axis (0, 1) becomes (1, 1),
        // leaning right.
        const Vec2 plainX = xAxis;
        xAxis += yAxis * std::tan(degreesToRadians(skew.y));
        yAxis += plainX * std::tan(degreesToRadians(skew.x));
    }

    const Vec2 anchor = getAnchorPointInPoints();
    // Finds where the lower-left corner lands. With size 100 by 50, anchor (0.5, 0.5), position
    // (200, 100) and no rotation it is (150, 75); ignoring the anchor adds (50, 25) back and gives
    // (200, 100).
    Vec2 origin = position - xAxis * anchor.x - yAxis * anchor.y;
    if (ignoreAnchor)
        origin += anchor;

    // Stored column by column: x axis, y axis, z axis, then the translation.
    toParent = Mat4 { { xAxis.x, xAxis.y, 0, 0, yAxis.x, yAxis.y, 0, 0, 0, 0, scale.z, 0, origin.x, origin.y, positionZ, 1 } };
    if (tilt != Vec2()) {
        // The tilt turns about the anchor point as it lies in the parent: at the position itself,
        // or offset by the anchor when that is ignored. The matrices below move this point to the
        // origin, turn, and move it back.
        const Vec2 centre = ignoreAnchor ? position + anchor : position;
        const Quaternion turn = Quaternion::fromAxisAngle({ 1, 0, 0 }, degreesToRadians(tilt.x))
            * Quaternion::fromAxisAngle({ 0, 1, 0 }, degreesToRadians(tilt.y));
        toParent = Mat4::translation({ centre.x, centre.y, positionZ }) * Mat4::rotation(turn)
            * Mat4::translation({ -centre.x, -centre.y, -positionZ }) * toParent;
    }
    return toParent;
}

Mat4 Node::nodeToWorld() const
{
    Mat4 result = nodeToParent();
    // Each ancestor is multiplied on the left, so a point passes through this node's matrix first
    // and the root's last.
    for (const Node* node = parent; node; node = node->parent)
        result = node->nodeToParent() * result;
    return result;
}

// Walks up the tree and inverts at every call; for many points, keep the result.
Mat4 Node::worldToNode() const { return nodeToWorld().inversed(); }

Vec2 Node::convertToWorldSpace(const Vec2& point) const { return nodeToWorld().transformPoint(point); }

Vec2 Node::convertToNodeSpace(const Vec2& point) const { return worldToNode().transformPoint(point); }

// The anchor is added before the transform here and subtracted after it in the reverse direction.
// For a size of 100 by 50 and a centred anchor, (0, 0) stands for the node point (50, 25).
Vec2 Node::convertToWorldSpaceAR(const Vec2& point) const { return convertToWorldSpace(point + getAnchorPointInPoints()); }

Vec2 Node::convertToNodeSpaceAR(const Vec2& point) const { return convertToNodeSpace(point) - getAnchorPointInPoints(); }

Vec2 Node::touchToNodeSpace(const Touch* touch) const { return convertToNodeSpace(touch->getLocation()); }

Rect Node::getBoundingBox() const { return transformRect({ {}, ownSize() }, nodeToParent()); }

// --- Colour and opacity -----------------------------------------------------------------------------------------------

void Node::setVisible(bool on) { visible = on; }

// Looks at the ancestors only; the node's own flag is not considered.
bool Node::hasVisibleParents() const
{
    for (const Node* node = parent; node; node = node->parent) {
        if (!node->visible)
            return false;
    }
    return true;
}

void Node::setOpacity(uint8_t value)
{
    opacity = value;
    updateDisplayedOpacity(parent && parent->cascadeOpacity ? parent->displayedOpacity : 255);
}

void Node::updateDisplayedOpacity(uint8_t parentOpacity)
{
    // The product is computed as an int, so it cannot overflow, and the division rounds down: 128
    // under 128 gives 64. It is stored before updateColor(), whose overrides may read it.
    displayedOpacity = static_cast<uint8_t>(opacity * parentOpacity / 255);
    updateColor();
    if (cascadeOpacity)
        handDownOpacity();
}

void Node::setCascadeOpacityEnabled(bool on)
{
    if (cascadeOpacity == on)
        return;
    cascadeOpacity = on;
    // Needed in both directions: switching off sends 255 to the children, which frees them from
    // this node's opacity.
    handDownOpacity();
}

void Node::handDownOpacity()
{
    for (const auto& child : children)
        child->updateDisplayedOpacity(cascadeOpacity ? displayedOpacity : 255);
}

void Node::setColor(const Color3B& value)
{
    color = value;
    updateDisplayedColor(parent && parent->cascadeColor ? parent->displayedColor : Color3B::WHITE);
}

void Node::updateDisplayedColor(const Color3B& parentColor)
{
    // Channel by channel, rounded down: 200 under a parent's 100 gives 78.
    displayedColor = { static_cast<uint8_t>(color.r * parentColor.r / 255), static_cast<uint8_t>(color.g * parentColor.g / 255),
        static_cast<uint8_t>(color.b * parentColor.b / 255) };
    updateColor();
    if (cascadeColor)
        handDownColor();
}

void Node::setCascadeColorEnabled(bool on)
{
    if (cascadeColor == on)
        return;
    cascadeColor = on;
    handDownColor();
}

void Node::handDownColor()
{
    for (const auto& child : children)
        child->updateDisplayedColor(cascadeColor ? displayedColor : Color3B::WHITE);
}

// --- Drawing ----------------------------------------------------------------------------------------------------------

void Node::visit(Renderer* renderer, const Mat4& parentTransform, uint32_t parentFlags)
{
    // Hides the whole subtree, and returns before the matrix is pushed so that the stack stays
    // balanced.
    if (!visible)
        return;
    const uint32_t flags = takeParentFlags(parentTransform, parentFlags);
    Director* director = Director::getInstance();
    director->pushMatrix();
    // Code that reads the director's matrix during draw(), or calls visit() without arguments,
    // gets this node's transform.
    director->loadMatrix(modelView);
    sortAllChildren();

    // Shared by all nodes and nested with the recursion, so it is zero again only when the
    // outermost visit ends; detach() relies on that.
    ++visitsUnderWay;
    size_t next = 0;
    // Children with a negative z lie behind the node, the others in front: with -1, 0 and 2, the
    // order is -1, the node, 0, 2. The list must be sorted, since one index serves both loops.
    for (; next < children.size() && children[next]->localZ < 0; ++next)
        children[next]->visit(renderer, modelView, flags);
    // Skips the node's own drawing only; its children are visited all the same.
    if (isVisitable())
        draw(renderer, modelView, flags);
    for (; next < children.size(); ++next)
        children[next]->visit(renderer, modelView, flags);
    --visitsUnderWay;

    director->popMatrix();
}

void Node::visit()
{
    Director* director = Director::getInstance();
    // A walk started here has no parent flags, so the transform is reported as changed.
    visit(director->getRenderer(), director->getMatrix(), TransformChanged);
}

void Node::draw(Renderer*, const Mat4&, uint32_t) { }

uint32_t Node::takeParentFlags(const Mat4& parentTransform, uint32_t parentFlags)
{
    // Always worked out anew: one node may be visited below several transforms in one frame.
    uint32_t flags = parentFlags;
    const Mat4 current = parentTransform * nodeToParent();
    // The parent's flags are kept and only added to, so a change above reaches every visited
    // descendant even if its own matrix is equal.
    if (current != modelView) {
        modelView = current;
        flags |= TransformChanged;
    }
    // Reading clears the flag, so one change of size is reported by a single visit.
    if (std::exchange(sizeChanged, false))
        flags |= SizeChanged;
    return flags;
}

void Node::setProgram(Program* program) { setProgramState(ProgramState::shared(program)); }

void Node::setProgramState(ProgramState* state) { programState = state; }

// --- Belongings -------------------------------------------------------------------------------------------------------

bool Node::addComponent(Component* component)
{
    // Refuses null, a component that has an owner, and a name already in use here. Empty names
    // skip the last test.
    if (!component || component->getOwner() || (!component->getName().empty() && getComponent(component->getName())))
        return false;
    RefPtr<Component> added = component;
    components.push_back(added);
    // The owner is set before onAdd(), so the component can use its node there; onEnter() follows
    // only if the node is already on stage.
    added->setOwner(this);
    added->onAdd();
    if (running)
        added->onEnter();
    return true;
}

Component* Node::getComponent(const std::string& componentName) const
{
    for (const auto& component : components) {
        if (component->getName() == componentName)
            return component;
    }
    return nullptr;
}

bool Node::removeComponent(const std::string& componentName) { return removeComponent(getComponent(componentName)); }

bool Node::removeComponent(Component* component)
{
    auto found = std::find(components.begin(), components.end(), component);
    if (found == components.end())
        return false;
    // Erasing may drop the last reference, and the callbacks below still need the component. They
    // run when it can no longer be found by name but still knows its owner.
    RefPtr<Component> removed = *found;
    components.erase(found);
    if (running)
        removed->onExit();
    removed->onRemove();
    removed->setOwner(nullptr);
    return true;
}

void Node::removeAllComponents()
{
    // Repeats until the list is empty, so components added by onRemove() are removed as well.
    while (!components.empty())
        removeComponent(components.back());
}

void Node::setBatchNode(Ref* batch)
{
    // Once set, even null does not replace it; it is released in the destructor.
    if (!batchNode)
        batchNode = batch;
}

}
