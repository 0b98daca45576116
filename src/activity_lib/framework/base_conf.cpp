/*
 * Turns the texts of an activity's configuration into numbers, flags and rewards. load() checks a
 * document before an ALBaseConf is built on it or given it as a replacement, and all later answers
 * are read from that document on demand. Pictures that the document does not name are looked up in
 * the prop table.
 */
#include "src/activity_lib/framework/base_conf.h"

#include "platform/engine/texture/sprite_frame_cache.h"
#include "src/kiv_core/log.h"
#include "src/kiv_core/text.h"
#include "src/kiv_core/value_lists.h"
#include "src/zaroz/reward/prop_info_loader.h"

namespace actlib {

ALBaseConf::Document ALBaseConf::load(const std::string& path)
{
    auto document = std::make_unique<kivutils::BaseConf>(path);
    // The name serves as the test of a readable file, so a document without one is refused too.
    if (!document->getConf("global", "name").empty())
        return document;
    kivcore::log(kivcore::LogLevel::Error, "Activity", "[{}] The configuration {} is missing or damaged", path);
    return nullptr;
}

void ALBaseConf::updateConfigInRound(Document replacement)
{
    // The result of load() can be passed in directly: after a failed load the activity keeps its
    // present rules.
    if (replacement)
        document = std::move(replacement);
}

int ALBaseConf::number(Text sheet, Text path) const { return kivcore::leadingInt(text(sheet, path)); }

int ALBaseConf::seconds(Text sheet, Text path) const { return kivutils::parseStringAsTime(text(sheet, path)); }

bool ALBaseConf::flag(Text sheet, Text path, bool fallback) const
{
    Text value = text(sheet, path);
    // The fallback stands in only for a missing value. Any text other than "1", even "true", turns
    // the flag off.
    return value.empty() ? fallback : value == "1";
}

ALRewardItem ALBaseConf::rewardAt(Text sheet, Text row) const
{
    ALRewardItem item;
    item.reward = text(sheet, row + ":reward");
    // A row without a reward gives an empty item, and its other columns are not read.
    if (item.reward.empty())
        return item;
    item.style = text(sheet, row + ":reward_style");
    item.cnt = text(sheet, row + ":reward_cnt");
    if (Text content = text(sheet, row + ":reward_content"); item.style == "box" && !content.empty())
        item.content = kivutils::parseAsPairStringList(content);
    return item;
}

ALRewardItem ALBaseConf::getEntryRewards() const
{
    Text rewards = text("global", "entryRewards");
    const std::vector<std::string> parts = kivcore::split(rewards, ":");
    // Only a single reward such as "coin:100" is taken. A list with commas or a kind without a
    // count gives an empty item.
    if (parts.size() < 2 || rewards.find(',') != std::string::npos)
        return {};
    return { parts[0], "", parts[1], {} };
}

ALBaseConf::Text ALBaseConf::getRewardResPng(Text kind) const
{
    // Picture and sheet fall back separately, so a file that names only the picture still gets its
    // sheet from the prop table.
    Text own = text("resources", "rewards:" + kind + ":sp");
    return own.empty() ? kivcomps::PropInfoLoader::getInstance()->getPropInfo(kind).pictureName : own;
}

ALBaseConf::Text ALBaseConf::getRewardResPlist(Text kind) const
{
    Text own = text("resources", "rewards:" + kind + ":plist");
    return own.empty() ? kivcomps::PropInfoLoader::getInstance()->getPropInfo(kind).plistName : own;
}

PicturedRewards ALBaseConf::withPictures(const RewardPairs& rewards) const
{
    PicturedRewards items;
    for (const auto& [kind, count] : rewards) {
        items.push_back({ kind, getRewardResPng(kind), getRewardResPlist(kind), count });
        if (!items.back().plist.empty())
            vestra::SpriteFrameCache::getInstance()->addSpriteFramesWithFile(items.back().plist);
    }
    return items;
}

int ALBaseConf::strategyCount(Text strategy) const
{
    // The setting holds one strategy with its count. With "byLv:5", getResCollectedByLv() gives 5
    // and getResCollectedByMins() gives 0.
    const std::vector<std::string> parts = kivcore::split(text("global", "resStrategy"), ":");
    return parts.size() >= 2 && parts[0] == strategy ? kivcore::leadingInt(parts[1]) : 0;
}

}
