// Stands around each touch, key and text that a script hands to the game. A person's input comes inside a frame; a script's
// comes just before one, and this makes up for the difference.
#pragma once

#include "platform/engine/file/lookup_memo.h"

#include <functional>

class GameInput {
public:
    // A benchmark sets these, to add the time between them to the next frame.
    static inline std::function<void()> onBegin = [] {};
    static inline std::function<void()> onEnd = [] {};

    GameInput() { onBegin(); }
    ~GameInput() { onEnd(); }

private:
    const vestra::LookupMemo memo;
};
