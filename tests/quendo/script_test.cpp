/*
 * Runs small scripts in a real scene and checks them from outside, by the notifications the game
 * hears and the reports the observer gets. Most scripts are made of tell(), which stores a name
 * and a value and then notifies the game, so the order in listener.heard shows which steps ran and
 * when. A script begins inside the call that runs it, while waiting steps and loops need advance()
 * to go on. Several tests let the listener answer by stopping scripts, replacing itself or
 * dropping the scene while a step is still being carried out.
 */
#include "platform/engine/widget/control.h"
#include "tests/quendo/script_source.h"

#include <gmock/gmock.h>

using namespace quendo;
using namespace vestra;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

// Notifies the game with the name, and a parameter.
std::vector<std::string> tell(const std::string& name, const std::string& parameter = "\"\"", bool wait = false)
{
    // The notifying step takes names of temporary variables, not texts, so name and parameter are
    // stored as 名 and 值 first. The parameter may be a method in parentheses, whose value is then
    // what the game hears.
    std::vector<std::string> steps { "storageTemporaryVariablesString 名 " + name,
        "storageTemporaryVariablesString 值 " + parameter,
        std::string("notifyDevelopmentWithParam") + (wait ? "Wait" : "") + " 块 名 值" };
    // The notification itself does not hold the script. This further step does, until the waiter
    // kept under that name is answered.
    if (wait)
        steps.push_back("getNotifyDevelopmentState 名");
    return steps;
}

// Joins steps into one script. The left side must be written as Steps { ... }, since a bare brace
// list cannot be an operand.
std::vector<std::string> operator+(std::vector<std::string> a, const std::vector<std::string>& b)
{
    a.insert(a.end(), b.begin(), b.end());
    return a;
}

// --- Runs -------------------------------------------------------------------------------------------------------------

TEST_F(ScriptTest, aFunctionRunsItsFirstStepAtOnce)
{
    function("初始化", tell("开始", "(getCoderString P-金币)"));
    ASSERT_TRUE(start());
    // Set after the scene stands but before the run, as the script reads it in its first step.
    scripts->setCoderDataVar("P-金币", "12");
    EXPECT_EQ(scripts->runTressilWhitFunName("没有", {}, {}), "");
    // The id is the script's key and the number of the run. The missing tree below takes number 2,
    // so the next run is number 3.
    EXPECT_EQ(scripts->runTressilWhitFunName("初始化", {}, {}), "func_1::1");
    EXPECT_EQ(scripts->runTressilTree("missing"), "") << "but it is counted";
    EXPECT_EQ(scripts->runTressilWhitFunName("初始化", {}, {}), "func_1::3");
    EXPECT_THAT(listener.heard, ElementsAre("开始(12)", "开始(12)"));
    // Both runs have ended without any advance(), so a script that does not wait is over when the
    // call returns.
    EXPECT_THAT(observer.events,
        ElementsAre("start func_1::1", "step 块", "end func_1::1 1", "start func_1::3", "step 块", "end func_1::3 1"));
    EXPECT_THAT(observer.errors, IsEmpty());
}

TEST_F(ScriptTest, aWaitingScriptGoesOnInsideTheAnswer)
{
    function("问", tell("问题", "1", true) + tell("结束"));
    ASSERT_TRUE(start());
    RefPtr<NotifyDevelopmentWaiter> kept;
    listener.answer = [&](NotifyDevelopmentWaiter* waiter, auto& name, auto&) {
        if (name == "问题")
            kept = waiter;
    };
    scripts->runTressilWhitFunName("问");
    // A second without an answer brings nothing new: the script stands at its waiting step.
    advance(1);
    EXPECT_THAT(listener.heard, ElementsAre("问题(1)"));
    // The first answer carries the script on inside the call, with no frame between. The second
    // finds nothing waiting, so 结束 is heard once.
    kept->notifyDevelopmentEnd();
    kept->notifyDevelopmentEnd();
    EXPECT_THAT(listener.heard, ElementsAre("问题(1)", "结束"));

    // Here the answer comes before the script reaches the step that waits. It must be remembered,
    // or the script would stand still with three notifications instead of four.
    listener.answer = [](NotifyDevelopmentWaiter* waiter, auto&, auto&) { waiter->notifyDevelopmentEnd(); };
    scripts->runTressilWhitFunName("问");
    EXPECT_EQ(listener.heard.size(), 4u) << "answered at once";
}

