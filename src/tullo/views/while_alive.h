// For functions that scenes, timers and other views keep: they do nothing once the view is gone, and keep it as long as they run.
#pragma once

#include "platform/engine/object/ref.h"

#include <concepts>

namespace tullo {

template <typename View, typename Function> auto whileAlive(View* view, Function function)
{
    return [ view = vestra::Weak<View>(view), function = std::move(function) ](
        auto&&... arguments) requires std::invocable<const Function&, decltype(arguments)...>
    {
        if (const vestra::RefPtr<View> kept = view.get())
            function(std::forward<decltype(arguments)>(arguments)...);
    };
}

}
