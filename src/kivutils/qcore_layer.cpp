/*
 * Loads scene files whose root is a layer, and gives access to their named nodes, properties and
 * timelines. While a file is read, the reader hands over outlets, properties and callback names;
 * afterwards the loader passes in the timeline managers, which reach nested layers through the
 * outlets. Until then timeline calls do nothing or return empty results. Completed timelines are
 * reported through a delegate that the layer shares with its manager, and callback keyframes
 * arrive as events.
 */
#include "src/kivutils/qcore_layer.h"

#include "platform/engine/draw/particle_system.h"
#include "platform/engine/draw/sprite.h"
#include "platform/engine/file/file_utils.h"
#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/object/log.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/text/label.h"
#include "platform/engine/texture/sprite_frame_cache.h"
#include "src/engine_ext/particles/r_particle_system.h"
#include "src/engine_ext/text/kiv_label.h"
#include "src/engine_ext/wqzqs_particle_system.h"
#include "src/kiv_core/picks.h"
#include "src/kivutils/node_parent.h"
#include "src/kivutils/qcore_btn.h"
#include "src/kivutils/scene_loading.h"
#include "src/quendo/script/scene_notes.h"
#include "src/quendo/timeline/frame_resolver.h"

using namespace vestra;
using quendo::KIVAnimationManager;
using quendo::NodeLoaderLibrary;

