/*
 * Builds the jump and the fall of a figure from several actions that run side by side on the same
 * node: one moves it along a curve, others bend its shape, and its drawing order changes so that
 * it passes in front or behind. The parts are tied together only by their durations, so a change
 * to one timing has to be matched in the others. The callback runs at the end of the curve.
 */
#include "src/activity_lib/lava/leaps.h"

#include "platform/engine/action/composite_actions.h"
#include "platform/engine/action/ease_actions.h"
#include "platform/engine/action/instant_actions.h"
#include "platform/engine/action/interval_actions.h"

using vestra::CallFunc;
using vestra::DelayTime;
using vestra::Sequence;
using vestra::Vec2;

namespace actlib {

namespace {

constexpr float leapTick = 0.015F;

// The second control point lies higher than the first, so the figure comes down steeply on its
// target. The easing makes it set off slowly and gain speed.
vestra::FiniteTimeAction* leapArc(Vec2 start, Vec2 target, float seconds, float easeRate)
{
    vestra::BezierConfig curve;
    curve.endPosition = target;
    curve.controlPoint1 = start + Vec2 { 0, 100 };
    curve.controlPoint2 = target + Vec2 { 0, 200 };
    return vestra::EaseIn::create(vestra::BezierTo::create(seconds, curve), easeRate);
}

}

// All times are counted in a unit that grows with the distance.
void playerJump(vestra::Node* figure, Vec2 target, Done landed)
{
    // Over a distance of 200 the unit is 0.015 seconds, and the flight of 24 units takes 0.36. The
    // lean carries the direction: 200 to the right gives -1, which turns the tilt of -15 degrees
    // into 15.
    const Vec2 start = figure->getPosition(), scale { figure->getScaleX(), figure->getScaleY() };
    const float unit = leapTick * start.distance(target) / 200, lean = (target.x - start.x) / -200;
    const auto wait = [unit](float units) { return DelayTime::create(units * unit); };
    const auto squash
        = [scale](float seconds, float x, float y) { return vestra::ScaleTo::create(seconds, x * scale.x, y * scale.y); };
    const auto tilt = [unit, lean](float units, float degrees) { return vestra::RotateTo::create(units * unit, degrees * lean); };

    figure->runAction(
        Sequence::create(DelayTime::create(leapTick), leapArc(start, target, 24 * unit, 1.6F), CallFunc::create(landed)));
    // The steps before the last flattening add up to 24 units after the first tick, which is just
    // when the flight ends. Scales are multiplied by the figure's own, so it ends at the size it
    // had.
    figure->runAction(Sequence::create(squash(leapTick, 1.1F, 0.9F), squash(6 * unit, 0.85F, 1.15F), squash(10 * unit, 1, 1),
        wait(5), squash(3 * unit, 0.85F, 1.15F), squash(2 * unit, 1.05F, 0.95F), squash(unit, 1, 1)));
    figure->runAction(Sequence::create(tilt(4, -15), tilt(17, 0), wait(4), tilt(4, -7), tilt(3, 3), tilt(2, 0)));
    figure->runAction(
        Sequence::create(wait(18), CallFunc::create([figure] { figure->setLocalZOrder(figure->getLocalZOrder() - 5000); })));
}

void dropPlayer(vestra::Node* figure, Vec2 target, Done landed)
{
    const Vec2 start = figure->getPosition();
    // Over a distance of 120 the unit is 0.015 seconds: the figure hesitates for 0.09 and then
    // falls for 0.36.
    const float unit = leapTick * start.distance(target) / 120;
    figure->setLocalZOrder(figure->getLocalZOrder() + 10000);
    figure->runAction(
        Sequence::create(DelayTime::create(6 * unit), leapArc(start, target, 24 * unit, 1.8F), CallFunc::create(landed)));
    figure->runAction(Sequence::create(vestra::SkewTo::create(6 * unit, 1.15F, 0.9F),
        vestra::SkewTo::create(2 * unit, 0.8F, 1.2F), vestra::SkewTo::create(6 * unit, 1, 1)));
}

}
