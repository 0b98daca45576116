// A bar with a text such as "3/10" on it. Either node may be missing.
#pragma once

#include "platform/engine/draw/progress_timer.h"

namespace actlib {

struct KeyBar {
    vestra::Weak<vestra::ProgressTimer> bar;
    vestra::Weak<vestra::Node> label;

    void show(int value, int whole) const;
    void run(int from, int to, int whole, float seconds) const; // It speeds up towards a full bar, and else slows down.
};

}
