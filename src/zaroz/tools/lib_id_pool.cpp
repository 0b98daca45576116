/*
 * Picks ids from a list; weights belong to ids by position, and 0 stands for no id.
 */
#include "src/zaroz/tools/lib_id_pool.h"

#include "platform/base/random.h"

#include <algorithm>
#include <cstdio>
#include <numeric>
#include <set>

namespace zaroz {

void LibIDPool::setIDs(std::vector<int> newIds)
{
    ids = std::move(newIds);
    // Duplicates are reported but kept.
    if (std::set<int>(ids.begin(), ids.end()).size() < ids.size())
        std::fputs("activeGroups中有重复值", stdout);
}

void LibIDPool::setIDs(int from, int to)
{
    std::vector<int> range(to < from ? 0 : static_cast<size_t>(to - from) + 1);
    std::iota(range.begin(), range.end(), from);
    setIDs(std::move(range));
}

int LibIDPool::getOneIDByPR() const
{
    const int sum = std::accumulate(prs.begin(), prs.end(), 0);
    if (sum <= 0)
        return 0;
    // With weights 1 and 3 the draw is 1 to 4: 1 takes the first id, 2 to 4 the second, because
    // subtracting 1 and then 3 reaches 0 there.
    int left = os::randomInt(1, sum);
    for (size_t i = 0; i < std::min(prs.size(), ids.size()); ++i) {
        left -= prs[i];
        if (left <= 0)
            return ids[i];
    }
    return 0;
}

int LibIDPool::getOneID() const
{
    return ids.empty() ? 0 : ids[static_cast<size_t>(os::randomInt(0, static_cast<int>(ids.size()) - 1))];
}

int LibIDPool::getOneID(int id, bool next, bool) const
{
    const auto found = std::find(ids.begin(), ids.end(), id);
    if (found == ids.end()) {
        std::printf("\n 未找到当前GroupID:%d\n", id);
        return ids.empty() ? 0 : ids.front();
    }
    // Going size - 1 steps forward is one step back: from place 0 of 4 it leads to 3, the last.
    const size_t place = static_cast<size_t>(found - ids.begin()) + (next ? 1 : ids.size() - 1);
    return ids[place % ids.size()];
}

}
