// The tree of nodes, and what all kinds of node have in common.
#include "content/tool/scenes/nodes/node_writer.h"
#include "src/quendo/loaders/class_loaders.h"

#include <algorithm>

namespace content {

namespace {

// write joins these with the keys of the node's kind and hands both to allowOnly, so a key that a
// common step such as writeLook begins to read has to be listed here too.
constexpr std::string_view commonKeys
    = "at size anchor scale turn opacity tint hidden tag nodes shown tell outlet class props holds panel overhangs";

// A name passes if a loader of the engine has it as its class name, or if the style lists it as a
// root class. Otherwise the error is reported at the entry that holds the name.
void checkClass(const Scene& scene, const Entry& name)
{
    const bool isBuiltIn = std::ranges::any_of(quendo::allLoaders(), [&](const auto& family) {
        return std::ranges::any_of(family, [&](const quendo::ClassLoader& loader) { return name.value == loader.className; });
    });
    if (!isBuiltIn && !scene.style.isRootClass(name.value))
        name.fail("no such class: " + name.value + " (the game's own are listed in style/classes.yaml)");
}

// Where the game has not registered one of its own classes, a plain node stands in for it.
void nameClass(Scene& scene, QuendoInfo::Node& message, const std::string& name)
{
    message.set_classname(scene.file.cached(name));
    if (scene.style.isRootClass(name))
        message.set_fallbackclassname(scene.file.cached("QSNode"));
}

// A timeline counts if it has an entry for the node and a "shift" under that. The timelines are
// those of the whole scene, wherever the node stands in the tree.
bool isShifted(const Scene& scene, const std::string& node)
{
    return std::ranges::any_of(scene.source.entries.all("timelines"),
        [&](const Entry& timeline) { return timeline.find(node) && timeline.find(node)->find("shift"); });
}

// "初始化 tells 绑定节点: [列表, {金币栏: 顶栏/金币}]"
void addAnchors(Scene& scene, const Entry& anchors)
{
    // For the heading above, the words are 初始化, tells and 绑定节点: the first is the function, the
    // last the notification. With a single word both are the same. The example gives "tell 绑定节点 列表
    // with node 列表" and "tell 绑定节点 金币栏 with node 顶栏/金币".
    for (const std::string& head : splitOutside(anchors.key, ',')) {
        const std::vector<std::string> words = splitOutside(head, ' ');
        if (words.size() != 1 && (words.size() != 3 || words[1] != "tells"))
            anchors.fail("anchors are listed under FUNCTION, or FUNCTION tells NOTIFICATION");
        // The function gets its place in the reports here, so that it has one even when its list
        // of anchors is empty.
        scene.reports.try_emplace(words.front());
        for (const Entry& item : anchors.items()) {
            for (const Entry& anchor : item.items()) {
                // If the loops reach the entry of the anchors itself, its key is the heading and
                // not a name. Such an anchor, like one without a key, is called by the last part
                // of its path: 顶栏/金币 gives 金币, and a path without a slash gives the whole, as npos
                // + 1 is 0.
                const bool isNamed = !anchor.key.empty() && &anchor != &anchors;
                const std::string name = isNamed ? anchor.key : anchor.value.substr(anchor.value.rfind('/') + 1);
                scene.report(
                    words.front(), anchor.scalar("", "tell " + words.back() + " " + name + " with node " + anchor.value));
            }
        }
    }
}

}

// Writes the root and then everything below it. The container is what the root's own percentages
// count from; scene.extent has to be set before the nodes are written, because theirs count from
// that.
void writeNodes(Scene& scene, Extent container)
{
    const Entry& written = scene.source.entries;
    QuendoInfo::Node& root = *scene.file.message().mutable_root();
    if (const Entry* name = written.find("class"))
        checkClass(scene, *name);
    if (const std::string outlets = written.text("outlets"); !outlets.empty() && outlets != "owner")
        written.find("outlets")->fail("outlets are those of the root, or of the owner");
    nameClass(scene, root, written.text("class", "QSNode"));

    // A root without a size fills its container, as if "100%, 100%" had been written.
    const Entry size = written.find("size") ? *written.find("size") : written.pair("size", "100%", "100%");
    const Length width = scene.style.length(size, size.item(0)).within(container.width);
    const Length height = scene.style.length(size, size.item(1)).within(container.height);
    scene.extent = { width.known(), height.known() };
    Properties(scene.file, *root.mutable_properties()).size("contentSize", size, width, height);

    // A file that embeds this one may only change what the root declares.
    Properties declared(scene.file, *root.mutable_extraproperties());
    declared.point("anchorPoint", 0, 0);
    declared.check("ignoreAnchorPointForPosition", false);
    declared.opacity("opacity", 1);
    declared.text(PropertyType::String, "nodeName", "");

    for (const Entry& node : written.all("nodes"))
        NodeWriter::write(scene, node, { root, scene.extent });
    for (const Entry& anchors : written.all("anchors"))
        addAnchors(scene, anchors);
}

// The first key that the entry has says what the node is.
const NodeWriter::Kind& NodeWriter::kindOf(const Entry& entry)
{
    // The order of this table decides, not the order of keys in the entry. A button may have a
    // "text", so "button" has to come before "text": the other way round, the entry would be taken
    // for a text, and "button" would not be among its allowed keys.
    static constexpr Kind kinds[] = {
        { "button", "text fill style table icon enabled sound tap calls", &NodeWriter::writeButton },
        { "picture", "sheet flip", &NodeWriter::writePicture },
        { "stretch", "sheet", &NodeWriter::writeStretched },
        { "bar", "track inset value radial", &NodeWriter::writeBar },
        { "color", "", &NodeWriter::writeColor },
        { "gradient", "", &NodeWriter::writeGradient },
        { "text", "style width lines align fill font table", &NodeWriter::writeText },
        { "input", "style limit", &NodeWriter::writeInput },
        { "piece", "with change drop does timelines", &NodeWriter::writePiece },
        { "scene", "with", &NodeWriter::writeScene },
        { "skeleton", "skin", &NodeWriter::writeSkeleton },
        { "baked", "animation", &NodeWriter::writeBaked },
        { "particles", "with waits delay", &NodeWriter::writeParticles },
        { "shield", "", &NodeWriter::writeShield },
        { "safe", "", &NodeWriter::writeSafeArea },
        { "clip", "", &NodeWriter::writeClip },
        { "row", "cell align count", &NodeWriter::writeStack },
        { "column", "cell align count", &NodeWriter::writeStack },
        { "grid", "cell align count gap", &NodeWriter::writeStack },
    };
    // An entry with none of these keys is a plain node. Its kind is the empty string, which
    // writeLook asks for when it handles a tint.
    static constexpr Kind plain { "", "", &NodeWriter::writePlain };
    const Kind* kind = std::ranges::find_if(kinds, [&](const Kind& candidate) { return entry.find(candidate.key); });
    return kind == std::end(kinds) ? plain : *kind;
}

// Writes a node and then, by recursion, those under "nodes". The steps that all kinds share come
// after the writer of the kind, and the children last.
void NodeWriter::write(Scene& scene, const Entry& entry, Parent parent)
{
    // A node 金币 that a timeline shifts is put into a holder called 金币~shift. The recursion writes
    // the holder first, which enters it in scene.nodes, and then comes back to the same entry as
    // its child. The test for the holder's name is what ends this; without it, the node would be
    // wrapped forever.
    const std::string holder = entry.key + shiftHolder;
    if (isShifted(scene, entry.key) && !scene.nodes.contains(holder)) {
        if (parent.arranges)
            entry.fail("a timeline can't shift a node of a row; shift a node inside it");
        // The holder is as large as the parent and has its anchor at 0, 0, so the node's own place
        // and percentages come out the same inside it as they would directly in the parent.
        const Entry around = entry.map(
            holder, { entry.pair("size", "100%", "100%"), entry.pair("anchor", "0", "0"), entry.map("nodes", { entry }) });
        return write(scene, around, parent);
    }

    const Kind& kind = kindOf(entry);
    entry.allowOnly(commonKeys, std::string(kind.key) + " " + kind.furtherKeys);
    // Blanks separate the words of steps such as "tint NAME to COLOR", and slashes the parts of a
    // path to a node, so neither can be part of a name.
    if (entry.key.empty() || entry.key.find_first_of(" /") != std::string::npos)
        entry.fail("a node needs a name without blanks and slashes: " + entry.key);
    // Names are unique in the whole scene, not just among siblings. The reference to the new
    // record stays in use while further nodes are added to scene.nodes, so that has to be a
    // container whose elements keep their addresses.
    const auto [named, isNew] = scene.nodes.try_emplace(entry.key);
    if (!isNew)
        entry.fail("two nodes are called " + entry.key + "; the other is at " + named->second.written.where());
    SceneNode& node = named->second;
    // The record keeps the node's own keys as they were written, without "nodes", since each child
    // gets a record of its own.
    node.written = entry.map(entry.key, {});
    std::ranges::copy_if(entry.children, std::back_inserter(node.written.children), [](auto& key) { return key.key != "nodes"; });
    node.kind = kind.key;
    node.message = parent.message.add_children();

    // The kind's writer goes first. writeName and writePlace ask for node.embedded, anchor falls
    // back on defaultAnchor, and the children count from node.extent, so whatever a kind has to
    // say about these must be settled before.
    NodeWriter writer(scene, entry, parent, node);
    (writer.*kind.write)();
    writer.writeName();
    writer.writePlace();
    writer.writeLook();
    writer.writeRaw();
    writer.writeWishes();
    // Rows, columns and grids share writeStack, so comparing the writer tells whether the node
    // arranges its children. They are then refused a shift and don't count as having a fixed
    // place.
    for (const Entry& child : entry.all("nodes"))
        write(scene, child, { *node.message, node.extent, kind.write == &NodeWriter::writeStack });
}

NodeWriter::NodeWriter(Scene& scene, const Entry& entry, Parent parent, SceneNode& node)
    : scene(scene)
    , style(scene.style)
    , entry(entry)
    , parent(parent)
    , node(node)
    , properties(scene.properties(node))
{
}

// The name is the class that the kind asks for. A "class" in the entry goes before it, except on
// an embedded node, so node.embedded has to be set before this is called.
void NodeWriter::setClass(const std::string& name)
{
    const Entry* own = node.embedded ? nullptr : entry.find("class");
    if (own)
        checkClass(scene, *own);
    nameClass(scene, *node.message, own ? own->value : name);
}

// For nodes that a kind puts into itself. They count percentages from node.extent as it is at the
// time of the call, so the size of this node should be written first.
void NodeWriter::addChild(const Entry& child) { write(scene, child, { *node.message, node.extent }); }

// --- Name, place and look ---------------------------------------------------------------------------------------------

void NodeWriter::writeName()
{
    enum OutletOf { Root = 1, Owner = 2 };
    node.message->set_zappetname(scene.file.cached(entry.key));
    node.message->set_zappetkey(scene.file.cached(entry.key));
    if (!node.embedded)
        properties.text(PropertyType::String, "nodeName", entry.key);

    const Entry& written = scene.source.entries;
    // Members are assigned to the root unless the file says "outlets: owner". A root without a
    // class of its own has no members to assign to, so nothing is written then.
    const bool ofOwner = written.text("outlets") == "owner";
    if (!ofOwner && !written.find("class"))
        return;
    node.message->set_membervarassignmenttype(ofOwner ? Owner : Root);
    // The member is called like the node unless "outlet" gives another name.
    node.message->set_membervarassignmentname(scene.file.cached(entry.text("outlet", entry.key)));
}

// Without "at" both lengths are the default ones. A length is a number of points plus a share of
// the parent, and within brings in the parent's extent at the end, after the corner has been dealt
// with.
std::pair<Length, Length> NodeWriter::place() const
{
    const Entry* at = entry.find("at");
    if (!at)
        return {};
    Length x = style.length(*at, at->item(0)), y = style.length(*at, at->item(1));
    const std::string corner = at->children.size() > 2 ? at->item(2) : "";
    if (!corner.empty() && corner != "top" && corner != "right" && corner != "top-right")
        at->fail("a place counts from top, right or top-right");
    // Counting from the far side turns both parts round: 20 points and a share of 0 become -20
    // points and a share of 1, which is the full width less 20. A share of 0.3 becomes 0.7.
    if (corner.ends_with("right"))
        x = { -x.points, 1 - x.share };
    if (corner.starts_with("top"))
        y = { -y.points, 1 - y.share };
    return { x.within(parent.extent.width), y.within(parent.extent.height) };
}

// Gives shares of the node's size, with y counted upwards, so "top" is 1. An anchor is a name from
// the table or a list of two numbers; without one, defaultAnchor holds.
std::pair<float, float> NodeWriter::anchor() const
{
    static const std::map<std::string, std::pair<float, float>> named { { "top-left", { 0, 1 } }, { "top", { 0.5f, 1 } },
        { "top-right", { 1, 1 } }, { "left", { 0, 0.5f } }, { "centre", { 0.5f, 0.5f } }, { "right", { 1, 0.5f } },
        { "bottom-left", { 0, 0 } }, { "bottom", { 0.5f, 0 } }, { "bottom-right", { 1, 0 } } };
    const Entry* given = entry.find("anchor");
    if (!given)
        return defaultAnchor;
    if (given->isList)
        return { style.number(*given, given->item(0)), style.number(*given, given->item(1)) };
    if (!named.contains(given->value))
        given->fail("no such anchor: " + given->value);
    return named.at(given->value);
}

void NodeWriter::writePlace()
{
    const auto [x, y] = place();
    // In a row, column or grid the parent decides where the node goes, so its place is not fixed
    // even if both lengths are known.
    node.hasFixedPlace = x.known() && y.known() && !parent.arranges;
    if (entry.find("at"))
        properties.position(x, y);
    // An embedded node takes its position from here, but this leaves its anchor alone.
    if (node.embedded)
        return;
    properties.point("anchorPoint", anchor().first, anchor().second);
    // An anchor that was written should count for the position. A layer class gets this without an
    // anchor too, but only if the entry itself names the class.
    if (entry.find("anchor") || style.isLayerClass(entry.text("class")))
        properties.check("ignoreAnchorPointForPosition", false);
}

void NodeWriter::writeSize(const std::string& property)
{
    // Without a size nothing is written, and node.extent stays as it was.
    if (const Entry* size = entry.find("size"))
        writeSize(property, *size);
}

// Percentages count from the parent's extent. The result also becomes node.extent, from which the
// children count theirs in turn, so this has to run before them.
void NodeWriter::writeSize(const std::string& property, const Entry& size)
{
    const Length width = style.length(size, size.item(0)).within(parent.extent.width);
    const Length height = style.length(size, size.item(1)).within(parent.extent.height);
    node.extent = { width.known(), height.known() };
    properties.size(property, size, width, height);
}

void NodeWriter::writeLook()
{
    if (const Entry* scale = entry.find("scale")) {
        // A single number holds for both axes: "2" gives 2 and 2, while a list gives each axis its
        // own.
        auto factor = [&](size_t axis) { return style.number(*scale, scale->isList ? scale->item(axis) : scale->value); };
        properties.point("scale", factor(0), factor(1), PropertyType::ScaleLock);
    }
    if (const Entry* turn = entry.find("turn"))
        properties.number("rotation", style.number(*turn, turn->value), PropertyType::Degrees);
    if (const Entry* opacity = entry.find("opacity")) {
        const float share = style.number(*opacity, opacity->value);
        if (share < 0 || share > 1)
            opacity->fail("an opacity lies between 0% and 100%");
        properties.opacity("opacity", share);
    }
    if (const Entry* tint = entry.find("tint")) {
        // A fixed colour is written as a property. One with variables becomes a step, and then
        // there may be no colour to begin with.
        const Entry* first = follow(*tint, [&](const Entry& color) { return "tint " + entry.key + " to " + color.value; });
        if (first)
            properties.color(
                node.kind == "text" && !entry.find("font") ? "frontColor" : "color", style.color(*first, first->value));
        // Plain nodes and buttons pass the tint on to what is in them, the other kinds don't. This
        // is written even if the colour itself comes from a step.
        properties.check("cascadeColorEnabled", node.kind.empty() || node.kind == "button");
    }
    // A node with a condition begins hidden, and the step "show NAME if CONDITION" from
    // writeWishes brings it up.
    if (entry.says("hidden") || entry.find("shown"))
        properties.check("visible", false);
    if (const Entry* tag = entry.find("tag"))
        properties.integer("tag", static_cast<int>(style.number(*tag, tag->value)));
}

// --- What the node asks of the scripts --------------------------------------------------------------------------------

void NodeWriter::writeWishes()
{
    if (const Entry* condition = entry.find("shown"))
        scene.bindings.push_back(condition->scalar("", "show " + entry.key + " if " + condition->value));
    for (const Entry& told : entry.all("tell")) {
        // "A in B" tells A in the function B; the 4 skips the blanks and the word. Without " in "
        // the position is npos, so the whole value is told, in 初始化.
        const size_t in = told.value.find(" in ");
        scene.report(in == std::string::npos ? "初始化" : told.value.substr(in + 4),
            told.scalar("", "tell " + told.value.substr(0, in) + " with node " + entry.key));
    }
}

// The variables are also noted at the node. One that is used in two steps is noted twice.
void NodeWriter::bind(const Entry& steps)
{
    scene.bindings.push_back(steps);
    std::ranges::copy(variablesIn(steps), std::back_inserter(node.variables));
}

// A fixed value is given back as it is. One with variables is bound to a step, and the result is
// null. With "case", each choice gets a step. The pointer leads into the value, so it lasts no
// longer than that does.
const Entry* NodeWriter::follow(const Entry& value, const std::function<std::string(const Entry&)>& stepFor)
{
    // An unquoted {name} is read as a map and not as text, so children without a "case" are most
    // likely a variable that lacks its quotes.
    const Entry* word = value.find("case");
    if (!word && !value.children.empty())
        value.fail("a value with {variables} is written in quotes");
    if (!word && variablesIn(value).empty())
        return &value;
    if (!word) {
        bind(value, stepFor(value));
        return nullptr;
    }
    // A tint of {case: W, 1: red, else: grey} on a node N becomes "case W" with "1: tint N to red"
    // and "else: tint N to grey". The "case" entry itself is a child too and is skipped by its
    // address.
    Entry choices = value.map("case " + word->value, {});
    for (const Entry& choice : value.children) {
        if (&choice != word)
            choices.children.push_back(choice.scalar(choice.key, stepFor(choice)));
    }
    bind(value.list("", { value.map("", { choices }) }));
    // The node begins with "else" if that is fixed; it stays among the choices as well, so the
    // step can return to it.
    const Entry* otherwise = value.find("else");
    return otherwise && variablesIn(*otherwise).empty() ? otherwise : nullptr;
}

// "Float emissionRate: 30": any property by its type and name.
void NodeWriter::writeRaw()
{
    using Value = QuendoInfo::Value;
    struct Form {
        int type;
        void (*write)(Value&, const Entry&, SceneFile&);
    };
    // A fraction is cut off, not rounded: 2.9 gives 2.
    static constexpr auto integer
        = [](Value& value, const Entry& e, SceneFile&) { value.set_intvalue(static_cast<int>(plainNumber(e, e.value))); };
    static constexpr auto number
        = [](Value& value, const Entry& e, SceneFile&) { value.set_floatvalue(plainNumber(e, e.value)); };
    // Any word but "yes" means false.
    static constexpr auto check = [](Value& value, const Entry& e, SceneFile&) { value.set_boolvalue(e.value == "yes"); };
    // Texts are stored as the number that the file's cache gives for them.
    static constexpr auto text = [](Value& value, const Entry& e, SceneFile& file) { value.set_intvalue(file.cached(e.value)); };
    static constexpr auto pair = [](Value& value, const Entry& e, SceneFile&) {
        value.mutable_vec2()->set_x(plainNumber(e, e.item(0)));
        value.mutable_vec2()->set_y(plainNumber(e, e.item(1)));
    };
    static constexpr auto color = [](Value& value, const Entry& e, SceneFile&) {
        QuendoInfo::Color4FVar* channels = value.mutable_color4fvar();
        channels->set_r(plainNumber(e, e.item(0)));
        channels->set_g(plainNumber(e, e.item(1)));
        channels->set_b(plainNumber(e, e.item(2)));
        channels->set_a(plainNumber(e, e.item(3)));
    };
    // These are OpenGL's blend factors. "add" puts the source, weighted by its alpha, on top of
    // what is there. Any other word takes the source as it is and lets through the rest that its
    // alpha leaves, which suits premultiplied colours.
    static constexpr auto blend = [](Value& value, const Entry& e, SceneFile&) {
        constexpr int sourceAlpha = 0x0302, one = 1, rest = 0x0303;
        value.mutable_mode()->set_src(e.value == "add" ? sourceAlpha : one);
        value.mutable_mode()->set_dst(e.value == "add" ? one : rest);
    };
    static const std::map<std::string, Form> forms {
        { "Integer", { PropertyType::Integer, integer } },
        { "IntegerLabeled", { PropertyType::IntegerLabeled, integer } },
        { "Byte", { PropertyType::Byte, integer } },
        { "Float", { PropertyType::Float, number } },
        { "FloatScale", { PropertyType::FloatScale, number } },
        { "Degrees", { PropertyType::Degrees, number } },
        { "Check", { PropertyType::Check, check } },
        { "Point", { PropertyType::Point, pair } },
        { "FloatVar", { PropertyType::FloatVar, pair } },
        { "FloatXY", { PropertyType::FloatXY, pair } },
        { "String", { PropertyType::String, text } },
        { "Text", { PropertyType::Text, text } },
        { "Texture", { PropertyType::Texture, text } },
        { "MaterialFile", { PropertyType::MaterialFile, text } },
        { "PolygonFile", { PropertyType::PolygonFile, text } },
        { "PbVertsFile", { PropertyType::PbVertsFile, text } },
        { "Color4FVar", { PropertyType::Color4FVar, color } },
        { "BlendFunc", { PropertyType::BlendFunc, blend } },
    };
    for (const Entry& property : entry.all("props")) {
        // In "Float emissionRate" the blank is at 5, so the type is "Float" and the name all that
        // follows the blank. A key without a blank is refused even if it is a known type.
        const size_t blank = property.key.find(' ');
        const auto form = forms.find(property.key.substr(0, blank));
        if (blank == std::string::npos || form == forms.end())
            property.fail("a property is written TYPE NAME: " + property.key);
        form->second.write(properties.add(form->second.type, property.key.substr(blank + 1)), property, scene.file);
    }
}

}
