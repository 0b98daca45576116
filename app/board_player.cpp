/*
 * Plays one level after another without the game around the board. The constructor sets the mode,
 * builds the scene and schedules the first start; after that GameController reports wins and
 * losses through the delegate methods, which schedule the next level or the same one again.
 * Delayed work goes through the scene's scheduler, and the level reached is stored under a key of
 * its group.
 */
#include "app/board_player.h"

#include "platform/engine/file/user_defaults.h"
#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/scene/layer.h"
#include "src/audio/kiv_wise.h"
#include "src/tullo/views/game_view.h"

#include <map>

using namespace tullo;
using vestra::KeyCode;

namespace {

constexpr int UNITS = 4; // in a full bottle
constexpr float VIDEO_SECONDS = 1;
constexpr float NEXT_LEVEL_AFTER = 1.2F;
constexpr float AGAIN_AFTER = 4;
constexpr int ABOVE_BOARD = 1;

// Group 1 gets the plain mode, and any other number gets the bags. Settings not named here keep
// their defaults.
GameConfigLoader::ABTestData settingsOf(int group)
{
    GameConfigLoader::ABTestData settings;
    settings.uiVersion = settings.enterAnimationVersion = 1;
    settings.waterConfigFileName = "水配置.json";
    if (group == 1) {
        settings.playMode = GameConfigLoader::PlayMode::PLAIN;
        settings.bannerADEnabled = true;
        settings.levelConfigDirectory = "Origin";
        settings.colorConfigFileName = "颜色配置.csv";
        settings.tutorialConfigFileName = "新手指引配置-kiv.json";
        settings.packageBagConfigFileName = "无";
        settings.useReliveBoard = settings.succeedPageADEnable = true;
    } else {
        settings.playMode = GameConfigLoader::PlayMode::BAGS;
        settings.levelConfigDirectory = "KIV1-reset-1-2";
        settings.colorConfigFileName = "颜色配置-kiv.csv";
        settings.tutorialConfigFileName = "新手指引配置-kiv1_2.json";
        settings.packageBagConfigFileName = "2普通袋+2广告袋.json";
        settings.pourOptimize = settings.newADBottleClickArea = settings.coinBottleEnabled = true;
    }
    return settings;
}

}

// A level that is passed in wins over the stored one, and without either play begins at 1. The
// level is read with progressKey, so that member must stay declared before it.
BoardPlayer::BoardPlayer(int group, std::optional<int> firstLevel)
    : scene(vestra::Scene::create())
    , board(vestra::Node::create())
    , flights(vestra::Node::create())
    , game(GameView::create)
    , progressKey("board_level_of_group_" + std::to_string(group))
    , level(firstLevel.value_or(vestra::UserDefaults::getInstance()->getIntegerForKey(progressKey, 1)))
{
    GameConfigLoader::getInstance().onChangePlayMode(settingsOf(group));
    scene->addChild(vestra::LayerGradient::create({ 0x2E, 0x3B, 0x66, 255 }, { 0x1B, 0x22, 0x42, 255 }));
    board->setContentSize(scene->getContentSize());
    scene->addChild(board);
    scene->addChild(flights, ABOVE_BOARD);
    game.setGameDelegate(this);

    auto* keys = vestra::KeyboardListener::create();
    keys->onKeyPressed = [this](KeyCode key, vestra::Event*) { press(key); };
    vestra::Director::getInstance()->getEventDispatcher()->addListener(keys, scene);
    later(0, [this] { start(level, false); }); // on stage, where scenes know their places
}

// Each call gets a name of its own, such as "later1" and then "later2", so that waiting calls do
// not share one.
void BoardPlayer::later(float seconds, std::function<void()> function)
{
    static int serial = 0;
    scene->scheduleOnce([function = std::move(function)](float) { function(); }, seconds, "later" + std::to_string(++serial));
}

void BoardPlayer::start(int newLevel, bool restart)
{
    level = newLevel;
    stars = 0;
    // The answer kept from a lost level must not outlive it, or use would call it for the new one.
    choose = nullptr;
    vestra::UserDefaults::getInstance()->setIntegerForKey(progressKey, level);
    game.startGame(level, board, restart, UNITS);
    game.onGameStarted();
}

void BoardPlayer::onGameSuccessed(const int& won, const std::function<void()>&)
{
    const int next = won + 1;
    // Stored before the pause, so quitting during it does not lose the win. After level 7 this
    // stores 8, and the delayed call starts 8 only if the game still stands below it.
    vestra::UserDefaults::getInstance()->setIntegerForKey(progressKey, next);
    later(NEXT_LEVEL_AFTER, [this, next] {
        if (game.getLevelId() < next) // the tutorial goes on by itself
            start(next, false);
    });
}

// The player may add a bottle or take a move back; else the level starts again.
void BoardPlayer::onGameFailed(const int& lost, int, const std::function<void(int)>& callback)
{
    // Kept for use, which takes it when the player reaches for a prop. If it is still here when
    // the time is up, nobody has, and the level starts again.
    choose = callback;
    later(AGAIN_AFTER, [this, lost] {
        if (choose)
            start(lost, true);
    });
}

void BoardPlayer::tryShowVideoAD(int, std::function<void()> rewarded, std::function<void()>, std::function<void()>)
{
    // No video is shown: the reward simply comes after a second, and the other two callbacks are
    // not called.
    later(VIDEO_SECONDS, std::move(rewarded));
}

// --- Keys -----------------------------------------------------------------------------------------------------------

void BoardPlayer::press(KeyCode key)
{
    // Turns the key's distance from KeyCode::A into a letter, which needs the codes of the letters
    // to be consecutive. A distance of 20 gives 'U'.
    switch ('A' + static_cast<int>(key) - static_cast<int>(KeyCode::A)) {
    case 'U': return use(ButtonClickEvent::UNDO);
    case 'S': return use(ButtonClickEvent::SWAP);
    case 'A': return use(ButtonClickEvent::ADD_BOTTLE);
    case 'R': return later(0, [this] { start(game.getLevelId(), true); });
    case 'M': KivWise::getInstance()->switchSFXStatus(); return KivWise::getInstance()->switchBGMStatus();
    default: return;
    }
}

void BoardPlayer::use(ButtonClickEvent prop)
{
    // Emptied before the call, so that the restart waiting in onGameFailed finds nothing to do.
    // The lost level is reopened first, and then the prop is used in it.
    if (const auto reopen = std::exchange(choose, nullptr))
        reopen(GIVE_UP); // the level, but not the board
    game.useBoostInGame(prop, nullptr, nullptr);
}
