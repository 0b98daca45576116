// One JSON configuration file, asked by sheet and colon path. Values are texts in the file; whatever is missing or of
// another kind reads as an empty text.
#pragma once

#include "platform/base/json.h"

#include <list>
#include <string>

namespace kivutils {

class BaseConf {
public:
    explicit BaseConf(const std::string& path); // comments are allowed

    bool isValid() const { return valid; }
    bool hasConf(const std::string& sheet, const std::string& path) const; // of any kind
    const std::string& getConf(const std::string& key) const; // of the top level, no path
    const std::string& getConf(const std::string& sheet, const std::string& path) const;
    std::string getGrpOptions(int group, const std::string& option) const;

    float getConfAsFloat(const std::string& key) const;
    float getConfAsFloat(const std::string& sheet, const std::string& path) const;
    std::list<float> getConfAsFloatList(const std::string& key) const; // empty for an empty text
    std::list<float> getConfAsFloatList(const std::string& sheet, const std::string& path) const;

private:
    const json11::Json* find(const std::string& sheet, const std::string& path) const;

    std::string emptyValue;
    json11::Json root;
    bool valid = false;
};

json11::Json getConfigWithName(const std::string& path); // the member "main_sheet" of a JSON file

}
