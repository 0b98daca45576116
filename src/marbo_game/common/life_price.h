// What it costs to fill up the lives, on the home page, before a level and in the team's popups.
#pragma once

namespace z5 {

inline constexpr int lifeRefillPrice = 900;

}
