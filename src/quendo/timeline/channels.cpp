/*
 * Turns the keyframes of a timeline's channels into actions that run beside the property tracks.
 * actionForChannel lines up delays and moments, and the MomentMaker handed to it decides what one
 * keyframe's value does. channelPlayers pairs four channels with their makers; the callback
 * channel takes the same path, but its maker needs the root node and owner that the manager holds.
 * A maker returns null for a value of the wrong shape, which drops that moment and leaves the
 * others on time.
 */
#include "src/quendo/timeline/channels.h"

#include "platform/engine/action/composite_actions.h"
#include "platform/engine/action/instant_actions.h"
#include "platform/engine/action/interval_actions.h"
#include "platform/engine/device/vibrator.h"
#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/scene/config.h"
#include "platform/engine/scene/director.h"
#include "src/audio/kiv_audio.h"
#include "src/quendo/reader/interfaces.h"
#include "src/quendo/timeline/animation_manager.h"

using namespace vestra;

namespace quendo {

namespace {

// The name is kept without its extension, so "hit.mp3" plays as "hit"; a name without a dot stays
// whole. The audio switch is read when the moment comes, so a change during a run still counts.
FiniteTimeAction* soundMoment(const Value& value)
{
    const ValueVector& config = value.asValueVector();
    if (config.empty())
        return nullptr;
    const std::string file = config[0].asString();
    return CallFunc::create([name = file.substr(0, file.rfind('.'))] {
        if (VestraConfig::getQSBAudioEnable())
            kivprotocol::KivAudio::getInstance()->playAudio(name);
    });
}

// Needs a config of at least four entries, since update reads indexes 0 to 3 unchecked;
// audioEventMoment lets only lists of five through.
class KIVWiseEffect : public ActionInstant {
public:
    static KIVWiseEffect* create(const ValueVector& config, int volume)
    {
        auto* effect = vestra::adoptForFrame(new KIVWiseEffect);
        effect->config = config;
        effect->volume = volume;
        return effect;
    }
    Action* clone() const override { return create(config, 100); } // a copy plays at full volume
    Action* reverse() const override { return clone(); }
    void update(float) override
    {
        if (!VestraConfig::getQSBAudioEnable())
            return;
        const std::string bank = config[0].asString(), event = config[1].asString();
        std::vector<kivprotocol::AudioParam> parameters;
        for (const Value& entry : config[3].asValueVector()) {
            const ValueVector& pair = entry.asValueVector();
            // An entry that is not a name and value pair is left out; the others still go with the
            // event.
            if (pair.size() == 2)
                parameters.push_back({ .name = pair[0].asString(), .value = pair[1].asFloat() });
        }
        auto* audio = kivprotocol::KivAudio::getInstance();
        audio->setEventVolume(bank, event, volume);
        audio->playAudio(bank, event, config[2].asBool(), parameters);
    }

private:
    ValueVector config; // bank, event, force, parameters, volume
    int volume = 100;
};

FiniteTimeAction* audioEventMoment(const Value& value)
{
    const ValueVector& config = value.asValueVector();
    // The fifth entry travels separately as the volume, because update takes it from the field and
    // not from the list.
    return config.size() == 5 ? KIVWiseEffect::create(config, config[4].asInt()) : nullptr;
}

FiniteTimeAction* vibrationMoment(const Value& value)
{
    const ValueVector& config = value.asValueVector();
    if (config.size() != 2)
        return nullptr;
    // Both numbers are copied into the action, so it does not depend on the keyframe's value
    // later.
    return CallFunc::create(
        [first = config[0].asInt(), second = config[1].asInt()] { Vibrator::getInstance()->vibrate(first, second); });
}

FiniteTimeAction* vibrationSequenceMoment(const Value& value)
{
    return CallFunc::create([text = value.asString()] { Vibrator::getInstance()->playVibrationSequence(text); });
}

// Calls the handler that the target has for the name, if any; found now, called when its time comes.
FiniteTimeAction* callTarget(Ref* target, const std::string& name)
{
    auto* resolver = dynamic_cast<KIVSelectorResolver*>(target);
    if (!resolver || name.empty())
        return nullptr;
    // The resolver is asked while the run is being set up; a name it does not know adds no action
    // at all, and so no event either.
    CallFuncHandler handler = resolver->onResolveKIVQSCallFuncSelector(target, name.c_str());
    if (!handler)
        return nullptr;
    // The target owns this action through its manager, so a strong reference would keep both for good.
    return CallFuncN::create([weak = Weak(target), name, handler](Node* node) {
        // Holds the target through the whole call, since an observer of the event or the handler
        // itself may release the last other reference to it.
        const RefPtr<Ref> keptAlive = weak.get();
        if (!keptAlive)
            return;
        Director::getInstance()->getEventDispatcher()->dispatchCustomEvent("__QSCallFuncSelector__" + name);
        handler(node);
    });
}

}

const std::array<ChannelPlayer, 4> channelPlayers { {
    { &KIVSequence::getSoundChannel, soundMoment },
    { &KIVSequence::getWiseChannel, audioEventMoment },
    { &KIVSequence::getShakeChannel, vibrationMoment },
    { &KIVSequence::getShake2Channel, vibrationSequenceMoment },
} };

// Keyframes must be in ascending order of time, as each delay is the gap to the one before. Times
// 0.5, 0.5 and 2 give a delay of 0.5, two moments, a delay of 1.5 and the third moment.
FiniteTimeAction* actionForChannel(const KIVSequenceProperty& channel, const MomentMaker& makeMoment)
{
    std::vector<FiniteTimeAction*> steps;
    float previousTime = 0;
    for (const auto& keyframe : channel.getKeyframes()) {
        if (const float gap = keyframe->getTime() - previousTime; gap > 0)
            steps.push_back(DelayTime::create(gap));
        if (FiniteTimeAction* moment = makeMoment(keyframe->getValue()))
            steps.push_back(moment);
        // Moves on even when the keyframe made no moment: its delay is already in the row, and the
        // next gap has to start from here.
        previousTime = keyframe->getTime();
    }
    return steps.empty() ? nullptr : Sequence::create(steps);
}

// Each value is a pair of handler name and kind of target. Root node and owner are looked up while
// the action is built, so a later setOwner does not reach a run that has started.
FiniteTimeAction* KIVAnimationManager::actionForCallbackChannel(const KIVSequenceProperty& channel)
{
    enum { DocumentRoot = 1, Owner = 2, CustomEvent = 3 };
    return actionForChannel(channel, [this](const Value& value) -> FiniteTimeAction* {
        const ValueVector& config = value.asValueVector();
        if (config.size() != 2)
            return nullptr;
        const std::string name = config[0].asString();
        switch (config[1].asInt()) {
        case DocumentRoot: return callTarget(rootNode.get(), name);
        case Owner: return callTarget(owner.get(), name);
        case CustomEvent:
            // Observers get a pointer to the action's own string, which is why the lambda is
            // mutable. One that needs the name for longer must copy it.
            return CallFunc::create([name = name]() mutable {
                Director::getInstance()->getEventDispatcher()->dispatchCustomEvent(
                    "KIVAnimationManager_ActionForCallbackChannel_KivWiseEvent", &name);
            });
        default: return nullptr;
        }
    });
}

}
