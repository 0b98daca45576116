// The reader's part for timelines: messages become the objects that are played.

#include "src/quendo/loaders/property_type.h"
#include "src/quendo/reader/keyframe_values.h"
#include "src/quendo/reader/kiv_reader.h"
#include "src/quendo/schema/quendo_info.pb.h"

using namespace vestra;

namespace quendo {

namespace {

// Settles the type that Value holds as double, whatever numeric type the message field has.
Value asDouble(double value) { return Value(value); }

// One channel: a keyframe for each message, its value made by the function. Null for an empty list.
template <typename Messages, typename MakeValue>
RefPtr<KIVSequenceProperty> channelOf(const Messages& messages, const MakeValue& makeValue)
{
    if (messages.empty())
        return nullptr;
    auto channel = makeRef<KIVSequenceProperty>();
    for (const auto& message : messages) {
        auto keyframe = makeRef<KIVKeyframe>();
        keyframe->setTime(message.time());
        keyframe->setValue(makeValue(message));
        channel->getKeyframes().push_back(keyframe);
    }
    return channel;
}

// Types 2 to 7 carry one number, type 35 the four coordinates of a curve, and the rest nothing.
// Unused places are 0: type 3 with the value 2.5 gives { 2.5, 0, 0, 0 }, while type 8 gives four
// zeros.
std::array<float, 4> easingOptions(const QuendoInfo::Easing& easing)
{
    constexpr int firstWithOne = 2, lastWithOne = 7, bezier = 35;
    if (easing.type() >= firstWithOne && easing.type() <= lastWithOne)
        return { easing.opt().easing1fopt().value() };
    if (easing.type() != bezier)
        return {};
    const QuendoInfo::Easing4fOpt& curve = easing.opt().easing4fopt();
    return { curve.x1(), curve.y1(), curve.x2(), curve.y2() };
}

}

// Timelines are appended to what the manager already has, in file order. Their names are stored as
// indexes and turned into text by readCachedString.
void KIVReader::readSequences()
{
    for (const QuendoInfo::Sequences& message : file->sequences()) {
        auto timeline = makeRef<KIVSequence>();
        timeline->setDuration(message.duration());
        timeline->setName(readCachedString(message.name()));
        timeline->setSequenceId(message.sequenceid());
        timeline->setChainedSequenceId(message.chainedsequenceid());
        readChannels(message, *timeline);
        animationManager->getSequences().push_back(timeline);
    }
    animationManager->setAutoPlaySequenceId(file->autoplaysequenceid());
}

// Fills the five channels that belong to a timeline as a whole and not to a node. A channel
// without keyframes is set to null, so whoever plays it has to expect that. Most values are lists
// in which the position tells the meaning, so the order here must match what the player of the
// channel reads.
void KIVReader::readChannels(const QuendoInfo::Sequences& message, KIVSequence& timeline) const
{
    auto cached = [this](int index) { return Value(readCachedString(index)); };
    timeline.setCallbackChannel(channelOf(message.callbackkeyframes(), [&](const QuendoInfo::CallbackKeyframe& keyframe) {
        return Value(ValueVector { cached(keyframe.name()), Value(keyframe.target()) });
    }));
    timeline.setSoundChannel(channelOf(message.soundkeyframes(), [&](const QuendoInfo::SoundKeyframe& keyframe) {
        return Value(ValueVector { cached(keyframe.soundfile()), asDouble(keyframe.param1()), asDouble(keyframe.param2()),
            asDouble(keyframe.param3()) });
    }));
    timeline.setWiseChannel(channelOf(message.wisekeyframes(), [&](const QuendoInfo::WiseKeyframe& keyframe) {
        // The parameters become a list of pairs within the list: a = 1 and b = 2 give [[a, 1], [b,
        // 2]]. Without parameters the inner list is empty but keeps its place.
        ValueVector parameters;
        for (const QuendoInfo::WiseKeyframeParam& parameter : keyframe.params())
            parameters.push_back(Value(ValueVector { Value(parameter.key()), asDouble(parameter.value()) }));
        // The last entry is the offset plus 100: 0 gives 100 and -30 gives 70. The cap comes
        // before the addition so that it can't overflow: INT32_MAX is first cut to INT32_MAX - 100
        // and ends as INT32_MAX again. Bank and event names are in the message itself, not behind
        // an index.
        return Value(ValueVector { Value(keyframe.bnk_file_name()), Value(keyframe.event_name()), Value(keyframe.is_force()),
            Value(parameters), Value(std::min(keyframe.volume_offset(), INT32_MAX - 100) + 100) });
    }));
    timeline.setShakeChannel(channelOf(message.shakekeyframes(), [&](const QuendoInfo::ShakeKeyframe& keyframe) {
        return Value(ValueVector { Value(keyframe.vibrateparam1()), Value(keyframe.vibrateparam2()) });
    }));
    // The exception among the channels: its value is the bare string, not a list.
    timeline.setShake2Channel(channelOf(message.shake2keyframes(),
        [&](const QuendoInfo::Shake2Keyframe& keyframe) { return cached(keyframe.vibrationsequence()); }));
}

// Collects the tracks of one node by timeline id and then by property name, and hands them to the
// manager in one go. The set animatedProperties is emptied first, so it holds names of this node
// alone once the call is over.
void KIVReader::readAnimatedProperties(Node* node, const QuendoInfo::Node& message)
{
    animatedProperties.clear();
    KIVAnimationManager::TracksById tracks;
    for (const QuendoInfo::SequencePropertyMap& timeline : message.animatedproperties()) {
        // The lookup creates the entry, so a timeline listed without properties still counts as
        // one and the node is still added below.
        KIVAnimationManager::Tracks& own = tracks[timeline.sequenceid()];
        own.clear(); // of several entries for one timeline the last counts
        for (const QuendoInfo::SequenceProperty& property : timeline.properties()) {
            auto track = makeRef<KIVSequenceProperty>();
            track->setName(readCachedString(property.name()));
            track->setType(property.type());
            for (const QuendoInfo::Keyframe& keyframe : property.keyframes())
                track->getKeyframes().push_back(readKeyframe(property.type(), keyframe));
            animatedProperties.insert(track->getName());
            // A property that occurs twice in one timeline keeps its last track.
            own[track->getName()] = track;
        }
    }
    if (!tracks.empty())
        animationManager->addNode(node, std::move(tracks));
}

// The property type decides how the value in the message is read, so it has to be the type of the
// track that the keyframe goes into.
RefPtr<KIVKeyframe> KIVReader::readKeyframe(int propertyType, const QuendoInfo::Keyframe& message) const
{
    auto keyframe = makeRef<KIVKeyframe>();
    std::vector<Vec2> points;
    for (const QuendoInfo::Vec2& point : message.equalpoints())
        points.push_back({ point.x(), point.y() });
    keyframe->setEqualPoints(std::move(points));
    keyframe->setTime(message.time());
    keyframe->setEasingType(message.easing().type());
    keyframe->setEasingOpt(easingOptions(message.easing()));
    keyframe->setValue(assignProtobufToQSValue(*this, propertyType, message.value(), false));
    // A sprite frame needs more than its value: the picture is looked up by frame name and sheet,
    // both cached strings, and attached as an object. In batch mode the manager is also told of
    // the keyframe.
    if (propertyType == PropertyType::SpriteFrame) {
        const QuendoInfo::SpriteFrame& picture = message.value().spriteframe();
        keyframe->setObject(
            getSpriteFrameByName(readCachedString(picture.spriteframename()), readCachedString(picture.spritesheet()), true));
        if (batchMode)
            animationManager->addDisplayFrameKeykframe(keyframe);
    }
    return keyframe;
}

}
