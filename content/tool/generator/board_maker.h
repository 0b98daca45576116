// Makes a board to a plan. It starts from chance and swaps units as long as that brings the grade nearer to the plan's.
#pragma once

#include "content/tool/generator/plan.h"
#include "content/tool/levels_text.h"

#include <random>

namespace content {

Board makeBoard(const Plan& plan, bool bags, std::mt19937& random);

}
