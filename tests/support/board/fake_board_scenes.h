// The board's scenes without pictures: they hand out their nodes and tell what the board waits for, at once or some time later.
#pragma once

#include "tests/support/fake_scenes.h"

// Registers in its constructor what happens when a function is run in a scene. bind() makes 初始化
// create new nodes and hand them out, and answer() makes a given function lead to a list of calls.
// Those calls go through tellNext(), one after another, either within the run itself or each after
// the delay that pause returns. The handlers of answer() point back to this object, so it has to
// outlive the scenes that run them.
class FakeBoardScenes : public FakeScenes {
public:
    // Asked anew before each call of a list, so the delays may differ. At 0 or less the call is
    // made before the function that was run returns.
    std::function<float()> pause = [] { return 0.F; }; // seconds before the next call

    FakeBoardScenes()
    {
        const Calls layers { "绑定第一层水节点", "绑定第二层水节点", "绑定第三层水节点", "绑定第四层水节点" };
        const Calls places { "水瓶前层绑定节点", "水瓶后层绑定节点", "绑定位置坐标" };
        // The order of a list is the order of the telling: the three places come first, then the
        // four layers.
        Calls ofBottle = places;
        ofBottle.insert(ofBottle.end(), layers.begin(), layers.end());
        // The waiting bottle says 绑定坐标位置 where places has 绑定位置坐标, so this list cannot be built
        // from places. The names have to match the listeners letter by letter.
        Calls atRest = { "水瓶前层绑定节点", "水瓶后层绑定节点", "绑定显隐瓶子", "绑定坐标位置", "绑定节点 星星起始位置" };
        atRest.insert(atRest.end(), layers.begin(), layers.end());

        bind({ "游戏主界面", "游戏主界面_无广告banner", "游戏主界面_去除收集区域" },
            { "绑定花盆区节点", "绑定主节点", "绑定备用节点", "绑定节点 手提袋节点1", "绑定节点 手提袋节点2",
                "绑定节点 手提袋节点3" });
        bind({ "水瓶类型A_待机" }, atRest);
        bind({ "水瓶类型A_选中倒水瓶", "选中倒水瓶", "水瓶类型A_开始倒水", "水瓶类型A_倒水结束", "水瓶类型A_接水",
                 "水瓶类型A_重置", "加瓶子特效" },
            ofBottle);
        for (const char* lifted : { "水瓶类型A_选中倒水瓶", "选中倒水瓶" }) {
            answer(lifted, "取消选中", { "回到待机" });
            answer(lifted, "倒水者回退", { "回到待机" });
            answer(lifted, "接水者回退", { "回到待机" });
        }
        answer("选中倒水瓶", "点击空瓶", { "回到待机" });
        answer("选中倒水瓶", "点击完成瓶", { "回到待机" });
        answer("水瓶类型A_开始倒水", "开始倒水", { "开始倒水了" });
        answer("水瓶类型A_开始倒水", "倒水", { "倒水结束了" });
        answer("水瓶类型A_倒水结束", "放下", { "水瓶放下了", "回到待机" });
        answer("水瓶类型A_接水", "接水", { "播放完成特效?P-达成同色", "这个瓶子接到水了" });
        answer("水瓶类型A_重置", "重置颜色排序", { "开始重置", "重置颜色排序完成了" });
        answer("水瓶类型A_重置", "重置颜色_同色已完成", { "重置颜色后水同色了" });
        answer("水瓶类型A_重置", "冰块完整版_抖动", { "大冰块开始破碎" });
        answer("加瓶子特效", "初始化", { "加瓶子_出现动画播放完毕了" });
        answer("倒水完成特效", "初始化", { "特效播放完毕" });
        answer("神秘水解锁", "解锁", { "解锁完成" });
        answer("纸袋前层", "初始化", { "牛皮袋解锁动画播放完毕" });
        answer("纸袋后层", "初始化", { "牛皮袋解锁动画播放完毕" });
        answer("冰块_完整版", "刷新贴纸数值", { "标签贴纸动画_退出播放完毕" });
        answer("冰块_完整版碎裂_前", "初始化", { "完整版冰块碎裂了", "完整版冰块碎裂播放完成了" });
        answer("冰块_破碎版碎裂_前", "初始化", { "破碎版冰块碎裂了" });
        answer("水瓶类型A_待机", "瓶子收集", { "瓶子开始收集", "瓶子到达袋子上方", "瓶子到达袋子内", "瓶子收集完退出" });
        answer("水瓶类型A_入场", "初始化", { "右入场动画播放完毕" });
        for (const char* part : { "手提袋_通用手提袋_前", "手提袋_通用手提袋_后" }) {
            answer(part, "进入", { "手提袋进入动画播放完成" });
            answer(part, "退出", { "手提袋退出动画播放完成" });
            answer(part, "打开", { "手提袋打开动画播放完成" });
        }
        answer("手提袋_广告手提袋", "退出", { "广告袋_退出播放完了" });
    }

private:
    using Calls = std::vector<std::string>; // "NAME", "NAME VALUE", or "NAME?VARIABLE": only when that is 是
    // Each file is registered once per prefix. The empty one stands for the plain name, so
    // 水瓶类型A_接水 answers just as KIV玩法_水瓶类型A_接水 does.
    static constexpr const char* prefixes[]
        = { "", "KIV玩法_", "B_KIV玩法_", "C_KIV玩法_", "D_KIV玩法_", "F_KIV玩法_", "G_KIV玩法_" };

