// A progress bar of any width. Its fill is a child that is stretched, so that both of its ends stay round.
#pragma once

#include "platform/engine/draw/progress_timer.h"

class StretchedBar : public vestra::ProgressTimer {
public:
    static constexpr int fillTag = 1;

    static StretchedBar* create() { return vestra::createWith<StretchedBar>(&StretchedBar::init); }

    void setInset(float points) { inset = points; } // Between the bar's edges and the fill.

    using Node::visit;
    void visit(vestra::Renderer* renderer, const vestra::Mat4& parentTransform, uint32_t parentFlags) override;

private:
    void stretch(vestra::Node& fill) const;

    float inset = 0;
};
