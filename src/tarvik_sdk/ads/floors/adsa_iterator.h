// Enumerates ladders, which are ascending choices of `count` layers from a range. It gives all of them in order where they are
// few, and otherwise as many random ones as `maxIterations` allows.
#pragma once

#include <cstdint>
#include <random>
#include <vector>

namespace ad {

class ADSAIterator {
public:
    enum class Neighbours { AvoidedWherePossible, Allowed }; // Whether a ladder may hold two adjacent layers.

    ADSAIterator(int low, int high, int count, int maxIterations, Neighbours neighbours, std::mt19937& random);

    bool hasNext() { return _remaining-- > 0; } // Each call uses up one candidate.
    std::vector<int> getNextVector();

    static int _comb(int n, int k); // The binomial coefficient, or the largest int.

private:
    std::vector<int> nextInOrder();
    std::vector<int> drawn() const;

    // A ladder without neighbours is chosen from a range of `count` - 1 fewer layers, and then gets a gap after each layer.
    const int low, count;
    bool spreads = false, draws = false;
    int values; // How many the choice is made from.
    int _remaining = 1;
    std::vector<int> _indices;
    std::mt19937& random;
};

}
