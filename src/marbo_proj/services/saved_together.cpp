/*
 * Runs a change and stores the game's and the data centre's documents inside one batch.
 */
#include "src/marbo_proj/services/saved_together.h"

#include "platform/store/batch.h"
#include "src/marbo_proj/features/features.h"
#include "src/marbo_proj/services/data_center.h"

namespace z5 {

void saveTogether(const std::function<void()>& change)
{
    // Needs a name: an unnamed temporary would end before change() runs.
    const kv::Batch allOrNothing;
    change();
    feature<IGamePlayFeature>().saveNow();
    z5DataCenter::getInstance()->saveDataNoDelay();
}

}