TEST_F(ScriptTest, scriptsOffStageStandStillAfterTheirFirstStep)
{
    // The turn 转 never ends its loop, so the script would go on for as long as it is allowed to.
    function("等", { "startLoop 转", "getLoopState 转" });
    tree("转", tell("转了"));
    ASSERT_TRUE(start());
    // Without cleanup, so that the scripts are kept and can go on when the root returns.
    root->removeFromParentAndCleanup(false);
    listener.answer = [&](auto*, auto&, auto&) {
        // Every tenth notification takes the root off the stage again, which checks that a running
        // loop notices it in the middle.
        if (listener.heard.size() % 10 == 0)
            root->removeFromParentAndCleanup(false);
    };
    scripts->runTressilWhitFunName("等");
    const size_t before = listener.heard.size();
    EXPECT_GT(before, 0u);
    // Time passes for the scene but not for the scripts of a root outside it.
    advance(1);
    EXPECT_EQ(listener.heard.size(), before);
    // The same run goes on from where it stood; the function is not started again.
    scene->addChild(root);
    advance(0.1f);
    EXPECT_GT(listener.heard.size(), before);
}

TEST_F(ScriptTest, buttonsAndMessagesRunTheirScripts)
{
    scriptNode(*file.mutable_root(), "QSControlButton", "好");
    script("btn", "好", tell("内部按钮"));
    script("msg", "广播", tell("收到", "(getFunStringVar 消息参数)"));
    // The inner scene must be saved before startAnotherFile() clears the one being written.
    save("inner.quendo");
    startAnotherFile();
    embed("inner", "里");
    // The outer scene names a button of the embedded one by its path, 里 and then 好, so a single
    // press runs a script in both files.
    script("btn", "里::好", tell("外部按钮"));
    script("msg", "广播", tell("也收到", "(getFunStringVar 消息参数)"));
    // Nothing listens to 没人. Sending it must neither fail nor be heard.
    function("发送", { "storageTemporaryVariablesString 值 你好", "messageSend 块 广播 值", "messageSend 块 没人 值" });
    ASSERT_TRUE(start());

    ZappetErrorInfo error;
    ZappetKivManager* inner = scripts->getZappetKivManagerByPath("里", error);
    ASSERT_TRUE(inner);
    // The touch is sent to the control directly, so neither position nor size of the button
    // matters.
    dynamic_cast<Control*>(inner->getNodeByKey("好", error))->sendActionsForControlEvents(Control::TouchUpInside);
    // The script of the button's own file runs before that of the file around it.
    EXPECT_THAT(listener.heard, ElementsAre("内部按钮", "外部按钮"));

    listener.heard.clear();
    scripts->runTressilWhitFunName("发送");
    // Both files hear the message with its value, in an order the test leaves open.
    EXPECT_THAT(listener.heard, testing::UnorderedElementsAre("收到(你好)", "也收到(你好)"));
}

// --- Calls, loops -----------------------------------------------------------------------------------------------------

