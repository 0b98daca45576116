/*
 * Registers check boxes, sliders, edit boxes, progress timers and video players. The first three
 * build on the widget table, the other two directly on that of plain nodes. Pictures come as lists
 * that loadPictures deals out to the loading methods of a widget, and callbacks are resolved by
 * name through PropertyValue::callback before they are attached. Where an object needs more than
 * plain creation, a make function prepares it before its properties are applied.
 */
#include "platform/engine/widget/button.h"
#include "src/engine_ext/control/kiv_edit_box.h"
#include "src/engine_ext/text/localization_mgr_v2.h"
#include "src/engine_ext/video/media_player.h"
#include "src/quendo/loaders/class_loaders.h"

using namespace vestra;

namespace quendo {

namespace {

using Type = PropertyType;

// The number stored for "bright" is used as a switch: 0 turns it off and any other value turns it
// on.
const PropertyTable widget {
    &NodeLoader::nodeProperties,
    {
        { Type::IntegerLabeled, "bright",
            with<Widget, [](Widget& widget, const PropertyValue& value) { widget.setBright(value.as<int>() != 0); }> },
    },
};

// One picture of the list for each operation; a list that is too short is an error.
template <typename Class, auto... load> void loadPictures(Node& node, const PropertyValue& value)
{
    auto* target = dynamic_cast<Class*>(&node);
    if (!target)
        return;
    // The list is read once and dealt out by position. For the backgrounds of a check box, frames
    // 0, 1 and 2 go to the normal, selected and disabled methods in turn; further frames are
    // ignored.
    const auto frames = value.as<std::vector<FramePath>>();
    size_t next = 0;
    auto loadOne = [&](auto method) {
        // The fold over the comma runs the methods from left to right, so their order in the
        // template arguments must match the order of the list. at() throws on a list that is too
        // short, after the earlier pictures have been loaded.
        const FramePath& frame = frames.at(next++);
        (target->*method)(frame.path, frame.isFrameName ? Widget::FrameName : Widget::File);
    };
    (loadOne(load), ...);
}

// --- Check boxes and sliders ------------------------------------------------------------------------------------------

const PropertyTable checkBox {
    &widget,
    {
        { Type::FrameSet, "backgrounds",
            loadPictures<CheckBox, &CheckBox::loadTextureBackGround, &CheckBox::loadTextureBackGroundSelected,
                &CheckBox::loadTextureBackGroundDisabled> },
        { Type::FrameSet, "frontCross",
            loadPictures<CheckBox, &CheckBox::loadTextureFrontCross, &CheckBox::loadTextureFrontCrossDisabled> },
        { Type::Check, "isSelected", set<&CheckBox::setSelected> },
        { Type::Callbacks, "clickEvent",
            with<CheckBox,
                [](CheckBox& box, const PropertyValue& value) {
                    // With no name or no target nothing is attached. If there is a name but nobody
                    // has a handler for it, the optional holds an empty handler, and that is still
                    // passed on.
                    if (auto handler = value.callback(&KIVSelectorResolver::onResolveKIVUICheckBoxSelector))
                        box.addEventListener(*handler);
                }> },
    },
};

Slider* makeSlider(KIVReader&)
{
    Slider* slider = Slider::create();
    // The slider keeps the size it is given instead of taking that of its picture.
    slider->ignoreContentAdaptWithSize(false);
    return slider;
}

const PropertyTable slider {
    &widget,
    {
        { Type::FrameSet, "bar", loadPictures<Slider, &Slider::loadBarTexture, &Slider::loadProgressBarTexture> },
        { Type::FrameSet, "ball", // the first picture serves all states
            [](Node& node, const PropertyValue& value) {
                // Each call starts counting at the first frame again, so one picture is enough. A
                // single call with the three methods would demand three pictures.
                loadPictures<Slider, &Slider::loadSlidBallTextureNormal>(node, value);
                loadPictures<Slider, &Slider::loadSlidBallTexturePressed>(node, value);
                loadPictures<Slider, &Slider::loadSlidBallTextureDisabled>(node, value);
            } },
        { Type::Percent, "percent", set<&Slider::setPercent> },
        { Type::Callbacks, "valueEvent",
            with<Slider,
                [](Slider& slider, const PropertyValue& value) {
                    if (auto handler = value.callback(&KIVSelectorResolver::onResolveKIVUISliderSelector))
                        slider.addEventListener(*handler);
                }> },
    },
};

// --- Edit boxes -------------------------------------------------------------------------------------------------------

KIVEditBox* makeEditBox(KIVReader&) { return createWith<KIVEditBox>(&KIVEditBox::init); }

template <auto setEvent> void setEditEvent(KIVEditBox& box, const PropertyValue& value)
{
    // The resolver's handler takes a sender and an event, but an edit box callback has only a
    // sender, so the two are joined here. The delegate setter is a template argument, which lets
    // text changes and return share this code.
    const auto handler = value.callback(&KIVSelectorResolver::onResolveKIVUIEditBoxSelector);
    if (!handler)
        return;
    // Stays empty when nobody has the handler. Wrapping an empty handler in the lambda would give
    // a callback that looks set but has nothing to call. The lambda holds its own copy of the
    // handler, as it outlives this function.
    KIVEditBoxDelegate::Callback callback;
    if (*handler)
        callback = [handler = *handler](Ref* sender) { handler(sender, 0); };
    (box.getEvents().*setEvent)(callback);
}

void setPassword(KIVEditBox& box, const PropertyValue& value)
{
    constexpr int password = 0;
    // A false value leaves the input flag as it is; it does not set another one.
    if (value.as<bool>())
        box.setInputFlag(password);
}

void setLocalizedHint(KIVEditBox& box, const PropertyValue& value)
{
    // The box receives the finished text, not the model, so the hint is fixed in the language that
    // applies while the file is loaded.
    box.setPlaceHolder(LocalizationMgrV2::getInstance()->getString(value.as<LocalizationModelV2>()));
}

// "placeHolder" appears twice and the type tells the two apart: a plain string is shown as it is,
// a localized one is looked up first. The font size is cut to a whole number, so 17.9 becomes 17.
const PropertyTable editBox {
    &widget,
    {
        { Type::String, "placeHolder", set<&KIVEditBox::setPlaceHolder> },
        { Type::LocalizationV2, "placeHolder", with<KIVEditBox, setLocalizedHint> },
        { Type::FontTTF, "placeholderFontName", set<&KIVEditBox::setPlaceholderFontName> },
        { Type::Integer, "placeholderFontSize", set<&KIVEditBox::setPlaceholderFontSize> },
        { Type::Color4, "placeholderFontColor", set<&KIVEditBox::setPlaceholderFontColor> },
        { Type::String, "text", set<&KIVEditBox::setText> },
        { Type::IntegerLabeled, "inputMode", set<&KIVEditBox::setInputMode> },
        { Type::FontTTF, "fontName", set<&KIVEditBox::setFontName> },
        { Type::Check, "password", with<KIVEditBox, setPassword> },
        { Type::FrameSet, "background", loadPictures<KIVEditBox, &KIVEditBox::loadBackgroundTexture> },
        { Type::Color4, "fontColor", set<&KIVEditBox::setFontColor> },
        { Type::FloatScale, "fontSize",
            with<KIVEditBox,
                [](KIVEditBox& box, const PropertyValue& value) { box.setFontSize(static_cast<int>(value.as<float>())); }> },
        { Type::Float, "insetLeft", set<&KIVEditBox::setInsetLeft> },
        { Type::Float, "insetRight", set<&KIVEditBox::setInsetRight> },
        { Type::Float, "insetTop", set<&KIVEditBox::setInsetTop> },
        { Type::Float, "insetBottom", set<&KIVEditBox::setInsetBottom> },
        { Type::Integer, "maxLength", set<&KIVEditBox::setMaxLength> },
        { Type::Callbacks, "textChangedEvent", with<KIVEditBox, setEditEvent<&KIVEditBoxDelegate::setTextChangeEvent>> },
        { Type::Callbacks, "returnEvent", with<KIVEditBox, setEditEvent<&KIVEditBoxDelegate::setReturnEvent>> },
    },
};

// --- Progress bars and videos -----------------------------------------------------------------------------------------

ProgressTimer* makeProgressTimer(KIVReader&) { return ProgressTimer::create(Sprite::create()); }

void setProgressType(ProgressTimer& timer, const PropertyValue& value)
{
    // Numbers other than those of RADIAL and BAR are dropped before the cast, and the timer keeps
    // its type.
    const int type = value.as<int>();
    if (type == ProgressTimer::RADIAL || type == ProgressTimer::BAR)
        timer.setType(static_cast<ProgressTimer::Type>(type));
}

// makeProgressTimer starts with an empty sprite, so that the timer exists before its picture is
// known; "displayFrame" then replaces that sprite.
const PropertyTable progressTimer {
    &NodeLoader::nodeProperties,
    {
        { Type::IntegerLabeled, "type", with<ProgressTimer, setProgressType> },
        { Type::Point, "midpoint", set<&ProgressTimer::setMidpoint> },
        { Type::Point, "barChangeRate", set<&ProgressTimer::setBarChangeRate> },
        { Type::Float, "percentage", set<&ProgressTimer::setPercentage> },
        { Type::SpriteFrame, "displayFrame",
            with<ProgressTimer,
                [](ProgressTimer& timer, const PropertyValue& value) {
                    // Without a frame the timer keeps its present sprite.
                    if (auto* frame = value.as<SpriteFrame*>())
                        timer.setSprite(Sprite::createWithSpriteFrame(frame));
                }> },
    },
};

// Only the aspect ratio and full screen settings reach the player; "autoPlay" does not start it
// from here.
const PropertyTable videoPlayer {
    &NodeLoader::nodeProperties,
    {
        { Type::Check, "keepAspectRatio", set<&MediaPlayer::setKeepAspectRatioEnabled> },
        { Type::Check, "fullScreen", set<&MediaPlayer::setFullScreenEnabled> }, { Type::Check, "autoPlay", nothing },
        { Type::SkelFrame, "frame", nothing }, { Type::VideoConfig, "videoConfig", nothing }, // of timelines
    },
};

}

std::span<const ClassLoader> widgetLoaders()
{
    // The slider, edit box and progress timer have makers of their own; the other two classes are
    // created by loaderOf. The array is static because the returned span points into it.
    static constexpr ClassLoader loaders[] = {
        { "QSProgressTimer", loaderBy<progressTimer, makeProgressTimer> },
        { "UICheckBox", loaderOf<CheckBox, checkBox> },
        { "UISlider", loaderBy<slider, makeSlider> },
        { "UIEditBox", loaderBy<editBox, makeEditBox> },
        { "QSVideoPlayer", loaderOf<MediaPlayer, videoPlayer> },
    };
    return loaders;
}

}
