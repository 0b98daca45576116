/*
 * Turns the scene options of a launch into a list of samples and plays them on a scene of their
 * own, either one alone at full size or a sheet of small ones. The options are merged into the
 * samples first; then the viewer builds a stage for each sample it shows, hands it to a played
 * sample and does the checking, zooming and marking in that sample's onLook callback. The frame
 * update moves the samples on and prints their faults. Played samples, frozen marks and stages
 * belong together, so turning a page drops all of them before new ones are built.
 */
#include "app/scene_viewer.h"

#include "app/samples/sample_checks.h"
#include "platform/engine/draw/clipping.h"
#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/scene/gl_view.h"
#include "platform/engine/scene/layer.h"
#include "platform/engine/text/label.h"

#include <algorithm>
#include <cstdio>

using json11::Json;
using samples::PlayedSample;
using namespace vestra;

namespace {

constexpr size_t sheetColumns = 4, sheetRows = 3, samplesOfPage = sheetColumns * sheetRows;
constexpr float captionHeight = 56, cellMargin = 4;

struct Exhibit {
    std::string scene;
    Json sample;
};

// What the command line sets and runs comes after what the sample does.
Json withOptions(const Json& sample, const GameStart& start)
{
    // This is a copy, so the notes keep their own lists. A sample without "set" or "run" gives
    // empty arrays, and the options work on it all the same.
    Json::object merged = sample.object_items();
    Json::array variables = sample["set"].array_items(), functions = sample["run"].array_items();
    for (const auto& [name, value] : start.variables)
        variables.push_back(Json::object { { "name", name }, { "value", value } });
    for (const std::string& function : start.functions)
        functions.push_back(Json::object { { "name", function } });
    merged["set"] = variables;
    merged["run"] = functions;
    return merged;
}

// Tries three readings in turn: a folder, an exact name, a part of a name. The exact name must
// come before the search, or a scene whose name is contained in others could not be shown alone.
std::vector<std::string> scenesNamedBy(const std::string& text)
{
    if (text.ends_with('/'))
        return samples::scenesIn(text);
    if (!samples::notesOf(text).is_null())
        return { text };
    std::vector<std::string> scenes = samples::scenesIn("");
    // The source from the notes is searched along with the name. The space between them keeps a
    // text without spaces from matching across the seam.
    std::erase_if(scenes, [&](const std::string& scene) {
        return (scene + ' ' + samples::notesOf(scene)["source"].string_value()).find(text) == std::string::npos;
    });
    return scenes;
}

// Blank samples are left out of a sheet of several scenes, but a sample asked for by name is taken
// even if it is blank.
std::vector<Exhibit> exhibitsOf(const GameStart& start)
{
    const std::vector<std::string> scenes = scenesNamedBy(start.scene);
    std::vector<Exhibit> exhibits;
    for (const std::string& scene : scenes) {
        for (const Json& sample : samples::notesOf(scene)["samples"].array_items()) {
            const bool isWorthACell = !sample["blank"].bool_value() || scenes.size() == 1;
            if (start.sample.empty() ? isWorthACell : sample["name"] == start.sample)
                exhibits.push_back({ scene, withOptions(sample, start) });
        }
    }
    // One scene that was not asked for as a folder shows just its first sample. Without the check
    // for an empty list, resize would add an exhibit without a scene, and hasSceneToLookAt would
    // answer yes.
    if (scenes.size() == 1 && !start.scene.ends_with('/') && !exhibits.empty())
        exhibits.resize(1);
    return exhibits;
}

Node* newStage()
{
    Node* stage = Node::create();
    stage->setContentSize(Director::getInstance()->getWindowSize());
    return stage;
}

Node* newDusk(const Size& size)
{
    Node* dusk = LayerGradient::create({ 0x2E, 0x3B, 0x66, 255 }, { 0x1B, 0x22, 0x42, 255 });
    dusk->setContentSize(size);
    return dusk;
}

Node* newPatch(const Color4B& color, const Size& size)
{
    Node* patch = LayerColor::create(color);
    patch->setContentSize(size);
    return patch;
}

Label* newCaption(const std::string& text, float size, const Size& box)
{
    Label* caption = Label::create(text, "quicksand.ttf", size);
    caption->setDimensions(box.width, box.height);
    caption->setAlignment(1, 1);
    caption->setLineLimit(2);
    return caption;
}

// The game would put something of its own on these nodes.
void markEmptyAnchors(const PlayedSample& played)
{
    // A node of 200 by 40 gets a mark of 200 by 120 at (0, -40), so the mark stays centred on it.
    // A marked node has a child, so a second call passes it by.
    constexpr float leastSide = 120;
    for (const samples::WrittenNode& written : played.nodes()) {
        const auto report = std::ranges::find(played.told, written.node, [](const auto& told) { return told.node.get(); });
        if (report == played.told.end() || !written.kind().empty() || written.node->getChildrenCount() > 0)
            continue;
        const Size own = written.node->getContentSize(), size { std::max(own.width, leastSide), std::max(own.height, leastSide) };
        Node* mark = newPatch({ 255, 64, 200, 56 }, size);
        mark->setPosition((own.width - size.width) / 2, (own.height - size.height) / 2);
        Label* name = newCaption(report->value.empty() ? report->name : report->value, 24, { size.width, captionHeight });
        name->setPosition(size.width / 2, size.height / 2);
        mark->addChild(name);
        written.node->addChild(mark);
    }
}

// Reaches the nodes that exist at the time of the call; those added later keep running.
void freeze(Node& root)
{
    root.pause();
    for (Node* child : root.getChildren())
        freeze(*child);
}

class Viewer : public Scene {
public:
    static Viewer* create(const GameStart& start)
    {
        Viewer* viewer = createWith<Viewer>(&Viewer::init);
        viewer->exhibits = exhibitsOf(start);
        // Counted from 0 here and from 1 on the command line. A number past the end wraps in
        // showPage: with 5 pages, 7 becomes 6 and then 1, the second page.
        viewer->page = start.page.value_or(1) - 1;
        return viewer;
    }

