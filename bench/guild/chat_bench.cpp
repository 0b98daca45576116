/*
 * Measures the guild chat on top of 10,000 stored messages: opening the page, and the frames while
 * a finger scrolls into the past. LongChat is a test fixture that runs without a test runner, so
 * its constructor and destructor call SetUp and TearDown themselves. The constructor stores the
 * messages after leaving the chat view. One benchmark then closes and opens the page in turn, and
 * the other opens it once and feeds it a touch and a frame at a time.
 */
#include "bench/frame_time.h"
#include "src/guild/data/chat_data_manager.h"
#include "tests/support/guild/guild_chat_fixture.h"

#include <benchmark/benchmark.h>

namespace {

constexpr int storedMessages = 10'000;

struct LongChat : GuildChatTest {
    LongChat()
    {
        SetUp();
        openChat();
        manager().onExitChatView();
        const char* lines[] = { "Thanks!", "Keep one bottle empty, it helps a lot.", "这一关太难了，谁能给我一点体力？",
            "I was stuck on that one for a week, and then it came out in twelve moves. Start with the blue ones." };
        // The new indices go on from the last one known, so none of them occurs twice.
        const int64_t newest = data().chatMgr()->getLastMsgIdx();
        for (int i = 1; i <= storedMessages; ++i) {
            const auto message = vestra::makeRef<guild::GuildMessageData>();
            message->msgIdx = newest + i;
            // The send times lie 60 apart and end at the present: message 9,990 gets the current
            // time minus 60 * 10 = 600.
            message->sendTime = guild::DorlFunc::getCurrentTime() - 60 * (storedMessages - i);
            message->senderId = i % 3 == 0 ? userId() : "Otto";
            message->setContentKind(guild::GuildMessageContentCaseType::Normal);
            message->contentAs<guild::NormalGuildMsg>()->text = lines[i % std::size(lines)];
            data().chatMgr()->processOneMessage(message);
        }
        pass();
    }
    ~LongChat() override { TearDown(); }
    // GoogleTest leaves this function pure virtual, so the struct could not be created without a
    // body for it.
    void TestBody() override { }

    // Builds the page, hears of the join, reads the newest messages and runs the first frame with them.
    void open()
    {
        host()._openGuildInsidePage();
        static_cast<guild::ChatStream&>(centre()).__joinGuildChatEnd(true);
        frame();
    }

    void close()
    {
        manager().onExitChatView();
        manager().onExitProjScene();
        pass();
    }

    void frame() { director->runFrame(1 / 60.F, vestra::Director::FrameEnd::Visited); }

    using GuildChatTest::host, GuildChatTest::Touch, GuildChatTest::touch;
};

void chatOpens(benchmark::State& state)
{
    LongChat chat;
    for (auto _ : state) {
        // Leaving the old page is not part of opening the new one, so the clock stands still
        // meanwhile.
        state.PauseTiming();
        chat.close();
        state.ResumeTiming();
        chat.open();
        // With another number the messages would not have arrived within the one frame of open(),
        // and the time would not be that of a filled page.
        if (chat.host().model.guildMessages.size() != 50)
            state.SkipWithError("the newest page is not shown");
    }
}
BENCHMARK(chatOpens)->Iterations(20)->Unit(benchmark::kMillisecond);

// The finger drags 60 points a frame towards the past, through several older pages.
void chatScrolls(benchmark::State& state)
{
    LongChat chat;
    chat.open();
    double worst = 0, slowFrames = 0;
    int step = 0;
    for (auto _ : state) {
        const double start = threadMilliseconds();
        // A drag repeats after 24 frames: phase 0 puts the finger down, 1 to 20 move it, 21 lifts
        // it, and 22 and 23 pass without a touch.
        const int phase = step++ % 24;
        // y falls from 1800 to 1800 - 60 * 20 = 600. The minimum lets phase 21 lift the finger
        // where phase 20 has left it.
        const vestra::Vec2 finger { 900, 1800 - 60.F * static_cast<float>(std::min(phase, 20)) };
        if (phase <= 21)
            chat.touch(phase == 0 ? LongChat::Touch::Began
                    : phase == 21 ? LongChat::Touch::Ended
                                  : LongChat::Touch::Moved,
                finger);
        chat.frame();
        const double spent = threadMilliseconds() - start;
        worst = std::max(worst, spent);
        // The comparison adds 1 for a frame above 4 ms and 0 for the others.
        slowFrames += spent > 4;
    }
    state.counters["worstFrameMs"] = worst;
    state.counters["framesOver4Ms"] = slowFrames;
    state.counters["messages"] = static_cast<double>(chat.host().model.guildMessages.size());
}
BENCHMARK(chatScrolls)->Iterations(1500)->Unit(benchmark::kMillisecond);

}
