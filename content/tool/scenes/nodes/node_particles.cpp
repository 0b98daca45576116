// Particle effects. A preset in style/particles/ lists emitters, whose keys are the particle system's own properties.
#include "content/tool/scenes/nodes/node_writer.h"
#include "content/tool/scenes/parameters.h"
#include "src/engine_ext/particles/particle_system_settings.h"

namespace content {

namespace {

// Turns a particle preset into scene nodes. writeParticles lays the entry's "with" values over the
// preset's declared parameters, fills them into the emitters, and writes one child node per
// emitter. An EmitterWriter completes its emitter with defaults and then goes through the groups:
// a few have methods of their own, the others become property names that are looked up in the
// particle settings. The type found there picks the encoding, so numbers, curves, colours and
// bursts share one path. Nested emitters repeat this under their parent's message. Wrong input
// ends in Entry's fail, and the lines after such a check rely on it not returning.
std::string capitalised(std::string word)
{
    // An empty word stays empty, since word[0] is then the terminator and gets its own zero back.
    word[0] = static_cast<char>(std::toupper(word[0]));
    return word;
}

// One emitter of a preset as a node, with its sub-emitters.
class EmitterWriter {
public:
    // Handed down from the node to its emitters. Those that do not wait for a parent particle pass
    // it on to their inner emitters.
    struct Start {
        bool waits = false; // It only plays on "burst".
        // Comes on top of the emitter's own startDelay.
        float delay = 0;
    };

    // Keeps references only, so the scene, the emitter and the message must outlive the writer.
    // Properties go straight into the message.
    EmitterWriter(Scene& scene, const Entry& emitter, QuendoInfo::Node& message)
        : scene(scene)
        , emitter(emitter)
        , message(message)
        , properties(scene.file, *message.mutable_properties())
    {
    }

    // The defaults come first, then the groups, then the delay, then the inner emitters as
    // children of this message.
    void write(Start start)
    {
        message.set_classname(scene.file.cached("RParticleSystem"));
        properties.check("PlayOnAwake", !start.waits);
        // The loop holds on to a member of the temporary entry, which keeps the whole entry alive
        // until the loop ends.
        for (const Entry& group : withDefaults().children)
            writeGroup(group);
        // A delay of 0.5 on the node and a startDelay of 0.2 give 0.7. Without a delay on the
        // node, the startDelay written with the main group is all there is.
        if (const Entry* main = emitter.find("main"); start.delay > 0)
            properties.number(
                "StartDelay", start.delay + scene.style.number(emitter, main ? main->text("startDelay", "0") : "0"));
        // An inner emitter with "subEmitter" must not play by itself, so it waits and drops the
        // delay. The others start just as this one does.
        for (const Entry& inner : emitter.all("emitters"))
            EmitterWriter(scene, inner, *message.add_children())
                .write(inner.find("subEmitter") ? Start { .waits = true } : start);
    }

private:
    // The particle system's own defaults are all 1, and its shape is a cone. Here, what is not written does nothing.
    Entry withDefaults()
    {
        // Each row fills a single key. An emitter with only velocity x also gets y and z of 0 and
        // inWorldSpace, one without velocity gets none of them, and emission rate is filled in
        // either way.
        static constexpr struct {
            const char *group, *key, *value;
            bool always = false; // Otherwise only when the emitter names the group.
        } defaults[] = {
            { "emission", "rate", "0", true },
            { "initial", "speed", "0", true },
            { "initial", "rotation", "0", true },
            { "velocity", "x", "0" },
            { "velocity", "y", "0" },
            { "velocity", "z", "0" },
            { "velocity", "inWorldSpace", "yes" },
            { "force", "x", "0" },
            { "force", "y", "0" },
            { "force", "z", "0" },
            { "force", "inWorldSpace", "yes" },
            { "clampVelocity", "dampen", "0" },
            { "clampVelocity", "drag", "0" },
        };
        // A copy, so that the preset's own entry stays as it was written.
        Entry completed = emitter;
        for (const auto& [group, key, value, always] : defaults) {
            // A key the emitter has written wins over the row.
            if ((always || completed.find(group)) && !completed.member(group).find(key))
                completed.member(group).children.push_back(emitter.scalar(key, value));
        }
        // This is written before the groups, so a "shape" group can still switch its module on
        // afterwards.
        properties.check("ShapeModuleEnabled", false);
        return completed;
    }

