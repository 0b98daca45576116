/*
 * Keeps two labels showing the same text and fits the node's size around them. Shared settings go
 * through changeBoth, which changes both labels and then measures; settings of one layer go
 * straight to its label and, where they can alter its measure, are followed by the same measuring.
 * init creates the labels, so it has to succeed before other calls reach them.
 */
#include "src/engine_ext/text/kiv_label.h"

#include <algorithm>

using namespace vestra;

KivLabel* KivLabel::create() { return createWith<KivLabel>(&KivLabel::init); }

bool KivLabel::init()
{
    if (!Node::init())
        return false;
    _backLabel = Label::create();
    _frontLabel = Label::create();
    int z = 1;
    // The back layer gets z 1 and the front z 2, so the front is drawn over it.
    for (Label* label : { _backLabel.get(), _frontLabel.get() }) {
        label->setIgnoreAnchorPointForPosition(true);
        addChild(label, z++);
    }
    return true;
}

// The larger width and the larger height, even when they come from different layers.
void KivLabel::updateContentSize()
{
    const Size &front = _frontLabel->getContentSize(), &back = _backLabel->getContentSize();
    // A front of 100 by 20 over a back of 90 by 24 gives 100 by 24.
    setContentSize({ std::max(front.width, back.width), std::max(front.height, back.height) });
}

// Calls the function twice, so it must not use up what it captures. The size is taken after both
// calls; earlier it would mix one new layer with one old.
template <typename Change> void KivLabel::changeBoth(Change change)
{
    change(*_frontLabel);
    change(*_backLabel);
    updateContentSize();
}

void KivLabel::setString(const std::string& text)
{
    changeBoth([&](Label& label) { label.setString(text); });
}

void KivLabel::setLocalizationString(const std::string& key)
{
    changeBoth([&](Label& label) { label.setLocalizationString(key); });
}

void KivLabel::setLocalizationModelV2(const LocalizationModelV2& model)
{
    changeBoth([&](Label& label) { label.setLocalizationModelV2(model); });
}

void KivLabel::setDimensions(float width, float height)
{
    changeBoth([&](Label& label) { label.setDimensions(width, height); });
}

void KivLabel::setHorizontalAlignment(int alignment)
{
    changeBoth([&](Label& label) { label.setHorizontalAlignment(alignment); });
}

void KivLabel::setReadingAlignment(int alignment)
{
    changeBoth([&](Label& label) { label.setReadingAlignment(alignment); });
}

void KivLabel::setVerticalAlignment(int alignment)
{
    changeBoth([&](Label& label) { label.setVerticalAlignment(alignment); });
}

void KivLabel::enableWrap(bool on)
{
    changeBoth([&](Label& label) { label.enableWrap(on); });
}

void KivLabel::setLineSpacing(float spacing)
{
    changeBoth([&](Label& label) { label.setLineSpacing(spacing); });
}

void KivLabel::setLineLimit(int lines)
{
    changeBoth([&](Label& label) { label.setLineLimit(lines); });
}

void KivLabel::setBlendFunc(const BlendFunc& blend)
{
    changeBoth([&](Label& label) { label.setBlendFunc(blend); });
}

void KivLabel::updatePlaceHolderContent(
    const std::string& a1, const std::string& a2, const std::string& a3, const std::string& a4)
{
    _frontLabel->updatePlaceHolderContent(a1, a2, a3, a4);
    _backLabel->updatePlaceHolderContent(a1, a2, a3, a4);
}

const LocalizationModel& KivLabel::getLocalizationModel() const
{
    // Static, because the caller gets a reference that must outlive the call.
    static const LocalizationModel none;
    return none;
}

void KivLabel::setFrontBMFontFilePath(const std::string& path)
{
    // Another font can change the measure of the text, so the node is fitted again.
    _frontLabel->setDefaultFont(path);
    updateContentSize();
}

void KivLabel::setBackBMFontFilePath(const std::string& path)
{
    _backLabel->setDefaultFont(path);
    updateContentSize();
}

void KivLabel::setFrontLocalizationFonts(const LocalizationFonts& fonts)
{
    _frontLabel->setLocalizationFonts(fonts);
    updateContentSize();
}

void KivLabel::setBackLocalizationFonts(const LocalizationFonts& fonts)
{
    // The back can be the larger layer, so its fonts count for the node's size as much as the
    // front's.
    _backLabel->setLocalizationFonts(fonts);
    updateContentSize();
}
