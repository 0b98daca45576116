// A button with a title on a background, both of which may differ by state.
#pragma once

#include "platform/engine/draw/scale9_sprite.h"
#include "platform/engine/text/label.h"
#include "platform/engine/widget/control.h"

#include <map>
#include <optional>

namespace vestra {

// What is shown is derived: the looks are the source, and needsLayout() rewrites label and
// background from them. A text or colour set directly on the label lasts until the next layout.
class ControlButton : public ZoomingControl {
public:
    static ControlButton* create();
    bool init() override;

    // What a state lacks is taken from the normal state.
    void setTitleForState(const std::string& title, int state);
    void setTitleTTFForState(const std::string& fontName, int state);
    void setTitleTTFSizeForState(float size, int state);
    void setTitleColorForState(const Color3B& color, int state);
    void setBackgroundSpriteFrameForState(SpriteFrame* frame, int state); // null: none
    // Goes through lookOf(), so a state without a title reports the normal one, and an empty
    // string if that is missing too.
    std::string getTitleForState(int state) const { return lookOf(state).title.value_or(std::string()); }

    std::string getCurrentTitle() const { return getTitleForState(getState()); }
    Label* getTitleLabel() const { return label; }
    void setLabelAnchorPoint(const Vec2& anchor);
    // Needs the label, which init() makes.
    Vec2 getLabelAnchorPoint() const { return label->getAnchorPoint(); }

    // The models are stored and handed back; setting one causes no layout.
    void setLocalizationModel(const LocalizationModel& model) { localizationModel = model; }
    void setLocalizationModelV2(const LocalizationModelV2& model) { localizationModelV2 = model; }
    const LocalizationModel& getLocalizationModel() const { return localizationModel; }
    const LocalizationModelV2& getLocalizationModelV2() const { return localizationModelV2; }

    void setPreferredSize(const Size& size) override; // (0, 0): as large as title and background need
    void needsLayout() override;

private:
    struct Look {
        std::optional<std::string> title, fontName;
        std::optional<float> fontSize;
        std::optional<Color3B> color;
        // Two levels of absence: an unset optional falls back to the normal state, a null pointer
        // inside it means no background.
        std::optional<RefPtr<SpriteFrame>> background;
    };
    Look lookOf(int state) const;

    // Keyed by the values of Control::State; states never set have no entry.
    std::map<int, Look> looks;
    RefPtr<Label> label;
    RefPtr<Scale9Sprite> background;
    LocalizationModel localizationModel;
    LocalizationModelV2 localizationModelV2;
};

}
