/*
 * Looks for a lost position by playing at random. findDeadEnd starts each trial game on a fresh
 * TrialBoard, a copy of the given bottles, and pours until ItemSolver judges the position a dead
 * end. A game that runs out of pours or grows too long is dropped for the next one. The answer
 * lists bottle ids, so the caller can repeat the pours on the real board.
 */
#include "app/script/dead_end_search.h"

#include "src/tullo/play/board_item_controller.h"
#include "src/tullo/rules/item_solver.h"

#include <algorithm>
#include <random>

namespace {

constexpr int mostTrialGames = 3000;
constexpr size_t longestTrialGame = 40; // pours

// A copy of a board, without views, on which pours are tried.
class TrialBoard {
public:
    explicit TrialBoard(const tullo::BoardItems& originals)
    {
        for (const tullo::BoardItemModel* original : originals) {
            // Hidden bottles are neither poured nor judged.
            if (!original->isVisible())
                continue;
            const auto model = vestra::makeRef<tullo::BoardItemModel>(*original);
            // Each unit is copied on its own, so that what a trial game does to a unit does not
            // reach the real board.
            for (auto& unit : model->getItems())
                unit = vestra::makeRef<tullo::ItemModel>(*unit.get());
            models.push_back(model);
            bottles.push_back(vestra::makeRef<tullo::BoardItemController>(model.get()));
            const auto type = model->getType();
            mayFinish &= type != tullo::BoardItemModelType::CURTAIN && type != tullo::BoardItemModelType::PLASTER;
        }
    }

    bool isDeadEnd() const
    {
        // The solver gets the smallest capacity on the board: with bottles of 4 and 3 units that
        // is 3. At least one bottle must be visible.
        const auto smallest = std::ranges::min_element(models, {}, [](const auto& model) { return model->getFullCount(); });
        return tullo::ItemSolver::evaluateState(models, {}, (*smallest)->getFullCount(), 0) == tullo::ItemSolver::DEAD_END;
    }

    // Makes one pour, picked from all ordered pairs that allow one, or gives nothing when there is
    // none.
    std::optional<Pour> pourAnywhere(std::mt19937& random)
    {
        std::vector<std::pair<Bottle*, Bottle*>> choices;
        for (Bottle* from : bottles) {
            for (Bottle* to : bottles) {
                if (unitsToPour(*from, *to) > 0)
                    choices.emplace_back(from, to);
            }
        }
        if (choices.empty())
            return {};
        const auto [from, to] = choices[random() % choices.size()];
        to->push(from->pop(unitsToPour(*from, *to)));
        // The pour may have uncovered hidden units, and the next choice goes by the colour on top.
        from->showTopUnknownItems();
        return Pour { from->getId(), to->getId() };
    }

private:
    using Bottle = tullo::BoardItemController;

    // Gives 0 when the pair allows no pour. An empty clay bottle is not accepted as a target.
    int unitsToPour(const Bottle& from, const Bottle& to) const
    {
        const bool isNewClay = to.getModel()->getType() == tullo::BoardItemModelType::CLAY && to.isEmpty();
        if (&from == &to || !from.getModel()->isPickable() || from.isEmpty() || from.isFinished() || isNewClay)
            return 0;
        const tullo::ColorId color = from.getModel()->getTopItemColor();
        const int room = to.countCanBePushed(color);
        // A pour may be partial: 3 units picked and room for 2 give 2.
        const int units = room > 0 ? std::min(room, static_cast<int>(from.pickItems().size())) : 0;
        return mayFinish || !to.willFinish(color, static_cast<int>(to.getModel()->getItems().size()), units) ? units : 0;
    }

    // Declared before the controllers, which are built on plain pointers to these models, so that
    // the models are destroyed after them.
    tullo::BoardItems models;
    tullo::BoardItemControllers bottles;
    bool mayFinish = true; // A finished bottle can open closed ones, which this copy does not follow.
};

}

std::optional<std::vector<Pour>> findDeadEnd(const tullo::BoardItems& bottles)
{
    // Without a seed it starts from the same state on each call, which makes the answer
    // repeatable. All trial games draw from this one generator and so take different courses.
    std::mt19937 random; // not the game's generator, whose numbers the search must not use up
    for (int game = 0; game < mostTrialGames; ++game) {
        TrialBoard board(bottles);
        for (std::vector<Pour> pours; pours.size() < longestTrialGame;) {
            // Asked before the first pour too: a board that is already dead gives an empty list,
            // which is not the same as no answer.
            if (board.isDeadEnd())
                return pours;
            const auto pour = board.pourAnywhere(random);
            if (!pour)
                break;
            pours.push_back(*pour);
        }
    }
    return {};
}
