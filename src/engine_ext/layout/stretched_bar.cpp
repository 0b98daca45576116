#include "src/engine_ext/layout/stretched_bar.h"

#include <cmath>

using namespace vestra;

void StretchedBar::visit(Renderer* renderer, const Mat4& parentTransform, uint32_t parentFlags)
{
    if (Node* fill = getChildByTag(fillTag))
        stretch(*fill);
    ProgressTimer::visit(renderer, parentTransform, parentFlags);
}

// The least progress shows as a dot, since the fill can't be narrower than its two ends.
void StretchedBar::stretch(Node& fill) const
{
    const float height = getContentSize().height - 2 * inset, fullWidth = getContentSize().width - 2 * inset;
    const Size size { std::lerp(height, fullWidth, getPercentage() / 100), height };
    fill.setVisible(getPercentage() > 0);
    if (size == fill.getContentSize())
        return;
    fill.setContentSize(size);
    fill.setPosition(inset + size.width / 2, inset + height / 2);
}
