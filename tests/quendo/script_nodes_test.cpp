// Script steps on nodes, movements, timelines, ads, and the instruction set as a whole.
#include "platform/behaviour/metadata.h"
#include "platform/engine/draw/progress_timer.h"
#include "platform/engine/draw/sprite.h"
#include "platform/engine/text/label.h"
#include "platform/engine/widget/control_button.h"
#include "src/audio/kiv_ad.h"
#include "src/engine_ext/text/label_plus.h"
#include "src/quendo/script/steps/number_tweens.h"
#include "tests/quendo/script_source.h"

#include <gmock/gmock.h>

using namespace quendo;
using namespace vestra;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using Type = PropertyType;

namespace {

// Every method with its arguments and its result: text, float, int, bool, status.
constexpr const char* instructionSet
    = "addCustomDataVar(ttf) addFunLocalBoolToMap(tb) addFunLocalStringToMap(tt) clearFunLocalMap() customFunc(tt) "
      "findSubString(tt)b floatFormat(fi)t floatToString(f)t getCoderFloat(t)f getCoderString(t)t getCustomFloat(t)f "
      "getCustomString(t)t getFunBoolVar(t)b getFunStringVar(t)t getGlobalFloat(t)f getGlobalString(t)t "
      "getInterstitialAdsState(t)s getLocalTreeFloat(t)f getLocalTreeString(t)t getLoopState(t)s getLoopTimes()f "
      "getNodeAnimState(tt)s getNotifyDevelopmentState(t)s getRewardVideoAdsState(t)s getRotationAnimState(t)s "
      "getScaleAnimState(t)s getSubkivTimeLineState(tt)s getSubkivRotationAnimState(tt)s getSubkivScaleAnimState(tt)s "
      "getSubKivTreeState(t)s getTimeLineState(t)s getTreeState()s globalListVarAdd(ttt) globalListVarCount(t)f "
      "globalListVarDeleteAll(tt) globalListVarDeleteOne(tti) globalListVarFindValueID(tt)f globalListVarHasValue(tt)b "
      "globalListVarIndexValue(ti)t globalListVarInsertBefore(ttit) globalListVarReplace(ttit) hiddenNode(tt) "
      "hiddenKivNode(ttt) hiddenSelf(t) isHiddenNode(t)b isHiddenKivNode(tt)b labelNumberIncrease(tttttt) LogMessage(t) "
      "messageSend(ttt) nodeGetGlobalPosX(t)f nodeGetGlobalPosY(t)f nodeGetPosX(t)f nodeGetPosY(t)f "
      "nodeSetAnimAction(ttttttt) nodeSetAnimActionWithCallBack(tttttttt) nodeSetAnimWaitAction(ttttttt) "
      "nodeSetGlobalPos(tttt) nodeSetPos(tttt) notifyDevelopment(tt) notifyDevelopmentWait(tt) "
      "notifyDevelopmentWithParam(ttt) notifyDevelopmentWithParamAndNode(tttt) notifyDevelopmentWithParamAndNodeWait(tttt) "
      "notifyDevelopmentWithParamAndSubkivNode(ttttt) notifyDevelopmentWithParamAndSubkivNodeWait(ttttt) "
      "notifyDevelopmentWithParamWait(ttt) numberOperator(ti)f numModOperator(tt)f numRandOperator(t)t onLoopEnd() "
      "playRotationAnim(ttttt) playRotationAnimWait(ttttt) playRotationAnimWithCallBack(tttttt) playScaleAnim(ttttt) "
      "playScaleAnimWait(ttttt) playScaleAnimWithCallBack(tttttt) playSubkivTimeLine(ttt) playSubkivTimeLineWait(ttt) "
      "playSubkivTimeLineWithCallBack(tttt) playSubkivRotationAnim(tttttt) playSubkivRotationAnimWait(tttttt) "
      "playSubkivRotationAnimWithCallBack(ttttttt) playSubkivScaleAnim(tttttt) playSubkivScaleAnimWait(tttttt) "
      "playSubkivScaleAnimWithCallBack(ttttttt) playTimeLine(tt) playTimeLineWait(tt) playTimeLineWithCallBack(ttt) "
      "playWiseSound(ttt) progressBarUpdate(tttttt) randOperator(tt)f kivCustomFunc(ttt) kivProgressBar(ttf) "
      "rewardVideoIsLoad(t)b sceneLabelNumberIncrease(ttttttt) sceneNodeGetGlobalPosX(tt)f sceneNodeGetGlobalPosY(tt)f "
      "sceneNodeGetPosX(tt)f sceneNodeGetPosY(tt)f sceneNodeSetGlobalPos(ttttt) sceneNodeSetPos(ttttt) "
      "sceneProgressBar(tttf) sceneProgressBarUpdate(ttttttt) setButtonEnable(ttb) setCoderDataVar(ttt) "
      "setCustomDataVar(ttt) setGlobalDataVar(ttt) setLabelTitle(ttt) setNodeRotation(ttf) setNodeScale(tttt) "
      "setSceneLabelTitle(tttt) setSpine4SkeletonSkin(ttt) setSpine4SkelFrame(tttb) setSpineSkeletonSkin(ttt) "
      "setSpineSkelFrame(tttb) setSpriteImage(ttt) setSpritePlist(tttt) setSubZappetCoderDataVar(tttt) "
      "setSubkivButtonEnable(tttb) setSubkivNodeRotation(tttf) setSubkivNodeScale(ttttt) setSubKivSpine4SkeletonSkin(tttt) "
      "setSubKivSpine4SkelFrame(ttttb) setSubKivSpineSkeletonSkin(tttt) setSubKivSpineSkelFrame(ttttb) "
      "setSubkivSpriteImage(tttt) setSubkivSpritePlist(ttttt) showInterstitialAds(tt) showNode(tt) showKivNode(ttt) "
      "showRewardVideoAds(tt) showSelf(t) startLoop(t) stopSubkivTimeLine(tt) stopTimeLine(t) "
      "storageTemporaryVariableBool(b) storageTemporaryVariables(tf) storageTemporaryVariablesString(tt) stringEqual(tt)b "
      "stringLen(t)f stringLink(tt)t stringLinkMoreOperator(ttttt)t stringToFloat(t)f updateLabelPlaceHolder(tttttt) "
      "updateSceneLabelPlaceHolder(ttttttt) updateSubZappetVariables(ttt) ";

// One entry of the list, cut at its brackets: floatFormat(fi)t has the arguments "fi" and the
// result "t". An empty result stands for a method that returns nothing.
struct Instruction {
    std::string name, arguments, result;
};

// Entries are separated by blanks alone. The lines of the list are joined by the compiler, so the
// blank at the end of each line keeps its last entry apart from the next line's first.
std::vector<Instruction> instructions()
{
    std::vector<Instruction> all;
    std::istringstream words(instructionSet);
    for (std::string word; words >> word;) {
        const size_t open = word.find('('), close = word.find(')');
        // For findSubString(tt)b the brackets are at 13 and 16, which gives "tt" and "b". Where
        // nothing follows the closing bracket, substr() starts at the very end and returns an
        // empty text.
        all.push_back({ word.substr(0, open), word.substr(open + 1, close - open - 1), word.substr(close + 1) });
    }
    return all;
}

class ScriptNodesTest : public ScriptTest {
protected:
    // Runs the steps at once.
    void run(const Steps& steps)
    {
        // A key of its own for each call (run1, run2 and so on) keeps a script that still waits
        // apart from those started after it.
        const std::string key = "run" + std::to_string(++runs);
        tree(key, steps);
        scripts->runTressilTree(key);
    }

