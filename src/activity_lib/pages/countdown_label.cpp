/*
 * Counts down to a moment in UTC on one or more labels. init() sets the moment and halts the
 * ticking, so start() has to follow it. Each tick goes through update(), which works out the rest
 * afresh from the clock, so late ticks don't add up to an error.
 */
#include "src/activity_lib/pages/countdown_label.h"

#include "platform/engine/action/scheduler.h"
#include "platform/engine/scene/director.h"
#include "src/kivutils/node_helpers.h"

#include <fmt/core.h>

std::string CountdownLabel::formatTimeString(float seconds)
{
    using namespace actlib;
    const auto whole = static_cast<int64_t>(std::max(seconds, 0.F));
    const int64_t hours = whole % secondsPerDay / secondsPerHour;
    // 90000 seconds give "1d 01h": one whole day, and 90000 % 86400 / 3600 = 1 hour.
    if (whole >= secondsPerDay)
        return fmt::format("{}d {:02}h", whole / secondsPerDay, hours);
    return fmt::format("{:02}:{:02}:{:02}", hours, whole % secondsPerHour / secondsPerMinute, whole % secondsPerMinute);
}

void CountdownLabel::init(vestra::Node* label, actlib::Stamp end)
{
    stop();
    endTime = end;
    if (!label)
        return;
    // Labels from earlier calls stay in the list and show the new end too.
    labels.push_back(label);
    update(0);
}

void CountdownLabel::start()
{
    if (!std::exchange(running, true))
        vestra::Director::getInstance()->getScheduler()->schedule([this](float step) { update(step); }, this, 1, false, "tick");
}

void CountdownLabel::stop()
{
    if (std::exchange(running, false))
        vestra::Director::getInstance()->getScheduler()->unscheduleAll(this);
}

void CountdownLabel::update(float)
{
    // The finish callback may drop the last reference to this object, and the labels are still
    // written after it.
    const vestra::RefPtr<Ref> stillHere = this;
    const actlib::Stamp remaining = endTime - actlib::ActivityUtils::getUTC();
    if (remaining <= 0) {
        stop();
        actlib::callIfSet(actlib::Done(onFinish));
    }
    for (const auto& label : labels)
        kivutils::setKivLabelOrLabelString(label, formatTimeString(static_cast<float>(remaining)));
}
