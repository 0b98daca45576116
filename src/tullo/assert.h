// A failed check is logged, and the caller goes on: the board never stops the game.
#pragma once

#include <string_view>

namespace tullo {

bool tlo_assert(bool condition, std::string_view message); // the condition, for an early return

}
