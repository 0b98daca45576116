// The Magic Cauldron in the whole game, for a player who knows the secret order.
#pragma once

#include "src/activity_lib/cauldron/views/shelf_row.h"
#include "src/activity_lib/pages/effects.h"
#include "src/kivutils/node_helpers.h"
#include "src/marbo_proj/activities/activity_manager.h"
#include "tests/marbo_proj/support/played_project.h"

namespace z5 {

class PlayedCauldron : public virtual PlayedProject {
protected:
    static constexpr double wednesdayNoon = 1772625600;

    PlayedCauldron()
    {
        allowedOffer = "MagicCauldron";
        os::clock::freeze(wednesdayNoon);
    }

    // The potion of this colour that stands lowest on the screen: in the pool, or else on the live shelf.
    vestra::Vec2 placeOfPotion(int colour) const
    {
        vestra::Vec2 lowest { 0, 1e6F };
        kivutils::iterateNode(scene, [&](vestra::Node* node) {
            auto* bottle = dynamic_cast<actlib::MagicBottleCtl*>(node);
            if (bottle && bottle->getColor() == colour && actlib::worldPlaceOf(bottle).y < lowest.y)
                lowest = actlib::worldPlaceOf(bottle);
        });
        return lowest;
    }

    void tapPotions(const actlib::Potions& colours)
    {
        for (const int colour : colours) {
            tap(placeOfPotion(colour));
            pass(0.3F);
        }
    }

    const vestra::RefPtr<actlib::MagicUserData> saved = vestra::makeRef<actlib::MagicUserData>("magicCauldron");
};

}
