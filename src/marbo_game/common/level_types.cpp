/*
 * Maps difficulty codes to fixed Chinese labels; the default covers every value outside the three
 * named.
 */
#include "src/marbo_game/common/level_types.h"

namespace z5 {

const char* difficultyName(z5GameHardType type)
{
    switch (type) {
    case z5GameHardType::normal: return "普通";
    case z5GameHardType::hard: return "困难";
    case z5GameHardType::superHard: return "超困难";
    default: return "";
    }
}

}
