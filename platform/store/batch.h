// While a batch lives, what its thread writes into a store belongs together: after a kill all of it is there, or none.
// It can be read at once, as always. Batches nest, and the outermost one counts.
//
// Keep a batch short, since what other threads write into the same store meanwhile also waits for its end.
#pragma once

#include <functional>

namespace kv {

class Batch {
public:
    Batch();
    ~Batch();
    Batch(const Batch&) = delete;

    static bool isOpen(); // In the calling thread.
    static void whenStored(std::function<void()> step); // Runs once all is stored, never if that fails; without a batch at once.
};

}
