/*
 * Carries the level's ad requests and statistics to the services behind them. An ad type is first
 * translated to a page name, and an empty name ends the request; an interstitial is also dropped
 * when ads are removed. A level report gets its group and level here, goes to the statistics
 * service and is then logged. A finished level also moves some properties into the counters of the
 * ad front, which the plain forwarding methods at the end read and change too.
 */
#include "src/debug/lib_debug.h"
#include "src/marbo_game/ab_test/kiv_ab_test.h"
#include "src/marbo_game/control/game_system.h"
#include "src/marbo_proj/ads/game_tarvik_tool.h"
#include "src/marbo_proj/game/level_host.h"
#include "src/tarvik_sdk/bridge/tarvik_platform.h"

using zaroz::LibDebug;

namespace z5 {

namespace {

// The properties of a finished level that are kept in counters.
constexpr struct {
    // Looked up in the properties given to levelFinish.
    const char* property;
    int counter;
    // setCustomInt is for a value that replaces the last one, addCustomInt for one that sums up
    // over levels: an add_bottle_count of 2 and then of 3 raises its counter by 5.
    void (z5TarvikTool::*change)(int, int);
} finishCounters[] {
    { "pre_5_levels_score", CustomInt::last5LevelsScore, &z5TarvikTool::setCustomInt },
    { "pre_10_levels_score", CustomInt::last10LevelsScore, &z5TarvikTool::setCustomInt },
    { "ad_bottle_count", CustomInt::adBottles, &z5TarvikTool::addCustomInt },
    { "color_change_count", CustomInt::colorChanges, &z5TarvikTool::addCustomInt },
    { "add_bottle_count", CustomInt::addedBottles, &z5TarvikTool::addCustomInt },
    { "step_back_count", CustomInt::stepsBack, &z5TarvikTool::addCustomInt },
};

z5TarvikTool& adFront() { return *z5TarvikTool::getInstance(); }

void logLevel(const char* tag, const char* title, int group, int level)
{
    LibDebug::getInstance()->visualLog(tag, title, { { "分组ID", std::to_string(group) }, { "关卡ID", std::to_string(level) } });
}

}

// --- Ads --------------------------------------------------------------------------------------------------------------

std::string adPageOf(z5GameADType type)
{
    // Indexed by the numeric value of z5GameADType, so the order must follow the enum. Item stands
    // twice because two neighbouring types share that page; dropping one would shift the names
    // behind it.
    constexpr const char* pages[] { "Before", "After", "PrelevelItem", "Item", "Item", "Gift", "ReliveTime", "ReliveRefresh",
        "RewardBefore" };
    // A negative type becomes a huge size_t, so the one comparison below covers both ends: index 8
    // gives RewardBefore, while 9 or -1 gives an empty name.
    const auto index = static_cast<size_t>(type);
    return index < std::size(pages) ? pages[index] : "";
}

void LevelHost::showInterAD(z5GameADType type, Done onClosed, Done onFailed)
{
    const std::string page = adPageOf(type);
    if (page.empty())
        return;
    // Tested after the page, so a type without a page leaves no log entry. With ads removed the
    // request is logged and both callbacks are discarded.
    if (isNoADs())
        LibDebug::getInstance()->visualLog("Tarvik广告", "插屏广告", { { "免广告状态", "不展示" }, { "版位", page } });
    else
        adFront().showInterAD(page, std::move(onClosed), std::move(onFailed));
}

// For a type without a page the answer is false, and the ad front is not asked.
bool LevelHost::isHaveVideoAD(z5GameADType type) { return !adPageOf(type).empty() && adFront().isHaveVideoAD(adPageOf(type)); }

void LevelHost::tryShowVideoAD(z5GameADType type, Done onReward, Done onFailed, Done onNoVideo)
{
    if (const std::string page = adPageOf(type); !page.empty())
        showVideoForPlayer(page, std::move(onReward), std::move(onFailed), std::move(onNoVideo));
}

void LevelHost::trackAdEvent(const std::string& name) { TarvikPlatform::trackMaxEventIfApplovinUser(name); }

// --- Statistics -------------------------------------------------------------------------------------------------------

void LevelHost::levelStart()
{
    // reportLevelEnd reads group and level from the same two sources, so that the start and the
    // end of a level can be matched.
    const int group = KivABTest::getInstance()->getInitialGroup(), level = levels->getLevelID();
    // Counted before the report, so a counter read while reporting already includes this level.
    adFront().addCustomInt(CustomInt::levelsStarted, 1);
    feature<IStatisticsService>().levelStart(group, level);
    logLevel("GT", "关卡开始", group, level);
}

void LevelHost::levelFail(const std::string& text, const Properties& properties, int first, int second)
{
    reportLevelEnd({ LevelEndReport::Kind::fail, text, properties, first, second }, "关卡失败");
}

void LevelHost::levelQuit(const std::string& text, const Properties& properties, int first, int second)
{
    reportLevelEnd({ LevelEndReport::Kind::quit, text, properties, first, second }, "关卡中断");
}

void LevelHost::levelReplay(const std::string& text, const Properties& properties, int first, int second)
{
    reportLevelEnd({ LevelEndReport::Kind::replay, text, properties, first, second }, "关卡重玩");
}

void LevelHost::levelFinish(const std::string& text, const Properties& properties, int first, int second)
{
    reportLevelEnd({ LevelEndReport::Kind::finish, text, properties, first, second }, "关卡完成");
    for (const auto& [property, counter, change] : finishCounters) {
        // A missing property is skipped and not taken as 0, which would overwrite a stored score
        // through setCustomInt. A property that is present but not a number does count as 0,
        // because int_value returns that.
        if (const auto found = properties.find(property); found != properties.end())
            (adFront().*change)(counter, found->second.int_value());
    }
}

void LevelHost::reportLevelEnd(LevelEndReport report, const char* logTitle)
{
    report.group = KivABTest::getInstance()->getInitialGroup();
    report.level = levels->getLevelID();
    // Called once group and level are filled in, and before the log lines below touch the
    // properties.
    feature<IStatisticsService>().levelEnd(report);

    logLevel("GT关卡", logTitle, report.group, report.level);
    // operator[] inserts a null entry for a missing property, which int_value reads as 0. This
    // changes just the local report, after it has been handed to the statistics service.
    const auto count = [&report](const char* property) { return std::to_string(report.properties[property].int_value()); };
    LibDebug::getInstance()->visualLog("GT关卡", "关卡失败-道具事件",
        { { "广告个数", count("video_ad_num") }, { "步数", count("used_steps") }, { "道具使用次数", count("props_used_num") } });
}

int LevelHost::getCustomInt(int index) { return adFront().getCustomInt(index); }

void LevelHost::addCustomInt(int index, int value) { adFront().addCustomInt(index, value); }

void LevelHost::setCustomInt(int index, int value) { adFront().setCustomInt(index, value); }

void LevelHost::onANAEventPush(z5GameGAGameType type, const Properties& properties)
{
    adFront().onANAEventPush(type, properties);
}

void LevelHost::sendPropItemInfo(
    z5GameEventPlacement placement, z5GameEventItem item, int count, int level, const EventItems& items)
{
    adFront().sendPropItemInfo(placement, item, count, level, items);
}

}
