#include "src/tarvik_sdk/store/test_groups.h"

#include "platform/base/random.h"
#include "src/tarvik_sdk/bridge/sdk_assert.h"
#include "src/tarvik_sdk/store/tarvik_file.h"
#include "src/tarvik_sdk/tools/random_values.h"

#include <functional>

namespace tarvik {

namespace {

int pickOne(const std::set<int>& groups) { return *std::next(groups.begin(), os::randomInt(0, groups.size() - 1)); }

int groupOfFirstRun(const std::string& name, const std::function<int()>& draw)
{
    StoredCounter group(name);
    if (TarvikFile::getInstance()->isFirstLaunchGame())
        group.set(draw());
    return group.get();
}

}

int firstRunGroup(const std::string& name, int first, int last)
{
    return groupOfFirstRun(name, [&] { return RandomValues::getInstance()->randomInt(first, last); });
}

int firstRunGroup(const std::string& name, const std::set<int>& groups)
{
    return groups.empty() ? 0 : groupOfFirstRun(name, [&] { return pickOne(groups); });
}

int firstRunGroup(const std::string& name, std::span<const int> groups)
{
    const int last = static_cast<int>(groups.size()) - 1;
    return groups.empty() ? 0 : groupOfFirstRun(name, [&] { return groups[RandomValues::getInstance()->randomInt(0, last)]; });
}

int lastingGroup(const std::string& name, int first, int last)
{
    SDK_ASSERT(first <= last && (first > 0 || last < 0), "集合中不可以包含0且start必须小于等于end");
    StoredCounter group(name);
    if (group.get() < first || group.get() > last)
        group.set(RandomValues::getInstance()->randomInt(first, last));
    return group.get();
}

int lastingGroup(const std::string& name, const std::set<int>& groups)
{
    SDK_ASSERT(!groups.contains(0), "集合中不可以包含0!");
    if (groups.empty())
        return 0;
    StoredCounter group(name, 0, StoredCounter::Store::UserDefaults);
    if (!groups.contains(group.get()))
        group.set(pickOne(groups));
    return group.get();
}

}
