// A special-shaped bottle. One skeleton shows it all the time; its bones show the liquid.
#pragma once

#include "src/tullo/views/bottle/board_item_view.h"
#include "src/tullo/views/special/heart_plan.h"

namespace tullo {

class HeartView final : public BoardItemView {
public:
    using BoardItemView::BoardItemView;
    void initUI() override;

    void playWaterInAnimation(
        float initialHeight, ColorId color, int before, int count, PourState state, Done done, Done filled) override;
    void playPopAnimation(int count, Done done) override;
    void playRollbackAnimation(ColorId color, int change, Done done) override;
    void onFinished(bool finished) override;
    bool canEnter() const override { return false; }
    vestra::Vec2 getStarStartWorldPos() const override;

    // Units that flow away again need a picture, though the bottle shows none of them.
    void push(const WaterViews& added) override;

private:
    struct BoneWay {
        int bone, level; // the part, and its row to reach
        Frames frames;
    };

    void setColors(ColorId color);
    HeartBoneNames boneNamesOf(int bone) const;
    void moveBones(const std::string& animation, const std::vector<BoneWay>& ways, const Done& done);
    void onFillingEnded(int units);
    void drain(int units);

    HeartConfigLoader config;
    vestra::RefPtr<spine4::SkeletonAnimation> skeleton;
    BottleSpineHelper painter;
    int currentStage = 0; // the number of full stages
    bool popping = false;
    std::map<int, Done> unitCallbacks; // of fillings, by the units they end at
    Done filledCallback, popDone;
};

}
