/*
 * Runs a level from start to end. startGame() clears the previous level, builds the model from a
 * save or a level file, creates the controllers and then the view. When an action ends,
 * judgeBoard() asks for a verdict, and a win or a loss goes to the host through the delegate.
 * `state` holds the outcome, `actions` holds the judge back while something is still running, and
 * callbacks guarded by `life` lapse once _reset() or quitGame() ends it. The parts refer to one
 * another, so the order in which they are made and dropped matters.
 */
#include "src/tullo/play/game_controller.h"

#include "platform/engine/action/instant_actions.h"
#include "platform/engine/file/file_utils.h"
#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/scene/director.h"
#include "platform/store/batch.h"
#include "src/kiv_core/log.h"
#include "src/tullo/assert.h"
#include "src/tullo/config/color_config_loader.h"
#include "src/tullo/config/game_config_loader.h"
#include "src/tullo/config/levels_config_loader.h"
#include "src/tullo/config/package_bag_config_loader.h"
#include "src/tullo/rules/item_solver.h"
#include "src/tullo/rules/level_generator.h"
#include "src/tullo/rules/spare_count_manager.h"
#include "src/tullo/rules/user_model.h"

#include <algorithm>

namespace tullo {
namespace {

constexpr char specialColors[] = "颜色配置.csv"; // of levels with special-shaped bottles
constexpr ButtonClickEvent propButtons[] = { ButtonClickEvent::UNDO, ButtonClickEvent::SWAP, ButtonClickEvent::ADD_BOTTLE };

GameInputManager& input() { return GameInputManager::getInstance(); }

// The setting alone is not enough: a level with a complicated bottle is played without bags.
bool playsWithBags() { return GameConfigLoader::getInstance().isBagMode() && !LevelsConfigLoader::hasComplicatedBottle(); }

bool hasAllColorsOf(const GameModel& model)
{
    // Every unit counts, hidden ones too, and an empty bottle passes. One colour without an entry
    // in the table stops the level from starting.
    const auto isKnown = [](const ItemModel* unit) { return ColorConfigLoader::getInstance().hasColor(unit->getColor()); };
    return std::ranges::all_of(
        model.getBoardItems(), [&](const BoardItemModel* bottle) { return std::ranges::all_of(bottle->getItems(), isKnown); });
}

bool isReadable(bool readable, const std::string& file)
{
    // The answer is handed through, so that the checks can be chained and the log names the file
    // that failed.
    if (!readable)
        kivcore::log(kivcore::LogLevel::Error, logTag, "[{}] the level cannot start: {} is missing or damaged", file);
    return readable;
}

void forAllPropButtons(TulloGameDelegate* delegate, bool enabled)
{
    for (ButtonClickEvent prop : { ButtonClickEvent::ADD_BOTTLE, ButtonClickEvent::SWAP, ButtonClickEvent::UNDO })
        delegate->setPropBtnEnable(prop, enabled);
}

}

GameController::GameController(ViewFactory createView) : createView(std::move(createView))
{
    auto* events = vestra::Director::getInstance()->getEventDispatcher();
    // An app in the background may be ended without another call, so progress is saved on the way
    // there.
    backgroundListener = events->addCustomEventListener("appEnterBackground", [this](vestra::CustomEvent*) { saveEverything(); });
}

GameController::~GameController()
{
    // The listener holds a bare pointer to this object and must go before it does.
    vestra::Director::getInstance()->getEventDispatcher()->removeEventListener(backgroundListener);
    _reset();
}

// --- Start and end of a level ---------------------------------------------------------------------------------------

bool GameController::startGame(int level, vestra::Node* parent, bool restart, int capacity)
{
    kivcore::log(kivcore::LogLevel::Info, logTag, "[{}] startGame levelId: {}, fullCount: {}", level, capacity);
    // This saves and clears the level that was running. It comes before `quitting` is set back,
    // because a level that was quit must not be saved again after its save was removed.
    _reset();
    quitting = false;
    levelId = level;
    fullCount = capacity;
    // A failed start may leave a half-built model, which is dropped before the host hears of it.
    if (!_initModel(restart)) {
        _reset();
        return false;
    }
    _initView(parent);

    input().reset();
    view->initUI();
    if (isTutorialLevel())
        _initTutorialGuideManager();
    // Clicks wait until the board has entered. The same reason is given back in the callback, so
    // locks set for other reasons stay.
    input().enableInput(false, GameInputType::LEVEL_START);
    view->playEnterAnimation(life.guard([this] {
        input().enableInput(true, GameInputType::LEVEL_START);
        if (isTutorialLevel())
            tutorialGuideManager->showGuide(levelId);
        judgeBoard(Judge::Depth::nextBottle); // a resumed board may be won or lost already
    }));

    forAllPropButtons(delegate, true);
    if (!isTutorialLevel())
        delegate->setPropLocked(ButtonClickEvent::UNDO, !transactionManager->canUndo());
    updateAddBottleLock();
    StatManager::getInstance().onStartGame(levelId);
    return true;
}

// The tutorial includes its last level: with a count of 3, level 3 belongs to it and level 4 does
// not.
bool GameController::isTutorialLevel() const { return levelId <= LevelsConfigLoader::Instance().getTutorialCount(); }

bool GameController::_initModel(bool restart)
{
    // The flag is shared by all levels, so the value from the last one is cleared before this one
    // is read.
    LevelsConfigLoader::setHasComplicatedBottle(false);
    // A tutorial level gets no serializer. It is neither saved nor resumed, and later code has to
    // check for null.
    if (!isTutorialLevel())
        serializer = std::make_unique<Serializer>(gameModel, levelId, fullCount);
    // On a restart the save is not even read. If it cannot be read, the level is built from its
    // file as a new one.
    const bool resumed = serializer && !restart && serializer->deserialize();
    const std::optional<int> seed = resumed ? serializer->getSeed() : buildFromLevelFile();
    // The tables come after the bottles, because the choice of colour file and the check of the
    // colours both depend on what the level contains.
    if (!seed || !readTables())
        return false;

    if (GameConfigLoader::getInstance().spareAreaShown) {
        const auto& slots = SpareCountManager::getInstance();
        // The slots must exist before their saved contents can be put back.
        gameModel.initSpareSlots(slots.getSpareCount(), slots.getUnlockSpareSlot());
        if (resumed)
            serializer->restoreSpareSlots();
    }
    layOutBottles(!resumed);
    createControllers();

    if (resumed)
        onResumed();
    else if (serializer)
        serializer->serialize(*seed);
    if (gameModel.hasBoardItemOfType(BoardItemModelType::AD_BOTTLE) || gameModel.hasBagOfType(PackageBagType::BAG_AD))
        delegate->rewardedAdOpportunity();
    return true;
}

std::optional<int> GameController::buildFromLevelFile()
{
    // The file is found by the reference level and the seed, which may differ from the number that
    // the player sees.
    const auto [referenceLevel, seed] = UserModel::getDefaultInstance().getNextLevelSeed(levelId);
    const std::string file = LevelsConfigLoader::Instance().getLevelFileName(referenceLevel, seed);
    const std::string text = vestra::FileUtils::getInstance()->getStringFromFile(file);
    if (!isReadable(GameModelFromLevelGenerator::generateGameModel(text, gameModel, fullCount, levelId), file))
        return {};
    return seed;
}

bool GameController::readTables()
{
    const auto& config = GameConfigLoader::getInstance();
    const std::string colorFile = LevelsConfigLoader::hasComplicatedBottle() ? specialColors : config.getColorConfigFileName();
    ColorConfigLoader::getInstance().loadFromFile(colorFile);
    // The bag table is checked only after the colours have passed, and it counts as good when the
    // level is played without bags.
    return isReadable(hasAllColorsOf(gameModel), colorFile)
        && isReadable(
            !playsWithBags() || PackageBagConfigLoader::getInstance().isPlayable(), config.getPackageBagConfigFileName());
}

void GameController::layOutBottles(bool fresh)
{
    const auto& config = GameConfigLoader::getInstance();
    layout = LayoutFactory::createLayout(gameModel.getBoardItems());
    layout->setContentSize(config.getBoardItemsSize());
    layout->setSpacing(config.boardItemSpacing);
    layout->calculate(gameModel.getBoardItems(), fresh);
    if (config.isSevenByFourAddStrategy())
        addStrategy = std::make_unique<SevenByFourAddStrategy>();
    else
        addStrategy = AddBottleStrategyFactory::createStrategy(config.getPlayMode(), layout->getLayoutType());
}

void GameController::createControllers()
{
    const auto& config = GameConfigLoader::getInstance();
    BoardListener& listener = *this;
    judge.emplace(gameModel, fullCount, config.stepThreshold, playsWithBags());
    // An action that finished a bottle is judged at the depth nextBottle, any other at anyMove.
    actions.emplace(
        [this](bool finishedBottle) { judgeBoard(finishedBottle ? Judge::Depth::nextBottle : Judge::Depth::anyMove); });
    sortController = std::make_unique<SortController>(gameModel.getBoardItems(), listener);
    if (config.spareAreaShown)
        spareAreaController = std::make_unique<SpareAreaController>(gameModel.getSpareSlots());
    // Without bags the controller stays null, and the rest of the code takes that as the sign of a
    // level without them.
    if (playsWithBags()) {
        const PackageBagAreaController::Reports reports {
            .beginsByItself = [this](PackageBagController* bag) { transactionManager->addTransaction(actions->createId(), bag); },
            .unlocked = [this](PackageBagController* bag) { transactionManager->onPackageBagUnlocked(bag); },
            .finished = [this](PackageBagController* bag, bool allDone) { onPackageFinished(bag, allDone); },
        };
        packageBagAreaController
            = std::make_unique<PackageBagAreaController>(gameModel, *sortController, listener, life, reports);
    }
    // Made last, since it takes references to the parts above. The serializer and the bag area may
    // be null here.
    transactionManager = std::make_unique<TransactionManager>(TransactionManager::Parts {
        gameModel, *layout, *sortController, packageBagAreaController.get(), serializer.get(), *actions, life });
}

// Returns the props whose effect was lost when the game was killed. Each comes back only once, even if it is killed again.
void GameController::onResumed()
{
    // The stars wait here until onGameStarted() hands them to the host. Until then saveStars()
    // adds them to the count that it writes.
    starsToRestore = serializer->getStarCount();
    const kv::Batch together;
    for (ButtonClickEvent prop : propButtons) {
        const int index = static_cast<int>(prop);
        const int used = serializer->getPropUsage(index);
        if (!used)
            continue;
        // With a stored usage of 2, the player gets 2 back and the stored number falls to 0, so
        // the next resume skips this prop.
        delegate->addPropCount(prop, used);
        serializer->addPropUsage(index, -used, true);
        serializer->flush();
    }
}

void GameController::_initView(vestra::Node* parent)
{
    // The view is made from this controller, so the model and the controllers must be complete by
    // now.
    view = createView(*this);
    sortController->initView(view);
    if (spareAreaController)
        spareAreaController->initView(view);
    if (packageBagAreaController)
        packageBagAreaController->initView(view);
    view->initView(levelId);
    view->setBoardItemGroupCount(layout->getGroupCount());
    view->setButtonClickCallback(life.guard([this](ButtonClickEvent event) { onButtonClick(event); }));
    view->setItemAnimationNode(delegate->getAnimNd());
    itemPickManager = std::make_unique<ItemPickManager>(
        ItemPickManager::Parts { *sortController, spareAreaController.get(), *transactionManager, *actions, *this, life }, view);
    swapManager = std::make_unique<SwapManager>(*sortController);
    // The view joins the scene only when its callbacks and managers are in place.
    parent->addChild(view);
}

void GameController::_initTutorialGuideManager()
{
    // Also called by showTips() outside the tutorial, and perhaps more than once, so only the
    // first call builds anything.
    if (tutorialGuideManager)
        return;
    tutorialGuideManager = std::make_unique<TutorialGuideManager>(*sortController, life, view);
    // The delegate takes a reference to the guide manager, which is why that one is made first and
    // dropped second in _reset().
    guideDelegate = std::make_unique<GuideDelegate>(
        levelId, *sortController, packageBagAreaController.get(), life, view, *tutorialGuideManager);
    tutorialGuideManager->setActionCallback([this](int action) { guideDelegate->onAction(action); });
    itemPickManager->setSelectChangedCallback(
        [this](int id, ActionState selected) { guideDelegate->onBoardItemSelectChanged(id, selected); });
}

void GameController::onButtonClick(ButtonClickEvent event)
{
    if (!input().canInput() || itemPickManager->hasActions())
        return;
    // Both ways remove the view that is reporting this click. The short wait lets its handler
    // return first.
    if (event == ButtonClickEvent::TRY_AGAIN)
        view->scheduleOnce(life.guard([this](float) { startAgain(levelId, true); }), 0.1F, "try_again");
    else if (event == ButtonClickEvent::CLOSE)
        view->scheduleOnce(life.guard([this](float) { _reset(); }), 0.1F, "close_game");
    else if (event == ButtonClickEvent::ADD_BOTTLE)
        _onAddBoardItem([](bool) {});
}

void GameController::startAgain(int nextLevel, bool restart)
{
    // Fetched and held before the start, because startGame() takes the old view off its parent.
    // With no parent, nothing is started.
    const vestra::RefPtr<vestra::Node> parent(view->getParent());
    if (parent && !startGame(nextLevel, parent, restart, fullCount))
        delegate->onLevelUnreadable();
}

void GameController::saveEverything()
{
    // After quitGame() the save has been removed, and saving now would bring it back.
    if (transactionManager && !quitting)
        transactionManager->saveEverything();
}

void GameController::_reset()
{
    // Guarded callbacks must be cut off before anything is destroyed. Saving comes next, while the
    // controllers and the model still exist.
    life.end();
    saveEverything();
    if (view)
        view->removeFromParent();
    // Users are dropped before what they use: the guide before the pick manager, the transaction
    // manager before the controllers it refers to, and the model after all of them.
    guideDelegate = nullptr;
    tutorialGuideManager = nullptr;
    swapManager = nullptr;
    itemPickManager = nullptr;
    transactionManager = nullptr;
    packageBagAreaController = nullptr;
    spareAreaController = nullptr;
    sortController = nullptr;
    view = nullptr;
    actions.reset();
    judge.reset();
    addStrategy = nullptr;
    layout = nullptr;
    serializer = nullptr;
    gameModel.reset();
    state = Verdict::OPEN;
    lastActionType = ActionType::NONE;
    starsToRestore = 0;
}

void GameController::quitGame()
{
    // Only the first call acts. The flag also stops saveEverything() from then on.
    if (std::exchange(quitting, true))
        return;
    life.end(); // what still runs must not save the level again
    input().enableInput(false, GameInputType::LEVEL_OVER);
    if (itemPickManager)
        itemPickManager->stopAllActions(false);
    if (packageBagAreaController)
        packageBagAreaController->stopAllActions();
    if (serializer)
        serializer->removeSaveData();
}

// --- The judge ------------------------------------------------------------------------------------------------------

bool GameController::onBoardItemFinishing()
{
    // Asks for the verdict directly, because judgeBoard() would wait for the pour that is still
    // open. A win closes the input now, and the host is told later.
    if (_updateState(Judge::Depth::anyMove) == Verdict::WON)
        closeWon();
    return isWon();
}

void GameController::onHelpEnded()
{
    // After a win there is nothing left to judge.
    if (state == Verdict::OPEN)
        judgeBoard(Judge::Depth::anyMove);
}

// One verdict, one consequence. A bottle that is just being finished may still open others, so the judge waits for it.
void GameController::judgeBoard(Judge::Depth depth)
{
    if (!actions->isEmpty() || state == Verdict::DEAD_END || input().isInState(GameInputType::SWAP))
        return; // The board is judged again when that is over.
    if (packageBagAreaController)
        packageBagAreaController->packWaitingBottles();
    if (BoardItemController* bottle = findBottleWithoutBag())
        return finishByItself(bottle); // This ends in another call of judgeBoard().
    const Verdict verdict = _updateState(depth);
    // closeWon() may have run already during the pour. It does nothing then, but the end of the
    // game is still reported from here.
    if (verdict == Verdict::WON) {
        closeWon();
        if (!packageBagAreaController) // With bags, the game is over when the last one has left.
            _onGameFinished(true);
    } else if (verdict == Verdict::DEAD_END && !LevelsConfigLoader::hasComplicatedBottle()) {
        if (GameConfigLoader::getInstance().isUseReliveBoard())
            return _onGameFinished(false);
        showTips();
    }
}

// Points at what can still help: the ad bottle when there is a video, else a booster, else the ad bottle all the same.
void GameController::showTips()
{
    _initTutorialGuideManager();
    const int adBottle = gameModel.getBoardItemIdOfType(BoardItemModelType::AD_BOTTLE);
    // An id of 0 means that there is no ad bottle, and the host is then not asked for a video.
    const bool hasVideo = adBottle && delegate->isHaveVideoAD();
    if (!hasVideo && (_canAddBoardItem() || swapManager->hasSwappableBoardItem())) {
        // Adding a bottle is preferred, and the swap is shown only when no bottle can be added.
        const ButtonClickEvent prop = _canAddBoardItem() ? ButtonClickEvent::ADD_BOTTLE : ButtonClickEvent::SWAP;
        guideDelegate->showTips([this, prop] { tutorialGuideManager->showArrowTips(delegate->getPropTipWorldPos(prop)); });
    } else if (adBottle) {
        guideDelegate->showTips([this, adBottle] { tutorialGuideManager->showFingerTips(adBottle, false); });
    }
}

// Finds a bottle that was full of one colour before the player could touch it, so that no pour has sent it to a bag.
BoardItemController* GameController::findBottleWithoutBag() const
{
    if (packageBagAreaController)
        for (const auto& bottle : sortController->getBoardItemControllers()) {
            const BoardItemModel* model = bottle->getModel();
            // A bottle marked for packing has been dealt with already. The view is required
            // because finishByItself() uses it without a check.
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
        // The bag is free again, so its transaction is closed and the button for adding a bottle
        // is unlocked.
        delegate->setPropLocked(ButtonClickEvent::ADD_BOTTLE, false);
    } else if (_updateState(Judge::Depth::anyMove) == Verdict::WON) {
        closeWon();
        // judgeBoard() leaves the end of a bag level to this call, so the win is reported only
        // after the last bag has left.
        _onGameFinished(true);
    }
    if (guideDelegate)
        guideDelegate->onPackageFinished();
}

void GameController::closeWon()
{
    // A win can be noticed by the filling move and again by the judge; the second call changes
    // nothing.
    if (state == Verdict::WON)
        return;
    state = Verdict::WON;
    forAllPropButtons(delegate, false);
    input().enableInput(false, GameInputType::LEVEL_OVER);
}

void GameController::_onGameFinished(bool won)
{
    // Of the locks set at the end, reopen() lifts this one after a loss. The LEVEL_OVER lock of a
    // win is left in place by it.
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
    // The host is told from an action of the view and not inside this call, which may have come
    // from a part that a new start destroys.
    view->runAction(vestra::CallFunc::create(life.guard([this] { delegate->onGameSuccessed(levelId, {}); })));
    // With a tutorial count of 3, levels 1 and 2 lead on to the next one after half a second, but
    // level 3 does not.
    if (tutorialGuideManager && levelId < LevelsConfigLoader::Instance().getTutorialCount())
        view->scheduleOnce(life.guard([this](float) { startAgain(levelId + 1, false); }), 0.5F, "game_finished");
    else if (spareAreaController && spareAreaController->getNewUnlockCount() > 0)
        SpareCountManager::getInstance().addUnlockSpareSlot(spareAreaController->getNewUnlockCount());
}

void GameController::onLost()
{
    // From here judgeBoard() returns early until reopen() sets the state back, so a loss is not
    // reported twice.
    state = Verdict::DEAD_END;
    // The options are bits and can be combined. The ad bottle is offered only in a level with bags
    // and when a video is ready.
    int options = _canAddBoardItem() ? TulloGameDelegate::CAN_ADD_BOTTLE : 0;
    if (packageBagAreaController && gameModel.hasBoardItemOfType(BoardItemModelType::AD_BOTTLE) && delegate->isHaveVideoAD())
        options |= TulloGameDelegate::CAN_OPEN_AD_BOTTLE;
    // The host may answer long after this. The inner guard drops a choice that arrives when the
    // level has ended.
    view->runAction(vestra::CallFunc::create(life.guard(
        [this, options] { delegate->onGameFailed(levelId, options, life.guard([this](int choice) { choose(choice); })); })));
}

void GameController::choose(int choice)
{
    if (state == Verdict::WON)
        return;
    // Any choice opens the board again, even one that matches neither case below.
    reopen(); // unless a late video was faster
    if (choice == TulloGameDelegate::OPEN_AD_BOTTLE)
        itemPickManager->onItemClick(sortController->getController(BoardItemModelType::AD_BOTTLE));
    else if (choice == TulloGameDelegate::ADD_BOTTLE)
        addBottleToRevive();
}

// Bottles are added to one column after another. A revive begins at the middle one, and the booster keeps its turn.
void GameController::addBottleToRevive()
{
    std::unique_ptr<IAddBottleStrategy> heldBack;
    if (GameConfigLoader::getInstance().isSevenByFourAddStrategy())
        heldBack = std::exchange(addStrategy, std::make_unique<SevenByFourAddStrategy>());
    // A fresh strategy serves this one bottle, and the one held back returns with its turn
    // unchanged. In other modes nothing was held back and addStrategy stays as it is.
    _onAddBoardItem([](bool) {});
    if (heldBack)
        addStrategy = std::move(heldBack);
}

void GameController::reopen()
{
    // Does nothing unless the level was lost, so every watched video can call it.
    if (state != Verdict::DEAD_END)
        return;
    state = Verdict::OPEN;
    input().enableInput(true, GameInputType::BOARD_ANIMATION);
}

// --- Between the board and the host ---------------------------------------------------------------------------------

void GameController::onGameStarted()
{
    // Emptied as it is read, so a second call gives nothing. With 5 saved stars the host gets 5,
    // and the save then holds the host's count alone.
    if (const int stars = std::exchange(starsToRestore, 0)) {
        delegate->addStar(stars);
        collectStar(-1, {});
    }
}

void GameController::addStar(int count)
{
    delegate->addStar(count);
    saveStars();
}

void GameController::collectStar(int count, vestra::Vec2 worldPos)
{
    delegate->collectStar(count, worldPos);
    saveStars();
}

void GameController::saveStars()
{
    // Stars not yet handed over are included; otherwise a save made before onGameStarted() would
    // lose them.
    if (serializer)
        serializer->setStarCount(delegate->getStarCount() + starsToRestore);
}

void GameController::tryShowVideoAD(int place, Done rewarded, Done failed, Done noVideo)
{
    auto watched = life.guard([this, rewarded = std::move(rewarded)] {
        // The board must be open before the reward acts on it, since judgeBoard() ignores a dead
        // end. onHelpEnded() then checks whether the help was enough.
        reopen();
        if (rewarded)
            rewarded();
        onHelpEnded();
    });
    delegate->tryShowVideoAD(place, watched, std::move(failed), std::move(noVideo));
}

void GameController::showAddBottleWnd(Done confirmed)
{
    delegate->showAddBottleWnd(life.guard([this, confirmed = std::move(confirmed)] {
        confirmed();
        updateAddBottleLock();
        onHelpEnded();
    }));
}

int GameController::getStatData(int level, int count, int type) const
{
    return StatManager::getInstance().getStatData(level, count, static_cast<ScoreType>(type));
}

// In the bag mode a swap or a finished bottle cannot be taken back.
void GameController::onOneAction(ActionType type)
{
    // A second move in a row changes neither lock, so the work is skipped. An undo sets the type
    // to NONE, and the next move counts again.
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