TEST_F(ScriptTest, aCalledFunctionGetsCopiesOfTheCallersValues)
{
    // 数量 was given by the caller and is found. 没有 was given by nobody, so reading it makes a
    // report, yet the script still ends and its caller goes on.
    tree("内", tell("参数", "(getFunStringVar 数量)") + Steps { "storageTemporaryVariablesString 值 (getFunStringVar 没有)" });
    tree("坏", { "findSubString a b", "getLoopTimes" });
    // addFunLocalStringToMap puts 5 among the values for the called tree, customFunc starts it,
    // and getSubKivTreeState holds the caller until it has ended.
    function("外", Steps { "addFunLocalStringToMap 数量 5", "customFunc 块 内", "getSubKivTreeState 内" } + tell("好了"));
    // There is no such tree, so the waiting step never succeeds and 不来 is not heard. The next
    // function fails likewise on an unknown path.
    function("缺", Steps { "customFunc 块 没有", "getSubKivTreeState 内" } + tell("不来"));
    function("远", Steps { "kivCustomFunc 块 哪里 内", "getSubKivTreeState 内" } + tell("不来"));
    ASSERT_TRUE(start());
    for (const char* name : { "外", "缺", "远" })
        scripts->runTressilWhitFunName(name);
    advance(0.1f);
    EXPECT_THAT(listener.heard, ElementsAre("参数(5)", "好了"));
    // 外 is run 1 and the tree it calls is run 2, hence 内::2. The missing tree of 缺 makes no report
    // here, while the unknown path does.
    EXPECT_THAT(observer.errors,
        ElementsAre(R"({"blockId": "", "errorDes": "字符串函数参数[没有]没有被储存", "errorType": 1, "treeName": "内::2"})",
            HasSubstr("找不到这个路径[哪里]对应的kiv文件")));
}

TEST_F(ScriptTest, tenThousandTurnsNeitherOverflowNorBlock)
{
    // Counts to ten thousand, and ends the loop in the last turn.
    function("数", Steps { "startLoop 数一次", "getLoopState 数一次" } + tell("数完", "(getCustomString 数)"));
    // Written by hand because tree() knows plain calls and no conditions. The turn is stored
    // before it is checked, so the last value is 10000 and not 9999.
    vestra::FileUtils::getInstance()->writeStringToFile(R"(<tree><sequence>
        <call><method name='setCustomDataVar'><value v=''/><value v='数'/><method name='getLoopTimes'/></method></call>
        <if><check op='ge'><method name='getLoopTimes'/><value v='10000'/></check><call><method name='onLoopEnd'/></call></if>
        </sequence></tree>)",
        folder + "数一次.xml");
    ASSERT_TRUE(start());
    // Otherwise the observer would keep events for thousands of turns.
    scripts->setTreeObserver(nullptr);
    scripts->runTressilWhitFunName("数");
    // The turns do not all run inside the starting call; what is left is done in later frames, and
    // half a second is enough for it.
    EXPECT_THAT(listener.heard, IsEmpty()) << "the frame must go on";
    advance(0.5f);
    EXPECT_THAT(listener.heard, ElementsAre("数完(10000.000000)"));
}

TEST_F(ScriptTest, scriptsThatCallThemselvesAreCut)
{
    // func_1 is this function's own key, so each run starts another one before it can wait. The
    // message script below sends its own message in the same way.
    function("深", { "customFunc 块 func_1", "getSubKivTreeState 深" });
    script("msg", "回声", { "storageTemporaryVariablesString 值 a", "messageSend 块 回声 值" });
    ASSERT_TRUE(start());
    scripts->runTressilWhitFunName("深");
    scripts->messageSend("回声", "");
    // There is nothing to compare: the test passes when both calls return and the frames after
    // them run without a crash.
    advance(0.1f);
}

// --- Scenes that end in the middle ------------------------------------------------------------------------------------

