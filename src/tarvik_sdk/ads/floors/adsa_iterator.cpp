/*
 * Works out how many ladders a range allows, then produces them as index choices that
 * getNextVector shifts to real layers. The constructor settles the number of candidates and
 * whether they are listed or drawn. Ask hasNext before getNextVector, because the listing does not
 * notice its own end.
 */
#include "src/tarvik_sdk/ads/floors/adsa_iterator.h"

#include <algorithm>
#include <limits>
#include <numeric>

namespace ad {

namespace {

std::vector<int> firstNumbers(int count)
{
    std::vector<int> numbers(std::max(count, 0));
    std::iota(numbers.begin(), numbers.end(), 0);
    return numbers;
}

}

ADSAIterator::ADSAIterator(int low, int high, int count, int maxIterations, Neighbours neighbours, std::mt19937& random)
    : low(low)
    , count(std::min(count, high - low + 1))
    , values(high - low + 1)
    , random(random)
{
    if (values >= count) {
        // Layers 0 to 6 with a count of 3 give 7 >= 5, so 5 values remain to choose from and _comb
        // gives 10 ladders. The last choice 2, 3, 4 becomes 2, 4, 6.
        spreads = neighbours == Neighbours::AvoidedWherePossible && values >= 2 * count - 1;
        if (spreads)
            values -= count - 1;
        _remaining = _comb(values, count);
        draws = _remaining >= maxIterations;
    }
    _remaining = std::min(_remaining, maxIterations);
}

std::vector<int> ADSAIterator::getNextVector()
{
    std::vector<int> ladder = draws ? drawn() : nextInOrder();
    for (int i = 0; i < std::ssize(ladder); ++i)
        ladder[i] += spreads ? low + i : low;
    return ladder;
}

std::vector<int> ADSAIterator::nextInOrder()
{
    if (_indices.empty())
        return _indices = firstNumbers(count);
    int place = count - 1;
    // Finds the last index that can still grow: with 5 values, 0, 3, 4 goes on to 1, 2, 3.
    while (place > 0 && _indices[place] == values - count + place)
        --place;
    std::iota(_indices.begin() + place, _indices.end(), _indices[place] + 1);
    return _indices;
}

// A random ladder that may have neighbours never holds the top layer.
std::vector<int> ADSAIterator::drawn() const
{
    std::vector<int> chosen;
    std::ranges::sample(firstNumbers(spreads ? values : values - 1), std::back_inserter(chosen), count, random);
    return chosen;
}

int ADSAIterator::_comb(int n, int k)
{
    constexpr int64_t largest = std::numeric_limits<int>::max();
    if (k < 1 || n < k)
        return 0;
    int64_t result = 1;
    // Multiplying before dividing keeps each step a whole binomial, and stopping at the largest
    // int keeps the product within 64 bits.
    for (int i = 1; i <= std::min(k, n - k) && result < largest; ++i)
        result = result * (n - i + 1) / i;
    return static_cast<int>(std::min(result, largest));
}

}
