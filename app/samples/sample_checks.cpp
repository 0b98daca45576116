/*
 * Checks how a played scene looks and how its buttons answer. shownIn reduces the nodes to those
 * that visibly draw something, with their place on the stage, and the check of looks, the test for
 * a change after a tap and boundsOf all build on it. Faults of look and cover go to the played
 * sample at once. TapCheck keeps its answers from call to call, so its faults should be read after
 * the last sample.
 */
#include "app/samples/sample_checks.h"

#include "app/screen_reader.h"
#include "platform/base/unicode.h"
#include "platform/engine/draw/sprite.h"
#include "platform/engine/file/file_utils.h"
#include "platform/engine/widget/control.h"
#include "src/engine_ext/text/kiv_label.h"
#include "src/kiv_core/text.h"

#include <algorithm>
#include <cmath>

using namespace vestra;

namespace samples {

namespace {

constexpr float leastTextScale = 0.75f, leastButtonSide = 96;
constexpr float tolerance = 1; // Points.

Label* labelOf(const WrittenNode& written)
{
    const auto* layers = dynamic_cast<KivLabel*>(written.node);
    return layers ? layers->getFrontLabel() : dynamic_cast<Label*>(written.node);
}

Rect rectOn(const Node& stage, const Node& node, const Rect& own)
{
    // All four corners are converted, since a turned or flipped node may have any of them
    // outermost. A box of 100 by 40 turned by 90 degrees gives one of 40 by 100.
    std::vector<float> xs, ys;
    for (float x : { own.getMinX(), own.getMaxX() }) {
        for (float y : { own.getMinY(), own.getMaxY() }) {
            const Vec2 corner = stage.convertToNodeSpace(node.convertToWorldSpace({ x, y }));
            xs.push_back(corner.x);
            ys.push_back(corner.y);
        }
    }
    const auto [left, right] = std::ranges::minmax(xs);
    const auto [bottom, top] = std::ranges::minmax(ys);
    return { left, bottom, right - left, top - bottom };
}

Rect rectOn(const Node& stage, const Node& node) { return rectOn(stage, node, { {}, node.getContentSize() }); }

// Where the letters are, which is often much less than the box.
Rect inkOf(const Label& label)
{
    constexpr float heightOfLetters = 0.8f; // In sizes of the font.
    const std::vector<TextLine>& lines = label.getLayout().lines;
    const TextLine& widest = *std::ranges::max_element(lines, {}, &TextLine::width);
    const float size = std::max(label.getBitmapFontSize(), label.getSystemFontSize()) * label.getFitScale();
    const float height = lines.front().top - lines.back().top + size * heightOfLetters;
    return { widest.x, (label.getContentSize().height - height) / 2, widest.width, height };
}

bool isWithin(const Rect& inner, const Rect& outer)
{
    return inner.getMinX() >= outer.getMinX() - tolerance && inner.getMaxX() <= outer.getMaxX() + tolerance
        && inner.getMinY() >= outer.getMinY() - tolerance && inner.getMaxY() <= outer.getMaxY() + tolerance;
}

bool overlap(const Rect& a, const Rect& b)
{
    // The shared stretch is negative when the two lie apart. Both directions must share more than
    // a point: 0 to 10 and 9 to 20 share just one and don't overlap.
    return std::min(a.getMaxX(), b.getMaxX()) - std::max(a.getMinX(), b.getMinX()) > tolerance
        && std::min(a.getMaxY(), b.getMaxY()) - std::max(a.getMinY(), b.getMinY()) > tolerance;
}

bool isShown(const Node* node)
{
    // A node scaled to almost nothing counts as hidden, as do the nodes below it; abs lets
    // mirrored ones pass. node must not be null.
    constexpr float vanished = 0.02f;
    for (const Node* outer = node; outer; outer = outer->getParent()) {
        if (!outer->isVisible() || std::abs(outer->getScaleX()) < vanished || std::abs(outer->getScaleY()) < vanished)
            return false;
    }
    return node->getDisplayedOpacity() > 0;
}

bool isKey(const std::string& text)
{
    static const std::vector<std::string> keys
        = kivcore::split(FileUtils::getInstance()->getStringFromFile("Samples/keys.txt"), "\n");
    // Small letters with an underscore, such as shop_title, count as a key without being listed.
    // Other ASCII texts, such as Shop, count only if keys.txt has them.
    const bool isWord = text.find_first_not_of("abcdefghijklmnopqrstuvwxyz0123456789_") == std::string::npos;
    const bool isAscii = std::ranges::all_of(text, [](unsigned char c) { return c < 0x80; });
    return (isWord && text.find('_') != std::string::npos) || (isAscii && std::ranges::count(keys, text) > 0);
}

// A button as wide as the screen and without a look, such as the one on a shade, may lie behind others and under a notch.
bool isBackdrop(const PlayedSample& played, const WrittenNode& button)
{
    return button.node->getChildrenCount() == 0 && button.node->getContentSize().width >= played.safeArea.size.width;
}

// A node that shows something, and where.
struct Shown {
    WrittenNode written;
    Rect rect;
    Label* label; // Null for all but texts.
};

std::vector<Shown> shownIn(const PlayedSample& played)
{
    static const std::set<std::string> drawn { "picture", "stretch", "text", "button", "input", "bar", "color", "gradient",
        "skeleton", "baked" };
    std::vector<Shown> all;
    for (const WrittenNode& written : played.nodes()) {
        const auto* sprite = dynamic_cast<Sprite*>(written.node);
        Label* label = labelOf(written);
        const bool isEmpty = (label && label->getLayout().lines.empty()) || (sprite && written.node->getContentSize().width == 0);
        if (drawn.contains(written.kind()) && !isEmpty && isShown(written.node))
            all.push_back(
                { written, label ? rectOn(played.stage, *label, inkOf(*label)) : rectOn(played.stage, *written.node), label });
    }
    return all;
}

class LookCheck {
public:
    explicit LookCheck(PlayedSample& played) : played(played), shown(shownIn(played)) { }

