// The saved records of the level's modules, in one stored document. Each record has its own text form.
#pragma once

#include "src/kiv_core/json/data_default.h"

namespace z5 {

class SavedRecord {
public:
    virtual ~SavedRecord() = default;
    virtual std::string dumpString() const = 0;
    virtual void initByString(const std::string& text) = 0; // empty on the first launch
};

class z5GameDataCenter : public kivcore::DataDefault {
public:
    static constexpr float usualDelay = 1.0F / 60;

    z5GameDataCenter();
    ~z5GameDataCenter() override; // makes a save that is still pending; the records must be alive

    void setPropsDat(SavedRecord* record) { records["props_data"] = record; }
    void setStatusDat(SavedRecord* record) { records["status_data"] = record; }
    void setWinStrDat(SavedRecord* record) { records["winstr_data"] = record; }
    void setFailDat(SavedRecord* record) { records["fail_data"] = record; }
    void setSuccDat(SavedRecord* record) { records["succ_data"] = record; }

    void readData();
    void saveDataDelay(float seconds); // counted from the latest request
    void saveDataNoDelay();
    void toBackground() override { saveDataNoDelay(); }

private:
    std::map<std::string, SavedRecord*> records; // by section
};

}
