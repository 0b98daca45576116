/*
 * Registers the text nodes and a sprite whose picture depends on the language. Bitmap and vector
 * labels are one class, Label, with different tables over a shared one; a KivLabel has a front and
 * a back layer, and a LabelPlus holds several labels, so their tables direct values to one part or
 * to each. Properties arrive one by one in the order of the file. Setters that depend on one
 * another, such as font name and size or the two kinds of localization, therefore look at what the
 * label already has.
 */
#include "platform/engine/file/file_utils.h"
#include "src/engine_ext/text/kiv_label.h"
#include "src/engine_ext/text/label_plus.h"
#include "src/engine_ext/text/language_choice.h"
#include "src/engine_ext/text/localization_mgr_v2.h"
#include "src/engine_ext/text/sprite_i18n.h"
#include "src/quendo/loaders/class_loaders.h"
#include "src/quendo/reader/kiv_reader.h"

#include <cstdlib>

using namespace vestra;

namespace quendo {

namespace {

using Type = PropertyType;

// An enabled text of the second kind wins over the first, whatever their order in the file.
template <typename Text> void setLocalization(Text& label, const PropertyValue& value)
{
    const auto model = value.as<LocalizationModel>();
    // The model is stored in any case, but the string changes only if this kind is enabled and no
    // enabled model of the second kind is there yet. If the second kind came first, its lanKey
    // stays; if this one came first, its key stands until setLocalizationV2 replaces it.
    label.setLocalizationModel(model);
    if (model.enabled && !label.getLocalizationModelV2().enabled)
        label.setLocalizationString(model.key);
}

template <typename Text> void setLocalizationV2(Text& label, const PropertyValue& value)
{
    // No look at the first kind is needed here, as an enabled model simply overwrites its string.
    // The model must be stored even so, because setLocalization checks it later. One that is not
    // enabled leaves the string alone.
    const auto model = value.as<LocalizationModelV2>();
    label.setLocalizationModelV2(model);
    if (model.enabled)
        label.setLocalizationString(model.lanKey);
}

template <typename Text> void setDimensions(Text& label, const PropertyValue& value)
{
    // The setter takes width and height as two arguments, which is why this property needs a
    // function of its own.
    const auto size = value.as<Size>();
    label.setDimensions(size.width, size.height);
}

// The font of the current language also shows the texts that are no keys.
template <typename Text, auto setDefaultFont, auto setFonts> void setLanguageFonts(Text& label, const PropertyValue& value)
{
    const auto fonts = value.as<LocalizationFonts>();
    // Without a font for the current language the default font stays, but the list is still stored
    // below. Both setters are template arguments, so the same code serves a Label and either layer
    // of a KivLabel.
    if (const std::string* own = chooseByLanguage(fonts.fonts, LocalizationMgrV2::getInstance()->getCurrentLanguageCode()))
        (label.*setDefaultFont)(*own);
    (label.*setFonts)(fonts);
}

void setMergedFont(Label& label, const PropertyValue& value)
{
    // The label gets what mergedFont returns for the stored name. setLayerFont does the same for
    // the two layers, while setLanguageFonts hands on its names just as as() gives them.
    label.setDefaultFont(value.getReader().mergedFont(value.as<std::string>()));
}

const PropertyTable anyLabel {
    &NodeLoader::nodeProperties,
    {
        { Type::BlendFunc, "blendFunc", set<&Label::setBlendFunc> },
        { Type::Text, "string", set<&Label::setLocalizationString> },
        { Type::Localization, "localization", with<Label, setLocalization<Label>> },
        { Type::LocalizationV2, "localizationV2", with<Label, setLocalizationV2<Label>> },
        { Type::IntegerLabeled, "horizontalAlignment", set<&Label::setHorizontalAlignment> },
        { Type::IntegerLabeled, "verticalAlignment", set<&Label::setVerticalAlignment> },
        { Type::Size, "dimensions", with<Label, setDimensions<Label>> },
        { Type::Check, "enableWrap", set<&Label::enableWrap> },
        { Type::IntegerLabeled, "readingAlignment", set<&Label::setReadingAlignment> },
        { Type::Integer, "lineLimit", set<&Label::setLineLimit> },
    },
};

// Both FontI18n entries store the list of fonts, but languageFonts also sets the default font for
// the current language at once. The entries with nothing leave the label as it is.
const PropertyTable bitmapLabel {
    &anyLabel,
    {
        { Type::FntFile, "fntFile", with<Label, setMergedFont> },
        { Type::Float, "lineSpace", set<&Label::setLineSpacing> },
        { Type::FontI18n, "fontI18n", set<&Label::setLocalizationFonts> },
        { Type::FontI18n, "languageFonts",
            with<Label, setLanguageFonts<Label, &Label::setDefaultFont, &Label::setLocalizationFonts>> },
        { Type::FontOptConfig, "fontOptConfig", set<&Label::setFontOptConfig> },
        { Type::SeparatorCheck, "isOptimized", nothing },
        { Type::FontTTF, "optimizationFont", nothing },
        { Type::FloatScale, "fontSize", nothing },
        { Type::Color3, "fontColor", nothing },
        { Type::Byte, "fontOpacity", nothing },
    },
};

// The name may come before the size. That is the quicker order: a size without a name searches the system's fonts.
void setFontName(Label& label, const PropertyValue& value)
{
    constexpr float sizeUntilGiven = 12;
    const auto name = value.as<std::string>();
    // A size that came before the name is taken over, from the true type font if it has one, else
    // from the system font. For example, a size of 30 is first kept as the system font size, and a
    // name that is an existing file then loads at 30. The fallback of 12 serves only when neither
    // size is above 0.
    const float size = label.getTrueTypeFont().size > 0 ? label.getTrueTypeFont().size : label.getSystemFontSize();
    if (FileUtils::getInstance()->isFileExist(name))
        label.setTrueTypeFont({ name, size > 0 ? size : sizeUntilGiven });
    else
        label.setSystemFontName(name);
}

void setFontSize(Label& label, const PropertyValue& value)
{
    const auto size = value.as<float>();
    // The file of the true type font tells which kind of font the label uses. If the name came
    // first, the file is already set, so it is set again with the new size: a font loaded at the
    // provisional 12 goes to 30 when the size 30 arrives.
    if (label.getTrueTypeFont().file.empty())
        label.setSystemFontSize(size);
    else
        label.setTrueTypeFont({ label.getTrueTypeFont().file, size });
}

const PropertyTable vectorLabel {
    &anyLabel,
    {
        { Type::FontTTF, "fontName", with<Label, setFontName> },
        { Type::FloatScale, "fontSize", with<Label, setFontSize> },
    },
};

// --- Texts in layers --------------------------------------------------------------------------------------------------

KivLabel* makeTwoLayers(KIVReader& reader)
{
    KivLabel* label = KivLabel::create();
    // The area is read once, at creation, so the reader must already be in the right batch area
    // when it makes the label.
    label->setMergeID(reader.getBatchAreaId());
    return label;
}

template <auto setFont> void setLayerFont(KivLabel& label, const PropertyValue& value)
{
    (label.*setFont)(value.getReader().mergedFont(value.as<std::string>()));
}

// Only the second kind of localization has an entry here, so setLocalizationV2 works without its
// partner. Fonts, colors and opacities come in pairs, one for each layer, while text, alignment
// and dimensions go to the label as a whole.
const PropertyTable twoLayers {
    &NodeLoader::nodeProperties,
    {
        { Type::BlendFunc, "blendFunc", set<&KivLabel::setBlendFunc> },
        { Type::FntFile, "frontBMFntFile", with<KivLabel, setLayerFont<&KivLabel::setFrontBMFontFilePath>> },
        { Type::FntFile, "backBMFntFile", with<KivLabel, setLayerFont<&KivLabel::setBackBMFontFilePath>> },
        { Type::Text, "string", set<&KivLabel::setLocalizationString> },
        { Type::Size, "dimensions", with<KivLabel, setDimensions<KivLabel>> },
        { Type::IntegerLabeled, "horizontalAlignment", set<&KivLabel::setHorizontalAlignment> },
        { Type::IntegerLabeled, "verticalAlignment", set<&KivLabel::setVerticalAlignment> },
        { Type::LocalizationV2, "localizationV2", with<KivLabel, setLocalizationV2<KivLabel>> },
        { Type::Check, "enableWrap", set<&KivLabel::enableWrap> },
        { Type::Float, "lineSpace", set<&KivLabel::setLineSpacing> },
        { Type::IntegerLabeled, "readingAlignment", set<&KivLabel::setReadingAlignment> },
        { Type::Integer, "lineLimit", set<&KivLabel::setLineLimit> },
        { Type::FontI18n, "frontLanguageFonts",
            with<KivLabel, setLanguageFonts<KivLabel, &KivLabel::setFrontBMFontFilePath, &KivLabel::setFrontLocalizationFonts>> },
        { Type::FontI18n, "backLanguageFonts",
            with<KivLabel, setLanguageFonts<KivLabel, &KivLabel::setBackBMFontFilePath, &KivLabel::setBackLocalizationFonts>> },
        { Type::Color3, "frontColor", set<&KivLabel::setFrontColor> },
        { Type::Color3, "backColor", set<&KivLabel::setBackColor> },
        { Type::Byte, "frontOpacity", set<&KivLabel::setFrontOpacity> },
        { Type::Byte, "backOpacity", set<&KivLabel::setBackOpacity> },
        { Type::FontI18n, "frontFontI18n", set<&KivLabel::setFrontLocalizationFonts> },
        { Type::FontI18n, "backFontI18n", set<&KivLabel::setBackLocalizationFonts> },
    },
    { Type::Color3 },
};

template <auto setter> void eachLabel(Node& node, const PropertyValue& value)
{
    // Table functions receive a plain Node, so one of another class is left untouched.
    auto* stack = dynamic_cast<LabelPlus*>(&node);
    if (!stack)
        return;
    // The setter reads the value anew for each label. Only labels that the stack holds at this
    // moment are reached; an empty stack makes this do nothing.
    for (const auto& label : RefVector<Label>(stack->getLabels()))
        setter(*label, value);
}

// "color_2" is the third label's.
template <auto method> void setOfOneLabel(Node& node, const PropertyValue& value)
{
    auto* stack = dynamic_cast<LabelPlus*>(&node);
    const std::string& name = value.getName();
    // For "color_2" the '_' is at 5, so parsing starts at 6 and gives 2. Without digits after the
    // '_' atoi gives 0, the first label. An index past the last label, such as "color_7" on three
    // labels, is ignored by the check below.
    const int index = std::atoi(name.c_str() + name.find('_') + 1);
    if (stack && index >= 0 && index < stack->getLabelCount())
        callSetter(method, *stack->getLabels()[index], value);
}

// Text, localization and configuration go to the stack itself, while blending, fonts, alignment,
// wrapping and spacing go to each of its labels. The entries "color_" and "opacity_" stand for
// names that end in a label's index; "color" and "opacity" address the stack.
const PropertyTable stackedLabels {
    &NodeLoader::nodeProperties,
    {
        { Type::BlendFunc, "blendFunc", eachLabel<set<&Label::setBlendFunc>> },
        { Type::FntFile, "fntFile", eachLabel<with<Label, setMergedFont>> },
        { Type::Text, "string", set<&LabelPlus::setLocalizationString> },
        { Type::Localization, "localization", with<LabelPlus, setLocalization<LabelPlus>> },
        { Type::LocalizationV2, "localizationV2", with<LabelPlus, setLocalizationV2<LabelPlus>> },
        { Type::IntegerLabeled, "horizontalAlignment", eachLabel<set<&Label::setHorizontalAlignment>> },
        { Type::IntegerLabeled, "verticalAlignment", eachLabel<set<&Label::setVerticalAlignment>> },
        { Type::Size, "dimensions", eachLabel<with<Label, setDimensions<Label>>> },
        { Type::Check, "enableWrap", eachLabel<set<&Label::enableWrap>> },
        { Type::Float, "lineSpace", eachLabel<set<&Label::setLineSpacing>> },
        { Type::FontI18n, "fontI18n", eachLabel<set<&Label::setLocalizationFonts>> },
        { Type::FontOptConfig, "fontOptConfig", set<&LabelPlus::setFontOptConfig> },
        { Type::LabelConfig, "labelConfig", set<&LabelPlus::setLabelConfigs> },
        { Type::Color3, "color", set<&LabelPlus::setColor> },
        { Type::Color3, "color_", setOfOneLabel<&Label::setColor> },
        { Type::Byte, "opacity", set<&LabelPlus::setOpacity> },
        { Type::Byte, "opacity_", setOfOneLabel<&Label::setOpacity> },
    },
    { Type::Color3, Type::Byte },
};

// --- Pictures by language ---------------------------------------------------------------------------------------------

void setFrames(SpriteI18n& sprite, const PropertyValue& value)
{
    const auto frames = value.as<ValueMap>();
    // The sprite keeps the pictures of all languages, while the one for the present language is
    // looked up and shown right here.
    sprite.setSpriteFrameI18n(frames);
    // Kept in a variable because names refers into it.
    const Value shown = LocalizationMgrV2::getInstance()->getLocalizationContent(frames);
    const ValueVector& names = shown.asValueVector(); // sheet, frame
    // A usable entry is a pair such as "flags.plist" and "flag_de.png". With any other count, an
    // empty frame name or a frame that is not found, the sprite keeps its present picture.
    if (names.size() != 2 || names[1].asString().empty())
        return;
    if (SpriteFrame* frame = value.getReader().getSpriteFrameByName(names[1].asString(), names[0].asString(), true))
        sprite.setSpriteFrame(frame);
}

const PropertyTable localizedSprite {
    &spriteProperties,
    { { Type::SpriteFrameI18n, "spriteFrameI18n", with<SpriteI18n, setFrames> } },
};

}

std::span<const ClassLoader> textLoaders()
{
    // QSLabelBMFont and QSLabelTTF both make a Label; the table alone decides whether font
    // properties mean a bitmap font or a true type or system font.
    static constexpr ClassLoader loaders[] = {
        { "QSLabelBMFont", loaderOf<Label, bitmapLabel> },
        { "QSLabelTTF", loaderOf<Label, vectorLabel> },
        { "QSKivLabel", loaderBy<twoLayers, makeTwoLayers> },
        { "QSLabelPlus", loaderOf<LabelPlus, stackedLabels> },
        { "QSSpriteI18n", loaderOf<SpriteI18n, localizedSprite> },
    };
    return loaders;
}

}
