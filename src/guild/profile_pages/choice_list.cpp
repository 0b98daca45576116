/*
 * Fills a scrolling grid with choices, three to a row, and keeps their marks up to date. show()
 * starts the row list, which asks fillRow() for a row; the row's script then reports its cells to
 * fillCell(). A tap stores the index in the config and calls onChosen, through which the owner
 * repaints its grids. What differs between the grids stands in the three ChoiceKind constants.
 */
#include "src/guild/profile_pages/choice_list.h"

#include "src/guild/profile/avatar_painter.h"
#include "src/kiv_core/text.h"

namespace guild {

namespace {

constexpr int choicesPerRow = 3;

void paintChoice(const ScriptScene& cell, const std::string& sheet, const std::string& picture)
{
    cell.set("P-Plist名", sheet);
    cell.set("P-图片名", picture);
    cell.run("刷新图片");
}

}

const ChoiceKind ChoiceKind::avatars {
    .area = "Avatar列表滚动区域",
    .rowFile = "个人信息_玩家头像_一行.quendo",
    .indexVariable = "P-头像ID",
    .markFunction = "刷新状态",
    .showFunction = "在滚动页面上展示页面",
    .tap = "点击个人信息玩家头像点选按钮",
    .selected = &PersonalConfig::selectAvatar,
    .count = &PersonalData::avatarCount,
    .paint = [](const ScriptScene& cell, int index,
                 const PersonalConfig& own) { paintChoice(cell, own.userAvatarPlist(), own.convAvatarPng(index)); },
};

const ChoiceKind ChoiceKind::frames {
    .area = "Frame列表滚动区域",
    .rowFile = "个人信息_玩家头像框_一行.quendo",
    .indexVariable = "P-头像框ID",
    .markFunction = "更新按钮状态",
    .showFunction = "在滚动列表上展示",
    .tap = "按下带参数头像框按钮",
    .selected = &PersonalConfig::selectFrame,
    .count = &PersonalData::frameCount,
    .paint =
        [](const ScriptScene& cell, int index, const PersonalConfig& own) {
            cell.set("P-按钮类型", "点选按钮");
            // Every frame is shown around the selected avatar, so a tap in the avatar grid calls
            // for a repaint of this grid too.
            setAvatarPictures(cell, own.selectAvatar, index);
        },
};

const ChoiceKind ChoiceKind::themes {
    .area = "Theme列表滚动区域",
    .rowFile = "个人信息_玩家主题_一行.quendo",
    .indexVariable = "P-主题ID",
    .markFunction = "刷新按钮状态",
    .showFunction = "在滚动页面上展示页面",
    .tap = "点击个人信息玩家主题选中按钮",
    .selected = &PersonalConfig::selectTheme,
    .count = &PersonalData::themeCount,
    .paint = [](const ScriptScene& cell, int index,
                 const PersonalConfig& own) { paintChoice(cell, own.userThemePlist(), own.convThemePng(index)); },
};

ChoiceList::ChoiceList(const ChoiceKind& kind, PersonalData& data, std::function<void()> onChosen)
    : kind(kind)
    , data(data)
    , onChosen(std::move(onChosen))
{
}

void ChoiceList::show(vestra::Node* area, vestra::Node* top, vestra::Node* bottom)
{
    const int count = (data.*kind.count)();
    // Drops the scenes of an earlier opening and makes room for one per choice, as fillCell() uses
    // the size as its limit.
    cells.assign(count, {});
    rows.area = area;
    rows.top = top;
    rows.bottom = bottom;
    rows.show({
        .size = { 1081.6F, 304.2F },
        .count = [count] { return static_cast<size_t>(DorlFunc::ceil_dic(count, choicesPerRow)); },
        .fill = [this](vestra::Node* cell, size_t row) { fillRow(cell, static_cast<int>(row) * choicesPerRow); },
    });
}

void ChoiceList::fillRow(vestra::Node* parent, int first)
{
    // The script's value begins with the cell's place in its row. In the row that starts at 6,
    // place 1 is choice 7.
    const auto onCell = [this, first](const ScriptCall& call) { fillCell(call.node, first + kivcore::leadingInt(call.value)); };
    const ScriptScene row = openPart(parent, kind.rowFile, { { reportNodes, onCell } });
    row.run(reportNodes);
    row.run("展示页面");
}

void ChoiceList::fillCell(vestra::Node* node, int index)
{
    // The last row may have places to spare: with 7 choices it starts at 6, and places 7 and 8 are
    // hidden.
    if (index >= std::ssize(cells)) {
        node->setVisible(false);
        return;
    }
    const auto choose = [this, index] {
        // Stored before onChosen() is called, since the repaint reads the selection from the
        // config.
        data.config.*kind.selected = index;
        onChosen();
    };
    cells[index] = ScriptScene::of(node, { { kind.tap, choose } });
    cells[index].set(kind.indexVariable, index);
    // Painted before the show function runs, so that the cell appears with its picture and mark in
    // place.
    paint(index);
    cells[index].run(kind.showFunction);
}

void ChoiceList::refresh() const
{
    for (int index = 0; index < std::ssize(cells); ++index) {
        // A choice without a scene can be skipped, because fillCell() paints it with the selection
        // of that moment when its row comes into view.
        if (cells[index])
            paint(index);
    }
}

void ChoiceList::paint(int index) const
{
    kind.paint(cells[index], index, data.config);
    cells[index].set("P-是否选中", index == data.config.*kind.selected);
    cells[index].run(kind.markFunction);
}

}
