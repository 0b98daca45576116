/*
 * Animates rewards with nodes and actions that report their own arrival. A coin flight becomes a
 * CoinSwarm node, which launches its coins by timer, counts the landings and removes itself after
 * the last. A prop flight moves a picture that already exists and sends a tail and a streak along
 * the same path. Targets come in world coordinates and are converted to the parent's space before
 * anything moves. Where no flight is possible, the callback still comes.
 */
#include "src/marbo_proj/rewards/flights.h"

#include "platform/base/random.h"
#include "platform/engine/action/composite_actions.h"
#include "platform/engine/action/ease_actions.h"
#include "platform/engine/action/instant_actions.h"
#include "platform/engine/action/interval_actions.h"
#include "platform/engine/device/vibrator.h"
#include "platform/engine/draw/motion_streak.h"
#include "src/kiv_core/shapes.h"
#include "src/kivutils/ctl_audio_mgr.h"
#include "src/kivutils/node_helpers.h"
#include "src/kivutils/qcore_layer.h"
#include "src/marbo_proj/features/features.h"
#include "src/zaroz/tools/call_back_node.h"

using kivutils::QCoreLayer;
using namespace vestra;

namespace z5 {

namespace {

// One matching coordinate is enough, so (-1, 500) counts as nowhere too.
bool isNowhere(Vec2 target) { return target.x == nowhere.x || target.y == nowhere.y; }

// One coin flight with all its nodes and timers, so that several can be under way at once.
class CoinSwarm : public Node {
public:
    static constexpr int swarmTag = 1010, swarmZ = 100'000;

    // The swarm stays at the origin of its parent, so points in the parent's space also fit its
    // own children.
    CoinSwarm(const CoinFlight& flight, const Node& parent)
        : from(parent.convertToNodeSpace(flight.from))
        , to(parent.convertToNodeSpace(flight.to))
        , amount(flight.amount)
        , coins(amount < 100     ? 10
                  : amount < 500 ? 15
                                 : 20)
        , allLanded(flight.landed)
    {
        scheduleOnce([this](float) { showAmount(); }, 0.4F, "SCH_COINS_NUM_SHOWUP");
        // The first launch is not counted as a repeat, hence one less. Ten coins start from 0.2 to
        // about 0.92 seconds, at steps of 0.08.
        schedule([this](float) { launchCoin(); }, 0.08F, coins - 1, 0.2F, "SCH_COINS_FLY");
    }

private:
    QCoreLayer* playOnce(const char* file, const char* timeline, Vec2 place, int z)
    {
        QCoreLayer* effect = QCoreLayer::Layer(file);
        if (effect) {
            effect->setPosition(place);
            addChild(effect, z);
            effect->playAnimAndRemoveSelf(timeline);
        }
        return effect;
    }

    void showAmount()
    {
        if (const QCoreLayer* rising = playOnce("IG_金币数量", "in", from + Vec2(0, 100), 1)) {
            for (const char* label : { "num", "num2" })
                kivutils::setKivLabelOrLabelString(rising->getByName(label), "+" + std::to_string(amount));
        }
    }

    void launchCoin()
    {
        Node* coin = Node::create();
        const auto scatter = [] { return static_cast<float>(25 - os::randomInt(0, 50)); };
        coin->setPosition(from + Vec2 { scatter(), scatter() });
        addChild(coin);
        if (QCoreLayer* spinning = QCoreLayer::Layer("IG_jinBiXuanZhuan")) {
            coin->addChild(spinning);
            spinning->playAnim("in");
        }
        kivutils::CtlAudioMgr::getInstance()->playEffect("Home_top_coin_showup");

        kivutils::BezierParams bend { .sideFactor = 0.1F, .backFactor = 0.1F, .alongFactor = 0.2F };
        auto* way = BezierTo::create(1, kivutils::calBezierConfig(coin->getPosition(), to, "Subsidence", &bend));
        // The coin is a child of the swarm, so its actions end with the swarm and the captured
        // pointer stays valid. The landing comes before the coin removes itself.
        coin->runAction(Sequence::create(
            DelayTime::create(0.1F), EaseIn::create(way, 1.6F), CallFunc::create([this] { land(); }), RemoveSelf::create()));
    }

