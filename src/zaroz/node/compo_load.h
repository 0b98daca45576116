// Something with a time limit, such as a request: started, asked every 0.02 s whether it is done, given up when late.
#pragma once

#include "src/zaroz/node/node_component.h"

#include <functional>

namespace zaroz {

// All four functions are needed. Of the last two, one is called for each run.
struct CompoLoadParams {
    float timeout = 0; // seconds
    std::function<bool()> isDone;
    std::function<void()> onStart;
    std::function<void()> onTimeout;
    std::function<void()> onDone;
};

class CompoLoad : public NodeComponent<CompoLoad> {
public:
    static constexpr const char* Name = "CompoLoad_";

    void setUp(const CompoLoadParams& newParams) { params = newParams; }
    void run(); // nothing while a run is on
    bool isRunning() const { return running; }

    void ReadMe(); // An example of its use, in usage_examples.cpp.

private:
    void end(int run, std::function<void()> CompoLoadParams::*report);

    CompoLoadParams params;
    int runNumber = 0; // what an earlier run has left behind does nothing
    bool running = false;
};

}
