/*
 * Opens the panel, takes one choice and reports it only after the exit has played.
 */
#include "src/marbo_game/phases/retention_panel.h"

#include "platform/engine/scene/node.h"

using kivutils::ScriptScene;

namespace z5 {

void RetentionPanel::open(vestra::Node* parent, const Look& look, Answers answers)
{
    // A second call while the panel is up is dropped, answers included.
    if (panel)
        return;
    stays.reset();
    panel = ScriptScene::open(parent, look.file,
        {
            { "绑定节点", &container },
            { look.stayButton,
                [this, mayStay = answers.mayStay] {
                    // stays is checked first, so mayStay() is not asked again once a choice is
                    // made.
                    if (!stays && mayStay())
                        choose(true);
                } },
            { look.leaveButton, [this] { choose(false); } },
            { "弹窗退出完成",
                [this, closed = answers.closed] {
                    panel.close();
                    // An exit without a choice counts as leaving.
                    closed(stays.value_or(false));
                } },
        });
    panel.set("P-购买所需金币数", look.price);
    panel.run("游戏退出挽回弹窗进入");
}

void RetentionPanel::choose(bool stay)
{
    if (stays)
        return;
    stays = stay;
    panel.run("游戏退出挽回弹窗退出");
}

}
