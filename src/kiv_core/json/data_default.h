// A JSON document that is stored under a key: in the user defaults, or as a file in the writable folder.
//
// A derived class chooses the place, then calls setMainDataKey and setBackEvent and reads its fields. What has changed is
// written by flush, when the game goes to the background, and at the end.
#pragma once

#include "platform/engine/object/ref.h"
#include "src/kiv_core/json/json11_utils.h"

namespace vestra {
class CustomEventListener;
}

namespace kivcore {

class DataDefault : public Json11Utils {
public:
    DataDefault();
    ~DataDefault() override;
    DataDefault(const DataDefault&) = delete;

    virtual void setMainDataKey(const std::string& key, bool = false); // unsaved changes are dropped, the new key's text read
    void setBackEvent(const std::string& eventName); // Only the first call has an effect.
    virtual void toBackground() { flush(); }

    void readJsonData(); // keeps the document when nothing readable is stored
    void flush();
    void clearData(); // in memory only
    void setDataEncrypt(bool) { changed = false; } // the text is always stored plain

protected:
    bool fileMode = false;

    virtual std::string fileFolder() const; // of the file mode; ends in "/"

private:
    std::string filePath() const { return fileFolder() + mainDataKey + ".json"; }
    bool store(const std::string& text) const;

    std::string mainDataKey = "dat";
    vestra::RefPtr<vestra::CustomEventListener> backListener;
};

}

namespace zaroz {
using kivcore::DataDefault;
}

namespace mtp {

// The documents of merged textures stay on the device, beside their pictures.
class DataDefault : public kivcore::DataDefault {
public:
    ~DataDefault() override { flush(); } // Flushes here, while this class's fileFolder() is still the one that is called.

protected:
    std::string fileFolder() const override;
};

}
