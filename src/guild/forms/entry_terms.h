// Who may join a guild, as the forms for founding and for the settings edit it: open or closed, and from which level.
#pragma once

#include "src/guild/pages/page_host.h"

namespace guild {

class EntryTerms {
public:
    // What a form calls the four arrows, and the functions that show the two values.
    struct Names {
        const char *previousType, *nextType, *lowerLevel, *higherLevel;
        const char *showType, *showLevel;
    };

    EntryTerms(PageHost& host, const ScriptScene& form, const Names& names) : host(host), form(form), names(names) { }

    ScriptTable withArrows(ScriptTable table);
    void show(const GuildConfig& guild);
    void applyTo(GuildConfig& guild) const;

private:
    void stepLevel(int step);
    void showDraft() const;

    PageHost& host;
    const ScriptScene& form;
    const Names names;
    GuildConfig draft;
};

}
