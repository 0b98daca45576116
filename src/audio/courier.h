// Takes calls from the sound engine's threads to the engine thread. Once it is closed or gone, they are dropped.
#pragma once

#include "platform/engine/action/scheduler.h"

#include <memory>

class Courier {
public:
    // A function for any thread; the receiver runs on the engine thread.
    template <typename Receiver> auto deliverTo(Receiver receiver) const
    {
        return [receiver, open = watch()](auto... arguments) {
            vestra::runOnEngineThread([=] {
                if (!open.expired())
                    receiver(arguments...);
            });
        };
    }

    std::weak_ptr<bool> watch() const { return open; } // expires with it
    void close() { open.reset(); }

private:
    std::shared_ptr<bool> open = std::make_shared<bool>();
};
