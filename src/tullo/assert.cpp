#include "src/tullo/assert.h"

#include "platform/base/log.h"

#include <string>

namespace tullo {

bool tlo_assert(bool condition, std::string_view message)
{
    if (!condition)
        os::log(os::LogError, "spdlog", "[Assert failed] " + std::string(message));
    return condition;
}

}
