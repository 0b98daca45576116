/*
 * Collects the package's pictures as SVG sources, each with its name, frame and sheet. The
 * constructor of Catalogue reads the files, then the lists and then the motifs, and each step
 * relies on the names entered before it. finished() works on a copy of the result and puts in what
 * a source refers to: parts from other pictures, gradients and the shared definitions.
 * namesOfSheet reads the same lists for the further names of a sheet, and recipeOf condenses
 * drawings and the colours they mention into a text to compare.
 */
#include "content/tool/pictures/catalogue.h"

#include "content/tool/pictures/motifs.h"
#include "content/tool/style.h"
#include "src/kiv_core/text.h"

#include <algorithm>
#include <map>
#include <set>

namespace content {

using kivcore::YamlNode;

namespace {

// The entry under this key names sheets, not pictures: addList passes over it and namesOfSheet
// reads it.
constexpr std::string_view sheetNamesKey = "sheets";

std::string replaced(std::string text, const std::string& what, const std::string& with)
{
    // The search goes on behind the inserted text, so `with` may contain `what`. An empty `what`
    // would match at every place and the loop would not end if `with` had any text.
    for (size_t at = 0; (at = text.find(what, at)) != text.npos; at += with.size())
        text.replace(at, what.size(), with);
    return text;
}

// Everything that stands between `before` and the next `after`.
std::set<std::string> allBetween(const std::string& text, std::string_view before, char after)
{
    std::set<std::string> found;
    for (size_t at = 0; (at = text.find(before, at)) != text.npos;) {
        at += before.size();
        // Without a closing `after` the rest of the text is taken. Repeated finds fall together in
        // the set, so callers define each thing once.
        found.insert(text.substr(at, text.find(after, at) - at));
    }
    return found;
}

// What stands inside the outermost element.
std::string bodyOf(const std::string& svg)
{
    // The '>' is searched from "<svg" on, which passes over an XML declaration; the last "</svg>"
    // leaves nested ones in the body.
    const size_t from = svg.find('>', svg.find("<svg")) + 1;
    return svg.substr(from, svg.rfind("</svg>") - from);
}

// Additions go to the end, so that the lines in error messages stay true.
std::string withDefinitions(std::string svg, const std::string& definitions)
{
    if (const size_t end = svg.rfind("</svg>"); end != svg.npos && !definitions.empty())
        svg.insert(end, "<defs>" + definitions + "</defs>");
    return svg;
}

// "url(#lit-gold)" shades from gold-light down to gold, "url(#deep-gold)" from gold down to gold-deep.
std::string gradientsOf(const std::string& svg)
{
    std::string gradients;
    auto add = [&](const std::string& id, const std::string& top, const std::string& bottom) {
        gradients += "<linearGradient id=\"" + id + "\" x2=\"0.25\" y2=\"1\"><stop class=\"stop-" + top
            + "\"/><stop offset=\"1\" class=\"stop-" + bottom + "\"/></linearGradient>";
    };
    for (const std::string& color : allBetween(svg, "url(#lit-", ')'))
        add("lit-" + color, color + "-light", color);
    for (const std::string& color : allBetween(svg, "url(#deep-", ')'))
        add("deep-" + color, color, color + "-deep");
    return gradients;
}

// indexOfName leads from a name to the first drawing that has it. Drawings are only appended, so
// these indexes stay right, but each must be entered just before its drawing is pushed. The
// content is held by reference and must outlive the catalogue.
class Catalogue {
public:
    explicit Catalogue(const Content& content) : content(content), templates(content.filesByName("style/pictures", ".svg"))
    {
        for (const Path& file : content.files("pictures", ".svg"))
            addFile(file);
        // A list can give another name only to a picture that has been entered already, so the
        // files have to come first.
        for (const Path& list : content.files("pictures", ".yaml"))
            addList(list);
        // Motifs come last: one whose name is already taken by a drawing is left out.
        for (const char* folder : { "scenes", "style" }) {
            for (const Path& scene : content.files(folder, ".yaml"))
                addMotifs(scene);
        }
    }

