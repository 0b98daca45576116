// Shows a DigBoard around its own origin, and turns taps into digs.
#pragma once

#include "platform/engine/scene/node.h"
#include "src/activity_lib/dig/dig_board.h"
#include "src/activity_lib/dig/dig_delegate.h"
#include "src/kivutils/qcore_layer.h"

namespace actlib {

class DigGameLayer : public vestra::Node {
public:
    struct CreateParams {
        std::string levelFile;
        bool isRandomPosition = false;
        bool isCounterShown = false; // Otherwise the pickaxe counter comes out at gameStart().
        bool isShowGuide = false; // A finger shows when nothing has been dug for ten seconds.
        vestra::Size gridSize { 118, 118 };
    };

    static DigGameLayer* create(const CreateParams& params); // Null for a missing or damaged level.
    DigGameLayer(const CreateParams& params, DigLevel level);
    void setDelegate(DigDelegate* host) { delegate = host; }

    void gameStart();
    bool breakBrick(DigGrid grid); // Without spending a pickaxe.
    void breakAllBricks(); // The quick pass.

    const DigBoard& board() const { return rules; }
    vestra::Vec2 gridToLocal(DigGrid grid) const; // The middle of the grid, on the board.
    vestra::Vec2 gridToWorld(DigGrid grid) const;

private:
    void chooseBoardScene();
    void loadBoard(const std::string& file);
    void addItem(const DigItem& item);
    void addBrickShadow(DigGrid grid);
    void listenToTaps();

    void onTap(vestra::Vec2 location);
    bool showDig(DigGrid grid, const DigItem* brick);
    void onBrickHit(const DigItem& brick);
    void burst(const DigItem& brick);
    void burstAll(const DigBoard::Items& bricks);
    void collectDigObjects();
    void reportSpent(int pickaxes);
    void showPickaxesCount();
    void showNoPickaxes();

    void showGuide();
    void hideGuide();
    vestra::Vec2 middleOf(const DigItem& item) const;

    const CreateParams params;
    DigBoard rules;
    DigDelegate* delegate = nullptr;
    bool isFinished = false;

    const vestra::RefPtr<Node> itemLayer = Node::create(), shadowLayer = Node::create(), brickLayer = Node::create(),
                               effectLayer = Node::create();
    std::map<const DigItem*, vestra::Weak<Node>> sprites;
    std::map<DigGrid, vestra::Weak<Node>> shadows;
    vestra::Weak<kivutils::QCoreLayer> counterCard, guideMask, guideFinger;
};

}
