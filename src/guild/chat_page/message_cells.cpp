/*
 * Measures the chat's messages and fills the scenes that show them. Size and scene are made by
 * separate calls that ask the same isShown() question and share the label height cached in the
 * message, which keeps the two in step. A filler hands the scene its rows where it needs answers,
 * sets the variables and runs the function that draws them. Button rows carry a copied message id
 * to MessageActions and not the message, because the list may change before the press. Texts alone
 * are measured, in a separate scene that is kept for reuse.
 */
#include "src/guild/chat_page/message_cells.h"

#include "platform/engine/draw/scale9_sprite.h"
#include "platform/engine/text/label.h"
#include "src/guild/core/guild_text.h"
#include "src/guild/profile/avatar_painter.h"
#include "src/guild/profile/personal_system.h"
#include "src/guild/screen/count_down.h"
#include "src/guild/screen/guild_icon.h"

#include <algorithm>

namespace guild {

using vestra::Node;

namespace {

// An entry's position in the table is its kind, so the order must follow the enum. The file name
// also serves as the name under which _refreshIndexCell() finds the scene in its cell.
struct CellKind {
    const char* file;
    float height; // For a text, without its label.
};

// By GuildMessage::Kind.
constexpr CellKind cellKinds[] = {
    { "", 0 },
    { "公会系统_聊天界面_自己文字信息框.quendo", 115 },
    { "公会系统_聊天界面_玩家文字信息框.quendo", 115 },
    { "公会系统_聊天界面_自己请求体力框.quendo", 385.32F },
    { "公会系统_聊天界面_玩家请求申请框.quendo", 385.32F },
    { "公会系统_聊天界面_通知信息框.quendo", 121.68F },
    { "公会系统_聊天界面_玩家申请加入框.quendo", 385.32F },
    { "公会系统_聊天界面_购买者礼包通知.quendo", 300.82F },
    { "公会系统_聊天界面_其他人礼包通知.quendo", 300.82F },
};

constexpr float cellWidth = 1057.94F;
constexpr float drawnLabelHeight = 135; // The text scenes are drawn for a label of this height.
// The bubble's height beyond its label. The cell itself adds 115, so a label of 135 gives a bubble
// of 240 in a cell of 250, which leaves 10 between neighbours.
constexpr float bubbleBeyondLabel = 105;
constexpr float narrowestText = 190; // Leaves room for the time.
// Counts bytes, not letters: a text of 60 bytes is measured with 2 spare letters, one below 26
// bytes with none.
constexpr size_t bytesPerSpareLetter = 26;

int64_t serverSeconds() { return static_cast<int64_t>(DorlFunc::getCurrentTime()); }

std::string shownName(const GuildMessage& message)
{
    // The player's own name is read from the profile, so a renamed player sees the new name on old
    // messages too.
    return message.isOwn() ? PersonalSystem::getInstance()->getPlayerName() : message.senderName;
}

kivutils::ScriptRow avatarSlot(const GuildMessage& message)
{
    const PersonalUpdateAvatar own = PersonalSystem::getInstance()->getPlayerAvatar();
    const int avatar = message.isOwn() ? own.avatarId : message.avatar();
    const int frame = message.isOwn() ? own.avatarFrameId : message.frame();
    // The row keeps copies of the numbers and the id, as it may be run after the message has moved
    // or gone.
    return { reportNodes, "个人信息_玩家头像",
        [avatar, frame, id = message.senderId](const ScriptCall& call) { paintAvatarOfPlayer(call.node, avatar, frame, id); } };
}

// The table answers for as long as the scene stands.
ScriptScene answeredBy(Node* layer, ScriptTable table)
{
    ScriptScene scene = ScriptScene::of(layer, std::move(table));
    scene.detach();
    return scene;
}

// Narrows the label to its longest line, and returns by how much.
float shrinkToText(vestra::Label& label)
{
    // A label 500 wide whose longest line is 300 becomes 301 and gives back 199. A line of 50
    // leaves the label at 190. A label already narrower than that stays as it is and gives back 0.
    float width = narrowestText;
    for (const vestra::TextLine& line : label.getLayout().lines)
        width = std::max(width, line.width + 1);
    const float spare = std::max(label.getDimensions().width - width, 0.F);
    label.setDimensions(label.getDimensions().width - spare, 0);
    return spare;
}

}

vestra::Size MessageCells::_createOneMessageSize(GuildMessage& message)
{
    if (!message.isShown(isChatOn, serverSeconds()))
        return {};
    // Only texts vary in height: with a label of 167.5 the cell is 115 + 167.5 = 282.5 high.
    return { cellWidth, cellKinds[message.msgKind].height + (message.isText() ? labelHeightOf(message) : 0) };
}

Node* MessageCells::_createOneMessageUI(GuildMessage& message, Node* cell)
{
    // Asked again here, since time may have passed since the size was taken. A null return tells
    // the caller that there is nothing to show.
    Node* layer = message.isShown(isChatOn, serverSeconds()) ? openPart(cell, cellKinds[message.msgKind].file).node() : nullptr;
    if (!layer)
        return nullptr;
    layer->setAnchorPoint({});
    switch (message.msgKind) {
    case GuildMessage::OwnText:
    case GuildMessage::OthersText: fillText(message, layer); break;
    case GuildMessage::OwnLifeRequest:
    case GuildMessage::OthersLifeRequest: fillLifeRequest(message, layer); break;
    case GuildMessage::Notice: fillNotice(message, layer); break;
    case GuildMessage::JoinRequest: fillJoinRequest(message, layer); break;
    default: fillGift(message, layer); break;
    }
    return layer;
}

// The layer's tag holds the minute that it shows.
void MessageCells::showAge(const GuildMessage& text, Node* layer)
{
    // A message stamped later than the current server time counts as just sent and not as a
    // negative age.
    const int64_t seconds = std::max<int64_t>(serverSeconds() - text.sendTimestamp, 0);
    const int minutes = static_cast<int>(seconds / 60);
    // Makes frequent calls cheap: at 125 seconds the tag becomes 2, and the scene is left alone
    // until the age reaches 180.
    if (layer->getTag() == minutes)
        return;
    layer->setTag(minutes);
    const ScriptScene scene = ScriptScene::of(layer);
    const DorlFunc::TimeParts age = DorlFunc::getCountDownTime(static_cast<uint64_t>(seconds));
    scene.set("P-天数", age.day);
    scene.set("P-小时", age.hour);
    scene.set("P-分钟", age.minute);
    scene.set("P-秒", age.second);
    scene.run("更新时间");
}

void MessageCells::_refreshIndexCell(const GuildMessage& request, Node* cell)
{
    const ScriptScene scene = ScriptScene::of(cell ? cell->getChildByName(cellKinds[request.msgKind].file) : nullptr);
    showRequestProgress(scene, request);
    scene.run("更新进度");
}

// The scene lays the text out at twice its size. A few spare letters make up for lines that break differently there.
vestra::Size MessageCells::_getLabelSize(const std::string& text)
{
    // The measuring scene is built at the first text and then reused. Its reportNodes run fills
    // textContentNode, which is read below.
    if (!textRange) {
        textRangeParent = Node::create();
        textRange = ScriptScene::open(
            textRangeParent, "公会系统_聊天界面_文本信息框_文本范围.quendo", { { reportNodes, "文本内容", &textContentNode } });
        textRange.run(reportNodes);
    }
    textRange.set("P-文本内容", text + std::string(text.size() / bytesPerSpareLetter, 'a'));
    textRange.run("计算文本尺寸");
    const vestra::Size size = textContentNode ? textContentNode->getContentSize() : vestra::Size();
    // Only the height is converted: a measured 200 becomes 200 * 0.5 + 67.5 = 167.5. Without a
    // content node the height is 67.5.
    return { size.width, size.height * 0.5F + 67.5F };
}

float MessageCells::labelHeightOf(GuildMessage& message)
{
    // Measured once per message, then kept in it. Code that changes the text must also clear
    // labelHeight, or the cell keeps its old height.
    if (!message.labelHeight)
        message.labelHeight = _getLabelSize(message.text).height;
    return *message.labelHeight;
}

// --- The kinds --------------------------------------------------------------------------------------------------------

void MessageCells::fillText(GuildMessage& message, Node* layer)
{
    const float labelHeight = labelHeightOf(message);
    // Moves a node relative to where it stands, so running reportNodes twice on one scene would
    // shift it twice.
    const auto lift = [](float points) {
        return [points](const ScriptCall& call) { call.node->setPositionY(call.node->getPositionY() + points); };
    };
    // The label is the bubble's sibling and is found through their parent. The bubble loses the
    // width that the label gives up: 600 wide with 199 to spare becomes 401.
    const auto fitBubble = [labelHeight](const ScriptCall& call) {
        auto* bubble = dynamic_cast<vestra::Scale9Sprite*>(call.node);
        auto* label = dynamic_cast<vestra::Label*>(call.node->getParent()->getChildByName("文本内容"));
        if (bubble && label)
            bubble->setContentSize({ bubble->getContentSize().width - shrinkToText(*label), labelHeight + bubbleBeyondLabel });
    };
    layer->setContentSize({ layer->getContentSize().width, labelHeight + bubbleBeyondLabel });
    // The two lifts are opposite: a label of 167.5 is 32.5 higher than the drawn one, so the
    // content goes up by 32.5 and the time down by as much.
    const ScriptScene scene = answeredBy(layer,
        {
            avatarSlot(message),
            { reportNodes, "聊天框底板", fitBubble },
            { reportNodes, "内容节点", lift(labelHeight - drawnLabelHeight) },
            { reportNodes, "时间位置", lift(drawnLabelHeight - labelHeight) },
        });

    scene.set("P-玩家昵称", shownName(message));
    scene.set("P-文本内容", message.text);
    scene.set(message.isOwn() ? "P-是否播放进入动画" : "P-是否播进入动画", false);
    scene.run("更新页面");
    showAge(message, layer);
    // This has to come after the text is set and the page updated, because fitBubble reads the
    // label's laid-out lines. The other fillers do not depend on the text and report their nodes
    // first.
    scene.run(reportNodes);
}

void MessageCells::fillLifeRequest(const GuildMessage& message, Node* layer)
{
    const ScriptScene scene = answeredBy(layer,
        {
            avatarSlot(message),
            buttonPosition("获取帮助按钮位置"),
            { "打开公会系统文字通用提示", [this] { host.notify("key69"); } },
            { "按下绿色帮助按钮", [this, id = message.askRequestId, layer] { actions.giveLife(id, ScriptScene::of(layer)); } },
        });
    scene.run(reportNodes);
    scene.set("P-是否有进入动画", false);
    // The two scenes name this variable differently, so the name has to follow the sender.
    scene.set(message.isOwn() ? "P-自己昵称" : "P-玩家昵称", shownName(message));
    showRequestProgress(scene, message);
    scene.run("更新页面");
}

void MessageCells::fillNotice(const GuildMessage& message, Node* layer)
{
    const ScriptScene scene = ScriptScene::of(layer);
    scene.set("P-是否有进入动画", false);
    scene.set("P-plist名", "guild_team_ui.plist");
    scene.set("P-图片名", message.notifyPng());
    scene.set("P-内容", message.text);
    scene.run("展示页面");
}

void MessageCells::fillJoinRequest(const GuildMessage& message, Node* layer)
{
    const ScriptScene scene = answeredBy(layer,
        {
            avatarSlot(message),
            { "接受申请加入公会", [this, id = message.applicationId] { actions.answerJoinRequest(id, true); } },
            { "拒绝申请加入公会", [this, id = message.applicationId] { actions.answerJoinRequest(id, false); } },
        });
    scene.run(reportNodes);
    scene.set("P-是否有进入动画", false);
    scene.set("P-玩家昵称", message.senderName);
    const GuildConfig& guild = host.model.userGuildConfig;
    // Decided when the cell is filled. A role change reaches the buttons because the chat commands
    // fetch the members again and then reload the cells.
    scene.set("P-是否可以处理", guild.getUserRole(PersonalSystem::getInstance()->getPlayerUID()) >= GuildConfig::coLeaderCode);
    scene.run("展示页面");
}

void MessageCells::fillGift(const GuildMessage& message, Node* layer)
{
    // The pack is a scene of its own inside the cell, so it needs its own table to answer its
    // request for the guild icon.
    const auto paintPack = [this](const ScriptCall& call) {
        answeredBy(call.node, { { "设置程序变量", "公会图标", guildIconPainter(host.model.userGuildConfig.logoId) } })
            .run("设置程序变量");
    };
    const ScriptScene scene = answeredBy(layer,
        {
            { reportNodes, "体力包", paintPack },
            { reportNodes, "倒计时控件",
                [this, end = message.giftEnd()](const ScriptCall& call) { countGiftDown(call.node, end); } },
            buttonPosition("获取领取按钮位置"),
            { "领取奖励", [this, id = message.giftPurchaseId, layer] { actions.claimGift(id, ScriptScene::of(layer)); } },
        });
    scene.run(reportNodes);
    scene.set("P-礼包类型", message.giftTypeStr());
    scene.set("P-玩家名称", message.senderName);
    scene.set("P-无限体力时长", std::to_string(message.giftAmount) + "m");
    scene.set("P-黄金奖励文本", guildText("Key201"));
    scene.set("P-白银奖励文本", guildText("Key200"));
    scene.set("P-青铜奖励文本", guildText("Key199"));
    scene.set("P-是否领取礼包", message.isGiftClaimed);
    scene.run("展示界面");
}

void MessageCells::countGiftDown(Node* node, int64_t end)
{
    countDown(node, [this, clock = ScriptScene::of(node), end] {
        // With 60 seconds to go this is 60, and past the end it stays 0. The upper bound keeps the
        // display below the full duration when the clock is behind the sending time.
        const int64_t secondsLeft = std::clamp<int64_t>(end - serverSeconds(), 0, GuildMessage::giftSeconds - 1);
        clock.set("P-倒计时", DorlFunc::toClockString(secondsLeft));
        clock.run("更新倒计时");
        // At zero the expiry is reported and the result turns false, which ends the countdown, so
        // the report is not repeated.
        if (secondsLeft == 0)
            actions.giftHasExpired();
        return secondsLeft > 0;
    });
}

kivutils::ScriptRow MessageCells::buttonPosition(const char* notification)
{
    // One position is shared by all cells, so a scene has to run its notification just before the
    // reward flies, or the reward would start from another cell's button.
    return { notification, [this](const ScriptCall& call) { actions.pressedButton = centreOnScreen(call.node); } };
}

}
