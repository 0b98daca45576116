/*
 * Walks node trees, writes label texts, runs delayed and repeated calls, locks touches, fits nodes
 * to the screen and picks scene files. The countdown is built from the repeating timer and the
 * text setter, and the particle walk from the general walk. Repeated steps belong to a node and
 * end with it, while a delayed call belongs to the scheduler alone. Locks are children of the
 * running scene, so they last no longer than that scene.
 */
#include "src/kivutils/node_helpers.h"

#include "platform/engine/action/composite_actions.h"
#include "platform/engine/action/instant_actions.h"
#include "platform/engine/action/interval_actions.h"
#include "platform/engine/draw/particle_system.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/scene/scene.h"
#include "platform/engine/text/label.h"
#include "src/engine_ext/control/block_touch_layer.h"
#include "src/engine_ext/text/kiv_label.h"
#include "src/kiv_core/platform.h"
#include "src/kiv_core/value_lists.h"

using namespace vestra;

namespace kivutils {

// --- Walking ----------------------------------------------------------------------------------------------------------

void iterateNode(Node* node, const std::function<void(Node*)>& function)
{
    if (!node)
        return;
    // A copy that holds references, so the function may change the real list. A child that it
    // removes is still walked into. Nodes that it adds below the child are visited too, but new
    // siblings of the child are not.
    const RefVector<Node> children = node->getChildren();
    for (const RefPtr<Node>& child : children) {
        function(child);
        iterateNode(child, function);
    }
}

void iterateParticles(Node* node, const std::function<void(ParticleNode*)>& function)
{
    iterateNode(node, [&](Node* child) {
        if (auto* particles = dynamic_cast<ParticleNode*>(child))
            function(particles);
    });
}

// --- Texts ------------------------------------------------------------------------------------------------------------

void setKivLabelOrLabelString(Node* node, const std::string& text)
{
    if (auto* label = dynamic_cast<Label*>(node))
        label->setString(text);
    else if (auto* twoLayers = dynamic_cast<KivLabel*>(node))
        twoLayers->setString(text);
}

void showTimingInLable(Node* label, const std::function<int()>& getSeconds, bool showHours, bool padHours)
{
    // Captured by value, because the timer calls this long after the arguments are gone. The label
    // is a bare pointer, which is enough since the timer belongs to the label itself.
    const auto show = [=] {
        // Zero is still shown. Below zero the last text stays and the timer goes on, so the
        // display resumes if the seconds rise again.
        if (const int seconds = getSeconds(); seconds >= 0)
            setKivLabelOrLabelString(label, countdownText(seconds, showHours, padHours));
    };
    nowAndEvery(0.2F, label, "SCH_Update_Time", show);
}

// --- Later ------------------------------------------------------------------------------------------------------------

void RU_addCallBack(const std::function<void()>& function, float delay)
{
    // A fresh target for each call. The key below is the same for all, so with a common target two
    // waiting calls would share one timer.
    const auto timer = makeRef<Ref>();
    Scheduler* scheduler = Director::getInstance()->getScheduler();
    // The timer's target lives in its own function, and goes with it.
    auto run = [timer, function](float) { function(); };
    // No interval and no repeats: it runs once, after the delay. No node ends it early, so the
    // function must not rely on a bare pointer to something that may be gone by then.
    scheduler->schedule(run, timer.get(), 0, 0, delay, false, "RU_addCallBack");
}

void nowAndEvery(float seconds, Node* node, const std::string& key, const std::function<void()>& step)
{
    if (!node)
        return;
    node->unschedule(key);
    node->schedule([step](float) { step(); }, seconds, key);
    // Comes after the scheduling, so that a first step that unschedules this key really ends the
    // series.
    step();
}

// --- Touches ----------------------------------------------------------------------------------------------------------

void LockScreenForSec(float seconds)
{
    Platform::getInstance()->reportLog("LockScreenForSec start");
    if (Scene* scene = Director::getInstance()->getRunningScene()) {
        // Each call adds its own lock, which removes itself. Locks of 1 and 3 seconds set at the
        // same moment keep touches off for 3 seconds.
        auto* lock = QSBlockTouchLayer::create();
        scene->addChild(lock);
        lock->runAction(Sequence::create(DelayTime::create(seconds), RemoveSelf::create()));
    }
    Platform::getInstance()->reportLog("LockScreenForSec end");
}

void LockScreenByTag(int tag)
{
    constexpr int aboveAll = 100000;
    if (Scene* scene = Director::getInstance()->getRunningScene())
        scene->addChild(QSBlockTouchLayer::create(), aboveAll, tag);
}

void unLockScreenByTag(int tag)
{
    // Looks in the scene that runs now, so a lock added to an earlier scene is not found. The tag
    // must differ from those of the scene's other children.
    if (Scene* scene = Director::getInstance()->getRunningScene())
        scene->removeChildByTag(tag);
}

// --- Looks ------------------------------------------------------------------------------------------------------------

void smartScaleHeight(Node* node, const Size&)
{
    constexpr float moreWidth = 30;
    const Size screen = Director::getInstance()->getVisibleSize();
    const float width = screen.width + moreWidth;
    const float nodeWidth = node->getContentSize().width * node->getScaleX();
    const float nodeHeight = node->getContentSize().height * node->getScaleY();
    // Avoids a division by zero. A node mirrored by a negative scale is left alone as well.
    if (nodeWidth <= 0 || nodeHeight <= 0)
        return;
    // The larger factor covers both directions and keeps the proportions. On a 720 x 1540 screen a
    // node of 750 x 1000 gets max(750 / 750, 1540 / 1000) = 1.54. The sizes above include the
    // present scale, so a second call gives a factor of 1.
    const float factor = std::max(width / nodeWidth, screen.height / nodeHeight);
    node->setScale(node->getScaleX() * factor, node->getScaleY() * factor);
}

ProgressTimer* createQSProgressTimeFromQSSprite(Sprite* sprite, const _ProgressArgs& args)
{
    if (!sprite || !sprite->getParent())
        return nullptr;
    auto* timer = ProgressTimer::create(sprite);
    timer->setType(args.timerType);
    timer->setMidpoint(args.midpoint);
    timer->setBarChangeRate(args.barChangeRate);
    timer->setReverseDirection(args.reverseDirection);
    timer->setScale(sprite->getScaleX(), sprite->getScaleY());
    timer->setPosition(sprite->getPosition());
    timer->setRotation(sprite->getRotation());
    sprite->getParent()->addChild(timer);
    // The sprite stays in the tree, merely hidden, so other code can go on using it.
    sprite->setVisible(false);
    return timer;
}

// --- Scene files ------------------------------------------------------------------------------------------------------

Node* readNodeWithAdapt(quendo::KIVReader* reader, const char* name, bool tall)
{
    const std::string plain = name;
    // For "shop" a tall screen tries shop_720x1540, shop, shop_680x1200; otherwise the search
    // starts at shop.
    if (tall) {
        if (Node* root = reader->readNodeGraphFromFile(plain + "_720x1540"))
            return root;
    }
    if (Node* root = reader->readNodeGraphFromFile(plain))
        return root;
    return reader->readNodeGraphFromFile(plain + "_680x1200");
}

}
