// One running level: builds the board, judges it after every action, runs the boosters, and reports to its host.
#pragma once

#include "platform/engine/object/callbacks.h"
#include "src/kiv_core/callbacks.h"
#include "src/tullo/play/bags/package_bag_area_controller.h"
#include "src/tullo/play/game_delegate.h"
#include "src/tullo/play/game_input_manager.h"
#include "src/tullo/play/guide/guide_delegate.h"
#include "src/tullo/play/item_pick_manager.h"
#include "src/tullo/play/sort_controller.h"
#include "src/tullo/play/spare_area_controller.h"
#include "src/tullo/play/swap_manager.h"
#include "src/tullo/play/transaction_manager.h"
#include "src/tullo/rules/add_bottle_strategy.h"
#include "src/tullo/rules/stat_manager.h"

namespace tullo {

enum class ActionType : int { NONE = 0, MOVE = 1, ADD_BOARD_ITEM = 2, SWAP = 3, FINISHING_MOVE = 4 };

class GameController {
public:
    using ViewFactory = std::function<IGameView*(GameController&)>;
    using Result = std::function<void(bool tookEffect)>;

    explicit GameController(ViewFactory createView) : createView(std::move(createView)) { }
    ~GameController();
    GameController(const GameController&) = delete;
    GameController& operator=(const GameController&) = delete;

    // --- For the host -----------------------------------------------------------------------------------------------
    void setGameDelegate(TulloGameDelegate* host) { delegate = host; } // first, and for as long as the controller lives
    void startGame(int levelId, vestra::Node* parent, bool restart, int fullCount); // restart: never from the saved board
    void onGameStarted();
    bool useBoostInGame(ButtonClickEvent boost, Result result, Done finished); // UNDO, SWAP or ADD_BOTTLE
    void quitGame(); // and forgets the saved board
    int getStatData(int level, int count, int type) const;

    // --- For the parts of the board ---------------------------------------------------------------------------------
    void tryShowVideoAD(int place, Done rewarded, Done second, Done third);
    void showAddBottleWnd(Done confirmed);
    bool isHaveVideoAD() const { return delegate->isHaveVideoAD(); }
    vestra::Vec2 getPropTipWorldPos(ButtonClickEvent prop) const { return delegate->getPropTipWorldPos(prop); }
    void addStar(int count);
    void collectStar(int count, vestra::Vec2 worldPos);

    void onOneAction(ActionType type);
    int onBoardItemFinishing(); // the solver's verdict on the board that a move leads to
    void onBoardItemFinished(BoardItemController* bottle, int actionId);
    void onActionsEnded(bool finishedBottle); // nothing moves any more
    void onHelpEnded(); // a video or an added bottle, which may not have led out of a dead end
    bool _canAddBoardItem() const { return layout && addStrategy->canAdd(*layout); }

    // For functions that others keep: they do nothing once this board is gone.
    template <typename Function> auto guard(Function function) const { return boardLife.guard(std::move(function)); }

    int getLevelId() const { return levelId; }
    bool isWon() const { return state == WON; }
    bool isLost() const { return state == DEAD_END; }
    GameModel& getGameModel() { return gameModel; }
    ContainerController* getContainer(int id) const; // a bottle or a spare slot, or null
    SortController* getSortController() const { return sortController.get(); }
    SpareAreaController* getSpareAreaController() const { return spareAreaController.get(); } // null when it is not shown
    PackageBagAreaController* getPackageBagAreaController() const { return packageBagAreaController.get(); } // null without bags
    ItemPickManager* getItemPickManager() const { return itemPickManager.get(); }
    SwapManager* getSwapManager() const { return swapManager.get(); }
    TutorialGuideManager* getTutorialGuideManager() const { return tutorialGuideManager.get(); } // null until it is needed
    BoardItemLayout* getLayout() const { return layout.get(); }
    Serializer* getSerializer() const { return serializer.get(); } // null on tutorial levels
    TransactionManager* getTransactionManager() const { return transactionManager.get(); }

private:
    enum State : int { WON = 0, PLAYING = 1, DEAD_END = 2 }; // as the solver has them

    bool isTutorialLevel() const;
    void _initModel(bool restart);
    int buildFromLevelFile(); // the seed played
    void onResumed();
    void _initView(vestra::Node* parent);
    void _initTutorialGuideManager();
    void onButtonClick(ButtonClickEvent event);
    void startAgain(int nextLevel, bool restart);
    void _reset();

    int _updateState(int budget) const;
    bool canAllLeave() const;
    void judge(int budget);
    BoardItemController* findBottleWithoutBag() const;
    void closeWon();
    void _onGameFinished(bool won);
    void onWon();
    void onLost();
    void choose(int choice);
    void reopen(); // after a loss
    void onPackageFinished(PackageBagController* bag, bool allDone);

    bool _onUndo(const Result& result);
    void onUndone(const ItemMoveData& move);
    bool _onSwap(const Result& result, const Done& finished);
    void finishByItself(BoardItemController* bottle);
    void finishWithoutPour(BoardItemController* bottle, int actionId);
    bool _onAddBoardItem(const Result& result);
    BoardItemModel* createBottle();
    void updateAddBottleLock() { delegate->setPropLocked(ButtonClickEvent::ADD_BOTTLE, !_canAddBoardItem()); }

    const ViewFactory createView;
    TulloGameDelegate* delegate = nullptr;
    int levelId = 0;
    int fullCount = 4;
    State state = PLAYING;
    ActionType lastActionType = ActionType::NONE;
    bool quitting = false;

    // The board. Everything below is made anew for each level, and goes in the opposite order.
    GameModel gameModel;
    std::unique_ptr<Serializer> serializer;
    std::unique_ptr<BoardItemLayout> layout;
    std::unique_ptr<IAddBottleStrategy> addStrategy;
    vestra::RefPtr<IGameView> view;
    std::unique_ptr<SortController> sortController;
    std::unique_ptr<SpareAreaController> spareAreaController;
    std::unique_ptr<PackageBagAreaController> packageBagAreaController;
    std::unique_ptr<TransactionManager> transactionManager;
    std::unique_ptr<ItemPickManager> itemPickManager;
    std::unique_ptr<SwapManager> swapManager;
    std::unique_ptr<TutorialGuideManager> tutorialGuideManager;
    std::unique_ptr<GuideDelegate> guideDelegate;
    vestra::Lifetime boardLife;
};

}
