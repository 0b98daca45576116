// A record of integers in numbered slots, kept as JSON in the user defaults or in a file.
#pragma once

#include "platform/base/json.h"

#include <string>

namespace rw {

class JsonData {
public:
    void setup(const std::string& key, bool useFile); // the file lies in the writable folder
    int get(int slot, int fallback) const; // 0 for a value that is no number
    void set(int slot, int value); // saved at once
    void saveData() const;
    std::string loadData(); // the parser's error; a text that is no object leaves the record empty
    void deleteData();

private:
    std::string filePath() const;

    std::string key;
    bool useFile = false;
    json11::Json::object data;
};

}
