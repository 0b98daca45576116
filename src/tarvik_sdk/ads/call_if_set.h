#pragma once

namespace ad {

// Calls a copy, because the callback may replace itself.
template <typename Function, typename... Arguments> void callIfSet(Function callback, const Arguments&... arguments)
{
    if (callback)
        callback(arguments...);
}

}
