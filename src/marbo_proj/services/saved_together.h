// Coins and lives are stored in one document, boosters in another, and whoever gives a reward notes it in a third.
#pragma once

#include <functional>

namespace z5 {

// Makes the change and stores it at once. After a kill at any moment, either all of it is there or none, including
// whatever else `change` has written to the user defaults.
void saveTogether(const std::function<void()>& change);

}
