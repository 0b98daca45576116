// Rewards that have just been won float up from a point, each with its count. It only shows them; it pays nothing.
#pragma once

#include "src/activity_lib/pages/activity_page.h"

namespace actlib {

class RewardCollectFloatAnim : public vestra::Node {
public:
    struct InputParams {
        std::string atlas, texture;
        std::string count; // A number, or a duration such as "15m".
    };

    static InputParams paramsOf(const std::string& prop, std::string count); // With its picture from the prop table.

    // Plays the rewards centred over a point in the world. The node removes itself, and then calls `done`.
    static void playAt(Node* parent, vestra::Vec2 fromInWorld, const std::vector<InputParams>& rewards, Done done = {});

    static RewardCollectFloatAnim* create() { return vestra::createWith<RewardCollectFloatAnim>(&Node::init); }
    void playAnim(const std::vector<InputParams>& shown, const Done& done); // The node stays, and may play again.

private:
    void showReward(const ScriptCall& call) const;

    std::vector<InputParams> rewards;
    Done onDone;
    ScriptScene scene;
};

}