    void land()
    {
        // The count is read before it grows, so the first, third and fifth coins ring. The last
        // coin always shows the effect but plays no sound: of ten coins, five ring and the tenth
        // only flashes.
        const bool rings = landed % 2 == 0;
        const bool isLast = ++landed == coins;
        if (rings || isLast)
            playOnce("IG_jinBi_fanKui", "feidao", to, -1);
        if (rings && !isLast)
            kivutils::CtlAudioMgr::getInstance()->playEffect("Home_top_coin_collect");
        Vibrator::getInstance()->vibrate(2, 160);
        if (!isLast)
            return;
        // The swarm stays one more second, because the last landing effect is its child and would
        // vanish with it.
        runAction(Sequence::create(DelayTime::create(1), RemoveSelf::create()));
        // The member is emptied before the call, so the callback cannot come twice.
        callIfSet(std::exchange(allLanded, nullptr));
    }

    const Vec2 from, to;
    // The number of coins is computed from the amount, so the amount must be declared first. 99
    // gives 10 coins, 100 gives 15 and 500 gives 20.
    const int amount, coins;
    int landed = 0;
    Done allLanded;
};

// The way first bends away from the target, as if the prop took a run-up.
ActionInterval* swing(Vec2 start, Vec2 end, float speed)
{
    // For a target higher up, the control points lie 200 below the start and 300 below the target;
    // for a lower one they lie above. A distance of 1000 takes 1.5 seconds at speed 100 and 0.3 at
    // speed 500.
    const float away = start.y < end.y ? -1 : 1;
    const BezierConfig way {
        .endPosition = end,
        .controlPoint1 = start + Vec2(0, 200 * away),
        .controlPoint2 = end + Vec2(0, 300 * away),
    };
    return EaseIn::create(BezierTo::create(start.distance(end) / speed * 0.15F, way), 1.8F);
}

Node* createTail()
{
    // The carrier moves while the sparks play their own timeline inside it. If the sparks fail to
    // load, an empty carrier is returned, whereas createStreak may return null.
    Node* carrier = Node::create();
    if (QCoreLayer* sparks = QCoreLayer::Layer("efx_shop_tail.quendo")) {
        carrier->addChild(sparks, 1);
        sparks->playAnim("init");
    }
    return carrier;
}

Node* createStreak()
{
    MotionStreak* streak = MotionStreak::create(0.1F, 3, 80, { 255, 255, 255 }, "reward_tail.png");
    if (streak)
        streak->setBlendFunc({ .src = 1, .dst = 1 }); // Both factors are GL_ONE: the streak only adds light.
    return streak;
}

}

Vec2 flightTargetOf(const Node* counter)
{
    if (!counter)
        return nowhere;
    return counter->convertToWorldSpace({ counter->getContentSize().width / 2, counter->getContentSize().height / 2 });
}

void CoinFlight::start(Node* parent) const
{
    if (parent && !isNowhere(to))
        parent->addChild(makeRef<CoinSwarm>(*this, *parent), CoinSwarm::swarmZ, CoinSwarm::swarmTag);
    else if (landed)
        zaroz::addCallBack(landed, 0.08F);
}

void PropFlight::start() const
{
    // This comes before the check of the picture, so these nodes fade even when nothing can fly.
    // Cascading lets their children fade with them.
    for (Node* node : leftBehind) {
        if (node) {
            node->setCascadeOpacityEnabled(true);
            node->runAction(Sequence::create(DelayTime::create(delay), FadeOut::create(0.1F)));
        }
    }
    Node* parent = picture ? picture->getParent() : nullptr;
    if (!parent)
        return callIfSet(arrived);
    // The callback is copied into the action, because this object may be gone before the picture
    // arrives.
    auto* arrive = CallFunc::create([arrived = arrived] { callIfSet(arrived); });
    // With no target, the arrival is told after the delay, and the picture then rises by 60 and
    // fades where it is.
    if (isNowhere(to)) {
        auto* riseAndFade = Spawn::create(MoveBy::create(0.5F, { 0, 60 }), FadeOut::create(0.5F));
        picture->runAction(Sequence::create(DelayTime::create(delay), arrive, riseAndFade));
        return;
    }

    const Vec2 start = picture->getPosition(), end = parent->convertToNodeSpace(to);
    // An action can drive only one node, so the picture and each follower get a sequence of their
    // own, equal in timing and path.
    const auto travel = [&] { return Sequence::create(DelayTime::create(delay), swing(start, end, speed)); };
    picture->runAction(Sequence::create(travel(), arrive, FadeOut::create(0.05F)));
    int z = picture->getLocalZOrder();
    for (Node* follower : { createTail(), createStreak() }) {
        if (!follower)
            continue;
        follower->setPosition(start);
        // Each follower goes one layer further back: with the picture at 5, the tail is at 4 and
        // the streak at 3. They are not removed here and go with the parent.
        parent->addChild(follower, --z);
        follower->runAction(travel()); // Both draw only while they move.
    }
}

}
