// A button of the video controls: one white icon. The icons are drawn once, into a texture that all share.
#pragma once

#include "platform/engine/draw/sprite.h"
#include "platform/engine/widget/button.h"

namespace vestra {

class MediaPlayerControl : public Button {
public:
    enum Icon { Play, Stop, Pause, FullScreen, ExitFullScreen, Knob, IconCount };
    static RefPtr<SpriteFrame> frameOf(Icon icon);
    static void releaseUnusedIcons(); // when nobody shows one

    static MediaPlayerControl* create(SpriteFrame* frame);
    using Button::init;
    virtual bool init(SpriteFrame* frame);

    Size getVirtualRendererSize() const override;
    Size getNormalSize() const override;

protected:
    void onSizeChanged() override;
    void onPressStateChangedToNormal() override;
    void onPressStateChangedToPressed() override;
    void onPressStateChangedToDisabled() override;

private:
    void zoomIcon(float scale);

    RefPtr<Sprite> icon;
};

}
