// A place in the scene: transform, colour, children, timers, actions and components. Draws nothing itself.
#pragma once

#include "platform/engine/action/action.h"
#include "platform/engine/action/scheduler.h"
#include "platform/engine/object/matrix.h"
#include "platform/engine/scene/batch_protocol.h"
#include "platform/engine/scene/component.h"

#include <functional>
#include <string>

namespace vestra {

class Program;
class ProgramState;
class Renderer;
class Touch;

class Node : public Ref, public KivBatchProtocol {
public:
    static constexpr int noTag = -1;
    enum Flags : uint32_t { TransformChanged = 1, SizeChanged = 2 }; // handed down by visit()

    static Node* create();
    Node();
    ~Node() override;
    virtual bool init() { return true; }

    // --- The tree -------------------------------------------------------------------------------------------------
    virtual void addChild(Node* child); // keeps the child's own z-order, tag and name
    virtual void addChild(Node* child, int localZ);
    virtual void addChild(Node* child, int localZ, int tag);
    virtual void addChild(Node* child, int localZ, const std::string& name);
    virtual void removeChild(Node* child, bool cleanup = true);
    virtual void removeAllChildren();
    virtual void removeAllChildrenWithCleanup(bool cleanup);
    void removeFromParent(); // with clean-up
    void removeFromParentAndCleanup(bool cleanup);
    void removeChildByTag(int tag, bool cleanup = true);
    void removeChildByName(const std::string& name, bool cleanup = true);

    Node* getParent() const { return parent; }
    virtual void setParent(Node* newParent) { parent = newParent; }
    const RefVector<Node>& getChildren() const { return children; } // Copy the list before running code that may change it.
    size_t getChildrenCount() const { return children.size(); }
    Node* getChildByTag(int tag) const;
    Node* getChildByName(const std::string& name) const;
    template <typename T> T* getChildByName(const std::string& name) const { return dynamic_cast<T*>(getChildByName(name)); }
    // Every descendant ("//.*"), a node before its children, until the callback returns true.
    void enumerateChildren(const std::string& pattern, const std::function<bool(Node*)>& callback) const;

    void setLocalZOrder(int z); // keeps the place in the order of adding
    int getLocalZOrder() const { return localZ; }
    virtual void setGlobalZOrder(float z) { globalZ = z; }
    float getGlobalZOrder() const { return globalZ; }
    void sortAllChildren();

    void setTag(int newTag) { tag = newTag; }
    int getTag() const { return tag; }
    void setName(const std::string& newName) { name = newName; }
    const std::string& getName() const { return name; }
    virtual std::string getDescription() const;

    // --- On and off stage -----------------------------------------------------------------------------------------
    virtual void onEnter();
    virtual void onExit();
    bool isRunning() const { return running; }
    bool isPaused() const { return paused; }
    virtual void pause(); // this node alone: its actions, timers and bound listeners
    virtual void resume();
    virtual void cleanup(); // ends actions and timers of the whole subtree
    bool isBeingDestroyed() const { return beingDestroyed; }

    // --- Timers (see Scheduler) -----------------------------------------------------------------------------------
    void schedule(Tick tick, float interval, int repeat, float delay, const std::string& key);
    void schedule(Tick tick, float interval, const std::string& key);
    void scheduleOnce(Tick tick, float delay, const std::string& key);
    bool isScheduled(const std::string& key) const;
    void unschedule(const std::string& key);
    void unscheduleAllCallbacks(); // the per-frame update included
    void scheduleUpdate(int priority = 0);
    void unscheduleUpdate();
    virtual void update(float dt); // of the enabled components

    // --- Actions --------------------------------------------------------------------------------------------------
    virtual Action* runAction(Action* action);
    void stopAction(Action* action);
    void stopAllActions();
    void stopActionByTag(int tag);
    Action* getActionByTag(int tag) const;
    RefVector<Action> getActions() const;
    RefVector<Action> getActions(int tag) const;

