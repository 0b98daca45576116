// Pictures, containers and embedded scenes.
#include "content/tool/scenes/nodes/node_writer.h"
#include "src/engine_ext/layout/stack_node.h"
#include "src/engine_ext/layout/stretched_bar.h"

#include <cmath>
#include <numbers>

namespace content {

// Turns one entry of a scene into a node, with a method for each kind that sets the class and
// writes the properties, and in places refuses keys that do not fit. The methods share the entry,
// the node and node.extent, the size known so far, which a clip reads back and a scene embedded as
// its own takes from its parent. Some kinds build further entries: a bar with a size adds
// children, while pieces and scenes written in place pass through embedOwn to embed. What depends
// on variables becomes a step, a line of text handed to bind or to the scene's bindings.
void NodeWriter::writePlain()
{
    setClass("QSNode");
    writeSize("contentSize");
}

// --- Pictures ---------------------------------------------------------------------------------------------------------

void NodeWriter::writeFrame(const Entry& picture, const std::string& property)
{
    const std::string sheet = entry.find("sheet") ? " from " + entry.text("sheet") : "";
    const Entry* first = follow(picture, [&](const Entry& name) { return "picture " + entry.key + " " + name.value + sheet; });
    if (!first)
        return;
    const Lookup::Picture found = scene.lookup.picture(*first, first->value);
    // A sheet named by the entry wins over the one the lookup found.
    properties.frame(property, entry.text("sheet", found.sheet), found.frame);
}

void NodeWriter::writePicture()
{
    setClass(entry.find("size") ? "FittedSprite" : "QSSprite");
    writeSize("box");
    // Cleared after writeSize, so the box of a fitted picture does not stay behind as the node's
    // extent. Kinds that clear it before writeSize keep the size they are given.
    node.extent = {};
    writeFrame(*entry.find("picture"), "displayFrame");
    // Order and spaces do not matter: "yx" and "x y" both flip both ways. Any other character
    // fails.
    if (const Entry* flip = entry.find("flip")) {
        if (flip->value.find_first_not_of("xy ") != std::string::npos)
            flip->fail("a picture is flipped in x, y or xy");
        QuendoInfo::Flip* flips = properties.add(PropertyType::Flip, "flip").mutable_flip();
        flips->set_flipx(flip->value.find('x') != std::string::npos);
        flips->set_flipy(flip->value.find('y') != std::string::npos);
    }
}

// Pictures that take turns on one node have the borders of the last that is named.
void NodeWriter::writeStretched()
{
    const Entry& picture = *entry.find("stretch");
    setClass("QSScale9Sprite");
    writeFrame(picture, "spriteFrame");
    const Entry& named = picture.children.empty() ? picture : picture.children.back();
    // A name that starts with a brace is not looked up, and its border counts as 0. With a border
    // of 0 no insets are written; any other is used for all four sides.
    if (const float border = named.value.starts_with('{') ? 0 : scene.lookup.picture(named, named.value).border) {
        for (const char* side : { "insetLeft", "insetTop", "insetRight", "insetBottom" })
            properties.number(side, border);
    }
    node.extent = {};
    writeSize("preferedSize");
}

// With a size the picture is stretched; without one, or as a sector, a part of it shows.
void NodeWriter::writeBar()
{
    const Entry& picture = *entry.find("bar");
    if (entry.find("size") && !entry.says("radial")) {
        setClass("StretchedBar");
        writeSize("contentSize");
        properties.number("inset", style.number(entry, entry.text("inset", "0")));
        // The track is a child of its own that covers the whole bar, its middle on the bar's
        // middle. Renaming the entry to "stretch" lets writeStretched do the work for the track
        // and for the fill.
        if (const Entry* track = entry.find("track")) {
            addChild(entry.map(entry.key + "_底",
                { track->renamed("stretch"), entry.pair("at", "50%", "50%"), entry.pair("size", "100%", "100%") }));
        }
        // The fill starts at 0 by 0 and carries the tag that StretchedBar names for it.
        addChild(entry.map(entry.key + "_条",
            { picture.renamed("stretch"), entry.pair("size", "0", "0"),
                entry.scalar("tag", std::to_string(StretchedBar::fillTag)) }));
    } else {
        // Reached without a size or with radial, so a radial bar that has a size fails here, as
        // does a track without a size.
        if (entry.find("track") || entry.find("size"))
            entry.fail("only a straight bar has a size, and only one with a size has a track");
        setClass("QSProgressTimer");
        node.extent = {};
        writeFrame(picture, "displayFrame");
        properties.choice("type", entry.says("radial") ? StretchedBar::RADIAL : StretchedBar::BAR);
        // A sector turns about the middle of the picture. A straight bar starts at the left edge,
        // and its change rate of 1, 0 lets it grow along x only, at full height.
        properties.point("midpoint", entry.says("radial") ? 0.5f : 0, 0.5f);
        properties.point("barChangeRate", 1, 0);
    }
    // Both forms of the bar take their value from the same step, such as "bar health {hp}" for the
    // key health.
    if (const Entry* value = entry.find("value"))
        bind(*value, "bar " + entry.key + " " + value->value);
}

void NodeWriter::writeColor()
{
    setClass("QSLayerColor");
    defaultAnchor = { 0, 0 };
    properties.color("color", style.color(*entry.find("color"), entry.text("color")));
    properties.opacity("opacity", 1);
    // A colour without a size is written as 0 by 0 instead of leaving the size out.
    writeSize("contentSize", entry.find("size") ? *entry.find("size") : entry.pair("size", "0", "0"));
}

void NodeWriter::writeGradient()
{
    const Entry& colors = *entry.find("gradient");
    setClass("QSLayerGradient");
    defaultAnchor = { 0, 0 };
    properties.color("startColor", style.color(colors, colors.item(0)));
    properties.color("endColor", style.color(colors, colors.item(1)));
    properties.opacity("startOpacity", 1);
    properties.opacity("endOpacity", 1);
    // The vector points down, so the first colour is at the top and the second at the bottom.
    properties.point("vector", 0, -1);
    node.extent = {};
    writeSize("contentSize");
}

void NodeWriter::writeSkeleton()
{
    const std::string name = entry.text("skeleton");
    scene.lookup.checkSkeleton(entry, name);
    setClass("SkeletonAnimation4");
    properties.text(PropertyType::SpineSkel, "dataFile", name + ".skel");
    properties.text(PropertyType::SpineAtlas, "atlasFile", name + ".atlas");
    if (const Entry* skin = entry.find("skin")) {
        scene.lookup.checkSkin(*skin, name, skin->value);
        properties.add(PropertyType::SpineSkin, "skin").set_stringvalue(skin->value);
    }
}

void NodeWriter::writeBaked()
{
    scene.lookup.checkSkeleton(entry, entry.text("baked"));
    setClass("KivBakeNode");
    properties.text(PropertyType::BakeDataFile, "bakeDataFile", entry.text("baked") + ".rb");
    if (const Entry* animation = entry.find("animation")) {
        // The animation is checked against the skeleton of the same name as the baked file.
        scene.lookup.checkAnimation(*animation, entry.text("baked"), animation->value);
        properties.add(PropertyType::BakeAnimation, "bakeAnimation").mutable_bakeanimation()->set_animationname(animation->value);
    }
}

// --- Containers -------------------------------------------------------------------------------------------------------

void NodeWriter::writeShield()
{
    // The key must be there and say yes; a shield that is switched off fails instead of being
    // written as a node without effect.
    if (!entry.says("shield"))
        entry.fail("a node that lets touches through has no shield key");
    setClass("QSBlockTouchLayer");
    defaultAnchor = { 0, 0 };
    node.extent = {};
    properties.check("isTouchEnabled", true);
}

void NodeWriter::writeSafeArea()
{
    if (entry.find("at") || entry.find("size"))
        entry.fail("the device decides where the safe area lies");
    setClass("KivSafeAreaLayer");
    defaultAnchor = { 0, 0 };
    node.extent = {};
}

void NodeWriter::writeClip()
{
    setClass("KIVPolygonClippingNode");
    writeSize("contentSize");
    // writeSize has just filled the extent. A side that is not known in points counts as 0 and
    // fails below.
    const float width = node.extent.width.value_or(0), height = node.extent.height.value_or(0);
    if (width <= 0 || height <= 0)
        entry.fail("a clip needs a size in points");
    // Corners that met would repeat a point of the polygon.
    const float radius = std::min(style.number(entry, entry.text("clip")), std::min(width, height) / 2 - 0.5f);
    // Nine points make eight steps of 11.25 degrees with both ends of the quarter included, 36
    // points in all. Without a radius each corner is a single point, which gives a plain
    // rectangle.
    const int pointsOfCorner = radius > 0 ? 9 : 1;

    QuendoInfo::PolygonVerts* polygon = properties.add(PropertyType::PolygonVerts, "polygonVerts").mutable_polygonverts();
    // The centres run counter-clockwise from the top right and must stay in step with quarter,
    // which turns the arc by 90 degrees for each. For 100 by 40 with radius 10 the first arc goes
    // from (100, 30) to (90, 40) and the second begins at (10, 40).
    const std::pair<float, float> centres[]
        = { { width - radius, height - radius }, { radius, height - radius }, { radius, radius }, { width - radius, radius } };
    float quarter = 0;
    for (const auto& [x, y] : centres) {
        for (int i = 0; i < pointsOfCorner; ++i) {
            const float angle = (quarter + static_cast<float>(i) / 8) * std::numbers::pi_v<float> / 2;
            QuendoInfo::Vec2* point = polygon->add_verts();
            point->set_x(x + radius * std::cos(angle));
            point->set_y(y + radius * std::sin(angle));
        }
        ++quarter;
    }
}

void NodeWriter::writeStack()
{
    using Alignment = StackNode::Alignment;
    static const std::map<std::string, Alignment> alignments { { "start", Alignment::Start }, { "centre", Alignment::Centre },
        { "end", Alignment::End } };
    const auto alignment = alignments.find(entry.text("align", "centre"));
    if (alignment == alignments.end())
        entry.fail("a " + node.kind + " is aligned at its start, centre or end");

    const bool isGrid = node.kind == "grid";
    int columns = node.kind == "row" ? StackNode::oneRow : StackNode::oneColumn;
    // The number is cut to a whole one before the test, so 2.9 gives two columns and 0.5 fails.
    if (isGrid && (columns = static_cast<int>(style.number(entry, entry.text("grid")))) < 1)
        entry.fail("a grid needs at least one column");
    setClass("StackNode");
    properties.integer("columns", columns);
    // A row or column has its gap as the value of its own key, as in "row: 8". A grid's own value
    // is its columns, so its gap has a separate key.
    properties.number("gap", style.number(entry, entry.text(isGrid ? "gap" : node.kind, "0")));
    properties.choice("alignment", static_cast<int>(alignment->second));
    if (const Entry* cell = entry.find("cell"))
        writeSize("cell", *cell);
    node.extent = { 0, 0 };
    writeSize("contentSize");

    const Entry* count = entry.find("count");
    if (!count)
        return;
    // Each child gets a step with its index. With the children a, b and c and a count of 2, "above
    // 0" and "above 1" hold, so a and b show and c, "above 2", does not.
    Entry steps = count->list("", {});
    for (const Entry& child : entry.all("nodes")) {
        const std::string before = std::to_string(steps.children.size());
        steps.children.push_back(count->scalar("", "show " + child.key + " if " + count->value + " above " + before));
    }
    bind(steps);
}

// --- Embedded scenes --------------------------------------------------------------------------------------------------

void NodeWriter::writePiece()
{
    Entry written = entry.map("", { entry.find("piece")->renamed("extends") });
    written.children.front().quoted = true; // Pieces are looked for before bases.
    // These keys belong to the inner scene. Its size and class are added in embedOwn, and the
    // remaining keys are not passed on.
    for (const char* key : { "with", "change", "drop", "does", "timelines" }) {
        if (const Entry* given = entry.find(key))
            written.children.push_back(*given);
    }
    embedOwn(std::move(written));
}

void NodeWriter::writeScene()
{
    const Entry& name = *entry.find("scene");
    // A scene without a name is written in place: the entry's own children are the scene, and
    // "with" joins them before it is composed.
    if (name.value.empty()) {
        Entry written = name;
        if (const Entry* with = entry.find("with"))
            written.children.push_back(*with);
        return embedOwn(std::move(written));
    }
    if (entry.find("size") || entry.find("class"))
        entry.fail("the size and class of " + name.value + " are written in its own file");
    // Walks outwards through the scenes around this one, so a loop over several files is found
    // too: if a embeds b and b embeds a, it fails while b is written. Without this, building the
    // scenes would never end.
    for (const Scene* outer = &scene; outer; outer = outer->around) {
        if (outer->name == name.value)
            name.fail(name.value + " embeds itself");
    }

    // Nodes that name the same scene share one Scene, built on first use; the reference stores it
    // in otherFiles.
    std::shared_ptr<Scene>& other = scene.otherFiles[name.value];
    if (!other) {
        const Entry& written = scene.lookup.scene(name);
        const std::vector<Entry> variants = variantsOf(written);
        const Entry& variant = *std::ranges::find(variants, name.value, &Entry::key);
        other = std::make_shared<Scene>(scene.lookup, name.value, composeScene(scene.lookup, written, variant), &scene);
    }
    embed(other);
    // The file is shared, so a node's values cannot be composed into it. They become steps for
    // this node, such as: set level "3" in door.
    for (const Entry& variable : entry.all("with"))
        scene.bindings.push_back(variable.scalar("", "set " + variable.key + " \"" + variable.value + "\" in " + entry.key));
}

void NodeWriter::embedOwn(Entry written)
{
    constexpr int deepest = 12;
    // Each level adds one "~" to the name, so the count is the depth. Names differ at every level,
    // which is why a piece inside itself is caught by depth and not by comparing names as in
    // writeScene.
    if (std::ranges::count(scene.name, '~') == deepest)
        entry.fail("the piece contains itself");
    for (const char* key : { "size", "class" }) {
        if (const Entry* given = entry.find(key))
            written.member(key) = *given;
    }
    SceneSource source = composeScene(scene.lookup, written, entry.map("", {}));
    const Entry& outer = scene.source.entries;
    std::vector<Entry>& tables = source.entries.member("texts").children;
    // The outer texts go in front of the scene's own, and both are kept. An outer "scrolls" table,
    // in contrast, replaces the inner one whole.
    tables.insert(tables.begin(), outer.all("texts").begin(), outer.all("texts").end());
    if (const Entry* scrolls = outer.find("scrolls"))
        source.entries.member("scrolls") = *scrolls;

    // Unlike a named scene, this one belongs to a single node and can therefore be built with the
    // extent of its parent.
    auto own = std::make_shared<Scene>(scene.lookup, scene.name + "~" + entry.key, std::move(source), &scene, parent.extent);
    own->keyInAround = entry.key;
    // Passes reports outwards: for each function the inner scene reports, this scene reports a
    // step that runs the inner reports in this node. It must come before own is moved away.
    for (const auto& [function, steps] : own->reports)
        scene.report(function, entry.scalar("", "run " + Scene::reportsOf(function) + " in " + entry.key));
    node.ownsEmbedded = true;
    embed(std::move(own));
}

// A scene that fills its parent stands on its corner, every other on its middle.
void NodeWriter::embed(std::shared_ptr<Scene> other)
{
    node.embedded = std::move(other);
    node.extent = node.embedded->extent;
    if (!node.embedded->source.entries.find("size"))
        defaultAnchor = { 0, 0 };
    setClass("KIVFile");
    properties.text(PropertyType::KIVFile, "kivFile", node.embedded->name + ".quendo");

    // The name, anchor and opacity are written for the root of the embedded scene, apart from the
    // node's own properties. anchor() is read only after defaultAnchor has been settled above.
    Properties ofRoot(scene.file, *node.message->mutable_extraproperties());
    ofRoot.text(PropertyType::String, "nodeName", entry.key);
    ofRoot.point("anchorPoint", anchor().first, anchor().second);
    if (const Entry* opacity = entry.find("opacity"))
        ofRoot.opacity("opacity", style.number(*opacity, opacity->value));
}

}
