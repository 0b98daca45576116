// One attempt of the puzzle as a shelf. A past attempt only shows its verdicts. The live one takes potions, has them verified
// when it is full, and pours them into the cauldron when all stand right.
#pragma once

#include "src/activity_lib/cauldron/views/bottle.h"

namespace actlib {

class MagicCtlDetailPage;

class MagicBottleStepInfo : public vestra::Node {
public:
    static MagicBottleStepInfo* create(MagicCtlDetailPage& page, const Potions& row, bool isPastAttempt);

    void collectBottle(int slot, int colour, vestra::Vec2 fromInWorld, float fromScale);
    void settleBottls(); // Does nothing unless the live shelf is full.

    // --- For the guide ------------------------------------------------------------------------------------------------
    Node* getShelfLayer() const { return shelf.node(); }
    void upOrder(bool rightOne, Node* overShade); // Lifts the first slot, or else the next two, and marks them.
    void recoverOrder();

private:
    struct Slot {
        vestra::Weak<Node> place {}, board {};
        ScriptScene verdict {};
        vestra::Weak<MagicBottleCtl> bottle {};
        vestra::Vec2 boardPosition {};
    };

    ScriptTable answers();
    MagicBottleCtl* makeBottle(int slot, int colour);
    void onBottleTapped(int slot);
    void showTip(const std::string& name, int slot) const;
    void showVerdict(int slot, bool animate, float delay);
    void discardRepeat();
    void playAnimBottleDumping();
    void pour(int slot, Node* stage);

    MagicCtlDetailPage* page = nullptr; // The owner.
    std::vector<Slot> slots;
    ScriptScene shelf, pouring, marker;
    vestra::Weak<Node> boardParent;
};

}
