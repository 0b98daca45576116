// Shows the loading view while sprite sheets load in the background.
#pragma once

#include "platform/engine/object/callbacks.h"
#include "platform/engine/scene/node.h"

#include <string>
#include <vector>

namespace z5 {

struct z5LoadingParams {
    vestra::Weak<vestra::Node> scene;
    std::vector<std::string> preloadRes;
    std::function<void()> finished; // Runs while the view is still on the scene.
};

class z5LoadingTool {
public:
    void startLoading(z5LoadingParams params); // With nothing to load it finishes inside this call.

private:
    void createLoadingView();
    void onLoadFinish();

    z5LoadingParams params;
    vestra::Lifetime lifetime;
};

}
