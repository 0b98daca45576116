// Tables of texts. The name's extension tells the form: ".lan" lists its keys in order, ".plist" maps them, and
// "KivLocalization.plist" holds the keys right at its root.
#include "content/tool/builders.h"

#include "platform/engine/file/property_list.h"
#include "src/kiv_core/formats/yaml_tree.h"

namespace content {

using vestra::Value;
using vestra::ValueMap;
using vestra::ValueVector;
using vestra::writePropertyList;

// An entry needs a text in each of these; ".lan" tables also list them, in this order.
static constexpr const char* codes[] = { "en", "zh-cn", "ar" };

// Looks up each wanted code, then compares counts: an entry with en, zh-cn, ar and fr has four
// children against three texts and is refused. An entry that is no map is given an empty node, so
// it fails as one without a text in "en".
static ValueMap textsOf(const kivcore::YamlNode& entry, const Path& file)
{
    ValueMap texts;
    for (const char* code : codes) {
        kivcore::YamlNode text = entry.kind() == kivcore::YamlNode::Map ? entry.find(code) : kivcore::YamlNode();
        if (!text || text.value().empty())
            throw ContentError(file, entry.line(), "\"" + entry.key() + "\" has no text in " + code);
        texts[code] = Value(text.value());
    }
    if (entry.size() != texts.size())
        throw ContentError(file, entry.line(), "\"" + entry.key() + "\" has a text in an unknown language");
    return texts;
}

static std::string buildTable(const Path& file, const std::string& name)
{
    ValueMap map;
    // The map finds keys that stand twice, while these two keep the order of the file.
    ValueVector keys, list;
    try {
        kivcore::YamlNode root = kivcore::parseYaml(readFile(file)).root;
        for (size_t i = 0; root && i < root.size(); i++) {
            const std::string& key = root[i].key();
            ValueMap texts = textsOf(root[i], file);
            if (!map.emplace(key, texts).second)
                throw ContentError(file, root[i].line(), "\"" + key + "\" stands here twice");
            keys.push_back(Value(key));
            list.push_back(Value(ValueMap { { key, Value(texts) } }));
        }
    } catch (const kivcore::YamlError& error) {
        // Faults of the YAML itself leave in the same form as those found above, with file and
        // line.
        throw ContentError(file, error.line, error.what());
    }

    if (name == "KivLocalization.plist") { // serves both kinds of look-up
        // The copy is taken before the new key goes in, so the inner table holds texts alone.
        map["localization"] = Value(ValueMap(map));
        return writePropertyList(map);
    }
    if (name.ends_with(".lan")) {
        ValueVector languages(std::begin(codes), std::end(codes));
        return writePropertyList({ { "localization", Value(list) }, { "lans", Value(languages) } });
    }
    return writePropertyList({ { "localization", Value(map) }, { "localizationKeys", Value(keys) } });
}

std::vector<Job> languages(const Content& content)
{
    std::vector<Job> jobs;
    for (const Path& file : content.files("languages", ".yaml")) {
        // Takes off ".yaml" alone: "Shop.lan.yaml" gives "Shop.lan", whose own extension then
        // picks the form in buildTable().
        std::string name = file.stem().string();
        jobs.push_back({ "texts " + name, { file }, [=](Package& package) { package.write(name, buildTable(file, name)); } });
    }
    return jobs;
}

}
