#include "src/guild/ranks/rank_view_ui.h"

#include "src/guild/core/guild_text.h"

namespace guild {

RankViewUI::RankViewUI(vestra::Node* parent, RankListView::Surroundings given, const std::string& region)
    : surroundings(std::move(given))
{
    rankPageLayer.open(parent, "排行榜_合集页.quendo",
        {
            { reportNodes, "列表区域顶部定位节点", &surroundings.listTopAnchorNode },
            { reportNodes, "玩家排行界面",
                [this, region](const ScriptCall& call) { players.setUp(call.node, "P-世界名称", region); } },
            { reportNodes, "公会排行界面",
                [this, region](const ScriptCall& call) { teams.setUp(call.node, "P-全球名称", region); } },
            { "点击Players按钮", [this] { players.open(); } },
            { "点击Teams按钮", [this] { teams.open(); } },
        });
    rankPageLayer.run(reportNodes);
    rankPageLayer.set("P-当前页面", "Players页面");
    rankPageLayer.run("展示页面");
    // The rows are built one frame later, since building them together with the page would take longer than a frame. The
    // timer ends with the page.
    if (rankPageLayer)
        rankPageLayer.node()->scheduleOnce([this](float) { players.open(); }, 0, "openPlayers");
}

RankViewUI::SubPage::SubPage(const RankListView::Surroundings& surroundings, RankKind kind)
    : world(surroundings, kind, RankScope::World)
    , region(surroundings, kind, RankScope::Region)
{
}

void RankViewUI::SubPage::setUp(vestra::Node* node, const char* worldVariable, const std::string& regionTitle)
{
    ScriptTable table;
    world.addAnswersTo(table);
    region.addAnswersTo(table);
    scene = ScriptScene::of(node, std::move(table));
    scene.run(reportNodes);
    scene.set("P-当前页面", "全球页面");
    scene.set(worldVariable, guildText("Key124"));
    scene.set("P-本地名称", regionTitle);
    scene.run("展示页面");
}

// The region's list can be the visible one only if it has been opened before.
void RankViewUI::SubPage::open()
{
    world.open();
    region.putControlsAway();
}

}
