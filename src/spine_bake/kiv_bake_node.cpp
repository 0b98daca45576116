/*
 * Runs the playing of a baked animation: a clock counted in frames moves on with `update` and is
 * turned into the frame to show and the progress towards it. Models come from KivSpineBakeManage
 * by file key and animation name, so a file key must be set before anything plays. `setModel`
 * brings in a model and rebuilds the records and vertex buffers of its slots, `updateSelfFunc`
 * moves the clock, and `finishPass` decides what follows the end. The listener is told in the
 * middle of these steps and may switch the node, so `updateSelfFunc` and `finishPass` check the
 * model again.
 */
#include "src/spine_bake/kiv_bake_node.h"

#include "src/spine_bake/kiv_spine_bake_manage.h"

#include <algorithm>
#include <cmath>

using namespace vestra;

// --- Creation ---------------------------------------------------------------------------------------------------------

KivBakeNode* KivBakeNode::create() { return createWith<KivBakeNode>(&KivBakeNode::init); }

KivBakeNode* KivBakeNode::create(const std::string& key)
{
    KivBakeNode* node = create();
    node->fileKey = key;
    node->startAutoDraw();
    return node;
}

KivBakeNode::KivBakeNode() = default;
KivBakeNode::~KivBakeNode() = default;

void KivBakeNode::setBakeDataFile(const std::string& path)
{
    dataFile = path;
    if (path.empty()) {
        fileKey.clear();
        selfDraw = false;
        return;
    }
    // Without a slash `rfind` gives npos, and adding 1 wraps it to 0: the whole path is the name
    // and the folder is empty. "ui/hero.rb" gives the folder "ui/" and the key "hero".
    const size_t start = path.rfind('/') + 1;
    fileKey = path.substr(start);
    if (fileKey.find(".rb") != fileKey.npos)
        fileKey.erase(fileKey.size() - 3);
    KivSpineBakeManage::getInstance()->loadAnimationFile(fileKey, path.substr(0, start), false);
}

std::vector<std::string> KivBakeNode::getAnimations() const
{
    std::vector<std::string> names;
    KivSpineBakeManage::getInstance()->fetchAnimations(fileKey, names);
    return names;
}

float KivBakeNode::getAnimDuration(const std::string& name) const
{
    const auto animation = KivSpineBakeManage::getInstance()->getAnimateByName(fileKey, name);
    // The rate is the divisor below, so 0 must not get through. 30 frames at rate 15 last 2
    // seconds.
    if (!animation || animation->getCurrentFrameRate() <= 0)
        return 0;
    return static_cast<float>(animation->getTotalBakeFrame()) / static_cast<float>(animation->getCurrentFrameRate());
}

// --- Playing ----------------------------------------------------------------------------------------------------------

void KivBakeNode::tell(RBN_STATE state)
{
    const RefPtr<KivBakeNode> kept(this); // the listener may drop the node, or itself
    if (const Listener told = listener; told && model)
        told(model->getAimationName(), state);
}

// A running animation is stopped first, so the listener hears RBN_STOPPED before the new one
// starts. False means that the name was not found; the node then has no model and draws nothing.
bool KivBakeNode::switchAnimation(const std::string& name, bool newLoop)
{
    if (!finished)
        stopCurrentAnimation();
    setModel(KivSpineBakeManage::getInstance()->getAnimateByName(fileKey, name));
    if (!model)
        return false;
    loop = newLoop;
    return true;
}

// `loop` is left alone here, so the animation that follows a mix uses the value given to
// `playMixAnimation`.
void KivBakeNode::setModel(std::shared_ptr<KivAnimationBakeModel> newModel)
{
    if (model)
        model->cancelEvents(this);
    model = std::move(newModel);
    if (!model)
        return;
    resetPlayInfo();
    finished = paused = false;
}

