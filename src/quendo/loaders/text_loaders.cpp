#include "platform/engine/file/file_utils.h"
#include "platform/engine/text/label.h"
#include "src/quendo/loaders/class_loaders.h"
#include "src/quendo/reader/kiv_reader.h"

using namespace vestra;

namespace quendo {

namespace {

using Type = PropertyType;

// An enabled text of the second kind wins over the first, whatever their order in the file.
void setLocalization(Label& label, const PropertyValue& value)
{
    const auto model = value.as<LocalizationModel>();
    label.setLocalizationModel(model);
    if (model.enabled && !label.getLocalizationModelV2().enabled)
        label.setLocalizationString(model.key);
}

void setLocalizationV2(Label& label, const PropertyValue& value)
{
    const auto model = value.as<LocalizationModelV2>();
    label.setLocalizationModelV2(model);
    if (model.enabled)
        label.setLocalizationString(model.lanKey);
}

const PropertyTable anyLabel {
    &NodeLoader::nodeProperties,
    {
        { Type::BlendFunc, "blendFunc", set<&Label::setBlendFunc> },
        { Type::Text, "string", set<&Label::setLocalizationString> },
        { Type::Localization, "localization", with<Label, setLocalization> },
        { Type::LocalizationV2, "localizationV2", with<Label, setLocalizationV2> },
        { Type::IntegerLabeled, "horizontalAlignment", set<&Label::setHorizontalAlignment> },
        { Type::IntegerLabeled, "verticalAlignment", set<&Label::setVerticalAlignment> },
        { Type::Size, "dimensions",
            with<Label,
                [](Label& label, const PropertyValue& value) {
                    const auto size = value.as<Size>();
                    label.setDimensions(size.width, size.height);
                }> },
        { Type::Check, "enableWrap", set<&Label::enableWrap> },
    },
};

const PropertyTable bitmapLabel {
    &anyLabel,
    {
        { Type::FntFile, "fntFile",
            with<Label,
                [](Label& label, const PropertyValue& value) {
                    label.setDefaultFont(value.getReader().mergedFont(value.as<std::string>()));
                }> },
        { Type::Float, "lineSpace", set<&Label::setLineSpacing> },
        { Type::FontI18n, "fontI18n", set<&Label::setLocalizationFonts> },
        { Type::FontOptConfig, "fontOptConfig", set<&Label::setFontOptConfig> },
        { Type::SeparatorCheck, "isOptimized", nothing },
        { Type::FontTTF, "optimizationFont", nothing },
        { Type::FloatScale, "fontSize", nothing },
        { Type::Color3, "fontColor", nothing },
        { Type::Byte, "fontOpacity", nothing },
    },
};

void setFontName(Label& label, const PropertyValue& value)
{
    const auto name = value.as<std::string>();
    if (FileUtils::getInstance()->isFileExist(name))
        label.setTrueTypeFont({ name, label.getTrueTypeFont().size });
    else
        label.setSystemFontName(name);
}

void setFontSize(Label& label, const PropertyValue& value)
{
    const auto size = value.as<float>();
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

}

std::span<const ClassLoader> textLoaders()
{
    static constexpr ClassLoader loaders[] = {
        { "QSLabelBMFont", loaderOf<Label, bitmapLabel> },
        { "QSLabelTTF", loaderOf<Label, vectorLabel> },
    };
    return loaders;
}

}