    std::vector<Drawing> finished() const
    {
        const Path sharedFile = content.folder / "style/pictures/shared.svg";
        const std::string shared = exists(sharedFile) ? bodyOf(readFile(sharedFile)) : "";
        // The parts are looked up in `drawings`, whose sources must stay as written, so only the
        // copy is changed.
        std::vector<Drawing> all = drawings;
        for (Drawing& drawing : all) {
            std::set<std::string> used;
            const std::string symbols = symbolsFor(drawing, used);
            // Links are rewritten after the symbols are in, so that those inside the parts change
            // too: "picture:coin" becomes "#picture-coin".
            const std::string svg = replaced(withDefinitions(drawing.source, symbols), "\"picture:", "\"#picture-");
            // The gradients are sought in the text that already has its parts, which may use
            // colours that the drawing itself doesn't.
            drawing.source = withDefinitions(svg, gradientsOf(svg) + shared);
        }
        return all;
    }

private:
    // "button_{warm,cold}.svg" is drawn once with "warm" in place of each "{}" in it, and once with "cold".
    void addFile(const Path& file)
    {
        const std::string name = file.stem().string(), source = readFile(file);
        const size_t open = name.find('{'), close = name.find('}');
        if (open == name.npos || close == name.npos)
            return add(name, file, source, file, 0);
        // "button_{warm,cold}" gives "button_warm" and "button_cold"; what stands before and
        // behind the braces is kept.
        for (const std::string& variant : kivcore::split(name.substr(open + 1, close - open - 1), ","))
            add(name.substr(0, open) + variant + name.substr(close + 1), file, replaced(source, "{}", variant), file, 0);
    }

    void addList(const Path& list)
    {
        const kivcore::YamlTree tree = readYaml(list);
        for (size_t i = 0; tree.root && i < tree.root.size(); i++) {
            const YamlNode entry = tree.root[i];
            if (entry.kind() == YamlNode::Map)
                addFamily(entry, list);
            else if (entry.key() != sheetNamesKey)
                addOtherName(entry, list);
        }
    }

    // "coin_small: coin" gives a drawing another name, and "coin: coin" puts it on another sheet as well.
    void addOtherName(const YamlNode& entry, const Path& list)
    {
        // A copy, because named() refers into the vector that add() extends.
        const Drawing original = named(entry.value(), list, entry.line());
        add(entry.key(), original.file, original.source, list, entry.line());
    }

    // "card_{n}: {template: card, motif: [🦊, 🐼], theme: sky}". The longest list says how many members there are; shorter
    // ones repeat. {n} counts from 1.
    void addFamily(const YamlNode& entry, const Path& list)
    {
        const YamlNode name = entry.find("template");
        const std::string wanted = name ? name.value() : "";
        if (!templates.contains(wanted))
            throw ContentError(list, entry.line(), "no such template: " + wanted);
        const Path& file = templates.at(wanted);
        size_t members = 1;
        // With lists of three and two values there are three members, and the third takes the
        // first value of the shorter list again. A single value counts as one.
        for (size_t i = 0; i < entry.size(); i++)
            members = std::max(members, entry[i].kind() == YamlNode::Sequence ? entry[i].size() : 1);

        const std::string source = readFile(file);
        for (size_t member = 0; member < members; member++) {
            // Serves both the source and the key, so that name and picture get the same values.
            // {n} is filled last and may therefore stand inside a value.
            auto filled = [&](std::string text) {
                for (size_t i = 0; i < entry.size(); i++) {
                    const YamlNode values = entry[i];
                    // An empty list is not treated as one, which keeps the remainder below from
                    // dividing by zero.
                    const bool isList = values.kind() == YamlNode::Sequence && values.size() > 0;
                    text = replaced(text, "{" + values.key() + "}", (isList ? values[member % values.size()] : values).value());
                }
                return replaced(text, "{n}", std::to_string(member + 1));
            };
            const std::string svg = filled(source);
            // What is still in braces has no value in the entry. A template therefore can't use
            // braces for anything else, such as style rules.
            for (const std::string& missing : allBetween(svg, "{", '}'))
                throw ContentError(list, entry.line(), "the template needs a value for " + missing);
            add(filled(entry.key()), file, svg, list, entry.line());
        }
    }

    void addMotifs(const Path& scene)
    {
        for (const std::string& motif : motifsIn(readFile(scene))) {
            if (!indexOfName.emplace(motif, drawings.size()).second)
                continue;
            // Has no sheet. The "emoji:" link is the form that withMotifs replaces by an image.
            drawings.push_back({ scene, motif, motif + ".png", "",
                R"(<svg xmlns="http://www.w3.org/2000/svg" width="136" height="128"><image width="136" height="128" href="emoji:)"
                    + motif + "\"/></svg>" });
        }
    }

