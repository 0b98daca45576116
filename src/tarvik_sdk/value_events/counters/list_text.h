// Writes the lists that string2Vector() reads.
#pragma once

#include <sstream>
#include <vector>

namespace ad::event {

// The separator stands only between elements: 3 and 5 with '*' become "3*5"; an empty list gives
// empty text.
template <typename T> std::string vector2StringNoParen(const std::vector<T>& list, char separator)
{
    std::ostringstream text;
    for (size_t i = 0; i < list.size(); ++i)
        (i == 0 ? text : text << separator) << list[i];
    return text.str();
}

}