// The game drops the scene in a notification: of a function, of one called by another, of a loop's turn.
TEST_F(ScriptTest, aNotificationMayCloseItsScene)
{
    // The notification 关 comes from the deepest place: a turn of a loop in 二, which 一 has called.
    // All three are still under way when the scene goes.
    tree("三", tell("关") + tell("之后"));
    tree("二", { "startLoop 三", "getLoopState 三" });
    function("一", Steps { "customFunc 块 二", "getSubKivTreeState 二" } + tell("之后"));
    // The second round stops the scripts before dropping the scene, and only then is it promised
    // that nothing more is heard.
    for (const bool stopFirst : { false, true }) {
        // The first round has dropped the scene, so each round builds it anew from the same file.
        ASSERT_TRUE(start());
        listener.answer = [&](auto*, auto& name, auto&) {
            if (name != "关")
                return;
            // Without the stop, 关 may be heard again after everything was dropped, so both
            // pointers are checked.
            if (stopFirst && scripts)
                scripts->stopAllTressilTree();
            if (root)
                root->removeFromParent();
            // The fixture's own references must go too, or the manager would outlive the
            // notification and the test would prove nothing.
            root = nullptr;
            reader = nullptr;
            scripts = nullptr;
        };
        listener.heard.clear();
        scripts->runTressilWhitFunName("一");
        advance(0.1f);
        EXPECT_EQ(listener.heard.front(), "关");
        if (stopFirst) {
            EXPECT_EQ(listener.heard.size(), 1u) << "nothing runs on";
        }
    }
}

TEST_F(ScriptTest, aNotificationMayReplaceItsReceiver)
{
    function("说", tell("一") + tell("二") + tell("三"));
    ASSERT_TRUE(start());
    auto first = std::make_unique<Listener>(), second = std::make_unique<Listener>();
    // The first listener puts the second in its place and destroys itself, all within its own
    // call.
    first->answer = [&](auto*, auto&, auto&) {
        scripts->setNotifyDevelopmentDelegate4AllChildren(second.get());
        first.reset();
    };
    // Kept outside, since both listeners are gone when the result is compared.
    std::vector<std::string> heard;
    second->answer = [&](auto*, auto& name, auto&) {
        heard.push_back(name);
        // The scene still had this receiver set when it died, so the third notification must go
        // nowhere and not to freed memory.
        second.reset(); // without a word to the scene
    };
    scripts->setNotifyDevelopmentDelegate4AllChildren(first.get());
    scripts->runTressilWhitFunName("说");
    EXPECT_THAT(heard, ElementsAre("二"));
}

TEST_F(ScriptTest, nestedNotificationsRunFunctionsOfTheSameScene)
{
    // Makes functions named 1, 2 and 3, each telling 进 and then 出 with its own number.
    for (int depth = 1; depth <= 3; depth++)
        function(std::to_string(depth), tell("进", std::to_string(depth)) + tell("出", std::to_string(depth)));
    ASSERT_TRUE(start());
    listener.answer = [&](auto*, auto& name, auto& parameter) {
        // Runs the next function inside the notification of the one before: 进(1) runs 2, 进(2) runs
        // 3. 进(3) asks for 4, which does not exist, and nothing happens.
        if (name == "进")
            scripts->runTressilWhitFunName(std::to_string(std::stoi(parameter) + 1));
        // At 出(3) functions 1 and 2 are still inside their first notification. The stop reaches
        // them as well, so 出(2) and 出(1) are not heard.
        if (name == "出" && parameter == "3")
            scripts->stopAllTressilTree();
    };
    scripts->runTressilWhitFunName("1");
    EXPECT_THAT(listener.heard, ElementsAre("进(1)", "进(2)", "进(3)", "出(3)")) << "all stopped from the innermost";
    advance(0.1f);
    EXPECT_EQ(listener.heard.size(), 4u);
}

TEST_F(ScriptTest, aWaiterMayOutliveTheScene)
{
    function("问", tell("问题", "1", true) + tell("结束"));
    ASSERT_TRUE(start());
    RefPtr<NotifyDevelopmentWaiter> kept;
    listener.answer = [&](NotifyDevelopmentWaiter* waiter, auto&, auto&) { kept = waiter; };
    scripts->runTressilWhitFunName("问");
    advance(0.1f);
    root->removeFromParent();
    root = nullptr;
    reader = nullptr;
    scripts = nullptr;
    // The game answers late, through its own reference to the waiter. The script is gone with its
    // scene, so 结束 must not follow.
    kept->notifyDevelopmentEnd();
    EXPECT_THAT(listener.heard, ElementsAre("问题(1)"));
}

