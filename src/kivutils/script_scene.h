// A screen made of a scene file: the file shows and moves things, the game sets its variables, runs its functions, and
// handles its notifications.
//
//     scene = ScriptScene::open(parent, "Z5P_体力模块_弹窗_更多体力.quendo", {
//         {"点击购买按钮", [this] { buyWithCoins(); }},
//         {"点击关闭按钮", [this] { scene.close(); done(false); }},
//         {"绑定节点", "倒计时", &countdown}, // a Weak<KivLabel>: the node that comes with it
//         {"金币栏", [this](const ScriptScene& bar) { bar.set("P-金币数", coins.count()); }}, // an embedded scene
//     });
//     scene.set("P-当前体力数", lives.count());
//     scene.run("初始化");
//
// The handlers are called as long as a copy of the handle lives, so keep the handle beside the state that they use.
// For a scene that looks after itself call detach(). An empty handle, or one whose scene has gone, does nothing.
#pragma once

#include "src/kivutils/zappet_compt.h"

#include <concepts>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace kivutils {

class ScriptScene;

// A handler for a notification: a function, with or without the call, or a place to store the node that comes with it.
//
// A function that takes a ScriptScene answers an embedded scene that wants its variables; `name` is what that calls itself.
struct ScriptRow {
    template <typename Answer> ScriptRow(std::string name, Answer answer) : name(std::move(name)) { take(std::move(answer)); }
    template <typename Answer> ScriptRow(std::string name, std::string value, Answer answer) // only for calls with this value
        : name(std::move(name))
        , value(std::move(value))
    {
        take(std::move(answer));
    }

    // The name of the call by which an embedded scene asks for its variables. Its value is what the scene calls itself,
    // its node the scene's root.
    static constexpr const char* wantsVariables = "\n";

    std::string name;
    std::optional<std::string> value;
    std::function<void(const ScriptCall&)> answer;

private:
    template <typename Answer> void take(Answer given);
};

// The first matching row handles a notification. A row without a name matches all that no earlier row does.
using ScriptTable = std::vector<ScriptRow>;

class ScriptScene {
public:
    using Flags = std::map<std::string, bool>;
    using Texts = std::map<std::string, std::string>;

    ScriptScene() = default;

    // Puts the scene on the parent, as a child of the file's name.
    static ScriptScene open(vestra::Node* parent, const std::string& file, ScriptTable table = {});
    // Like open(), but reuses the scene that the parent has already, and gives it the new handlers.
    static ScriptScene openOnce(vestra::Node* parent, const std::string& file, ScriptTable table = {});
    // Wraps the root of a loaded or embedded scene. Without a table its present handlers stay.
    static ScriptScene of(vestra::Node* root, ScriptTable table = {});

    void set(const std::string& variable, const std::string& value) const;
    void set(const std::string& variable, const char* value) const { set(variable, std::string(value)); }
    void set(const std::string& variable, bool value) const { set(variable, value ? "是" : "否"); }
    template <typename Number>
    requires std::is_arithmetic_v<Number>
    void set(const std::string& variable, Number value) const { set(variable, std::to_string(value)); }

    // The function's first step runs before this returns.
    void run(const std::string& function, const Flags& flags = {}, const Texts& texts = {}) const;
    bool has(const std::string& function) const;

    void close(); // May be called from one of the scene's own handlers.
    void closeAfter(float seconds); // Disconnects the handlers at once, and removes the scene after the delay.
    void closeSoftly(); // The same, while the scene's function "退出" is still seen.
    void detach(); // Keeps the handlers alive as long as the scene, without a handle.

    vestra::Node* node() const; // null when it has gone
    explicit operator bool() const { return node(); }
    quendo::ZappetKivManager* scripts() const;

private:
    struct Receiver;

    static ScriptScene show(vestra::Node* parent, const std::string& file);
    void answerWith(ScriptTable table);

    vestra::Weak<ZappetCompt> component;
    std::shared_ptr<Receiver> receiver;
};

template <typename Answer> void ScriptRow::take(Answer given)
{
    if constexpr (std::invocable<Answer&, const ScriptCall&>) {
        answer = std::move(given);
    } else if constexpr (std::invocable<Answer&, const ScriptScene&>) {
        answer = [given](const ScriptCall& call) mutable { given(ScriptScene::of(call.node)); };
        if (!name.empty())
            value = std::move(name);
        name = wantsVariables;
    } else if constexpr (std::invocable<Answer&>) {
        answer = [given](const ScriptCall&) mutable { given(); };
    } else if constexpr (std::same_as<Answer, ScriptScene*>) {
        answer = [given](const ScriptCall& call) { *given = ScriptScene::of(call.node); };
    } else {
        answer = [given](const ScriptCall& call) { *given = dynamic_cast<decltype(given->get())>(call.node); };
    }
}

}
