// The first visit to the temple: two free digs uncover a gem, and two more taps explain the pickaxes and the boxes.
#pragma once

#include "src/activity_lib/pages/activity_page.h"
#include "src/activity_lib/temple/temple_runtime.h"

namespace actlib {

class HTemplePlayGuide : public ActivityPage {
public:
    using StepBegun = std::function<void(int step)>;

    void show(vestra::Node* parent, HTempleDelegate* host, const StepBegun& stepBegun);
    void onCollected() { scene.run("镐子获取引导"); }

private:
    void dig(const char* event, int freeDigsLeft, const char* nextFunction);

    vestra::Weak<HTempleDelegate> delegate;
};

}
