// The two views that any purchase may ask for. A null parent is the running scene.
#pragma once

#include "src/kivutils/script_scene.h"

namespace z5 {

class iapViewController {
public:
    void showWaitingView(vestra::Node* parent); // There is only one at a time.
    void closeWaitingView();
    void showPurchaseResultLayer(vestra::Node* parent);
    static void unloadRes();

private:
    kivutils::ScriptScene waitingView;
};

}
