// Facts about the device and its packaged files, set by the host at start.
#pragma once

#include <cmath>
#include <limits>
#include <string>
#include <vector>

namespace os {

int apiLevel(); // of Android

const std::string& assetFolder(); // where the packaged files lie; empty, or ends in "/"
void setAssetFolder(std::string folder);
std::vector<std::string> assetNames(const std::string& folder); // file names in a packaged folder, without sub-folders

// Float to integer the way the phone's processor does it: truncated, saturated, NaN is 0.
template <typename Integer = int> Integer toInt(double value)
{
    using Limits = std::numeric_limits<Integer>;
    if (std::isnan(value))
        return 0;
    if (value <= static_cast<double>(Limits::min()))
        return Limits::min();
    if (value >= static_cast<double>(Limits::max()))
        return Limits::max();
    return static_cast<Integer>(value);
}

}
