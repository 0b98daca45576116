// A page or popup of the guild, the profile or a team event. It owns its scene, which goes when it tells "关闭页面".
//
//     page.open(parent, "公会系统_无网络界面.quendo", { { "点击按钮", [this] { retry(); } } });
//     page.run("展示界面");
#pragma once

#include "src/kivutils/script_scene.h"

namespace guild {

using kivutils::ScriptCall;
using kivutils::ScriptScene;
using kivutils::ScriptTable;

inline constexpr const char* reportNodes = "设置程序节点"; // Both the function and the notification that it sends for each node.

class Page : public ScriptScene {
public:
    Page() = default;
    Page(const Page&) = delete;
    ~Page() { close(); }

    void open(vestra::Node* parent, const std::string& file, ScriptTable table = {}); // An earlier scene goes at once.
    void setVisible(bool visible) const;
    void fadeAway(); // It answers nothing more, but its way out "退出" is still seen.
    void dismiss() const { run("关闭页面"); } // Asks the scene to leave in its own way; close() removes it at once.
};

// A scene in a list's cell or on a marker. Its table answers for as long as the scene stands.
ScriptScene openPart(vestra::Node* parent, const std::string& file, ScriptTable table = {});

}
