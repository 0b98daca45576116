// The 24 figures about shown ads that both the daily user report and the retention report carry, in their common order.
#pragma once

#include <vector>

namespace tarvik {

std::vector<int> adFigures();

}
