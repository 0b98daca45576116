/*
 * Opens, hides and closes the scene that a Page owns, and opens smaller scenes that nobody has to
 * hold.
 */
#include "src/guild/screen/page.h"

#include "platform/engine/scene/node.h"
#include "src/guild/core/compo_guild.h"
#include "src/zaroz/button/compo_button.h"

#include <climits>

namespace guild {

void Page::open(vestra::Node* parent, const std::string& file, ScriptTable table)
{
    close();
    table.emplace_back("关闭页面", [this] { close(); });
    ScriptScene::operator=(ScriptScene::open(parent, file, std::move(table)));
}

void Page::setVisible(bool visible) const
{
    if (node())
        node()->setVisible(visible);
}

void Page::fadeAway()
{
    if (!node())
        return;
    // The listeners go before the scene starts to leave, the page's own "关闭页面" entry among them,
    // so nothing it tells on its way out is answered.
    CompoGuild::GetOrCreateFrom(node())->removeAllListener();
    zaroz::CompoButton::GetOrCreateFrom(node())->addShield(INT_MAX, {});
    closeSoftly();
}

ScriptScene openPart(vestra::Node* parent, const std::string& file, ScriptTable table)
{
    ScriptScene part = ScriptScene::open(parent, file, std::move(table));
    // Leaves the table with the scene, so its answers do not end with the returned handle.
    part.detach();
    return part;
}

}
