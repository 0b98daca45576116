/*
 * Takes a player from the tap on "Join" to membership, a pending application or a notice. Without
 * a guild the path is start(), apply() and learnOutcome(), which asks the server what became of
 * the application. A member goes through a popup, confirmSwitch() and switchTo() instead. The
 * results leave through the callbacks, which the owner has to set before start().
 */
#include "src/guild/finding/join_road.h"

#include "src/guild/profile/personal_system.h"
#include "src/guild/screen/guild_icon.h"

namespace guild {

namespace {

const char* refusalKey(int errorCode)
{
    switch (errorCode) {
    case LevelTooLow: return "key105";
    case GuildIsFull: return "key106";
    case HasBeenKicked: return "key107";
    case ApplicationExists: return "key113";
    default: return "key120";
    }
}

// The notice that says what keeps the player out, or nothing.
const char* obstacleTo(const GuildConfig& guild)
{
    // The level is looked at first: a player of level 30 who taps a full guild that requires 50 is
    // told about the level, not about the lack of room.
    if (PersonalSystem::getInstance()->getPlayerLevel() < guild.levelRequire)
        return refusalKey(LevelTooLow);
    return guild.isFull() ? refusalKey(GuildIsFull) : nullptr;
}

}

void JoinRoad::start(const GuildConfig& guild)
{
    if (!host.requireNameAndLevel())
        return;
    const std::optional<std::string> activity = host.warningActivity();
    // For a member neither a pending application nor an obstacle is looked at here. switchTo()
    // checks for obstacles after the player has confirmed, on fresh data.
    if (PersonalSystem::getInstance()->isPlayerIsInGuild())
        activity ? _changeGuildPopupInActivity(guild, *activity) : _changeGuildPopupForSetting(guild);
    else if (guild.isApplied)
        host.notify("key113");
    else if (const char* obstacle = obstacleTo(guild))
        host.notify(obstacle);
    else
        apply(guild.guildId);
}

void JoinRoad::apply(const std::string& guildId)
{
    // An application that already exists ends like one just made: onApplied runs and the player is
    // told that it is pending. Other codes lead to a notice, after onTurnedAway if the player has
    // been kicked.
    const auto onRefused = [this, guildId](int code) {
        if (code == ApplicationExists)
            return showApplied(guildId);
        if (code == HasBeenKicked)
            onTurnedAway();
        host.notify(refusalKey(code));
    };
    host.commands.applyToJoinGuild(guildId, host.awaiting([this, guildId] { learnOutcome(guildId); }, onRefused));
}

// A closed guild takes the application and leaves the player outside, so "not in a guild" is no error here.
void JoinRoad::learnOutcome(const std::string& guildId)
{
    // The order of the condition matters: processErrCode() is not asked about a code that merely
    // means "not in a guild". If it returns true for another code, nothing more happens here; if
    // false, the application counts as pending.
    const auto onFail = [this, guildId](int code) {
        if (meansNotInGuild(code) || !host.processErrCode(code))
            showApplied(guildId);
    };
    const Overlays::Callbacks answer = host.overlays.await({ onJoined, onFail });
    host.commands.checkCurrentGuildAndInit({ &host, answer.onSuccess, answer.onFail });
}

void JoinRoad::showApplied(const std::string& guildId)
{
    onApplied(guildId);
    host.notify("key113");
}

void JoinRoad::_changeGuildPopupForSetting(const GuildConfig& guild) { askToSwitch(guild, "公会系统_设置界面_切换公会.quendo"); }

void JoinRoad::_changeGuildPopupInActivity(const GuildConfig& guild, const std::string& activity)
{
    askToSwitch(guild, "公会系统_活动中_切换公会.quendo");
    switchPopup.set("P-活动类型", activity);
}

void JoinRoad::askToSwitch(const GuildConfig& guild, const std::string& file)
{
    const GuildConfig& own = host.model.userGuildConfig;
    // Both icons hang on one script function and are told apart by the second text, so a single
    // run below paints them both. The confirm button keeps only the id, because the guild is a
    // reference that need not last as long as the popup.
    switchPopup.open(host.popupParent(), file,
        {
            { "设置程序变量", "当前公会图标", guildIconPainter(own.logoId) },
            { "设置程序变量", "新公会图标", guildIconPainter(guild.logoId) },
            { "点击确认按钮", [this, id = guild.guildId] { confirmSwitch(id); } },
        });
    switchPopup.set("P-当前公会名称", own.guildName);
    switchPopup.set("P-新公会名称", guild.guildName);
    switchPopup.run("设置程序变量");
    switchPopup.run("展示页面");
}

// The guild is fetched anew, since it may have closed after its page was opened.
void JoinRoad::confirmSwitch(const std::string& guildId)
{
    // Shared, so that the record which the command fills still exists when the answer is handled.
    const auto guild = std::make_shared<GuildConfig>();
    host.commands.initByLubRank(guild, guildId, host.awaiting([this, guild] { switchTo(*guild); }));
}

void JoinRoad::switchTo(const GuildConfig& guild)
{
    // Unlike apply(), which leaves a closed guild to the server, a switch needs an open one.
    if (!guild.guildIsOpen())
        return host.notify("key111");
    if (const char* obstacle = obstacleTo(guild))
        return host.notify(obstacle);
    const auto reload = [this] { host.commands.checkCurrentGuildAndInit(host.awaiting(onJoined)); };
    // The owner hears of the failed switch before the notice appears.
    const auto onRefused = [this](int code) {
        onStayed();
        host.notify(refusalKey(code));
    };
    host.commands.switchGuild(guild.guildId, host.awaiting(reload, onRefused));
}

}
