/*
 * Counts a label up or down by a fixed step per update, so the pace follows the number of frames
 * and not the time passed in.
 */
#include "src/engine_ext/text/number_increase.h"

#include "platform/base/device.h"
#include "platform/engine/scene/director.h"
#include "src/engine_ext/text/any_label.h"

#include <cmath>

namespace kivaction {

LbNumberIncrease* LbNumberIncrease::create(float duration, int start, int end)
{
    return vestra::createWith<LbNumberIncrease>(&LbNumberIncrease::init, duration, start, end);
}

bool LbNumberIncrease::init(float duration, int newStart, int newEnd)
{
    if (!initWithDuration(duration))
        return false;
    start = newStart;
    end = newEnd;
    frames = 0;
    // From 0 to 300 in one second at 60 frames a second is 300 / 60 = 5 per frame. The difference
    // is taken in 64 bits because two distant ints could overflow.
    perFrame = static_cast<float>(static_cast<int64_t>(end) - start)
        / (duration / vestra::Director::getInstance()->getFrameInterval());
    return true;
}

void LbNumberIncrease::startWithTarget(vestra::Node* target)
{
    ActionInterval::startWithTarget(target);
    show(start);
}

void LbNumberIncrease::update(float)
{
    frames++;
    // Computed from the frame count each time, so rounding errors do not add up.
    show(os::toInt(std::fma(perFrame, static_cast<float>(frames), static_cast<float>(start))));
}

void LbNumberIncrease::stop()
{
    // The steps may miss the end, so it is set outright, also when the action is stopped early.
    show(end);
    ActionInterval::stop();
    frames = 0;
}

void LbNumberIncrease::show(int number)
{
    changeAnyLabel(getTarget(), [text = std::to_string(number)](auto& label) { label.setString(text); });
}

}