    void bind(const Calls& files, const Calls& calls)
    {
        for (const std::string& file : files)
            for (const char* prefix : prefixes)
                onRun(prefix + file, "初始化", [calls](FakeScene& scene) {
                    for (const std::string& call : calls) {
                        // Each call gets a node of its own, which is already below the root node
                        // when the scene tells of it.
                        const auto node = vestra::makeRef<vestra::Node>();
                        node->setContentSize({ 1000, 1200 });
                        scene.getRootNode()->addChild(node);
                        // "绑定节点 手提袋节点1" is told as 绑定节点 with the value 手提袋节点1. Without a space the
                        // value is empty.
                        const size_t space = call.find(' ');
                        scene.tell(call.substr(0, space), space == std::string::npos ? "" : call.substr(space + 1), node);
                    }
                });
    }

    void answer(const std::string& file, const std::string& function, const Calls& calls)
    {
        for (const char* prefix : prefixes)
            onRun(prefix + file, function, [this, calls](FakeScene& scene) { tellNext(&scene, calls, 0); });
    }

    // Takes a counted reference, so that a scene waiting for its next call stays alive until the
    // timer has run.
    void tellNext(const vestra::RefPtr<FakeScene>& scene, const Calls& calls, size_t index)
    {
        for (; index < calls.size(); ++index) {
            const float seconds = pause();
            if (seconds > 0 && scene->getRootNode()) {
                // Gives each timer its own key, "call1", "call2" and so on, so that lists waiting
                // on the same node don't share one.
                static int serial = 0;
                auto later = [this, scene, calls, index](float) {
                    tell(*scene, calls[index]);
                    tellNext(scene, calls, index + 1);
                };
                scene->getRootNode()->scheduleOnce(later, seconds, "call" + std::to_string(++serial));
                return;
            }
            tell(*scene, calls[index]);
        }
    }

    static void tell(FakeScene& scene, const std::string& call)
    {
        const size_t condition = call.find('?');
        // The variable is read when the call is due, not when the function was run. For
        // "播放完成特效?P-达成同色" the variable is P-达成同色, and only the part before the question mark is
        // told.
        if (condition == std::string::npos || scene.variable(call.substr(condition + 1)) == "是")
            scene.tell(call.substr(0, condition));
    }
};
