/*
 * Collects events in memory, stamps each with the number of updates since the start, and writes
 * them out as one JSON text. Enabling comes first, since starting, recording, saving and stopping
 * return at once without it. Saving comes before stopping, which empties the list. A call on the
 * root goes on to its batch, and saving moves the batch's records into the root's own list.
 */
#include "src/debug/recorder/recorder_base.h"

#include "platform/engine/action/scheduler.h"
#include "platform/engine/file/file_utils.h"
#include "platform/engine/scene/director.h"

#include <algorithm>

using json11::Json;

Json z5RecorderFile::toJson() const
{
    Json::array list;
    for (const auto& record : records)
        list.push_back(record->dump());
    Json::object root;
    root[RecordIDGenerator::popOneID(recordKeys::version)] = version;
    root[RecordIDGenerator::popOneID(recordKeys::list)] = std::move(list);
    // The table is read last, after dump() and the two keys above have added their IDs, or it
    // would lack them. Its own key stays plain, because a reader needs it to resolve the others.
    root[recordKeys::ids] = RecordIDGenerator::getAllIDs();
    return root;
}

z5RecorderBase::z5RecorderBase(const std::string& plainName) : name(RecordIDGenerator::popOneID(plainName)) { }

z5RecorderBase::~z5RecorderBase() { vestra::Director::getInstance()->getScheduler()->unscheduleUpdate(this); }

void z5RecorderBase::addBatchRecorder(z5RecorderBase* recorder)
{
    if (std::ranges::find(batch, recorder, &vestra::Watched<z5RecorderBase>::get) == batch.end())
        batch.push_back(recorder);
}

void z5RecorderBase::setBatchEnable(bool on)
{
    enabled = on;
    forEachOfBatch([on](z5RecorderBase& recorder) { recorder.setBatchEnable(on); });
}

void z5RecorderBase::startBatchTimeline()
{
    if (!enabled)
        return;
    // Drops what an earlier run left, so that counting begins at 0 again.
    stopBatchTimeline();
    forEachOfBatch(&z5RecorderBase::startBatchTimeline);
    vestra::Director::getInstance()->getScheduler()->schedulePerFrame(this, 0, false);
}

void z5RecorderBase::record(const std::string& type, const Fields& fields)
{
    if (!enabled)
        return;
    auto made = std::make_unique<z5Record>();
    made->type = RecordIDGenerator::popOneID(type);
    Json::object payload;
    for (const auto& [key, value] : fields)
        payload[RecordIDGenerator::popOneID(key)] = value;
    made->payload = std::move(payload);
    addOneRecord(std::move(made));
}

void z5RecorderBase::addOneRecord(std::unique_ptr<z5Record> record)
{
    if (!enabled)
        return;
    record->frame = frameCounter;
    record->name = name;
    file.records.push_back(std::move(record));
}

void z5RecorderBase::saveToLocal()
{
    if (!enabled)
        return;
    // The result is not in order of frames: own records of frames 1 and 5 may be followed by one
    // of frame 2. Since they stay here, a second save writes them again.
    forEachOfBatch([this](z5RecorderBase& recorder) { mergeWithoutSort(&recorder); });
    if (!savePath.empty())
        vestra::FileUtils::getInstance()->writeStringToFile(file.toJson().dump(), savePath);
}

void z5RecorderBase::stopBatchTimeline()
{
    if (!enabled)
        return;
    forEachOfBatch(&z5RecorderBase::stopBatchTimeline);
    frameCounter = 0;
    file.cleanup();
    vestra::Director::getInstance()->getScheduler()->unscheduleUpdate(this);
}

void z5RecorderBase::mergeWithSort(z5RecorderBase* other)
{
    mergeWithoutSort(other);
    // The other's records were put behind, and a stable sort keeps that order among equal frames.
    std::ranges::stable_sort(file.records, {}, [](const auto& record) { return record->frame; });
}

void z5RecorderBase::mergeWithoutSort(z5RecorderBase* other)
{
    z5RecorderFile taken = other->popRecords();
    std::ranges::move(taken.records, std::back_inserter(file.records));
}

void z5RecorderBase::forEachOfBatch(const std::function<void(z5RecorderBase&)>& act) const
{
    for (z5RecorderBase* recorder : batch) {
        if (recorder)
            act(*recorder);
    }
}
