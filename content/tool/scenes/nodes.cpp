/*
 * Turns the entries of a scene into nodes with properties, and its timelines into sequences.
 * writeNode is the centre: it picks a writer by the kind of the entry, adds what all kinds share,
 * and goes on to the children through writeChildren. A button makes entries for its parts and
 * sends them through writeNode again, so they follow the same rules as written ones. On the way,
 * named nodes are remembered, and taps and first steps are gathered in wishes for later. Timelines
 * look up their nodes among the named ones, so they must be written after the tree.
 */
#include "content/tool/scenes/nodes.h"

#include "src/quendo/loaders/property_type.h"
#include "src/quendo/timeline/eases.h"
#include "src/quendo/timeline/positions.h"

#include <algorithm>
#include <cmath>
#include <sstream>

using quendo::PropertyType;

namespace content {

namespace {

// "50%" is a share of the parent, "panel-width" a size of the style, 12 a number of points.
struct Length {
    float value;
    bool isShare;
};

Length lengthOf(const SceneStyle& style, const Entry& entry, const std::string& word)
{
    // Shares are kept as percent: plainNumber makes 0.5 of "50%", and this turns it back into 50.
    // Any other word goes to the style, which knows names as well as numbers.
    if (word.ends_with('%'))
        return { plainNumber(entry, word) * 100, true };
    return { style.number(entry, word), false };
}

int positionUnit(const Length& length)
{
    return static_cast<int>(length.isShare ? quendo::PositionUnit::Percent : quendo::PositionUnit::Points);
}

const std::string& item(const Entry& list, size_t index)
{
    if (index >= list.children.size())
        list.fail(list.key + " needs " + std::to_string(index + 1) + " values");
    return list.children[index].value;
}

bool hasVariables(const std::string& text) { return text.find('{') != std::string::npos; }

}

// --- The tree ---------------------------------------------------------------------------------------------------------

void NodeWriter::writeChildren(const Entry& nodes, Node& parent)
{
    // Nodes are added in the order in which they are written.
    for (const Entry& entry : nodes.children)
        writeNode(entry, *parent.add_children());
}

void NodeWriter::writeNode(const Entry& entry, Node& node)
{
    struct Kind {
        const char* key;
        void (NodeWriter::*write)(const Entry&, Node&);
    };
    // The first that the entry has says what the node is.
    static constexpr Kind kinds[] = {
        { "button", &NodeWriter::writeButton },
        { "picture", &NodeWriter::writePicture },
        { "stretch", &NodeWriter::writeStretched },
        { "bar", &NodeWriter::writeBar },
        { "color", &NodeWriter::writeColor },
        { "gradient", &NodeWriter::writeGradient },
        { "text", &NodeWriter::writeText },
        { "scene", &NodeWriter::writeScene },
        { "skeleton", &NodeWriter::writeSkeleton },
        { "baked", &NodeWriter::writeBaked },
        { "shield", &NodeWriter::writeShield },
    };

    // Without a kind, this class stays: a node is a "QSNode" unless the entry names another. The
    // writers of the kinds set their own class afterwards.
    setClass(node, entry.text("class", "QSNode"));
    if (!entry.key.empty()) {
        // Names must be unique in the scene, because timelines and steps find a node by its name
        // alone. The address is kept for writeTimelines. A node without a name isn't entered and
        // so can't be animated.
        if (!named.emplace(entry.key, &node).second)
            entry.fail("two nodes are called " + entry.key);
        node.set_zappetname(scene.cached(entry.key));
        node.set_zappetkey(scene.cached(entry.key));
    }
    // The order of the table decides. A button with a "text" has both keys and is a button,
    // because that one stands first.
    auto kind = std::ranges::find_if(kinds, [&](const Kind& kind) { return entry.find(kind.key) != nullptr; });
    if (kind != std::end(kinds))
        (this->*kind->write)(entry, node);
    // What the kind needs is written first, then what all nodes share, and the raw properties
    // last.
    writeCommon(entry, node);
    if (const Entry* raw = entry.find("props"))
        writeRaw(*raw, node);
    // Taps are only collected here, each with the name of its node.
    if (const Entry* tap = entry.find("tap"))
        wishes.taps.emplace_back(entry.key, *tap);
    // Becomes a step as if the scene had it among its first ones, with the line of the "tell" for
    // errors.
    if (const Entry* told = entry.find("tell")) // the game gets the node when the scene begins
        wishes.beginning.push_back(
            { .value = "tell " + told->value + " with node " + entry.key, .file = told->file, .line = told->line });
    if (const Entry* children = entry.find("nodes"))
        writeChildren(*children, node);
}

void NodeWriter::writeCommon(const Entry& entry, Node& node)
{
    if (const Entry* at = entry.find("at"))
        setPosition(*at, node);
    // These kinds write their size themselves under other names: "preferedSize" for a stretched
    // picture or a button, "dimensions" for a text.
    const bool sizedOtherwise = entry.find("stretch") || entry.find("button") || entry.find("text");
    if (const Entry* size = entry.find("size"); size && !sizedOtherwise)
        setSize(*size, node, "contentSize");

    const Entry* anchor = entry.find("anchor");
    // Colours, gradients and shields get an anchor only if one is written. All other nodes get
    // their middle, 0.5 and 0.5, when they name none; writeButton counts on that to centre its
    // parts.
    const bool ignoresAnchor = entry.find("color") || entry.find("gradient") || entry.find("shield");
    if (anchor || !ignoresAnchor) {
        QuendoInfo::Vec2* point = scene.property(node, PropertyType::Point, "anchorPoint").mutable_vec2();
        point->set_x(anchor ? plainNumber(*anchor, item(*anchor, 0)) : 0.5f);
        point->set_y(anchor ? plainNumber(*anchor, item(*anchor, 1)) : 0.5f);
    }
    if (const Entry* scale = entry.find("scale")) {
        QuendoInfo::Vec2* factors = scene.property(node, PropertyType::ScaleLock, "scale").mutable_vec2();
        // One number scales both axes, and a list gives them one by one: "0.5" is the same as
        // "[0.5, 0.5]".
        factors->set_x(plainNumber(*scale, scale->isList ? item(*scale, 0) : scale->value));
        factors->set_y(plainNumber(*scale, scale->isList ? item(*scale, 1) : scale->value));
    }
    if (const Entry* turn = entry.find("turn"))
        scene.property(node, PropertyType::Degrees, "rotation").set_floatvalue(plainNumber(*turn, turn->value));
    if (const Entry* opacity = entry.find("opacity"))
        scene.setOpacity(node, "opacity", plainNumber(*opacity, opacity->value));
    if (const Entry* tint = entry.find("tint"))
        scene.setColor(node, "color", style.color(*tint, tint->value));
    // Only "yes" writes anything; a visible node gets no property for it.
    if (entry.text("hidden") == "yes")
        scene.property(node, PropertyType::Check, "visible").set_boolvalue(false);
    if (const Entry* tag = entry.find("tag"))
        scene.property(node, PropertyType::Integer, "tag").set_intvalue(std::stoi(tag->value));
}

void NodeWriter::setPosition(const Entry& list, Node& node)
{
    // Each axis has its own unit, so "[50%, 20]" is half of the parent's width and 20 points up.
    const Length x = lengthOf(style, list, item(list, 0)), y = lengthOf(style, list, item(list, 1));
    QuendoInfo::Position* position = scene.property(node, PropertyType::Position, "position").mutable_position();
    position->set_x(x.value);
    position->set_y(y.value);
    position->set_xunit(positionUnit(x));
    position->set_yunit(positionUnit(y));
    // The corner at the bottom left has no word: it is what a place without a third value counts
    // from, and no corner is written for it.
    static const std::map<std::string, quendo::PositionReferenceCorner> corners {
        { "top", quendo::PositionReferenceCorner::TopLeft },
        { "top-right", quendo::PositionReferenceCorner::TopRight },
        { "right", quendo::PositionReferenceCorner::BottomRight },
    };
    // Must come before the third value is read, as item() fails on a missing one.
    if (list.children.size() < 3)
        return;
    auto corner = corners.find(item(list, 2));
    if (corner == corners.end())
        list.fail("a place counts from top, right or top-right");
    position->set_referencecorner(static_cast<int>(corner->second));
}

void NodeWriter::setSize(const Entry& list, Node& node, const std::string& property)
{
    // Both values are needed, and each may be a share or points. The name of the property differs
    // with the class of the node, so the caller gives it.
    const Length width = lengthOf(style, list, item(list, 0)), height = lengthOf(style, list, item(list, 1));
    QuendoInfo::Size* size = scene.property(node, PropertyType::Size, property).mutable_size();
    size->set_width(width.value);
    size->set_height(height.value);
    size->set_widthunit(positionUnit(width));
    size->set_heightunit(positionUnit(height));
}

void NodeWriter::setPicture(const Entry& entry, Node& node, const std::string& property, const std::string& picture)
{
    // Scenes name pictures without their extension, which is added here; the style tells in which
    // sheet the picture lies.
    scene.setFrame(node, property, style.sheetOf(entry, picture), picture + ".png");
}

// --- Kinds of nodes ---------------------------------------------------------------------------------------------------

void NodeWriter::writePicture(const Entry& entry, Node& node)
{
    setClass(node, "QSSprite");
    setPicture(entry, node, "displayFrame", entry.text("picture"));
    if (const Entry* flip = entry.find("flip")) {
        QuendoInfo::Flip* flips = scene.property(node, PropertyType::Flip, "flip").mutable_flip();
        // The letters are looked for one by one, so "xy" turns the picture both ways.
        flips->set_flipx(flip->value.find('x') != std::string::npos);
        flips->set_flipy(flip->value.find('y') != std::string::npos);
    }
}

void NodeWriter::writeStretched(const Entry& entry, Node& node)
{
    setClass(node, "QSScale9Sprite");
    setPicture(entry, node, "spriteFrame", entry.text("stretch"));
    // The same border is kept on all four sides. With a border of 0, no insets are written at all.
    if (const float border = style.borderOf(entry.text("stretch"))) {
        for (const char* side : { "insetLeft", "insetTop", "insetRight", "insetBottom" })
            scene.property(node, PropertyType::Float, side).set_floatvalue(border);
    }
    if (const Entry* size = entry.find("size"))
        setSize(*size, node, "preferedSize");
}

// A picture of which a part shows, from the left.
void NodeWriter::writeBar(const Entry& entry, Node& node)
{
    setClass(node, "QSProgressTimer");
    setPicture(entry, node, "displayFrame", entry.text("bar"));
    scene.property(node, PropertyType::IntegerLabeled, "type").set_intvalue(1);
    // Only y is set, so x stays 0 and the point is the middle of the left edge. In the next line
    // only x is set, so the width changes and the height doesn't.
    scene.property(node, PropertyType::Point, "midpoint").mutable_vec2()->set_y(0.5f);
    scene.property(node, PropertyType::Point, "barChangeRate").mutable_vec2()->set_x(1);
}

void NodeWriter::writeColor(const Entry& entry, Node& node)
{
    setClass(node, "QSLayerColor");
    scene.setColor(node, "color", style.color(entry, entry.text("color")));
    // Written in full here; an opacity of the entry itself follows in writeCommon.
    scene.setOpacity(node, "opacity", 1);
    // A layer without a size is given an empty one explicitly. With a size, writeCommon writes
    // "contentSize", as colours aren't among the kinds that are sized otherwise.
    if (!entry.find("size"))
        scene.setSize(node, "contentSize", 0, 0);
}

void NodeWriter::writeGradient(const Entry& entry, Node& node)
{
    // find() can't be null here, since writeNode only comes to this writer when the entry has the
    // key. The same holds for the "text" in writeText.
    const Entry& colors = *entry.find("gradient"); // from the top down
    setClass(node, "QSLayerGradient");
    scene.setColor(node, "startColor", style.color(colors, item(colors, 0)));
    scene.setColor(node, "endColor", style.color(colors, item(colors, 1)));
    scene.setOpacity(node, "startOpacity", 1);
    scene.setOpacity(node, "endOpacity", 1);
    // x stays 0, so the colours run straight down from the first to the second.
    scene.property(node, PropertyType::Point, "vector").mutable_vec2()->set_y(-1);
}

void NodeWriter::writeText(const Entry& entry, Node& node)
{
    const Entry& text = *entry.find("text");
    const SceneStyle::TextStyle& look = style.textStyle(entry, entry.text("style", "body"));
    setClass(node, "QSKivLabel");

    // For size 32 the files are "en_32.fnt" and, for the shadow, "en_32_shadow.fnt". The loop
    // below does the same for the front and back layers, and adds such a file for each language of
    // the style.
    const std::string font = "_" + std::to_string(look.size);
    for (const auto& [layer, suffix] : { std::pair("front", ".fnt"), std::pair("back", "_shadow.fnt") }) {
        scene.setText(node, PropertyType::FntFile, layer + std::string("BMFntFile"), "en" + font + suffix);
        QuendoInfo::FontI18n* fonts
            = scene.property(node, PropertyType::FontI18n, layer + std::string("FontI18n")).mutable_fonti18n();
        fonts->set_enabled(true);
        // The map goes from a language to the place of its font file in the string cache.
        for (const std::string& language : style.languages())
            (*fonts->mutable_value())[language] = scene.cached(language + font + suffix);
    }
    const Entry* tint = entry.find("tint");
    // A tint of the entry replaces the colour of the text style, but only in front. The layer
    // behind is the shadow: always black, with a strength of its own from the style.
    scene.setColor(node, "frontColor", tint ? style.color(*tint, tint->value) : look.color);
    scene.setColor(node, "backColor", 0);
    scene.setOpacity(node, "frontOpacity", look.opacity);
    scene.setOpacity(node, "backOpacity", look.shadow);

    static const std::map<std::string, int> alignments { { "left", 0 }, { "centre", 1 }, { "right", 2 } };
    const std::string align = entry.text("align", "centre");
    // Checked before alignments.at(), whose own exception would not name the file and line.
    if (!alignments.contains(align))
        entry.fail("a text stands left, centre or right");
    scene.property(node, PropertyType::IntegerLabeled, "horizontalAlignment").set_intvalue(alignments.at(align));
    scene.property(node, PropertyType::IntegerLabeled, "verticalAlignment").set_intvalue(1);
    if (const Entry* size = entry.find("size"))
        setSize(*size, node, "dimensions");

    // A text in quotes is never looked up, even if a table has a key that reads the same. For one
    // without quotes the tables come first, so a key with a variable in it is still translated if
    // the style finds a table for it.
    const std::string table = text.quoted ? "" : style.textTableOf(text.value);
    if (!table.empty()) {
        QuendoInfo::LocalizationModelV2* model
            = scene.property(node, PropertyType::LocalizationV2, "localizationV2").mutable_localizationv2();
        model->set_enabled(true);
        model->set_lanfile(table);
        model->set_lankey(text.value);
    } else if (hasVariables(text.value)) {
        // A text with variables can't be stored as it stands, so it becomes a step for the
        // beginning of the scene. The step names the node, which therefore needs a key;
        // writeButton gives its label one in this case.
        wishes.beginning.push_back(
            { .value = "text " + entry.key + " \"" + text.value + "\"", .file = text.file, .line = text.line });
    } else if (text.quoted) {
        scene.setText(node, PropertyType::Text, "string", text.value);
    } else {
        // A bare word that no table knows is an error, so that a misspelt key doesn't end up on
        // the screen.
        text.fail("no such text: " + text.value + " (a text that is shown as it stands is written in quotes)");
    }
}

// A touch area with the picture "button_STYLE" stretched over it on its lip, and a text or an icon on top.
void NodeWriter::writeButton(const Entry& entry, Node& node)
{
    setClass(node, "KIVNodeButton");
    const std::string look = entry.text("button");
    // A copy, because the default below must not change the entry. The line of the button is used
    // when it has no size of its own.
    Entry size = entry.find("size") ? *entry.find("size") : Entry { .key = "size", .file = entry.file, .line = entry.line };
    if (size.children.empty())
        size.children = { { .value = "button-width.medium" }, { .value = "button-height" } };
    setSize(size, node, "preferedSize");
    scene.property(node, PropertyType::Float, "scaleRatio").set_floatvalue(0.96f);

    // The middle of the button, counted from its lower left corner: 200 by 80 gives 100 and 40.
    const float x = style.number(size, item(size, 0)) / 2, y = style.number(size, item(size, 1)) / 2;
    // Puts a part in the middle, or lower by the given points. The child is taken by value, so one
    // entry can serve for several parts. It gets the button's file and line, without which an
    // error in a part that was made here could not say where it is.
    auto centred = [&](Entry child, float below = 0) {
        child.member("at") = {
            .key = "at", .isList = true, .children = { { .value = std::to_string(x) }, { .value = std::to_string(y - below) } }
        };
        child.file = entry.file;
        child.line = entry.line;
        writeNode(child, *node.add_children());
    };
    // A plain button has no pictures, neither its own nor those for the disabled state, and is
    // just the touch area with its icon or text.
    if (look != "plain") {
        Entry background { .file = entry.file, .line = entry.line };
        background.member("size") = size;
        background.member("stretch").value = "button_" + look + "_lip";
        // The lip is added first, so it comes before the face among the children, and it is
        // shifted down by the height that stays in sight.
        centred(background, style.number(entry, "button-lip"));
        background.member("stretch").value = "button_" + look;
        centred(background);
        // Lies over both while the button is disabled.
        Entry disabled { .key = entry.key + disabledLook, .file = entry.file, .line = entry.line };
        disabled.member("hidden").value = "yes";
        // A reference into the children of "disabled": no further member may be added to that
        // entry while it is in use.
        Entry& parts = disabled.member("nodes");
        for (const auto& [part, below] :
            { std::pair("button_disabled_lip", -style.number(entry, "button-lip")), std::pair("button_disabled", 0.f) }) {
            // Copies the size along with the rest, so the disabled parts cover the button exactly.
            // The name of the picture is then replaced.
            Entry& picture = parts.children.emplace_back(background);
            picture.member("stretch").value = part;
            // These places count from the holder, which centred() puts in the middle of the
            // button. So 0 is the middle, and the lip goes below it by a negative y.
            picture.member("at")
                = { .key = "at", .isList = true, .children = { { .value = "0" }, { .value = std::to_string(below) } } };
        }
        centred(disabled);
    }
    if (const Entry* icon = entry.find("icon")) {
        Entry picture;
        // The icon has no size of its own here, and a button may have both an icon and a text; the
        // text is then added later.
        picture.member("picture").value = icon->value;
        centred(picture);
    }
    if (const Entry* text = entry.find("text")) {
        // The label gets a name only if its text has a variable, since the step that sets it must
        // find the node. For a button "start" that is "start_文字".
        Entry label { .key = text->value.find('{') != std::string::npos ? entry.key + "_文字" : "" };
        // The whole entry is copied, so the label still knows whether the text stood in quotes and
        // on which line.
        label.member("text") = *text;
        // Labels fall back to the style "button", where writeText alone would take "body".
        label.member("style").value = entry.text("style", "button");
        centred(label);
    }
}

void NodeWriter::writeScene(const Entry& entry, Node& node)
{
    setClass(node, "KIVFile");
    // Scenes are named without an extension; the node refers to the built file.
    scene.setText(node, PropertyType::KIVFile, "kivFile", entry.text("scene") + ".quendo");
}

void NodeWriter::writeSkeleton(const Entry& entry, Node& node)
{
    // Skeleton and atlas must have the same name and differ only in their extension.
    const std::string name = entry.text("skeleton");
    setClass(node, "SkeletonAnimation4");
    scene.setText(node, PropertyType::SpineSkel, "dataFile", name + ".skel");
    scene.setText(node, PropertyType::SpineAtlas, "atlasFile", name + ".atlas");
    if (const Entry* skin = entry.find("skin"))
        scene.property(node, PropertyType::SpineSkin, "skin").set_stringvalue(skin->value);
}

void NodeWriter::writeBaked(const Entry& entry, Node& node)
{
    setClass(node, "KivBakeNode");
    // The data file is named without its extension. An animation is optional and, like a skin,
    // stored as a text.
    scene.setText(node, PropertyType::BakeDataFile, "bakeDataFile", entry.text("baked") + ".rb");
    if (const Entry* animation = entry.find("animation"))
        scene.property(node, PropertyType::BakeAnimation, "bakeAnimation")
            .mutable_bakeanimation()
            ->set_animationname(animation->value);
}

void NodeWriter::writeShield(const Entry&, Node& node)
{
    setClass(node, "QSBlockTouchLayer");
    // Nothing but the switch for touches is written here; size and place come from writeCommon.
    scene.property(node, PropertyType::Check, "isTouchEnabled").set_boolvalue(true);
}

// "Float emissionRate: 30": any property by its type and name.
void NodeWriter::writeRaw(const Entry& properties, Node& node)
{
    // A type's number in the file, and the function that fills in its value. The map below joins
    // both to the word used in scenes, so a new type needs just one more line there.
    struct Form {
        int type;
        void (*write)(QuendoInfo::Value&, const Entry&, SceneFile&);
    };
    static constexpr auto integer
        = [](QuendoInfo::Value& value, const Entry& e, SceneFile&) { value.set_intvalue(std::stoi(e.value)); };
    static constexpr auto number
        = [](QuendoInfo::Value& value, const Entry& e, SceneFile&) { value.set_floatvalue(plainNumber(e, e.value)); };
    static constexpr auto text
        = [](QuendoInfo::Value& value, const Entry& e, SceneFile& scene) { value.set_intvalue(scene.cached(e.value)); };
    static constexpr auto pair = [](QuendoInfo::Value& value, const Entry& e, SceneFile&) {
        // Both numbers must be given; a missing one is an error at the property.
        value.mutable_vec2()->set_x(plainNumber(e, item(e, 0)));
        value.mutable_vec2()->set_y(plainNumber(e, item(e, 1)));
    };
    static const std::map<std::string, Form> forms {
        { "Integer", { PropertyType::Integer, integer } },
        { "IntegerLabeled", { PropertyType::IntegerLabeled, integer } },
        { "Byte", { PropertyType::Byte, integer } },
        { "Float", { PropertyType::Float, number } },
        { "FloatScale", { PropertyType::FloatScale, number } },
        { "Degrees", { PropertyType::Degrees, number } },
        { "Check",
            { PropertyType::Check,
                [](QuendoInfo::Value& value, const Entry& e, SceneFile&) { value.set_boolvalue(e.value == "yes"); } } },
        { "Point", { PropertyType::Point, pair } },
        { "FloatVar", { PropertyType::FloatVar, pair } },
        { "FloatXY", { PropertyType::FloatXY, pair } },
        { "String", { PropertyType::String, text } },
        { "Text", { PropertyType::Text, text } },
        { "Texture", { PropertyType::Texture, text } },
        { "MaterialFile", { PropertyType::MaterialFile, text } },
        { "PolygonFile", { PropertyType::PolygonFile, text } },
        { "PbVertsFile", { PropertyType::PbVertsFile, text } },
        { "Color4FVar",
            { PropertyType::Color4FVar,
                [](QuendoInfo::Value& value, const Entry& e, SceneFile&) {
                    QuendoInfo::Color4FVar* color = value.mutable_color4fvar();
                    // Red, green, blue and opacity, in this order and all four needed.
                    color->set_r(plainNumber(e, item(e, 0)));
                    color->set_g(plainNumber(e, item(e, 1)));
                    color->set_b(plainNumber(e, item(e, 2)));
                    color->set_a(plainNumber(e, item(e, 3)));
                } } },
        { "BlendFunc",
            { PropertyType::BlendFunc,
                [](QuendoInfo::Value& value, const Entry& e, SceneFile&) {
                    constexpr int sourceAlpha = 0x0302, one = 1, rest = 0x0303;
                    // "add" lays the picture's light on top of what is behind it; every other word
                    // gives the usual mixing, in which the source counts in full.
                    value.mutable_mode()->set_src(e.value == "add" ? sourceAlpha : one);
                    value.mutable_mode()->set_dst(e.value == "add" ? one : rest);
                } } },
    };
    for (const Entry& property : properties.children) {
        const size_t blank = property.key.find(' ');
        // Without a blank the whole key is looked up, and the check below reports it. Of "Float
        // emissionRate" the first word chooses the form and the rest, from after the blank, is the
        // name.
        auto form = forms.find(property.key.substr(0, blank));
        if (blank == std::string::npos || form == forms.end())
            property.fail("a property is written TYPE NAME: " + property.key);
        form->second.write(scene.property(node, form->second.type, property.key.substr(blank + 1)), property, scene);
    }
}

// --- Timelines --------------------------------------------------------------------------------------------------------

int NodeWriter::timelineId(const Entry& entry, const std::string& name) const
{
    // Relies on the first loop of writeTimelines having numbered all timelines.
    auto found = timelineIds.find(name);
    if (found == timelineIds.end())
        entry.fail("no such timeline: " + name);
    return found->second;
}

// A timeline lists what its nodes do: {光: {opacity: {0: 0%, 0.5 out: 100%}}}; besides, "loop: yes", "auto: yes", "next:".
void NodeWriter::writeTimelines(const Entry& timelines, Node&)
{
    // All timelines get their numbers, from 0 in the order written, before the first is written
    // out. That way "next" may name one that stands further down.
    int id = 0;
    for (const Entry& timeline : timelines.children)
        timelineIds[timeline.key] = id++;

    for (const Entry& timeline : timelines.children) {
        QuendoInfo::Sequences* message = scene.message().add_sequences();
        const int own = timelineIds[timeline.key];
        message->set_name(scene.cached(timeline.key));
        message->set_sequenceid(own);
        // By default nothing follows, which is -1. A loop is a timeline followed by itself. "next"
        // is looked at last and so wins over "loop".
        message->set_chainedsequenceid(-1);
        if (timeline.text("loop") == "yes")
            message->set_chainedsequenceid(own);
        if (const Entry* next = timeline.find("next"))
            message->set_chainedsequenceid(timelineId(*next, next->value));
        if (timeline.text("auto") == "yes")
            scene.message().set_autoplaysequenceid(own);

        float length = 0;
        for (const Entry& animated : timeline.children) {
            // The keys of a timeline are names of nodes mixed with settings. A key that is no node
            // passes if it has a value, as "loop: yes" does; with tracks below it, it must be a
            // misspelt node.
            auto node = named.find(animated.key);
            if (node == named.end()) {
                if (animated.value.empty())
                    animated.fail("no such node: " + animated.key);
                continue; // "loop: yes" and the like
            }
            for (const Entry& track : animated.children) {
                writeTrack(track, own, *node->second);
                // Taking the last keyframe needs at least one, which writeTrack has just made sure
                // of. It is taken for the latest, so keyframes must be written in the order of
                // their times.
                const std::string& last = track.children.back().key; // "0.25 out"
                length = std::max(length, style.number(track, last.substr(0, last.find(' '))));
            }
        }
        const Entry* given = timeline.find("length");
        // Without a given length, the timeline ends with the latest of the last keyframes: tracks
        // that end at 0.5 and 1.2 make it 1.2 long. A given length counts even if it is shorter.
        message->set_duration(given ? style.number(*given, given->value) : length);
    }
}

// Writes one changing property of a node for one timeline. The form chosen by the track's key
// fixes the type of the property and how the value of each keyframe is read.
void NodeWriter::writeTrack(const Entry& track, int timeline, Node& node)
{
    struct Form {
        int type;
        void (*write)(QuendoInfo::Value&, const Entry&, const SceneStyle&);
    };
    static constexpr auto pair = [](QuendoInfo::Value& value, const Entry& e, const SceneStyle& style) {
        // A single value serves for both axes, so "scale: {0: 1.2}" grows evenly.
        value.mutable_vec2()->set_x(style.number(e, e.isList ? item(e, 0) : e.value));
        value.mutable_vec2()->set_y(style.number(e, e.isList ? item(e, 1) : e.value));
    };
    static const std::map<std::string, Form> forms {
        { "position", { PropertyType::Position, pair } },
        { "scale", { PropertyType::ScaleLock, pair } },
        { "skew", { PropertyType::FloatXY, pair } },
        { "rotation",
            { PropertyType::Degrees,
                [](QuendoInfo::Value& value, const Entry& e, const SceneStyle&) {
                    value.set_floatvalue(plainNumber(e, e.value));
                } } },
        { "opacity",
            { PropertyType::Byte,
                [](QuendoInfo::Value& value, const Entry& e, const SceneStyle&) {
                    // Stored as a byte and rounded: 50% is 127.5 and becomes 128.
                    value.set_intvalue(static_cast<int>(std::lround(plainNumber(e, e.value) * 255)));
                } } },
        { "visible",
            { PropertyType::Check,
                [](QuendoInfo::Value& value, const Entry& e, const SceneStyle&) { value.set_boolvalue(e.value == "yes"); } } },
        { "color",
            { PropertyType::Color3,
                [](QuendoInfo::Value& value, const Entry& e, const SceneStyle& style) {
                    *value.mutable_color3() = color3(style.color(e, e.value));
                } } },
        { "bakeAnimation",
            { PropertyType::BakeAnimation,
                [](QuendoInfo::Value& value, const Entry& e, const SceneStyle&) {
                    // "walk loop" plays the animation "walk" again and again. The name ends at the
                    // first blank, so it can't contain one.
                    value.mutable_bakeanimation()->set_animationname(e.value.substr(0, e.value.find(' ')));
                    value.mutable_bakeanimation()->set_loop(e.value.ends_with(" loop"));
                } } },
    };
    auto form = forms.find(track.key);
    if (form == forms.end())
        track.fail("timelines can't change " + track.key);
    if (track.children.empty())
        track.fail(track.key + " has no keyframes");

    QuendoInfo::SequencePropertyMap* map = nullptr;
    // A node has one map for each timeline that moves it. An existing one is used again, so that
    // two tracks of the same node in one timeline end up together.
    for (auto& known : *node.mutable_animatedproperties())
        map = known.sequenceid() == timeline ? &known : map;
    if (!map)
        (map = node.add_animatedproperties())->set_sequenceid(timeline);
    QuendoInfo::SequenceProperty* property = map->add_properties();
    property->set_type(form->second.type);
    property->set_name(scene.cached(track.key));

    // "0.25 out": the time, and the ease of the way from there to the next keyframe.
    for (const Entry& keyframe : track.children) {
        std::istringstream words(keyframe.key);
        std::string time, ease;
        // A key with only a time leaves the ease empty, and the way to the next keyframe is then
        // linear. The time may be a name from the style, as it goes through style.number.
        words >> time >> ease;
        QuendoInfo::Keyframe* message = property->add_keyframes();
        message->set_time(style.number(keyframe, time));
        message->mutable_easing()->set_type(quendo::easingCode(style.ease(keyframe, ease.empty() ? "linear" : ease)));
        form->second.write(*message->mutable_value(), keyframe, style);
    }
}

}
