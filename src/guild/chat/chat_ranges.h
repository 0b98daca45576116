// Which message indexes have arrived, so that paging back knows what to read and what to ask the server for.
//
// Deleted messages leave indexes unused. So whatever lies between two messages of one run counts as arrived: a run is what
// one connection brings by itself, or the answer to one request for older messages.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

namespace guild {

class ChatRanges {
public:
    struct Range {
        bool contains(int64_t index) const { return low <= index && index <= high; }
        bool operator==(const Range&) const = default;

        int64_t low = 0;
        int64_t high = 0;
    };

    // A number of messages, counted back from the newest.
    struct Window {
        bool operator==(const Window&) const = default;

        int64_t newest = 0;
        int count = 0;
    };

    struct PagePlan {
        Window read;
        std::optional<Window> ask;
        int64_t lowest = 0; // Nothing below it is read, so that deleted messages do not carry the page across a hole.
    };

    void cover(Range range);
    void beginConnection();
    void expect(Window asked);
    bool add(int64_t index); // true when it has become the lower edge of the connection's run, above a hole

    PagePlan planPage(int64_t cursor, int count) const;
    int64_t newest() const { return ranges.empty() ? 0 : ranges.back().high; }
    const std::vector<Range>& all() const { return ranges; } // ascending, with a hole between any two

private:
    struct Answer {
        Range asked;
        std::optional<Range> run;
    };

    Window windowBelow(int64_t edge, int count) const;
    bool isCovered(int64_t index) const;
    void extend(std::optional<Range>& run, int64_t index);

    std::vector<Range> ranges;
    std::optional<Range> connectionRun;
    std::vector<Answer> answers;
};

}
