/*
 * Finds its way through the game by looking at the buttons that can be hit at the moment. goOnTo()
 * repeats one look, at most one tap and a short wait, so it needs no knowledge of which windows
 * come or in what order.
 */
#include "tests/marbo_proj/support/played_project.h"

#include "app/screen_reader.h"

namespace z5 {

void PlayedProject::goOnTo(int level)
{
    // 120 looks with 0.25 seconds between them give up after about 30 seconds.
    for (int look = 0; look < 120; ++look) {
        if (levelOnScreen() == level && isBoardOpen())
            return;
        pressIfThere({ "reward_take", "完成", "领取按钮", "游戏开始按钮点击", "点击继续游戏按钮", "关卡进入按钮点击", "got_it",
            "关闭面板" });
        player.wait(0.25F);
    }
    throw StepFailure("level " + std::to_string(level) + " does not come: " + testing::PrintToString(screen_reader::scenes()));
}

bool PlayedProject::pressIfThere(const std::vector<std::string>& names)
{
    for (const screen_reader::Button& button : screen_reader::buttonsThatCanBeHit()) {
        // The order of the buttons decides; the order of `names` gives no priority.
        if (std::ranges::find_first_of(button.names, names) != button.names.end()) {
            player.tap(button.middle);
            return true;
        }
    }
    return false;
}

void PlayedProject::openPack()
{
    press("点击卡包");
    shows("got_it"); // Six rare cards take longer to turn over than press() waits.
    press("got_it");
}

}
