// Numbers the moves and boosters of a board, and knows which of them are still under way. The board is judged when none is.
#pragma once

#include <functional>
#include <map>
#include <utility>

namespace tullo {

class OpenActions {
public:
    using AllEnded = std::function<void(bool finishedBottle)>; // true when one of them has finished a bottle

    explicit OpenActions(AllEnded allEnded) : allEnded(std::move(allEnded)) { }

    int createId() { return ++lastId; }
    int getLastId() const { return lastId; }

    void open(int id, bool finishesBottle) { actions[id] = finishesBottle; }
    bool isOpen(int id) const { return actions.contains(id); }
    bool isEmpty() const { return actions.empty(); }

    void end(int id, bool finishedBottle) // does nothing for one that was forgotten
    {
        if (!actions.erase(id))
            return;
        hasFinishedBottle |= finishedBottle;
        if (actions.empty())
            allEnded(std::exchange(hasFinishedBottle, false));
    }
    void forget(int id) { actions.erase(id); }
    void forgetAllButFinishing()
    {
        std::erase_if(actions, [](const auto& action) { return !action.second; });
    }

private:
    AllEnded allEnded;
    std::map<int, bool> actions; // by id: whether it finishes a bottle
    bool hasFinishedBottle = false;
    int lastId = 0;
};

}
