/*
 * Edits a guild's terms of entry on a draft, so the guild itself changes only when applyTo() is
 * called. The owning form adds the arrows to its script table with withArrows(), opens its scene,
 * then calls show(). The arrows hold this object's address, so it must outlive the scene.
 */
#include "src/guild/forms/entry_terms.h"

#include "src/guild/profile/personal_system.h"

namespace guild {

namespace {

constexpr int levelStep = 50;

}

ScriptTable EntryTerms::withArrows(ScriptTable table)
{
    // With just two types, both arrows do the same.
    const auto flipType = [this] {
        draft.openType = draft.guildIsOpen() ? 1 : 0;
        showDraft();
    };
    table.emplace_back(names.previousType, flipType);
    table.emplace_back(names.nextType, flipType);
    table.emplace_back(names.lowerLevel, [this] { stepLevel(-levelStep); });
    table.emplace_back(names.higherLevel, [this] { stepLevel(levelStep); });
    return table;
}

void EntryTerms::show(const GuildConfig& guild)
{
    draft = guild;
    showDraft();
}

void EntryTerms::applyTo(GuildConfig& guild) const
{
    guild.openType = draft.openType;
    guild.levelRequire = draft.levelRequire;
}

void EntryTerms::stepLevel(int step)
{
    // For a player of level 120 the requirement goes 0, 50, 100, and 150 is refused with a notice.
    // A step below 0 changes nothing; lowering is not compared with the player's level.
    const int level = draft.levelRequire + step;
    if (step > 0 && level > PersonalSystem::getInstance()->getPlayerLevel())
        return host.notify("key83", std::to_string(level));
    if (level >= 0)
        draft.levelRequire = level;
    showDraft();
}

void EntryTerms::showDraft() const
{
    form.set("P-加入条件", draft.levelRequire);
    form.set("P-公会类型", draft.guildTypeString());
    form.run(names.showLevel);
    form.run(names.showType);
}

}
