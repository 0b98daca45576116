/*
 * Spreads pictures over sheets. The constructor adds the spacing to each size, compute_results
 * drops what can never fit and calls fillSheet until nothing remains. fillSheet starts from an
 * estimated size and packs anew after each enlarge, until all fit or the limit is reached; what is
 * left goes to the next sheet.
 */
#include "src/engine_ext/atlas/packer/packer.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <map>

namespace pkr {

using rbp::Method;
using rbp::RectSize;

Packer::Packer(const PackCfg& config, std::vector<RectSize> pictures)
    : config(config)
    , method(pack_mode(config.pack_mode))
    , sizes(std::move(pictures))
{
    for (RectSize& size : sizes)
        size = { size.width + config.spacing(), size.height + config.spacing() };
}

std::vector<Result> Packer::compute_results() const
{
    Indices remaining;
    for (size_t index = 0; index < sizes.size(); ++index) {
        // This filter also makes the loop below end: whatever passes it fits an empty sheet of the
        // largest size, so each sheet takes at least one picture. An unknown mode lets nothing
        // pass and gives no sheets.
        if (method != Method::none && fitsLargestSheet(sizes[index]))
            remaining.push_back(index);
    }
    std::vector<Result> sheets;
    while (!remaining.empty())
        sheets.push_back(fillSheet(remaining));
    return sheets;
}

Method Packer::pack_mode(const std::string& name)
{
    static const std::map<std::string, Method> methods {
        { "auto", Method::bottomLeft },
        { "short-side", Method::shortSide },
        { "long-side", Method::longSide },
        { "best-area", Method::bestArea },
        { "bottom-left", Method::bottomLeft },
        { "contact-point", Method::contactPoint },
    };
    const auto found = methods.find(name);
    return found == methods.end() ? Method::none : found->second;
}

RectSize Packer::largestSheet() const
{
    constexpr int beyondAnyTexture = 16384;
    return config.max_size || has_fixed_size() ? RectSize { config.width, config.height }
                                               : RectSize { beyondAnyTexture, beyondAnyTexture };
}

bool Packer::fitsLargestSheet(RectSize size) const
{
    // The bin in fillSheet is smaller than the sheet by the same spacing, so both must change
    // together.
    const int width = largestSheet().width - config.spacing(), height = largestSheet().height - config.spacing();
    return (size.width <= width && size.height <= height)
        || (config.allow_rotation && size.height <= width && size.width <= height);
}

RectSize Packer::calculate_initial_size(const Indices& indices) const
{
    if (has_fixed_size())
        return largestSheet();
    int64_t area = 0;
    for (const size_t index : indices)
        area += sizes[index].width * sizes[index].height;
    // The side is the root of the total area, rounded up to a power of two: an area of 1008 gives
    // 32, and 1100 gives 64. It is only a first guess, as pictures seldom fill a square without
    // gaps.
    const auto side = static_cast<int>(std::bit_ceil(static_cast<unsigned>(std::ceil(std::sqrt(area)))));
    return { std::min(side, largestSheet().width), std::min(side, largestSheet().height) };
}

// The shorter side doubles, as long as it may.
bool Packer::enlarge(RectSize& sheet) const
{
    const RectSize most = largestSheet();
    const bool mayWiden = sheet.width < most.width, mayHeighten = sheet.height < most.height;
    // Without a limit, 32x32 grows to 64x32, then 64x64, then 128x64. A side at its limit leaves
    // the growth to the other one.
    if (mayWiden && (sheet.width <= sheet.height || !mayHeighten))
        sheet.width = std::min(sheet.width * 2, most.width);
    else if (mayHeighten)
        sheet.height = std::min(sheet.height * 2, most.height);
    return mayWiden || mayHeighten;
}

Result Packer::fillSheet(Indices& remaining) const
{
    const int spacing = config.spacing();
    RectSize sheet = calculate_initial_size(remaining);
    Indices unplaced;
    std::vector<rbp::MaxRects::Placement> placed;
    do {
        // insert removes what it places, so each try needs the full list again.
        unplaced = remaining;
        placed
            = rbp::MaxRects(sheet.width - spacing, sheet.height - spacing, config.allow_rotation).insert(method, sizes, unplaced);
    } while (!unplaced.empty() && enlarge(sheet));
    remaining = std::move(unplaced);

    // The first picture lies in the bin's corner, so cropping only takes from the right and the bottom.
    Result result;
    for (const auto& [index, rect] : placed) {
        // Each size carries its spacing on the right and bottom only, and this shift supplies the
        // left and top. With a spacing of 4, a 10x20 picture takes 14x24 at 0,0, lies at 4,4 and
        // makes the cropped sheet 18x28. A changed width shows that it was turned.
        result.places.push_back({ index, rect.x + spacing, rect.y + spacing, rect.width != sizes[index].width });
        result.width = std::max(result.width, rect.right() + spacing);
        result.height = std::max(result.height, rect.bottom() + spacing);
    }
    if (has_fixed_size() || config.power_of_two) {
        result.width = sheet.width;
        result.height = sheet.height;
    }
    return result;
}

}
