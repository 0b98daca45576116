// The first meeting with the tile pass, in two halves that share one scene. Each shows a copy of the thing it talks about, lit
// above the shade.
#pragma once

#include "src/activity_lib/tile_pass/views/pass_item.h"

namespace actlib {

class TilePassTutorial : public ActivityPage {
public:
    explicit TilePassTutorial(TPCtlRuntime& owner) : pass(&owner) { }

    void showAtEntry(Done done); // It leads to the detail page, and calls back when that is closed.
    void showAtTrack(CtlPassItem& firstStep, vestra::Node* topArea); // It ends with the offer of the pass.

private:
    using Stage = TPCtlRuntime::TutorialStage;

    bool advance(Stage from, Stage to);

    const vestra::RefPtr<TPCtlRuntime> pass;
};

}
