// One text in up to four layers, the first on top, each with a bitmap font, colour, opacity and offset of its own.
#pragma once

#include "platform/engine/text/label.h"

struct STLabelConfig {
    std::string fontPath = "missing-font.fnt";
    LocalizationFonts fonts;
    vestra::Color3B color { 255, 255, 255 };
    uint8_t opacity = 255;
    vestra::Vec2 offset;
};

class LabelPlus : public vestra::Node {
public:
    static constexpr int mostLabels = 4;

    static LabelPlus* create();
    bool init() override;

    // --- Layers: at least one, at most four; what would break that is ignored ---------------------------------------
    void addLabel(bool sync); // sync: with the text and settings of the first
    void addLabel(vestra::Label* label, bool sync);
    void removeLabel(vestra::Label* label);
    void removeLabel(int index);
    void moveLabelTo(int from, int to);
    int getLabelCount() const { return static_cast<int>(_labels.size()); }
    const vestra::RefVector<vestra::Label>& getLabels() const { return _labels; }

    void setOffset(const vestra::Vec2& position, int index);
    vestra::Vec2 getOffset(int index) const;
    std::vector<STLabelConfig> getLabelConfigs() const;
    void setLabelConfigs(const std::vector<STLabelConfig>& configs);

    // --- All layers -------------------------------------------------------------------------------------------------
    void setLocalizationString(const std::string& text);
    void setLocalizationModelV2(const LocalizationModelV2& model);
    void setLocalizationModel(const LocalizationModel& model);
    void setFontOptConfig(const FontOptConfig& config);
    const LocalizationModelV2& getLocalizationModelV2() const { return _labels.front()->getLocalizationModelV2(); }
    const LocalizationModel& getLocalizationModel() const { return _labels.front()->getLocalizationModel(); }
    const FontOptConfig& getFontOptConfig() const { return _labels.front()->getFontOptConfig(); }

    // The box around the visible layers; they are moved so that it begins at the node's origin.
    void updateContentSize();
    const vestra::Size& getContentSize() const override;

private:
    bool has(int index) const { return index >= 0 && index < getLabelCount(); }
    void _SyncProperties(vestra::Label* label) const;
    void _resetLabelsZOrder();
    void _updateOptFont(); // the optimised font needs no layers: only the first shows

    vestra::RefVector<vestra::Label> _labels;
};
