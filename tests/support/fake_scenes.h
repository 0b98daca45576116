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

    void setCoderDataVar(const std::string& name, const std::string& value) override
    {
        log.push_back("set " + name + " " + value);
        ZappetKivManager::setCoderDataVar(name, value);
    }

    std::string runTressilWhitFunName(const std::string& name, const quendo::Flags& flags, const quendo::Texts& texts) override
    {
        std::string line = "run " + name;
        for (const auto& [parameter, value] : flags)
            line += " " + parameter + "=" + (value ? "true" : "false");
        for (const auto& [parameter, value] : texts)
            line += " " + parameter + "=" + value;
        log.push_back(line);
        const vestra::RefPtr<FakeScene> stillHere = this;
        if (const auto found = onRun.find(name); found != onRun.end()) {
            const auto act = found->second;
            act(*this);
        }
        return name;
    }

    std::string variable(const std::string& name) const // "" when it was never set
    {
        ZappetErrorInfo error;
        return getCoderString(name, error);
    }

    // The scene's script notifies the game. The result tells later whether the game has answered.
    vestra::RefPtr<quendo::NotifyDevelopmentWaiter> tell(
        const std::string& name, const std::string& value = "", vestra::Node* node = nullptr, bool wait = false)
    {
        const vestra::RefPtr<FakeScene> stillHere = this;
        const auto waiter = vestra::makeRef<quendo::NotifyDevelopmentWaiter>(nullptr);
        callDelegate([&](quendo::NotifyDevelopmentDelegate& delegate) {
            delegate.onNotifyDevelopment(this, waiter, name, value, wait, node);
        });
        return waiter;
    }

    // An embedded scene calls itself by the name and wants its variables. It is kept by this one.
    FakeScene& announce(const std::string& name)
    {
        const auto root = vestra::makeRef<vestra::Node>();
        const auto embedded = vestra::makeRef<FakeScene>();
        embedded->file = name;
        embedded->setRootNode(root);
        auto* component = kivutils::ZappetCompt::create();
        component->setZappetKivManger(embedded);
        root->addComponent(component);
        getRootNode()->addChild(root);
        callDelegate([&](quendo::NotifyDevelopmentDelegate& delegate) {
            embedded->setNotifyDevelopmentDelegate4AllChildren(&delegate);
            delegate.onNotifyUpdateSubZappetVariables({ this, embedded, name });
        });
        return *embedded;
    }

    bool isOpen() const { return getRootNode() && getRootNode()->getParent(); }
};

class FakeScenes {
public:
    using Act = std::function<void(FakeScene&)>;

    FakeScenes()
    {
        kivutils::replaceScenes([this](const std::string& file) { return make(file); });
    }
    FakeScenes(const FakeScenes&) = delete;
    ~FakeScenes() { kivutils::replaceScenes({}); }

    void onRun(const std::string& file, const std::string& function, Act act) { acts[file][function] = std::move(act); }
    void remove(const std::string& file) { missing.push_back(file); } // as if there were no such file

    // The scene of that file that was opened last.
    FakeScene& operator[](const std::string& file)
    {
        const auto scene = std::find_if(opened.rbegin(), opened.rend(), [&](auto& candidate) { return candidate->file == file; });
        if (scene == opened.rend())
            throw std::runtime_error(file + " was not opened");
        return **scene;
    }
    bool wasOpened(const std::string& file) const
    {
        return std::any_of(opened.begin(), opened.end(), [&](auto& scene) { return scene->file == file; });
    }
    const vestra::RefVector<FakeScene>& all() const { return opened; } // in the order of opening

private:
    kivutils::LoadedScene make(const std::string& file)
    {
        if (std::count(missing.begin(), missing.end(), file))
            return {};
        vestra::Node* root = vestra::Node::create();
        const auto player = vestra::makeRef<quendo::KIVAnimationManager>();
        player->setRootNode(root);
        root->setUserObject(player);
        const auto scene = vestra::makeRef<FakeScene>();
        scene->file = file;
        scene->setRootNode(root);
        scene->setKIVAnimationManager(player);
        scene->onRun = acts[file];
        opened.push_back(scene);
        return { root, scene, { { root, scene } } };
    }

    vestra::RefVector<FakeScene> opened;
    std::map<std::string, std::map<std::string, Act>> acts;
    std::vector<std::string> missing;
};
