// The saved state of a phase: a table of fields, kept as one JSON object.
//
// With a delegate the record is a section of the level's data centre. Without one it has a user-default key of its own.
#pragma once

#include "src/marbo_game/common/game_data_center.h"

#include <string>
#include <variant>
#include <vector>

namespace z5 {

class PhaseDelegate;

class PhaseRecord : public SavedRecord {
public:
    PhaseRecord(const PhaseRecord&) = delete;

    std::string dumpString() const override;
    void initByString(const std::string& text) override; // A field that the text lacks keeps its value.
    void initBySelf();

    void setDelegate(PhaseDelegate* owner) { delegate = owner; }
    void saveData();

protected:
    struct Field {
        const char* key;
        std::variant<int*, bool*> value;
    };

    PhaseRecord(const char* ownKey, std::vector<Field> fields) : ownKey(ownKey), fields(std::move(fields)) { }

    template <typename Value> void change(Value& field, Value value)
    {
        field = value;
        saveData();
    }

private:
    const char* ownKey;
    std::vector<Field> fields;
    PhaseDelegate* delegate = nullptr;
};

}
