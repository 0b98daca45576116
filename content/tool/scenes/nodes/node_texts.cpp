// Texts, input fields and buttons.
#include "content/tool/scenes/nodes/node_writer.h"
#include "content/tool/scenes/words.h"
#include "platform/engine/widget/control.h"

#include <algorithm>
#include <cmath>

namespace content {

namespace {

// Writes texts, input fields and buttons, and the steps that keep them up to date. A text takes
// its box, its font and its words from one text style. A button is put together from child entries
// for its face, icon and label, which go through addChild like written nodes; its answers to
// touches and conditions are then left with the scene as bindings and taps or written as
// properties. The button's size goes first, because its content is measured from the node's
// height.
constexpr float lineHeight = 1.25f; // In sizes of the font.

// "({P-总数} - 1)" is computed; any other text in quotes is shown as it stands, with its variables filled in.
std::string asWordOfStep(const Entry& value)
{
    // Both brackets present means at least two characters, so the length below cannot wrap round.
    const bool inBrackets = value.value.starts_with('(') && value.value.ends_with(')');
    // Only a sum loses its brackets. Other text in brackets falls through and keeps them.
    if (const std::string inside = inBrackets ? value.value.substr(1, value.value.size() - 2) : ""; isSum(inside))
        return inside;
    // The quotes are put back, since the step "text" tells by them what is to be shown as it
    // stands.
    return value.quoted ? '"' + value.value + '"' : value.value;
}

// "primary" is the picture "button_primary", also where a word picks it.
Entry buttonPicture(Entry look, const std::string& suffix)
{
    // "primary" with the suffix "_lip" becomes "button_primary_lip".
    if (look.children.empty())
        look.value = "button_" + look.value + suffix;
    // Where a word picks the look, each choice is renamed in turn, to any depth. "case" is no
    // picture and stays as it is.
    for (Entry& choice : look.children) {
        if (choice.key != "case")
            choice = buttonPicture(choice, suffix);
    }
    return look;
}

}

// --- Texts ------------------------------------------------------------------------------------------------------------

void NodeWriter::writeText()
{
    // The box and the font must share one style, since the height of a line comes from the size of
    // the font.
    const SceneStyle::TextStyle& look = style.textStyle(entry, entry.text("style", "body"));
    writeTextBox(look);
    writeFont(look);
    writeWords();
}

void NodeWriter::writeTextBox(const SceneStyle::TextStyle& look)
{
    const Entry* size = entry.find("size");
    // "width" wins over the first part of "size". Empty means that neither was given.
    const std::string givenWidth = entry.text("width", size ? size->item(0) : "");
    // A free text has no width of its own. Under a parent that arranges its children this is the
    // default.
    const bool isFree = givenWidth == "free" || (givenWidth.empty() && parent.arranges);
    const Length width = isFree ? Length()
        : givenWidth.empty()    ? roomForText()
                                : style.length(entry, givenWidth).within(parent.extent.width);

    // A font of size 24 has lines of 30.
    const float line = static_cast<float>(look.size) * lineHeight;
    const Length givenHeight = size ? style.length(*size, size->item(1)).within(parent.extent.height) : Length();
    const std::string givenLines = entry.text("lines");
    // Without "lines", as many as fit into the given height, but at least one: 100 points hold 3
    // lines of 30. "any" becomes 0.
    const float lines = givenLines == "any" ? 0
        : givenLines.empty()                ? std::max(1.f, std::floor(givenHeight.points / line))
                                            : style.number(entry, givenLines);
    // Whatever follows from the text itself, a free width or any number of lines, is left unknown
    // here.
    node.extent = { isFree ? std::nullopt : width.known(), lines > 0 ? std::optional(lines * line) : std::nullopt };
    properties.size("dimensions", entry, width, { lines * line });
    // 0 sets no limit.
    properties.integer("lineLimit", isFree ? 0 : static_cast<int>(lines));

    static const std::map<std::string, int> alignments { { "left", 0 }, { "start", 0 }, { "centre", 1 }, { "end", 2 },
        { "right", 2 } };
    const std::string align = entry.text("align", "centre");
    if (!alignments.contains(align))
        entry.fail("a text is aligned at its start, centre, end, left or right");
    // Start and end follow the direction of reading and have a property of their own. Left, right
    // and centre go into the other one.
    properties.choice(align == "start" || align == "end" ? "readingAlignment" : "horizontalAlignment", alignments.at(align));
    properties.choice("verticalAlignment", 1);
}

// As wide as the box can be around its anchor, with a gap to the parent's edges.
Length NodeWriter::roomForText() const
{
    const float screen = style.number(entry, "screen"), gap = style.number(entry, "gap");
    // The share is the part of the box that lies left of its anchor. If the parent's width is
    // unknown, the screen stands in for it.
    const float side = parent.extent.width.value_or(screen), x = place().first.within(side).points, share = anchor().first;
    // The narrower side decides. In a parent 400 wide, at x 100 with a gap of 10 and the anchor in
    // the middle, the left allows 90 / 0.5 = 180 and the right 290 / 0.5 = 580, so the box is 180
    // wide. An anchor at an edge has nothing on one side, and leaving that side out also avoids
    // dividing by zero.
    const float room = std::min(share > 0 ? (x - gap) / share : side, share < 1 ? (side - x - gap) / (1 - share) : side);
    // An anchor too near an edge leaves no room; the text then gets the screen less both gaps.
    return { room > 0 ? room : screen - 2 * gap };
}

void NodeWriter::writeFont(const SceneStyle::TextStyle& look)
{
    auto writeBitmapFonts = [&](const std::string& property, const std::string& suffix) {
        QuendoInfo::FontI18n* fonts = properties.add(PropertyType::FontI18n, property).mutable_fonti18n();
        fonts->set_enabled(true);
        // There is a font file for each language and size: at size 24 the name ends in "_24.fnt",
        // or "_24_shadow.fnt" for the shadow.
        for (const std::string language : SceneStyle::languages)
            (*fonts->mutable_value())[language] = scene.file.cached(language + "_" + std::to_string(look.size) + suffix);
    };
    const std::string font = entry.text("font");
    // The usual label has two layers, the text in front and its shadow behind.
    if (font.empty()) {
        setClass("QSKivLabel");
        writeBitmapFonts("frontLanguageFonts", ".fnt");
        properties.color("frontColor", look.color);
        properties.opacity("frontOpacity", look.opacity);
        // Without a shadow the back gets no fonts, and its opacity below is 0.
        if (look.shadow > 0)
            writeBitmapFonts("backLanguageFonts", "_shadow.fnt");
        properties.color("backColor", 0);
        properties.opacity("backOpacity", look.shadow);
        return;
    }
    // The other two fonts have a single layer, so they share the colour and opacity at the end and
    // show no shadow.
    if (font == "plain") {
        setClass("QSLabelBMFont");
        writeBitmapFonts("languageFonts", ".fnt");
    } else if (font == "system") {
        setClass("QSLabelTTF");
        properties.text(PropertyType::FontTTF, "fontName", style.systemFont);
        properties.number("fontSize", static_cast<float>(look.size), PropertyType::FloatScale);
    } else {
        entry.fail("a font is system or plain");
    }
    properties.color("color", look.color);
    properties.opacity("opacity", look.opacity);
}

// What players write themselves is never taken for a key.
void NodeWriter::writeWords()
{
    // A table named by the text comes first, then the scene's first table. In the system font,
    // only a named table counts.
    if (const Entry* table = entry.find("table"))
        node.textTable = scene.lookup.textTable(*table, table->value);
    else if (entry.text("font") != "system" && !scene.textTables.empty())
        node.textTable = scene.textTables.front();

    std::string fill;
    for (const Entry& value : entry.all("fill")) {
        // Without quotes, braces are read as a group with children and not as a variable.
        if (!value.children.empty())
            value.fail("a value with {variables} is written in quotes");
        // Two values a and b become " with a b", the ending that StepWriter::text reads.
        fill += (fill.empty() ? " with " : " ") + asWordOfStep(value);
    }
    auto stepFor = [&](const Entry& text) { return "text " + entry.key + " " + asWordOfStep(text) + fill; };
    const Entry& written = *entry.find("text");
    // What follow returns is the text to begin with, or null if none can be told yet. The steps it
    // is given carry the fill along.
    const Entry* first = follow(written, stepFor);
    // A text that is the same throughout needs no step, unless there are values to fill in.
    if (first == &written && !fill.empty())
        bind(written, stepFor(written));

    // With nothing to begin with, the text is empty but keeps its table.
    const Scene::Text text
        = first ? scene.textOf(*first, first->value, first->quoted, node.textTable) : Scene::Text { node.textTable };
    // Without a table the text itself is written, otherwise the table and the key within it.
    if (text.table.empty())
        properties.text(PropertyType::Text, "string", text.text);
    else
        properties.table("localizationV2", text.table, text.text);
}

void NodeWriter::writeInput()
{
    const Entry& hint = *entry.find("input");
    const SceneStyle::TextStyle& look = style.textStyle(entry, entry.text("style", "body"));
    // There is no default size for a field.
    if (!entry.find("size"))
        entry.fail("an input field needs a size");
    setClass("UIEditBox");
    writeSize("contentSize");
    properties.text(PropertyType::FontTTF, "fontName", style.systemFont);
    properties.number("fontSize", static_cast<float>(look.size), PropertyType::FloatScale);
    properties.color("fontColor", look.color, look.opacity);
    properties.text(PropertyType::FontTTF, "placeholderFontName", style.systemFont);
    properties.integer("placeholderFontSize", look.size);
    // The hint has the colour of the text at half its opacity.
    properties.color("placeholderFontColor", look.color, look.opacity / 2);
    properties.integer("maxLength", static_cast<int>(style.number(entry, entry.text("limit", "0"))));
    // No table is handed over here, unlike for a text, so the scene's first one is not assumed.
    const Scene::Text text = scene.textOf(hint, hint.value, hint.quoted, "");
    properties.table("placeHolder", text.table, text.text);
}

// --- Buttons ----------------------------------------------------------------------------------------------------------

void NodeWriter::writeButton()
{
    // In a scene that scrolls, the button must let touches through, or a drag that begins on it
    // would not scroll.
    setClass(scene.source.entries.says("scrolls") ? "CellButton" : "KIVNodeButton");
    writeSize(
        "preferedSize", entry.find("size") ? *entry.find("size") : entry.pair("size", "button-width.medium", "button-height"));
    properties.number("scaleRatio", 0.96f);
    if (scene.source.entries.says("scrolls"))
        properties.check("swallowTouches", false);
    if (const Entry& look = *entry.find("button"); look.value != "plain")
        writeButtonFace(look);
    // Added after the face, so that the icon and the text lie on top of it, and of the disabled
    // cover too.
    writeButtonContent();
    writeButtonAnswer();
}

// The face stands on its lip. While the button is disabled a second pair lies over both.
void NodeWriter::writeButtonFace(const Entry& look)
{
    // Also used for the disabled cover, with another name and colour.
    auto face = [&](const std::string& name, const Entry& color) {
        auto part = [&](const char* suffix, const char* pictureSuffix, const char* y) {
            return entry.map(name + suffix,
                { buttonPicture(color, pictureSuffix).renamed("stretch"), entry.pair("size", "100%", "100%"),
                    entry.pair("at", "50%", y), entry.scalar("overhangs", "yes") });
        };
        // The lip comes first and lower down, so that the face covers all but its edge.
        return std::vector { part("_底", "_lip", "50%-button-lip"), part("_面", "", "50%") };
    };
    for (const Entry& part : face(entry.key, look))
        addChild(part);
    // StepWriter::look finds the cover by this very name. It starts hidden, and the pair inside is
    // named after it so that the keys differ from those of the first pair.
    const std::string disabled = entry.key + disabledLook;
    addChild(entry.map(disabled,
        { entry.scalar("hidden", "yes"), entry.pair("size", "100%", "100%"), entry.pair("at", "50%", "50%"),
            entry.map("nodes", face(disabled, entry.scalar("", "disabled"))) }));
}

// An icon beside a text stands at the left, and the text in the middle of the rest. Both stand a little under the middle of the
// face, since the eye counts the lip as a part of the button.
void NodeWriter::writeButtonContent()
{
    const Entry *icon = entry.find("icon"), *text = entry.find("text");
    const bool hasLip = entry.text("button") != "plain";
    const char *textHeight = hasLip ? "50%-0.6*button-lip" : "50%", *iconHeight = hasLip ? "50%-0.2*button-lip" : "50%";
    const float height = node.extent.height.value_or(style.number(entry, "button-height"));
    // At a height of 90 the padding is 15 and an icon beside a text is 54 wide. An icon alone
    // needs no side here, as it keeps its own size in the middle.
    const float padding = height / 6, iconSide = icon && text ? height * 0.6f : 0;
    if (icon) {
        Entry picture = entry.map(entry.key + "_图标", { icon->renamed("picture") });
        // Half the icon is added because the place is that of its middle: 15 + 27 = 42.
        picture.children.push_back(entry.pair("at", text ? std::to_string(padding + iconSide / 2) : "50%", iconHeight));
        if (text)
            picture.children.push_back(entry.pair("size", std::to_string(iconSide), std::to_string(iconSide)));
        addChild(picture);
    }
    if (!text)
        return;
    // With the same numbers in a button 300 wide, the text is 300 - 84 = 216 wide around 150 + 27
    // = 177. It runs from 69, where the icon ends, to 285, which leaves the padding of 15. Without
    // an icon it is centred, with the padding on both sides.
    Entry label = entry.map(entry.key + "_文字",
        { *text, entry.scalar("style", entry.text("style", "button")),
            entry.pair("at", "50%+" + std::to_string(iconSide / 2), textHeight),
            entry.scalar("width", "100%-" + std::to_string(2 * padding + iconSide)) });
    // The label is the one that writes the words, so it needs the values and the table given to
    // the button.
    for (const char* key : { "fill", "table" }) {
        if (const Entry* given = entry.find(key))
            label.children.push_back(*given);
    }
    addChild(label);
}

void NodeWriter::writeButtonAnswer()
{
    using vestra::Control;
    // The condition becomes a binding with both branches, so that the button is also disabled
    // again when it no longer holds.
    if (const Entry* condition = entry.find("enabled")) {
        auto branch = [&](const std::string& head, const char* state) {
            return condition->map("", { condition->scalar(head, "look " + entry.key + state) });
        };
        scene.bindings.push_back(
            condition->list("", { branch("if " + condition->value, " enabled"), branch("else", " disabled") }));
    }
    // An area with nothing to see is silent unless it names a sound.
    const bool isBareArea = entry.text("button") == "plain" && !entry.find("icon") && !entry.find("text") && !entry.find("nodes");
    const std::string sound = entry.text("sound", isBareArea ? "" : style.tapSound);
    // "none" silences a button. One with a "class" gets no event here at all.
    if (!sound.empty() && sound != "none" && !entry.find("class")) {
        QuendoInfo::Wise* event = properties.add(PropertyType::Wise, "wiseOnTouchUpInside").mutable_wise();
        event->set_bnkfile(scene.lookup.bank(entry, sound));
        event->set_eventname(sound);
    }
    // The taps of a scene are told apart by the key of their button.
    if (const Entry* tap = entry.find("tap"))
        scene.taps.push_back(tap->renamed(entry.key));
    // Notes what a tap does: the step if there is one, otherwise the name of the callback.
    properties.text(PropertyType::String, "tapNote", entry.text("tap", entry.text("calls")));

    const Entry* callback = entry.find("calls");
    if (!callback)
        return;
    // A root that is a button itself follows the whole touch.
    constexpr int wholeTouch = Control::TouchDown | Control::TouchUpInside | Control::TouchUpOutside | Control::TouchCancel;
    QuendoInfo::BlockControl* block = properties.add(PropertyType::BlockControl, "qsControl").mutable_block_control();
    block->set_selectorname(scene.file.cached(callback->value));
    // 2 when the scene's outlets belong to its owner, otherwise 1.
    block->set_selectortarget(scene.source.entries.text("outlets") == "owner" ? 2 : 1);
    // Every other callback hears only of a touch that ends inside the button.
    block->set_controlevents(callback->value == "OnClickQSBButton" ? wholeTouch : Control::TouchUpInside);
}

}
