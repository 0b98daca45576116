// The board waits for what its scenes tell: every function that it runs, on every scene that it may open, has to answer.
#include "src/kivutils/script_scene.h"
#include "src/quendo/script/bt_manger.h"
#include "src/quendo/script/kiv_tressil_tree.h"
#include "src/quendo/script/zappet_bt_loader.h"
#include "src/tullo/config/game_config_loader.h"
#include "src/tullo/views/scene_files.h"
#include "tests/support/package.h"
#include "tests/support/stage.h"

#include <algorithm>
#include <set>

namespace {

using tullo::GameConfigLoader;
using Names = std::vector<std::string>;
using Variables = std::map<std::string, std::string>;
using enum GameConfigLoader::PlayMode;

// Takes the left list by value, so shared lists such as units stay as they are when a case adds to
// them.
Names operator+(Names names, const Names& more)
{
    names.insert(names.end(), more.begin(), more.end());
    return names;
}

// Puts a space before each name, so the result can follow a word in a message directly; an empty
// list adds nothing.
std::string textOf(const Names& names)
{
    std::string text;
    for (const std::string& name : names)
        text += " " + name;
    return text;
}

// Set on each scene before the variables of its case, so that a case lists only what differs. All
// values are texts, numbers and yes or no included. The cases count on them: with "P-水位" at 3 and
// "P-目标水位" at 4, "倒水者回退" has to tell a start of 3 and a change of 1, and "接水者回退" a start of 4 and
// a change of -1.
const Variables everyVariable {
    { "P-当前金币数量", "100" }, { "P-当前回退卡数量", "1" }, { "P-当前交换卡数量", "1" }, { "P-当前花盆卡数量", "1" },
    { "P-关卡名称", "第0关" }, { "P-难度等级", "0" }, { "P-收集节点数", "4" }, { "P-当前平台", "安卓" }, //
    { "P-水位", "3" }, { "P-目标水位", "4" }, { "P-接水者水位", "1" }, { "P-倒水者可倒水位", "2" }, { "P-水瓶排数", "2" },
    { "P-接水颜色", "钴蓝" }, { "P-移动方向", "左" }, { "P-飞行起点坐标X", "300.000000" }, { "P-飞行起点坐标Y", "90.000000" },
    { "P-飞行终点坐标X", "100.000000" }, { "P-飞行终点坐标Y", "50.000000" }, { "P-达成同色", "否" }, { "P-是否为冰底座", "否" },
    { "P-是否为第一个水瓶倒水", "是" }, { "P-是否最后一瓶", "否" }, { "P-初始水位", "0.000000" }, { "P-点击顺序", "1" },
    { "P-完成颜色", "青" }, { "P-入场方向", "右" }, { "P-是否同色", "否" }, { "P-标签水瓶颜色", "钴蓝" },
    { "P-解锁颜色", "钴蓝" }, { "P-水瓶标签数值", "2" }, { "P-标签贴纸颜色", "钴蓝" }, { "P-标签贴纸数值", "2" },
    { "P-是否为顶层水", "否" }, { "P-是否为底层水", "是" }, { "P-瓶子飞行上方X", "90.000000" },
    { "P-瓶子飞行上方Y", "400.000000" }, { "P-瓶子飞行终点X", "90.000000" }, { "P-瓶子飞行终点Y", "300.000000" },
    { "P-显示广告图标", "true" }, { "P-选中", "true" }, { "P-提示位置X", "200.000000" }, { "P-提示位置Y", "300.000000" },
    { "P-提示节点", "2" }, { "P-是否正确", "true" }, //
};

// One name for each of the four water layers, shared by the resting bottle and, through the list
// below, by the moving ones.
const Names units { "绑定第一层水节点", "绑定第二层水节点", "绑定第三层水节点", "绑定第四层水节点" };
const Names moving = Names { "绑定spine节点", "绑定位置坐标", "水瓶前层绑定节点", "水瓶后层绑定节点", "水_层级1_调色",
    "水_层级2_调色", "水_层级3_调色", "水_层级4_调色", "水_水面上层_调色", "水_水面光_调色", "倒出_调色" }
    + units;

// One play of a scene. The given names are checked right after the first function, before any time
// passes; the awaited ones may take until the end. The modes matter only for a name without "=",
// which is looked up once for each mode and look; a file named directly is played as it is.
struct Case {
    std::string scene; // as the board names it; "=" before it: the file
    Names functions; // run one after another
    Names given; // at once, each with a node, but for colours
    Names awaited; // in this order
    Variables variables {};
    std::set<GameConfigLoader::PlayMode> modes { PLAIN, BAGS };
};

// Some scenes appear several times to take different branches. "接水" with the common variables
// awaits "水位上升动画播放 是"; with "P-达成同色" at "是" and "P-是否为第一个水瓶倒水" at "否" it awaits "水位上升动画播放 否" and
// then the finishing effect. A case with nothing given and nothing awaited still checks that its
// functions exist and that no tree reports an error.
const std::vector<Case> cases {
    { "=游戏主界面", { "初始化" }, { "绑定花盆区节点", "绑定主节点", "绑定备用节点" }, {} },
    { "=KIV玩法_游戏主界面_去除收集区域", { "初始化" }, { "绑定花盆区节点", "绑定主节点", "绑定备用节点" }, {} },
    { "=KIV玩法_游戏主界面", { "初始化" },
        { "绑定花盆区节点", "绑定主节点", "绑定节点 手提袋节点1", "绑定节点 手提袋节点2", "绑定节点 手提袋节点3",
            "绑定节点 手提袋节点4" },
        {} },
    { "=KIV玩法_游戏主界面_无广告banner", { "初始化" }, { "绑定花盆区节点", "绑定主节点", "绑定节点 手提袋节点4" }, {} },

    { "水瓶类型A_待机", { "初始化" },
        units + Names { "水瓶前层绑定节点", "水瓶后层绑定节点", "绑定显隐瓶子", "绑定坐标位置", "绑定节点 星星起始位置" }, {} },
    { "水瓶类型A_待机", { "初始化", "待机_已完成", "待机", "瓶子归位" }, {}, {} },
    { "水瓶类型A_待机", { "初始化", "瓶子收集" }, {}, { "瓶子开始收集", "瓶子到达袋子上方", "瓶子到达袋子内", "瓶子收集完退出" },
        {}, { BAGS } },
    { "水_层级显示", { "初始化", "显示高度" },
        { "绑定水_第一层_调色节点", "绑定水_第N层_调色节点", "绑定水_第四层_调色节点", "绑定水_水面下层_调色节点",
            "绑定水_水面光_调色节点" },
        {} },
    { "神秘水解锁", { "初始化", "解锁" }, {}, { "解锁完成" } },

    { "水瓶类型A_选中倒水瓶", { "初始化", "选中倒水者", "取消选中" }, moving, { "回到待机" } },
    { "水瓶类型A_选中倒水瓶", { "初始化", "倒水者回退" }, moving,
        { "回退初始水位 3", "水位改变值 1", "水位回退动画播放", "回到待机" } },
    { "水瓶类型A_选中倒水瓶", { "初始化", "接水者回退" }, moving,
        { "回退初始水位 4", "水位改变值 -1", "水位回退动画播放", "回到待机" } },
    { "选中倒水瓶", { "初始化", "点击空瓶" }, moving, { "回到待机" } },
    { "选中倒水瓶", { "初始化", "点击完成瓶" }, moving, { "回到待机" } },
    { "水瓶类型A_开始倒水", { "初始化", "开始倒水" }, moving, { "开始倒水了" } },
    { "水瓶类型A_开始倒水", { "初始化", "倒水" }, moving,
        { "回退初始水位 3", "水位改变值 -2", "水位回退动画播放", "倒水结束了" } },
    { "水瓶类型A_倒水结束", { "初始化", "放下", "刷新" }, moving, { "水瓶放下了", "回到待机" } },
    { "水瓶类型A_接水", { "初始化", "接水" }, moving,
        { "接水者水位 1", "倒水者可倒水位 2", "水位上升动画播放 是", "这个瓶子接到水了" } },
    { "水瓶类型A_接水", { "初始化", "接水" }, moving, { "水位上升动画播放 否", "播放完成特效", "这个瓶子接到水了" },
        { { "P-达成同色", "是" }, { "P-是否为第一个水瓶倒水", "否" } } },
    { "水瓶类型A_接水", { "初始化", "接水" }, moving, { "播放碎冰特效", "播放完成特效", "这个瓶子接到水了" },
        { { "P-达成同色", "是" }, { "P-是否为冰底座", "是" } }, { PLAIN } },
    { "水瓶类型A_重置", { "初始化", "重置颜色排序" }, moving, { "开始重置", "水_层级1_调色", "重置颜色排序完成了" } },
    { "水瓶类型A_重置", { "初始化", "重置颜色_同色已完成" }, moving, { "重置颜色后水同色了" } },
    { "水瓶类型A_重置", { "初始化", "冰块完整版_抖动" }, moving, { "大冰块开始破碎" } },
    { "加瓶子特效", { "初始化" }, moving, { "加瓶子_出现动画播放完毕了" } },
    { "倒水完成特效", { "初始化" }, {}, { "特效播放完毕" } },
    { "水瓶类型A_入场", { "初始化" }, moving, { "右入场动画播放完毕" }, {}, { BAGS } },
    { "水瓶类型A_入场", { "初始化" }, moving, { "左入场动画播放完毕" }, { { "P-入场方向", "左" } }, { BAGS } },

    { "纸袋前层_待机", { "初始化" }, {}, {} },
    { "纸袋前层_待机", { "初始化", "更新水瓶数值标签" }, {}, {}, {}, { BAGS } },
    { "纸袋后层_待机", { "初始化" }, {}, {} },
    { "纸袋前层", { "初始化" }, {}, { "牛皮袋解锁动画播放完毕" } },
    { "纸袋后层", { "初始化" }, {}, { "牛皮袋解锁动画播放完毕" }, {}, { BAGS } },
    { "纸袋后层", { "初始化" }, {}, {}, {}, { PLAIN } },
    { "纸袋前层", { "点击" }, {}, { "牛皮袋点击动画播放完毕" }, {}, { BAGS } },
    { "纸袋后层", { "点击" }, {}, { "牛皮袋点击动画播放完毕" }, {}, { BAGS } },
    { "冰块_完整版", { "初始化", "点击" }, {}, { "冰块点击动画结束" } },
    { "冰块_完整版", { "初始化", "刷新贴纸数值" }, {}, {}, {}, { BAGS } },
    { "冰块_完整版", { "初始化", "刷新贴纸数值" }, {}, { "标签贴纸动画_退出播放完毕" }, { { "P-标签贴纸数值", "0" } }, { BAGS } },
    { "冰块_完整版碎裂_前", { "初始化" }, {}, { "完整版冰块碎裂了", "完整版冰块碎裂播放完成了" } },
    { "冰块_完整版碎裂_后", { "初始化" }, {}, {} },
    { "冰块_破碎版", { "初始化" }, {}, {}, {}, { PLAIN } },
    { "冰块_破碎版_后层", { "初始化" }, {}, {}, {}, { PLAIN } },
    { "冰块_破碎版碎裂_前", { "初始化" }, {}, { "破碎版冰块碎裂了" }, {}, { PLAIN } },
    { "冰块_破碎版碎裂_后", { "初始化" }, {}, {}, {}, { PLAIN } },
    { "广告瓶按钮", { "初始化", "按钮退出" }, { "绑定点击区域 1" }, {} },
    { "金币瓶按钮", { "初始化", "按钮退出" }, { "绑定点击区域 1" }, {}, {}, { BAGS } },

    { "=备用格子", { "更新UI", "更新选中" }, {}, {} },
    { "道具使用_提示", { "初始化" }, {}, {} },
    { "=KIV玩法_手提袋_通用手提袋_前", { "初始化" }, { "绑定节点 包装袋Spine", "绑定节点 水瓶上方位置", "绑定节点 水瓶终点位置" },
        {} },
    { "=KIV玩法_手提袋_通用手提袋_后", { "初始化" }, { "绑定节点 包装袋Spine" }, {} },
    { "=KIV玩法_手提袋_通用手提袋_前", { "打开", "退出", "进入" }, {},
        { "手提袋打开动画播放完成", "手提袋退出动画播放完成", "手提袋进入动画播放完成" } },
    { "=KIV玩法_手提袋_通用手提袋_后", { "打开", "退出", "进入" }, {},
        { "手提袋打开动画播放完成", "手提袋退出动画播放完成", "手提袋进入动画播放完成" } },
    { "=KIV玩法_手提袋_广告手提袋", { "初始化", "退出" }, {}, { "广告袋_退出播放完了" } },

    { "=新手指引",
        { "初始化", "显示手指提示", "隐藏手指提示", "显示箭头提示", "隐藏箭头提示", "显示提示图标", "清除所有对错提示" },
        { "绑定按钮区域" }, {} },
    { "=KIV玩法_新手引导", { "初始化", "显示手指提示", "隐藏手指提示", "显示箭头提示", "隐藏箭头提示" }, { "绑定按钮区域" }, {} },
};

// Plays scenes on the stage and listens in two ways: calls from the scripts are collected in told,
// and errors from the behaviour trees fail the test through the observer.
class BoardScenes : public Stage, kiv::KivTressilTreeObserver {
protected:
    // Opens one file, sets its variables, runs the functions of the case and then waits for the
    // answers. A failure in here carries the file and the functions in its trace.
    void play(const std::string& file, const Case& test)
    {
        SCOPED_TRACE(file + " " + textOf(test.functions));
        // One fixture plays all the files, so answers from the one before must not count for this
        // one.
        told.clear();
        const auto scene = kivutils::ScriptScene::open(this->scene, file, { { "", [this](const auto& call) { hear(call); } } });
        // Leaves only this function, so the remaining files are still played.
        ASSERT_TRUE(scene);
        // Set before the first function runs, so that errors in it are reported too.
        scene.scripts()->setTreeObserver(this);
        // The variables of the case come second and so replace the common ones of the same name.
        for (const Variables& variables : { everyVariable, test.variables })
            for (const auto& [name, value] : variables)
                scene.set(name, value);

        for (const std::string& function : test.functions) {
            EXPECT_TRUE(scene.has(function)) << function;
            scene.run(function);
            // No frame has passed yet, so a name found here was told within the call itself.
            if (function == test.functions.front()) {
                for (const std::string& name : test.given)
                    EXPECT_TRUE(std::ranges::count(told, name)) << name << " has to come at once; told" << textOf(told);
            }
            // A function in the middle gets half a second before the next one interrupts it. "初始化"
            // gets none, and the last has its time in the loop below. For "打开", "退出", "进入" that
            // means half a second after each of the first two.
            if (function != "初始化" && function != test.functions.back())
                advance(0.5F);
        }
        // Waits 180 frames of 1/60 second, three seconds at most, and stops as soon as all has
        // been told. With nothing awaited no frame passes.
        for (int frame = 0; frame < 180 && !hasAnswered(test.awaited); ++frame)
            advance(1 / 60.F);
        EXPECT_TRUE(hasAnswered(test.awaited)) << "awaited" << textOf(test.awaited) << "; told" << textOf(told);
        // Takes the scene off the stage, so that scenes do not pile up from file to file.
        scene.node()->removeFromParent();
    }

