/*
 * Maps the properties of menus and buttons in scene files to setter calls. Each row joins a stored
 * type and a property name to a setter, and each table points to a base table whose rows it adds
 * to: menu items build on the node properties, both kinds of button on controlProperties.
 * controlLoaders() finally ties the class names to these tables. The rows for a button's states
 * are generated, with one call of addStateRows() for each state.
 */
#include "platform/engine/widget/control_button.h"
#include "platform/engine/widget/menu.h"
#include "src/engine_ext/control/cell_button.h"
#include "src/quendo/loaders/class_loaders.h"
#include "src/quendo/script/scene_notes.h"

using namespace vestra;

namespace quendo {

namespace {

using Type = PropertyType;

// --- Menus ------------------------------------------------------------------------------------------------------------

Menu* makeMenu(KIVReader&)
{
    Menu* menu = Menu::create();
    // The menu starts with an empty size instead of the one that create() gives it.
    menu->setContentSize({});
    return menu;
}

void setCallback(MenuItem& item, const PropertyValue& value)
{
    // An empty handler leaves the item's callback as it was.
    if (auto handler = value.as<MenuItemHandler>())
        item.setCallback(handler);
}

// A picture that is missing changes nothing.
template <auto setFrame> void picture(Node& node, const PropertyValue& value)
{
    // The setter receives a plain node, so the cast is tested and a node that is not an image item
    // stays unchanged.
    auto* item = dynamic_cast<MenuItemImage*>(&node);
    auto* frame = value.as<SpriteFrame*>();
    if (item && frame)
        (item->*setFrame)(frame);
}

const PropertyTable menuItem {
    &NodeLoader::nodeProperties,
    {
        { Type::Block, "block", with<MenuItem, setCallback> },
        { Type::Check, "isEnabled", set<&MenuItem::setEnabled> },
        { Type::SpriteFrame, "normalSpriteFrame", picture<&MenuItemImage::setNormalSpriteFrame> },
        { Type::SpriteFrame, "selectedSpriteFrame", picture<&MenuItemImage::setSelectedSpriteFrame> },
        { Type::SpriteFrame, "disabledSpriteFrame", picture<&MenuItemImage::setDisabledSpriteFrame> },
    },
};

// --- Buttons ----------------------------------------------------------------------------------------------------------

void setHandler(Control& control, const PropertyValue& value)
{
    // The target is null because the block carries all that is to be called; controlEvents selects
    // the events that trigger it. A value without a handler registers nothing.
    if (const auto block = value.as<BlockControlData>(); block.handler)
        control.addTarget(nullptr, block.handler, block.controlEvents);
}

}

// Stands outside the unnamed namespace because the header shares it with other loaders. The tables
// below keep its address, so a row added here reaches both kinds of button.
const PropertyTable controlProperties {
    &NodeLoader::nodeProperties,
    {
        { Type::Check, "enabled", set<&Control::setEnabled> },
        { Type::Check, "selected", set<&Control::setSelected> },
        { Type::String, "tapNote", [](Node& node, const PropertyValue& value) { noteTap(node, value.as<std::string>()); } },
        { Type::Check, "swallowTouches", set<&Control::setControlSwallowTouches> },
        { Type::BlockControl, "qsControl", with<Control, setHandler> },
    },
};

namespace {

// The rows of one state: "title|1" is the normal one's, 2 the highlighted one's, 3 the disabled one's.
template <int state> void addStateRows(std::vector<PropertySetter>& rows, const char* const (&names)[5])
{
    // The names must come in the order title, font, font size, background, colour, since each
    // position is bound to its own type and setter. The state is a template parameter because the
    // lambdas are template arguments of with<> and therefore cannot capture it.
    rows.push_back({ Type::String, names[0],
        with<ControlButton, [](ControlButton& b, const PropertyValue& v) { b.setTitleForState(v.as<std::string>(), state); }> });
    rows.push_back({ Type::FontTTF, names[1], with<ControlButton, [](ControlButton& b, const PropertyValue& v) {
                        b.setTitleTTFForState(v.as<std::string>(), state);
                    }> });
    rows.push_back({ Type::FloatScale, names[2],
        with<ControlButton, [](ControlButton& b, const PropertyValue& v) { b.setTitleTTFSizeForState(v.as<float>(), state); }> });
    rows.push_back({ Type::SpriteFrame, names[3], with<ControlButton, [](ControlButton& b, const PropertyValue& v) {
                        // A missing picture keeps the background that the state already has.
                        if (auto* frame = v.as<SpriteFrame*>())
                            b.setBackgroundSpriteFrameForState(frame, state);
                    }> });
    rows.push_back({ Type::Color3, names[4],
        with<ControlButton, [](ControlButton& b, const PropertyValue& v) { b.setTitleColorForState(v.as<Color3B>(), state); }> });
}

void setLocalizedTitle(ControlButton& button, const PropertyValue& value)
{
    const auto model = value.as<LocalizationModel>();
    button.setLocalizationModel(model);
    // The newer model wins in either order. If it came first, this test keeps the older text from
    // overwriting it; if it comes later, setLocalizedTitleV2() replaces the title set here. The
    // model itself is stored in both cases.
    if (model.enabled && !button.getLocalizationModelV2().enabled)
        button.setTitleForState(labelTexts().getString(model.key, model), Control::Normal);
}

void setLocalizedTitleV2(ControlButton& button, const PropertyValue& value)
{
    const auto model = value.as<LocalizationModelV2>();
    button.setLocalizationModelV2(model);
    // A disabled model is stored but leaves the title alone, so a plain title or the older
    // localization stays visible. Only the normal state's title is set.
    if (model.enabled)
        button.setTitleForState(labelTexts().getString(model.lanKey, model), Control::Normal);
}

const PropertyTable controlButton {
    &controlProperties,
    [] {
        // The table is built by a lambda that runs at once, because generated rows have to be
        // appended to the listed ones. For example, "title|2" ends up calling setTitleForState()
        // with Control::Highlighted.
        std::vector<PropertySetter> rows {
            { Type::Check, "zoomOnTouchDown", set<&ControlButton::setZoomOnTouchDown> },
            { Type::Point, "labelAnchorPoint", set<&ControlButton::setLabelAnchorPoint> },
            { Type::Size, "preferedSize", set<&ControlButton::setPreferredSize> },
            { Type::Float, "scaleRatio", set<&ControlButton::setScaleRatio> },
            { Type::Localization, "localization", with<ControlButton, setLocalizedTitle> },
            { Type::LocalizationV2, "localizationV2", with<ControlButton, setLocalizedTitleV2> },
        };
        addStateRows<Control::Normal>(
            rows, { "title|1", "titleTTF|1", "titleTTFSize|1", "backgroundSpriteFrame|1", "titleColor|1" });
        addStateRows<Control::Highlighted>(
            rows, { "title|2", "titleTTF|2", "titleTTFSize|2", "backgroundSpriteFrame|2", "titleColor|2" });
        addStateRows<Control::Disabled>(
            rows, { "title|3", "titleTTF|3", "titleTTFSize|3", "backgroundSpriteFrame|3", "titleColor|3" });
        return rows;
    }(),
};

template <auto setSound> void setTouchSound(KIVNodeButton& button, const PropertyValue& value)
{
    // The template argument picks the touch-down or the touch-up setter, so both rows share this
    // unpacking of the event.
    const auto sound = value.as<WiseEventData>();
    (button.*setSound)(sound.bnkFile, sound.eventName, sound.params, sound.isForce);
}

const PropertyTable nodeButton {
    &controlProperties,
    {
        { Type::Check, "zoomOnTouchDown", set<&KIVNodeButton::setZoomOnTouchDown> },
        { Type::Check, "touchMoveCancel",
            with<KIVNodeButton,
                [](KIVNodeButton& button, const PropertyValue& value) {
                    // One setter takes both the flag and the distance, so this row and the
                    // distance row each read the other half back from the button. With a distance
                    // of 20 first and the flag true second, the calls pass 20 with the old flag,
                    // then true with 20. The order in the file therefore does not matter.
                    button.setTouchMovedCanceled(value.as<bool>(), button.getTouchMoveCancelDistance());
                }> },
        { Type::Size, "preferedSize", set<&KIVNodeButton::setPreferredSize> },
        { Type::Float, "scaleRatio", set<&KIVNodeButton::setScaleRatio> },
        { Type::Float, "touchMoveCancelDistance",
            with<KIVNodeButton,
                [](KIVNodeButton& button, const PropertyValue& value) {
                    button.setTouchMovedCanceled(button.isTouchMoveCancel(), value.as<float>());
                }> },
        { Type::Wise, "wiseOnTouchDown", with<KIVNodeButton, setTouchSound<&KIVNodeButton::setTouchDownAudioData>> },
        { Type::Wise, "wiseOnTouchUpInside", with<KIVNodeButton, setTouchSound<&KIVNodeButton::setTouchUpInsideAudioData>> },
    },
};

}

std::span<const ClassLoader> controlLoaders()
{
    // Static, because the returned span only points to the rows. The menu needs makeMenu() and so
    // goes through loaderBy; the others use their class's create(). CellButton shares a table
    // whose setters work on KIVNodeButton.
    static constexpr ClassLoader loaders[] = {
        { "QSMenu", loaderBy<NodeLoader::layerProperties, makeMenu> },
        { "QSMenuItemImage", loaderOf<MenuItemImage, menuItem> },
        { "QSControlButton", loaderOf<ControlButton, controlButton> },
        { "CellButton", loaderOf<CellButton, nodeButton> },
        { "KIVNodeButton", loaderOf<KIVNodeButton, nodeButton> },
    };
    return loaders;
}

}
