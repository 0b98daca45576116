// Ids to pick from: by weight, evenly, or one beside another.
#pragma once

#include <vector>

namespace zaroz {

class LibIDPool {
public:
    void setIDs(std::vector<int> newIds);
    void setIDs(int from, int to); // both ends included
    void setPRs(std::vector<int> weights) { prs = std::move(weights); } // one for each id, in their order

    int getOneIDByPR() const; // 0 when nothing weighs anything
    int getOneID() const;
    int getOneID(int id, bool next, bool = false) const; // the one after or before it, round the ends

    static void ReadMe(); // An example of its use, in usage_examples.cpp.

private:
    std::vector<int> ids, prs;
};

}