// --- Variables --------------------------------------------------------------------------------------------------------

TEST_F(ScriptTest, stepsOnVariablesAndTexts)
{
    // Each expression becomes the parameter of a notification, and its result is compared as text.
    // Numbers come with six decimals. A length counts UTF-8 bytes, so 金币 has 6. "12abc" gives its
    // leading number, while "abc" and 1e39, too great for a float, give 0. floatFormat cuts and
    // does not round, so 2.999 without decimals is 2.
    struct {
        const char* expression;
        const char* result;
    } cases[] = {
        { "getCustomString 数", "1.2345678" },
        { "getCustomFloat 数", "1.234568" },
        { "getCustomFloat 半", "12.000000" },
        { "getCustomFloat 字", "0.000000" },
        { "getCustomFloat 大", "0.000000" },
        { "getGlobalString 全局", "都有" },
        { "getLocalTreeFloat 二", "2.000000" },
        { "stringLen 金币", "6.000000" },
        { "stringEqual 金币 金币", "true" },
        { "findSubString 金币 空", "true" },
        { "findSubString 空 金币", "false" },
        { "stringLink 金币 金币", "金币金币" },
        { "stringLinkMoreOperator 金币 空 金币 空 空", "金币金币" },
        { "floatFormat 3.14159 2", "3.14" },
        { "floatFormat 2.999 0", "2" },
        { "floatFormat -0.75 0", "-0" },
        { "floatFormat 2.5 8", "2.50000000" },
        { "floatFormat inf 2", "inf.00" },
        { "floatToString 2.5", "2.500000" },
        { "numberOperator 负 0", "2.600000" },
        { "numberOperator 负 1", "-3.000000" },
        { "numberOperator 二 13", "100.000000" },
        { "numModOperator 负 二", "-0.600000" },
        { "numRandOperator 负", "-2" },
        { "randOperator 二 二", "2.000000" },
        { "globalListVarIndexValue 表 1", "b" },
        { "globalListVarFindValueID 表 a", "0.000000" },
        { "globalListVarCount 表", "2.000000" },
        { "globalListVarHasValue 表 c", "false" },
        { "getFunBoolVar 旗", "true" },
    };
    // Every case gets a function of its own, named by its index, because temporary variables have
    // to be stored in the run that reads them.
    for (size_t i = 0; i < std::size(cases); i++)
        function(std::to_string(i),
            Steps { "storageTemporaryVariables 二 2", "storageTemporaryVariables 负 -2.6",
                "storageTemporaryVariablesString 空 \"\"", "storageTemporaryVariablesString 金币 金币" }
                + tell("=", "(" + std::string(cases[i].expression) + ")"));
    // The list goes from [c] to [c, b], [x, c, b], [x, b] and at last [a, b]. So index 1 holds b,
    // a is found at 0, and c is no longer there.
    function("准备",
        { "setCustomDataVar 块 数 1.2345678", "setCustomDataVar 块 半 12abc", "setCustomDataVar 块 字 abc",
            "setCustomDataVar 块 大 1e39", "setGlobalDataVar 块 全局 都有", "globalListVarAdd 块 表 c",
            "globalListVarAdd 块 表 b", "globalListVarInsertBefore 块 表 0 x", "globalListVarDeleteOne 块 表 1",
            "globalListVarReplace 块 表 0 a" });
    ASSERT_TRUE(start());
    scripts->runTressilWhitFunName("准备");
    for (size_t i = 0; i < std::size(cases); i++) {
        // The flag is passed as an argument of the run, where getFunBoolVar looks for it.
        scripts->runTressilWhitFunName(std::to_string(i), { { "旗", true } });
        EXPECT_EQ(listener.heard.back(), std::string("=(") + cases[i].result + ")") << cases[i].expression;
    }
    // Texts that are no numbers were turned into values without a report.
    EXPECT_THAT(observer.errors, IsEmpty());
}

