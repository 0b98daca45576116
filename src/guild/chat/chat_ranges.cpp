#include "src/guild/chat/chat_ranges.h"

#include <algorithm>

namespace guild {

void ChatRanges::cover(Range range)
{
    if (range.low < 1 || range.high < range.low)
        return;
    std::erase_if(ranges, [&](const Range& other) {
        if (other.high < range.low - 1 || range.high < other.low - 1)
            return false;
        range = { std::min(range.low, other.low), std::max(range.high, other.high) };
        return true;
    });
    ranges.insert(std::ranges::upper_bound(ranges, range.low, {}, &Range::low), range);
}

void ChatRanges::beginConnection()
{
    connectionRun.reset();
    answers.clear();
}

void ChatRanges::expect(Window asked)
{
    // If the message at the edge was deleted, the answer has nothing at that index and seems to stop short of it. By the time
    // of the next request the answer is complete, so the indexes up to the edge are marked as arrived here.
    for (const Answer& answer : answers) {
        if (answer.asked.high == asked.newest && answer.run)
            cover({ answer.run->low, asked.newest });
    }
    const Range indexes { asked.newest - asked.count + 1, asked.newest };
    if (std::ranges::find(answers, indexes, &Answer::asked) == answers.end())
        answers.push_back({ .asked = indexes });
}

bool ChatRanges::add(int64_t index)
{
    if (index < 1)
        return false;
    bool wasAsked = false;
    for (Answer& answer : answers) {
        if (answer.asked.contains(index)) {
            extend(answer.run, index);
            wasAsked = true;
        }
    }
    if (wasAsked || isCovered(index))
        return false;
    extend(connectionRun, index);
    return !isCovered(index - 1);
}

ChatRanges::PagePlan ChatRanges::planPage(int64_t cursor, int count) const
{
    for (auto range = ranges.rbegin(); range != ranges.rend(); ++range) {
        if (cursor > range->high) {
            const auto missing = static_cast<int>(std::min<int64_t>(cursor - range->high, count));
            return { .read = { range->high, count - missing }, .ask = Window { cursor, missing }, .lowest = range->low };
        }
        if (cursor < range->low)
            continue;
        if (range->low == 1)
            break;
        if (cursor - count >= range->low)
            return { .read = { cursor, count }, .lowest = range->low };
        const auto above = static_cast<int>(cursor - range->low);
        return { .read = { cursor, above + 1 }, .ask = windowBelow(range->low, count - above), .lowest = range->low };
    }
    return { .read = { cursor, count } };
}

// Nothing marks the end of an answer. If all the messages asked for were deleted, nothing arrives, and the next page asks
// from the same edge again. Each such request reaches further back, so that paging gets past the deleted messages.
ChatRanges::Window ChatRanges::windowBelow(int64_t edge, int count) const
{
    int64_t reached = edge + 1;
    for (const Answer& answer : answers) {
        if (answer.asked.high == edge)
            reached = std::min(reached, answer.asked.low);
    }
    const int64_t widened = std::min(edge + 1 - reached + count, edge);
    return { edge, std::max(count, static_cast<int>(widened)) };
}

bool ChatRanges::isCovered(int64_t index) const
{
    return std::ranges::any_of(ranges, [&](const Range& range) { return range.contains(index); });
}

void ChatRanges::extend(std::optional<Range>& run, int64_t index)
{
    run = run ? Range { std::min(run->low, index), std::max(run->high, index) } : Range { index, index };
    cover(*run);
}

}