    void run()
    {
        // Goes through all nodes, since one that a missing variable hides isn't among the shown.
        for (const WrittenNode& written : played.nodes())
            checkVariables(written);
        for (auto one = shown.begin(); one != shown.end(); ++one) {
            checkPlace(*one);
            // Measured on the stage, so scale counts: 120 points at half size are 60 and fail.
            // With the tolerance 95 still passes.
            if (one->written.kind() == "button"
                && std::min(one->rect.size.width, one->rect.size.height) < leastButtonSide - tolerance)
                fault(one->written, "is smaller than 96 points");
            if (!one->label)
                continue;
            checkText(*one);
            // Starts behind the current text, so each pair is compared once and the fault goes to
            // the later one.
            for (auto other = one + 1; other != shown.end(); ++other) {
                if (other->label && overlap(one->rect, other->rect))
                    fault(other->written, "overlaps the text " + one->written.node->getName());
            }
        }
        // all_of is true for an empty list, so a scene that shows nothing at all is caught as well
        // as one with only buttons.
        const bool drawsNothing = std::ranges::all_of(shown, [](const Shown& one) { return one.written.kind() == "button"; });
        if (drawsNothing && !played.sample["blank"].bool_value())
            played.addFault(played.sample, "nothing shows");
    }

private:
    // A node needs its variables while it is shown. Those that decide whether it shows are needed while its parent is shown.
    void checkVariables(const WrittenNode& written)
    {
        for (const auto& [key, needed] :
            { std::pair("variables", written.node), std::pair("conditions", written.node->getParent()) }) {
            for (const json11::Json& variable : written.notes[key].array_items()) {
                ZappetErrorInfo error;
                written.scripts->getCoderString(variable.string_value(), error);
                if (error.type != ZappetErrorInfo::None && isShown(needed))
                    fault(written, "reads " + variable.string_value() + ", which is not set");
            }
        }
    }

    void checkText(const Shown& text)
    {
        const Label& label = *text.label;
        const std::string &words = label.getString(), quoted = '"' + words + '"';
        // Both rectangles are in the label's own coordinates, so scale and rotation of its parents
        // don't matter. A scale of 0.7 is reported as 70 %, but only for a text that fits its box.
        if (!isWithin(inkOf(label), { {}, label.getContentSize() }))
            fault(text.written, "leaves its box with " + quoted);
        else if (label.getFitScale() < leastTextScale)
            fault(text.written, "shrinks to " + std::to_string(std::lround(label.getFitScale() * 100)) + " % with " + quoted);
        if (const std::u32string missing = label.missingLetters(); !missing.empty())
            fault(text.written, "lacks the letters " + os::toUtf8(missing));
        if (words.find("#!") != std::string::npos)
            fault(text.written, "shows an unfilled place: " + quoted);
        // A text equal to its own key may be a key without a translation or just a plain text such
        // as a number; isKey tells them apart.
        if (!label.getBitmapFont().empty() && words == label.getLocalizationKey() && isKey(words))
            fault(text.written, "shows the key " + quoted);
    }

