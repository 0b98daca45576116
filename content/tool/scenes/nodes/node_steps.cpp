// Steps on one node.
#include "content/tool/scenes/nodes/node_writer.h"
#include "content/tool/scenes/steps/step_writer.h"

namespace content {

using xml::call;
using xml::value;

// Writes the steps that act on one node as calls in XML. A step's method checks the kind of node,
// takes its words in the order of the syntax and emits the calls; a word once taken is gone, so
// the order of the statements matters. Steps for a text or a picture accept a button too, and
// partOf leads them to the right child. Values that can run over time go through change, where an
// empty Tween stands for a step without "in".
static void demandKind(const Words& words, const Scene::Target& node, const std::string& kind)
{
    if (node.node->kind != kind)
        words.entry.fail(node.key + " is no " + kind);
}

// A button stands for its text, and for its icon.
static Scene::Target partOf(const Words& words, const Scene::Target& node, const char* suffix)
{
    // Other nodes pass unchanged, so the caller still has to check the kind of what it gets back.
    if (node.node->kind != "button")
        return node;
    // The suffix must be the one NodeWriter::writeButtonContent gives the child.
    Scene::Target part = node.owner->target(words.entry, node.key + suffix);
    // The owner finds the part by its key alone, so the path to the button is carried over.
    part.path = node.path;
    return part;
}

// Picks between two functions that do the same: one for a node of this scene, one for a node
// reached by a path, which takes that path as a further argument.
void StepWriter::onNode(const Target& node, const char* own, const char* embedded, std::vector<Xml> arguments)
{
    // Each insertion goes to the front, so they run backwards. The call reads origin, path if
    // there is one, key, then the step's own arguments.
    arguments.insert(arguments.begin(), value(node.key));
    if (!node.path.empty())
        arguments.insert(arguments.begin(), value(node.path));
    arguments.insert(arguments.begin(), origin);
    emit(call(node.path.empty() ? own : embedded, arguments));
}

StepWriter::Tween StepWriter::tweenOf(Words& words)
{
    if (!words.takeIf("in"))
        return {};
    const Xml seconds = numberOf(words.entry, words.expression("seconds"));
    // The ease may be left out. The next word is only looked at first, so that one which is no
    // ease stays for whoever reads on.
    return { seconds, style.isEase(words.peek()) ? style.ease(words.entry, words.take("an ease")) : "EaseSineInOut" };
}

// --- What a node shows ------------------------------------------------------------------------------------------------

Xml StepWriter::setShown(const Target& node, bool shown) const
{
    // Returns the call instead of emitting it, so that it can also stand inside a branch or beside
    // another call.
    return call("setShown", { origin, value(node.path), value(node.key), value(shown ? "true" : "false") });
}

// A node that has faded out is opaque again once it is hidden, so that a plain "show" shows it.
void StepWriter::showOrHide(Words& words, const Target& node, bool shown)
{
    // With a condition the step works both ways: "show" also hides the node when the condition
    // does not hold. This form takes no time.
    if (words.takeIf("if")) {
        const Xml condition = conditionOf(words);
        return emit(xml::branch(condition, setShown(node, shown), setShown(node, !shown)));
    }
    const Tween tween = tweenOf(words);
    if (tween.seconds.empty())
        return emit(setShown(node, shown));
    const Xml none = value("0"), own = numberOf(words.entry, node.node->written.text("opacity", "1"));
    // A node written with opacity 0 would fade in to nothing, so it goes to 1. One written with
    // another opacity returns to that.
    const Xml full = own == numberOf(words.entry, "0") ? value("1") : own;
    // Hiding fades first and hides afterwards. Showing makes the node visible, sets it to 0, and
    // only then fades in.
    if (!shown)
        change(node, "fade", none, none, tween);
    emit(setShown(node, shown));
    change(node, "fade", shown ? none : full, none, {});
    if (shown)
        change(node, "fade", full, none, tween);
}

void StepWriter::burst(Words& words, const Target& node)
{
    demandKind(words, node, "particles");
    // The node is shown first, as it may have been hidden. The restart also sets off emitters that
    // wait and so do not play on their own.
    emit(setShown(node, true) + call("restartParticles", { origin, value(node.path), value(node.key) }));
}

void StepWriter::text(Words& words, const Target& named)
{
    // The call takes this many values each time; missing ones are filled up with empty texts.
    constexpr size_t placeholders = 4;
    const Target node = partOf(words, named, "_文字");
    demandKind(words, node, "text");
    const std::string written = words.expression("a text");
    // A sum such as "a" + "b" also begins with a quote, which is why isSum is asked as well before
    // the quotes are taken off.
    const bool asItStands = written.starts_with('"') || isSum(written);
    const std::string bare = written.starts_with('"') && !isSum(written) ? written.substr(1, written.size() - 2) : written;
    const Scene::Text text = scene.textOf(words.entry, bare, asItStands, node.node->textTable);
    // A sum goes on as the expression it is. Anything else is replaced by what was found for it,
    // in quotes again.
    const Xml shown = textOf(words.entry, isSum(written) ? written : '"' + text.text + '"');
    emit(call("showText", { origin, value(node.path), value(node.key), value(text.table), shown }));
    if (!words.takeIf("with"))
        return;
    std::vector<Xml> values;
    while (values.size() < placeholders)
        values.push_back(keepText(words.done() ? value("") : textOf(words.entry, words.expression("a value"))));
    onNode(node, "updateLabelPlaceHolder", "updateSceneLabelPlaceHolder", values);
}

void StepWriter::count(Words& words, const Target& named)
{
    constexpr const char* usage = "count NODE from VALUE to VALUE in SECONDS";
    const Target node = partOf(words, named, "_文字");
    demandKind(words, node, "text");
    words.expect("from", usage);
    const Xml from = numberOf(words.entry, words.expression("a number"));
    words.expect("to", usage);
    const Xml to = numberOf(words.entry, words.expression("a number"));
    // The two numbers are taken in statements of their own, because the order in which a call's
    // arguments are evaluated is not fixed, and the time comes last.
    change(node, "count", from, to, tweenOf(words));
}

// Where the game gives the whole name, only it can know the sheet.
void StepWriter::picture(Words& words, const Target& named)
{
    const Target node = partOf(words, named, "_图标");
    // A stretched picture is accepted as well.
    if (node.node->kind != "stretch")
        demandKind(words, node, "picture");
    const std::string name = words.take("a picture");
    Lookup::Picture picture { .frame = name };
    // A sheet that is named is used unseen, and a plain name is looked up. A name that begins with
    // a variable leaves the sheet empty.
    if (words.takeIf("from"))
        picture.sheet = words.take("a sheet");
    else if (!name.starts_with('{'))
        picture = scene.lookup.picture(words.entry, name);
    const Xml sheet = textOf(words.entry, picture.sheet);
    emit(call("showPicture", { origin, value(node.path), value(node.key), sheet, textOf(words.entry, picture.frame) }));
}

void StepWriter::look(Words& words, const Target& node)
{
    demandKind(words, node, "button");
    const bool enabled = words.takeIf("enabled");
    if (!enabled)
        words.expect("disabled", "a button looks enabled or disabled");
    onNode(node, "setButtonEnable", "setSubkivButtonEnable", { value(enabled ? "true" : "false") });
    // Only a button with a face has this cover, made by NodeWriter::writeButtonFace. It lies over
    // the face while the button is disabled, hence the negation.
    if (const std::string cover = node.key + NodeWriter::disabledLook; node.owner->nodes.contains(cover))
        emit(setShown({ .path = node.path, .key = cover }, !enabled));
}

void StepWriter::bar(Words& words, const Target& node)
{
    demandKind(words, node, "bar");
    // The first share is set with an empty Tween, and the way to the second one follows.
    if (words.takeIf("from")) {
        change(node, "bar", shareOf(words), value("0"), {});
        words.expect("to", "bar NODE from SHARE to SHARE");
    }
    // Without "from" the word is optional, so "bar NODE 50%" and "bar NODE to 50%" are the same.
    words.takeIf("to");
    const Xml share = shareOf(words);
    change(node, "bar", share, value("0"), tweenOf(words));
}

void StepWriter::animate(Words& words, const Target& node)
{
    demandKind(words, node, "skeleton");
    const std::string name = words.take("an animation");
    // The name is checked against the skeleton this node was written with.
    scene.lookup.checkAnimation(words.entry, node.node->written.text("skeleton"), name);
    const Xml animation = textOf(words.entry, name);
    onNode(node, "setSpine4SkelFrame", "setSubKivSpine4SkelFrame", { animation, value(words.takeIf("loop") ? "true" : "false") });
}

void StepWriter::skin(Words& words, const Target& node)
{
    demandKind(words, node, "skeleton");
    const std::string name = words.take("a skin");
    scene.lookup.checkSkin(words.entry, node.node->written.text("skeleton"), name);
    onNode(node, "setSpine4SkeletonSkin", "setSubKivSpine4SkeletonSkin", { textOf(words.entry, name) });
}

// --- Motion -----------------------------------------------------------------------------------------------------------

void StepWriter::changeNumber(Words& words, const Target& node, const std::string& name)
{
    auto takeValue = [&] {
        const std::string written = words.expression("a value");
        // A tint is a colour and goes out as one whole number; the other names take ordinary
        // numbers.
        return name == "tint" ? value(std::to_string(style.color(words.entry, written))) : numberOf(words.entry, written);
    };
    // Sets the starting value without a time, before the change to the target.
    if (words.takeIf("from"))
        change(node, name, takeValue(), value("0"), {});
    words.expect("to", name + " NODE to VALUE");
    const Xml target = takeValue();
    change(node, name, target, value("0"), tweenOf(words));
}

void StepWriter::place(Words& words, const Target& node)
{
    words.expect("at", "place NODE at X Y");
    const Xml x = numberOf(words.entry, words.expression("a place")), y = numberOf(words.entry, words.expression("a place"));
    change(node, "place", x, y, tweenOf(words));
}

void StepWriter::move(Words& words, const Target& node)
{
    auto takePoint = [&]() -> std::pair<Xml, Xml> {
        // Braces evaluate their parts from left to right, so x is taken before y. Round brackets
        // would not promise that.
        if (!words.takeIf("node"))
            return { numberOf(words.entry, words.expression("a place")), numberOf(words.entry, words.expression("a place")) };
        const Target other = scene.target(words.entry, words.take("a node"));
        auto axis = [&](const std::string& name) {
            // The position is asked for by the written step itself, so the goal is where the other
            // node stands at that moment, not where the scene puts it.
            return other.path.empty() ? xml::method("nodeGetGlobalPos" + name, { value(other.key) })
                                      : xml::method("sceneNodeGetGlobalPos" + name, { value(other.path), value(other.key) });
        };
        return { axis("X"), axis("Y") };
    };
    if (words.takeIf("from")) {
        const auto [x, y] = takePoint();
        change(node, "move", x, y, {});
    }
    words.expect("to", "move NODE to X Y");
    const auto [x, y] = takePoint();
    change(node, "move", x, y, tweenOf(words));
}

}