    void onEnter() override
    {
        Scene::onEnter();
        scheduleUpdate();
        if (exhibits.size() == 1)
            return showAlone();
        showPage();
        // Swallows the touch so that a tap turns the page instead of working a button in a sample.
        // A sample shown alone gets no such listener and can be tapped.
        auto* finger = TouchListener::create();
        finger->setSwallowTouches(true);
        finger->onTouchBegan = [this](Touch*, Event*) { return ++page, showPage(), true; };
        Director::getInstance()->getEventDispatcher()->addListener(finger, -1);
        pageTurner = finger;
    }

    void onExit() override
    {
        // The listener was added without a node and its callback holds this viewer, so it is taken
        // out by hand. It is null when one sample is shown alone.
        if (pageTurner)
            Director::getInstance()->getEventDispatcher()->removeEventListener(pageTurner);
        playing.clear();
        Scene::onExit();
    }

    void update(float dt) override
    {
        for (const auto& played : playing) {
            if (!frozen.contains(played.get()))
                played->update(dt);
            // Frozen samples are still asked for faults, as the look that froze them may have
            // found some.
            for (const std::string& fault : played->faults) {
                if (printed.insert(fault).second)
                    std::fprintf(stderr, "%s\n", fault.c_str());
            }
        }
    }

private:
    PlayedSample& play(const Exhibit& exhibit, Node& stage)
    {
        const Rect safeArea = Director::getInstance()->getGLView()->getSafeAreaRect();
        return *playing.emplace_back(std::make_unique<PlayedSample>(exhibit.scene, exhibit.sample, stage, safeArea));
    }

    void showAlone()
    {
        Node* stage = newStage();
        addChild(newDusk(stage->getContentSize()));
        addChild(stage);
        PlayedSample& played = play(exhibits.front(), *stage);
        // Some things may have been told while the sample was being constructed, before there was
        // a callback. Those are printed from the list, later ones as they come.
        played.onTold
            = [](const PlayedSample::Told& told) { std::printf("told %s %s\n", told.name.c_str(), told.value.c_str()); };
        std::ranges::for_each(played.told, played.onTold);
        // The marks come last because they are nodes on the stage themselves, which the checks
        // would otherwise look at too.
        played.onLook = [&played] {
            samples::checkLook(played);
            samples::checkCovers(played);
            markEmptyAnchors(played);
        };
    }