namespace kivutils {

namespace {

QCoreLayer* load(const std::string& path, const SceneOptions& options)
{
    const LoadedScene scene = loadScene(path, options);
    auto* layer = dynamic_cast<QCoreLayer*>(scene.root.get());
    // The file may be missing or have a root of another class; both give null.
    if (!layer)
        return nullptr;
    layer->setAnimManager(scene.allTimelines);
    layer->setQsbiName(path);
    return layer;
}

// The node loaders that the whole game shares. The library is created when the first class is added.
RefPtr<NodeLoaderLibrary>& gameLibrary()
{
    // Never deleted, so it stays usable while other static objects are destroyed. The reference
    // inside is null until a class is registered.
    static auto* library = new RefPtr<NodeLoaderLibrary>;
    return *library;
}

}

void QCoreLayerDelegate::completedAnimationSequenceNamed(const char* name, int, int)
{
    // A copy, since the callback may register another one or remove the layer that owns this
    // delegate.
    if (const auto callback = completedCallback)
        callback(name);
}

// --- Loading ----------------------------------------------------------------------------------------------------------

QCoreLayer* QCoreLayer::Layer(const std::string& path, bool batched)
{
    return load(path, { .library = sharedLibrary(), .batched = batched });
}

QCoreLayer* QCoreLayer::LayerBatchReader(const std::string& path, const Sheets& sheets)
{
    return load(path, { .library = sharedLibrary(), .sheets = sheets });
}

QCoreLayer* QCoreLayer::LayerBatchReader(const std::string& path, const Sheets& sheets, const Sheets& sheets2)
{
    Sheets all = sheets;
    all.insert(sheets2.begin(), sheets2.end());
    return LayerBatchReader(path, all);
}

NodeLoaderLibrary* QCoreLayer::sharedLibrary()
{
    NodeLoaderLibrary* library = NodeLoaderLibrary::newDefaultNodeLoaderLibrary();
    // Files can nest these two classes. Those added by registerNodeLoaderLibrary() go into the
    // game's library, which loadFromKIV() uses.
    library->registerNodeLoader("QCoreLayer", makeRef<QCoreLayerLoader>());
    library->registerNodeLoader("QCoreBtn", makeRef<QCoreBtnLoader>());
    return library;
}

void QCoreLayer::registerNodeLoaderLibrary(const char* className, quendo::NodeLoader* loader)
{
    if (!gameLibrary())
        gameLibrary() = NodeLoaderLibrary::newDefaultNodeLoaderLibrary();
    gameLibrary()->registerNodeLoader(className, loader);
}

QCoreLayer* QCoreLayer::loadFromKIV(const std::string& path, Ref* owner)
{
    return load(path, { .library = gameLibrary(), .owner = owner });
}

QCoreLayer* readLayer(const char* name, bool tall)
{
    const std::string plain = name;
    auto exists = [](const std::string& file) { return FileUtils::getInstance()->isFileExist(file + ".quendo"); };
    // Tall "shop" tries shop_720x1540, shop, shop_680x1200. Otherwise the first place repeats the
    // plain name, which changes nothing. The first file that exists decides: if its root is no
    // QCoreLayer the result is null, and the later forms are not tried.
    for (const std::string& file : { tall ? plain + "_720x1540" : plain, plain, plain + "_680x1200" }) {
        if (exists(file))
            return QCoreLayer::Layer(file);
    }
    return nullptr;
}

QCoreLayer::QCoreLayer() : delegate(makeRef<QCoreLayerDelegate>()) { }

QCoreLayer::~QCoreLayer()
{
    // The manager can outlive the layer. If it has been given another delegate meanwhile, that one
    // must stay.
    if (animManager && animManager->getDelegate() == delegate.get())
        animManager->setDelegate(nullptr);
}

// --- Nodes ------------------------------------------------------------------------------------------------------------

Node* QCoreLayer::getByName(const std::string& name) const
{
    const auto found = outlets.find(name);
    return found == outlets.end() ? nullptr : found->second.get();
}

Node* QCoreLayer::named(const char* name) const
{
    // Reports a missing outlet but still returns null, so callers have to check. getByName() does
    // the same lookup silently, for outlets that are optional.
    if (!hasChileByName(name)) {
        vestra::log("qsb无这个变量%s", name);
        quendo::sceneFaults().emit(qsbiName + " has no outlet " + name);
    }
    return getByName(name);
}

// Like the typed getters below, null means either no such outlet or a node of another class.
Sprite* QCoreLayer::getSprite(const std::string& name) const { return dynamic_cast<Sprite*>(getByName(name)); }

Label* QCoreLayer::getLabel(const std::string& name) const { return dynamic_cast<Label*>(getByName(name)); }

KivLabel* QCoreLayer::getKivLabel(const std::string& name) const { return dynamic_cast<KivLabel*>(getByName(name)); }

ParticleSystemQuad* QCoreLayer::getParticle(const std::string& name) const
{
    return dynamic_cast<ParticleSystemQuad*>(getByName(name));
}

WQZQSParticleSystemQuad* QCoreLayer::getWQZQSParticle(const std::string& name) const
{
    return dynamic_cast<WQZQSParticleSystemQuad*>(getByName(name));
}

RRP::RParticleSystem* QCoreLayer::getRParticle(const std::string& name) const
{
    return dynamic_cast<RRP::RParticleSystem*>(getByName(name));
}

QCoreLayer* QCoreLayer::getCoreLayer(const std::string& name) const { return dynamic_cast<QCoreLayer*>(getByName(name)); }

QCoreBtn* QCoreLayer::getCoreBtn(const std::string& name) const { return dynamic_cast<QCoreBtn*>(getByName(name)); }

Value QCoreLayer::getCustomeProperty(const char* name) const
{
    const auto found = customProperties.find(name);
    return found == customProperties.end() ? Value::Null : found->second;
}

bool QCoreLayer::setCBSpriteName(const std::string& outlet, const std::string& frameName)
{
    Sprite* sprite = getSprite(outlet);
    if (!sprite)
        return false;
    SpriteFrame* frame = SpriteFrameCache::getInstance()->getSpriteFrameByName(frameName);
    // The name may also be that of a picture outside the cache. If neither is found, the sprite
    // keeps its present frame and the result is false.
    if (!frame)
        frame = quendo::wholePicture(frameName, frameName);
    if (frame)
        sprite->setSpriteFrame(frame);
    return frame;
}

// --- Timelines --------------------------------------------------------------------------------------------------------

void QCoreLayer::playAnim(const std::string& name, const std::function<void(float)>& done, std::string key)
{
    // Without a manager the done function is never called, so nothing vital should depend on it.
    if (!animManager)
        return;
    animManager->runAnimationsForSequenceNamed(name);
    if (!done)
        return;
    // A random key keeps the waiting calls of several timelines apart. A caller who wants to
    // cancel the call passes a key of their own.
    if (key.empty())
        key = "playAnim_" + std::to_string(randomInt(1, 1000000));
    // A timer, not the completion report, makes this call. The delay is fixed here: for a timeline
    // of 2 seconds it stays 2, even if the speed changes or another timeline starts in between.
    scheduleOnce(done, getAnimTime(name), key);
}

void QCoreLayer::playAnimAndRemoveSelf(const std::string& name)
{
    // Registered before the start, so that the end of a very short timeline is not missed. The
    // names are compared because the delegate reports other timelines of this manager too.
    registerCompletedAniCallBack([this, name](const std::string& completed) {
        if (completed == name)
            removeFromParent();
    });
    if (animManager)
        animManager->runAnimationsForSequenceNamed(name);
}

float QCoreLayer::getAnimTime(const std::string& name) const { return animManager ? animManager->getSequenceDuration(name) : 0; }

// The manager answers -1 for a name it does not know.
bool QCoreLayer::isValidAnim(const std::string& name) const { return animManager && animManager->getSequenceId(name) != -1; }

void QCoreLayer::registerCompletedAniCallBack(std::function<void(std::string)> callback)
{
    delegate->registerCompletedAniCallBack(std::move(callback));
}

void QCoreLayer::setAnimationSpeed(float speed)
{
    if (animManager)
        animManager->setAnimationSpeed(speed);
}

void QCoreLayer::updateAnimSpeed(float speed)
{
    // Zero and negative speeds are ignored here, whereas setAnimationSpeed() passes them on.
    if (animManager && speed > 0)
        animManager->updateSpeed(speed);
}

FiniteTimeAction* QCoreLayer::getNodeAniByName(const std::string& timeline, const std::string& outlet, const Vec2& offset)
{
    Node* node = getByName(outlet);
    return animManager && node ? animManager->getNodeAniByName(timeline, node, offset) : nullptr;
}

// --- Its place --------------------------------------------------------------------------------------------------------

void QCoreLayer::onExit()
{
    // The callback may drop the last other reference to the layer, which is still needed for the
    // base class call below.
    const RefPtr<QCoreLayer> stillHere = this;
    if (const ExitCallback callback = cbOnExit)
        callback(qsbiName, this);
    vestra::Layer::onExit();
}

void QCoreLayer::changeToOtherParent(Node* newParent)
{
    if (!newParent)
        return;
    const RefPtr<QCoreLayer> stillHere = this;
    // Moving is not leaving, so the exit callback is taken out while the old parent lets go, and
    // put back before the new one takes over.
    const ExitCallback callback = setCbOnExit({});
    // No cleanup, so actions and timers go on. The position is not converted either, so on the
    // screen the layer shifts with the new parent's origin.
    if (getParent())
        removeFromParentAndCleanup(false);
    setCbOnExit(callback);
    newParent->addChild(this);
}

void QCoreLayer::SmartScaleHeightNode(Node* node, const Size& design)
{
    constexpr double designHeight = 1136;
    const Size screen = Director::getInstance()->getVisibleSize();
    // Compares height to width. With a design of 640 x 1136 the wanted ratio is 1.775. A 720 x
    // 1540 screen has 2.14, so the height is stretched by 1540 / 1136 = 1.36; a 768 x 1024 screen
    // has 1.33, so the width is stretched by 768 / 640 = 1.2. The other axis gets a scale of 1,
    // and at equal ratios the scale is not touched.
    const double wanted = designHeight / design.width, given = screen.height / screen.width;
    Size size = node->getContentSize();
    if (wanted > given) {
        size.width = screen.width;
        node->setScale(screen.width / design.width, 1);
    } else if (wanted < given) {
        size.height = screen.height;
        node->setScale(1, screen.height / design.height);
    }
    node->setContentSize(size);
}

// --- For the scene reader ---------------------------------------------------------------------------------------------

void QCoreLayer::setAnimManager(const quendo::KIVReader::AnimationManagers& managers)
{
    if (const auto own = managers.find(this); own != managers.end()) {
        animManager = own->second;
        animManager->setDelegate(delegate);
    }
    // One map serves the whole file, and each nested layer picks its own manager from it. A nested
    // layer without an outlet name is not reached. A layer is never its own outlet, so this does
    // not call itself on the same layer.
    for (const auto& [name, node] : outlets) {
        if (auto* nested = dynamic_cast<QCoreLayer*>(node.get()))
            nested->setAnimManager(managers);
    }
}

// The layer hears a callback keyframe by its event, so it also hears the one of that name in any other timeline.
quendo::CallFuncHandler QCoreLayer::onResolveKIVQSCallFuncSelector(Ref* target, const char* name)
{
    const std::string key = std::string("__QSCallFuncSelector__") + name;
    // Several keyframes may use one name; the set allows a single listener for it, or the handler
    // would run once for each keyframe.
    if (target == this && callFuncListeners.insert(key).second) {
        const auto hear = guard(this, [this, name = std::string(name)](CustomEvent*) {
            // Looked up when the event comes, so handlers can be registered after loading. A name
            // without one is passed over.
            if (const auto handler = callFuncHandlers[name])
                handler();
        });
        Director::getInstance()->getEventDispatcher()->addListener(CustomEventListener::create(key, hear), this);
    }
    // The work is done by the listener above, so the keyframe itself gets a function that does
    // nothing.
    return [](Node*) {};
}

// Of two nodes with the same name the first one counts.
bool QCoreLayer::onAssignKIVMemberVariable(Ref* target, const char* name, Node* node)
{
    // Refuses names meant for another owner, the layer itself and empty names. The name must not
    // be null, as its first character is read.
    if (target != this || node == this || !*name)
        return false;
    outlets.try_emplace(name, node);
    return true;
}

bool QCoreLayer::onAssignKIVCustomProperty(Ref*, const char* name, const Value& value)
{
    // The target is not looked at: properties of different nodes share one map, and the first
    // value of a name stays.
    customProperties.try_emplace(name, value);
    return true;
}

}
