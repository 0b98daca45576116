#include "src/tullo/play/game_controller.h"

#include "platform/engine/action/instant_actions.h"
#include "platform/engine/file/file_utils.h"
#include "src/kiv_core/log.h"
#include "src/tullo/assert.h"
#include "src/tullo/config/color_config_loader.h"
#include "src/tullo/config/game_config_loader.h"
#include "src/tullo/config/levels_config_loader.h"
#include "src/tullo/model/user_model.h"
#include "src/tullo/rules/item_solver.h"
#include "src/tullo/rules/level_generator.h"
#include "src/tullo/rules/spare_count_manager.h"

#include <algorithm>

namespace tullo {
namespace {

constexpr char SPECIAL_COLORS[] = "颜色配置.csv"; // of levels with special-shaped bottles
constexpr ButtonClickEvent PROPS[] = { ButtonClickEvent::UNDO, ButtonClickEvent::SWAP, ButtonClickEvent::ADD_BOTTLE };

GameInputManager& input() { return GameInputManager::getInstance(); }

void forAllPropButtons(TulloGameDelegate* delegate, bool enabled)
{
    for (ButtonClickEvent prop : { ButtonClickEvent::ADD_BOTTLE, ButtonClickEvent::SWAP, ButtonClickEvent::UNDO })
        delegate->setPropBtnEnable(prop, enabled);
}

}

GameController::~GameController() { _reset(); }

// --- Start and end of a level ---------------------------------------------------------------------------------------

void GameController::startGame(int level, vestra::Node* parent, bool restart, int capacity)
{
    kivcore::log(kivcore::LogLevel::Info, LOG_TAG, "[{}] startGame levelId: {}, fullCount: {}", level, capacity);
    _reset();
    quitting = false;
    levelId = level;
    fullCount = capacity;
    _initModel(restart);
    _initView(parent);

    input().reset();
    view->initUI();
    if (isTutorialLevel())
        _initTutorialGuideManager();
    input().enableInput(false, GameInputType::LEVEL_START);
    view->playEnterAnimation(guard([this] {
        input().enableInput(true, GameInputType::LEVEL_START);
        if (isTutorialLevel())
            tutorialGuideManager->showGuide(levelId);
        judge(GameConfigLoader::getInstance().stepThreshold); // a resumed board may be won or lost already
    }));

    forAllPropButtons(delegate, true);
    if (!isTutorialLevel())
        delegate->setPropLocked(ButtonClickEvent::UNDO, !transactionManager->canUndo());
    updateAddBottleLock();
    StatManager::getInstance().onStartGame(levelId);
}

bool GameController::isTutorialLevel() const { return levelId <= LevelsConfigLoader::Instance().getTutorialCount(); }

void GameController::_initModel(bool restart)
{
    auto& config = GameConfigLoader::getInstance();
    LevelsConfigLoader::setHasComplicatedBottle(false);
    if (!isTutorialLevel())
        serializer = std::make_unique<Serializer>(gameModel, levelId, fullCount);
    const bool resumed = serializer && !restart && serializer->deserialize();
    const int seed = resumed ? serializer->getSeed() : buildFromLevelFile();

    const bool special = LevelsConfigLoader::hasComplicatedBottle();
    ColorConfigLoader::getInstance().loadFromFile(special ? SPECIAL_COLORS : config.getColorConfigFileName());
    if (config.spareAreaShown) {
        gameModel.initSpareSlots(SpareCountManager::getInstance().getUnlockSpareSlot());
        if (resumed)
            serializer->restoreSpareSlots();
        spareAreaController = std::make_unique<SpareAreaController>(gameModel.getSpareSlots());
    }

    layout = LayoutFactory::createLayout(gameModel.getBoardItems());
    if (tlo_assert(layout.get(), "the level has no bottles")) {
        layout->setContentSize(config.getBoardItemsSize());
        layout->setSpacing(config.boardItemSpacing);
        layout->calculate(gameModel.getBoardItems(), !resumed);
        if (config.isSevenByFourAddStrategy())
            addStrategy = std::make_unique<SevenByFourAddStrategy>();
        else
            addStrategy = AddBottleStrategyFactory::createStrategy(config.getPlayMode(), layout->getLayoutType());
    }

    sortController = std::make_unique<SortController>(gameModel.getBoardItems(), *this);
    if (config.isBagMode() && !special && gameModel.getPackageBagAreaModel())
        packageBagAreaController = std::make_unique<PackageBagAreaController>(
            *this, [this](PackageBagController* bag, bool allDone) { onPackageFinished(bag, allDone); });
    transactionManager = std::make_unique<TransactionManager>(*this);

    if (resumed)
        onResumed();
    else if (serializer)
        serializer->serialize(seed);
    if (gameModel.hasBoardItemOfType(BoardItemModelType::AD_BOTTLE) || gameModel.hasBagOfType(PackageBagType::BAG_AD))
        delegate->rewardedAdOpportunity();
}

int GameController::buildFromLevelFile()
{
    const auto [referenceLevel, seed] = UserModel::getDefaultInstance().getNextLevelSeed(levelId);
    const std::string path = LevelsConfigLoader::Instance().getLevelFilePath(referenceLevel, seed);
    const std::string text = vestra::FileUtils::getInstance()->getStringFromFile(path);
    GameModelFromLevelGenerator::generateGameModel(text, gameModel, fullCount, levelId);
    return seed;
}

// Props whose effect was not saved any more were used in vain.
void GameController::onResumed()
{
    bool changed = false;
    for (ButtonClickEvent prop : PROPS) {
        const int index = static_cast<int>(prop);
        const int used = serializer->getPropUsage(index);
        if (!used)
            continue;
        delegate->addPropCount(prop, used);
        serializer->addPropUsage(index, -used, false);
        changed = true;
    }
    if (changed)
        serializer->commit();
}

void GameController::_initView(vestra::Node* parent)
{
    view = createView(*this);
    sortController->initView(view);
    if (spareAreaController)
        spareAreaController->initView(view);
    if (packageBagAreaController)
        packageBagAreaController->initView(view);
    view->initView(levelId);
    view->setBoardItemGroupCount(layout ? layout->getGroupCount() : 0);
    view->setButtonClickCallback(guard([this](ButtonClickEvent event) { onButtonClick(event); }));
    view->setItemAnimationNode(delegate->getAnimNd());
    itemPickManager = std::make_unique<ItemPickManager>(*this, view);
    swapManager = std::make_unique<SwapManager>(*sortController);
    parent->addChild(view);
}

void GameController::_initTutorialGuideManager()
{
    if (tutorialGuideManager)
        return;
    tutorialGuideManager = std::make_unique<TutorialGuideManager>(*this, view);
    guideDelegate = std::make_unique<GuideDelegate>(*this, view, *tutorialGuideManager);
    tutorialGuideManager->setActionCallback([this](int action) { guideDelegate->onAction(action); });
    itemPickManager->setSelectChangedCallback(
        [this](int id, ActionState selected) { guideDelegate->onBoardItemSelectChanged(id, selected); });
}

void GameController::onButtonClick(ButtonClickEvent event)
{
    if (!input().canInput() || itemPickManager->hasActions())
        return;
    if (event == ButtonClickEvent::TRY_AGAIN)
        view->scheduleOnce(guard([this](float) { startAgain(levelId, true); }), 0.1F, "try_again");
    else if (event == ButtonClickEvent::CLOSE)
        view->scheduleOnce(guard([this](float) { _reset(); }), 0.1F, "close_game");
    else if (event == ButtonClickEvent::ADD_BOTTLE)
        _onAddBoardItem([](bool) {});
}

void GameController::startAgain(int nextLevel, bool restart)
{
    const vestra::RefPtr<vestra::Node> parent(view->getParent());
    if (parent)
        startGame(nextLevel, parent, restart, fullCount);
}

void GameController::_reset()
{
    boardLife.end();
    if (serializer)
        serializer->flush();
    if (view)
        view->removeFromParent();
    guideDelegate = nullptr;
    tutorialGuideManager = nullptr;
    swapManager = nullptr;
    itemPickManager = nullptr;
    transactionManager = nullptr;
    packageBagAreaController = nullptr;
    spareAreaController = nullptr;
    sortController = nullptr;
    view = nullptr;
    addStrategy = nullptr;
    layout = nullptr;
    serializer = nullptr;
    gameModel.reset();
    state = PLAYING;
    lastActionType = ActionType::NONE;
}

void GameController::quitGame()
{
    if (std::exchange(quitting, true))
        return;
    boardLife.end(); // what still runs must not save the level again
    input().enableInput(false, GameInputType::LEVEL_OVER);
    if (itemPickManager)
        itemPickManager->stopAllActions(false);
    if (packageBagAreaController)
        packageBagAreaController->stopAllActions();
    if (serializer)
        serializer->removeSaveData();
}

// --- The judge ------------------------------------------------------------------------------------------------------

int GameController::_updateState(int budget) const
{
    if (state != PLAYING)
        return state;
    Items spareTops;
    for (const SpareSlotModel* slot : gameModel.getSpareSlots())
        if (slot->isUnlocked())
            spareTops.push_back(slot->isEmpty() ? nullptr : slot->getItems().back());
    const int verdict = ItemSolver::evaluateState(gameModel.getBoardItems(), spareTops, fullCount, budget);
    return verdict == WON && packageBagAreaController && !canAllLeave() ? PLAYING : verdict;
}

// With bags the level ends when all bottles have left. One that is full of its colour, but closed or with a hidden unit, stays.
bool GameController::canAllLeave() const
{
    return std::ranges::none_of(sortController->getBoardItemControllers(), [](const auto& bottle) {
        const BoardItemModelType type = bottle->getModel()->getType();
        const bool closed = type == BoardItemModelType::CURTAIN || type == BoardItemModelType::PLASTER;
        return bottle->getModel()->isVisible() && !bottle->isEmpty() && (closed || !bottle->isFinished());
    });
}

int GameController::onBoardItemFinishing()
{
    const int verdict = _updateState(GameConfigLoader::getInstance().stepThreshold);
    if (verdict == WON)
        closeWon();
    return verdict;
}

void GameController::onBoardItemFinished(BoardItemController* bottle, int actionId)
{
    transactionManager->onBoardItemFinished(bottle, actionId);
}

void GameController::onActionsEnded(bool finishedBottle)
{
    judge(finishedBottle ? GameConfigLoader::getInstance().stepThreshold : 0);
}

void GameController::onHelpEnded()
{
    if (state == PLAYING)
        judge(0);
}

// One verdict, one consequence. A bottle that is just being finished may still open others, so the judge waits for it.
void GameController::judge(int budget)
{
    if (itemPickManager->hasOpenActions() || state == DEAD_END || input().isInState(GameInputType::SWAP))
        return; // and is called again when that is over
    if (packageBagAreaController)
        packageBagAreaController->packWaitingBottles();
    if (BoardItemController* bottle = findBottleWithoutBag())
        return finishByItself(bottle); // and judge again
    const int verdict = _updateState(budget);
    if (verdict == WON) {
        closeWon();
        if (!packageBagAreaController) // else the last bag tells
            _onGameFinished(true);
    } else if (verdict == DEAD_END && !LevelsConfigLoader::hasComplicatedBottle()) {
        if (GameConfigLoader::getInstance().isUseReliveBoard())
            return _onGameFinished(false);
        _initTutorialGuideManager();
        guideDelegate->showTips();
    }
}

// One that was full of one colour before the player could see or touch it. No pour has sent it to a bag.
BoardItemController* GameController::findBottleWithoutBag() const
{
    if (packageBagAreaController)
        for (const auto& bottle : sortController->getBoardItemControllers()) {
            const BoardItemModel* model = bottle->getModel();
            if (model->getType() == BoardItemModelType::BOTTLE && !model->canBePacked() && bottle->getView()
                && bottle->isFinished())
                return bottle;
        }
    return nullptr;
}

void GameController::onPackageFinished(PackageBagController* bag, bool allDone)
{
    if (!allDone) {
        transactionManager->finishTransaction(bag);
        delegate->setPropLocked(ButtonClickEvent::ADD_BOTTLE, false);
    } else if (_updateState(0) == WON) {
        closeWon();
        _onGameFinished(true);
    }
    if (guideDelegate)
        guideDelegate->onPackageFinished();
}

void GameController::closeWon()
{
    if (state == WON)
        return;
    state = WON;
    forAllPropButtons(delegate, false);
    input().enableInput(false, GameInputType::LEVEL_OVER);
}

void GameController::_onGameFinished(bool won)
{
    input().enableInput(false, GameInputType::BOARD_ANIMATION);
    if (won)
        onWon();
    else
        onLost();
}

void GameController::onWon()
{
    LevelsConfigLoader::setHasComplicatedBottle(false);
    StatManager::getInstance().onFinishGame(levelId);
    view->runAction(vestra::CallFunc::create(guard([this] { delegate->onGameSuccessed(levelId, {}); })));
    if (tutorialGuideManager && levelId < LevelsConfigLoader::Instance().getTutorialCount())
        view->scheduleOnce(guard([this](float) { startAgain(levelId + 1, false); }), 0.5F, "game_finished");
    else if (spareAreaController && spareAreaController->getNewUnlockCount() > 0)
        SpareCountManager::getInstance().addUnlockSpareSlot(spareAreaController->getNewUnlockCount());
}

void GameController::onLost()
{
    state = DEAD_END;
    int options = _canAddBoardItem() ? TulloGameDelegate::CAN_ADD_BOTTLE : 0;
    if (packageBagAreaController && gameModel.hasBoardItemOfType(BoardItemModelType::AD_BOTTLE) && delegate->isHaveVideoAD())
        options |= TulloGameDelegate::CAN_OPEN_AD_BOTTLE;
    view->runAction(vestra::CallFunc::create(
        guard([this, options] { delegate->onGameFailed(levelId, options, guard([this](int choice) { choose(choice); })); })));
}

void GameController::choose(int choice)
{
    if (state == WON)
        return;
    reopen(); // unless a late video was faster
    if (choice == TulloGameDelegate::OPEN_AD_BOTTLE)
        itemPickManager->onItemClick(sortController->getController(BoardItemModelType::AD_BOTTLE));
    else if (choice == TulloGameDelegate::ADD_BOTTLE)
        _onAddBoardItem([](bool) {});
}

void GameController::reopen()
{
    if (state != DEAD_END)
        return;
    state = PLAYING;
    input().enableInput(true, GameInputType::BOARD_ANIMATION);
}

// --- Between the board and the host ---------------------------------------------------------------------------------

void GameController::onGameStarted()
{
    if (const int stars = serializer ? serializer->getStarCount() : 0) {
        delegate->addStar(stars);
        collectStar(-1, {});
    }
}

void GameController::addStar(int count)
{
    delegate->addStar(count);
    if (serializer)
        serializer->setStarCount(delegate->getStarCount());
}

void GameController::collectStar(int count, vestra::Vec2 worldPos)
{
    delegate->collectStar(count, worldPos);
    if (serializer)
        serializer->setStarCount(delegate->getStarCount());
}

void GameController::tryShowVideoAD(int place, Done rewarded, Done second, Done third)
{
    auto watched = guard([this, rewarded = std::move(rewarded)] {
        reopen();
        if (rewarded)
            rewarded();
        onHelpEnded();
    });
    delegate->tryShowVideoAD(place, watched, std::move(second), std::move(third));
}

void GameController::showAddBottleWnd(Done confirmed)
{
    delegate->showAddBottleWnd(guard([this, confirmed = std::move(confirmed)] {
        confirmed();
        updateAddBottleLock();
        onHelpEnded();
    }));
}

int GameController::getStatData(int level, int count, int type) const
{
    return StatManager::getInstance().getStatData(level, count, static_cast<ScoreType>(type));
}

ContainerController* GameController::getContainer(int id) const
{
    if (spareAreaController && SpareSlotModel::isSpareId(id))
        return spareAreaController->getController(id);
    return sortController->getController(id);
}

// In the bag mode a swap or a finished bottle cannot be taken back.
void GameController::onOneAction(ActionType type)
{
    if (type == ActionType::MOVE && lastActionType == ActionType::MOVE)
        return;
    lastActionType = type;
    if (isTutorialLevel())
        return;
    const bool final
        = GameConfigLoader::getInstance().isBagMode() && (type == ActionType::SWAP || type == ActionType::FINISHING_MOVE);
    updateAddBottleLock();
    delegate->setPropLocked(ButtonClickEvent::UNDO, final || !transactionManager->canUndo());
}

}
