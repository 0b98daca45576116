/*
 * Checks how gatherIntoCalls puts pieces of the same kind into shared draw calls without changing
 * what covers what. The cases list pieces in drawing order and the expected calls as indices into
 * that list.
 */
#include "platform/engine/render/draw_order.h"

#include <gtest/gtest.h>

namespace {

using Calls = std::vector<std::vector<size_t>>;

constexpr size_t icon = 0, text = 1;

vestra::DrawExtent squareAt(size_t kind, float x) { return { kind, x, 0, x + 10, 10 }; }

TEST(DrawOrder, onlyWhatDoesNotOverlapChangesItsPlace)
{
    struct Case {
        const char* name;
        std::vector<vestra::DrawExtent> pieces;
        Calls calls;
    };
    // In the third case the icon at 25 overlaps the text spanning 20 to 30. It must come after
    // that text, so it cannot join the earlier icons and gets a call of its own.
    const Case cases[] = {
        { "buttons side by side", { squareAt(icon, 0), squareAt(text, 0), squareAt(icon, 20), squareAt(text, 20) },
            { { 0, 2 }, { 1, 3 } } },
        { "one over the other", { squareAt(icon, 0), squareAt(text, 0), squareAt(icon, 5), squareAt(text, 5) },
            { { 0 }, { 1 }, { 2 }, { 3 } } },
        { "over a text that has moved",
            { squareAt(icon, 0), squareAt(text, 0), squareAt(icon, 20), squareAt(text, 20), squareAt(icon, 25) },
            { { 0, 2 }, { 1, 3 }, { 4 } } },
        { "something of unknown extent between", { squareAt(icon, 0), { .kind = text }, squareAt(icon, 20) },
            { { 0 }, { 1 }, { 2 } } },
    };
    for (const Case& expected : cases)
        EXPECT_EQ(vestra::gatherIntoCalls(expected.pieces), expected.calls) << expected.name;
}

}