    void SetUp() override
    {
        Stage::SetUp();
        // The metadata and the manager are set up before play() opens the first scene.
        tressil::zappetBtLoader::addMetaToKivLader();
        BTManger::getInstance()->startGame();
    }

private:
    // Joins name and value with a space, which is the form the cases use: "水位改变值" with the value 1
    // becomes "水位改变值 1". A call whose name contains "绑定" has to bring a node with it.
    void hear(const kivutils::ScriptCall& call)
    {
        told.push_back(call.value.empty() ? call.name : call.name + " " + call.value);
        EXPECT_TRUE(call.node || call.name.find("绑定") == std::string::npos) << call.name << " comes without its node";
    }
    bool hasAnswered(const Names& awaited) const // in this order, whatever comes between
    {
        // Each name told moves on by one step at most, so told "a x b" answers awaited "a b", but
        // "b a" does not, and a name awaited twice has to be told twice. An empty list is answered
        // from the start.
        auto next = awaited.begin();
        for (const std::string& name : told)
            if (next != awaited.end() && *next == name)
                ++next;
        return next == awaited.end();
    }
    void onTreeStart(const std::string&) override { }
    void onTreeEnd(const std::string&, int, const quendo::Texts&) override { }
    void onTreeStepStart(const std::string&, const std::string&) override { }
    // Does not stop the play, so one run can show several errors.
    void onTreeError(const std::string& report) override { ADD_FAILURE() << report; }

    // Lives as long as the fixture, from before SetUp until after the last scene.
    const ContentPackage package;
    Names told;
};

}

TEST_F(BoardScenes, answerWhatTheBoardAsks)
{
    for (const Case& test : cases) {
        // A set, because many looks lead to the same file, which is then played once for the case.
        std::set<std::string> files;
        if (test.scene.starts_with('='))
            files.insert(test.scene.substr(1));
        for (auto mode : test.modes) {
            // Twenty looks cover versions 0 to 9, each with pourOptimize off and on: look 7 is
            // version 3 with it on. A name with "=" skips the loop.
            for (int look = 0; look < 20 && !test.scene.starts_with('='); ++look) {
                GameConfigLoader::ABTestData settings;
                settings.playMode = mode;
                settings.uiVersion = look / 2;
                settings.pourOptimize = look % 2;
                // Has to come before sceneFile, which finds the file for the settings in force.
                GameConfigLoader::getInstance().onChangePlayMode(std::move(settings));
                files.insert(tullo::sceneFile(test.scene));
            }
        }
        // The files are played after the lookups are done, so the settings made last are in force
        // for all of them.
        for (const std::string& file : files)
            play(file, test);
    }
}
