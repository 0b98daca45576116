/*
 * Copies a unit's id, colour and hidden flag to and from its saved record.
 */
#include "src/tullo/model/base_model.h"

namespace tullo {

ItemData ItemModel::serialize() const { return { static_cast<uint16_t>(id), static_cast<int8_t>(color), unknown }; }

void ItemModel::deserialize(const ItemData& data)
{
    id = data.id;
    color = data.color;
    unknown = data.unknown;
}

}
