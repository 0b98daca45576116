// The little that the activities save together. Everything else is saved by each activity itself.
#pragma once

#include "src/marbo_proj/activities/manager_delegate.h"
#include "src/marbo_proj/services/data_center.h"

namespace z5 {

class ActivityData : public DataSection {
public:
    void keepWith(ActivityManagerDelegate* keeper); // Without one it is read from, and saved under, a key of its own.
    void save();

    void initByString(const std::string& text);
    std::string dumpString() const;
    void initWithData(const std::string& text) override { initByString(text); }
    std::string dumpData() override { return dumpString(); }

    int64_t doubleEnd = 0; // Until then levels bring twice the tokens.
    int stars = 0; // Won in levels, and not yet handed to the star chest.

private:
    ActivityManagerDelegate* host = nullptr;
};

}