TEST_F(ScriptTest, sumsAreCutToSixDecimals)
{
    function("加", { "addCustomDataVar 块 新 0.1", "addCustomDataVar 块 数 0", "addCustomDataVar 块 小 0" });
    ASSERT_TRUE(start());
    // With 0 added, the text changes through the cut alone: 1.2345678 becomes 1.234567 where
    // rounding would give 1.234568, and -0.0000019 is cut towards zero.
    scripts->setCustomDataVar("数", "1.2345678");
    scripts->setCustomDataVar("小", "-0.0000019");
    scripts->runTressilWhitFunName("加");
    ZappetErrorInfo error;
    EXPECT_EQ(scripts->getCustomString("新", error), "0.100000");
    EXPECT_EQ(scripts->getCustomString("数", error), "1.234567");
    EXPECT_EQ(scripts->getCustomString("小", error), "-0.000001");
    // A variable that is not there counts as 0, so the sum is right, but it is still reported.
    EXPECT_THAT(observer.errors, ElementsAre(HasSubstr("[]中的没有找到[新]变量")));
}

TEST_F(ScriptTest, whatIsMissingIsReported)
{
    // A step and a part of its report. The list 表 is never filled, so its limit is 0 and index 0
    // is already outside.
    const std::pair<const char*, const char*> cases[] = {
        { "getLocalTreeFloat 无", "数字临时变量[无]没有被储存" },
        { "getLocalTreeString 无", "字符串临时变量[无]没有被储存" },
        { "getFunBoolVar 无", "Bool函数参数[无]没有被储存" },
        { "getGlobalString 无", "没有找到全局变量[无]" },
        { "numberOperator 二 14", "数学处理类型[14]，我不认识" },
        { "numModOperator 无 零", "被除数不能是0，亲" },
        { "globalListVarIndexValue 表 -1", "取值时下标【-1】超出的全局数组【表】的上限【0】" },
        { "globalListVarInsertBefore 块 表 0 x", "插入时，下标【0】超出的全局数组【表】的上限【0】" },
        { "globalListVarReplace 块 表 0 x", "替换时，下标【0】超出的全局数组【表】的上限【0】" },
        { "globalListVarDeleteOne 块 表 0", "删除的下标【0】超出的全局数组【表】的上限【0】" },
        { "globalListVarFindValueID 表 x", "数组【表】中没有找到【x】" },
        { "setSubZappetCoderDataVar 块 哪里 名 值", "找不到这个路径[哪里]对应的kiv文件" },
        { "updateSubZappetVariables 块 哪里 名", "找不到这个路径[哪里]对应的kiv文件" },
    };
    // The step itself serves as the function's name, which is unique as long as no step is listed
    // twice.
    for (auto& [step, report] : cases)
        function(step, { "storageTemporaryVariables 二 2", "storageTemporaryVariables 零 0", step });
    ASSERT_TRUE(start());
    for (auto& [step, report] : cases) {
        observer.errors.clear();
        scripts->runTressilWhitFunName(step);
        // Exactly one report is expected for each step. In the division by 零 the missing 无 is
        // therefore not reported as well.
        EXPECT_THAT(observer.errors, ElementsAre(HasSubstr(report))) << step;
    }
    // Without a delegate the last step misses something else: the one who would update the
    // variables. Errors of the loop's last case are still kept, so the newest is looked at.
    scripts->setNotifyDevelopmentDelegate4AllChildren(nullptr);
    scripts->runTressilWhitFunName(cases[std::size(cases) - 1].first);
    EXPECT_THAT(observer.errors.back(), HasSubstr("没有找到更新子zappet的所有程序变量的代理:displayName名"));
}

}
