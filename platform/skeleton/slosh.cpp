#include "platform/skeleton/slosh.h"

#include <algorithm>
#include <cmath>

using vestra::Vec2;

namespace skeleton {

void Slosh::update(float dt, const vestra::Mat4& place)
{
    constexpr float stiffness = 260, damping = 9; // some two swings a second, still after half a second
    constexpr float drag = 0.1f; // how much of the glass's turn the liquid takes part in
    constexpr float gravity = 60000; // points a second squared; a flight across the board tilts the surface well
    constexpr float most = 0.3f;
    if (dt <= 0)
        return;

    const Vec2 newPosition { place.m[12], place.m[13] }, newVelocity = (newPosition - position) / dt;
    const float newTurn = std::atan2(place.m[1], place.m[0]);
    const float push = seen > 1 ? std::clamp((newVelocity.x - velocity.x) / dt / gravity, -most, most) : 0;
    if (seen > 0)
        angle += std::remainder(newTurn - turn, 6.2831853f) * drag;
    position = newPosition;
    velocity = newVelocity;
    turn = newTurn;
    seen = std::min(seen + 1, 2);

    for (float rest = std::min(dt, 0.1f); rest > 0; rest -= 1 / 120.f) { // short steps keep the spring calm
        const float step = std::min(rest, 1 / 120.f);
        speed -= ((angle + push) * stiffness + speed * damping) * step;
        angle = std::clamp(angle + speed * step, -most, most);
    }
    if (std::abs(angle) < 0.001f && std::abs(speed) < 0.02f)
        angle = speed = 0; // so that a glass at rest need not be drawn anew
}

// The more a glass leans, the calmer its liquid: at the lip it has to meet the stream.
float Slosh::getAngle() const
{
    constexpr float pouring = 0.6f; // cosine of the lean at which a full glass pours
    return angle * std::clamp((std::cos(turn) - pouring) / (1 - pouring), 0.f, 1.f);
}

}
