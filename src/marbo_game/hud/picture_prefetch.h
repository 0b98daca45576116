// Loads the pictures of the screens after a level while the player is still thinking, so that a win does not stall on them.
// They are listed in prefetch.json, where "{language}" stands for the language's code.
#pragma once

#include "platform/engine/object/callbacks.h"

#include <deque>
#include <string>

namespace z5 {

class PicturePrefetch {
public:
    void start();

private:
    void loadNext();

    std::deque<std::string> waiting;
    vestra::Lifetime run;
};

}
