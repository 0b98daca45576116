// The board's log tag, and its check: what fails is logged, and the caller goes on. The board never stops the game.
#pragma once

#include <string_view>

namespace tullo {

inline constexpr const char* logTag = "图洛默认TAG";

bool tlo_assert(bool condition, std::string_view message); // the condition, for an early return

}
