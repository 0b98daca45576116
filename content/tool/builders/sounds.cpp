// Sound banks: sounds/NAME.yaml gives NAME.bnk, its info table NAME.txt and the sound files.
//
//   Bottle_full: {beat: 0.07, bell: 6 8 10 . 11+13}
//
// An event has a line of notes for each instrument that takes part, one a beat: "." is a rest, "+" joins a chord.
// Several names, with commas between them, share a sound. With "pour: each" there is an event for every pour of a
// bottle, with its levels in the place of {from} and {to}. Music repeats each line until all of them end together, and then
// begins again.
#include "content/tool/builders.h"
#include "content/tool/builders/sounds_synthesiser.h"

#include "platform/base/json.h"
#include "platform/sound/sound.h"
#include "src/kiv_core/formats/yaml_tree.h"
#include "src/kiv_core/text.h"

#include <charconv>
#include <numeric>
#include <sstream>

namespace content {

using json11::Json;
using kivcore::YamlNode;

namespace {

constexpr int fadeMilliseconds = 600; // of a sound that is stopped

// The levels of a bottle before and after a pour. 0 to 0 stands for an event without a pour, since
// poursOf() gives no pour that ends at 0.
struct Pour {
    int from = 0, to = 0;

    std::string inName(std::string name) const
    {
        for (auto [place, level] : { std::pair(std::string("{from}"), from), std::pair(std::string("{to}"), to) }) {
            // Starts again from the front each time, which comes to an end because the digits put
            // in hold no braces. "Pour_{from}_{to}" for 1 to 3 becomes "Pour_1_3".
            for (size_t at; (at = name.find(place)) != name.npos;)
                name.replace(at, place.size(), std::to_string(level));
        }
        return name;
    }
};

// Compares the setting with every rising pair of levels from 0 to 4. "each" takes all ten pairs
// and "1-3" just one; "3-1" or "0-5" matches none and is refused.
std::vector<Pour> poursOf(const YamlNode& setting, const Path& file)
{
    constexpr int full = 4;
    std::vector<Pour> pours;
    for (int from = 0; from < full; ++from) {
        for (int to = from + 1; to <= full; ++to) {
            if (setting.value() == "each" || setting.value() == std::to_string(from) + "-" + std::to_string(to))
                pours.push_back({ from, to });
        }
    }
    if (pours.empty())
        throw ContentError(file, setting.line(), "pour takes \"each\" or two levels, as in 0-4");
    return pours;
}

// The notes of one instrument, by beat.
struct Voice {
    std::string instrument;
    std::vector<std::vector<int>> beats;

    // Splits the line at its spaces, one word a beat: "6 8 . 11+13" gives four beats, the third
    // empty and the fourth with two steps. There is at least one beat afterwards, which play()
    // needs when it divides by their number.
    Voice(const YamlNode& line, const Path& file) : instrument(line.key())
    {
        std::istringstream words(line.value());
        for (std::string word; words >> word;) {
            // The beat is added before the word is read, so a rest keeps its place as an empty
            // chord.
            auto& chord = beats.emplace_back();
            if (word == ".")
                continue;
            for (const std::string& note : kivcore::split(word, "+")) {
                int step = 0;
                auto [end, problem] = std::from_chars(note.data(), note.data() + note.size(), step);
                // The number has to fill the whole note: "6x" yields 6 but stops early and is
                // refused. Steps below 1 pass, as frequency() goes on downwards.
                if (problem != std::errc() || end != note.data() + note.size())
                    throw ContentError(file, line.line(), "no note: \"" + word + "\"");
                chord.push_back(step);
            }
        }
        if (beats.empty())
            throw ContentError(file, line.line(), instrument + " has no notes");
    }
};

// What one event of the source says.
struct Score {
    std::vector<Voice> voices;
    float beat = 0.08f; // seconds
    bool isMusic = false;
    std::vector<Pour> pours; // each is an event of its own
    Json::array actions; // but for the playing itself

