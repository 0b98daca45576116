/*
 * Loads a recording and hands out its records by frame. uncompress() parses the text, resolves its
 * ids and sorts the records; both lookups are binary searches that rely on this order.
 */
#include "src/debug/recorder/parser.h"

#include "platform/engine/file/file_utils.h"
#include "src/kiv_core/json/json_values.h"

#include <algorithm>

using json11::Json;

void z5Parser::uncompress()
{
    if (!playerFile.empty()) {
        // Only a text that was really read replaces recordText; otherwise the one set before is
        // parsed.
        if (std::string text = vestra::FileUtils::getInstance()->getStringFromFile(playerFile); !text.empty())
            recordText = std::move(text);
    }
    const Json stored = kivcore::parseJson(recordText);
    const Json root = RecordIDResolver(stored[recordKeys::ids]).resolve(stored);

    version = root[recordKeys::version].int_value();
    records.clear();
    for (const Json& item : root[recordKeys::list].array_items()) {
        z5Record& record = records.emplace_back();
        record.name = item[recordKeys::name].string_value();
        record.type = item[recordKeys::type].string_value();
        record.frame = item[recordKeys::frame].int_value();
        record.payload = item[recordKeys::payload];
        record.payloadText = record.payload.dump();
    }
    // The file lists the records of one recorder after those of the other.
    std::ranges::stable_sort(records, {}, &z5Record::frame);
}

z5Parser::Records z5Parser::getOneFrame(int frame)
{
    Records found;
    // A frame without records gives an empty list.
    for (z5Record& record : std::ranges::equal_range(records, frame, {}, &z5Record::frame))
        found.push_back(&record);
    return found;
}

z5Parser::Records z5Parser::getNextFrame(int frame)
{
    // With records at frames 3, 3 and 8, asking after 3 gives the one of 8, and asking after 8
    // gives none.
    const auto next = std::ranges::upper_bound(records, frame, {}, &z5Record::frame);
    return next == records.end() ? Records() : getOneFrame(next->frame);
}
