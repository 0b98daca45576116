// The packs that wait to be opened, in the order in which they came. They survive a restart.
#pragma once

#include "src/activity_lib/cards/model/card_set.h"

#include <optional>

namespace actlib {

struct DrawCardHelper {
    static void stashCard(int count, MergeCardPackage::PackageType grade);
    static int getStashCardCounts(); // How often packs were stashed, not how many.

    static std::optional<MergeCardPackage::PackageType> nextPack();
    static void removePack();
};

}
