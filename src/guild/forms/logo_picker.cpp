/*
 * Offers the logos in rows of four and passes the chosen id to the caller. Opening the popup
 * stores the callback and collects the scroll nodes, after which the list creates its rows on
 * demand. Row and slot give the id, so the order of the logo table decides what each place shows.
 */
#include "src/guild/forms/logo_picker.h"

#include "src/guild/core/dorl_func.h"
#include "src/guild/model/guild_logo.h"
#include "src/guild/screen/guild_icon.h"

namespace guild {

namespace {

constexpr int logosPerRow = 4;

int offeredLogoCount() { return static_cast<int>(guildLogos().size()) - 1; } // The table's last logo is never offered.

}

void LogoPicker::_openGuildLogoChoicePopup(vestra::Node* parent, std::function<void(int)> whenPicked)
{
    onPicked = std::move(whenPicked);
    popup.open(parent, "公会系统_公会操作_修改公会图标.quendo",
        {
            { reportNodes, "滚动区域上", &rows.top },
            { reportNodes, "滚动区域下", &rows.bottom },
            { reportNodes, "滚动区域", &rows.area },
            { "关闭修改公会图标页面", [this] { popup.setVisible(false); } },
        });
    popup.run(reportNodes);
    rows.show({
        .size = { 1057.94F, 236.6F },
        .count = [] { return static_cast<size_t>(DorlFunc::ceil_dic(offeredLogoCount(), logosPerRow)); },
        .fill = [this](vestra::Node* cell, size_t row) { _editGuildChooseLogoRow(cell, static_cast<int>(row) * logosPerRow); },
    });
    popup.run("展示页面");
}

void LogoPicker::_editGuildChooseLogoRow(vestra::Node* cell, int firstLogoId)
{
    ScriptTable slots;
    // The scene names its slots from "1", while ids count from 0: the third row starts at id 8,
    // and its slot "2" is logo 9.
    for (int slot = 0; slot < logosPerRow; ++slot) {
        slots.emplace_back(reportNodes, std::to_string(slot + 1),
            [this, logoId = firstLogoId + slot](const ScriptCall& call) { _editGuildChooseLogo(call.node, logoId); });
    }
    const ScriptScene row = openPart(cell, "公会系统_公会操作_修改公会图标_一行.quendo", std::move(slots));
    row.run(reportNodes);
    row.run("展示页面");
}

void LogoPicker::_editGuildChooseLogo(vestra::Node* icon, int logoId)
{
    // The caller gets the id before the popup starts to close.
    const auto pick = [this, logoId] {
        onPicked(logoId);
        popup.run("关闭界面");
    };
    ScriptScene::of(icon, { { "点击修改公会图标按钮", pick } }).detach();
    // The last row may have slots to spare. With 10 logos offered, the row starting at 8 shows 8
    // and 9 and hides 10 and 11.
    icon->setVisible(logoId < offeredLogoCount());
    paintGuildIcon(icon, logoId, "在图标选择页面展示");
}

}
