/*
 * Gives the pages their shared services: callers for commands, notices, the checks before joining
 * and the step into a new guild. A failure heard by awaiting() or asking() goes through
 * processErrCode() and leads to a notice or the page's own handler only if that returns false.
 * awaiting() sends its callbacks through the overlays, while asking() passes them straight on.
 * Parents, activities and the delegate come from uiParams, so its owner has to fill it before
 * pages open.
 */
#include "src/guild/pages/page_host.h"

#include "platform/store/batch.h"
#include "src/guild/core/guild_text.h"
#include "src/guild/profile/personal_system.h"

namespace guild {

PageHost::PageHost(GuildData& model, GuildFunc& commands)
    : model(model)
    , commands(commands)
    , overlays([this] { return popupParent(); }, "Guild OverTime")
{
}

GuildSystemDelegate& PageHost::game() const
{
    // Stands in while there is no delegate, so callers need no null check. All hosts share this
    // one object.
    static GuildSystemDelegate absent;
    return uiParams.delegate ? *uiParams.delegate : absent;
}

vestra::Node* PageHost::popupParent() const
{
    // A node can still exist after it has left the running scene, and a popup under it would not
    // be seen.
    return uiParams.popupNode && uiParams.popupNode->isRunning() ? uiParams.popupNode.get() : uiParams.defaultPopupNode.get();
}

void PageHost::notify(const std::string& key, const std::string& value) { _createGeneralNotify(guildText(key, value)); }

GuildFunc::Caller PageHost::awaiting(Action onSuccess, Refusal refusal)
{
    return awaiting(std::move(onSuccess), [this, refusal](int code) { showRefusal(code, refusal); });
}

GuildFunc::Caller PageHost::awaiting(Action onSuccess, std::function<void(int)> onRefused)
{
    const auto onFail = [this, onRefused](int code) {
        if (!processErrCode(code))
            onRefused(code);
    };
    const Overlays::Callbacks once = overlays.await({ std::move(onSuccess), onFail });
    return { this, once.onSuccess, once.onFail };
}

GuildFunc::Caller PageHost::asking(Action onSuccess, Refusal refusal)
{
    return { this, std::move(onSuccess), [this, refusal](int code) { reportFailure(code, refusal); } };
}

void PageHost::reportFailure(int errorCode, Refusal refusal)
{
    if (!processErrCode(errorCode))
        showRefusal(errorCode, refusal);
}

bool PageHost::requireMissingLives()
{
    const bool areMissing = game().getMissingLives() > 0;
    if (!areMissing)
        notify("key73");
    return areMissing;
}

// The server hears of the lives only when they are stored, so that a kill in between cannot lose them.
void PageHost::addGivenLives(int count, E_Change_Resource_Reasion reason, std::function<void()> claim)
{
    // Stays open to the end of the function, so the profile's change and the game's both fall into
    // it, and claim is registered before it closes.
    const kv::Batch allOrNothing;
    PersonalSystem::getInstance()->energyCounts(count);
    game().OnGuildChangeDataWithPlacement(E_Reward_Resource_Type::Life, reason, count);
    kv::Batch::whenStored(std::move(claim));
}

bool PageHost::requireNameAndLevel()
{
    PersonalSystem& player = *PersonalSystem::getInstance();
    // The name comes first and ends the check, so a player who lacks both gets one notice at a
    // time. The level bound is inclusive: with 20 required, 19 is refused and 20 passes.
    if (player.getPlayerName().empty()) {
        _createGeneralNotify("You have to create your personal information.");
        player.showCreateNamePopup();
        return false;
    }
    const int level = game().getGuildSystemAvtiveLevel();
    if (player.getPlayerLevel() < level)
        _createGeneralNotify("You have to reach " + std::to_string(level) + " levels to join guild.");
    return player.getPlayerLevel() >= level;
}

void PageHost::watchChatNotification()
{
    commands.registGuildChatNotification({ .node = this, .onSuccess = [this] { clearMainIcon(); } });
}

void PageHost::enterNewGuild()
{
    watchChatNotification();
    commands.getGuildChatNotification();
    game().jumpToGuildTabForRefresh();
}

// Prizes come first: they could still be claimed. If both events warn, the one from whose page the player came is named.
std::optional<std::string> PageHost::warningActivity() const
{
    const auto hasPrize = [](const auto& activity) { return activity && activity->hasUnclaimedPrize(); };
    if (hasPrize(uiParams.battleSystem) || hasPrize(uiParams.treasureSystem))
        return "未领取";
    const auto warns = [](const auto& activity) { return activity && !activity->getWarnKeyWhenChangeGuild().empty(); };
    const bool battleWarns = warns(uiParams.battleSystem), treasureWarns = warns(uiParams.treasureSystem);
    if (!battleWarns && !treasureWarns)
        return {};
    // With both warning, the tag "TeamBattle" names the battle, and "TeamTreasure" or an empty tag
    // the treasure. With only one warning, the tag plays no part.
    return battleWarns && (callerTag == "TeamBattle" || !treasureWarns) ? "竞赛活动" : "宝藏活动";
}

void PageHost::showRefusal(int errorCode, Refusal refusal)
{
    _createGeneralNotify(refusal == Refusal::ErrorText ? failureText(errorCode) : guildText("key120"));
}

}
