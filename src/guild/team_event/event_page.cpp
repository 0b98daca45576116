/*
 * Runs the page on which a team event ranks the guild's members. openPage opens the scene and
 * collects the nodes it reports; showMembers then turns the store into rows, which the list fills
 * cell by cell through fillHeading or createOneCell. The row callbacks read memberRows by index,
 * so the list and memberRows must change together. Rows and bubbles are scenes of their own: a row
 * reports its nodes through openRow, and these nodes tell where its bubble goes.
 */
#include "src/guild/team_event/event_page.h"

#include "src/guild/core/compo_guild.h"
#include "src/guild/core/guild_text.h"
#include "src/guild/data/data_manager.h"
#include "src/guild/profile/avatar_painter.h"
#include "src/guild/profile/personal_system.h"
#include "src/guild/team_event/team_event_system.h"
#include "src/zaroz/button/compo_button.h"

namespace guild {

// The lookup adds an empty entry for a name that was not reported, so the result is then null, as
// it is for a node that has gone.
vestra::Node* TeamEventPage::Row::node(const std::string& name) const { return (*nodes)[name].get(); }

void TeamEventPage::openPage(ScriptTable table)
{
    table.emplace_back(reportNodes, "倒计时",
        [this](const ScriptCall& call) { event.showTimeLeftOn(ScriptScene::of(call.node), names.countdownFunction); });
    // The page is hidden and not closed, so its nodes and listeners remain while the start page is
    // up.
    table.emplace_back("点击详情按钮", [this] {
        page.setVisible(false);
        event.createStartLayer(names.explanationType, names.explanationKey);
    });
    table.emplace_back(reportNodes, "结算底部栏顶点", &settleBarTopNode);
    page.open(event.popupNode(), names.pageFile, std::move(table));
    if (!page)
        return;
    // The answers for the countdown and the bar are in the table by now, so this run can start the
    // one and fill settleBarTopNode.
    page.run(reportNodes);
    // A touch that reaches the page's own area closes open bubbles as soon as the finger goes
    // down.
    zaroz::CompoButton::GetOrCreateFrom(page.node())->addCustomShieldButton(false, 0, [this](vestra::Ref*, int touch) {
        if (touch == vestra::Control::TouchDown)
            closeBubbles();
    });
}

void TeamEventPage::onSuccessOf(const ResultEvent& result, std::function<void()> action) const
{
    if (!page)
        return;
    // The listener belongs to the page's node. Failed answers are passed over without a call.
    CompoGuild::GetOrCreateFrom(page.node())->addOneListener(result, [action](NetWorkEndData* answer) {
        if (answer->isSuccess)
            action();
    });
}

void TeamEventPage::showRows(PinnedList& list, PinnedList::Rows rows)
{
    list.show(std::move(rows));
    list.slideIn();
}

// --- The members ------------------------------------------------------------------------------------------------------

void TeamEventPage::showMembers(const TeamEventStore& store)
{
    static constexpr vestra::Size headingSize { rowSize.width, 101.4F };
    const auto isHeading = [this](size_t index) { return memberRows.rows[index].heading != MemberRows::Heading::None; };
    // This must come before showRows: the count, the sizes and the fill callbacks below all refer
    // to the new rows.
    memberRows = { store, event.data.getSelfData()->user_id };
    // bottomInset is evaluated once here, so hasRoomForBar has to be set, and the bar's node
    // reported, before showMembers is called.
    showRows(memberList,
        {
            .count = memberRows.rows.size(),
            .ownRow = memberRows.ownRowIndex,
            .size = [isHeading](size_t index) { return isHeading(index) ? headingSize : rowSize; },
            .fill =
                [this, isHeading](vestra::Node* cell, size_t index, bool isPinned) {
                    if (isHeading(index))
                        fillHeading(cell, memberRows.rows[index].heading);
                    else
                        createOneCell(cell, index, isPinned);
                },
            .inset = bottomInset(),
        });
}

void TeamEventPage::fillHeading(vestra::Node* cell, MemberRows::Heading heading) const
{
    const ScriptScene row = openPart(cell, names.headingFile);
    row.set("P-内容", guildText(heading == MemberRows::Heading::CannotJoin ? names.cannotJoinKey : "Key150"));
    row.run("展示页面");
}

void TeamEventPage::createOneCell(vestra::Node* cell, size_t index, bool isPinned)
{
    const MemberRows::Row& member = memberRows.rows[index];
    // The user id is copied, as memberRows may be replaced while the cell can still be tapped. The
    // row index is read at the tap instead, so it fits the rows of that moment.
    const auto onTap = [this, isPinned, userId = member.userId](const Row& row) {
        // The pinned cell is a second view of the player's own row; tapping it leads to the row's
        // place in the list and opens no profile.
        if (isPinned)
            return memberList.scrollTo(memberRows.ownRowIndex);
        createProfile(memberList, row, "展示页面",
            [this, userId] { PersonalSystem::getInstance()->showOthersConfigPage(userId, page.node()); });
    };
    const Row row = openRow(cell, names.memberFile,
        { { "点击整体按钮", onTap },
            { names.prizeButton, [this, isPinned](const Row& tapped) { onPrizeTapped(tapped, isPinned); } } });
    // The reference stays valid, as getItem returns an entry of the table or a static empty item.
    // A kind without a picture is shown with count 0, whatever the prize says.
    const std::string& picture = event.rewardTable.getItem(member.prize.type).picture;
    row.scene.set("P-名次", member.rank);
    row.scene.set("P-机主", static_cast<int>(index) == memberRows.ownRowIndex);
    row.scene.set("P-用户名", member.nickname);
    row.scene.set(names.points, member.points);
    row.scene.set(names.prizeCount, picture.empty() ? 0 : member.prize.count);
    if (!picture.empty())
        row.scene.set("P-奖励物图片", picture);
    row.scene.run("展示页面");
    // The avatar's node is known because openRow has already let the scene report its nodes.
    paintAvatar(row.node("个人信息_玩家头像"), member.avatar, member.frame);
}

// --- Rows and their bubbles -------------------------------------------------------------------------------------------

TeamEventPage::Row TeamEventPage::openRow(
    vestra::Node* cell, const std::string& file, const std::map<std::string, RowAction>& buttons)
{
    // The map is shared by the report answer, the button actions and the returned row. It is still
    // empty when the table is built and is filled by the run below. Its nodes are weak, so it does
    // not keep a cell alive.
    const auto nodes = std::make_shared<std::map<std::string, vestra::Weak<vestra::Node>>>();
    ScriptTable table { { reportNodes, [nodes](const ScriptCall& call) { (*nodes)[call.value] = call.node; } } };
    // A tapped action gets a row with an empty scene and may use only its nodes. The action is
    // copied because the map of buttons can end with the call.
    for (const auto& [button, action] : buttons)
        table.emplace_back(button, [nodes, action = action] { action({ {}, nodes }); });
    const Row row { openPart(cell, file, std::move(table)), nodes };
    row.scene.run(reportNodes);
    return row;
}

void TeamEventPage::openBubble(const std::string& file, const PinnedList::Spot& spot, ScriptTable table)
{
    bubble.open(page.node(), file, std::move(table));
    // The spot is in world coordinates, while the bubble is a child of the page and needs the
    // page's own.
    if (bubble)
        bubble.node()->setPosition(page.node()->convertToNodeSpace(spot.worldPoint));
    bubble.set("P-位置", spot.side());
}

void TeamEventPage::createProfile(const PinnedList& list, const Row& row, const char* function, std::function<void()> showDetails)
{
    // The row's two anchor nodes and the height needed, 274, decide where the bubble goes. The
    // values below are set before the scene's function runs, so that it finds them.
    openBubble("公会系统_公会信息界面_成员管理.quendo",
        list.spotBelow(row.node("查看详情定位点上"), row.node("查看详情定位点下"), roomForBubble),
        { { "点击查看详情按钮", std::move(showDetails) } });
    bubble.set("P-机主身份", "普通成员");
    bubble.set("P-当前成员身份", "普通成员");
    bubble.set("P-行ID", 1);
    bubble.run(function);
}

}
