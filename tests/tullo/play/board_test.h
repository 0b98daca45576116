// Plays boards without pictures: a host, its settings, and boards written as text.
#pragma once

#include "platform/base/log.h"
#include "platform/base/singleton.h"
#include "platform/engine/file/user_defaults.h"
#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/scene/scene.h"
#include "src/tullo/config/game_config_loader.h"
#include "src/tullo/config/levels_config_loader.h"
#include "tests/engine/temporary_folder.h"
#include "tests/support/board/fake_board_views.h"

#include <algorithm>
#include <deque>
#include <fmt/format.h>
#include <set>

namespace tullo {

// Units from the bottom up: a letter is a colour, a capital one is hidden.
struct Bottle {
    // The constructor is not explicit, so boards can be written as plain lists: "aab" in a Bottles
    // list becomes an ordinary bottle, and { "d", CURTAIN, 0, 1 } a curtain of any colour with the
    // number 1. The text must not be null, because a std::string is built from it.
    Bottle(const char* units, BoardItemModelType type = BoardItemModelType::BOTTLE, char color = 0, int number = 0)
        : units(units)
        , type(type)
        , color(color)
        , number(number)
    {
    }
    Bottle(const std::string& units) : Bottle(units.c_str()) { }

    std::string units;
    BoardItemModelType type;
    char color; // of a curtain; 0 for any
    int number; // on a curtain
};
using Bottles = std::vector<Bottle>;

// Gives the text of a level file. A test can write it under the level's file name itself, as the
// one with damaged files does.
std::string levelText(const Bottles& bottles);

// Stands in for the app around the board. It keeps counts and flags for the tests to read, and
// answers a request for an added bottle inside the call, so no window has to be played.
class FakeHost : public TulloGameDelegate {
public:
    vestra::Node* getAnimNd() override { return node; }
    void onRewardsDistributed(const std::unordered_map<std::string, std::string>&) override { }
    // The callback is dropped, so nothing that the game would do after the win screen runs here.
    void onGameSuccessed(const int&, const std::function<void()>&) override { ++wins; }
    void onGameFailed(const int&, int failOptions, const std::function<void(int)>& callback) override;
    void tryShowVideoAD(int, std::function<void()> watched, std::function<void()> failed, std::function<void()>) override;
    void endVideo(bool wasWatched);
    void showAddBottleWnd(std::function<void()> confirmed) override { confirmed(); }
    void addStar(int count) override { stars += count; }
    // A count below zero takes no stars away here, whereas addStar() adds whatever it gets.
    void collectStar(const int& count, const vestra::Vec2&) override { stars += std::max(count, 0); }
    int getStarCount() override { return stars; }
    void setPropLocked(ButtonClickEvent prop, bool value) override { locked[prop] = value; }
    void setPropBtnEnable(ButtonClickEvent prop, bool value) override { enabled[prop] = value; }
    vestra::Vec2 getPropTipWorldPos(ButtonClickEvent) override { return { 5, 5 }; }
    bool isHaveVideoAD() override { return hasVideo; }
    void addPropCount(ButtonClickEvent prop, int count) override { props[prop] += count; }
    void rewardedAdOpportunity() override { }
    void onLevelUnreadable() override { ++unreadable; }

    vestra::RefPtr<vestra::Node> node { vestra::Node::create() };
    // These only grow. A test that plays several boards and compares totals assigns a new
    // FakeHost() between them.
    int wins = 0, losses = 0, unreadable = 0, options = 0, stars = 0;
    bool hasVideo = true;
    bool videosLast = false; // until endVideo(); the board goes on meanwhile
    std::deque<std::pair<Done, Done>> videos;
    // A test calls this to answer a lost level. Calling an empty std::function throws, so check
    // first that a loss was reported.
    std::function<void(int)> choose;
    // Reading with [] adds a missing prop as false, so false can also mean that the game has not
    // reported that prop.
    std::map<ButtonClickEvent, bool> locked, enabled;
    std::map<ButtonClickEvent, int> props;
};

class BoardTest : public testing::Test {
protected:
    static constexpr int usualLevel = 30; // beyond the tutorial
    static constexpr int fullBottle = 4;
    using PlayMode = GameConfigLoader::PlayMode;

    void SetUp() override;
    void TearDown() override;
    void setMode(PlayMode mode, bool reliveBoard = true, bool sevenByFour = false, int uiVersion = 0);
    void write(const std::string& name, const std::string& text) { TemporaryFolder::write(folder.packaged() + name, text); }

    void start(const Bottles& bottles, int level = usualLevel);
    // For boards whose file is in the folder already, either written by the test or taken from the
    // package.
    void startAgain(int level = usualLevel, bool restart = false);
    // Only the event is sent and the game goes on running; killAndResume() has to follow if the
    // player is to leave.
    void goToBackground() { vestra::Director::getInstance()->getEventDispatcher()->dispatchCustomEvent("appEnterBackground"); }

    // The process ends here and now, and the player comes back.
    void killAndResume(int level = usualLevel);
    void advance(float seconds) { vestra::Director::getInstance()->advance(seconds); }
    BoardItemController* bottle(int number) const { return game->getSortController()->getController(number); } // from 1
    // Goes straight to the pick manager, past touch dispatching. A guide that blocks touches is
    // therefore not asked.
    void tap(int number) { game->getItemPickManager()->onItemClick(bottle(number)); }
    void pour(int from, int to);
    bool use(ButtonClickEvent boost);
    static std::string unitsOf(const ContainerModel* model);
    std::string units(int number) const { return unitsOf(bottle(number)->getModel()); }

    // Looks for pours that win, and plays them.
    bool playToWin(float secondsAPour = 0);

    // All units, hidden or not.
    std::string contents() const;

    // The board as the player sees it, and what can be taken back.
    std::string describe() const;

private:
    using Pours = std::vector<std::pair<size_t, size_t>>;

    // Works on boards as strings and has no fixture object at hand. The seen boards and the pours
    // are passed by reference, so nested calls can share them.
    static bool findWin(const std::vector<std::string>& bottles, std::set<std::vector<std::string>>& seen, Pours& pours);

protected:
    TemporaryFolder folder;
    // With atOnce set to false, answers wait until a test calls give() or giveAll(). That is how a
    // test stops the board in the middle of a movement.
    SharedAnswers answers = std::make_shared<Answers>();
    FakeHost host;
    bool started = false;
    vestra::RefPtr<vestra::Scene> scene;
    vestra::RefPtr<FakeGameView> view;
    // Declared last and so destroyed first, while the view, the scene, the host and the folder
    // still exist. Keep it below them.
    std::unique_ptr<GameController> game;
};

}