    // The outermost folder in pictures/ of the file that names the picture is its sheet.
    void add(const std::string& name, const Path& file, const std::string& source, const Path& namedIn, size_t line)
    {
        // "sky.jpg" is named "sky" with the frame "sky.jpg"; "coin" gets the frame "coin.png".
        const bool hasExtension = name.ends_with(".png") || name.ends_with(".jpg") || name.ends_with(".webp");
        // A list at pictures/ui/icons/a.yaml gives "ui.plist"; a file directly in pictures/ has no
        // parent here and so no sheet.
        const Path place = namedIn.lexically_relative(content.folder / "pictures");
        Drawing drawing { .file = file,
            .name = hasExtension ? name.substr(0, name.rfind('.')) : name,
            .frame = hasExtension ? name : name + ".png",
            .sheet = place.has_parent_path() ? place.begin()->string() + ".plist" : "",
            .source = source };
        // The number begins behind the eight signs of "Borders ": "Borders 12" gives 12.
        if (const size_t at = source.find("Borders "); at != source.npos)
            drawing.border = std::strtof(source.c_str() + at + 8, nullptr);

        const auto [known, isNew] = indexOfName.emplace(drawing.name, drawings.size());
        // A name may come again only with the same source and on another sheet than its first
        // drawing, which is how "coin: coin" passes.
        if (!isNew && (drawings[known->second].source != source || drawings[known->second].sheet == drawing.sheet))
            throw ContentError(namedIn, line, drawing.name + " is also the name of " + drawings[known->second].file.string());
        drawings.push_back(std::move(drawing));
    }

    const Drawing& named(const std::string& name, const Path& file, size_t line) const
    {
        const auto found = indexOfName.find(name);
        if (found == indexOfName.end())
            throw ContentError(file, line, "no such picture: " + name);
        return drawings[found->second];
    }

    // <use href="picture:coin" …/> draws another picture into this one. Its own ids get its name, so that none collide.
    std::string symbolsFor(const Drawing& drawing, std::set<std::string>& used) const
    {
        std::string symbols;
        for (const std::string& name : allBetween(drawing.source, "\"picture:", '"')) {
            // The set is shared by the whole recursion: a part used in several places is defined
            // once, and parts that name each other don't recurse forever.
            if (!used.insert(name).second)
                continue;
            const Drawing& part = named(name, drawing.file, 0);
            const std::set<std::string> boxes = allBetween(part.source, "viewBox=\"", '"');
            if (boxes.size() != 1)
                throw ContentError(part.file, 0, "needs one viewBox to be a part of another picture");
            std::string body = bodyOf(part.source);
            // In a part "coin" the id "shine" becomes "coin-shine" in three forms: where it is
            // defined, in a quoted "#shine" and in url(#shine).
            for (const std::string& id : allBetween(body, " id=\"", '"')) {
                for (const auto& [before, after] : { std::pair(" id=\"", "\""), { "\"#", "\"" }, { "(#", ")" } })
                    body = replaced(body, before + id + after, before + name + "-" + id + after);
            }
            symbols += "<symbol id=\"picture-" + name + "\" overflow=\"visible\" viewBox=\"" + *boxes.begin() + "\">" + body
                + "</symbol>" + symbolsFor(part, used);
        }
        return symbols;
    }

    const Content& content;
    const std::map<std::string, Path> templates;
    std::vector<Drawing> drawings;
    std::map<std::string, size_t> indexOfName;
};

}

std::vector<Drawing> allDrawings(const Content& content) { return Catalogue(content).finished(); }

std::vector<std::string> namesOfSheet(const Content& content, const std::string& sheet)
{
    std::vector<std::string> names { Path(sheet).stem().string() };
    // The sheet's own name is also its folder: "ui.plist" reads the lists in pictures/ui.
    for (const Path& list : content.files(Path("pictures") / names.front(), ".yaml")) {
        const kivcore::YamlTree tree = readYaml(list);
        const YamlNode further = tree.root ? tree.root.find(std::string(sheetNamesKey)) : YamlNode();
        for (size_t i = 0; further && i < further.size(); i++)
            names.push_back(further[i].value());
    }
    return names;
}

std::string recipeOf(const std::vector<Drawing>& drawings, const std::string& styleSheet)
{
    std::string recipe;
    for (const Drawing& drawing : drawings)
        recipe += drawing.frame + '\n' + drawing.source;
    // Kept apart from the recipe while searching, or the text of one rule could make the names of
    // later ones seem used.
    std::string colors;
    for (const std::string& rules : kivcore::split(styleSheet, "\n")) { // A line for each colour: ".panel{fill:…".
        // ".panel{" is sought as "panel" anywhere in the sources. A chance match only adds a rule,
        // so a picture may be drawn again without need.
        if (!rules.empty() && recipe.find(rules.substr(1, rules.find('{') - 1)) != recipe.npos)
            colors += rules;
    }
    return recipe + colors;
}

}
