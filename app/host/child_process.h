#pragma once

#include <functional>

// Runs the function in a copy of this process, which must have no other thread yet, and waits for it. Gives its result as
// the exit status, or 128 plus the signal that ended it. The copy ends with this process, and leaves the caller's objects alone.
int runInChildProcess(const std::function<int()>& run);
