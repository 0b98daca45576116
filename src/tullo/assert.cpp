/*
 * Logs an error when a condition is false and returns the condition, so that a caller can report
 * and branch in one expression.
 */
#include "src/tullo/assert.h"

#include "src/kiv_core/log.h"

namespace tullo {

bool tlo_assert(bool condition, std::string_view message)
{
    if (!condition) {
        // A fixed location, the same for every caller, so only the message tells the checks apart.
        const kivcore::SourceLocation here { "Tullo/Classes/Macros", 32, "tlo_assert" };
        const char* tag = "Assert failed";
        kivcore::writeLog(here, kivcore::LogLevel::Error, tag, "[{}] {}", fmt::make_format_args(tag, message));
    }
    return condition;
}

}
