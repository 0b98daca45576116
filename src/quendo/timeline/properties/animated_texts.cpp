/*
 * Animates texts: the string of a label of several kinds, and the opacity or colour of a single
 * label within a LabelPlus. For the latter, the digit after the underscore in the property's name
 * selects the label. Its actions look that label up again on each update, and do nothing when the
 * node is no LabelPlus or has no such label.
 */
#include "src/engine_ext/text/any_label.h"
#include "src/quendo/timeline/properties/animated_property.h"

using namespace vestra;

namespace quendo {

using Setting = AnimatedProperty::Setting;
using Step = AnimatedProperty::Step;

namespace {

// The lambda is generic because changeAnyLabel may hand it labels of different classes.
void setText(Node* node, const std::string& text)
{
    changeAnyLabel(node, [&](auto& label) { label.setLocalizationString(text); });
}

// --- One label of several: "opacity_2", "color_2" ---------------------------------------------------------------------

int labelIndex(const std::string& name) { return name.at(name.find('_') + 1) - '0'; } // a single digit

// Null for a null node, another class or an index out of range, so callers have to test the
// result: "opacity_7" has no effect on a stack of three labels.
Label* labelAt(Node* node, int index)
{
    auto* stack = dynamic_cast<LabelPlus*>(node);
    return stack && index >= 0 && index < stack->getLabelCount() ? stack->getLabels()[index].get() : nullptr;
}

// The difference is taken as int, so a fall becomes negative instead of wrapping: from 200 to 100
// at t 0.25 gives 175. Fractions are cut off. For t from 0 to 1 the result fits a byte.
uint8_t channelOnTheWay(uint8_t from, uint8_t to, float t)
{
    return static_cast<uint8_t>(static_cast<int>(static_cast<float>(from) + static_cast<float>(to - from) * t));
}

// They start from the node's own opacity and colour, and their copies act on the node itself.
class LabelPlusOpacityAction : public FadeTo {
public:
    static LabelPlusOpacityAction* create(float duration, uint8_t opacity, int index)
    {
        auto* action = makeAction<LabelPlusOpacityAction>(duration, opacity);
        // The index is set afterwards, since the base class is built from duration and opacity
        // alone.
        action->index = index;
        return action;
    }
    void update(float t) override
    {
        // Replaces the base class's update, which would fade the whole node instead of one label.
        if (Label* label = labelAt(getTarget(), index))
            label->setOpacity(channelOnTheWay(fromOpacity, toOpacity, t));
    }

private:
    int index = 0;
};

class LabelPlusColorAction : public TintTo {
public:
    static LabelPlusColorAction* create(float duration, const Color3B& color, int index)
    {
        auto* action = makeAction<LabelPlusColorAction>(duration, color.r, color.g, color.b);
        action->index = index;
        return action;
    }
    void update(float t) override
    {
        if (Label* label = labelAt(getTarget(), index))
            label->setColor({ channelOnTheWay(fromColor.r, toColor.r, t), channelOnTheWay(fromColor.g, toColor.g, t),
                channelOnTheWay(fromColor.b, toColor.b, t) });
    }

private:
    int index = 0;
};

}

std::span<const AnimatedProperty> textAnimations()
{
    static constexpr AnimatedProperty rows[] = {
        // A first frame always shows the label's own text.
        { "string",
            [](const Setting& s) {
                // The value passed in is not used; the text comes from the manager's base values,
                // and when there is none, the label keeps what it shows.
                if (const Value& own = s.manager.getBaseValue(&s.node, "string"); !own.isNull())
                    setText(&s.node, own.asString());
            },
            [](const Step& s) { return later(s, [text = s.to.getValue().asString()](Node* node) { setText(node, text); }); } },
        { "opacity_",
            [](const Setting& s) {
                if (Label* label = labelAt(&s.node, labelIndex(s.name)))
                    label->setOpacity(s.value.asByte());
            },
            [](const Step& s) -> ActionInterval* {
                // The index is worked out now, because the name is only a reference for the length
                // of this call.
                return LabelPlusOpacityAction::create(s.duration, s.to.getValue().asByte(), labelIndex(s.name));
            } },
        { "color_",
            [](const Setting& s) {
                if (Label* label = labelAt(&s.node, labelIndex(s.name)))
                    label->setColor(colorOf(s.value));
            },
            [](const Step& s) -> ActionInterval* {
                return LabelPlusColorAction::create(s.duration, colorOf(s.to.getValue()), labelIndex(s.name));
            } },
    };
    return rows;
}

}
