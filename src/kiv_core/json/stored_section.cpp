#include "src/kiv_core/json/stored_section.h"

#include "src/kiv_core/json/json_values.h"
#include "src/kiv_core/log.h"

namespace kivcore {

std::string readSection(Json11Utils& document, const std::string& key)
{
    const json11::Json section = document.getJsonForKey(key);
    if (section.is_null() || section == json11::Json(""))
        return {};
    if (parseJson(section.string_value()).is_object())
        return section.string_value();
    log(LogLevel::Warn, "DataDefault", "[{}] The section {} is damaged and starts afresh.", key);
    return {};
}

}