    // A node made here, known to the scripts as if the file held it.
    template <typename T> T* place(const std::string& key, T* made)
    {
        root->addChild(made);
        scripts->onAssignKIVZappetKivManagerZappetName(key, made);
        return made;
    }
    int runs = 0;
};

TEST_F(ScriptNodesTest, treeFilesCanCallTheWholeInstructionSet)
{
    ASSERT_TRUE(start());
    run({}); // from the first tree on the methods are known
    const tressil::AgentMeta* meta = tressil::findMeta(tressil::stringId("kiv::KivTressilTree"));
    ASSERT_TRUE(meta);
    // A ValueType is used as the index into this text: 0 is no value, then bool, int, float, text
    // and status. If the order of that enum changes, this text has to follow.
    const std::string letters = "-biftS";
    // Catches a lost blank too: two entries that run together would be read as one.
    EXPECT_EQ(instructions().size(), 146u);
    for (const Instruction& instruction : instructions()) {
        const tressil::Method* method = meta->findMethod(instruction.name);
        ASSERT_TRUE(method) << instruction.name;
        std::string arguments;
        for (tressil::ValueType type : method->parameters)
            arguments += letters[type];
        EXPECT_EQ(arguments, instruction.arguments) << instruction.name;
        EXPECT_EQ(letters[method->result],
            instruction.result.empty()         ? '-'
                : instruction.result[0] == 's' ? 'S'
                                               : instruction.result[0])
            << instruction.name;
    }
    // Tree files can pass these as arguments by name, as the ad script further down does with
    // videoIsSuccess.
    for (const char* property : { "temporaryVariablesBool", "temporaryVariablesFloat", "temporaryVariablesInt",
             "temporaryVariablesString", "videoIsSuccess" })
        EXPECT_TRUE(meta->findProperty(property)) << property;
}

// With nodes that are missing, of another kind, without a parent, or gone.
TEST_F(ScriptNodesTest, noInstructionMindsAWrongNode)
{
    save("inner.quendo");
    startAnotherFile();
    embed("inner", "里");
    ASSERT_TRUE(start());
    place("点", Node::create());
    place("图", Sprite::create());
    place("字", LabelPlus::create())->removeLabel(0);
    // Registered first and then taken from its parent, so the key was made known before the node
    // left the scene.
    place("去", Node::create())->removeFromParent();
    // Each text argument becomes the same word and every other argument 1, so setNodeRotation(ttf)
    // with 点 runs as "setNodeRotation 点 点 1". The words name a missing node, the four placed
    // above, the embedded file and a number. Nothing is compared here: what counts is that every
    // step comes back, whatever errors it reports.
    for (const Instruction& instruction : instructions()) {
        for (const char* word : { "没有", "点", "图", "字", "去", "里", "12" }) {
            std::string step = instruction.name;
            for (char type : instruction.arguments)
                step += type == 't' ? " " + std::string(word) : " 1";
            run({ step });
        }
    }
    advance(1);
}

TEST_F(ScriptNodesTest, nodesAreShownAndPlaced)
{
    ASSERT_TRUE(start());
    root->setPosition(100, 50);
    root->setScale(2);
    Node* lamp = place("灯", Node::create());
    // The steps for places and scales take names of temporary variables, so x and y are stored
    // first, while setNodeRotation takes the number itself. A step in brackets is run for its
    // result, which becomes the argument.
    run({ "hiddenNode 块 灯", "storageTemporaryVariables x 10", "storageTemporaryVariables y 20", "nodeSetPos 块 灯 x y",
        "setNodeRotation 块 灯 30", "setNodeScale 块 灯 x y", "setCustomDataVar 块 世界 (nodeGetGlobalPosX 灯)",
        "setCustomDataVar 块 隐 (isHiddenNode 灯)" });
    EXPECT_FALSE(lamp->isVisible());
    EXPECT_EQ(lamp->getPosition(), (Vec2 { 10, 20 }));
    EXPECT_EQ(lamp->getRotation(), 30);
    EXPECT_EQ(lamp->getScaleY(), 20);
    ZappetErrorInfo error;
    // The root stands at 100 with scale 2, so the lamp's 10 is 100 + 2 * 10 in the world. As a
    // text the float has six decimals.
    EXPECT_EQ(scripts->getCustomString("世界", error), "120.000000");
    EXPECT_EQ(scripts->getCustomString("隐", error), "true");

    run({ "storageTemporaryVariables x 300", "storageTemporaryVariables y 250", "nodeSetGlobalPos 块 灯 x y", "showNode 块 灯",
        "hiddenSelf 块" });
    // The way back from the world: (300 - 100) / 2 and (250 - 50) / 2.
    EXPECT_EQ(lamp->getPosition(), (Vec2 { 100, 100 }));
    EXPECT_TRUE(lamp->isVisible());
    EXPECT_FALSE(root->isVisible());
    EXPECT_THAT(observer.errors, IsEmpty());

    run({ "nodeSetPos 块 没有 a b" });
    EXPECT_THAT(observer.errors, ElementsAre(HasSubstr("没找到【】中的【没有】节点"))) << "its variables are not asked for";
    run({ "showKivNode 块 哪里 灯", "setSubkivButtonEnable 块 哪里 灯 1", "setLabelTitle 块 灯 标题" });
    EXPECT_THAT(observer.errors,
        ElementsAre(testing::_, HasSubstr("找不到这个路径[哪里]对应的kiv文件"), HasSubstr("[哪里] 子kiv不存在"),
            HasSubstr("[灯] 名字对应的节点不是字体")));
}

TEST_F(ScriptNodesTest, buttonsBarsAndTexts)
{
    ASSERT_TRUE(start());
    auto* button = place("钮", ControlButton::create());
    auto* bar = place("条", ProgressTimer::create(Sprite::create()));
    auto* text = place("字", Label::create());
    auto* layers = place("层", LabelPlus::create());
    layers->addLabel(true);
    run({ "setButtonEnable 块 钮 false", "kivProgressBar 块 条 40", "setLabelTitle 块 层 你好", "setLabelTitle 块 字 #!1和#!2",
        "storageTemporaryVariablesString a 甲", "storageTemporaryVariablesString 空 \"\"",
        "updateLabelPlaceHolder 块 字 a 缺 空 空" });
    EXPECT_FALSE(button->isEnabled());
    EXPECT_EQ(bar->getPercentage(), 40);
    // #!1 takes the text of a. #!2 is given 缺, which was never stored: it becomes empty and
    // reports the one error below. 空 was stored as an empty text and is no error.
    EXPECT_EQ(text->getString(), "甲和");
    for (const auto& label : layers->getLabels())
        EXPECT_EQ(label->getString(), "你好");
    EXPECT_THAT(observer.errors, ElementsAre(HasSubstr("字符串临时变量[缺]没有被储存")));

    run({ "storageTemporaryVariables 时 1", "storageTemporaryVariables 从 10.9", "storageTemporaryVariables 到 -3.7",
        "progressBarUpdate 块 条 时 从 到 \"\"", "labelNumberIncrease 块 字 时 从 到 EaseIn" });
    advance(0.5f);
    // Half way between 10.9 and -3.7 is 3.6.
    EXPECT_NEAR(bar->getPercentage(), 3.6f, 0.5f);
    advance(0.7f);
    // The number is cut towards zero: -3.7 shows as -3, not -4.
    EXPECT_EQ(text->getString(), "-3");
}

TEST_F(ScriptNodesTest, aBarOrNumberTweenedFromCodeCallsBackAtItsEndUnlessItsNodeHasGone)
{
    ASSERT_TRUE(start());
    auto* bar = place("条", ProgressTimer::create(Sprite::create()));
    auto* text = place("字", Label::create());
    auto* removed = place("去", Label::create());
    std::vector<std::string> ended;
    // The braces hold the duration, the start, the end and the easing, where an empty name runs
    // evenly: half a second on the way from 20 to 80 gives 50.
    ProgressFromToZappetManager::RunAnimProgressFromTo(bar, { 1, 20, 80, "" }, [&] { ended.push_back("bar"); });
    // The callback reads the label, so the test also shows that the last number is written before
    // the callback runs.
    LBNumberIncreaseZappetManager::RunAnimLBNumberIncrease(text, { 2, 0, 7.9f, "" }, [&] { ended.push_back(text->getString()); });
    LBNumberIncreaseZappetManager::RunAnimLBNumberIncrease(removed, { 1, 0, 1, "" }, [&] { ended.push_back("removed"); });
    advance(0.5f);
    EXPECT_NEAR(bar->getPercentage(), 50, 2);
    EXPECT_THAT(ended, IsEmpty());
    // With the node off the stage its tween stops, and its callback is not called, not even to
    // report the end.
    removed->removeFromParent();
    advance(2);
    EXPECT_EQ(bar->getPercentage(), 80);
    EXPECT_THAT(ended, ElementsAre("bar", "7"));
}

TEST_F(ScriptNodesTest, aBarOrNumberTweenedForAScriptIsAwaitedOrFollowedByAnother)
{
    ASSERT_TRUE(start());
    auto* bar = place("条", ProgressTimer::create(Sprite::create()));
    auto* text = place("字", Label::create());
    tree("等", { "getSubKivTreeState \"\"" });
    tree("后", { "addCustomDataVar 块 后 1" });
    // A number has to be there before the first look: std::stof throws on the empty text of an
    // unset variable.
    run({ "setCustomDataVar 块 后 0" });
    const auto follower = [&] {
        ZappetErrorInfo error;
        return std::stof(scripts->getCustomString("后", error));
    };
    const auto agent = scripts->createTressilTree("等", {}, {});
    ProgressFromToZappetManager::ProgressFromToAsynWithCallback(*agent, bar, { 1, 0, 100, "" }, "后");
    LBNumberIncreaseZappetManager::LBNumberIncreaseAsynWithCallback(*agent, text, { 2, 0, 9, "" }, "后");
    // Looks at 0.8, 1.6 and 2.4 seconds, while the bar ends at 1 and the label at 2: the follower
    // has then run 0, 1 and 2 times.
    for (const float ended : { 0, 1, 2 }) {
        advance(0.8f);
        EXPECT_EQ(follower(), ended);
    }
    EXPECT_EQ(text->getString(), "9");

    // Returns at once in spite of its name. The wait is kept in the agent's waitable state, which
    // stays Running until the bar has arrived.
    ProgressFromToZappetManager::ProgressFromToSync(*agent, bar, { 1, 100, 20, "" });
    advance(0.5f);
    EXPECT_EQ(agent->getWaitableState(), tressil::Running);
    advance(0.6f);
    EXPECT_EQ(bar->getPercentage(), 20);
    EXPECT_EQ(agent->getWaitableState(), tressil::Success);

    LBNumberIncreaseZappetManager::LBNumberIncreaseSync(*agent, text, { 1, 9, 3, "" });
    EXPECT_EQ(agent->getWaitableState(), tressil::Running);
    advance(1.1f);
    EXPECT_EQ(text->getString(), "3");
    EXPECT_EQ(agent->getWaitableState(), tressil::Success);
}

// --- Movements --------------------------------------------------------------------------------------------------------

constexpr const char* duration = "storageTemporaryVariables 时 1";
// The movement steps take these variables by name: 时 is a duration of one second, 值 the value to
// reach. Each script stores them anew before its movement.
constexpr const char* target = "storageTemporaryVariables 值 90";

TEST_F(ScriptNodesTest, aMovementIsStartedAwaitedOrCallsBack)
{
    ASSERT_TRUE(start());
    Node* lamp = place("灯", Node::create());
    tree("后", { "setCustomDataVar 块 后 1" });
    // The first script starts its movements and goes straight on to 先. The second stops at
    // getRotationAnimState until the rotation has ended and only then sets 等.
    run({ duration, target, "playRotationAnim 块 灯 时 值 \"\"", "playScaleAnimWithCallBack 块 灯 时 时 EaseSineIn 后",
        "setCustomDataVar 块 先 1" });
    run({ duration, target, "playRotationAnimWait 块 灯 时 值 \"\"", "getRotationAnimState 灯", "setCustomDataVar 块 等 1" });
    auto has = [&](const char* name) {
        ZappetErrorInfo error;
        return !scripts->getCustomString(name, error).empty();
    };
    advance(0.5f);
    EXPECT_NEAR(lamp->getRotation(), 45, 3);
    EXPECT_TRUE(has("先"));
    EXPECT_FALSE(has("等"));
    EXPECT_FALSE(has("后"));
    advance(0.6f);
    EXPECT_EQ(lamp->getRotation(), 90);
    EXPECT_TRUE(has("等"));
    EXPECT_TRUE(has("后"));
}

TEST_F(ScriptNodesTest, awaitedMovementsStopWithTheirScripts)
{
    ASSERT_TRUE(start());
    Node* lamp = place("灯", Node::create());
    place("去", Node::create());
    const Steps wait { duration, target, "playRotationAnimWait 块 灯 时 值 \"\"", "getRotationAnimState 灯" };
    run(wait);
    advance(0.2f);
    scripts->stopAllTressilTree();
    EXPECT_THAT(lamp->getActions(), IsEmpty());

    // The node goes first, then the scripts; and the whole scene.
    run({ duration, target, "playRotationAnimWait 块 去 时 值 \"\"", "getRotationAnimState 灯" });
    run({ duration, target, "playScaleAnimWithCallBack 块 灯 时 值 \"\" 没有" });
    run(wait);
    node("去")->removeFromParent();
    advance(0.2f);
    scripts = nullptr;
    reader = nullptr;
    EXPECT_THAT(lamp->getActions(), IsEmpty());
    // Long enough for each movement to have ended: a leftover callback would now reach for scripts
    // that no longer exist.
    advance(1);
}

TEST_F(ScriptNodesTest, afterAMissingNodeNothingOldIsAwaited)
{
    ASSERT_TRUE(start());
    place("灯", Node::create());
    // notifyDevelopmentWait leaves a wait behind. The rotation on a missing node has to clear it,
    // or getRotationAnimState would wait for that older one. No time passes before the check, so 过
    // must be set at once.
    run({ duration, target, "notifyDevelopmentWait 块 时", "playRotationAnimWait 块 没有 时 值 \"\"", "getRotationAnimState 灯",
        "setCustomDataVar 块 过 1" });
    ZappetErrorInfo error;
    EXPECT_EQ(scripts->getCustomString("过", error), "1");
}

TEST_F(ScriptNodesTest, aNodeFliesBetweenPointsOfTheWorld)
{
    addTimeline(0, "fly", 1);
    QuendoInfo::Node& flying = addNode(*file.mutable_root(), "QSNode");
    property(flying, Type::Position, "position").mutable_position();
    // The track runs from x 0 to 100 in one second; the script below lays this flight between two
    // points of the world, so the 100 is not where the bottle ends.
    QuendoInfo::SequenceProperty& track = addTrack(flying, 0, Type::Position, "position");
    for (const float time : { 0.f, 1.f })
        keyframe(track, time).mutable_vec2()->set_x(100 * time);
    save("flight.kivanim");
    startAnotherFile();
    ASSERT_TRUE(start());
    root->setPosition(100, 0);
    Node* bottle = place("瓶", Node::create());
    // The file saved as flight.kivanim is named flight.anim in the step.
    run({ "storageTemporaryVariables 零 0", "storageTemporaryVariables 远 300",
        "nodeSetAnimWaitAction 块 瓶 flight.anim 零 零 远 远", "getNodeAnimState a b", "setCustomDataVar 块 到 1" });
    advance(0.5f);
    // The flight goes from (0, 0) to (300, 300) in the world. With the root at 100 that is (-100,
    // 0) to (200, 300) for the bottle, and half way (50, 150).
    EXPECT_NEAR(bottle->getPositionX(), 50, 10);
    EXPECT_NEAR(bottle->getPositionY(), 150, 10);
    advance(0.6f);
    EXPECT_LT(bottle->getPosition().distance({ 200, 300 }), 0.01f);
    ZappetErrorInfo error;
    EXPECT_EQ(scripts->getCustomString("到", error), "1");
}

// --- Embedded files ---------------------------------------------------------------------------------------------------

TEST_F(ScriptNodesTest, stepsReachIntoEmbeddedFiles)
{
    // Files are built from the inside out: the icon goes into the bag and the bag into the scene.
    // One message serves for all three, so each is saved before the next is begun.
    addTimeline(3, "动", 0.5f);
    scriptNode(*file.mutable_root(), "QSNode", "灯");
    function("内部", { "setCustomDataVar 块 跑过 (getFunStringVar 次)" });
    save("icon.quendo");
    startAnotherFile();
    embed("icon", "标");
    save("bag.quendo");
    startAnotherFile();
    embed("bag", "包");
    ASSERT_TRUE(start());
    ZappetErrorInfo error;
    // A path lists the keys from the outermost file inwards, joined by ::.
    ZappetKivManager* icon = scripts->getZappetKivManagerByPath("包::标", error);
    ASSERT_TRUE(icon);
    Node* lamp = icon->getNodeByKey("灯", error);
    ASSERT_TRUE(lamp);
    EXPECT_EQ(node("包::标"), icon->getRootNode());

    // One script, in order: the steps up to the notification take no time, then the timeline is
    // awaited for 0.5 and the scaling for 1 second, so showKivNode comes at 1.5. 次 is handed to
    // the function as a local text, which the function stores in the icon's own 跑过.
    run({ duration, target, "hiddenKivNode 块 包::标 灯", "setSubkivNodeRotation 块 包::标 灯 15",
        "setSubZappetCoderDataVar 块 包::标 P-名 值", "addFunLocalStringToMap 次 2", "kivCustomFunc 块 包::标 func_1",
        "getSubKivTreeState x", "notifyDevelopmentWithParamAndSubkivNode 块 时 时 包::标 灯",
        "playSubkivTimeLineWait 块 包::标 3", "getSubkivTimeLineState a b", "playSubkivScaleAnimWait 块 包::标 灯 时 时 EaseIn",
        "getSubkivScaleAnimState a b", "showKivNode 块 包::标 灯" });
    EXPECT_FALSE(lamp->isVisible());
    EXPECT_EQ(lamp->getRotation(), 15);
    EXPECT_EQ(icon->getCoderString("P-名", error), "值");
    EXPECT_EQ(icon->getCustomString("跑过", error), "2");
    EXPECT_EQ(listener.lastNode, lamp);
    // The listener gets the node from the embedded file but the manager of the outer script.
    EXPECT_EQ(listener.lastManager, scripts.get());
    advance(1);
    EXPECT_FALSE(lamp->isVisible());
    advance(0.7f);
    EXPECT_TRUE(lamp->isVisible());
}

// --- Timelines --------------------------------------------------------------------------------------------------------

TEST_F(ScriptNodesTest, timelinesArePlayedAwaitedAndStopped)
{
    addTimeline(12, "去", 1, 13);
    addTimeline(13, "回", 1);
    ASSERT_TRUE(start());
    tree("后", { "setCustomDataVar 块 后 1" });
    auto value = [&](const char* name) {
        ZappetErrorInfo error;
        return scripts->getCustomString(name, error);
    };
    // Only the leading digits count, so 12abc plays timeline 12.
    run({ "playTimeLineWait 块 12abc", "getTimeLineState x", "setCustomDataVar 块 到 1" });
    advance(0.9f);
    EXPECT_EQ(value("到"), "");
    advance(0.2f);
    EXPECT_EQ(value("到"), "1") << "with the first timeline, though the next one follows";

    // The second script starts timeline 13 while the first still awaits 12, whose wait then never
    // succeeds. stopTimeLine ends 13 half way, so its callback doesn't come either.
    run({ "playTimeLineWait 块 12", "getTimeLineState x", "setCustomDataVar 块 停 1" });
    run({ "playTimeLineWithCallBack 块 13 后" });
    advance(0.5f);
    run({ "stopTimeLine 块" });
    advance(2);
    EXPECT_EQ(value("停"), "") << "another timeline has ended its script";
    EXPECT_EQ(value("后"), "");

    run({ "playTimeLineWithCallBack 块 13 后" });
    // No number, an unknown id and a number too large for an int: none of them may disturb
    // timeline 13, which still calls back, and the steps after them do not run.
    for (const char* wrong : { "x", "99", "99999999999999999999" })
        run({ std::string("playTimeLineWait 块 ") + wrong, "getTimeLineState x", "setCustomDataVar 块 错 1" });
    run({ "playTimeLine 块 x", "playSubkivTimeLineWait 块 哪里 12", "getSubkivTimeLineState a b", "setCustomDataVar 块 错 1" });
    advance(1.1f);
    EXPECT_EQ(value("后"), "1");
    EXPECT_EQ(value("错"), "");
}

// --- Ads --------------------------------------------------------------------------------------------------------------

struct Ads : kivprotocol::KivAdImpl {
    // Keeps the callbacks instead of showing anything, so the test decides when an ad ends and
    // how.
    void show(std::string, const Done& done) override { whenShown = done; }
    bool hasVideo(std::string placement) override { return placement == "有"; }
    void showVideo(std::string, const Done& reward, const Done& noReward) override
    {
        whenRewarded = reward;
        whenNot = noReward;
    }
    void cancelShowCallback() override { cancelled++; }
    Done whenShown, whenRewarded, whenNot;
    int cancelled = 0;
};

TEST_F(ScriptNodesTest, scriptsWaitForAds)
{
    const auto ads = std::make_shared<Ads>();
    kivprotocol::KivAd::getInstance()->setKivAdImpl(ads);
    ASSERT_TRUE(start());
    auto value = [&](const char* name) {
        ZappetErrorInfo error;
        return scripts->getCustomString(name, error);
    };
    run({ "setCustomDataVar 块 有 (rewardVideoIsLoad 有)", "showInterstitialAds 块 位", "getInterstitialAdsState 位",
        "setCustomDataVar 块 看过 1" });
    EXPECT_EQ(value("有"), "true");
    advance(0.1f);
    EXPECT_EQ(value("看过"), "");
    // The script goes on inside this call, without waiting for a frame.
    ads->whenShown();
    EXPECT_EQ(value("看过"), "1") << "at once";

    // Shows the video, waits, then stores the agent's property videoIsSuccess as 赏. The wait has
    // to end without a reward as well, or the last step would never store false.
    const std::string watch
        = "<tree><sequence><call><method name='showRewardVideoAds'><value v=''/><value v='位'/></method></call>"
          "<call><method name='getRewardVideoAdsState'><value v=''/></method></call>"
          "<call><method name='setCustomDataVar'><value v=''/><value v='赏'/><property "
          "name='videoIsSuccess'/></method></call></sequence></tree>";
    FileUtils::getInstance()->writeStringToFile(watch, folder + "看.xml");
    for (const bool reward : { true, false }) {
        scripts->runTressilTree("看");
        advance(0.1f);
        (reward ? ads->whenRewarded : ads->whenNot)();
        advance(0.1f);
        EXPECT_EQ(value("赏"), reward ? "true" : "false");
    }
    // An ad that ended by itself must not be cancelled afterwards; the one still open when the
    // scripts stop is cancelled once.
    EXPECT_EQ(ads->cancelled, 0);
    scripts->runTressilTree("看");
    scripts->stopAllTressilTree();
    EXPECT_EQ(ads->cancelled, 1);
    // An ad may still report after its script was stopped, so the callback is called once more
    // here.
    ads->whenRewarded();
    // The ads are held by a singleton and would otherwise stay in place for later tests.
    kivprotocol::KivAd::getInstance()->setKivAdImpl(nullptr);
}

}
