// A timeline lists what its nodes do: {光: {opacity: {0: 0%, 0.5 out: 100%}}}.
#include "content/tool/scenes/nodes/node_writer.h"
#include "src/quendo/timeline/eases.h"

#include <algorithm>

namespace content {

namespace {

// Turns the timelines of a scene into sequences with keyframes for nodes, sounds and calls. A
// table gives for each kind of track the property it changes, how a keyframe's value is written
// and what a node starts from. A TimelineWriter handles one timeline: first its settings, then the
// moments for sounds and calls, then the tracks, which are stored with the nodes they move. Every
// time read on the way extends the length, so the duration is set at the end.
struct TrackForm {
    // The name in the message, which may differ from the key of the track: "picture" changes
    // displayFrame, and "shift" changes position.
    const char* property;
    int type;
    void (*write)(QuendoInfo::Value& value, const Entry& keyframe, Scene& scene);
    void (*writeRest)(Properties properties); // What a node has that does not say otherwise; may be null.
};

// A single value counts for both axes: 2 gives (2, 2), and the list [3, 4] gives (3, 4).
void writePair(QuendoInfo::Value& value, const Entry& keyframe, Scene& scene)
{
    value.mutable_vec2()->set_x(scene.style.number(keyframe, keyframe.isList ? keyframe.item(0) : keyframe.value));
    value.mutable_vec2()->set_y(scene.style.number(keyframe, keyframe.isList ? keyframe.item(1) : keyframe.value));
}

const TrackForm& formOf(const Entry& track)
{
    using Value = QuendoInfo::Value;
    // Shared by "position" and "shift", which differ in the node they are written to.
    constexpr TrackForm position { "position", PropertyType::Position, writePair, [](Properties p) { p.position({}, {}); } };
    static const std::map<std::string, TrackForm> forms {
        { "position", position },
        { "shift", position },
        { "scale",
            { "scale", PropertyType::ScaleLock, writePair,
                [](Properties p) { p.point("scale", 1, 1, PropertyType::ScaleLock); } } },
        { "skew", { "skew", PropertyType::FloatXY, writePair, nullptr } },
        { "rotation",
            { "rotation", PropertyType::Degrees,
                [](Value& value, const Entry& e, Scene& scene) { value.set_floatvalue(scene.style.number(e, e.value)); },
                [](Properties p) { p.number("rotation", 0, PropertyType::Degrees); } } },
        { "opacity",
            { "opacity", PropertyType::Byte,
                [](Value& value, const Entry& e, Scene& scene) {
                    // The style's number is a share, 100% being opaque; the property stores a
                    // byte.
                    value.set_intvalue(opacityByte(scene.style.number(e, e.value)));
                },
                [](Properties p) { p.opacity("opacity", 1); } } },
        { "visible",
            { "visible", PropertyType::Check, [](Value& value, const Entry& e, Scene&) { value.set_boolvalue(e.value == "yes"); },
                [](Properties p) { p.check("visible", true); } } },
        { "color",
            { "color", PropertyType::Color3,
                [](Value& value, const Entry& e, Scene& scene) {
                    *value.mutable_color3() = color3(scene.style.color(e, e.value));
                },
                [](Properties p) { p.color("color", 0xFFFFFF); } } },
        { "picture",
            { "displayFrame", PropertyType::SpriteFrame,
                [](Value& value, const Entry& e, Scene& scene) {
                    const Lookup::Picture picture = scene.lookup.picture(e, e.value);
                    value.mutable_spriteframe()->set_spritesheet(scene.file.cached(picture.sheet));
                    value.mutable_spriteframe()->set_spriteframename(scene.file.cached(picture.frame));
                },
                nullptr } },
        { "burst",
            { "quendoTimelineEvent", PropertyType::TimelineEvent,
                [](Value& value, const Entry& e, Scene&) { value.set_intvalue(e.value == "yes"); }, nullptr } },
        { "bakeAnimation",
            { "bakeAnimation", PropertyType::BakeAnimation,
                [](Value& value, const Entry& e, Scene&) {
                    // "idle loop" gives the name "idle" and a loop; "idle" alone has no blank, so
                    // all of it is the name and it plays once through.
                    value.mutable_bakeanimation()->set_animationname(e.value.substr(0, e.value.find(' ')));
                    value.mutable_bakeanimation()->set_loop(e.value.ends_with(" loop"));
                },
                nullptr } },
    };
    const auto form = forms.find(track.key);
    if (form == forms.end())
        track.fail("timelines can't change " + track.key);
    return form->second;
}

// One writer belongs to one timeline, and write is called once: the constructor has already added
// the sequence to the scene's message, and a second call would add the tracks again.
class TimelineWriter {
public:
    TimelineWriter(Scene& scene, const Entry& timeline)
        : scene(scene)
        , timeline(timeline)
        , id(scene.timelineId(timeline, timeline.key))
        , message(*scene.file.message().add_sequences())
    {
    }

