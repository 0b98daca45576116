// Where the statistics say that coins and lives came from, when the guild or the profile changes them.
#pragma once

#include "src/marbo_game/common/assets.h"

namespace z5 {

constexpr z5GameEventPlacement guildCoinsGained { 18 }, guildCoinsSpent { 19 }, guildLives { 20 };

}