    void showPage()
    {
        // Rounds up: 25 exhibits give (25 + 11) / 12 = 3 pages. At least one exhibit is needed, as
        // the next line divides by the result.
        const size_t pages = (exhibits.size() + samplesOfPage - 1) / samplesOfPage;
        page %= pages;
        std::printf("page %zu of %zu\n", page + 1, pages);
        // The samples go while their stages still stand. The frozen set holds bare addresses, and
        // a new sample at an old address would never be updated if it were not emptied.
        playing.clear();
        frozen.clear();
        removeAllChildren();
        const Size screen = Director::getInstance()->getWindowSize(),
                   cell { screen.width / sheetColumns, screen.height / sheetRows };
        for (size_t i = 0; i < samplesOfPage && page * samplesOfPage + i < exhibits.size(); ++i) {
            // Rows run downwards while y grows upwards. On a screen 900 high, i = 5 is column 1 of
            // row 1, with its corner at y = 900 - 2 * 300 = 300.
            const Vec2 corner { static_cast<float>(i % sheetColumns) * cell.width,
                screen.height - static_cast<float>(i / sheetColumns + 1) * cell.height };
            showInCell(exhibits[page * samplesOfPage + i], { corner, cell });
        }
    }

    // A whole screen is shown small. A part is shown as large as fits, once it stands.
    void showInCell(const Exhibit& exhibit, const Rect& cell)
    {
        Node* stage = newStage();
        const Size screen = stage->getContentSize();
        // The tighter side decides. A screen of 1200 by 900 has cells of 300 by 300: 292 / 1200 is
        // less than 244 / 900, so the picture becomes 292 by 219.
        const float scale
            = std::min((cell.size.width - 2 * cellMargin) / screen.width, (cell.size.height - captionHeight) / screen.height);
        const Size size { screen.width * scale, screen.height * scale };
        ClippingNode* window = ClippingNode::create(newPatch(Color4B::WHITE, size));
        window->setPosition(cell.getMidX() - size.width / 2, cell.getMaxY() - cellMargin - size.height);
        // The backdrop is a sibling of the stage, so it keeps filling the window when zoomIn
        // scales and moves the stage.
        window->addChild(newDusk(size));
        window->addChild(stage);
        stage->setScale(scale);
        addChild(window);

        Label* caption
            = newCaption(exhibit.scene + '\n' + exhibit.sample["name"].string_value(), 20, { size.width, captionHeight });
        caption->setPosition(cell.getMidX(), window->getPositionY() - captionHeight / 2);
        addChild(caption);

        PlayedSample& played = play(exhibit, *stage);
        // Zooming comes before marking, or the marks would count towards the bounds. Samples with
        // an "after" are paused on their first look only, and update passes them by from then on.
        played.onLook = [this, &played, size] {
            samples::checkLook(played);
            if (!played.notes["fillsScreen"].bool_value())
                zoomIn(played, size);
            markEmptyAnchors(played);
            if (!played.sample["after"].is_null() && frozen.insert(&played).second)
                freeze(played.stage);
        };
    }

    // Bounds of 600 by 300 in a window of 292 by 219 get 0.94 * 292 / 600, about 0.46. Small parts
    // stop at the largest scale, and so do bounds without width or height, whose quotient is
    // infinite. The position then puts the middle of the bounds on the middle of the window.
    static void zoomIn(const PlayedSample& played, const Size& window)
    {
        constexpr float filled = 0.94f, largest = 0.75f;
        const Rect bounds = samples::boundsOf(played);
        const float scale
            = std::min({ filled * window.width / bounds.size.width, filled * window.height / bounds.size.height, largest });
        played.stage.setScale(scale);
        played.stage.setPosition(window.width / 2 - bounds.getMidX() * scale, window.height / 2 - bounds.getMidY() * scale);
    }

    std::vector<Exhibit> exhibits;
    // Held by pointer so that the references in the callbacks stay valid when the vector grows.
    std::vector<std::unique_ptr<PlayedSample>> playing;
    std::set<const PlayedSample*> frozen; // They would not stay as they are meant to be seen.
    // Kept when the page turns, so a fault is not printed again when its page comes back.
    std::set<std::string> printed;
    RefPtr<TouchListener> pageTurner;
    size_t page = 0;
};

}

bool hasSceneToLookAt(const GameStart& start) { return !exhibitsOf(start).empty(); }

// Call it only if hasSceneToLookAt says yes for the same start, since showPage cannot count pages
// of an empty list.
Scene* scenesToLookAt(const GameStart& start) { return Viewer::create(start); }
