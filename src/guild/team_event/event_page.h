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
    // What the two events' scenes call the same things.
    struct Names {
        const char *pageFile, *countdownFunction;
        const char *explanationType, *explanationKey; // Of the start page, as the details button opens it.
        const char *memberFile, *headingFile, *cannotJoinKey;
        const char *points, *prizeCount, *prizeButton;
    };

    virtual ~TeamEventPage() = default;

    Page page;

protected:
    static constexpr vestra::Size rowSize { 1081.6F, 192.66F };

    // A row of a ranking, with the nodes that it has reported.
    struct Row {
        vestra::Node* node(const std::string& name) const;

        ScriptScene scene;
        std::shared_ptr<std::map<std::string, vestra::Weak<vestra::Node>>> nodes;
    };
    using RowAction = std::function<void(const Row&)>;

    TeamEventPage(TeamEventSystem& event, const Names& names) : event(event), names(names) { }

    void openPage(ScriptTable table); // It adds the answers for the countdown, the details button and the bar.
    void onSuccessOf(const ResultEvent& result, std::function<void()> action) const; // For as long as the page stands.
    static void showRows(PinnedList& list, PinnedList::Rows rows); // They slide in.
    void showMembers(const TeamEventStore& store);
    vestra::Node* bottomInset() const { return hasRoomForBar ? settleBarTopNode.get() : nullptr; }

    static Row openRow(vestra::Node* cell, const std::string& file, const std::map<std::string, RowAction>& buttons);
    void openBubble(const std::string& file, const PinnedList::Spot& spot, ScriptTable table = {});
    void createProfile(const PinnedList& list, const Row& row, const char* function, std::function<void()> showDetails);
    virtual void onPrizeTapped(const Row& row, bool isPinned) = 0;
    virtual void closeBubbles() { bubble.close(); }

    static constexpr float roomForBubble = 274;

    MemberRows memberRows;
    PinnedList memberList;
    vestra::Weak<vestra::Node> settleBarTopNode;
    bool hasRoomForBar = false; // The lists end above the bar that comes up at the end of the event.
    Page bubble;

private:
    void fillHeading(vestra::Node* cell, MemberRows::Heading heading) const;
    void createOneCell(vestra::Node* cell, size_t index, bool isPinned);

    TeamEventSystem& event;
    const Names names;
};

}
