/*
 * Turns the steps of a scene's functions, messages and buttons into trees, each an XML text in
 * files. writeFunction and writeTap lead to addTree, where each step is cut into words, its verb
 * picks a writer, and the writer emits calls that gather in out until writeSteps takes them away.
 * Helpers that return a value may first emit steps of their own that store parts in named locals,
 * so a value has to be made before the call that reads it is emitted. Many calls take the name of
 * such a local instead of the value itself.
 */
#include "content/tool/scenes/steps.h"

#include "src/quendo/loaders/property_type.h"
#include "src/quendo/timeline/eases.h"

#include <algorithm>
#include <cmath>

namespace content {

// --- Words of a step --------------------------------------------------------------------------------------------------

static const std::vector<std::string> keywords { "to", "at", "from", "in", "with", "is", "below", "above" };

// Hands out the words of one step from left to right. The writers take what they need and
// writeStep calls end() last, so a word that nobody took is an error. The code relies on
// entry.fail not returning: take() would otherwise read past the last word.
struct StepWriter::Words {
    const Entry& entry;
    std::vector<std::string> words;
    size_t next = 0;

    Words(const Entry& entry, const std::string& text) : entry(entry)
    {
        // Blanks in quotes, braces and brackets do not part words.
        std::string word;
        int depth = 0;
        bool quoted = false;
        // The added blank closes the last word, as a word is stored only at a blank outside quotes
        // and brackets. The step text title "Level {n}" gives three words, the third with its
        // quotes kept, which textOf needs to tell a text from a sum.
        for (char c : text + " ") {
            quoted ^= c == '"';
            depth += (c == '(' || c == '{') - (c == ')' || c == '}');
            if (c != ' ' || quoted || depth > 0)
                word += c;
            else if (!word.empty())
                words.push_back(std::exchange(word, {}));
        }
        // An open quote or bracket swallows the blank added above, so the last word would be lost
        // without this check.
        if (quoted || depth != 0)
            entry.fail("a quote or bracket is left open: " + text);
    }
    bool done() const { return next == words.size(); }
    std::string take(const std::string& what)
    {
        if (done())
            entry.fail("the step lacks " + what);
        return words[next++];
    }
    // Moves on only when the word matches, so optional parts can be tried one after another
    // without losing a word.
    bool takeIf(const std::string& word)
    {
        if (done() || words[next] != word)
            return false;
        ++next;
        return true;
    }
    // Up to the next keyword.
    std::string expression(const std::string& what)
    {
        std::string text = take(what);
        // A sign must be a word of its own and brings exactly one operand: from {gold} + 5 to 9
        // this takes {gold} + 5 and leaves "to". A sign with nothing behind it fails in take().
        while (!done() && std::ranges::count(keywords, words[next]) == 0 && (words[next] == "+" || words[next] == "-")) {
            text += " " + take(what);
            text += " " + take(what);
        }
        return text;
    }
    void end() const
    {
        if (!done())
            entry.fail("too many words, from \"" + words[next] + "\"");
    }
};

// --- XML --------------------------------------------------------------------------------------------------------------

static std::string escaped(const std::string& text)
{
    // The text lands in attributes between double quotes. XML parsers read a raw line break there
    // as a blank, so it is written as a character reference.
    std::string result;
    for (char c : text) {
        switch (c) {
        case '&': result += "&amp;"; break;
        case '<': result += "&lt;"; break;
        case '"': result += "&quot;"; break;
        case '\n': result += "&#10;"; break;
        default: result += c;
        }
    }
    return result;
}

static std::string value(const std::string& text) { return "<value v=\"" + escaped(text) + "\"/>"; }

// The arguments are finished XML and go in as they are; plain text has to pass through value()
// first, which escapes it.
static std::string method(const std::string& name, const std::vector<std::string>& arguments)
{
    std::string xml = "<method name=\"" + name + "\">";
    for (const std::string& argument : arguments)
        xml += argument;
    return xml + "</method>";
}

static std::string call(const std::string& name, const std::vector<std::string>& arguments)
{
    return "<call>" + method(name, arguments) + "</call>";
}

// An empty list of steps becomes a single true node, so a tree or a branch is not left without a
// child.
static std::string sequence(const std::string& steps) { return steps.empty() ? "<true/>" : "<sequence>" + steps + "</sequence>"; }

// --- Trees ------------------------------------------------------------------------------------------------------------

StepWriter::StepWriter(const SceneStyle& style, SceneFile& scene, const NodeWriter& nodes, std::string sceneName)
    : style(style)
    , scene(scene)
    , nodes(nodes)
    , sceneName(std::move(sceneName))
{
}

// Cuts only at separators outside brackets and braces, and drops the blanks in front of each part:
// "a, f(b, c)" gives "a" and "f(b, c)". There is at least one part, so an empty text gives one
// empty part.
static std::vector<std::string> split(const std::string& text, char separator)
{
    std::vector<std::string> parts(1);
    int depth = 0;
    for (char c : text) {
        depth += (c == '(' || c == '{') - (c == ')' || c == '}');
        if (c == separator && depth == 0)
            parts.emplace_back();
        else if (c != ' ' || !parts.back().empty())
            parts.back() += c;
    }
    return parts;
}

// A key that starts with "on " makes a msg tree with one fixed parameter, other keys make func
// trees, whose parameters are also listed in the scene's message. The parameters are set before
// the tree is written because variable() looks them up, and cleared afterwards so that later trees
// read the same names as scene variables.
void StepWriter::writeFunction(const Entry& function)
{
    std::string name = function.key, type = "func";
    if (name.starts_with("on ")) {
        name = name.substr(3);
        type = "msg";
        parameters = { "消息参数" };
    }
    if (const size_t bracket = name.find('('); bracket != std::string::npos) {
        // The closing bracket has to be the last character of the key. "open(a, b)" has 10
        // characters and its bracket at 4, so 10 - 4 - 2 = 4 characters are taken from 5 on: "a,
        // b".
        parameters = split(name.substr(bracket + 1, name.size() - bracket - 2), ',');
        name.resize(bracket);
    }
    if (type == "func") {
        auto& info = (*scene.message().mutable_zappet()->mutable_funcparamindexs())[name];
        for (const std::string& parameter : parameters)
            info.add_stringkeys(parameter);
    }
    addTree(function, name, type);
    parameters.clear();
}

// A tap is written as a list with a single run or tell step, so it takes the same path as the
// steps of a function.
void StepWriter::writeTap(const std::string& button, const Entry& what, bool isFunction)
{
    Entry steps { .key = "tap", .isList = true, .file = what.file, .line = what.line };
    steps.children.push_back(what);
    steps.children.back().value = (isFunction ? "run " : "tell ") + what.value;
    addTree(steps, button, "btn");
}

// Writes one tree and returns its key, which also names its file. In the scene Shop the function
// open is Shop_open and the message close is Shop_msg_close. runFunction builds the function's
// form by itself, so the two have to change together. The XML in after is set behind the steps.
std::string StepWriter::addTree(const Entry& steps, const std::string& name, const std::string& type, const Xml& after)
{
    const std::string key = sceneName + "_" + (type == "func" ? name : type + "_" + name);
    // A loop's body is written in the middle of another tree, so the steps gathered so far are put
    // aside and put back before the caller goes on.
    const Xml before = std::exchange(out, {});
    const Xml body = writeSteps(steps);
    out = before;
    files["Zappet_BT/" + key + ".xml"] = "<tree>" + sequence(body + after) + "</tree>";
    // A loop's body is reached through the key given to startLoop, so it gets a file but no entry
    // among the scene's trees.
    if (!type.starts_with("body")) {
        auto& tree = (*scene.message().mutable_zappet()->mutable_zappettrees())[key];
        tree.set_treename(name);
        tree.set_treetype(type);
    }
    return key;
}

// Gathers the steps in an empty out and returns them, leaving out as the caller had it. An else is
// skipped, since it belongs to the if before it: writeStep hands that if the next entry, and
// writeIf writes the branch.
StepWriter::Xml StepWriter::writeSteps(const Entry& steps)
{
    const Xml before = std::exchange(out, {});
    if (!steps.value.empty())
        writeStep(steps, nullptr, true); // a single step stands right behind the colon
    for (size_t i = 0; i < steps.children.size(); ++i) {
        const Entry& step = steps.children[i];
        if (!step.find("else"))
            writeStep(step, i + 1 < steps.children.size() ? &steps.children[i + 1] : nullptr, true);
    }
    return std::exchange(out, before);
}

// Here next is the entry behind the step, needed only to find an else. waits says whether a
// lasting step holds up those after it: it is true in plain lists, while writeTogether sets it for
// its last step alone.
void StepWriter::writeStep(const Entry& step, const Entry* next, bool waits)
{
    line = step.line;
    // A step with a block has the header as the key of its first child and the steps below that
    // child; a plain step has its words in its value. So "if {a} is 1" comes from block->key, and
    // "hide box" from step.value.
    const Entry* block = step.children.empty() ? nullptr : &step.children.front(); // "if …:" holds steps
    Words words(step, block ? block->key : step.value);
    const std::string verb = words.take("a verb");

    if (verb == "if" && block)
        writeIf(words, *block, next ? next->find("else") : nullptr);
    else if (verb == "repeat" && block)
        writeRepeat(words, *block);
    else if (verb == "together" && block)
        writeTogether(*block);
    else if (verb == "tell" && block) {
        // Each line below tell is a message of its own, read like a single tell, and none of them
        // waits.
        for (const Entry& name : block->children) {
            Words single(name, name.value);
            tell(single, false);
        }
    } else if (block)
        step.fail(verb + " takes no steps");
    else if (verb == "tell" || verb == "ask")
        tell(words, verb == "ask");
    else if (verb == "show" || verb == "hide")
        showOrHide(words, verb == "show");
    else if (verb == "text")
        changeText(words);
    else if (verb == "picture")
        changePicture(words);
    else if (verb == "look")
        look(words);
    else if (verb == "bar")
        bar(words);
    else if (verb == "count")
        count(words);
    else if (verb == "move")
        move(words, waits);
    else if (verb == "place")
        place(words);
    else if (verb == "turn" || verb == "scale")
        turnOrScale(words, verb == "turn", waits);
    else if (verb == "fade")
        fade(words, waits);
    else if (verb == "play" || verb == "start")
        runTimeline(words, waits && verb == "play");
    else if (verb == "stop")
        emit(call("stopTimeLine", { value(blockId()) }));
    else if (verb == "animate")
        animate(words);
    else if (verb == "sound")
        sound(words);
    else if (verb == "burst") {
        // The node is hidden first, so that one already on show is shown anew.
        const std::string node = words.take("a node");
        onNode("hiddenNode", node, {});
        onNode("showNode", node, {});
    } else if (verb == "run")
        runFunction(words, waits);
    else if (verb == "set")
        setVariable(words);
    else if (verb == "announce") {
        const std::string embedded = words.take("a scene");
        emit(call("updateSubZappetVariables", { value(blockId()), value(embedded), value(embedded) }));
    } else if (verb == "wait") {
        // "wait 2" becomes "wait in 2", so that tweenOf can read the duration as in other steps.
        // The verb has been taken, so next already points at the new word.
        words.words.insert(words.words.begin() + 1, "in");
        waitFor(tweenOf(words));
    } else
        step.fail("no such step: " + verb);
    words.end();
}

// --- Steps that hold others -------------------------------------------------------------------------------------------

void StepWriter::writeIf(Words& words, const Entry& block, const Entry* otherwise)
{
    // Reads a value, a comparison and a value: "{level} above 3" gives gt, and "{state} is not
    // open" takes first "is" and then "not", which gives ne.
    const std::string left = words.expression("a value");
    std::string op = "eq";
    if (words.takeIf("below"))
        op = "lt";
    else if (words.takeIf("above"))
        op = "gt";
    else if (!words.takeIf("is"))
        words.entry.fail("if VALUE is, is not, below or above VALUE");
    else if (words.takeIf("not"))
        op = "ne";
    const std::string right = words.expression("a value");
    // below and above turn both sides into numbers; is and is not leave them as texts.
    const bool numbers = op == "lt" || op == "gt";
    // Both sides are worked out ahead of the if, so the locals they need are stored in the tree
    // around it. The branches follow, each gathered on its own by writeSteps.
    const Xml first = numbers ? numberOf(words, left) : textOf(words, left);
    const Xml second = numbers ? numberOf(words, right) : textOf(words, right);
    const Xml then = writeSteps(block), rest = otherwise ? writeSteps(*otherwise) : "";
    emit("<if><check op=\"" + op + "\">" + first + second + "</check>" + sequence(then) + (rest.empty() ? "" : sequence(rest))
        + "</if>");
}

// The loop's body is a tree of its own, which ends the loop in its last round.
void StepWriter::writeRepeat(Words& words, const Entry& block)
{
    // Without a number the body gets no call to onLoopEnd, so nothing written here ends the loop.
    const std::string times = words.done() ? "" : words.expression("a number");
    Xml end;
    // The check goes behind the body's steps: "repeat 3" runs the steps first and ends the loop
    // once getLoopTimes gives at least 3.
    if (!times.empty())
        end = "<if><check op=\"ge\">" + method("getLoopTimes", {}) + numberOf(words, times) + "</check>" + call("onLoopEnd", {})
            + "</if>";
    // The bodies are numbered, so two loops written here do not share a file.
    const std::string key = addTree(block, std::to_string(++trees), "body", end);
    emit(call("startLoop", { value(key) }) + call("getLoopState", { value("") }));
}

// Only the last step is told to wait, so the group lasts as long as that one. A longer step before
// it may still be running when the step after the group begins.
void StepWriter::writeTogether(const Entry& block)
{
    for (size_t i = 0; i < block.children.size(); ++i)
        writeStep(block.children[i], nullptr, i + 1 == block.children.size());
}

// --- To the game ------------------------------------------------------------------------------------------------------

void StepWriter::tell(Words& words, bool waits)
{
    // The call's name is put together from parts. "tell buy 5 with node shop/item" becomes
    // notifyDevelopmentWithParamAndSubkivNode, with the locals of the name and the value, then
    // shop and item. ask adds Wait at the end.
    std::vector<Xml> arguments { value(blockId()), value(keepText(textOf(words, words.take("a name")))) };
    std::string name = "notifyDevelopment";
    const bool hasNode = std::ranges::count(words.words, "with") > 0;
    const bool hasValue = !words.done() && words.words[words.next] != "with";
    // The forms with a node have a place for a value too, so it is filled even when only a node is
    // given.
    if (hasValue || hasNode) {
        name += "WithParam";
        arguments.push_back(value(keepText(hasValue ? textOf(words, words.expression("a value")) : value(""))));
    }
    if (words.takeIf("with")) {
        words.takeIf("node");
        const std::string node = words.take("a node");
        const size_t slash = node.rfind('/');
        name += slash == std::string::npos ? "AndNode" : "AndSubkivNode";
        if (slash != std::string::npos)
            arguments.push_back(value(node.substr(0, slash)));
        arguments.push_back(value(slash == std::string::npos ? node : node.substr(slash + 1)));
    }
    emit(call(name + (waits ? "Wait" : ""), arguments));
    // A waiting step takes two calls, one that starts it and one that asks for its state. The
    // other lasting steps follow the same pattern.
    if (waits)
        emit(call("getNotifyDevelopmentState", { value("") }));
}

// The bank is looked up while the tree is written, from the event as it stands in the step;
// variables in the event are filled in only when the game runs.
void StepWriter::sound(Words& words)
{
    const std::string event = words.take("a sound");
    const std::string bank = keepText(value(style.bankOf(words.entry, event)));
    emit(call("playWiseSound", { value(blockId()), value(bank), value(keepText(textOf(words, event))) }));
}

void StepWriter::runFunction(Words& words, bool waits)
{
    const std::string function = words.take("a function");
    if (words.takeIf("in")) {
        const std::string embedded = words.take("a scene");
        // Cut at the last slash, so the node may itself be a path: "run open in shop/item/Button"
        // names the node shop/item and the tree Button_open.
        const size_t slash = embedded.rfind('/');
        // The tree of a function is called after its file, so the file is named too: run 进入 in 按钮/Z5P_按钮
        if (slash == std::string::npos)
            words.entry.fail("run FUNCTION in NODE/FILE");
        emit(call("kivCustomFunc",
            { value(blockId()), value(embedded.substr(0, slash)), value(embedded.substr(slash + 1) + "_" + function) }));
    } else {
        emit(call("customFunc", { value(blockId()), value(sceneName + "_" + function) }));
    }
    if (waits)
        emit(call("getSubKivTreeState", { value("") }));
}

void StepWriter::setVariable(Words& words)
{
    const std::string name = words.take("a variable");
    // The value is read before "in" is looked for, as the scene stands last: "set gold {gold} + 5
    // in shop".
    const Xml text = textOf(words, words.expression("a value"));
    if (words.takeIf("in"))
        emit(call("setSubZappetCoderDataVar", { value(blockId()), value(words.take("a scene")), value(name), text }));
    else
        emit(call("setCoderDataVar", { value(blockId()), value(name), text }));
}

// --- Nodes ------------------------------------------------------------------------------------------------------------

void StepWriter::onNode(const std::string& name, const std::string& node, const std::vector<Xml>& arguments)
{
    // The names of the calls for a node in an embedded scene. Every call given to onNode needs a
    // row here, its Wait form included: at() throws for a missing name as soon as the node has a
    // slash.
    static const std::map<std::string, std::string> forEmbedded {
        { "showNode", "showKivNode" },
        { "hiddenNode", "hiddenKivNode" },
        { "setLabelTitle", "setSceneLabelTitle" },
        { "kivProgressBar", "sceneProgressBar" },
        { "progressBarUpdate", "sceneProgressBarUpdate" },
        { "labelNumberIncrease", "sceneLabelNumberIncrease" },
        { "setSpritePlist", "setSubkivSpritePlist" },
        { "setSpriteImage", "setSubkivSpriteImage" },
        { "setButtonEnable", "setSubkivButtonEnable" },
        { "setNodeRotation", "setSubkivNodeRotation" },
        { "setNodeScale", "setSubkivNodeScale" },
        { "nodeSetPos", "sceneNodeSetPos" },
        { "setSpine4SkelFrame", "setSubKivSpine4SkelFrame" },
        { "playRotationAnim", "playSubkivRotationAnim" },
        { "playRotationAnimWait", "playSubkivRotationAnimWait" },
        { "playScaleAnim", "playSubkivScaleAnim" },
        { "playScaleAnimWait", "playSubkivScaleAnimWait" },
    };
    // The node a/b/c is passed as two arguments, the embedded scene a/b and the node c; one
    // without a slash is a single argument. The caller's arguments follow, so writers need not
    // care which form is used.
    std::vector<Xml> all { value(blockId()) };
    const size_t slash = node.rfind('/');
    if (slash != std::string::npos)
        all.push_back(value(node.substr(0, slash)));
    all.push_back(value(slash == std::string::npos ? node : node.substr(slash + 1)));
    all.insert(all.end(), arguments.begin(), arguments.end());
    emit(call(slash == std::string::npos ? name : forEmbedded.at(name), all));
}

// show makes the node visible and then fades it in without waiting. hide has to wait for its fade,
// as hiddenNode would otherwise cut it off at once. Without "in" no fade is written.
void StepWriter::showOrHide(Words& words, bool show)
{
    const std::string node = words.take("a node");
    const Tween tween = tweenOf(words);
    if (show)
        onNode("showNode", node, {});
    if (tween.given)
        runAnimation(node, animationFile("opacity", show ? 0 : 1, show ? 1 : 0, tween), {}, !show);
    if (!show)
        onNode("hiddenNode", node, {});
}

void StepWriter::changeText(Words& words)
{
    const std::string node = words.take("a node");
    // setLabelTitle gets the text itself, not the name of a local.
    onNode("setLabelTitle", node, { textOf(words, words.expression("a text")) });
}

void StepWriter::changePicture(Words& words)
{
    const std::string node = words.take("a node"), picture = words.take("a picture");
    if (words.takeIf("from")) { // the game names both
        const std::string sheet = keepText(textOf(words, words.take("a sheet")));
        onNode("setSpritePlist", node, { value(sheet), value(keepText(textOf(words, picture))) });
        return;
    }
    if (picture.starts_with('{')) { // a picture by itself, whose name the game gives
        onNode("setSpriteImage", node, { value(keepText(textOf(words, picture))) });
        return;
    }
    // A picture named outright is looked up in the style while the tree is written: with a sheet
    // it is taken from there, without one it is a file by itself. Only here is .png added, after
    // the lookup by the bare name.
    const std::string sheet = style.sheetOf(words.entry, picture), file = keepText(textOf(words, picture + ".png"));
    if (sheet.empty())
        onNode("setSpriteImage", node, { value(file) });
    else
        onNode("setSpritePlist", node, { value(keepText(value(sheet))), value(file) });
}

// The disabled look is a second node, named like the button with disabledLook behind it. It is
// switched opposite to the button: disabled shows it, enabled hides it.
void StepWriter::look(Words& words)
{
    const std::string node = words.take("a node"), state = words.take("enabled or disabled");
    if (state != "enabled" && state != "disabled")
        words.entry.fail("a button looks enabled or disabled");
    const bool enabled = state == "enabled";
    onNode("setButtonEnable", node, { value(enabled ? "true" : "false") });
    onNode(enabled ? "hiddenNode" : "showNode", node + NodeWriter::disabledLook, {});
}

// "bar NODE SHARE" sets the bar outright and passes the number itself. With "to" the bar runs
// between two shares, and progressBarUpdate takes names of locals, so they are kept only once "to"
// has been found.
void StepWriter::bar(Words& words)
{
    const std::string node = words.take("a node");
    words.takeIf("from");
    const Xml first = numberOf(words, words.expression("a share"));
    if (!words.takeIf("to")) {
        onNode("kivProgressBar", node, { first });
        return;
    }
    const std::string from = keepNumber(first), to = keepNumber(numberOf(words, words.expression("a share")));
    const Tween tween = tweenOf(words);
    onNode("progressBarUpdate", node, { value(tween.duration), value(from), value(to), value(tween.ease) });
}

// Start, end and duration are kept in the order they are read, so all three locals are stored
// before labelNumberIncrease names them.
void StepWriter::count(Words& words)
{
    const std::string node = words.take("a node");
    if (!words.takeIf("from"))
        words.entry.fail("count NODE from VALUE to VALUE in SECONDS");
    const std::string from = keepNumber(numberOf(words, words.expression("a number")));
    if (!words.takeIf("to"))
        words.entry.fail("count NODE from VALUE to VALUE in SECONDS");
    const std::string to = keepNumber(numberOf(words, words.expression("a number")));
    const Tween tween = tweenOf(words);
    onNode("labelNumberIncrease", node, { value(tween.duration), value(from), value(to), value(tween.ease) });
}

void StepWriter::animate(Words& words)
{
    const std::string node = words.take("a node"), animation = words.take("an animation");
    onNode("setSpine4SkelFrame", node, { textOf(words, animation), value(words.takeIf("loop") ? "true" : "false") });
}

// --- Motion -----------------------------------------------------------------------------------------------------------

void StepWriter::move(Words& words, bool waits)
{
    // points ends with four names in the order from X, from Y, to X, to Y, as runAnimation passes
    // them on. Without "from" the node's own place is read when the step runs, so the move starts
    // where the node then is.
    const std::string node = words.take("a node");
    std::vector<std::string> points; // names of local numbers: from, to
    auto addPlaceOf = [&](const std::string& other) {
        for (const char* axis : { "X", "Y" })
            points.push_back(keepNumber(method(std::string("nodeGetGlobalPos") + axis, { value(other) })));
    };
    auto takePoint = [&] {
        if (words.takeIf("node"))
            return addPlaceOf(words.take("a node"));
        // Two numbers can stand side by side because an expression goes on only at a sign: "100
        // {y} + 20" gives 100 and then {y} + 20.
        for (int i = 0; i < 2; ++i)
            points.push_back(keepNumber(numberOf(words, words.expression("a place"))));
    };
    if (words.takeIf("from"))
        takePoint();
    else
        addPlaceOf(node);
    if (!words.takeIf("to"))
        words.entry.fail("move NODE to X Y");
    takePoint();
    const Tween tween = tweenOf(words);
    if (!tween.given)
        words.entry.fail("move ... in SECONDS; at once: place NODE at X Y");
    // The file holds only the run from 0 to 100, not the places, so moves with the same duration
    // and ease share it.
    runAnimation(node, animationFile("position", 0, 100, tween), points, waits);
}

void StepWriter::place(Words& words)
{
    const std::string node = words.take("a node");
    if (!words.takeIf("at"))
        words.entry.fail("place NODE at X Y");
    const std::string x = keepNumber(numberOf(words, words.expression("a place")));
    // y is kept while the arguments are built, before onNode emits the call, so both locals are
    // stored by the time nodeSetPos reads them.
    onNode("nodeSetPos", node, { value(x), value(keepNumber(numberOf(words, words.expression("a place")))) });
}

void StepWriter::turnOrScale(Words& words, bool turn, bool waits)
{
    const std::string node = words.take("a node");
    if (!words.takeIf("to"))
        words.entry.fail("turn or scale NODE to VALUE");
    const Xml target = numberOf(words, words.expression("a value"));
    const Tween tween = tweenOf(words);
    if (!tween.given) {
        // setNodeRotation takes the number itself, whereas setNodeScale takes names of locals,
        // here the same one twice. A local kept for a turn would go unused.
        const std::string factor = turn ? "" : keepNumber(target);
        onNode(turn ? "setNodeRotation" : "setNodeScale", node,
            turn ? std::vector { target } : std::vector { value(factor), value(factor) });
        return;
    }
    const std::string name = turn ? "playRotationAnim" : "playScaleAnim";
    onNode(name + (waits ? "Wait" : ""), node, { value(tween.duration), value(keepNumber(target)), value(tween.ease) });
    if (waits)
        emit(call(turn ? "getRotationAnimState" : "getScaleAnimState", { value("") }));
}

// The shares are written into the animation's file, so they have to be plain numbers and not
// variables of the game.
void StepWriter::fade(Words& words, bool waits)
{
    const std::string node = words.take("a node");
    const bool hasFrom = words.takeIf("from");
    float from = hasFrom ? plainNumber(words.entry, words.take("a share")) : 0;
    if (!words.takeIf("to"))
        words.entry.fail("fade NODE to SHARE in SECONDS");
    const float to = plainNumber(words.entry, words.take("a share"));
    // Without "from" the fade starts at the far end: to 0.8 it starts at 0, to 0.5 or 0.3 it
    // starts at 1.
    if (!hasFrom)
        from = to > 0.5f ? 0 : 1;
    runAnimation(node, animationFile("opacity", from, to, tweenOf(words)), {}, waits);
}

// The timeline's name is turned into its id while the tree is written; the tree holds only the id.
void StepWriter::runTimeline(Words& words, bool waits)
{
    const std::string id = std::to_string(nodes.timelineId(words.entry, words.take("a timeline")));
    emit(call(waits ? "playTimeLineWait" : "playTimeLine", { value(blockId()), value(id) }));
    if (waits)
        emit(call("getTimeLineState", { value("") }));
}

// points holds four names or none. A fade has no places, so one local with 0 is kept and named
// four times, which gives the call the same number of arguments either way.
void StepWriter::runAnimation(
    const std::string& node, const std::string& file, const std::vector<std::string>& points, bool waits)
{
    std::vector<Xml> arguments { value(file) };
    const std::string nowhere = points.empty() ? keepNumber(value("0")) : "";
    for (size_t i = 0; i < 4; ++i)
        arguments.push_back(value(points.empty() ? nowhere : points[i]));
    std::vector<Xml> all { value(blockId()), value(node) };
    all.insert(all.end(), arguments.begin(), arguments.end());
    emit(call(waits ? "nodeSetAnimWaitAction" : "nodeSetAnimAction", all));
    if (waits)
        emit(call("getNodeAnimState", { value(""), value("") }));
}

// An animation of its own for the property, shared by all steps that want the same.
std::string StepWriter::animationFile(const std::string& property, float from, float to, const Tween& tween)
{
    const auto milliseconds = static_cast<int>(std::lround(tween.seconds * 1000));
    // The name holds what shapes the file, so that steps can share one: opacity from 0 to 1 in 0.5
    // seconds is opacity_0_100_500_EaseSineInOut. A new input that changes the file has to go into
    // the name too, or one step would overwrite the file of another.
    const std::string name = property + "_" + std::to_string(std::lround(from * 100)) + "_"
        + std::to_string(std::lround(to * 100)) + "_" + std::to_string(milliseconds) + "_" + tween.ease;

    SceneFile animation;
    QuendoInfo::Node* node = animation.message().mutable_root();
    node->set_classname(animation.cached("QSNode"));
    QuendoInfo::Sequences* timeline = animation.message().add_sequences();
    timeline->set_name(animation.cached(property));
    timeline->set_duration(tween.seconds);
    timeline->set_chainedsequenceid(-1);
    QuendoInfo::SequenceProperty* track = node->add_animatedproperties()->add_properties();
    track->set_name(animation.cached(property));
    const bool isPosition = property == "position";
    track->set_type(isPosition ? quendo::PropertyType::Position : quendo::PropertyType::Byte);
    // The node holds the property beside the track; an opacity starts with the value of the first
    // keyframe.
    if (isPosition)
        animation.property(*node, track->type(), property).mutable_position();
    else
        animation.setOpacity(*node, property, from);
    // One keyframe at the start and one at the end. A move stores its run in x alone. A share is
    // stored as a byte: 0.5 becomes 127.5 and is rounded to 128.
    for (const auto& [time, target] : { std::pair(0.f, from), std::pair(tween.seconds, to) }) {
        QuendoInfo::Keyframe* keyframe = track->add_keyframes();
        keyframe->set_time(time);
        keyframe->mutable_easing()->set_type(quendo::easingCode(tween.ease));
        if (isPosition)
            keyframe->mutable_value()->mutable_vec2()->set_x(target);
        else
            keyframe->mutable_value()->set_intvalue(static_cast<int>(std::lround(target * 255)));
    }
    files[name + ".kivanim"] = animation.bytes();
    return name;
}

// A hidden node turns for so long.
void StepWriter::waitFor(const Tween& tween)
{
    // The turn goes to 0 and serves only its duration. clockUsed notes that a tree names
    // clockNode, which the scene then has to hold.
    clockUsed = true;
    emit(call("playRotationAnimWait",
        { value(blockId()), value(clockNode), value(tween.duration), value(keepNumber(value("0"))), value("EasingLinear") }));
    emit(call("getRotationAnimState", { value("") }));
}

// "in SECONDS [EASE]"; without it the step happens at once.
StepWriter::Tween StepWriter::tweenOf(Words& words)
{
    Tween tween { .ease = "EaseSineInOut" };
    if (!words.takeIf("in"))
        return tween;
    // Kept apart from the seconds, so that "in 0" still counts as a tween.
    tween.given = true;
    const std::string duration = words.expression("seconds");
    // A plain duration is known now and fills seconds, from which animationFile builds its
    // keyframes. One with a variable or a table is worked out only when the game runs, so just the
    // local in duration is set.
    if (duration.find_first_of("{(") == std::string::npos) {
        tween.seconds = style.number(words.entry, duration);
        tween.duration = keepNumber(value(std::to_string(tween.seconds)));
    } else {
        tween.duration = keepNumber(numberOf(words, duration));
    }
    // A word that is no ease is left where it is, for end() to reject if nothing else takes it.
    if (!words.done() && style.isEase(words.words[words.next]))
        tween.ease = style.ease(words.entry, words.take("an ease"));
    return tween;
}

// --- Values -----------------------------------------------------------------------------------------------------------

std::string StepWriter::keepText(const Xml& source)
{
    // The names with t, n and sum share one counter, so none is given out twice, not even in
    // different trees. The storing step is emitted at once, and the step that reads the name has
    // to come after it.
    const std::string name = "t" + std::to_string(++locals);
    emit(call("storageTemporaryVariablesString", { value(name), source }));
    return name;
}

// Numbers are stored by another call than texts and read back with getLocalTreeFloat instead of
// getLocalTreeString, so a name has to be read as the kind it was kept as.
std::string StepWriter::keepNumber(const Xml& source)
{
    const std::string name = "n" + std::to_string(++locals);
    emit(call("storageTemporaryVariables", { value(name), source }));
    return name;
}

// A parameter of the function being written hides a scene variable of the same name.
StepWriter::Xml StepWriter::variable(const std::string& name) const
{
    const bool isParameter = std::ranges::count(parameters, name) > 0;
    return method(isParameter ? "getFunStringVar" : "getCoderString", { value(name) });
}

static std::string unquoted(const std::string& text)
{
    return text.size() >= 2 && text.front() == '"' && text.back() == '"' ? text.substr(1, text.size() - 2) : text;
}

// The sign between two operands, outside brackets and quotes; npos when there is none.
static size_t findSign(const std::string& text)
{
    int depth = 0;
    bool quoted = false;
    // The sign has to stand between blanks, so -3 and a-b are no sums. In "{level} + 1" it is
    // found at 8; the callers cut off the left side at 7 and start the right one at 10, which
    // leaves "{level}" and "1".
    for (size_t i = 1; i + 1 < text.size(); ++i) {
        quoted ^= text[i] == '"';
        // The opening bracket is read one place back because the loop starts at 1; one at the very
        // start would otherwise not count.
        depth += (text[i - 1] == '(' || text[i - 1] == '{') - (text[i] == ')' || text[i] == '}');
        if (!quoted && depth == 0 && (text[i] == '+' || text[i] == '-') && text[i - 1] == ' ' && text[i + 1] == ' ')
            return i;
    }
    return std::string::npos;
}

StepWriter::Xml StepWriter::textOf(Words& words, const std::string& expression)
{
    const std::string text = unquoted(expression);
    // If quotes were taken off, this is a text and a sign in it is only a character: a + b is a
    // sum, "a + b" is not.
    if (text == expression) {
        if (const size_t sign = findSign(text); sign != std::string::npos)
            return sumOf(words, text.substr(0, sign - 1), text[sign] == '-', text.substr(sign + 2), false);
    }
    // Pieces of text and variables in turn.
    std::vector<Xml> pieces;
    // "Lv {n}!" gives three pieces: the text up to the brace, the variable n and the exclamation
    // mark.
    for (size_t at = 0; at < text.size();) {
        const size_t open = text.find('{', at);
        if (open != at)
            pieces.push_back(value(text.substr(at, open - at)));
        if (open == std::string::npos)
            break;
        const size_t close = text.find('}', open);
        if (close == std::string::npos)
            words.entry.fail("a brace is left open: " + text);
        pieces.push_back(variable(text.substr(open + 1, close - open - 1)));
        at = close + 1;
    }
    if (pieces.empty())
        return value("");
    Xml joined = pieces.front();
    // stringLink joins two locals by name, so a text grows from the left. With a fresh counter,
    // the three pieces above take t1 and t2 for the first join, then t3 for its result and t4 for
    // the last piece. A single piece needs no locals.
    for (size_t i = 1; i < pieces.size(); ++i) {
        const std::string left = keepText(joined), right = keepText(pieces[i]);
        joined = method("stringLink", { value(left), value(right) });
    }
    return joined;
}

// Tries a sum, a table, a plain number and a variable, in this order. Only signs outside brackets
// make a sum, so price({level} + 1) is a table with one argument. A plain number is worked out by
// the style now, while a text with a variable is turned into a number when the game runs.
StepWriter::Xml StepWriter::numberOf(Words& words, const std::string& expression)
{
    if (const size_t sign = findSign(expression); sign != std::string::npos)
        return sumOf(words, expression.substr(0, sign - 1), expression[sign] == '-', expression.substr(sign + 2), true);
    if (const size_t bracket = expression.find('('); bracket != std::string::npos) {
        const std::string result
            = lookUp(words, expression.substr(0, bracket), expression.substr(bracket + 1, expression.size() - bracket - 2));
        return method("getLocalTreeFloat", { value(result) });
    }
    if (expression.find('{') == std::string::npos)
        return value(std::to_string(style.number(words.entry, unquoted(expression))));
    return method("stringToFloat", { textOf(words, expression) });
}

// Scripts add up in a variable of the scene. What is taken away must not be negative itself.
StepWriter::Xml StepWriter::sumOf(Words& words, const std::string& left, bool minus, const std::string& right, bool asNumber)
{
    // For {gold} - 5 the sum starts with gold, then "-" and "5" are joined to "-5" and added. An
    // amount of -5 would be joined to "--5", which is no number.
    const std::string sum = "sum" + std::to_string(++locals);
    emit(call("setCustomDataVar", { value(blockId()), value(sum), textOf(words, left) }));
    Xml amount = textOf(words, right);
    if (minus) {
        const std::string sign = keepText(value("-")), positive = keepText(amount);
        amount = method("stringLink", { value(sign), value(positive) });
    }
    emit(call("addCustomDataVar", { value(blockId()), value(sum), method("stringToFloat", { amount }) }));
    const Xml number = method("getCustomFloat", { value(sum) });
    return asNumber ? number : method("floatFormat", { number, value("0") }); // as a text, a whole number
}

// Returns the name of the local that will hold the number, not the number itself.
std::string StepWriter::lookUp(Words& words, const std::string& function, const std::string& arguments)
{
    const Entry* table = style.function(function);
    if (!table)
        words.entry.fail("the style has no table " + function);
    // The keys are kept before the checks are written: keepText emits straight into the tree,
    // while the checks gather in xml and are emitted as a whole.
    std::vector<std::string> keys;
    for (const std::string& argument : split(arguments, ','))
        keys.push_back(keepText(textOf(words, argument)));
    // Starts at 0, which stays the result when no row fits.
    const std::string result = keepNumber(value("0"));
    Xml xml;
    lookUpIn(*table, keys, 0, result, xml);
    emit(xml);
    return result;
}

// Numbers are compared as numbers: a level may come as "2" or "2.000000".
void StepWriter::lookUpIn(
    const Entry& table, const std::vector<std::string>& keys, size_t depth, const std::string& result, Xml& xml)
{
    // Each key goes one level down the table, and behind the last key stands the number. Two keys
    // in a table of 3 rows with 4 rows each become 3 checks that hold 4 checks each.
    if (depth == keys.size()) {
        xml += call("storageTemporaryVariables", { value(result), value(std::to_string(plainNumber(table, table.value))) });
        return;
    }
    if (table.children.empty())
        table.fail(table.key + " takes fewer values");
    const Xml key = method("getLocalTreeString", { value(keys[depth]) });
    // The checks stand side by side without an else, so the later ones run even after a match; if
    // two rows fit, the last one sets the result.
    for (const Entry& row : table.children) {
        // The row's key decides how it is compared, so one table may mix numbers and words.
        const bool isNumber = row.key.find_first_not_of("-.0123456789") == std::string::npos;
        const Xml left = isNumber ? method("stringToFloat", { key }) : key;
        Xml then;
        lookUpIn(row, keys, depth + 1, result, then);
        xml += "<if><check op=\"eq\">" + left + value(row.key) + "</check>" + sequence(then) + "</if>";
    }
}

}
