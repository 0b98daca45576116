/*
 * Moves units between containers as blocks taken from the top end of the list.
 */
#include "src/tullo/model/container_model.h"

#include "src/tullo/assert.h"

namespace tullo {

Items ContainerModel::pop(int count)
{
    if (!tlo_assert(count >= 0, "ContainerModel::pop negative count")
        || !tlo_assert(count <= static_cast<int>(items.size()), "ContainerModel::pop count larger than size"))
        return {};
    // From units a, b, c, d a count of 2 takes c, d in that order, so push() puts them down the
    // same way up.
    Items popped(items.end() - count, items.end());
    items.resize(items.size() - count);
    return popped;
}

void ContainerModel::push(const Items& added) { items.insert(items.end(), added.begin(), added.end()); }

ColorId ContainerModel::getTopItemColor() const
{
    return tlo_assert(!items.empty(), "should not call this") ? items.back()->getColor() : noColor;
}

void SpareSlotModel::clear()
{
    occupied = false;
    color = noColor;
}

}