    // --- Transform ------------------------------------------------------------------------------------------------
    virtual void setPosition(const Vec2& point);
    virtual void setPosition(float x, float y);
    const Vec2& getPosition() const { return position; }
    void setPositionX(float x) { setPosition(x, getPositionY()); }
    void setPositionY(float y) { setPosition(getPositionX(), y); }
    float getPositionX() const { return getPosition().x; }
    float getPositionY() const { return getPosition().y; }
    virtual void setPositionZ(float z);
    float getPositionZ() const { return positionZ; }
    // The position is a fraction of the parent's size, and follows when that changes.
    void setNormalizedPosition(const Vec2& share);
    void followParentSize(); // The parent calls this when its size changes.

    virtual void setContentSize(const Size& size);
    virtual const Size& getContentSize() const { return contentSize; }
    virtual void setAnchorPoint(const Vec2& share);
    const Vec2& getAnchorPoint() const { return anchorPoint; }
    Vec2 getAnchorPointInPoints() const;
    virtual void setIgnoreAnchorPointForPosition(bool ignore); // the position is then the lower-left corner's
    bool isIgnoreAnchorPointForPosition() const { return ignoreAnchor; }

    virtual void setScale(float factor);
    virtual void setScale(float x, float y);
    virtual void setScaleX(float factor);
    virtual void setScaleY(float factor);
    virtual void setScaleZ(float factor);
    float getScale() const { return scale.x; }
    float getScaleX() const { return scale.x; }
    float getScaleY() const { return scale.y; }
    float getScaleZ() const { return scale.z; }

    virtual void setRotation(float degrees); // clockwise, kept as set
    float getRotation() const { return rotationX; }
    virtual void setRotationSkewX(float degrees);
    virtual void setRotationSkewY(float degrees);
    float getRotationSkewX() const { return rotationX; }
    float getRotationSkewY() const { return rotationY; }
    virtual void setRotation3D(const Vec3& degrees);
    Vec3 getRotation3D() const { return { tilt.x, tilt.y, rotationX }; }
    Quaternion getRotationQuaternion() const;
    float getWordRoation() const; // of the node and all its ancestors, in radians
    virtual void setSkewX(float degrees);
    virtual void setSkewY(float degrees);
    float getSkewX() const { return skew.x; }
    float getSkewY() const { return skew.y; }

    // Exact at any time, also before the first frame and without a scene.
    virtual const Mat4& nodeToParent() const;
    Mat4 nodeToWorld() const;
    Mat4 worldToNode() const;
    AffineTransform nodeToWorldAffine() const { return AffineTransform(nodeToWorld()); }
    Vec2 convertToWorldSpace(const Vec2& point) const; // from the lower-left corner
    Vec2 convertToNodeSpace(const Vec2& point) const;
    Vec2 convertToWorldSpaceAR(const Vec2& point) const; // from the anchor
    Vec2 convertToNodeSpaceAR(const Vec2& point) const;
    Vec2 touchToNodeSpace(const Touch* touch) const;
    virtual Rect getBoundingBox() const; // in the parent's space

    // --- Colour and opacity ---------------------------------------------------------------------------------------
    virtual void setVisible(bool on);
    bool isVisible() const { return visible; }
    bool hasVisibleParents() const; // all the way up
    virtual void setOpacity(uint8_t value);
    uint8_t getOpacity() const { return opacity; }
    uint8_t getDisplayedOpacity() const { return displayedOpacity; }
    virtual void setCascadeOpacityEnabled(bool on);
    bool isCascadeOpacityEnabled() const { return cascadeOpacity; }
    virtual void updateDisplayedOpacity(uint8_t parentOpacity);
    virtual void setColor(const Color3B& value);
    const Color3B& getColor() const { return color; }
    const Color3B& getDisplayedColor() const { return displayedColor; }
    virtual void setCascadeColorEnabled(bool on);
    bool isCascadeColorEnabled() const { return cascadeColor; }
    virtual void updateDisplayedColor(const Color3B& parentColor);
    virtual void setOpacityModifyRGB(bool) { } // premultiplied pictures: the opacity acts on the colour too
    virtual bool isOpacityModifyRGB() const { return false; }

