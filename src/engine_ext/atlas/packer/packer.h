// Chooses the sizes of the sheets, and the place of every picture on them.
#pragma once

#include "src/engine_ext/atlas/packer/pack_job.h"

namespace pkr {

struct Result { // one sheet
    struct Place {
        size_t index; // of the picture
        int x, y; // of its first pixel
        bool rotated;
        bool operator==(const Place&) const = default;
    };

    int width = 0, height = 0;
    std::vector<Place> places; // in the order of placing
};

class Packer {
public:
    Packer(const PackCfg& config, std::vector<rbp::RectSize> pictures);

    // A picture that fits on no sheet is left out; so are all of them when the pack mode is unknown.
    std::vector<Result> compute_results() const;

private:
    using Indices = std::vector<size_t>;

    static rbp::Method pack_mode(const std::string& name);
    bool has_fixed_size() const { return config.width > 0 && config.height > 0 && !config.max_size; }
    rbp::RectSize largestSheet() const;
    bool fitsLargestSheet(rbp::RectSize size) const;
    rbp::RectSize calculate_initial_size(const Indices& indices) const;
    bool enlarge(rbp::RectSize& sheet) const; // false when it may not grow
    Result fillSheet(Indices& remaining) const;

    const PackCfg& config;
    const rbp::Method method;
    std::vector<rbp::RectSize> sizes; // with their spacing
};

}
