/*
 * Builds a copy of the running board and applies to it what unfinished animations are about to
 * open. The constructor copies bottles and bags; finish() then reads the finished bottle from the
 * running board but changes only the copy. The two free functions just collect ids, so types can
 * be changed while walking their result.
 */
#include "src/tullo/rules/settled_board.h"

#include "src/tullo/rules/board_item_layout.h"

namespace tullo {

std::vector<int> plastersBeside(const BoardItemModel& finished, const BoardItemLayout& layout)
{
    std::vector<int> ids;
    for (const BoardItemModel* neighbour : layout.getAdjacentBoardItems(&finished)) {
        if (neighbour->getType() == BoardItemModelType::PLASTER)
            ids.push_back(neighbour->getId());
    }
    return ids;
}

// With bags, a curtain without a colour counts for every colour and one already at 0 is skipped;
// otherwise the colour alone decides.
std::vector<int> curtainsWaitingFor(ColorId color, const GameModel& model, bool bagMode)
{
    std::vector<int> ids;
    for (const BoardItemModel* item : model.getBoardItems()) {
        const bool counts = item->getNumber() > 0 && (item->getColor() == color || item->getColor() == noColor);
        if (item->getType() == BoardItemModelType::CURTAIN && (bagMode ? counts : item->getColor() == color))
            ids.push_back(item->getId());
    }
    return ids;
}

// Units and the pool of colours are shared with the running board, since nothing here changes them.
SettledBoard::SettledBoard(const GameModel& running) : running(running)
{
    for (const BoardItemModel* item : running.getBoardItems())
        model.addBoardItem(vestra::makeRef<BoardItemModel>(*item));
    for (const PackageBagModel* original : running.getPackageBags()) {
        const auto bag = vestra::makeRef<PackageBagModel>(*original);
        if (bag->getColor() != noColor) { // it may be on its way out with a bottle, or be losing its cover
            bag->setVisible(true);
            bag->setType(PackageBagType::BAG_NORMAL);
        }
        model.addPackageBag(bag);
    }
    model.setPackageBagAreaModel(running.getPackageBagAreaModel());
    model.getUndoModel() = running.getUndoModel();
}

void SettledBoard::finish(int bottleId, const BoardItemLayout& layout, bool bagMode)
{
    const BoardItemModel& finished = *running.getBoardItem(bottleId);
    if (finished.getType() == BoardItemModelType::CLAY)
        open(bottleId);
    for (const int plaster : plastersBeside(finished, layout))
        open(plaster);
    // Curtains are looked up in the copy, so several finish() calls add up: in bag mode a curtain
    // at 2 goes to 1 with the first bottle, then to 0 and open with the second.
    for (const int id : curtainsWaitingFor(finished.getTopItemColor(), model, bagMode)) {
        BoardItemModel* curtain = model.getBoardItem(id);
        if (bagMode)
            curtain->setNumber(curtain->getNumber() - 1);
        if (!bagMode || curtain->getNumber() == 0)
            open(id);
    }
}

// Meant for a curtain whose number is already 0, which finish() passes over in bag mode.
void SettledBoard::openIfCountedDown(int curtainId)
{
    if (model.getBoardItem(curtainId)->getNumber() == 0)
        open(curtainId);
}

}
