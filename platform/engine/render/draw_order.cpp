#include "platform/engine/render/draw_order.h"

#include <algorithm>

namespace vestra {
namespace {

// The search for a call to join gives up after so many comparisons, which keeps a long queue cheap.
constexpr size_t mostPiecesPassed = 256;

bool overlap(const DrawExtent& a, const DrawExtent& b)
{
    return a.left <= b.right && b.left <= a.right && a.bottom <= b.top && b.bottom <= a.top;
}

}

std::vector<std::vector<size_t>> gatherIntoCalls(const std::vector<DrawExtent>& pieces)
{
    std::vector<std::vector<size_t>> calls;
    // The earliest one, which leaves the most room for what must lie over the piece.
    const auto callToJoin = [&](const DrawExtent& piece) {
        const auto liesUnder = [&](size_t other) { return overlap(pieces[other], piece); };
        std::vector<size_t>* found = nullptr;
        size_t passed = 0;
        for (auto call = calls.rbegin(); call != calls.rend(); ++call) {
            if (pieces[call->front()].kind == piece.kind)
                found = &*call;
            passed += call->size();
            if (passed > mostPiecesPassed || std::ranges::any_of(*call, liesUnder))
                break;
        }
        return found;
    };
    for (size_t index = 0; index < pieces.size(); ++index) {
        if (std::vector<size_t>* call = callToJoin(pieces[index]))
            call->push_back(index);
        else
            calls.push_back({ index });
    }
    return calls;
}

}
