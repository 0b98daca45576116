/*
 * Manages a stack of labels in which the first is the model: new layers copy its settings, the
 * shared getters read it, and it alone shows while the optimised font is in use. Changes of model
 * or font options go to all layers, then _updateOptFont sets who is visible and updateContentSize
 * fits the node around them. Drawing order follows from the index, so reordering has to renumber
 * the layers. init adds the first label and removal refuses the last, which is why front() is used
 * without a check.
 */
#include "src/engine_ext/text/label_plus.h"

#include <algorithm>

using namespace vestra;

LabelPlus* LabelPlus::create() { return createWith<LabelPlus>(&LabelPlus::init); }

bool LabelPlus::init()
{
    if (!Node::init())
        return false;
    // Comes before the language component, whose callback reads the first label.
    addLabel(true);
    // A new language can turn the optimised font on or off, so visibility and size are worked out
    // again.
    if (const auto language = labelTexts().createLanguageComponent([this] { _updateOptFont(); }))
        addComponent(language);
    return true;
}

// --- Layers --------------------------------------------------------------------------------------------------------

void LabelPlus::addLabel(bool sync) { addLabel(Label::create(), sync); }

void LabelPlus::addLabel(Label* label, bool sync)
{
    if (!label || getLabelCount() >= mostLabels)
        return;
    if (sync)
        _SyncProperties(label);
    // The count doesn't include the new label yet: the first gets z 4, the fourth z 1, the same
    // numbers that _resetLabelsZOrder gives.
    addChild(label, mostLabels - getLabelCount());
    _labels.push_back(label);
    label->setIgnoreAnchorPointForPosition(true);
}

void LabelPlus::_SyncProperties(Label* label) const
{
    // The first layer is the source, so it has nothing to copy, nor has a label added to an empty
    // stack.
    if (_labels.empty() || label == _labels.front())
        return;
    const Label& first = *_labels.front();
    label->setBlendFunc(first.getBlendFunc());
    label->setDimensions(first.getDimensions().width, first.getDimensions().height);
    label->setAlignment(first.getHorizontalAlignment(), first.getVerticalAlignment());
    label->enableWrap(first.isWrapEnabled());
    label->setLocalizationModel(first.getLocalizationModel());
    label->setLocalizationModelV2(first.getLocalizationModelV2());
    label->setLineSpacing(first.getLineSpacing());
    label->setFontOptConfig(first.getFontOptConfig());
    // With the key, so that the layer follows a change of language too.
    label->setLocalizationString(first.getLocalizationKey());
    label->setString(first.getString());
}

void LabelPlus::removeLabel(Label* label)
{
    auto place = std::find(_labels.begin(), _labels.end(), label);
    if (place != _labels.end())
        removeLabel(static_cast<int>(place - _labels.begin()));
}

void LabelPlus::removeLabel(int index)
{
    if (getLabelCount() < 2 || !has(index))
        return;
    // Keeps the label alive until removeChild is done with it, as the next line drops the list's
    // own reference.
    RefPtr<Label> label = _labels[index];
    _labels.erase(_labels.begin() + index);
    removeChild(label, true);
    _resetLabelsZOrder();
}

void LabelPlus::moveLabelTo(int from, int to)
{
    if (!has(from) || !has(to) || from == to)
        return;
    auto first = _labels.begin() + std::min(from, to), last = _labels.begin() + std::max(from, to);
    // Shifts the layers between the two places by one. With A B C D, moving 0 to 2 gives B C A D,
    // and moving 2 to 0 gives C A B D.
    std::rotate(first, from < to ? first + 1 : last, last + 1);
    _resetLabelsZOrder();
}

void LabelPlus::_resetLabelsZOrder()
{
    for (int i = 0; i < getLabelCount(); i++)
        _labels[i]->setLocalZOrder(mostLabels - i);
}

void LabelPlus::setOffset(const Vec2& position, int index)
{
    if (has(index))
        _labels[index]->setPosition(position);
}

Vec2 LabelPlus::getOffset(int index) const { return has(index) ? _labels[index]->getPosition() : Vec2(); }

std::vector<STLabelConfig> LabelPlus::getLabelConfigs() const
{
    std::vector<STLabelConfig> configs;
    for (const auto& label : _labels) {
        configs.push_back({ label->getDefaultFont(), label->getLocalizationFonts(), label->getColor(), label->getOpacity(),
            label->getPosition() });
    }
    return configs;
}

void LabelPlus::setLabelConfigs(const std::vector<STLabelConfig>& configs)
{
    // No configs still leave one layer, which keeps its settings; six give four layers, and the
    // last two configs are ignored.
    int wanted = std::clamp(static_cast<int>(configs.size()), 1, mostLabels);
    while (getLabelCount() < wanted)
        addLabel(true);
    // Taken from the end, so the upper layers and the model stay.
    while (getLabelCount() > wanted)
        removeLabel(getLabelCount() - 1);

    for (size_t i = 0; i < std::min(configs.size(), _labels.size()); i++) {
        const STLabelConfig& config = configs[i];
        Label& label = *_labels[i];
        label.setDefaultFont(config.fontPath);
        label.setLocalizationFonts(config.fonts);
        label.setColor(config.color);
        label.setOpacity(config.opacity);
        label.setPosition(config.offset);
    }
}

// --- All layers ----------------------------------------------------------------------------------------------------

void LabelPlus::setLocalizationString(const std::string& text)
{
    for (const auto& label : _labels)
        label->setLocalizationString(text);
}

void LabelPlus::setLocalizationModelV2(const LocalizationModelV2& model)
{
    for (const auto& label : _labels)
        label->setLocalizationModelV2(model);
    // Only after the labels have the new model, because the check reads it back from the first
    // one.
    _updateOptFont();
}

void LabelPlus::setLocalizationModel(const LocalizationModel& model)
{
    for (const auto& label : _labels)
        label->setLocalizationModel(model);
    _updateOptFont();
}

void LabelPlus::setFontOptConfig(const FontOptConfig& config)
{
    for (const auto& label : _labels)
        label->setFontOptConfig(config);
    _updateOptFont();
}

void LabelPlus::_updateOptFont()
{
    bool optimised = labelTexts().getIsUseOptiomizationFont(getLocalizationModelV2(), getLocalizationModel());
    for (const auto& label : _labels)
        label->setVisible(!optimised || label == _labels.front());
    updateContentSize();
}

void LabelPlus::updateContentSize()
{
    Rect box;
    bool any = false;
    for (const auto& label : _labels) {
        if (!label->isVisible())
            continue;
        // The first visible box is taken as it is; a union with the empty starting box could
        // stretch the result to the origin.
        box = any ? box.unionWithRect(label->getBoundingBox()) : label->getBoundingBox();
        any = true;
    }
    if (box.origin != Vec2()) {
        // If the box begins at (-3, -2), all layers move by (3, 2), hidden ones too, so their
        // offsets from each other stay. A second run then finds the origin at zero and moves
        // nothing.
        for (const auto& label : _labels)
            label->setPosition(label->getPosition() - box.origin);
    }
    // Asks the base class, since this class's own getContentSize would call back into this method
    // without end.
    if (box.size != Node::getContentSize())
        setContentSize(box.size);
}

const Size& LabelPlus::getContentSize() const
{
    // Measured on demand, so changes made directly on a label count too. Even this const call can
    // therefore move the layers.
    const_cast<LabelPlus*>(this)->updateContentSize();
    return Node::getContentSize();
}
