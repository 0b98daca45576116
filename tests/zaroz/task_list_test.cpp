/*
 * Builds task chains, runs them and checks which tasks start, in what order, and what the list
 * logs. The fixture's tasks write their name to steps as they start: an instant one finishes
 * inside its own body, while a waiting one leaves its handle in handles until the test calls
 * finish(). Chains are filled before taskBegin(), and delays run down as frames() steps the
 * director.
 */
#include "src/zaroz/task/task_list.h"

#include "platform/engine/scene/director.h"
#include "tests/support/log_lines.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

class TaskListTest : public testing::Test {
protected:
    void TearDown() override
    {
        // Walks a copy, because stopping a tree can run further bodies, and waiting bodies write
        // to handles.
        for (const auto& [name, handle] : std::map(handles)) // or the list would wait for ever
            handle.finishCurrentTaskAndStopTaskTree("");
        vestra::Director::getInstance()->reset();
    }

    // A task that notes its start and is finished by finish().
    Task waiting(const std::string& name, bool sync = false)
    {
        // The copied handle lets a test finish the task after the body has returned.
        const auto body = [this, name](TaskPtr* task) {
            steps.push_back(name);
            handles[name] = *task;
        };
        return sync ? Task::createSync(name, body) : Task::create(name, body);
    }
    Task instant(const std::string& name, const std::string& result = {})
    {
        return Task::create(name, [this, name, result](TaskPtr* task) {
            steps.push_back(name);
            task->finishCurrentTask(result);
        });
    }
    // Call this only for a task that has started, as operator[] would insert an empty handle for
    // another name. The entry stays after use, so a second call reaches the same task again.
    void finish(const std::string& name, const std::string& result = {}) { handles[name].finishCurrentTask(result); }
    void frames(int count)
    {
        for (int i = 0; i < count; ++i)
            vestra::Director::getInstance()->runFrame(0.1f, vestra::Director::FrameEnd::Visited);
    }

    // Names in order of start, not of finish.
    std::vector<std::string> steps;
    std::map<std::string, TaskPtr> handles;
    std::shared_ptr<TaskList> list = TaskList::create();
    // Declared after list, which its initializer uses. It owns nothing, so it must not be used
    // once the list is gone.
    TaskListCell* chain = list->createTaskListCell("链");
};

TEST_F(TaskListTest, outlivesItsOwnerAndGoesWithItsChain)
{
    chain->addTask(waiting("A"));
    chain->addTask(instant("B"));
    chain->addTaskFinish(instant("收尾"));
    chain->addTask(instant("不到"));
    // Watches the list without keeping it alive: once list is cleared, the chain waiting in A must
    // do that itself.
    const std::weak_ptr<TaskList> watched = list;
    list->taskBegin(chain);
    list = nullptr;
    EXPECT_THAT(steps, ElementsAre("A"));

    // This one call carries the chain to its end, since B and 收尾 finish within their own bodies.
    finish("A");
    EXPECT_THAT(steps, ElementsAre("A", "B", "收尾"));
    EXPECT_TRUE(watched.expired());
    finish("A"); // a popup that is closed twice
    EXPECT_EQ(steps.size(), 3u);
}

TEST_F(TaskListTest, branchesByResult)
{
    struct {
        const char* result;
        std::vector<std::string> expected;
    } cases[] = {
        { "甲", { "问", "如果", "之后" } },
        { "乙", { "问", "否则如果", "之后" } },
        { "丙", { "问", "否则", "之后" } },
        { "停", { "问", "收尾" } },
    };
    for (const auto& [result, expected] : cases) {
        SCOPED_TRACE(result);
        steps.clear();
        list = TaskList::create();
        chain = list->createTaskListCell("链");
        chain->addTask(instant("问", result));
        // Without this stop, 停 would match neither 甲 nor 乙 below and end up in the else branch.
        chain->addTaskIfList("问", "停")->addTaskStop();
        chain->addTaskIfList("问", "甲")->addTask(instant("如果"));
        chain->addTaskElseIfList("问", "乙")->addTask(instant("否则如果"));
        chain->addTaskElseList("问")->addTask(instant("否则"));
        chain->addTaskIfList("问", "甲"); // an empty branch
        chain->addTask(instant("之后"));
        // Added for the stopped case alone; the other chains would run it too and end in 收尾
        // instead of 之后.
        if (expected.back() == "收尾")
            chain->addTaskFinish(instant("收尾"));
        list->taskBegin(chain);
        EXPECT_EQ(steps, expected);
    }
}

// The synchronous group starts only after A is finished, and its last member starts first. No task
// is called 没有, so that entry is passed over and the count is 2, not 3. The second finish of B
// must not be taken for C's: D starts only when C is done too.
TEST_F(TaskListTest, synchronousTasksStartTogetherAndAreAllWaitedFor)
{
    chain->addTask(waiting("A"));
    chain->addTask(waiting("B", true));
    chain->_addTask("没有", true);
    chain->addTask(waiting("C", true));
    chain->addTask(waiting("D"));
    list->taskBegin(chain);
    finish("A");
    EXPECT_THAT(steps, ElementsAre("A", "C", "B"));
    EXPECT_THAT(list->logTaskList(), testing::HasSubstr("当前正在执行的并行任务数量:2\n"));
    finish("B");
    finish("B");
    EXPECT_EQ(steps.size(), 3u);
    finish("C");
    EXPECT_EQ(steps.back(), "D");
}

// No task follows the group here, so the list itself must last until the second of the two is
// finished.
TEST_F(TaskListTest, endsWithSynchronousTasks)
{
    chain->addTask(waiting("A", true));
    chain->addTask(waiting("B", true));
    const std::weak_ptr<TaskList> watched = list;
    list->taskBegin(chain);
    list = nullptr;
    finish("A");
    EXPECT_FALSE(watched.expired());
    finish("B");
    EXPECT_TRUE(watched.expired());
}

