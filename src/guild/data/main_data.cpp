/*
 * Keeps the first server time it is given and adds the seconds passed since then.
 */
#include "src/guild/data/main_data.h"

namespace guild {

void MainData::setServerTime(uint64_t seconds)
{
    if (timeSet)
        return;
    timeSet = seconds;
    sinceSet = {};
}

uint64_t MainData::getServerTime() const
{
    if (timeSet)
        return *timeSet + sinceSet.seconds();
    server().verificationServerTime();
    return 0;
}

}
