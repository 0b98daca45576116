// The real phases in the real level control. Their scenes are fakes that announce their embedded scenes as the real ones do.
#pragma once

#include "tests/marbo_game/support/level_fixture.h"
#include "tests/support/board/fake_board_scenes.h"

namespace z5 {

namespace files {
inline constexpr char startButton[] = "JRQ_游戏状态模块_按钮_主游戏入口.quendo";
inline constexpr char noLives[] = "JRQ_游戏开始前模块_弹窗_生命补充.quendo";
inline constexpr char startWindow[] = "JRQ_游戏开始前模块_弹窗_游戏失败.quendo";
inline constexpr char purchase[] = "JRQ_游戏开始前模块_弹窗_道具购买.quendo";
inline constexpr char revive[] = "JRQ_复活挽回模块_弹窗_游戏复活.quendo";
inline constexpr char relive[] = "JRQ_复活挽回模块_弹窗_复活挽回.quendo";
inline constexpr char lastChance[] = "JRQ_退出挽回模块_弹窗_复活挽回.quendo";
inline constexpr char quitPanel[] = "JRQ_退出挽回模块_弹窗_退出挽回.quendo";
}

class PhasesFixture : public LevelFixture {
protected:
    static constexpr int videoGroup = 58; // Its success page comes after a cheer and has a video button.

    void launchAt(int level, int group = mainGroup)
    {
        joinGroup(group);
        useFakeScenes();
        embed(files::noLives, "生命补充弹窗进入", { "生命补充_按钮组", "新收集栏_金币栏" });
        embed(files::startWindow, "弹窗进入", { "关卡进入_按钮组", "道具栏1", "道具栏2", "道具栏3" });
        for (const char* file : { files::purchase, files::revive, files::relive })
            embed(file, "道具购买弹窗初始化", { "金币栏", "生命栏", "按钮组", "道具展示节点" }, "挽回内容定位节点");
        for (const char* file : { files::lastChance, files::quitPanel })
            embed(file, "游戏退出挽回弹窗进入", {}, "内容");
        launch(createPhases());
        system->setLevelID(level);
    }

    void playAt(int level, int group = mainGroup)
    {
        launchAt(level, group);
        system->enterGameDirectly();
    }

    // In this function the scene announces the embedded scenes, and binds a node of that name.
    void embed(const char* file, const char* function, std::vector<std::string> names, std::string bound = {})
    {
        scenes->onRun(file, function, [this, names, bound](FakeScene& window) {
            for (const std::string& name : names)
                embedded[name] = &window.announce(name);
            if (!bound.empty())
                bind(window, bound);
        });
    }

    static vestra::Node* bind(FakeScene& window, const std::string& name, vestra::Node* node = vestra::Node::create())
    {
        window.getRootNode()->addChild(node);
        window.tell("绑定节点", name, node);
        return node;
    }

    bool isOpen(const std::string& file) const { return scenes->wasOpened(file) && fake(file).isOpen(); }
    long timesHostHeard(const std::string& call) const { return std::ranges::count(host.log, call); }
    static long timesRun(const FakeScene& scene, const std::string& function)
    {
        return std::ranges::count(scene.log, "run " + function);
    }

    std::map<std::string, vestra::RefPtr<FakeScene>> embedded; // The latest of each name.
};

}
