// Nodes that several card scenes report under the same names, and what is shown on them.
#pragma once

#include "platform/engine/draw/progress_timer.h"
#include "src/activity_lib/cards/parts/card_context.h"

namespace actlib {

struct MergeCardRewardIcon {
    static void show(vestra::Node* place, MergeCardDelegate& delegate, const MergeCardReward& reward);
};

// Numbered nodes of a scene. It reports the second one as "获取位置2", or as "获取卡牌位置" with the value "2".
template <size_t count> struct Places : std::array<vestra::Weak<vestra::Node>, count> {
    ScriptTable namedLike(const std::string& prefix)
    {
        ScriptTable rows;
        for (size_t i = 0; i < count; ++i)
            rows.emplace_back(prefix + std::to_string(i + 1), &(*this)[i]);
        return rows;
    }
    ScriptTable toldAs(const std::string& name)
    {
        ScriptTable rows;
        for (size_t i = 0; i < count; ++i)
            rows.emplace_back(name, std::to_string(i + 1), &(*this)[i]);
        return rows;
    }
};

struct RewardPlaces : Places<4> {
    ScriptTable rows() { return namedLike("获取位置"); }
    void show(MergeCardDelegate& delegate, const MergeCardRewards& rewards) const; // In place of what they showed.
};

// "4/9" on a bar.
struct GroupProgress {
    ScriptTable rows(const std::string& barName, const std::string& labelName);
    void show(int unlocked, int total) const;

    vestra::Weak<vestra::ProgressTimer> bar;
    Places<2> labels;
};

void writeFraction(const Places<2>& labels, int part, int whole);
vestra::Size sizeInText(const std::string& text); // "720|312.5"; zero for anything else

}