void KivBakeNode::resetPlayInfo()
{
    refreshNeeded = true;
    frameNumber = 1;
    clock = 1;
    fraction = 0;
    orderCursor = 0;
    total = model->getTotalBakeFrame();
    records.clear();
    buffers.clear();
    for (int key : model->getAllSlotKey()) {
        const KivSlotBakeModel* slot = model->getSlotFromKey(key);
        auto [record, isNew] = records.try_emplace(key);
        // A key that comes twice keeps its first record, so that no second buffer is made for it.
        if (!isNew)
            continue;
        slot->initBKAE_FRAME_PLAY(record->second);
        record->second.vertexBuffer = static_cast<int>(buffers.size());
        record->second.hasAttachedNode = attachedNodes.contains(slot->getSlotName());
        buffers.emplace_back(slot->getVertCount());
    }
}

bool KivBakeNode::playAnimation(const std::string& name, bool newLoop, float speed)
{
    if (fileKey.empty()) {
        selfDraw = false;
        return false;
    }
    if (switchAnimation(name, newLoop))
        startAutoDraw();
    if (model) {
        // Cut to a whole number: speed 1 gives 15, speed 0.5 gives 7.
        model->setCurrentFrameRate(static_cast<int>(speed * 15.0f));
        handleEvent(onEvent);
    }
    return true;
}

void KivBakeNode::setBakeFrame(const KivBakeNodeFrame& frame)
{
    bakeFrame = frame;
    if (bakeFrame.name.empty()) {
        selfDraw = false;
        return;
    }
    if (!switchAnimation(bakeFrame.name, bakeFrame.loop))
        return;
    stopAutoDraw();
    selfDraw = true;
    // The switch has put the clock at 1, so 2 seconds at rate 15 lead to clock 31. If that is past
    // the end of a looping animation, `finishPass` wraps it.
    updateSelfFunc(bakeFrame.time, true);
    refreshNeeded = false;
}

bool KivBakeNode::playMixAnimation(const std::string& name, bool newLoop, float mixTime, const Vec2& offset)
{
    if (!finished && model && model->isMixAnimation())
        return false;
    if (model) {
        KivMixAnimationBakeModel::Records present = records;
        // The mix starts from the shape shown now, so the copied records take along the vertices
        // that are in use.
        for (auto& [key, record] : present) {
            const std::vector<Vertex>& buffer = buffers[record.vertexBuffer];
            record.vertices.assign(buffer.begin(), buffer.begin() + std::min<size_t>(record.vertCount, buffer.size()));
        }
        auto mixed = std::make_shared<KivMixAnimationBakeModel>();
        if (mixed->setMixInfo(frameNumber, mixTime, present, name, model->getAimationName(), fileKey, offset)) {
            // `setModel` is not used here: it would rebuild the records and put the clock at 1,
            // while a mix counts from 0.
            model->cancelEvents(this);
            model = std::move(mixed);
            frameNumber = 0;
            clock = fraction = 0;
            total = model->getTotalBakeFrame();
            loop = newLoop;
            finished = false;
            return true;
        }
    }
    playAnimation(name, newLoop, 1);
    return true;
}

bool KivBakeNode::stopCurrentAnimation()
{
    if (finished)
        return false;
    // Set before the listener is told, so that a stop asked for from within it returns false. The
    // model is kept, and its frame can still be drawn.
    finished = true;
    paused = false;
    if (model)
        model->cancelEvents(this);
    tell(RBN_STOPPED);
    return true;
}

bool KivBakeNode::pauseCurrentAnimation()
{
    if (finished)
        return false;
    paused = true;
    tell(RBN_PAUSED);
    return true;
}

bool KivBakeNode::resumeCurrentAnimation()
{
    if (finished)
        return false;
    paused = false;
    tell(RBN_RESUMED);
    return true;
}

void KivBakeNode::handleEvent(const EventCallback& callback)
{
    if (model)
        model->handleEventByFrame(this, callback);
}

