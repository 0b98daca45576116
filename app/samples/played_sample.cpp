/*
 * Plays one sample on a stage and records what the scene asks of the game. The constructor loads
 * the scene, sets its variables and texts, queues functions, timelines and taps as actions and
 * begins the first. From then on update has to follow each frame: it begins the next action when
 * the last has come to rest, calls onLook once and at the end compares what was told with what the
 * sample wants. Faults from the scene reader and from the checks come together in one set.
 */
#include "app/samples/played_sample.h"

#include "platform/base/device.h"
#include "platform/engine/draw/progress_timer.h"
#include "platform/engine/file/file_utils.h"
#include "platform/engine/widget/control_button.h"
#include "platform/engine/widget/edit_box.h"
#include "src/engine_ext/safe_area_layer.h"
#include "src/engine_ext/text/any_label.h"
#include "src/quendo/loaders/node_loader_library.h"
#include "src/quendo/script/kiv_tressil_tree.h"
#include "src/quendo/script/scene_notes.h"

#include <algorithm>

using json11::Json;
using namespace vestra;

namespace samples {

// --- Notes ------------------------------------------------------------------------------------------------------------

const Json& notesOf(const std::string& scene)
{
    // A std::map keeps its entries in place, so the returned reference stays good while others are
    // added. An unknown scene gets a null entry, and its files are looked for again at the next
    // call.
    static std::map<std::string, Json> known;
    Json& notes = known[scene];
    for (const std::string folder : { "Samples/", "Samples/parts/" }) {
        FileUtils* files = FileUtils::getInstance();
        if (std::string error, file = folder + scene + ".json"; notes.is_null() && files->isFileExist(file))
            notes = Json::parse(files->getStringFromFile(file), error);
    }
    return notes;
}

// Searches the files as plain text: parsing them all would be slow, and only a few lie in the folder.
std::vector<std::string> scenesIn(const std::string& folder)
{
    // Matches the exact spacing of the files. It is the beginning of a path: "shop" would also
    // find scenes below "shopping/", and "shop/" would not.
    const std::string source = "\"source\": \"content/scenes/" + folder;
    std::vector<std::string> scenes;
    for (const std::string& name : os::assetNames("Samples")) {
        if (name.ends_with(".json")
            && FileUtils::getInstance()->getStringFromFile("Samples/" + name).find(source) != std::string::npos)
            scenes.push_back(name.substr(0, name.rfind('.')));
    }
    // Only now are the found scenes parsed, and notesOf keeps them, so the many comparisons don't
    // read the files again. The name behind the source orders scenes with the same source.
    std::ranges::sort(scenes, {}, [](const std::string& scene) { return notesOf(scene)["source"].string_value() + scene; });
    return scenes;
}

// Plain nodes stand in for the game's own classes.
static void registerClasses(const Json& notes, quendo::NodeLoaderLibrary& library)
{
    auto add = [&](const std::string& name) {
        if (!name.empty() && !library.getNodeLoader(name))
            library.registerNodeLoader(name, makeRef<quendo::NodeLoader>());
    };
    add(notes["class"].string_value());
    for (const auto& [name, node] : notes["nodes"].object_items()) {
        add(node["class"].string_value());
        if (const std::string& embedded = node["scene"].string_value(); !embedded.empty())
            registerClasses(notesOf(embedded), library);
    }
}

// --- Playing ----------------------------------------------------------------------------------------------------------

struct PlayedSample::RunCounter : kiv::KivTressilTreeObserver {
    void onTreeStart(const std::string&) override { ++running; }
    void onTreeEnd(const std::string&, int, const quendo::Texts&) override { --running; }
    void onTreeStepStart(const std::string&, const std::string&) override { }
    void onTreeError(const std::string&) override { }

