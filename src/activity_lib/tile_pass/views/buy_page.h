// The offer of the premium pass.
#pragma once

#include "src/activity_lib/pages/activity_page.h"
#include "src/activity_lib/tile_pass/tile_pass_runtime.h"

namespace actlib {

struct TPUIUtils {
    static void showPage4Activate(vestra::Node* parent, TPCtlRuntime& pass); // Does nothing while the parent has one.
};

}