    // The keys with a form of their own are handled first. What remains must be a group of
    // settings.
    void writeGroup(const Entry& group)
    {
        if (group.key == "picture")
            return writePicture(group, group.value);
        if (group.key == "frames")
            return writeFrames(group);
        if (group.key == "aim")
            return writeAim(group);
        if (group.key == "blend")
            return writeBlend(group);
        // These are written by write, each as a node of its own.
        if (group.key == "emitters")
            return;

        const bool isModule = group.key != "main" && group.key != "renderer";
        // "shape" gives "ShapeModule" and "renderer" gives "Renderer", while "main" adds nothing:
        // its "startDelay" is simply "StartDelay".
        const std::string prefix = group.key == "main" ? "" : capitalised(group.key) + (isModule ? "Module" : "");
        // Naming a module switches it on. A group without such a property is left alone.
        if (settings.getProperty(prefix + "Enabled"))
            properties.check(prefix + "Enabled", true);
        // A bare value under an unknown key ends here. An unknown group with children gets as far
        // as writeSetting, where its first setting is not found.
        if (group.children.empty())
            group.fail("an emitter has a picture or frames, aim, blend, emitters, and the settings of modules");
        for (const Entry& setting : group.children) {
            // The axes have a longer name: x of "velocity" is "VelocityModuleXCurve".
            const bool isAxis = setting.key == "x" || setting.key == "y" || setting.key == "z";
            writeSetting(prefix + capitalised(setting.key) + (isAxis ? "Curve" : ""), setting, isAxis);
        }
    }

    void writePicture(const Entry& origin, const std::string& name)
    {
        const Lookup::Picture picture = scene.lookup.picture(origin, name);
        properties.frame("displayFrame", picture.sheet, picture.frame);
    }

    // "spark_[3..12]" has the prefix "spark_", the first frame 3 and the last frame 12.
    void writeFrames(const Entry& frames)
    {
        const size_t range = frames.value.find('[');
        int first = 0, last = 0;
        // The bracket must be found before the text is read from there, because the position is
        // used as an offset.
        if (range == std::string::npos || std::sscanf(frames.value.c_str() + range, "[%d..%d]", &first, &last) != 2)
            frames.fail("frames are written NAME[FIRST..LAST]");
        const std::string prefix = frames.value.substr(0, range);
        // The result is dropped. The call only puts the last name through the lookup as well; the
        // frames between are not looked up.
        scene.lookup.picture(frames, prefix + std::to_string(last));
        // The first frame also serves as the picture of the node.
        writePicture(frames, prefix + std::to_string(first));
        properties.choice("UVModuleMode", RRP::UVModule::NamedFrames);
        properties.text(PropertyType::String, "UVModuleFrameNamePrefix", prefix);
        properties.integer("UVModuleFrameStartIndex", first);
        properties.integer("UVModuleFrameEndIndex", last);
    }

    // A circle's arc begins at the x axis, so the node is turned until the arc's middle points where it should.
    void writeAim(const Entry& aim)
    {
        const Entry* shape = emitter.find("shape");
        if (!shape || !shape->find("arc"))
            aim.fail("only a circle with an arc can be aimed");
        // With an arc of 60 and an aim of 90 the rotation is 30 - 90 = -60. Rotation counts
        // clockwise, so the arc then runs from 60 to 120 and its middle is at 90.
        properties.number("rotation", numberOf(*shape->find("arc")) / 2 - numberOf(aim), PropertyType::Degrees);
    }

