// The temple's icon on the home page. It counts the boxes that wait, and a tap on it starts the round.
#pragma once

#include "src/activity_lib/pages/base_entry.h"
#include "src/activity_lib/temple/temple_runtime.h"

namespace actlib {

class HTempleEntry : public ALBaseEntry {
    void setZappetVars() override;
    void onTapped() override;
    int secondsLeftToPlay() override { return temple().secondsLeftToShow(); }
    HTempleRunTime& temple() const { return static_cast<HTempleRunTime&>(*runtime); }
};

}
