// Records what happens in play, each event with its frame, and saves it as JSON.
//
// A subclass has one operation for each kind of event, which calls record(). A recorder with a batch of others switches,
// starts, stops and saves them together with itself. While it is not enabled, it does nothing.
#pragma once

#include "platform/engine/object/callbacks.h"
#include "src/debug/recorder/record.h"

#include <memory>
#include <vector>

struct z5RecorderFile {
    void reset() { *this = {}; }
    void cleanup() { reset(); }
    json11::Json toJson() const;

    int version = 1;
    std::vector<std::unique_ptr<z5Record>> records;
};

class z5RecorderBase : public vestra::Watchable {
public:
    using Fields = std::vector<std::pair<std::string, json11::Json>>;

    explicit z5RecorderBase(const std::string& plainName);
    virtual ~z5RecorderBase();
    const std::string& getName() const { return name; } // as an ID

    void addBatchRecorder(z5RecorderBase* recorder); // not owned
    void setBatchEnable(bool on);
    bool isEnabled() const { return enabled; }
    void setToSaveFile(std::string path) { savePath = std::move(path); }

    void startBatchTimeline();
    void update(float) { ++frameCounter; }
    void record(const std::string& type, const Fields& fields = {}); // takes plain names and stores their IDs
    void addOneRecord(std::unique_ptr<z5Record> record);
    void saveToLocal(); // takes over the batch's records, and keeps all of them
    void stopBatchTimeline(); // discards the records

    // Both take the other recorder's records away from it.
    void mergeWithSort(z5RecorderBase* other); // by frame; within a frame this recorder's come first
    void mergeWithoutSort(z5RecorderBase* other);
    z5RecorderFile popRecords() { return std::exchange(file, {}); }
    std::string compress() const { return {}; } // recordings are not compressed

private:
    void forEachOfBatch(const std::function<void(z5RecorderBase&)>& act) const;

    std::string name;
    std::string savePath;
    std::vector<vestra::Watched<z5RecorderBase>> batch;
    bool enabled = false;
    int frameCounter = 0;
    z5RecorderFile file;
};