    // Without this key no blendFunc is written at all.
    void writeBlend(const Entry& blend)
    {
        if (blend.value != "add")
            blend.fail("the only other way to blend is add");
        auto* mode = properties.add(PropertyType::BlendFunc, "blendFunc").mutable_mode();
        mode->set_src(static_cast<int>(vestra::BlendFunc::ADDITIVE.src));
        mode->set_dst(static_cast<int>(vestra::BlendFunc::ADDITIVE.dst));
    }

    // The system's list of fields says which settings there are and what each one takes.
    void writeSetting(const std::string& name, const Entry& setting, bool isAxis)
    {
        // The name is complete here, with its module and "Curve". The property's value does not
        // matter, only which type it holds.
        const std::optional<RRP::PropertyData> kind = settings.getProperty(name);
        if (!kind)
            setting.fail("particles have no setting " + name);
        // The type decides how the text is read, and for a switch everything but "yes" means no. A
        // new type needs a branch before the last one, which takes whatever is left as bursts.
        if (holds_alternative<bool>(*kind))
            properties.check(name, setting.value == "yes");
        else if (holds_alternative<int32_t>(*kind))
            properties.integer(name, choiceOf(name, setting));
        else if (holds_alternative<float>(*kind))
            properties.number(name, numberOf(setting));
        else if (holds_alternative<vestra::Vec2>(*kind))
            properties.point(name, scene.style.number(setting, setting.item(0)), scene.style.number(setting, setting.item(1)),
                PropertyType::FloatXY);
        else if (holds_alternative<std::string>(*kind))
            properties.text(PropertyType::String, name, setting.value);
        else if (holds_alternative<RRP::MinMaxCurveData>(*kind))
            writeCurve(*properties.add(PropertyType::MinMaxCurveData, name).mutable_minmaxcurvedata(), setting, isAxis);
        else if (holds_alternative<RRP::MinMaxGradientData>(*kind))
            writeColors(*properties.add(PropertyType::MinMaxGradientData, name).mutable_minmaxgradientdata(), setting);
        else
            writeBursts(*properties.add(PropertyType::EmissionData, name).mutable_emissiondata(), setting);
    }

    // Gives the number behind a word, or reads the setting as a number and cuts off its fraction.
    int choiceOf(const std::string& name, const Entry& setting) const
    {
        using Renderer = RRP::ParticleSystemRendererData;
        // The words belong to one property each, so "circle" means something for ShapeModuleType
        // only. A new word must be added under the full property name.
        static const std::map<std::string, std::map<std::string, int>> choices {
            { "EmissionModuleType", { { "distance", RRP::EmissionModule::OverDistance } } },
            { "ShapeModuleType",
                { { "sphere", RRP::ShapeModule::Sphere }, { "cone", RRP::ShapeModule::Cone }, { "box", RRP::ShapeModule::Box },
                    { "circle", RRP::ShapeModule::Circle } } },
            { "SubEmitterModuleSubEmitterType",
                { { "birth", RRP::SubEmitterModule::Birth }, { "death", RRP::SubEmitterModule::Death } } },
            { "RendererRenderMode", { { "stretched", Renderer::Stretched } } },
            { "RendererSortMode",
                { { "oldest-on-top", Renderer::OldestOnTop }, { "youngest-on-top", Renderer::YoungestOnTop } } },
        };
        // Both levels are checked first, since at throws on a missing key.
        const bool isWord = choices.contains(name) && choices.at(name).contains(setting.value);
        return isWord ? choices.at(name).at(setting.value) : static_cast<int>(numberOf(setting));
    }

