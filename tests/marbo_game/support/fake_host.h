// The application around a level, as far as tests need it: a purse, lives, videos that end when told, and a log.
#pragma once

#include "src/marbo_game/common/game_delegate.h"

#include <deque>
#include <fmt/core.h>

namespace z5 {

// Tests set the public fields to decide what the game is told, and read the logs to see what it
// did. Nothing here answers by itself: a video, for example, ends when the test calls one of its
// callbacks. Calls that no test looks at do nothing.
class FakeHost : public z5GameDelegate {
public:
    // The callbacks of one request, kept until the test runs the one it wants, even twice or long
    // after the window has closed.
    struct Video {
        z5GameADType type;
        Done reward, fail, noVideo;
    };

    std::vector<std::string> log; // the course of the levels, and the windows that were asked for
    std::vector<std::string> itemEvents; // "PLACEMENT ITEM COUNT", then " ITEM=COUNT" for each of its items
    std::vector<std::string> payments; // "COINS at PLACEMENT"
    std::map<int, int> customInts;
    std::vector<int> dailyTaskEvents;
    // A deque keeps references to its elements good when one is added at the end, so a running
    // callback may ask for another video.
    std::deque<Video> videos; // that were asked for
    vestra::Weak<vestra::Node> offers; // where the shop's offers were asked for
    // Overwritten by each of the four calls that end a level, so it holds the latest: after a
    // settlement the paid coins, before it what the win reported.
    z5GameOverParams lastOver;
    Properties lastProperties;

    int coins = 0;
    // Agrees with what setLives(5) would make of it. The texts are fixed and do not count down.
    GamePropLifeInfo lives { .lifeCount = 5, .isFull = true, .canPlay = true, .nextLifeText = "29:59", .unlimitedText = "00:00" };
    z5GameStartInfo startInfo;
    DoubleCollectInfo doubleCollect;
    bool hasVideo = true, noAds = false;
    int clockShift = 0;

    // Hands out startInfo as it stands at this moment; a change made later reaches the game at the
    // next start.
    z5GameStartInfo onGameStart() override
    {
        log.emplace_back("onGameStart");
        return startInfo;
    }
    void onGameSucceed(const z5GameOverParams& over) override { end("onGameSucceed", over); }
    void onSucceedModuleSettled(const z5GameOverParams& over) override { end("onSucceedModuleSettled", over); }
    void onGameFail(const z5GameOverParams& over) override { end("onGameFail", over); }
    void onGameBreak(const z5GameOverParams& over) override { end("onGameBreak", over); }
    void onGameQuit() override { log.emplace_back("onGameQuit"); }
    void saveNow() override { }

    GamePropLifeInfo getLifeInfo() override { return lives; }
    int getLifeCount() override { return lives.lifeCount; }
    int getLifeSeconds() override { return lives.unlimitedSeconds; }
    std::string getToNextLifeTimeStr() override { return lives.nextLifeText; }
    void addToMaxLife() override { setLives(5); }
    void addLifeCount(int count, z5GameEventPlacement) override { setLives(lives.lifeCount + count); }
    // Only lowers the donated lives and does not add them to the player's own.
    void receiveLifeCounts(int count) override { lives.donatedLives -= count; }
    void showMoreLifeLayer(vestra::Node*) override { log.emplace_back("showMoreLifeLayer"); }
    // Sets the count and all that follows from it, with 5 as full. 3 lives give 2 missing, not
    // full, can play; 0 give 5 missing and no play, unless lives are unlimited. Because
    // isUnlimited is read here, a test that changes it must do so first.
    void setLives(int count)
    {
        lives.lifeCount = count;
        lives.missingLives = lives.isUnlimited ? 0 : std::max(5 - count, 0);
        lives.isFull = count >= 5;
        lives.canPlay = count > 0 || lives.isUnlimited;
    }

    int getCoinCount() override { return coins; }
    // A payment is a negative count: -900 at placement 4 turns 1800 coins into 900 and is noted as
    // "-900 at 4". The purse is not compared with the price, so that is left to the game.
    void addCoin(int count, z5GameEventPlacement placement) override
    {
        coins += count;
        payments.push_back(fmt::format("{} at {}", count, static_cast<int>(placement)));
    }
    int getTotolDollarPay() override { return 0; }
    bool isCanPurchaseCoin() override { return true; }
    bool isEnableUserRecover() override { return false; }
    void showPurchaseLayer(vestra::Node*) override { log.emplace_back("showPurchaseLayer"); }
    // Keeps the place and draws nothing, so that a test can measure there.
    void showPurchaseBanner(vestra::Node* place, const std::vector<std::string>&, float) override { offers = place; }
    void showAddBottleWnd(Done) override { log.emplace_back("showAddBottleWnd"); }

