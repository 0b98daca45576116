/*
 * Lets the player try out avatar, frame and theme before saving them. The config holds two sets of
 * looks: the selection, which taps in the grids change, and the stage, which save() overwrites and
 * sends to the server. Leaving with the two equal closes the editor, otherwise the question opens.
 */
#include "src/guild/profile_pages/appearance_popup.h"

#include "src/guild/profile/avatar_painter.h"

namespace guild {

AppearancePopup::AppearancePopup(ProfileHost& host) : host(host)
{
    for (const ChoiceKind* kind : { &ChoiceKind::avatars, &ChoiceKind::frames, &ChoiceKind::themes })
        lists.emplace_back(*kind, host.data, [this] { showSelection(); });
}

void AppearancePopup::open()
{
    ScriptTable table {
        { reportNodes, "滚动区域上", &listTopMarker },
        { reportNodes, "滚动区域下", &listBottomMarker },
        { reportNodes, "个人信息_玩家头像", &preview },
        { "点击空白区域", [this] { leave(); } },
        { "关闭玩家所有信息页面", [this] { leave(); } },
        { "点击保存按钮", [this] { save(onSaved); } },
        { "点击修改昵称按钮", onRename },
    };
    for (ChoiceList& list : lists) {
        // The script's callback refers to the list itself, so the vector must not change its size
        // after the constructor.
        table.emplace_back(reportNodes, list.kind.area,
            [this, &list](const ScriptCall& call) { list.show(call.node, listTopMarker.get(), listBottomMarker.get()); });
    }
    editor.open(host.popupParent(), "个人信息_玩家编辑_所有信息.quendo", std::move(table));
    // The report fills the preview and the list markers, so it has to run before anything is
    // painted.
    editor.run(reportNodes);
    paintAvatar(preview.node(), host.own.avatar, host.own.frame);
    editor.set("P-主题背景Plist名", PersonalConfig::userThemePlist());
    editor.set("P-是否首次进入", host.own.isFirstEditConfig());
    refreshName();
    showSelection();
    editor.run("展示页面");
}

void AppearancePopup::refreshName() const
{
    editor.set("P-用户名", host.own.name);
    editor.set("P-是否可以修改昵称", host.own.canChangeName());
}

void AppearancePopup::showSelection() const
{
    const PersonalConfig& own = host.own;
    for (const ChoiceList& list : lists)
        list.refresh();
    setAvatarPictures(preview, own.selectAvatar, own.selectFrame);
    editor.set("P-主题背景图片名", own.selectThemePng());
    editor.run("更新主题");
    // Without a chosen avatar the button stays grey, even if a frame or theme was changed.
    editor.set("P-按钮状态", own.selectEqualToStage() || own.selectAvatar == unchosenAvatar ? "灰色" : "绿色");
    editor.run("刷新保存按钮状态");
}

void AppearancePopup::leave()
{
    if (host.own.selectEqualToStage())
        editor.dismiss();
    else
        openSaveQuestion();
}

void AppearancePopup::openSaveQuestion()
{
    const auto discard = [this] {
        // The selection outlives the page, so it is reset here, or the next opening would show the
        // discarded choice.
        host.own.stageToSelect();
        editor.dismiss();
    };
    question.open(host.popupParent(), "个人信息_玩家编辑_二次确认.quendo",
        {
            { "点击保存按钮", [this] { save([] {}); } },
            { "点击空白区域按钮", discard },
            { "点击关闭按钮", discard },
            { "点击退出按钮", discard },
        });
    question.run("展示页面");
}

// After a failure the editor stays open, so that the player can try again.
void AppearancePopup::save(std::function<void()> then)
{
    host.own.selectToStage();
    onLooksChanged();
    host.func.updateAvatar(host.awaiting([this, then] {
        // If avatar 3 was saved and 5 tapped before the answer, the stage holds 3 and the
        // selection 5, so the editor stays open. The follow-up below runs all the same.
        if (host.own.selectEqualToStage()) // A late answer may find the player choosing again.
            editor.dismiss();
        then();
    }));
}

}
