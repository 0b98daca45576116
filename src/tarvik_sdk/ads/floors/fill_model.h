// A gradient-boosted tree model that tells how likely a request is to fill. One thread at a time may use it.
#pragma once

#include <span>
#include <string>

namespace ad {

class FillModel {
public:
    FillModel() = default;
    FillModel(const FillModel&) = delete;
    FillModel& operator=(const FillModel&) = delete;
    ~FillModel() { unload(); }

    // A damaged model leaves one line with its name in the log, and no model.
    void load(const std::string& bytes, const std::string& name = {});
    bool isReady() const { return _booster; }
    float predict(std::span<const float> features) const; // A feature of 0 counts as missing. Throws when the library fails.

private:
    void unload();

    void* _booster = nullptr;
};

}
