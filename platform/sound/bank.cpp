/*
 * Reads a bank's JSON into events that are found by the id of their name. Loading parses the text
 * and hands each event to one reader, which builds its actions and loads their sounds through
 * small checking functions. These throw on a wrong value, and loading turns that into an error
 * text and a null bank, so a half-read bank is not handed out. A sound file that fails to load is
 * no error: it stays in its list as null.
 */
#include "platform/sound/bank.h"

#include "platform/base/json.h"

#include <algorithm>
#include <fstream>
#include <iterator>
#include <stdexcept>

namespace sound {

using json11::Json;

namespace {

// Has a type of its own so that loading catches just what is wrong with the bank's content; other
// exceptions pass through.
struct Malformed : std::runtime_error {
    using runtime_error::runtime_error;
};

// Refuses an empty text as well as a missing one. The reference points into `value`, so it must
// not outlive the JSON.
const std::string& text(const Json& value, const char* what)
{
    if (!value.is_string() || value.string_value().empty())
        throw Malformed(std::string(what) + " must be a text");
    return value.string_value();
}

// A missing value gives the fallback as it is, but a number outside the limits is moved to the
// nearer one, not refused: a volume of 9 becomes 4.
float number(const Json& value, const char* what, float fallback, float least, float most)
{
    if (value.is_null())
        return fallback;
    if (!value.is_number())
        throw Malformed(std::string(what) + " must be a number");
    return static_cast<float>(std::clamp<double>(value.number_value(), least, most));
}

std::array<float, 2> range(const Json& value, const char* what, float fallback, float least, float most)
{
    if (!value.is_null() && value.array_items().size() != 2)
        throw Malformed(std::string(what) + " must be two numbers");
    // Indexing a null value gives null again, so a missing pair becomes the fallback twice.
    return { number(value[0], what, fallback, least, most), number(value[1], what, fallback, least, most) };
}

Bus bus(const Json& value)
{
    // A missing bus means effects. Mute and unmute get here only with a value, so they have to
    // name theirs.
    if (value.is_null() || value == Json("effects"))
        return Bus::Effects;
    if (value == Json("music"))
        return Bus::Music;
    throw Malformed("a bus is \"music\" or \"effects\"");
}

ParameterCurve curve(const Json& json)
{
    constexpr float far = 1e6f;
    ParameterCurve curve;
    curve.parameter = getIDFromString(text(json["name"], "a parameter's name"));
    curve.from = number(json["from"], "from", 0, -far, far);
    curve.to = number(json["to"], "to", 1, -far, far);
    // Without a value of its own the parameter begins at `from`, already limited above.
    curve.initial = number(json["initial"], "initial", curve.from, -far, far);
    curve.volume = range(json["volume"], "volume", 1, 0, 4);
    curve.semitones = range(json["pitch"], "pitch", 0, -24, 24);
    return curve;
}

// One reader serves a whole bank, so events that name the same file share one clip. The clips
// outlive the reader through their shared pointers.
class Reader {
public:
    explicit Reader(std::string folder) : folder(std::move(folder)) { }

    Event event(const Json& json)
    {
        Event event { text(json["name"], "an event's name"), {} };
        for (const Json& action : json["actions"].array_items()) {
            // The first key found in this order decides, so an action with both "play" and "stop"
            // plays. A missing list of actions leaves the event empty.
            if (!action["play"].is_null())
                event.actions.push_back(play(action));
            else if (!action["stop"].is_null())
                event.actions.push_back(Stop { getIDFromString(text(action["stop"], "stop")),
                    static_cast<int>(number(action["fade"], "fade", 0, 0, 60000)) });
            else if (!action["mute"].is_null())
                event.actions.push_back(Mute { bus(action["mute"]), true });
            else if (!action["unmute"].is_null())
                event.actions.push_back(Mute { bus(action["unmute"]), false });
            else
                throw Malformed("an action is play, stop, mute or unmute");
        }
        return event;
    }

private:
    Play play(const Json& json)
    {
        Play play;
        play.clips = clips(json["play"]);
        play.bySwitch = !json["switch"].is_null();
        play.byState = !json["state"].is_null();
        // When both are given, the switch names the group.
        if (play.bySwitch || play.byState)
            play.group = getIDFromString(text(json[play.bySwitch ? "switch" : "state"], "a group"));
        // The keys become ids like the group itself. A case's list replaces the plain one, so it
        // must be a list too, though it may be empty.
        for (const auto& [value, files] : json["cases"].object_items())
            play.cases[getIDFromString(value)] = clips(files);
        play.bus = bus(json["bus"]);
        play.volume = number(json["volume"], "volume", 1, 0, 4);
        // Anything but a JSON true reads as false here, even the number 1, without an error.
        play.loop = json["loop"].bool_value();
        play.once = json["once"].bool_value();
        for (const Json& parameter : json["parameters"].array_items())
            play.curves.push_back(curve(parameter));
        return play;
    }

    Clips clips(const Json& names)
    {
        if (!names.is_array())
            throw Malformed("sound files must be a list");
        Clips clips;
        for (const Json& name : names.array_items())
            clips.push_back(clip(text(name, "a sound file")));
        return clips;
    }

    std::shared_ptr<const Clip> clip(const std::string& name)
    {
        if (name.find('/') != std::string::npos)
            throw Malformed("a sound file lies beside its bank: " + name);
        // A failed load is remembered as null too, so a missing file is tried once for the bank,
        // however many events name it.
        auto [known, added] = loaded.try_emplace(name);
        if (added)
            known->second = Clip::load(folder + name);
        return known->second;
    }

    std::string folder;
    std::map<std::string, std::shared_ptr<const Clip>> loaded;
};

}

// Pass `error` empty: whatever text it holds after parsing counts as a failure.
std::shared_ptr<const Bank> Bank::load(const std::string& path, std::string& error)
{
    std::ifstream stream(path, std::ios::binary);
    if (!stream) {
        error = "cannot be read";
        return nullptr;
    }
    Json json = Json::parse(std::string(std::istreambuf_iterator<char>(stream), {}), error);
    if (!error.empty())
        return nullptr;
    try {
        if (!json["events"].is_array())
            throw Malformed("there is no list of events");
        auto bank = std::make_shared<Bank>();
        // Keeps the slash: "sounds/a.json" gives "sounds/". Without a slash, npos + 1 wraps to 0
        // and the folder is empty.
        Reader reader(path.substr(0, path.rfind('/') + 1));
        for (const Json& event : json["events"].array_items()) {
            Event read = reader.event(event);
            // Of two events with the same id the later one stays.
            bank->events[getIDFromString(read.name)] = std::move(read);
        }
        return bank;
    } catch (const Malformed& malformed) {
        error = malformed.what();
        return nullptr;
    }
}

}
