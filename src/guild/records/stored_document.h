// The base of the guild's stores: a JSON document that is written by saveData() and when the game goes to the background.
#pragma once

#include "src/kiv_core/json/data_default.h"

namespace guild {

class StoredDocument : public zaroz::DataDefault {
public:
    void saveData(); // writes nothing when nothing has changed
    void toBackground() override { saveData(); }

protected:
    enum class Place { UserDefaults, File };

    StoredDocument(const std::string& key, Place place); // reads the document

    Json stored() const { return document; }
    virtual Json::object contents() { return {}; }
};

}
