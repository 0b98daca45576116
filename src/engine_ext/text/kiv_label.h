// One text in two layers, a front over a back, each with a bitmap font, colour and opacity of its own.
#pragma once

#include "platform/engine/text/label.h"

// Holds two child labels and works as one label towards its users. Shared settings go to both, and
// the shared getters read the front alone, which stands for the pair as long as nobody changes one
// label directly. Font, colour and opacity are set and read for each layer separately. The labels
// are created in init, and members that reach through to them must not be called before it.
class KivLabel : public vestra::Node {
public:
    static KivLabel* create();
    bool init() override;

    // Both layers
    void setString(const std::string& text);
    void setLocalizationString(const std::string& key);
    void setLocalizationModelV2(const LocalizationModelV2& model);
    void setDimensions(float width, float height);
    void setHorizontalAlignment(int alignment);
    void setReadingAlignment(int alignment); // by the script of the text
    void setVerticalAlignment(int alignment);
    void enableWrap(bool on);
    void setLineSpacing(float spacing);
    void setLineLimit(int lines);
    void setBlendFunc(const vestra::BlendFunc& blend);
    // Gives both layers the same four values, so that front and back keep the same text.
    void updatePlaceHolderContent(const std::string& a1, const std::string& a2, const std::string& a3, const std::string& a4);
    // Lets one function passed to changeAnyLabel compile for this class as well as for a plain
    // label. The argument is dropped, and the getter returns a default model.
    void setLocalizationModel(const LocalizationModel&) { } // it has none

    const std::string& getString() const { return _frontLabel->getString(); }
    const LocalizationModelV2& getLocalizationModelV2() const { return _frontLabel->getLocalizationModelV2(); }
    const LocalizationModel& getLocalizationModel() const;
    vestra::Size getDimensions() const { return _frontLabel->getDimensions(); }
    int getHorizontalAlignment() const { return _frontLabel->getHorizontalAlignment(); }
    int getVerticalAlignment() const { return _frontLabel->getVerticalAlignment(); }
    bool isWrapEnabled() const { return _frontLabel->isWrapEnabled(); }
    float getLineSpacing() const { return _frontLabel->getLineSpacing(); }
    const vestra::BlendFunc& getBlendFunc() const { return _frontLabel->getBlendFunc(); }

    // One layer
    vestra::Label* getFrontLabel() const { return _frontLabel; }
    // Fits the node's size again afterwards, as do the other setters for fonts.
    void setFrontBMFontFilePath(const std::string& path);
    void setBackBMFontFilePath(const std::string& path);
    void setFrontLocalizationFonts(const LocalizationFonts& fonts);
    void setBackLocalizationFonts(const LocalizationFonts& fonts);
    // Colour and opacity don't affect the measure, so these setters leave the node's size alone.
    void setFrontColor(const vestra::Color3B& color) { _frontLabel->setColor(color); }
    void setBackColor(const vestra::Color3B& color) { _backLabel->setColor(color); }
    void setFrontOpacity(uint8_t opacity) { _frontLabel->setOpacity(opacity); }
    void setBackOpacity(uint8_t opacity) { _backLabel->setOpacity(opacity); }

    const std::string& getFrontBMFontFilePath() const { return _frontLabel->getDefaultFont(); }
    const std::string& getBackBMFontFilePath() const { return _backLabel->getDefaultFont(); }
    const LocalizationFonts& getFrontLocalizationFonts() const { return _frontLabel->getLocalizationFonts(); }
    const LocalizationFonts& getBackLocalizationFonts() const { return _backLabel->getLocalizationFonts(); }
    const vestra::Color3B& getFrontColor() const { return _frontLabel->getColor(); }
    const vestra::Color3B& getBackColor() const { return _backLabel->getColor(); }
    uint8_t getFrontOpacity() const { return _frontLabel->getOpacity(); }
    uint8_t getBackOpacity() const { return _backLabel->getOpacity(); }

private:
    // Defined in the source file, so it can be used only there.
    template <typename Change> void changeBoth(Change change);
    // Has to follow a change that can alter a layer's measure. Changes made directly on a label
    // from getFrontLabel don't trigger it.
    void updateContentSize();

    // Null until init. These references keep the labels alive independently of the list of
    // children.
    vestra::RefPtr<vestra::Label> _backLabel, _frontLabel;
};
