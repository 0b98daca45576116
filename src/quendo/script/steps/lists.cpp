// Script steps on the lists of the scene file.

#include "src/quendo/script/kiv_tressil_tree.h"

namespace kiv {

// An unknown list is created by the first value, so there is no error to pass on.
void KivTressilTree::globalListVarAdd(const Text& blockId, const Text& list, const Text& value)
{
    step(blockId, [&](auto&) { manager->listVarAdd(list, value); });
}

// A question, not a step: it takes no block. An unknown list counts 0.
float KivTressilTree::globalListVarCount(const Text& list) { return manager->listVarCount(list); }

void KivTressilTree::globalListVarDeleteAll(const Text& blockId, const Text& list)
{
    step(blockId, [&](auto&) { manager->listVarDeleteAll(list); });
}

void KivTressilTree::globalListVarDeleteOne(const Text& blockId, const Text& list, int index)
{
    // Later elements move down by one, so a script that deletes while counting upwards skips the
    // next element.
    step(blockId, [&](auto& error) { manager->listVarDeleteOne(list, index, error); });
}

float KivTressilTree::globalListVarFindValueID(const Text& list, const Text& value)
{
    // A question has no block to report under, so ask() supplies the error. A value that is not
    // found gives 0, like one at the first position.
    return ask([&](auto& error) { return manager->listVarFindValueID(list, value, error); });
}

bool KivTressilTree::globalListVarHasValue(const Text& list, const Text& value) { return manager->listVarHasValue(list, value); }

Text KivTressilTree::globalListVarIndexValue(const Text& list, int index)
{
    return ask([&](auto& error) { return manager->listVarIndexValue(list, index, error); });
}

void KivTressilTree::globalListVarInsertBefore(const Text& blockId, const Text& list, int index, const Text& value)
{
    // The element at the position and those after it move up by one. A position equal to the count
    // is refused.
    step(blockId, [&](auto& error) { manager->listVarInsertBefore(list, index, value, error); });
}

void KivTressilTree::globalListVarReplace(const Text& blockId, const Text& list, int index, const Text& value)
{
    // Changes an existing element only; the list does not grow.
    step(blockId, [&](auto& error) { manager->listVarReplace(list, index, value, error); });
}

}