    bool isHolidayOpen() override { return false; }
    std::vector<std::string> getHolidayCollectPics() override { return { "QuobVelt_连胜任务_收集物_金片.png" }; }
    bool isCloverDoubleRewardMode() override { return doubleCollect.isActive; }
    DoubleCollectInfo getDoubleCollectInfo() override { return doubleCollect; }
    void sendEventForDailyTask(z5GameTaskEventID event, int) override { dailyTaskEvents.push_back(static_cast<int>(event)); }
    bool isTilePassActived() override { return false; }
    bool isCardActivityActive() override { return false; }
    void addCardPack(z5GameAssetType, int) override { }
    // The callbacks are dropped, so nothing that waits for this animation is released by the host;
    // the log line is all that is left of the call.
    void showRewardCollectAni(z5GameEventPlacement, vestra::Node*, const std::vector<z5CollectRewardParams>&,
        std::function<void(bool)>, Done, Done) override
    {
        log.emplace_back("showRewardCollectAni");
    }
    void ShowButtonView(vestra::Node*) override { }
    void clearActivityNode() override { }

    bool isNoADs() override { return noAds; }
    void showRemoveADWindow(Done) override { log.emplace_back("showRemoveADWindow"); }
    // The number of the ad type becomes part of the line, so type 0 is counted as "showInterAD 0".
    // Neither callback is run.
    void showInterAD(z5GameADType type, Done, Done) override
    {
        log.push_back(fmt::format("showInterAD {}", static_cast<int>(type)));
    }
    bool isHaveVideoAD(z5GameADType) override { return hasVideo; }
    // Stores the request even when hasVideo is false, which only isHaveVideoAD reports. The oldest
    // request is videos[0].
    void tryShowVideoAD(z5GameADType type, Done onReward, Done onFailed, Done onNoVideo) override
    {
        videos.push_back({ type, std::move(onReward), std::move(onFailed), std::move(onNoVideo) });
    }
    void trackAdEvent(const std::string&) override { }

    void levelStart() override { log.emplace_back("levelStart"); }
    void levelFail(const std::string&, const Properties& properties, int, int) override { count("levelFail", properties); }
    void levelQuit(const std::string&, const Properties& properties, int, int) override { count("levelQuit", properties); }
    void levelReplay(const std::string&, const Properties& properties, int, int) override { count("levelReplay", properties); }
    void levelFinish(const std::string&, const Properties& properties, int, int) override { count("levelFinish", properties); }
    void pauseDailyReport() override { log.emplace_back("pauseDailyReport"); }
    void resumeDailyReport() override { log.emplace_back("resumeDailyReport"); }
    // Reading gives 0 whatever was set, and additions are dropped; customInts holds only what
    // setCustomInt wrote last for an index.
    int getCustomInt(int) override { return 0; }
    void addCustomInt(int, int) override { }
    void setCustomInt(int index, int value) override { customInts[index] = value; }
    void onANAEventPush(z5GameGAGameType, const Properties&) override { }
    // Placement 4, item 2 and count -1 with one linked item 3 changed by 1 give "4 2 -1 3=1". The
    // number between the count and the items is left out.
    void sendPropItemInfo(z5GameEventPlacement placement, z5GameEventItem item, int count, int, const EventItems& items) override
    {
        std::string line = fmt::format("{} {} {}", static_cast<int>(placement), static_cast<int>(item), count);
        for (const auto& [linked, change] : items)
            line += fmt::format(" {}={}", static_cast<int>(linked), change);
        itemEvents.push_back(line);
    }

    // Adds the shifts up, so a test reads the sum and no real clock moves.
    void shiftClock(int seconds) override { clockShift += seconds; }
    void onDayChange() override { log.emplace_back("onDayChange"); }
    void onChangeLevelIDForDebug() override { }
    std::string getOuterLeakLog() override { return {}; }

private:
    // Logs the name before keeping the parameters, so the order of several endings can be read
    // from the log though only the last parameters remain.
    void end(const char* name, const z5GameOverParams& over)
    {
        log.emplace_back(name);
        lastOver = over;
    }
    // Keeps the properties of the latest report only; the text and the two numbers passed with
    // them are not recorded.
    void count(const char* name, const Properties& properties)
    {
        log.emplace_back(name);
        lastProperties = properties;
    }
};

}
