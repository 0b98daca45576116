/*
 * Measures how hard a board is by playing it many times at random. playCarelessly lets the game's
 * own generator build the model once, and each CarelessGame plays on its own LevelPlayer made from
 * it. In every turn choose() collects the allowed pours, and anyToANewPosition picks one of them
 * whose outcome is not yet in seen. The won games become a percentage, and the shortest of them
 * the solution.
 */
#include "content/tool/generator/careless_player.h"

#include "content/tool/generator/level_player.h"
#include "src/tullo/config/levels_config_loader.h"
#include "src/tullo/rules/level_generator.h"

#include <algorithm>
#include <optional>
#include <set>

namespace content {
namespace {

constexpr size_t patience = 300; // moves
constexpr int gamesOfAGrade = 500;

// The colours in each bottle, a character a unit.
using Position = std::vector<std::string>;

// Works out the pour on a copy of the colours, so the game itself stays untouched. A move from a
// bottle to itself pours nothing and gives the present position. Only colours are compared, not
// whether a unit is hidden or a bottle closed.
Position positionAfter(const LevelPlayer& game, Move move)
{
    Position position;
    for (const tullo::BoardItemModel* bottle : game.bottles()) {
        std::string& units = position.emplace_back();
        for (const tullo::ItemModel* unit : bottle->getItems())
            units += static_cast<char>(unit->getColor());
    }
    for (int left = game.countToPour(move.from, move.to); left > 0; --left) {
        position[move.to] += position[move.from].back();
        position[move.from].pop_back();
    }
    return position;
}

class CarelessGame {
public:
    CarelessGame(const tullo::GameModel& level, bool bags, std::mt19937& random) : game(level, bags), random(random)
    {
        seen.insert(positionAfter(game, { 0, 0 }));
    }

    // The moves that won, or none.
    std::vector<Move> play()
    {
        std::vector<Move> played;
        while (!game.isWon()) {
            const std::optional<Move> move = choose();
            // The game is lost when no pour leads to a new position, or after 300 moves.
            if (!move || played.size() == patience)
                return {};
            played.push_back(*move);
            game.pour(move->from, move->to);
        }
        return played;
    }

private:
    std::optional<Move> choose()
    {
        std::vector<Move> merging, others;
        const int count = static_cast<int>(game.bottles().size());
        for (int from = 0; from < count; ++from)
            for (int to = 0; to < count; ++to) {
                if (game.countToPour(from, to) == 0)
                    continue;
                const auto &source = *game.bottles()[from], &target = *game.bottles()[to];
                // Pouring into a COMPLICATED bottle ranks as merging even while it is empty.
                const bool merges = !target.isEmpty() || target.getType() == tullo::BoardItemModelType::COMPLICATED;
                if (source.isUniformFilled() && !(merges && target.isUniformFilled()))
                    continue; // Nobody takes a sorted bottle apart.
                (merges ? merging : others).push_back({ from, to });
            }
        // Other pours get their turn only when no merging one leads anywhere new.
        const std::optional<Move> merge = anyToANewPosition(merging);
        return merge ? merge : anyToANewPosition(others);
    }

    std::optional<Move> anyToANewPosition(std::vector<Move>& moves)
    {
        // The shuffle makes the first new position a random choice. insert both tests and records
        // it, and since the search stops there, only the position that play() then pours into is
        // remembered.
        std::ranges::shuffle(moves, random);
        for (const Move move : moves)
            if (seen.insert(positionAfter(game, move)).second)
                return move;
        return {};
    }

    LevelPlayer game;
    std::mt19937& random;
    std::set<Position> seen;
};

}

Grade playCarelessly(const Board& board, bool bags, int games, std::mt19937& random)
{
    tullo::GameModel model;
    tullo::LevelsConfigLoader::setHasComplicatedBottle(false);
    if (!tullo::GameModelFromLevelGenerator::generateGameModel(levelFile(board, bags), model, 4, 2))
        throw std::runtime_error("the game refuses this level:\n" + writeBoard(board));

    Grade grade;
    for (int game = 0; game < games; ++game) {
        const std::vector<Move> played = CarelessGame(model, bags, random).play();
        grade.wins += !played.empty();
        if (!played.empty() && (grade.solution.empty() || played.size() < grade.solution.size()))
            grade.solution = played;
    }
    // The division rounds down: 59 wins in 60 games give 98. The number of games must not be 0.
    grade.wins = grade.wins * 100 / games;
    return grade;
}

Grade gradeOf(const Board& board, bool bags)
{
    // Without a seed the generator starts from the same state on each call, which makes the grade
    // repeatable and leaves the caller's generator alone.
    std::mt19937 random;
    return playCarelessly(board, bags, gamesOfAGrade, random);
}

}
