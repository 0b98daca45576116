// One running level: builds the board, has it judged after every action, runs the boosters, and reports to its host.
#pragma once

#include "src/tullo/play/bags/package_bag_area_controller.h"
#include "src/tullo/play/game_input_manager.h"
#include "src/tullo/play/guide/guide_delegate.h"
#include "src/tullo/play/moves/item_pick_manager.h"
#include "src/tullo/play/moves/swap_manager.h"
#include "src/tullo/play/moves/transaction_manager.h"
#include "src/tullo/play/tullo_game_delegate.h"
#include "src/tullo/rules/add_bottle_strategy.h"
#include "src/tullo/rules/judge.h"
#include "src/tullo/rules/stat_manager.h"

namespace tullo {

class GameController : private BoardListener {
public:
    using ViewFactory = std::function<IGameView*(GameController&)>;
    using Result = std::function<void(bool tookEffect)>;

    explicit GameController(ViewFactory createView);
    ~GameController();
    GameController(const GameController&) = delete;
    GameController& operator=(const GameController&) = delete;

    void setGameDelegate(TulloGameDelegate* host) { delegate = host; } // Call it first. The host must outlive the controller.

    // With `restart`, a saved board is not continued. Answers false, and leaves no board, when the level or one of its tables
    // cannot be read; the log then names the file.
    bool startGame(int levelId, vestra::Node* parent, bool restart, int fullCount);
    void onGameStarted(); // Gives the host the stars of an interrupted board, at the first call.
    bool useBoostInGame(ButtonClickEvent boost, Result result, Done finished); // UNDO, SWAP or ADD_BOTTLE
    void quitGame(); // Also deletes the saved board.
    int getStatData(int level, int count, int type) const;

    int getLevelId() const { return levelId; }
    bool isWon() const { return state == Verdict::WON; }
    bool isLost() const { return state == Verdict::DEAD_END; }

    // --- For tests and for tools that play by themselves. The parts are given what they need, and never ask here. -----------
    GameModel& getGameModel() { return gameModel; }
    SortController* getSortController() const { return sortController.get(); }
    SpareAreaController* getSpareAreaController() const { return spareAreaController.get(); } // null when it is not shown
    PackageBagAreaController* getPackageBagAreaController() const { return packageBagAreaController.get(); } // null without bags
    ItemPickManager* getItemPickManager() const { return itemPickManager.get(); }
    SwapManager* getSwapManager() const { return swapManager.get(); }
    TutorialGuideManager* getTutorialGuideManager() const { return tutorialGuideManager.get(); } // null until it is needed
    Serializer* getSerializer() const { return serializer.get(); } // null on tutorial levels
    TransactionManager* getTransactionManager() const { return transactionManager.get(); }

private:
    bool isTutorialLevel() const;
    bool _initModel(bool restart);
    std::optional<int> buildFromLevelFile(); // Returns the seed that is played.
    bool readTables();
    void layOutBottles(bool fresh);
    void createControllers();
    void onResumed();
    void _initView(vestra::Node* parent);
    void _initTutorialGuideManager();
    void onButtonClick(ButtonClickEvent event);
    void startAgain(int nextLevel, bool restart);
    void saveEverything();
    void _reset();

    Verdict _updateState(Judge::Depth depth) const { return state == Verdict::OPEN ? judge->evaluate(depth) : state; }
    void judgeBoard(Judge::Depth depth);
    BoardItemController* findBottleWithoutBag() const;
    void showTips();
    void closeWon();
    void _onGameFinished(bool won);
    void onWon();
    void onLost();
    void choose(int choice);
    void addBottleToRevive();
    void reopen(); // Lets the player continue after a loss.
    void onPackageFinished(PackageBagController* bag, bool allDone);

    bool _onUndo(const Result& result);
    void onUndone(const ItemMoveData& move);
    bool _onSwap(const Result& result, const Done& finished);
    void finishByItself(BoardItemController* bottle);
    void finishWithoutPour(BoardItemController* bottle, int actionId);
    bool _canAddBoardItem() const { return addStrategy->canAdd(*layout); }
    bool _onAddBoardItem(const Result& result);
    BoardItemModel* createBottle();
    void updateAddBottleLock() { delegate->setPropLocked(ButtonClickEvent::ADD_BOTTLE, !_canAddBoardItem()); }

    void onOneAction(ActionType type) override;
    bool onBoardItemFinishing() override;
    void onHelpEnded() override;
    void addStar(int count) override;
    void collectStar(int count, vestra::Vec2 worldPos) override;
    void saveStars();
    void tryShowVideoAD(int place, Done rewarded, Done failed, Done noVideo) override;
    void showAddBottleWnd(Done confirmed) override;

    const ViewFactory createView;
    TulloGameDelegate* delegate = nullptr;
    vestra::RefPtr<vestra::CustomEventListener> backgroundListener;
    int levelId = 0;
    int fullCount = 4;
    Verdict state = Verdict::OPEN;
    ActionType lastActionType = ActionType::NONE;
    bool quitting = false;
    int starsToRestore = 0; // from the saved board; the host counts them once it has started

    // The board. Everything below is made anew for each level and destroyed in reverse order.
    GameModel gameModel;
    std::unique_ptr<Serializer> serializer;
    std::unique_ptr<BoardItemLayout> layout;
    std::unique_ptr<IAddBottleStrategy> addStrategy;
    std::optional<Judge> judge;
    std::optional<OpenActions> actions;
    vestra::RefPtr<IGameView> view;
    std::unique_ptr<SortController> sortController;
    std::unique_ptr<SpareAreaController> spareAreaController;
    std::unique_ptr<PackageBagAreaController> packageBagAreaController;
    std::unique_ptr<TransactionManager> transactionManager;
    std::unique_ptr<ItemPickManager> itemPickManager;
    std::unique_ptr<SwapManager> swapManager;
    std::unique_ptr<TutorialGuideManager> tutorialGuideManager;
    std::unique_ptr<GuideDelegate> guideDelegate;
    vestra::Lifetime life; // guards every callback of the board; it ends with the board, or when the player quits
};

}
