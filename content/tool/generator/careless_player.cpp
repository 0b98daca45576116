#include "content/tool/generator/careless_player.h"

#include "content/tool/generator/level_player.h"
#include "src/tullo/config/levels_config_loader.h"
#include "src/tullo/rules/level_generator.h"

namespace content {
namespace {

constexpr int PATIENCE = 300; // moves

bool isSorted(const tullo::BoardItemModel& item) { return item.isUniformFilled(); }

std::vector<Move> movesOf(const LevelPlayer& game)
{
    std::vector<Move> merging, others;
    const int count = static_cast<int>(game.bottles().size());
    for (int from = 0; from < count; ++from)
        for (int to = 0; to < count; ++to) {
            if (game.countToPour(from, to) == 0)
                continue;
            const auto& target = *game.bottles()[to];
            const bool merges = !target.isEmpty() || target.getType() == tullo::BoardItemModelType::COMPLICATED;
            if (isSorted(*game.bottles()[from]) && !(merges && isSorted(target)))
                continue; // nobody takes a sorted bottle apart
            (merges ? merging : others).push_back({ from, to });
        }
    return merging.empty() ? others : merging;
}

std::vector<Move> playOnce(LevelPlayer game, std::mt19937& random)
{
    std::vector<Move> played;
    while (!game.isWon()) {
        const std::vector<Move> moves = movesOf(game);
        if (moves.empty() || played.size() == PATIENCE)
            return {};
        played.push_back(moves[random() % moves.size()]);
        game.pour(played.back().from, played.back().to);
    }
    return played;
}

}

Grade playCarelessly(const Level& level, bool bags, int games, std::mt19937& random)
{
    tullo::GameModel model;
    tullo::LevelsConfigLoader::setHasComplicatedBottle(false);
    if (!tullo::GameModelFromLevelGenerator::generateGameModel(levelFile(level, bags), model, 4, 2))
        throw std::runtime_error("the game refuses this level:\n" + writeLevel(level, 0));

    Grade grade;
    for (int game = 0; game < games; ++game) {
        const std::vector<Move> played = playOnce(LevelPlayer(model, bags), random);
        grade.wins += !played.empty();
        if (!played.empty() && (grade.solution.empty() || played.size() < grade.solution.size()))
            grade.solution = played;
    }
    grade.wins = grade.wins * 100 / games;
    return grade;
}

}
