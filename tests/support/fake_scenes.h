// Screens without scene files: every scene that is opened meanwhile is empty and keeps what the game does to it.
//
//     FakeScenes scenes;
//     scenes.onRun("更多体力.quendo", "设置程序节点", [&](FakeScene& scene) { scene.tell("设置程序节点", "倒计时", label); });
//     popup.open(parent, done);
//     EXPECT_THAT(scenes["更多体力.quendo"].log, ElementsAre("set P-当前体力数 3", "run 初始化"));
//     scenes["更多体力.quendo"].tell("点击购买按钮");
#pragma once

#include "src/kivutils/scene_loading.h"
#include "src/kivutils/zappet_compt.h"

#include <algorithm>
#include <map>
#include <stdexcept>
#include <string>
#include <vector>

class FakeScene : public quendo::ZappetKivManager {
public:
    std::string file;
    std::vector<std::string> log; // "set NAME VALUE", "run FUNCTION", with "NAME=VALUE" for each parameter
    std::map<std::string, std::function<void(FakeScene&)>> onRun; // what the scene does in a function

    void setCoderDataVar(const std::string& name, const std::string& value) override;
    std::string runTressilWhitFunName(const std::string& name, const quendo::Flags& flags, const quendo::Texts& texts) override;
    std::string variable(const std::string& name) const; // "" when it was never set

    // The scene's script notifies the game. The result tells later whether the game has answered.
    vestra::RefPtr<quendo::NotifyDevelopmentWaiter> tell(
        const std::string& name, const std::string& value = "", vestra::Node* node = nullptr, bool wait = false);

    // An embedded scene calls itself by the name and wants its variables. It is kept by this one.
    FakeScene& announce(const std::string& name);
    bool isOpen() const { return getRootNode() && getRootNode()->getParent(); }
};

class FakeScenes {
public:
    using Act = std::function<void(FakeScene&)>;

    FakeScenes();
    FakeScenes(const FakeScenes&) = delete;
    ~FakeScenes() { kivutils::replaceScenes({}); }

    void onRun(const std::string& file, const std::string& function, Act act) { acts[file][function] = std::move(act); }
    void remove(const std::string& file) { missing.push_back(file); } // as if there were no such file

    // The scene of that file that was opened last.
    FakeScene& operator[](const std::string& file);
    bool wasOpened(const std::string& file) const;
    const vestra::RefVector<FakeScene>& all() const { return opened; } // in the order of opening

private:
    kivutils::LoadedScene make(const std::string& file);
    vestra::RefVector<FakeScene> opened;
    std::map<std::string, std::map<std::string, Act>> acts;
    std::vector<std::string> missing;
};