    int running = 0;
};

PlayedSample::PlayedSample(const std::string& scene, Json played, Node& stage, const Rect& safeArea)
    : notes(notesOf(scene))
    , sample(std::move(played))
    , stage(stage)
    , safeArea(safeArea)
    , runs(std::make_unique<RunCounter>())
    , faultListener(quendo::sceneFaults().connect([this](const std::string& fault) {
        faults.insert(fault.starts_with("content/") ? fault : sample["where"].string_value() + ": " + fault);
    }))
{
    load(scene);
    // A scene that failed to load counts as played: update does nothing and onLook never comes.
    ended = !loaded.scripts;
    if (ended)
        return;
    setUp();
    checkOutlets();
    // onTold can't be set yet, so what the first action tells at once is found only in told.
    beginNextAction();
}

PlayedSample::~PlayedSample()
{
    // The observer is owned by this object, so the scripts must let go of it before it is
    // destroyed, in case they live longer.
    if (loaded.scripts)
        loaded.scripts->setTreeObserver(nullptr);
    if (loaded.root)
        loaded.root->removeFromParent();
}

void PlayedSample::load(const std::string& scene)
{
    quendo::NodeLoaderLibrary* library = quendo::NodeLoaderLibrary::newDefaultNodeLoaderLibrary();
    library->unregisterNodeLoader("KivSafeAreaLayer");
    library->registerNodeLoader("KivSafeAreaLayer", makeRef<quendo::LoaderOf<EditorKivSafeAreaLayer>>());
    EditorKivSafeAreaManager::getInstance()->updateSafeAreaRect(safeArea);
    registerClasses(notes, *library);

    // Both bases are private, so the conversion has to happen here; makeRef couldn't do it from
    // outside the class.
    KIVMemberVariableAssigner* assigner = this;
    KIVSelectorResolver* resolver = this;
    const auto reader = makeRef<quendo::KIVReader>(library, assigner, resolver);
    Node* root = reader->readNodeGraphFromFile(scene + ".quendo", &stage, stage.getContentSize());
    if (!root)
        return addFault(sample, "the scene can't be loaded");
    loaded = { root, reader->getZappetKivManager(), reader->getZappetKivManagers() };
    const Size screen = stage.getContentSize(), own = root->getContentSize();
    // On a screen 1000 wide a scene of 600 gets x = 200; a scene as large as the screen gets 0.
    root->setPosition((screen.width - own.width) / 2, (screen.height - own.height) / 2);
    stage.addChild(root);
    loaded.scripts->setNotifyDevelopmentDelegate4AllChildren(this);
    loaded.scripts->setTreeObserver(runs.get());
}

void PlayedSample::setUp()
{
    for (const Json& variable : sample["set"].array_items()) {
        if (quendo::ZappetKivManager* scripts = scriptsAt(variable))
            scripts->setCoderDataVar(variable["name"].string_value(), variable["value"].string_value());
    }
    for (const Json& text : sample["write"].array_items()) {
        if (!changeAnyLabel(nodeAt(text), [&](auto& label) { label.setLocalizationString(text["value"].string_value()); }))
            addFault(text, text["name"].string_value() + " is no text");
    }
    // Actions come in this order whatever the order in the file: functions, timelines, taps. They
    // run later, so the lambdas hold copies; a reference to the loop variable would dangle.
    for (const Json& function : sample["run"].array_items()) {
        quendo::Texts parameters;
        for (const auto& [name, value] : function["parameters"].object_items())
            parameters[name] = value.string_value();
        actions.push_back([=, this] { loaded.scripts->runTressilWhitFunName(function["name"].string_value(), {}, parameters); });
    }
    for (const Json& timeline : sample["play"].array_items())
        actions.push_back(
            [=, this] { loaded.scripts->getKIVAnimationManager()->runAnimations(timeline["name"].string_value(), 0); });
    for (const Json& button : sample["press"].array_items())
        actions.push_back([=, this] { press(button); });
}

// Each action begins when the one before it has come to rest.
void PlayedSample::update(float dt)
{
    if (ended)
        return;
    sinceAction += dt;
    // An action that never comes to rest holds up the next one for three seconds at most.
    const bool isOver = isAtRest() || sinceAction >= patience;
    if (nextAction < actions.size()) {
        if (isOver)
            beginNextAction();
        return;
    }
    // The look waits until the last action has begun. Without "after" it comes at rest, and the
    // sample ends in the same call. With "after" at 0.5 it comes half a second after the last
    // action began, even in mid-motion, and the end still waits for rest.
    if (!looked && (sample["after"].is_null() ? isOver : sinceAction >= sample["after"].number_value())) {
        looked = true;
        if (onLook)
            onLook();
    }
    ended = looked && isOver;
    if (ended)
        checkTells();
}

void PlayedSample::beginNextAction()
{
    if (nextAction == actions.size())
        return;
    sinceAction = 0;
    // Marks what is told during the call itself; a tell that comes after a wait in the script
    // finds it false again.
    acting = true;
    actions[nextAction++]();
    acting = false;
}

void PlayedSample::press(const Json& button)
{
    // Looked up only now, since an action before may have shown or enabled the button. A missing
    // node gives a null control and the same fault.
    auto* control = dynamic_cast<Control*>(nodeAt(button));
    if (!control || !control->isEnabled() || !control->isVisible() || !control->hasVisibleParents())
        return addFault(button, button["name"].string_value() + " is no button that can be pressed now");
    control->sendActionsForControlEvents(Control::TouchDown | Control::TouchUpInside);
}

// Timelines that loop never end, so they don't count.
bool PlayedSample::isAtRest() const
{
    return runs->running <= 0 && std::ranges::none_of(loaded.allScripts, [](const auto& file) {
        const quendo::KIVAnimationManager* timelines = file.second->getKIVAnimationManager();
        const char* running = timelines->getRunningSequenceName();
        const int id = running ? timelines->getSequenceId(running) : quendo::KIVSequence::none;
        // A timeline that chains to itself loops. One that chains to another still counts as
        // running, since its successor follows.
        return running && timelines->getSequence(id)->getChainedSequenceId() != id;
    });
}

// --- In the game's place ----------------------------------------------------------------------------------------------

void PlayedSample::onNotifyDevelopment(quendo::ZappetKivManager*, quendo::NotifyDevelopmentWaiter* waiter, std::string name,
    std::string value, bool wait, Node* node)
{
    // Recorded before the waiter is released, because the script may then go on and tell the next
    // thing, which must come later in told.
    told.push_back({ std::move(name), std::move(value), node, acting });
    if (onTold)
        onTold(told.back());
    if (wait)
        waiter->notifyDevelopmentEnd();
}

quendo::ControlHandler PlayedSample::onResolveKIVQSControlSelector(Ref*, const char*)
{
    return lifetime.guard([this](Ref*, int) { ++callbacks; });
}

bool PlayedSample::onAssignKIVMemberVariable(Ref* owner, const char* name, Node* node)
{
    outlets.push_back({ owner, name, node });
    return true;
}

// --- The contract -----------------------------------------------------------------------------------------------------

void PlayedSample::addFault(const Json& written, const std::string& message)
{
    faults.insert(written["where"].string_value() + ": " + message);
}

void PlayedSample::checkTells()
{
    // Wanted tells are matched in order, and others may lie between. With A, B, C told, A then C
    // passes, but C then A gives a fault for A, as the search goes on behind C. A tell that isn't
    // found leaves the position alone, so the following ones are still searched from there.
    auto next = told.begin();
    for (const Json& wanted : sample["tells"].array_items()) {
        const std::string &name = wanted["name"].string_value(), &value = wanted["value"].string_value();
        const auto found = std::find_if(
            next, told.end(), [&](const Told& one) { return one.name == name && (value.empty() || one.value == value); });
        const std::string what = name + (value.empty() ? "" : " " + value), &nodeClass = wanted["class"].string_value();
        if (found == told.end()) {
            addFault(wanted, what + " is not told in its turn within three seconds");
            continue;
        }
        next = found + 1;
        if (!nodeClass.empty() && !isOfClass(found->node.get(), nodeClass))
            addFault(wanted, what + " comes without a " + nodeClass);
        else if (!nodeClass.empty() && !found->atOnce)
            addFault(wanted, "the node of " + what + " comes late");
    }
}

void PlayedSample::checkOutlets()
{
    for (const Json& wanted : sample["outlets"].array_items()) {
        const std::string &name = wanted["name"].string_value(), &nodeClass = wanted["value"].string_value();
        const auto found = std::ranges::find_if(outlets,
            [&](const Outlet& outlet) { return outlet.name == name && (outlet.owner == root() || outlet.owner == &stage); });
        if (found == outlets.end())
            addFault(wanted, "no such outlet: " + name);
        else if (!isOfClass(found->node.get(), nodeClass))
            addFault(wanted, "the outlet " + name + " is no " + nodeClass);
    }
}

// True for subclasses too, and false for null.
template <typename Class> static bool isInstance(Node* node) { return dynamic_cast<Class*>(node); }

bool PlayedSample::isOfClass(Node* node, const std::string& name) const
{
    static const std::map<std::string, bool (*)(Node*)> engineClasses { { "Node", isInstance<Node> },
        { "Sprite", isInstance<Sprite> }, { "Scale9Sprite", isInstance<Scale9Sprite> }, { "Label", isInstance<Label> },
        { "KivLabel", isInstance<KivLabel> }, { "ProgressTimer", isInstance<ProgressTimer> }, { "Control", isInstance<Control> },
        { "ControlButton", isInstance<ControlButton> }, { "EditBox", isInstance<EditBox> } };
    // Game classes were loaded as plain nodes, so their type says nothing and the notes have to.
    if (engineClasses.contains(name))
        return engineClasses.at(name)(node);
    return std::ranges::any_of(
        nodes(), [&](const WrittenNode& written) { return written.node == node && written.notes["class"] == name; });
}

// --- Nodes ------------------------------------------------------------------------------------------------------------

quendo::ZappetKivManager* PlayedSample::scriptsAt(const Json& line) const
{
    ZappetErrorInfo ignored;
    const std::string& path = line["path"].string_value();
    return path.empty() ? loaded.scripts.get() : loaded.scripts->getZappetKivManagerByPath(path, ignored);
}

Node* PlayedSample::nodeAt(const Json& line) const
{
    ZappetErrorInfo ignored;
    const quendo::ZappetKivManager* scripts = scriptsAt(line);
    return scripts ? scripts->getNodeByKey(line["name"].string_value(), ignored) : nullptr;
}

std::vector<WrittenNode> PlayedSample::nodes() const
{
    std::vector<WrittenNode> found;
    if (Node* top = root()) {
        // The root itself isn't listed, only what lies below it. It is the outermost panel if the
        // scene has a width of its own and isn't meant to fill the screen.
        const bool isBounded = !notes["fillsScreen"].bool_value() && top->getContentSize().width > 0;
        collect(*top, notes, { top, {}, loaded.scripts, isBounded ? top : nullptr, false }, found);
    }
    return found;
}

// The root of an embedded file has children of that file, and may have some of the file around it.
void PlayedSample::collect(Node& parent, const Json& fileNotes, WrittenNode around, std::vector<WrittenNode>& found) const
{
    for (Node* child : parent.getChildren()) {
        ZappetErrorInfo ignored;
        // Passes over nodes that the file doesn't know by this name, together with what lies below
        // them. It also sorts the children of an embedded root, which are gone through twice, each
        // to the file that knows it.
        if (around.scripts->getNodeByKey(child->getName(), ignored) != child)
            continue;
        WrittenNode written { child, fileNotes["nodes"][child->getName()], around.scripts, around.panel, around.overhangs };
        written.overhangs |= written.notes["overhangs"].bool_value();
        // Stored before panel changes, so that a panel is measured against the one around it and
        // not against itself. overhangs is passed down to the nodes below.
        found.push_back(written);
        if (written.notes["panel"].bool_value())
            written.panel = child;
        if (const auto embedded = loaded.allScripts.find(child); embedded != loaded.allScripts.end()) {
            WrittenNode inside = written;
            inside.scripts = embedded->second;
            collect(*child, notesOf(written.notes["scene"].string_value()), inside, found);
        }
        collect(*child, fileNotes, written, found);
    }
}

}