    void write()
    {
        message.set_name(scene.file.cached(timeline.key));
        message.set_sequenceid(id);
        // A loop is a timeline that is followed by itself; -1 means that nothing follows. A "next"
        // is read afterwards and so wins over "loop".
        message.set_chainedsequenceid(timeline.says("loop") ? id : -1);
        if (const Entry* next = timeline.find("next"))
            message.set_chainedsequenceid(scene.timelineId(*next, next->value));
        // The scene has one such number, so with several "auto" timelines the last one counts.
        if (timeline.says("auto"))
            scene.file.message().set_autoplaysequenceid(id);
        writeMoments();

        // Every other key is the name of a node, so a node with one of these names can't be
        // animated.
        static const std::set<std::string> settings { "loop", "next", "auto", "length", "sound", "call" };
        for (const Entry& animated : timeline.children) {
            // A node that was dropped takes its tracks with it.
            if (settings.contains(animated.key) || !scene.target(animated, animated.key).node)
                continue;
            // The target may lie in an embedded scene, but its tracks would need a sequence there,
            // while this one belongs to the scene around it.
            if (!scene.nodes.contains(animated.key))
                animated.fail("a timeline moves the nodes of its own scene");
            // A shift goes to the holder of the node, so that the node's own place stays
            // untouched. The holder must exist by now, or at throws.
            for (const Entry& track : animated.children)
                writeTrack(track, scene.nodes.at(animated.key + (track.key == "shift" ? NodeWriter::shiftHolder : "")));
        }
        // A given length replaces the one found, even when it is shorter than the last keyframe.
        // Otherwise the latest time counts, for which moments and tracks must be written before.
        const Entry* given = timeline.find("length");
        message.set_duration(given ? scene.style.number(*given, given->value) : length);
    }

private:
    // Here the keys are times and the values name the sound or the function to call. Both may lie
    // behind the last keyframe and then lengthen the timeline.
    void writeMoments()
    {
        for (const Entry& sound : timeline.all("sound")) {
            QuendoInfo::WiseKeyframe* keyframe = message.add_wisekeyframes();
            keyframe->set_time(timeOf(sound, sound.key));
            keyframe->set_bnk_file_name(scene.lookup.bank(sound, sound.value));
            keyframe->set_event_name(sound.value);
        }
        for (const Entry& call : timeline.all("call")) {
            constexpr int root = 1;
            QuendoInfo::CallbackKeyframe* keyframe = message.add_callbackkeyframes();
            keyframe->set_time(timeOf(call, call.key));
            keyframe->set_name(scene.file.cached(call.value));
            keyframe->set_target(root);
        }
    }

    void writeTrack(const Entry& track, const SceneNode& node)
    {
        const TrackForm& form = formOf(track);
        if (track.children.empty())
            track.fail(track.key + " has no keyframes");
        // A fixed position would override the place that is worked out from the screen or the row;
        // a shift is added to it.
        if (track.key == "position" && !node.hasFixedPlace)
            track.fail("the place of " + node.written.key + " depends on the screen or on a row; use shift");
        // A node that has no value for the property gets the neutral one, such as scale 1 or full
        // opacity; a value it already has is kept.
        if (form.writeRest && !scene.properties(node).has(form.property))
            form.writeRest(scene.properties(node));

        auto& tracks = *node.message->mutable_animatedproperties();
        // A node has one group of tracks per timeline. Timelines are written one after the other,
        // so looking at the last group is enough: opacity and scale of one timeline share it, and
        // the next timeline opens a new one.
        if (tracks.empty() || tracks.rbegin()->sequenceid() != id)
            tracks.Add()->set_sequenceid(id);
        QuendoInfo::SequenceProperty* property = tracks.rbegin()->add_properties();
        property->set_type(form.type);
        property->set_name(scene.file.cached(form.property));

        // A track's first value holds from the start, so a burst needs one before it that does nothing.
        if (form.type == PropertyType::TimelineEvent)
            property->add_keyframes()->mutable_value()->set_intvalue(0);

        // "0.25 out": the time, and the ease of the way from there to the next keyframe.
        float reached = 0;
        for (const Entry& written : track.children) {
            // "0.25 out" is split at the first blank into the time 0.25 and the ease "out"; "0.25"
            // alone is linear. The formula for a time must therefore hold no blanks.
            const size_t blank = written.key.find(' ');
            const std::string ease = blank == std::string::npos ? "linear" : written.key.substr(blank + 1);
            QuendoInfo::Keyframe* keyframe = property->add_keyframes();
            keyframe->set_time(timeOf(written, written.key.substr(0, blank)));
            // The exchange stores this time and gives the one before: after 0 and 0.5, a keyframe
            // at 0.3 compares 0.5 with 0.3 and fails. Equal times pass, which allows a jump, and a
            // negative first time fails against the 0 at the start.
            if (std::exchange(reached, keyframe->time()) > keyframe->time())
                written.fail("this keyframe lies before the one in front of it");
            keyframe->mutable_easing()->set_type(quendo::easingCode(scene.style.ease(written, ease)));
            form.write(*keyframe->mutable_value(), written, scene);
        }
    }

    // Times must be read through here, or the timeline could end before them.
    float timeOf(const Entry& entry, const std::string& formula)
    {
        const float time = scene.style.number(entry, formula);
        length = std::max(length, time);
        return time;
    }

    Scene& scene;
    const Entry& timeline;
    const int id;
    QuendoInfo::Sequences& message;
    // The latest time so far, in use as the duration when none is given.
    float length = 0;
};

}

void writeTimelines(Scene& scene)
{
    // All names must be known before the first timeline is written, since "next" may name a later
    // one.
    for (const Entry& timeline : scene.source.entries.all("timelines"))
        scene.timelines.push_back(timeline.key);
    for (const Entry& timeline : scene.source.entries.all("timelines"))
        TimelineWriter(scene, timeline).write();
}

}