    // An axis is only random when all three are, so each is written as a pick, if only between two equal values.
    void writeCurve(QuendoInfo::MinMaxCurveData& curve, const Entry& setting, bool isAxis) const
    {
        using State = RRP::MinMaxCurveState;
        // For a single value both ends are the same entry.
        const auto [lower, upper] = endsOf(setting);
        const bool isPick = setting.isList || isAxis, isFlat = lower.children.empty() && upper.children.empty();
        // 5 is a Constant, [2, 4] is TwoConstants, {0: 1, 1: 0} is a Curve, and a list of two such
        // curves is TwoCurves. An axis of 3 becomes TwoConstants from 3 to 3.
        curve.set_minmaxstate(static_cast<int>(isPick ? (isFlat ? State::TwoConstants : State::TwoCurves)
                : isFlat                              ? State::Constant
                                                      : State::Curve));
        // A constant lives in the scalar, over a curve that is 1 throughout. In the other cases
        // the keys hold the real values, so the scalar must stay 1.
        curve.set_scalar(isFlat && !isPick ? numberOf(setting) : 1);
        if (isFlat && !isPick) {
            curve.mutable_maxcurve()->add_curve()->set_value(1);
            return;
        }
        // A single curve is written into both places, because both ends are the same entry.
        writeKeys(*curve.mutable_mincurve(), lower);
        writeKeys(*curve.mutable_maxcurve(), upper);
    }

    // Straight lines join the keys.
    void writeKeys(QuendoInfo::AnimationCurveData& curve, const Entry& keys) const
    {
        // The pointer outlives the next add_curve, since a repeated field of messages does not
        // move them when it grows.
        QuendoInfo::KeyframeData* before = nullptr;
        // A plain value comes as its own single item and makes one key at time 0.
        for (const Entry& written : keys.items()) {
            QuendoInfo::KeyframeData* key = curve.add_curve();
            key->set_time(timeOf(keys, written));
            key->set_value(numberOf(written));
            // Equal times are refused too, or the slope below would divide by zero.
            if (before && key->time() <= before->time())
                written.fail("the times of a curve must rise");
            // From 2 at time 0 to 4 at time 0.5 the slope is 4, written as the way out of the
            // first key and into the second. The first key's inslope and the last key's outslope
            // stay unset.
            if (before) {
                key->set_inslope((key->value() - before->value()) / (key->time() - before->time()));
                before->set_outslope(key->inslope());
            }
            before = key;
        }
    }

    void writeColors(QuendoInfo::MinMaxGradientData& colors, const Entry& setting) const
    {
        using State = RRP::MinMaxGradientState;
        const auto [lower, upper] = endsOf(setting);
        // Only two plain colours count as colours. In a list of a colour and a gradient the colour
        // is taken for a gradient and fails for want of keys.
        if (lower.children.empty() && upper.children.empty()) {
            colors.set_minmaxstate(static_cast<int>(setting.isList ? State::TwoColors : State::Color));
            *colors.mutable_mincolor() = colorOf(lower);
            *colors.mutable_maxcolor() = colorOf(upper);
            return;
        }
        colors.set_minmaxstate(static_cast<int>(setting.isList ? State::TwoGradients : State::Gradient));
        writeGradient(*colors.mutable_mingradient(), lower);
        writeGradient(*colors.mutable_maxgradient(), upper);
    }

    // Colour and opacity have separate lists of keys, so each written key goes into both, at the
    // same time.
    void writeGradient(QuendoInfo::GradientNEWData& gradient, const Entry& keys) const
    {
        if (keys.children.size() < 2 || keys.children.size() > RRP::GradientNEW::mostKeys)
            keys.fail("a gradient has two to eight keys");
        for (const Entry& written : keys.children) {
            const QuendoInfo::Color4 color = colorOf(written);
            QuendoInfo::Color3BData* colorKey = gradient.add_colorkeys();
            colorKey->set_time(RRP::gradientTime(timeOf(keys, written)));
            colorKey->mutable_color()->set_r(color.r());
            colorKey->mutable_color()->set_g(color.g());
            colorKey->mutable_color()->set_b(color.b());
            QuendoInfo::AlphaData* alphaKey = gradient.add_alphakeys();
            // Takes the converted time from the colour key, so that the two cannot drift apart.
            alphaKey->set_time(colorKey->time());
            alphaKey->set_alpha(color.a());
        }
    }

