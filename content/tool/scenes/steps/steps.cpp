// Steps that hold others, and those that speak to the game and to other scripts.
#include "content/tool/scenes/steps/step_writer.h"

namespace content {

using xml::call;
using xml::value;

// The script goes on however the thing has ended that it waits for.
static Xml awaited() { return "<selector>" + call("getSubKivTreeState", { value("") }) + "<true/></selector>"; }

// Gives the instructions of a list of steps without adding them to the tree being written. Steps
// write to one shared text, so that is set aside here, filled afresh and put back at the end; this
// is what lets blocks nest to any depth.
Xml StepWriter::stepsOf(const Entry& steps)
{
    if (!steps.isList && !steps.children.empty())
        steps.fail("steps are a list: each begins with \"- \"");
    const Xml before = std::exchange(out, {});
    const std::span<const Entry> all = steps.items();
    for (size_t i = 0; i < all.size(); ++i) {
        const Entry& step = all[i];
        const bool isIf = !step.children.empty() && step.children.front().key.starts_with("if ");
        // An else is the list item after its if, not a part of it. It is handed over with the if
        // and then skipped; one found anywhere else reaches writeBlock as a step and fails there.
        const Entry* otherwise = isIf && i + 1 < all.size() ? all[i + 1].find("else") : nullptr;
        writeStep(step, otherwise);
        i += otherwise != nullptr;
    }
    return std::exchange(out, before);
}

// Writes one step: a nested list, a block with steps below it, or a line whose first word picks
// the method from one of two tables. Verbs in the second table work on a node, which is looked up
// here before the method gets it.
void StepWriter::writeStep(const Entry& step, const Entry* otherwise)
{
    using W = StepWriter;
    static const std::map<std::string, void (W::*)(Words&)> plainSteps { { "tell", &W::tell }, { "ask", &W::ask },
        { "run", &W::run }, { "set", &W::set }, { "announce", &W::announce }, { "sound", &W::sound }, { "play", &W::play },
        { "start", &W::start }, { "stop", &W::stop }, { "wait", &W::wait } };
    static const std::map<std::string, void (W::*)(Words&, const Target&)> nodeSteps { { "show", &W::show }, { "hide", &W::hide },
        { "text", &W::text }, { "count", &W::count }, { "picture", &W::picture }, { "look", &W::look }, { "bar", &W::bar },
        { "turn", &W::turn }, { "scale", &W::scale }, { "fade", &W::fade }, { "tint", &W::tint }, { "place", &W::place },
        { "move", &W::move }, { "animate", &W::animate }, { "skin", &W::skin }, { "burst", &W::burst } };

    // Set before anything is emitted, because the instructions of the step carry it. Nested steps
    // replace it with their own place.
    origin = value(step.where());
    if (step.isList)
        return emit(stepsOf(step));
    // A second key in the same item means that the next step lacks its dash or that the block's
    // content is not indented enough.
    if (step.children.size() > 1)
        step.children[1].fail("this step needs a \"- \" of its own, or must be indented further");
    if (!step.children.empty())
        return writeBlock(step.children.front(), otherwise);

    // A node that was dropped leaves a null pointer. The step then emits nothing, and its other
    // words are skipped so that the check at the end does not complain about them.
    Words words(step, step.value);
    const std::string verb = words.take("a verb");
    if (plainSteps.contains(verb))
        (this->*plainSteps.at(verb))(words);
    else if (!nodeSteps.contains(verb))
        step.fail("no such step: " + verb);
    else if (const Target node = scene.target(step, words.take("a node")); node.node)
        (this->*nodeSteps.at(verb))(words, node);
    else
        words.skipRest();
    words.end();
}

// --- Steps that hold others -------------------------------------------------------------------------------------------

void StepWriter::writeBlock(const Entry& block, const Entry* otherwise)
{
    // A block's key holds its verb and words, its children the steps.
    Words words(block, block.key);
    const std::string verb = words.take("a verb");
    if (verb == "if") {
        // The condition comes first, so whatever it has to emit stands before the branch and not
        // inside it.
        const Xml condition = conditionOf(words), then = stepsOf(block);
        emit(xml::branch(condition, then, otherwise ? stepsOf(*otherwise) : ""));
    } else if (verb == "case") {
        writeCase(words, block);
    } else if (verb == "repeat") {
        writeRepeat(words, block);
    } else if (verb == "together") {
        writeTogether(block);
    } else if (verb == "meanwhile") {
        // Nothing is awaited here, so the script goes on while the branch runs. In "together" the
        // flag is "true" and the end is awaited.
        emit(call("startBranch", { value(addBody(stepsOf(block))), value("false") }));
    } else if (verb == "tell") {
        // Each name becomes a tell of its own, in the order of the list.
        for (const Entry& name : block.items())
            writeStep(name.scalar("", "tell " + name.value), nullptr);
    } else {
        block.fail(verb == "else" ? "else stands right after an if" : verb + " takes no steps");
    }
    words.end();
}

// Compares one word with the keys of the choices, and the first match wins. The branches are built
// from the last choice to the first, each taking the chain so far as its otherwise: "a", "b, c"
// and "else" give a branch for a, which holds one for b or c, which holds the else.
void StepWriter::writeCase(Words& words, const Entry& block)
{
    const Xml word = textOf(block, words.expression("a value"));
    // The else is the innermost part wherever it stands in the block; the loop passes over it.
    Xml chain = block.find("else") ? stepsOf(*block.find("else")) : "";
    for (auto choice = block.children.rbegin(); choice != block.children.rend(); ++choice) {
        if (choice->key == "else")
            continue;
        Xml any;
        // "b, c" gives two checks in one selector, which succeeds with either. An empty key is
        // compared with the empty text instead.
        for (const std::string& name : splitOutside(choice->key, ','))
            any += xml::check("eq", word, value(name));
        chain = xml::branch("<selector>" + (choice->key.empty() ? xml::check("eq", word, value("")) : any) + "</selector>",
            stepsOf(*choice), chain);
    }
    emit(chain);
}

// The loop's body is a tree of its own, which ends the loop in its last round.
void StepWriter::writeRepeat(Words& words, const Entry& block)
{
    // The body is another tree, so it can read the parameters of this function only when they are
    // handed over by name.
    for (const std::string& parameter : parameters)
        emit(call("addFunLocalStringToMap", { value(parameter), variable(parameter) }));
    Xml body = stepsOf(block), condition = "<true/>";
    // Without a wait the rounds would follow each other with no pause. The search is for the exact
    // text of awaited(), so each step that waits must emit just that. A body that came out empty
    // passes.
    if (words.done() && !body.empty() && body.find(awaited()) == Xml::npos)
        block.fail("an endless repeat needs a step that waits");
    if (!words.done()) {
        // The count is worked out twice: here for the decision to start, and in the body, which
        // can't see the locals of this tree.
        const std::string times = words.expression("a number");
        condition = xml::check("gt", numberOf(block, times), value("0"));
        // With the body as the current text, whatever numberOf emits lands behind the body's
        // steps, in the tree that needs it.
        const Xml before = std::exchange(out, body);
        const Xml last = numberOf(block, times);
        // With a count of 3 the loop ends in the round where getLoopTimes reaches 3. The check
        // follows the steps, so a started loop does one round in any case; that is why a count of
        // 0 or less must not start it.
        emit(xml::branch(xml::check("ge", xml::method("getLoopTimes"), last), call("onLoopEnd")));
        body = std::exchange(out, before);
    }
    emit(xml::branch(condition, call("startLoop", { value(addBody(body)) }) + awaited()));
}

// Each step becomes a branch with a tree of its own, and the script waits once for the whole
// group. Begin and end must enclose the branches.
void StepWriter::writeTogether(const Entry& block)
{
    emit(call("beginBranches"));
    const std::span<const Entry> steps = block.items();
    for (size_t i = 0; i < steps.size(); ++i) {
        Entry branch = block.list("", { steps[i] });
        // An if and its else stay in one branch: if, else and sound give two branches, not three.
        // Split up, the else would fail as a step without its if.
        if (i + 1 < steps.size() && steps[i + 1].find("else"))
            branch.children.push_back(steps[++i]);
        // A step that was dropped leaves no body and starts no branch.
        if (const Xml body = stepsOf(branch); !body.empty())
            emit(call("startBranch", { value(addBody(body)), value("true") }));
    }
    emit(call("endBranches") + awaited());
}

// --- To the game ------------------------------------------------------------------------------------------------------

void StepWriter::notify(Words& words, bool waits)
{
    // The instruction's name is put together from what the step has, and the arguments follow in
    // the same order. "ask buy 3 with node list/row" gives
    // notifyDevelopmentWithParamAndSubkivNodeWait with origin, name, value, path and key.
    const Xml name = textOf(words.entry, words.take("a name"));
    // "tell NAME with node NODE" is not bare: it sends an empty value, so a message with a node
    // has the form with a parameter.
    const bool isBare = words.done();
    const Xml parameter = isBare || words.peek() == "with" ? value("") : textOf(words.entry, words.expression("a value"));
    std::optional<Target> node;
    if (words.takeIf("with")) {
        words.takeIf("node");
        node = scene.target(words.entry, words.take("a node"));
        // Without its node the whole message is left out.
        if (!node->node)
            return;
        scene.toldNodes.insert(node->fullPath());
    }

    std::string instruction = isBare ? "notifyDevelopment" : "notifyDevelopmentWithParam";
    std::vector<Xml> arguments { origin, keepText(name) };
    if (!isBare)
        arguments.push_back(keepText(parameter));
    if (node) {
        // An empty path means a node of this scene; otherwise the path leads to the embedded scene
        // that holds it.
        instruction += node->path.empty() ? "AndNode" : "AndSubkivNode";
        if (!node->path.empty())
            arguments.push_back(value(node->path));
        arguments.push_back(value(node->key));
    }
    emit(waits ? call(instruction + "Wait", arguments) + awaited() : call(instruction, arguments));
}

void StepWriter::sound(Words& words)
{
    const std::string event = words.take("a sound");
    // The bank is looked up by the event as written, so the event must be known here and not first
    // at run time.
    const Xml bank = keepText(value(scene.lookup.bank(words.entry, event)));
    emit(call("playWiseSound", { origin, bank, keepText(textOf(words.entry, event)) }));
}

void StepWriter::announce(Words& words)
{
    if (const std::optional<Target> node = embeddedScene(words)) {
        // Without "as" the variables are announced under the node's own key.
        const std::string name = words.takeIf("as") ? words.take("a name") : node->key;
        emit(call("updateSubZappetVariables", { origin, value(node->fullPath()), value(name) }));
    }
}

// --- Other scripts and timelines --------------------------------------------------------------------------------------

std::optional<Scene::Target> StepWriter::embeddedScene(Words& words)
{
    // A dropped node gives nothing, and callers then emit no instruction for it; a node that is
    // there but holds no scene is an error.
    const Target node = scene.target(words.entry, words.take("an embedded scene"));
    if (!node.node) {
        words.skipRest();
        return {};
    }
    if (!node.node->embedded)
        words.entry.fail(node.key + " is no embedded scene");
    return node;
}

// A function gets the parameters of the one that runs it.
void StepWriter::run(Words& words)
{
    const std::string function = words.take("a function");
    std::optional<Target> node;
    if (words.takeIf("in") && !(node = embeddedScene(words)))
        return;
    const Scene& owner = node ? *node->node->embedded : scene;
    // The part from "~" on does not count for this check but stays in the tree's name below.
    if (!owner.hasFunction(function.substr(0, function.find('~'))))
        words.entry.fail("no such function: " + function + (node ? " in " + node->key : ""));
    // Catches a direct call only; two functions that run each other are not noticed here.
    if (!node && function == currentFunction)
        words.entry.fail(function + " runs itself; a loop is written with repeat");

    for (const std::string& parameter : parameters)
        emit(call("addFunLocalStringToMap", { value(parameter), variable(parameter) }));
    // Must equal the key that addTree gives the function in the scene that owns it.
    const Xml tree = value(owner.name + "_" + function);
    emit(node ? call("kivCustomFunc", { origin, value(node->fullPath()), tree }) : call("customFunc", { origin, tree }));
    emit(awaited());
}

void StepWriter::set(Words& words)
{
    const Xml name = value(words.take("a variable")), text = textOf(words.entry, words.expression("a value"));
    if (!words.takeIf("in"))
        emit(call("setCoderDataVar", { origin, name, text }));
    else if (const std::optional<Target> node = embeddedScene(words))
        emit(call("setSubZappetCoderDataVar", { origin, value(node->fullPath()), name, text }));
}

void StepWriter::runTimeline(Words& words, bool waits)
{
    const std::string timeline = words.take("a timeline"), suffix = waits ? "Wait" : "";
    std::optional<Target> node;
    if (words.takeIf("in") && !(node = embeddedScene(words)))
        return;
    // The number comes from the scene that owns the timeline, which is the embedded one after
    // "in".
    const Xml id = value(std::to_string((node ? *node->node->embedded : scene).timelineId(words.entry, timeline)));
    emit(node ? call("playSubkivTimeLine" + suffix, { origin, value(node->fullPath()), id })
              : call("playTimeLine" + suffix, { origin, id }));
    if (waits)
        emit(awaited());
}

void StepWriter::stop(Words& words)
{
    if (!words.takeIf("in"))
        emit(call("stopTimeLine", { origin }));
    else if (const std::optional<Target> node = embeddedScene(words))
        emit(call("stopSubkivTimeLine", { origin, value(node->fullPath()) }));
}

void StepWriter::wait(Words& words)
{
    needsClock = true;
    // Nothing changes on the clock node; the time that passes is the whole effect. Setting
    // needsClock makes writeAll add the node.
    change({ .key = clockNode }, "wait", value("0"), value("0"), { numberOf(words.entry, words.expression("seconds")) });
}

// Without seconds the change happens at once and nothing is awaited. Seconds that are given are
// waited for, even when they come to 0.
void StepWriter::change(const Target& node, const std::string& change, const Xml& x, const Xml& y, const Tween& tween)
{
    const Xml seconds = tween.seconds.empty() ? value("0") : tween.seconds;
    emit(call("changeNode", { origin, value(node.path), value(node.key), value(change), seconds, x, y, value(tween.ease) }));
    if (!tween.seconds.empty())
        emit(awaited());
}

}
