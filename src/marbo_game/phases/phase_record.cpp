/*
 * Turns a table of pointers to a phase's members into one JSON object and back, so that
 * initByString reads what dumpString wrote. A setter that goes through `change` ends in saveData,
 * which picks the store by whether a delegate is set.
 */
#include "src/marbo_game/phases/phase_record.h"

#include "platform/base/json.h"
#include "platform/engine/file/user_defaults.h"
#include "src/kiv_core/json/json_values.h"
#include "src/marbo_game/phases/phase_delegate.h"

namespace z5 {

std::string PhaseRecord::dumpString() const
{
    json11::Json::object members;
    for (const Field& field : fields)
        members[field.key] = std::visit([](auto* value) { return json11::Json(*value); }, field.value);
    return json11::Json(members).dump();
}

void PhaseRecord::initByString(const std::string& text)
{
    const json11::Json stored = kivcore::parseJson(text);
    for (const Field& field : fields) {
        // A missing key would read as 0 or false, so without this test it would overwrite the
        // member's default.
        if (!stored.object_items().contains(field.key))
            continue;
        if (int* const* number = std::get_if<int*>(&field.value))
            **number = stored[field.key].int_value();
        else
            *std::get<bool*>(field.value) = stored[field.key].bool_value();
    }
}

void PhaseRecord::initBySelf() { initByString(vestra::UserDefaults::getInstance()->getStringForKey(ownKey)); }

void PhaseRecord::saveData()
{
    if (delegate)
        delegate->saveData();
    else
        vestra::UserDefaults::getInstance()->setStringForKey(ownKey, dumpString());
}

}
