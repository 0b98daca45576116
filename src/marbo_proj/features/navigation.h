// Where the player is.
#pragma once

namespace z5 {

enum class z5SceneType { none, home, level };
enum class z5NavTabType { none, shop, rank, home, guild, cards }; // There is no tab while a level is shown.

}
