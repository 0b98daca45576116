/*
 * Turns the events of a control into press and release timelines and a delayed click callback. A
 * press notes where the button is; a release inside clicks unless the button has travelled too far
 * since, as it does in a scrolled list. The click shuts off touches first and calls back a moment
 * later, and the owner must enable the button again.
 */
#include "src/kivutils/qcore_btn.h"

#include "platform/engine/draw/particle_system.h"
#include "platform/engine/widget/control.h"

#include <cmath>

using namespace vestra;

namespace kivutils {

namespace {
constexpr float farthest = 50; // that a button may have moved with its list and still be clicked
constexpr const char* outsideTimeline = "tap copy";
}

QCoreBtn* QCoreBtn::Layer(const std::string& path) { return dynamic_cast<QCoreBtn*>(QCoreLayer::Layer(path)); }

void QCoreBtn::setTimelines(const char* press, const char* release)
{
    pressTimeline = press;
    releaseTimeline = release;
}

void QCoreBtn::onNodeLoaded(Node*, quendo::NodeLoader*)
{
    touchEnable = true;
    setTimelines("tap", "release");
}

quendo::ControlHandler QCoreBtn::onResolveKIVQSControlSelector(Ref* target, const char* name)
{
    if (target != this || name != std::string("OnClickQSBButton"))
        return {};
    // The handler may outlast the button, so it holds it weakly, and strongly just for the call,
    // in which the button may be removed.
    return [self = Weak<QCoreBtn>(this)](Ref* sender, int event) {
        if (const RefPtr<QCoreBtn> button = self.get())
            button->OnClickQSBButton(sender, event);
    };
}

void QCoreBtn::OnClickQSBButton(Ref* sender, int event)
{
    if (const auto* control = dynamic_cast<Node*>(sender))
        lastTag = control->getTag();
    if (!touchEnable)
        return;
    switch (event) {
    case Control::TouchDown:
        endPlayed = false;
        playAnim(pressTimeline);
        pressPosition = convertToWorldSpace({});
        break;
    case Control::DragExit: break;
    case Control::TouchUpInside: {
        playEnd(releaseTimeline);
        // The button's own movement counts, not the finger's. After a scroll by 60 the release
        // timeline plays but there is no click, and touches stay enabled; exactly 50 still clicks.
        const Vec2 way = convertToWorldSpace({}) - pressPosition;
        if (std::abs(way.x) > farthest || std::abs(way.y) > farthest)
            break;
        // Set before the delay, so a second tap within the 0.02 seconds cannot click again.
        touchEnable = false;
        scheduleOnce([this](float dt) { clickBtnSechel(dt); }, 0.02f, "clickBtnSechel");
        break;
    }
    // A duration of 0 counts as a missing timeline, and the release one plays instead.
    case Control::TouchUpOutside: playEnd(getAnimTime(outsideTimeline) != 0 ? outsideTimeline : releaseTimeline); break;
    default: playEnd(releaseTimeline);
    }
}

void QCoreBtn::playEnd(const std::string& timeline)
{
    if (!std::exchange(endPlayed, true))
        playAnim(timeline);
}

void QCoreBtn::clickBtnSechel(float)
{
    if (const auto callback = clickCallback)
        callback(this, lastTag);
}

void QCoreBtn::clScheduOnce(float delay)
{
    // Neither looks at touchEnable nor changes it, so this click also comes through while touches
    // are off.
    auto click = [this](float) {
        if (const auto callback = clickCallback)
            callback(this, -1);
    };
    scheduleOnce(click, delay, "scheduOnce");
}

void QCoreBtn::resetParticle(const std::string& outlet)
{
    if (ParticleSystemQuad* particles = getParticle(outlet))
        particles->resetSystem();
}

}
