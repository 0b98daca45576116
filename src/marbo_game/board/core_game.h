// The board of one level, and the translation of what it asks into the words of the level around it.
#pragma once

#include "platform/engine/text/label.h"
#include "src/marbo_game/common/level_module.h"
#include "src/tullo/play/game_controller.h"

namespace z5 {

class TulloCoreGame : private tullo::TulloGameDelegate {
public:
    TulloCoreGame(const z5GameAdapterParams& level, const LevelNodes& nodes);
    ~TulloCoreGame() override; // keeps the saved board

    bool start(int levelId, bool replay); // false when the level cannot be read
    void onGameStarted() { controller.onGameStarted(); }
    bool useBoostInGame(z5GameAssetType booster, std::function<void(bool)> onResult, Done onDone);
    void reviveFromFail(ReliveType type);

    // The last pour may end behind a window. Its win or dead end then waits until the player is back.
    void setPaused(bool paused);

    tullo::GameController& getController() { return controller; }
    void appendDebugLog(const std::string& line); // to a hidden label, which keeps only the end

private:
    void report(Done newOutcome);
    void scheduleReport();

    vestra::Node* getAnimNd() override { return animationLayer.get(); }
    void onRewardsDistributed(const std::unordered_map<std::string, std::string>&) override { }
    void onGameSuccessed(const int& levelId, const std::function<void()>& next) override;
    void onGameFailed(const int& levelId, int options, const std::function<void(int)>& choose) override;
    void onLevelUnreadable() override;
    void tryShowVideoAD(int modelId, Done onReward, Done onFailed, Done onNoVideo) override;
    void showAddBottleWnd(Done confirmed) override;
    void addStar(int count) override;
    void collectStar(const int& count, const vestra::Vec2& worldPos) override;
    int getStarCount() override;
    void setPropLocked(tullo::ButtonClickEvent button, bool locked) override;
    void setPropBtnEnable(tullo::ButtonClickEvent button, bool enabled) override;
    vestra::Vec2 getPropTipWorldPos(tullo::ButtonClickEvent button) override;
    bool isHaveVideoAD() override;
    void addPropCount(tullo::ButtonClickEvent button, int count) override;
    void rewardedAdOpportunity() override;

    z5GameProtocol& protocol;
    z5GameNotify& notify;
    z5GameDelegate& host;
    const vestra::RefPtr<vestra::Node> layer;
    const vestra::Weak<vestra::Node> animationLayer;
    vestra::Weak<vestra::Label> debugLog;

    bool isPaused = false;
    Done outcome; // that is not reported yet
    std::function<void(int)> revive;
    tullo::GameController controller;
};

}