    // --- Drawing --------------------------------------------------------------------------------------------------
    virtual void visit(Renderer* renderer, const Mat4& parentTransform, uint32_t parentFlags);
    void visit(); // with the matrix on the director's stack
    virtual void draw(Renderer* renderer, const Mat4& transform, uint32_t flags);
    virtual bool isVisitable() const { return true; }
    const Mat4& getModelView() const { return modelView; } // of the last visit
    void setProgram(Program* program);
    void setProgramState(ProgramState* state);
    ProgramState* getProgramState() const { return programState; }

    // --- Belongings -----------------------------------------------------------------------------------------------
    // False when the name is taken. Any number of components without a name can be added.
    bool addComponent(Component* component);
    Component* getComponent(const std::string& name) const;
    template <typename T> T* getComponent(const std::string& name) const { return dynamic_cast<T*>(getComponent(name)); }
    bool removeComponent(const std::string& name);
    bool removeComponent(Component* component);
    void removeAllComponents();

    virtual void setUserData(void* data) { userData = data; }
    void* getUserData() const { return userData; }
    virtual void setUserObject(Ref* object) { userObject = object; }
    Ref* getUserObject() const { return userObject; }
    void setBatchNode(Ref* batch); // only the first one counts
    Ref* getBatchNode() const { return batchNode; }

    virtual void triggerQuendoTimelineEvent(int) { }
    virtual int getQuendoTimelineEvent() { return 0; }

protected:
    uint32_t takeParentFlags(const Mat4& parentTransform, uint32_t parentFlags); // updates the model view
    void markTransformDirty();
    // Nodes whose getContentSize() reports another node's size override this.
    virtual const Size& ownSize() const { return getContentSize(); }
    virtual void updateColor() { } // the displayed colour or opacity has changed

    Mat4 modelView;

private:
    void adopt(Node* child, int z);
    void detach(size_t index, bool cleanup);
    void handDownOpacity();
    void handDownColor();

    Node* parent = nullptr;
    RefVector<Node> children;
    RefVector<Component> components;
    std::string name;
    int tag = noTag;
    int localZ = 0;
    unsigned orderOfArrival = 0;
    unsigned nextArrival = 0;
    float globalZ = 0;
    bool childrenUnsorted = false;

    bool running = false;
    bool paused = true;
    bool beingDestroyed = false;
    bool visible = true;

    Vec2 position, anchorPoint, skew, normalizedPosition;
    bool followsParentSize = false;
    Size contentSize;
    Vec3 scale { 1, 1, 1 };
    Vec2 tilt; // rotation about x and y
    float positionZ = 0, rotationX = 0, rotationY = 0;
    bool ignoreAnchor = false;

    mutable Mat4 toParent;
    mutable bool transformDirty = true;
    bool sizeChanged = true;

    uint8_t opacity = 255, displayedOpacity = 255;
    Color3B color { 255, 255, 255 }, displayedColor { 255, 255, 255 };
    bool cascadeOpacity = false, cascadeColor = false;

    void* userData = nullptr;
    RefPtr<Ref> userObject;
    RefPtr<ProgramState> programState;
    RefPtr<Ref> batchNode;
};

// Side interfaces that some nodes have.
class BlendProtocol {
public:
    virtual ~BlendProtocol() = default;
    virtual void setBlendFunc(const struct BlendFunc& blend) = 0;
    virtual const struct BlendFunc& getBlendFunc() const = 0;
};

class TextureProtocol : public BlendProtocol {
public:
    virtual void setTexture(class Texture2D* texture) = 0;
    virtual class Texture2D* getTexture() const = 0;
};

class PlayableProtocol {
public:
    virtual ~PlayableProtocol() = default;
    virtual void start() = 0;
    virtual void stop() = 0;
};

class IEditorNodeLoadListener {
public:
    virtual ~IEditorNodeLoadListener() = default;
    virtual void onEditorNodeLoaded(Node* node) = 0;
};

// Draws later: while it is on, draw() only remembers the renderer, and delayDraw() adds the command once.
class DelayDrawProtocol {
public:
    virtual ~DelayDrawProtocol() = default;
    void enableDelayDraw(bool on) { delayed = on; }
    bool delayDrawEnabled() const { return delayed; }
    virtual void delayDraw() = 0;

protected:
    Renderer* waitingRenderer = nullptr;

private:
    bool delayed = false;
};

}