    // Pictures may run under a notch and off the screen, since backgrounds do.
    void checkPlace(const Shown& one)
    {
        if (one.written.overhangs)
            return;
        const bool isUsed
            = one.label || one.written.kind() == "input" || (one.written.kind() == "button" && !isBackdrop(played, one.written));
        // The panel comes first, and a node gets at most one fault here. One that fits its panel
        // still has to keep to the safe area if the scene fills the screen.
        if (one.written.panel && !isWithin(one.rect, rectOn(played.stage, *one.written.panel)))
            fault(one.written, one.written.panel == played.root() ? "lies outside the scene's size" : "lies outside its panel");
        else if (isUsed && played.notes["fillsScreen"].bool_value() && !isWithin(one.rect, played.safeArea))
            fault(one.written, "lies outside the safe area");
    }

    void fault(const WrittenNode& written, const std::string& message)
    {
        played.addFault(written.notes, written.node->getName() + " " + message);
    }

    PlayedSample& played;
    const std::vector<Shown> shown;
};

std::vector<WrittenNode> buttonsIn(const PlayedSample& played)
{
    std::vector<WrittenNode> buttons = played.nodes();
    std::erase_if(buttons, [](const WrittenNode& written) {
        // What stays is a Control for certain, which tapAll relies on for its static_cast.
        const auto* control = dynamic_cast<Control*>(written.node);
        return !control || !control->isEnabled() || !isShown(control);
    });
    return buttons;
}

// Changes when a node is shown, hidden or given another text or picture.
std::string appearanceOf(const PlayedSample& played)
{
    // Only names, texts and frame names go in, so a node that merely moves or changes colour
    // doesn't count as an answer.
    std::string appearance;
    for (const Shown& one : shownIn(played)) {
        const auto* sprite = dynamic_cast<Sprite*>(one.written.node);
        appearance += one.written.node->getName() + (one.label ? one.label->getString() : "");
        appearance += sprite && sprite->getSpriteFrame() ? sprite->getSpriteFrame()->getName() : "";
    }
    return appearance;
}

}

// A scene without samples does not know how it is meant to stand.
void checkLook(PlayedSample& played)
{
    if (!played.sample["name"].string_value().empty())
        LookCheck(played).run();
}

void checkCovers(PlayedSample& played)
{
    for (const WrittenNode& button : buttonsIn(played)) {
        // The middle stands for the whole button: with 200 by 100 it is the point 100, 50, and
        // only what lies over that point counts as a cover.
        const Size size = button.node->getContentSize();
        const Node* cover
            = screen_reader::coverOf(button.node, button.node->convertToWorldSpace({ size.width / 2, size.height / 2 }));
        if (cover && !isBackdrop(played, button))
            played.addFault(button.notes, button.node->getName() + " is covered by " + cover->getName());
    }
}

void TapCheck::tapAll(PlayedSample& played, const std::function<void(float)>& runFrame)
{
    constexpr float frame = 0.1f;
    for (const WrittenNode& button : buttonsIn(played)) {
        // A button that answered in one call is not tapped again in later ones; one that didn't
        // gets another try, so a tap that works in one sample is enough.
        bool& hasEverAnswered = answered[button.notes["where"].string_value() + ": " + button.node->getName()];
        if (hasEverAnswered |= button.notes["givenToGame"].bool_value(); hasEverAnswered)
            continue;
        const size_t answers = played.answers();
        const std::string appearance = appearanceOf(played);
        auto hasAnswered = [&] { return played.answers() > answers || appearanceOf(played) != appearance; };
        static_cast<Control*>(button.node)->sendActionsForControlEvents(Control::TouchDown | Control::TouchUpInside);
        // Asks before each frame, so an answer given at once costs no frame. Otherwise it runs
        // about 30 frames of 0.1 seconds.
        for (float waited = 0; waited < PlayedSample::patience && !hasAnswered(); waited += frame)
            runFrame(frame);
        hasEverAnswered = hasAnswered();
    }
}

std::vector<std::string> TapCheck::faults() const
{
    std::vector<std::string> found;
    for (const auto& [button, hasAnswered] : answered) {
        if (!hasAnswered)
            found.push_back(button + " does nothing when it is tapped");
    }
    return found;
}

Rect boundsOf(const PlayedSample& played)
{
    // Starts empty and not with a zero rectangle, which would stretch the bounds to the origin. If
    // nothing shows, the whole stage counts.
    std::optional<Rect> bounds;
    for (const Shown& one : shownIn(played))
        bounds = bounds ? bounds->unionWithRect(one.rect) : one.rect;
    return bounds.value_or(Rect({}, played.stage.getContentSize()));
}

}
