/*
 * Collects the names that scenes may refer to and answers questions about them. The constructor
 * reads the content's folders and fills one map from a question such as "skeleton NAME" to its
 * answer; after that the map is only read. Questions about files are the exception, since they are
 * answered from the disk when asked. A Lookup puts its questions through ask, which also notes
 * them in the job's package, and turns a missing name into an error at the entry that used it.
 * Parsed files are kept in a second map that grows on demand under a mutex.
 */
#include "content/tool/scenes/catalogue.h"

#include "content/tool/pictures/catalogue.h"
#include "content/tool/style.h"
#include "src/kiv_core/text.h"

namespace content {

// "Pour_{from}_{to}" is "Pour_{}_{}".
static std::string withoutVariables(std::string name)
{
    // After the erase, the closing brace stands at open + 1, so the search goes on behind the
    // emptied pair. Without a closing brace, all that follows the open one is erased.
    for (size_t open = name.find('{'); open != std::string::npos; open = name.find('{', open + 1))
        name.erase(open + 1, name.find('}', open) - open - 1);
    return name;
}

// Without a "file" member the scene is named after its source file. A list gives one entry without
// members for each name; a map gives its own children, so that each name keeps the members written
// under it.
std::vector<Entry> variantsOf(const Entry& scene)
{
    const Entry* names = scene.find("file");
    if (!names)
        return { scene.map(scene.file->path.stem().string(), {}) };
    std::vector<Entry> variants;
    // Ranges are only written out in children, so a single name is first wrapped in a list of one.
    // That way "file: level_[1..3]" gives three variants as well.
    Entry written = names->value.empty() ? *names : names->list("", { *names });
    writeOutRanges(written);
    for (const Entry& name : written.children)
        variants.push_back(written.isList ? name.map(name.value, {}) : name);
    if (variants.empty())
        names->fail("the scene has no name");
    return variants;
}

// --- For all scenes ---------------------------------------------------------------------------------------------------

SceneCatalogue::SceneCatalogue(const Content& content) : content(content), style(content)
{
    // The three lines of the answer are taken apart again in Lookup::picture, so both must keep
    // the same order. With emplace, the first picture of a name stays.
    for (const Drawing& drawing : allDrawings(content))
        answers.emplace("picture " + drawing.name, drawing.sheet + '\n' + drawing.frame + '\n' + std::to_string(drawing.border));
    for (const Path& file : content.files("languages", ".yaml")) {
        const std::string table = file.stem().string();
        // For "menu.en.yaml" both "table menu.en" and "table menu" lead to "menu.en".
        answers["table " + table] = answers["table " + file.stem().stem().string()] = table;
        const kivcore::YamlTree texts = readYaml(file);
        // A key may stand in several tables, so their names are added up, one a line.
        for (size_t i = 0; texts.root && i < texts.root.size(); ++i)
            answers["text " + texts.root[i].key()] += table + '\n';
    }
    for (const Path& bank : content.files("sounds", ".yaml"))
        addSounds(readEntries(content, bank), bank.stem().string() + ".bnk");
    for (const Path& skeleton : content.files("skeletons", ".yaml"))
        addSkeleton(skeleton);
    for (const Path& file : content.files("scenes", ".yaml"))
        addScenes(file);
    for (const auto& [name, file] : content.filesByName("style/scenes", ".yaml"))
        answers["base " + name] = content.relative(file);
    for (const auto& [name, file] : content.filesByName("style/pieces", ".yaml"))
        answers["piece " + name] = content.relative(file);
}

void SceneCatalogue::addSounds(const Entry& bank, const std::string& name)
{
    const Entry* events = bank.find("events");
    // A bank without "events" has its events directly at the top.
    for (const Entry& event : (events ? *events : bank).children) {
        // One key may name several sounds with commas between them. Their variables are emptied
        // here and in Lookup::bank, so that the names written in a bank and in a scene meet
        // whatever their variables are called.
        for (const std::string& sound : splitOutside(withoutVariables(event.key), ','))
            answers.emplace("sound " + sound, name);
    }
}

void SceneCatalogue::addSkeleton(const Path& file)
{
    const std::string name = file.stem().string();
    // The default skin can be asked for even where the skeleton's file doesn't list it.
    answers["skeleton " + name] = answers["skin " + name + "/default"] = "yes";
    const Entry skeleton = readEntries(content, file);
    for (const std::string kind : { "skin", "animation" }) {
        for (const Entry& member : skeleton.all(kind + "s"))
            answers[kind + " " + name + "/" + member.key] = "yes";
    }
}

// Only the names are parsed, since this is done for every scene in every build. A file with faults reports them in its job.
void SceneCatalogue::addScenes(const Path& file)
{
    // The line break in front lets the search for "\nfile:" also find a key on the very first
    // line, while an indented "file:" is passed over.
    const std::string text = '\n' + readFile(file), relative = content.relative(file);
    const size_t start = text.find("\nfile:");
    if (start == std::string::npos) {
        answers.emplace("scene " + file.stem().string(), relative);
        return;
    }
    // The names go on over blank, indented and comment lines, list items and closing brackets. The
    // block ends before the first line that begins otherwise, or at the end of the text.
    size_t end = start;
    do
        end = text.find('\n', end + 1);
    while (end != std::string::npos && std::string_view(" \n#-]}").find(text[end + 1]) != std::string_view::npos);
    try {
        const std::string_view names = std::string_view(text).substr(start, end - start);
        for (const Entry& variant : variantsOf(parseEntries(content, file, names)))
            answers.emplace("scene " + variant.key, relative);
    } catch (const ContentError&) {
    }
}

// A question that ends in "{" is about the first of all names that begin so.
std::string SceneCatalogue::answer(const std::string& question) const
{
    if (constexpr std::string_view aboutFile = "file "; question.starts_with(aboutFile)) {
        const Path file = content.folder / question.substr(aboutFile.size());
        return exists(file) ? content.hashOf(file) : "";
    }
    // "picture drop_{" is cut to "picture drop_". The map is sorted, so lower_bound gives the
    // first name that could begin so, and starts_with tells whether it does.
    const bool isFamily = question.ends_with('{');
    const std::string wanted = question.substr(0, question.size() - isFamily);
    const auto found = isFamily ? answers.lower_bound(wanted) : answers.find(wanted);
    return found != answers.end() && found->first.starts_with(wanted) ? found->second : "";
}

const Entry& SceneCatalogue::entries(const std::string& file) const
{
    // The lock is held while a file is read, so two jobs never read the same one twice. The
    // reference stays good after the lock is gone, because a map doesn't move its elements and
    // none are removed here.
    const std::lock_guard lock(filesMutex);
    const auto found = files.find(file);
    return found != files.end() ? found->second : files.emplace(file, readEntries(content, content.folder / file)).first->second;
}

std::string SceneCatalogue::allTextKeys() const
{
    constexpr std::string_view aboutText = "text ";
    std::string keys;
    for (const auto& [question, tables] : answers) {
        if (question.starts_with(aboutText))
            keys += question.substr(aboutText.size()) + '\n';
    }
    return keys;
}

// --- For one job ------------------------------------------------------------------------------------------------------

static std::string familyOf(const std::string& name)
{
    // "drop_{V}" becomes "drop_{", the form that answer() takes for a family. What follows the
    // first variable is not compared.
    const size_t variable = name.find('{');
    return variable == std::string::npos ? name : name.substr(0, variable + 1);
}

// The question is noted even when the answer is empty, since a thing that is added later changes
// that answer too.
std::string Lookup::ask(const std::string& question) const
{
    package.questions.insert(question);
    return catalogue.answer(question);
}

std::string Lookup::demand(const Entry& entry, const std::string& kind, const std::string& name) const
{
    std::string answer = ask(kind + " " + name);
    if (answer.empty())
        entry.fail("no such " + kind + ": " + name);
    return answer;
}

Lookup::Picture Lookup::picture(const Entry& entry, const std::string& name) const
{
    const std::vector<std::string> fields = kivcore::split(demand(entry, "picture", familyOf(name)), "\n");
    // The name keeps its variable and takes the extension of the first picture of the family:
    // "drop_{V}" with the frame "drop_1.png" becomes "drop_{V}.png". Sheet and border are also
    // those of the first.
    return { fields[0], name + fields[1].substr(fields[1].rfind('.')), std::stof(fields[2]) };
}

std::string Lookup::textTable(const Entry& entry, const std::string& name) const { return demand(entry, "table", name); }

std::vector<std::string> Lookup::tablesWith(const std::string& key) const
{
    // A key that no table has gives an empty list and no error, so the caller must decide what
    // that means.
    return splitOutside(ask("text " + familyOf(key)), '\n');
}

std::string Lookup::bank(const Entry& entry, const std::string& soundEvent) const
{
    return demand(entry, "sound", withoutVariables(soundEvent));
}

void Lookup::checkSkeleton(const Entry& entry, const std::string& name) const { demand(entry, "skeleton", name); }

void Lookup::checkAnimation(const Entry& entry, const std::string& skeleton, const std::string& name) const
{
    demand(entry, "animation", skeleton + "/" + familyOf(name));
}

void Lookup::checkSkin(const Entry& entry, const std::string& skeleton, const std::string& name) const
{
    demand(entry, "skin", skeleton + "/" + familyOf(name));
}

const Entry& Lookup::base(const Entry& name, bool piecesFirst) const
{
    // The kind that is tried first is asked about even if the other one has the name. A new file
    // that would take precedence therefore changes an answer of this job.
    for (const bool isPiece : { piecesFirst, !piecesFirst }) {
        if (const std::string file = ask((isPiece ? "piece " : "base ") + name.value); !file.empty())
            return source(file);
    }
    name.fail((piecesFirst ? "no such piece: " : "no such base scene: ") + name.value);
}

const Entry& Lookup::particles(const Entry& name) const
{
    const std::string file = "style/particles/" + name.value + ".yaml";
    // This one question both tells whether the file exists and ties the job to its contents.
    if (ask("file " + file).empty())
        name.fail("no such particles: " + name.value);
    return catalogue.entries(file);
}

const Entry& Lookup::scene(const Entry& name) const { return source(demand(name, "scene", name.value)); }

const Entry& Lookup::source(const std::string& file) const
{
    // The answer isn't used here. Asking puts the file's hash among the job's questions, so that a
    // change of the file counts.
    ask("file " + file);
    return catalogue.entries(file);
}

}
