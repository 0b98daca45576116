/*
 * Puts the language managers behind the interface through which the engine's labels ask for texts.
 * The type of the model decides who answers: the older model's texts come from LocalizationMgr,
 * the rest from LocalizationMgrV2. Each call fetches its manager anew and keeps no state here.
 */
#include "src/engine_ext/text/localized_texts.h"

#include "src/engine_ext/text/label_i18n_component.h"
#include "src/engine_ext/text/localization_mgr.h"
#include "src/engine_ext/text/localization_mgr_v2.h"

namespace {

struct LocalizedTexts : vestra::LabelTexts {
    // The manager asks the application for the language, so it must not be made before the first text is wanted.
    static LocalizationMgrV2& manager() { return *LocalizationMgrV2::getInstance(); }

    std::string getString(const std::string& key, const LocalizationModelV2& model) override
    {
        return manager().getString(key, model);
    }
    std::string getString(const std::string& key, const LocalizationModel& model) override
    {
        return LocalizationMgr::getInstance()->getString(key, model);
    }
    bool getIsUseOptiomizationFont(const LocalizationModelV2& modelV2, const LocalizationModel& model) override
    {
        return manager().getIsUseOptiomizationFont(modelV2, model);
    }
    bool getStringAndFont(const std::string& key, const LocalizationModelV2& modelV2, const LocalizationModel& model,
        const LocalizationFonts& fonts, std::string& text, std::string& font) override
    {
        return manager().getStringAndFont(key, modelV2, model, fonts, text, font);
    }
    std::string transormArabic(const std::string& text) override { return manager().transormArabic(text); }
    vestra::RefPtr<vestra::Component> createLanguageComponent(std::function<void()> onLanguageChanged) override
    {
        auto component = vestra::makeRef<LabelI18nComponent>();
        // The label's reaction travels inside the component, so the engine needs to know nothing
        // of the component's own type.
        component->_languageChangedCallback = std::move(onLanguageChanged);
        return component;
    }
};

}

void installLocalizedTexts()
{
    // Made on the first call and never deleted, so the pointer given to the engine stays valid; a
    // second call hands over the same object.
    static auto* texts = new LocalizedTexts;
    vestra::setLabelTexts(texts);
}