// An empty sub-list is passed over. A break leaves only the list it stands in: the one in 内 skips
// 不到 but the outer chain goes on with X and Y, taken from a chain that is never begun itself.
TEST_F(TaskListTest, listsInListsBreaksAndCopies)
{
    TaskListCell* never = list->createTaskListCell("样板");
    never->addTask(instant("X"));
    never->addTask(instant("Y"));
    chain->addTaskSubList("空");
    TaskListCell* sub = chain->addTaskSubList("内");
    sub->addTask(instant("A"));
    sub->addTaskListBreak();
    sub->addTask(instant("不到"));
    chain->addTaskListToTaskList(never);
    chain->addTask(instant("B"));
    chain->addTaskListBreak();
    chain->addTask(instant("不到"));
    // Begins the chain by its registered name, which is the given name behind a prefix.
    list->taskBegin("__TASK:LIST__链");
    EXPECT_THAT(steps, ElementsAre("A", "X", "Y", "B"));
}

TEST_F(TaskListTest, waitsOneAfterAnother)
{
    chain->addTaskDelay(0.5f);
    chain->addTaskDelay(0.5f);
    chain->addTaskDelay(0);
    chain->addTask(waiting("A"));
    list->taskBegin(chain);
    // Nine frames make 0.9 s, short of the 1 s the delays add up to. Had they run side by side, A
    // would have started after about 0.5 s.
    frames(9);
    EXPECT_TRUE(steps.empty());
    frames(5);
    EXPECT_THAT(steps, ElementsAre("A"));
}

TEST_F(TaskListTest, aWaitThatWasCutShortMovesNothing)
{
    chain->addTaskDelay(0.5f);
    chain->addTask(waiting("A"));
    chain->addTask(waiting("B"));
    list->taskBegin(chain);
    list->finishCurrentTask();
    // 0.8 s is past the end of the abandoned delay. If its timer still counted, it would finish A
    // and start B.
    frames(8);
    EXPECT_THAT(steps, ElementsAre("A"));
}

TEST_F(TaskListTest, stopsFromInsideATask)
{
    chain->addTask(Task::create("A", [this](TaskPtr* task) {
        steps.push_back("A");
        // Drops the fixture's reference while taskBegin() is still on the stack, so the running
        // chain must survive to reach its finish task. Only the first of the two finish tasks
        // runs.
        list = nullptr; // its owner is closed by the task
        task->finishCurrentTaskAndStopTaskTree("");
    }));
    chain->addTask(instant("不到"));
    chain->addTaskFinish("收尾", [this](TaskPtr* task) {
        steps.push_back("收尾");
        task->finishCurrentTask("");
    });
    chain->addTaskFinish(instant("第二个"));
    list->taskBegin(chain);
    EXPECT_THAT(steps, ElementsAre("A", "收尾"));
}

TEST_F(TaskListTest, misplacedFinishesAreLoggedAndMoveNothing)
{
    Task inTime = instant("自动");
    inTime.isWait = false;
    chain->addTask(inTime);
    chain->addTask(waiting("A"));
    chain->addTask(waiting("B"));
    const auto early = list->_getTaskByName("B");
    const LogLines log;
    // A finish before the start is logged and stores its result, but B still starts in its turn
    // later.
    early->_finishCurrentTask("早");
    EXPECT_TRUE(log.has("[KT] B当前任务还未开始,不应该调用finishCurrentTask"));
    EXPECT_EQ(early->result, "早");

    list->taskBegin(chain);
    EXPECT_TRUE(log.has("[KT] 自动当前任务没设置等待,不应该调用finishCurrentTask"));
    EXPECT_EQ(list->_getTaskByName("自动")->result, "__当前任务不进行阻塞");
    finish("A", "一");
    // The late result replaces 一, yet the chain does not advance a second time.
    finish("A", "二");
    EXPECT_TRUE(log.has("[KT] A已经结束过任务了,重复调用结束任务"));
    EXPECT_EQ(list->_getTaskByName("A")->result, "二");
    EXPECT_THAT(steps, ElementsAre("自动", "A", "B"));
    EXPECT_EQ(early->log(), "当前Task: B:非同步任务:任务执行中\n");
}

TEST_F(TaskListTest, showsItself)
{
    chain->addTask(waiting("A"));
    TaskListCell* branch = chain->addTaskIfList("A", "x");
    branch->addTaskDelay(0.5f);
    branch->addTaskStop();
    chain->addTaskElseList("A")->addTaskListBreak();
    chain->addTaskFinish(instant("F"));
    // Nothing has begun yet, so the count is 0. Branch names join the task asked about and the
    // result wanted, as in A and x, and each nested level is indented by four more spaces.
    EXPECT_EQ(list->logTaskList(),
        "[Dorl]整条任务链: \n"
        "SubTaskList: __TASK:LIST__链\n"
        "    Task: A\n"
        "    Condition Task: __TASK:IF__A__x (If: x)\n"
        "        Delay Task (0.5 seconds)\n"
        "        Stop Task\n"
        "    Condition Task: __TASK:ELSE__A (Else)\n"
        "        Break Task\n"
        "    Finish Task: __TASK:FINISH__F\n"
        "[Dorl]任务链调试信息: \n无正在执行的任务链 \n当前正在执行的并行任务数量:0\n");
    list->taskBegin(chain);
    EXPECT_EQ(list->logTaskListProcess(), "[Dorl]任务链上任务的执行状态: \nTask: A\nCurrentTask: A\n");
}

}
