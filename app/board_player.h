// The board alone, as long as no level control stands around it: the player's next level, then the one after that. Keys take the
// place of its buttons: U takes a move back, S swaps the units of a bottle, A adds a bottle, R starts again, M mutes the sounds.
#pragma once

#include "platform/engine/scene/scene.h"
#include "src/tullo/play/game_controller.h"

#include <optional>

class BoardPlayer : public tullo::TulloGameDelegate {
public:
    // Groups are the player's test groups: 1 plays the plain mode, 90 the one with bags.
    BoardPlayer(int group, std::optional<int> level);
    vestra::Scene* getScene() const { return scene; }
    tullo::GameController& getGame() { return game; }

private:
    void start(int newLevel, bool restart);
    void press(vestra::KeyCode key);
    void use(tullo::ButtonClickEvent prop);
    void later(float seconds, std::function<void()> function);

    // --- What the board asks ------------------------------------------------------------------------------------------
    vestra::Node* getAnimNd() override { return flights; }
    void onGameSuccessed(const int& won, const std::function<void()>& next) override;
    void onGameFailed(const int& lost, int options, const std::function<void(int)>& choose) override;
    void tryShowVideoAD(
        int place, std::function<void()> rewarded, std::function<void()> second, std::function<void()> third) override;
    void showAddBottleWnd(std::function<void()> confirmed) override { later(0, confirmed); }
    bool isHaveVideoAD() override { return true; }
    void addStar(int count) override { stars += count; }
    int getStarCount() override { return stars; }
    void collectStar(const int&, const vestra::Vec2&) override { }
    void onRewardsDistributed(const std::unordered_map<std::string, std::string>&) override { }
    void setPropLocked(tullo::ButtonClickEvent, bool) override { }
    void setPropBtnEnable(tullo::ButtonClickEvent, bool) override { }
    vestra::Vec2 getPropTipWorldPos(tullo::ButtonClickEvent) override { return {}; }
    void addPropCount(tullo::ButtonClickEvent, int) override { }
    void rewardedAdOpportunity() override { }

    const vestra::RefPtr<vestra::Scene> scene;
    const vestra::RefPtr<vestra::Node> board, flights;
    tullo::GameController game;
    const std::string progressKey;
    int level;
    int stars = 0;
    std::function<void(int)> choose; // how a lost level goes on
};
