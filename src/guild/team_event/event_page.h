// What the main pages of team battle and team treasure share: the ranking of the guild's members, and the bubbles at its rows.
#pragma once

#include "src/guild/screen/page.h"
#include "src/guild/screen/pinned_list.h"
#include "src/guild/team_event/member_rows.h"

namespace guild {

class TeamEventSystem;
struct ResultEvent;

class TeamEventPage {
public:
    virtual ~TeamEventPage() = default;

    Page page;

protected:
    static constexpr vestra::Size rowSize { 1081.6F, 192.66F };

    // What the two events' scenes call the same things.
    struct RowNames {
        const char *memberFile, *headingFile, *cannotJoinKey;
        const char *points, *prizeCount, *prizeButton;
    };

    // A row of a ranking, with the nodes that it has reported.
    struct Row {
        vestra::Node* node(const std::string& name) const;

        ScriptScene scene;
        std::shared_ptr<std::map<std::string, vestra::Weak<vestra::Node>>> nodes;
    };
    using RowAction = std::function<void(const Row&)>;

    TeamEventPage(TeamEventSystem& event, const RowNames& names) : event(event), names(names) { }

    void openPage(const std::string& file, ScriptTable table);
    void onSuccessOf(const ResultEvent& result, std::function<void()> action) const; // For as long as the page stands.
    static void showRows(PinnedList& list, PinnedList::Rows rows); // They slide in.
    void showMembers(const TeamEventStore& store, bool leavesRoomForBar);

    static Row openRow(vestra::Node* cell, const std::string& file, const std::map<std::string, RowAction>& buttons);
    void openBubble(const std::string& file, const PinnedList::Spot& spot, ScriptTable table = {});
    void openDetailsBubble(const PinnedList& list, const Row& row, const char* function, std::function<void()> showDetails);
    virtual void onPrizeTapped(const Row& row, bool isPinned) = 0;
    virtual void closeBubbles() { bubble.close(); }

    static constexpr float roomForBubble = 274;

    MemberRows members;
    PinnedList memberList;
    vestra::Weak<vestra::Node> settleBarTop;
    Page bubble;

private:
    void fillHeading(vestra::Node* cell, MemberRows::Heading heading) const;
    void fillMember(vestra::Node* cell, size_t index, bool isPinned);

    TeamEventSystem& event;
    const RowNames names;
};

}
