/*
 * Loads the table of props from YAML and answers, by prop name, which picture a prop has and when
 * it flies. loadData joins two sections: the groups give each batch name a number, and each prop's
 * row refers to its batch by name. Before loading, lookups answer as they do for an unknown prop.
 * The static functions use none of this data; they only sort a list of rewards and close the gaps
 * in its numbering.
 */
#include "src/zaroz/reward/prop_info_loader.h"

#include "platform/base/singleton.h"
#include "platform/engine/file/file_utils.h"
#include "src/kiv_core/formats/yaml_helper.h"
#include "src/kiv_core/log.h"

#include <algorithm>
#include <tuple>

namespace kivcomps {

using kivcore::YamlHelper;

namespace {

// What fails is logged, and the game goes on.
void core_assert(bool condition, const char* message)
{
    if (condition)
        return;
    const kivcore::SourceLocation here { "kiv_core/include/kiv_core/RCoreMacros", 124, "core_assert" };
    const char* tag = "Assert failed";
    kivcore::writeLog(here, kivcore::LogLevel::Error, tag, "[{}] {}", fmt::make_format_args(tag, message));
}

template <typename Map> void insertOnce(Map& map, const std::string& key, typename Map::mapped_type value)
{
    // The first entry for a key stays; a duplicate is logged and dropped.
    core_assert(map.try_emplace(key, std::move(value)).second, "重复插入");
}

std::vector<kivcore::YamlNode> rows(const kivcore::YamlNode& root, const char* section)
{
    const kivcore::YamlNode table = YamlHelper::getNode(root, section);
    std::vector<kivcore::YamlNode> result;
    // A missing section gives an empty list, so the loops over it simply do nothing.
    for (size_t i = 0; table && i < table.size(); ++i)
        result.push_back(table[i]);
    return result;
}

}

PropInfoLoader* PropInfoLoader::getInstance()
{
    return os::singleton<PropInfoLoader>([] { return new PropInfoLoader; });
}

bool PropInfoLoader::loadData(const std::string& path)
{
    vestra::FileUtils* files = vestra::FileUtils::getInstance();
    // Once props are there, a further call leaves them untouched and returns false as well.
    if (!props.empty() || !files->isFileExist(path))
        return false;
    const kivcore::YamlTree tree = YamlHelper::loadYamlFromString(files->getStringFromFile(path));
    const kivcore::YamlNode root = YamlHelper::getRoot(tree);
    // Has to be filled before the props are read, as their rows know a batch only by its name.
    std::map<std::string, int> batches;
    for (const auto& row : rows(root, "道具收集组信息"))
        insertOnce(batches, YamlHelper::readString(row, "收集飞行批次", ""), YamlHelper::readInt(row, "收集飞行顺序", 0));
    for (const auto& row : rows(root, "道具基本信息")) {
        const std::string name = YamlHelper::readString(row, "道具名", "");
        const bool withX = YamlHelper::readBool(row, "数字显示x", false);
        // A batch name without a group gets number 0, which sorts ahead of the batches numbered
        // from 1.
        const int batch = batches[YamlHelper::readString(row, "收集飞行批次", "")];
        insertOnce(
            props, name, { YamlHelper::readString(row, "plist名", ""), YamlHelper::readString(row, "图片名", ""), !withX });
        insertOnce(priorities, name, { batch, YamlHelper::readInt(row, "收集飞行顺序", 0) });
    }
    return !props.empty();
}

const PropInfo& PropInfoLoader::getPropInfo(const std::string& name) const
{
    // Static, because a reference to it is returned.
    static const PropInfo unknown;
    const auto found = props.find(name);
    return found == props.end() ? unknown : found->second;
}

std::pair<int, int> PropInfoLoader::getPropCollectPriority(const std::string& name) const
{
    const auto found = priorities.find(name);
    return found == priorities.end() ? std::pair(0, 0) : found->second;
}

RewardItems PropInfoLoader::sortAndAdjustPriorities(RewardItems items)
{
    // With all items in one batch, the sort below goes by their order alone.
    for (auto& item : items)
        item.batch = 1;
    return groupSortAndAdjustPriorities(std::move(items));
}

RewardItems PropInfoLoader::groupSortAndAdjustPriorities(RewardItems items)
{
    // Stable, so items with equal batch and order keep the sequence in which they were given.
    std::stable_sort(items.begin(), items.end(),
        [](const auto& a, const auto& b) { return std::tie(a.batch, a.order) < std::tie(b.batch, b.order); });
    int oldBatch = 0, batch = 0, order = 0;
    for (auto& item : items) {
        // The test for 0 catches the first item; without it, a list that begins with batch 0 would
        // match oldBatch and never be numbered from 1. As (batch, order), the items (2,5), (2,9),
        // (7,1) become (1,1), (1,2), (2,1).
        if (batch == 0 || item.batch != oldBatch) {
            oldBatch = item.batch;
            ++batch;
            order = 0;
        }
        item.batch = batch;
        item.order = ++order;
    }
    return items;
}

}
