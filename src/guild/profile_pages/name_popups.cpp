/*
 * Leads the player through giving a first name or changing it. A first name is typed, checked and
 * sent from one popup. A rename passes from typing to a confirmation, with a repetition in between
 * if PersonalStruct_doubleCheckNameChange is set, and newName carries the checked name from step
 * to step. The request goes out only after the confirmation.
 */
#include "src/guild/profile_pages/name_popups.h"

#include "src/engine_ext/text/kiv_label.h"
#include "src/kivutils/node_helpers.h"

namespace guild {

namespace {

constexpr const char* renameFile = "个人信息_玩家编辑_修改昵称.quendo";
// Shared by the first entry and the repetition, which open the same file and differ in what they
// do on this call.
constexpr const char* renameContinues = "打开个人信息玩家编辑昵称再次确认";

// An answer for a table of notifications: it writes into the label that comes with the notification.
auto labelWriter(std::string text)
{
    // The text is copied, as the script calls back later. An empty one leaves the label as the
    // file has it.
    return [text](const ScriptCall& call) {
        if (!text.empty())
            kivutils::setKivLabelOrLabelString(call.node, text);
    };
}

auto labelKeySetter(std::string key)
{
    return [key](const ScriptCall& call) {
        // Only a KivLabel takes a key, so other nodes are left alone.
        if (auto* label = dynamic_cast<KivLabel*>(call.node))
            label->setLocalizationString(key);
    };
}

}

// --- The first name ---------------------------------------------------------------------------------------------------

void NamePopups::openCreate()
{
    creation.open("个人信息_玩家编辑_个人昵称创建.quendo", "展示界面", { { "点击了继续按钮", [this] { create(); } } });
}

void NamePopups::create()
{
    const auto name = creation.checkedName();
    if (!name)
        return;
    // Used both for a failed request and for an answer that takes too long.
    const auto giveUp = [this] {
        creation.page.dismiss();
        host.own.firstCreate = true;
    };
    const auto goOn = [this] {
        onCreated();
        creation.page.dismiss();
    };
    creation.page.node()->scheduleOnce([giveUp](float) { giveUp(); }, Overlays::patience, "创建名称超时判断");
    host.func.changeName(*name, false, host.awaiting(goOn, giveUp));
}

// --- A new name -------------------------------------------------------------------------------------------------------

void NamePopups::openRename()
{
    renaming.open(renameFile, "展示页面",
        {
            { reportNodes, "输入框提示", labelWriter(host.own.name) },
            { renameContinues, [this] { continueRename(); } },
            { "点击关闭按钮", onRenameOver },
        });
}

void NamePopups::continueRename()
{
    const auto name = renaming.checkedName();
    if (!name)
        return;
    // Kept apart from the text box, because that popup is closed two lines below.
    newName = *name;
    PersonalStruct_doubleCheckNameChange ? openRepeat() : openConfirm();
    renaming.page.dismiss();
}

void NamePopups::openRepeat()
{
    repetition.open(renameFile, "展示页面",
        {
            { reportNodes, "标题", labelKeySetter("key8") },
            { reportNodes, "内容", labelKeySetter("key11") },
            { renameContinues, [this] { compareRepeat(); } },
            { "点击关闭按钮", onRenameOver },
        });
}

void NamePopups::compareRepeat()
{
    // The repeated text needs no full check: if it equals newName, it has passed already. The
    // verdict only selects the notice for a mismatch.
    if (repetition.filter.getQuaInputText() != newName)
        return host.notify(repetition.filter.verdict() == TextVerdict::tooShort ? "key4" : "key16");
    openConfirm();
    repetition.page.dismiss();
}

void NamePopups::openConfirm()
{
    confirmation.open(host.popupParent(), "个人信息_玩家编辑_昵称再次确认.quendo",
        {
            { reportNodes, "输入框", labelWriter(newName) },
            { "点击确认按钮", [this] { rename(); } },
            { "点击关闭按钮", onRenameOver },
        });
    confirmation.run(reportNodes);
    confirmation.run("展示页面");
}

void NamePopups::rename()
{
    // Success and failure end alike: the popup closes and the owner learns that the rename is
    // over.
    const auto finish = [this] {
        confirmation.dismiss();
        onRenameOver();
    };
    host.func.changeName(newName, true, host.awaiting(finish, finish));
}

}