    void writeBursts(QuendoInfo::EmissionData& bursts, const Entry& setting) const
    {
        // A list is refused because the keys are the times: {0: 10, 0.5: 20} is 10 at the start
        // and 20 at 0.5.
        if (setting.children.empty() || setting.isList || setting.children.size() > RRP::Bursts().slots.size())
            setting.fail("up to four bursts are written {TIME: COUNT, …}");
        for (const Entry& written : setting.children) {
            QuendoInfo::BurstData* burst = bursts.add_bursts();
            burst->set_time(timeOf(setting, written));
            // The fraction of a count is cut off.
            burst->set_count(static_cast<uint32_t>(numberOf(written)));
        }
    }

    // A list of two is a random pick between them.
    static std::pair<const Entry&, const Entry&> endsOf(const Entry& setting)
    {
        // Callers can then treat one value and two alike. The references point into the setting,
        // which must live as long as they are used.
        if (!setting.isList)
            return { setting, setting };
        if (setting.children.size() != 2)
            setting.fail("a random value lies between two");
        return { setting.children[0], setting.children[1] };
    }

    // "white", or "white 50%".
    QuendoInfo::Color4 colorOf(const Entry& written) const
    {
        // Without a blank the position is npos, so the whole text is the colour and the opacity is
        // 1.
        const size_t blank = written.value.find(' ');
        const float opacity = blank == std::string::npos ? 1 : scene.style.number(written, written.value.substr(blank + 1));
        return color4(scene.style.color(written, written.value.substr(0, blank)), opacity);
    }

    // Goes through the style, so a setting takes whatever the style reads as a number.
    float numberOf(const Entry& written) const { return scene.style.number(written, written.value); }
    // The addresses are compared because a plain value is its own item. Its key is then the name
    // of the setting, not a time.
    float timeOf(const Entry& keys, const Entry& key) const { return &key == &keys ? 0 : scene.style.number(key, key.key); }

    Scene& scene;
    const Entry& emitter;
    QuendoInfo::Node& message;
    Properties properties;
    // Only asked which properties there are and of which type. The emitter's values do not go in
    // here.
    RRP::ParticleSystemSettings settings;
};

}

// The node is a system that emits nothing itself, so that one event starts all its emitters.
void NodeWriter::writeParticles()
{
    // A copy of its own, since the parameters of this one node are filled into it.
    Entry preset = scene.lookup.particles(*entry.find("particles"));
    preset.allowOnly("parameters emitters");
    Parameters parameters;
    // What the preset declares serves as the default value.
    for (const Entry& declared : preset.all("parameters"))
        parameters[declared.key] = declared;
    for (const Entry& given : entry.all("with")) {
        // Only declared names may be given, so a misspelt one fails instead of having no effect.
        if (!parameters.contains(given.key))
            given.fail("no such parameter: " + given.key);
        parameters[given.key] = given;
    }
    // fillIn wants this set, but nothing here reads it.
    std::set<std::string> dropped;
    // Must come before the loop over the emitters, which reads the filled entries.
    fillIn(preset.member("emitters"), parameters, dropped);

    setClass("RParticleSystem");
    properties.check("EmissionModuleEnabled", false);
    properties.check("Looping", false);
    // Since the node itself emits nothing, its waiting and its delay are handed to the emitters.
    const EmitterWriter::Start start { .waits = entry.says("waits"), .delay = style.number(entry, entry.text("delay", "0")) };
    for (const Entry& emitter : preset.all("emitters"))
        EmitterWriter(scene, emitter, *node.message->add_children()).write(start);
}

}
