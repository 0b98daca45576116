/*
 * Gives a scene node its named nodes, properties, clicks and timelines. While a file is read, the
 * onAssign and onResolve methods fill the outlets and properties and bind control events. Those
 * events later reach OnClickButton(), which calls the callbacks that are set, or
 * OnClickQSBButton(), which plays the press and ends in onCoreClick. The end of a timeline comes
 * back through completedAnimationSequenceNamed(), for which entered() must have made this object
 * the delegate.
 */
#include "src/zaroz/scene/core_loader.h"

#include "src/kivutils/scene_loading.h"
#include "src/zaroz/node/touch_component.h"
#include "src/zaroz/scene/core_node.h"
#include "src/zaroz/tools/call_back_node.h"

namespace zaroz {

using quendo::KIVAnimationManager;
using vestra::Control;
using vestra::RefPtr;
using vestra::Weak;

// --- Loading ----------------------------------------------------------------------------------------------------------

quendo::NodeLoaderLibrary* coreLibrary()
{
    quendo::NodeLoaderLibrary* library = quendo::NodeLoaderLibrary::newDefaultNodeLoaderLibrary();
    library->registerNodeLoader("CoreLayer", vestra::makeRef<CoreLayerLoader>());
    library->registerNodeLoader("CoreNode", vestra::makeRef<CoreNodeLoader>());
    return library;
}

Node* CoreLoader::loadByQuendoFile3(const std::string& path, quendo::NodeLoaderLibrary* library, Ref* owner)
{
    const kivutils::LoadedScene scene
        = kivutils::loadScene(path, { .library = library ? library : coreLibrary(), .owner = owner });
    if (!scene.root)
        return nullptr;
    // Only a root that is a CoreLoader keeps the script manager; another kind of root is returned
    // without it.
    if (auto* core = dynamic_cast<CoreLoader*>(scene.root.get()))
        core->setZappetKivManager(scene.scripts);
    return scene.root;
}

bool CoreLoader::onAssignKIVMemberVariable(Ref* target, const char* name, Node* node)
{
    if (target != self || node == self || !*name)
        return false;
    outlets.add(name, node);
    if (auto* nested = dynamic_cast<CoreLoader*>(node)) {
        // A nested loader's click climbs one level here, and OnClickCoreButton() hands it to this
        // node's own onCoreClick, so it can pass through several levels with its first source and
        // tag. Setting onCoreClick on the nested loader afterwards replaces this link and ends the
        // climb there. The weak pointer covers a nested node that outlives this one.
        nested->onCoreClick = [this, alive = Weak<Node>(self)](CoreLoader* source, int tag) {
            if (alive)
                OnClickCoreButton(source, tag);
        };
    }
    return true;
}

bool CoreLoader::onAssignKIVCustomProperty(Ref* target, const char* name, const vestra::Value& value)
{
    if (target == self)
        allCustomProperty[name] = value;
    // The result is false even when the value was stored, so it doesn't tell whether the property
    // was taken.
    return false;
}

quendo::ControlHandler CoreLoader::onResolveKIVQSControlSelector(Ref* target, const char* name)
{
    const std::string wanted = name;
    const auto handler = wanted == "OnClickQSBButton" ? &CoreLoader::OnClickQSBButton
        : wanted == "OnClickButton"                   ? &CoreLoader::OnClickButton
                                                      : nullptr;
    if (target != self || !handler)
        return {};
    // The call through the member pointer still reaches an override, as both methods are virtual.
    return [this, alive = Weak<Node>(self), handler](Ref* sender, int event) {
        if (alive)
            (this->*handler)(sender, event);
    };
}

// --- What the file has ------------------------------------------------------------------------------------------------

CoreNode* CoreLoader::getCoreNode(const std::string& name, bool) const { return get<CoreNode>(name); }

CoreLayer* CoreLoader::getCoreLayer(const std::string& name, bool) const { return get<CoreLayer>(name); }

void CoreLoader::eachNodes(const std::string& name, const std::function<void(Node*)>& function) const
{
    for (const auto& node : getNodes(name))
        function(node);
}

vestra::Value CoreLoader::getCustomProperty(const std::string& name) const
{
    const auto found = allCustomProperty.find(name);
    return found == allCustomProperty.end() ? vestra::Value::Null : found->second;
}

// --- Clicks -----------------------------------------------------------------------------------------------------------

void CoreLoader::OnClickButton(Ref* sender, int event)
{
    // A callback may remove this node, and the reference keeps it alive until the last one has
    // returned. Each function is also copied before its call, so that it may replace or clear
    // itself.
    const RefPtr<Node> stillHere(self);
    if (const auto call = onClickWithEvent)
        call(this, sender, event);
    if (const auto call = onClickSender)
        call(sender, event);
    const auto* button = dynamic_cast<Node*>(sender);
    if (const auto call = onClickTag)
        call(button ? button->getTag() : Node::noTag);
    if (const auto call = onClickLoader)
        call(this);
    if (const auto call = onClickLoaderSender)
        call(this, sender);
}

void CoreLoader::OnClickQSBButton(Ref*, int event)
{
    // TouchDown followed by TouchUpInside makes a click. The same one of these twice in a row
    // counts as a cancel, and so does an event without a case of its own. After a cancel isPressed
    // is false, so the sequence down, cancel, up inside gives no click; it takes a new TouchDown.
    switch (event) {
    case Control::DragInside:
    case Control::DragEnter:
    case Control::DragExit: return;
    case Control::TouchDown:
        if (lastTouchEvent == Control::TouchDown)
            return releaseButton(Control::TouchCancel);
        fplayAnimation("down");
        lastTouchEvent = Control::TouchDown;
        isPressed = true;
        return;
    case Control::TouchUpInside:
        if (lastTouchEvent == Control::TouchUpInside)
            return releaseButton(Control::TouchCancel);
        if (!isPressed)
            return;
        releaseButton(Control::TouchUpInside);
        // The first click turns clickEnabled off. Until resetButton(), further presses still play
        // "down" and "up" but call nothing.
        if (!std::exchange(clickEnabled, false))
            return;
        // The click follows about 0.02 seconds after the release, not within the event. The node
        // may be gone by then.
        addCallBack(
            [this, alive = Weak<Node>(self)] {
                if (alive)
                    clickBtnSechel();
            },
            0.02f);
        return;
    default:
        if (lastTouchEvent != Control::TouchCancel)
            releaseButton(Control::TouchCancel);
    }
}

void CoreLoader::releaseButton(int event)
{
    fplayAnimation("up");
    isPressed = false;
    lastTouchEvent = event;
}

void CoreLoader::OnClickCoreButton(CoreLoader* source, int tag)
{
    const RefPtr<Node> stillHere(self);
    if (const auto call = onCoreClick)
        call(source, tag);
}

// --- Timelines --------------------------------------------------------------------------------------------------------

float CoreLoader::getAnimationTime(const std::string& name) const
{
    const KIVAnimationManager* timelines = getAnimationManager();
    return timelines ? timelines->getSequenceDuration(name) : 0;
}

float CoreLoader::fplayAnimation(const std::string& name)
{
    setNodeUserEnable(userEnabled);
    if (const RefPtr<KIVAnimationManager> timelines = getAnimationManager())
        timelines->runAnimationsForSequenceNamed(name);
    return getAnimationTime(name);
}

void CoreLoader::playAnimation(const std::string& name, std::function<void()> onDone, bool blockInput)
{
    setNodeUserEnable(userEnabled);
    const RefPtr<KIVAnimationManager> timelines = getAnimationManager();
    // Without timelines there is no end to wait for: onDone is dropped and is not called.
    if (!timelines)
        return;
    // Stored before the start, so that even an end reported at once finds it. Playing the same
    // name again before its end replaces the earlier onDone. Touches come back before onDone runs,
    // which may therefore block them again.
    animCompleteCallbacks[name] = [this, onDone = std::move(onDone), blockInput] {
        if (blockInput)
            setNodeUserEnable(true);
        if (onDone)
            onDone();
    };
    if (blockInput)
        setNodeUserEnable(false);
    // This resets only the remembered setting; the node itself stays blocked. The next
    // fplayAnimation(), playAnimation() or entered() applies it and lets touches through, so a
    // block doesn't last forever if its timeline never reports an end.
    userEnabled = true;
    timelines->runAnimationsForSequenceNamed(name);
}

// Its function may play the timeline again.
void CoreLoader::completedAnimationSequenceNamed(const char* name, int, int)
{
    const RefPtr<Node> stillHere(self);
    // The entry leaves the map before it is called, so the function can store a new one under the
    // same name without destroying itself while it runs.
    if (const auto completed = animCompleteCallbacks.extract(name); !completed.empty())
        completed.mapped()();
}

// --- The node itself --------------------------------------------------------------------------------------------------

void CoreLoader::setNodeUserEnable(bool enable)
{
    userEnabled = enable;
    zaroz::setNodeUserEnable(self, enable, 0);
}

void CoreLoader::refRelease()
{
    if (retained.empty())
        return;
    // This may be the last reference to the node, and the vector is a part of that node. Moving it
    // out first lets pop_back() finish before the node is destroyed at the end of the function.
    // Without an open refRetain() the call does nothing.
    const RefPtr<Node> last = std::move(retained.back());
    retained.pop_back();
}

void CoreLoader::delayRemoveSelf(float seconds)
{
    addCallBack(
        [node = Weak<Node>(self)] {
            if (node)
                node->removeFromParent();
        },
        seconds);
}

void CoreLoader::entered()
{
    if (KIVAnimationManager* timelines = getAnimationManager())
        timelines->setDelegate(this);
    setNodeUserEnable(userEnabled);
}

void CoreLoader::left()
{
    // A timeline that ends after this no longer reaches its stored function.
    if (KIVAnimationManager* timelines = getAnimationManager())
        timelines->setDelegate(nullptr);
}

}