    // Sorts the entries by key: instruments become voices, settings change fields, and the rest
    // become actions in the order in which they stand.
    Score(const YamlNode& event, const Path& file)
    {
        for (size_t i = 0; i < event.size(); ++i) {
            const YamlNode entry = event[i];
            const std::string& key = entry.key();
            if (Synthesiser::knows(key))
                voices.emplace_back(entry, file);
            else if (key == "beat")
                beat = static_cast<float>(kivcore::leadingDouble(entry.value()));
            else if (key == "music")
                isMusic = entry.value() == "yes";
            else if (key == "pour")
                pours = poursOf(entry, file);
            else if (key == "stop")
                actions.push_back(Json::object { { key, entry.value() }, { "fade", fadeMilliseconds } });
            else if (key == "mute" || key == "unmute")
                actions.push_back(Json::object { { key, entry.value() } });
            else
                throw ContentError(file, entry.line(), "neither an instrument nor a setting: \"" + key + "\"");
            // The default passes, so this can fail only in the round that has just read "beat",
            // and the message then quotes the right entry.
            if (beat < 0.01f)
                throw ContentError(file, entry.line(), "no length of a beat in seconds: \"" + entry.value() + "\"");
        }
    }

    // An event that only stops or mutes others gets no sound file. A pour without any notes still
    // sounds.
    bool isSilent() const { return voices.empty() && pours.empty(); }

    // Mixes the water, if any, and all voices from time 0 on. In music the length is the least
    // common multiple of the voices' beats: lines of 8 and 6 beats play 24, the first three times
    // and the second four times. Otherwise each voice plays once, and the sound rings out as long
    // as it needs.
    Stereo play(Pour pour) const
    {
        Synthesiser synthesiser;
        if (pour.to > 0)
            synthesiser.pour(pour.from, pour.to);
        // 1 leaves both the multiple and the maximum unchanged, and gives a sound without voices a
        // length too.
        size_t length = 1;
        for (const Voice& voice : voices)
            length = isMusic ? std::lcm(length, voice.beats.size()) : std::max(length, voice.beats.size());
        for (const Voice& voice : voices) {
            for (size_t i = 0; i < (isMusic ? length : voice.beats.size()); ++i) {
                for (int step : voice.beats[i % voice.beats.size()])
                    synthesiser.strike(voice.instrument, step, i * beat);
            }
        }
        return isMusic ? synthesiser.finishLoop(length * beat) : synthesiser.finish();
    }
};

// Collects events and table while build() goes through the file, and writes both at the end. Build
// once per object: a second call would add the same events again. The package is held by reference
// and must outlive the bank.
class Bank {
public:
    Bank(Path file, Package& package) : file(std::move(file)), package(package) { }

    void build()
    {
        const std::string name = file.stem();
        YamlNode root = kivcore::parseYaml(readFile(file)).root;
        for (size_t i = 0; root && i < root.size(); ++i) {
            const Score score(root[i], file);
            // Without "pour" the loop runs once, with a pour from 0 to 0; with "pour: each" it
            // makes ten events.
            for (Pour pour : score.pours.empty() ? std::vector<Pour>(1) : score.pours)
                addEvent(kivcore::split(pour.inName(root[i].key()), ", "), score, pour);
        }
        package.write(name + ".bnk", Json(Json::object { { "events", events } }).dump());
        package.write(name + ".txt", table);
    }

private:
    // Makes one sound, named after the first name, and gives every name the same actions. "Tap,
    // Click" writes Tap.wav and two events that both play it.
    void addEvent(const std::vector<std::string>& names, const Score& score, Pour pour)
    {
        // A copy, because the next pour of the same score must not inherit this one's sound.
        // Playing comes after the stops and mutes.
        Json::array actions = score.actions;
        if (!score.isSilent()) {
            const std::string soundFile = names.front() + (score.isMusic ? ".ogg" : ".wav");
            const Stereo sound = score.play(pour);
            package.write(soundFile, score.isMusic ? encodeOgg(sound) : encodeWave(sound));
            Json::object play { { "play", Json::array { soundFile } } };
            if (score.isMusic)
                play.insert({ { "bus", "music" }, { "loop", true }, { "once", true } });
            actions.push_back(play);
        }
        for (const std::string& name : names) {
            events.push_back(Json::object { { "name", name }, { "actions", actions } });
            // The ID is worked out from the name alone, so moving events about in the source
            // doesn't change it.
            table += '\t' + std::to_string(sound::getIDFromString(name)) + '\t' + name + '\n';
        }
    }

    Path file;
    Package& package;
    Json::array events;
    std::string table = "Event\tID\tName\n";
};

}

std::vector<Job> sounds(const Content& content)
{
    std::vector<Job> jobs;
    for (const Path& file : content.files("sounds", ".yaml"))
        jobs.push_back({ "sounds/" + file.stem().string(), { file }, [file](Package& package) { Bank(file, package).build(); } });
    return jobs;
}

}
