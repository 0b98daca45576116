// A progress bar with stages, such as chests at point totals: shows a value, or runs from one to another and tells which
// stages it passes.
#pragma once

#include "src/zaroz/node/node_component.h"

#include <functional>
#include <vector>

namespace zaroz {

struct CompoProgressParams {
    std::vector<int> thresholds; // the value of each stage, ascending
    std::vector<int> stagePermille; // its place on the bar, in tenths of a percent
    std::function<void(bool reached, int stage)> onStageState; // of every stage, when a run begins
    std::function<void(int stage, int stagesToGo)> onStageReached; // on the way
    std::function<void()> onFinished;
};

// Lives on progress timers only.
class CompoProgress : public NodeComponent<CompoProgress> {
public:
    static constexpr const char* Name = "CompoProgress_";
    static bool accepts(Node* node);

    void setUp(const CompoProgressParams& newParams) { params = newParams; }
    void setEvenMode(bool even) { evenMode = even; } // the bar is even over the whole range, wherever the stages stand
    float runAni(int from, int to, float secondsAStage); // the seconds that it takes; equal values are only shown

    int getIndex(int value) const { return indexIn(params.thresholds, value); } // of the last stage reached, else 0
    vestra::Vec2 posAtPercent(float percent) const; // on the bar

    static int indexIn(const std::vector<int>& list, int value);
    static unsigned percent(int value, const std::vector<int>& thresholds, const std::vector<int>& stagePermille, bool even);
    static int deltaIndex(int index, int count, int delta, bool wrap);

private:
    float barPercentage(int value) const;

    CompoProgressParams params;
    bool evenMode = false;
};

}
