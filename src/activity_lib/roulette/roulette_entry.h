// The wheel's entry on the home page.
#pragma once

#include "src/activity_lib/roulette/roulette_layer.h"

// Any button in the icon's scene opens the wheel, whatever its name. The empty callback means that
// nobody is told when this visit ends.
class QebRouletteUI : public RouletteLayer {
public:
    static QebRouletteUI* create() { return vestra::createWith<QebRouletteUI>(&QebRouletteUI::init); }
    static QebRouletteUI* Layer(RouletteSystem* system)
    {
        return load<QebRouletteUI>("QebRouletteUI", "qebMap_luckspin_icon.quendo", system);
    }

private:
    void onButton(const std::string&) override { system->showPopupView({}); }
};

using QebRouletteUILoader = RouletteLoader<QebRouletteUI>;
