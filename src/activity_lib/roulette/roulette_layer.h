// What the three screens of the wheel share. Each is the root of its scene file, and its buttons call it by name.
#pragma once

#include "src/activity_lib/pages/activity_page.h"
#include "src/activity_lib/roulette/roulette_system.h"
#include "src/kivutils/qcore_layer.h"

template <typename Screen> using RouletteLoader = quendo::LoaderOf<Screen, quendo::LayerLoader>;

class RouletteLayer : public kivutils::QCoreLayer {
public:
    quendo::ControlHandler onResolveKIVQSControlSelector(vestra::Ref* target, const char* name) override;

protected:
    // Null for a missing file, or one whose root is of another class.
    template <typename Screen> static Screen* load(const char* className, const std::string& file, RouletteSystem* system)
    {
        return dynamic_cast<Screen*>(loadWith(vestra::makeRef<RouletteLoader<Screen>>(), className, file, system));
    }

    static void playOn(vestra::Node* layer, const std::string& timeline);
    static void showPrize(kivutils::QCoreLayer* layer, const RouletteConf::Slot& slot);
    void showPartnerPrize(vestra::Node* layer, const RouletteConf::Slot& slot) const;

    virtual void onButton(const std::string& callback) = 0; // Not called once the system has gone.

    vestra::Weak<RouletteSystem> system;

private:
    static RouletteLayer* loadWith(quendo::NodeLoader*, const char* className, const std::string& file, RouletteSystem*);
};