bool KivBakeNode::animationIsInscreen() { return model != nullptr; }

// --- The clock --------------------------------------------------------------------------------------------------------

void KivBakeNode::scheduleUpdate(int priority)
{
    // Marks the schedule as the caller's. `startAutoDraw` calls the base method directly to keep
    // this flag unset, and `stopAutoDraw` takes off only a schedule that the node made itself.
    updatedFromOutside = true;
    Node::scheduleUpdate(priority);
}

void KivBakeNode::startAutoDraw()
{
    selfDraw = true;
    updatedByItself = !updatedFromOutside;
    Node::scheduleUpdate(); // one advance a frame, however often it is asked for
}

void KivBakeNode::stopAutoDraw()
{
    if (updatedByItself)
        unscheduleUpdate();
    updatedByItself = false;
}

void KivBakeNode::update(float dt)
{
    Node::update(dt);
    if (selfDraw)
        updateSelfFunc(dt, false);
}

void KivBakeNode::updateRealCurrentBakeFrame(float time)
{
    if (time < clock)
        orderCursor = 0; // it only goes forward
    clock = time;
    // Clock 3.25 gives fraction 0.25 and frame number 4, the frame being approached.
    fraction = clock - std::floor(clock);
    frameNumber = static_cast<int>(std::min(std::floor(clock) + 1, static_cast<float>(total)));
}

void KivBakeNode::updateSelfFunc(float dt, bool seek)
{
    if (!model)
        return;
    const RefPtr<KivBakeNode> kept(this);
    // Goes through a copy, as a listener may add or remove attached nodes on the way. They move on
    // even when this node is paused or finished.
    for (const auto& [slotName, attached] : std::map(attachedNodes)) {
        if (const RefPtr<KivBakeNode> node = attached.get())
            node->updateSelfFunc(dt, seek);
    }
    if (finished || !model)
        return;
    if (!paused)
        updateRealCurrentBakeFrame(clock + static_cast<float>(model->getCurrentFrameRate()) * dt);
    // With 10 frames and an over time of 0.5 the pass ends at clock 9.5.
    if (static_cast<double>(clock) >= total - 1 + static_cast<double>(model->getLastDrawOverTime()))
        finishPass(seek);
}

void KivBakeNode::finishPass(bool seek)
{
    if (model->isMixAnimation()) {
        const auto mixed = std::static_pointer_cast<KivMixAnimationBakeModel>(model);
        tell(RBN_MIXED);
        // A model chosen by the listener must not be replaced by the one that was to follow the
        // mix.
        if (model == mixed)
            setModel(mixed->getNextAnimation());
    } else if (loop && total > 0) {
        // The clock goes back here without `updateRealCurrentBakeFrame`, which would have reset
        // the cursor.
        orderCursor = 0;
        if (seek) { // goes on from there
            // With 10 frames, clock 12.25 becomes 2.25 with frame number 3.
            frameNumber = static_cast<int>(std::fmod(std::floor(clock), static_cast<float>(total))) + 1;
            clock = static_cast<float>(std::max(frameNumber - 1, 1)) + fraction;
        } else {
            // Clock 9.5 becomes 1.5: the part of a frame that has passed is kept.
            clock = fraction + 1;
            frameNumber = std::min(2, total);
        }
    } else {
        finished = true;
        frameNumber = total;
        tell(RBN_FINISHED);
    }
}

// Clock 3.25 is a quarter of the way from frame 3 to frame 4.
KivBakeNode::ShownFrame KivBakeNode::shownFrame() const
{
    if (clock >= static_cast<float>(total) || (finished && frameNumber == total))
        return { total, 0 };
    // On a whole clock the frame number is one ahead: clock 3 has frame number 4 and shows frame
    // 3.
    return fraction == 0 ? ShownFrame { std::max(frameNumber - 1, 1), 0 } : ShownFrame { frameNumber, fraction };
}
