// Scene files know three kinds of text: a label, two layers, a stack. This changes whichever it is.
#pragma once

#include "src/engine_ext/text/kiv_label.h"
#include "src/engine_ext/text/label_plus.h"

// The function gets a vestra::Label& or a KivLabel&, for a stack each of its labels. False for a node without text.
template <typename Change> bool changeAnyLabel(vestra::Node* node, Change change)
{
    if (auto* label = dynamic_cast<vestra::Label*>(node)) {
        change(*label);
    } else if (auto* twoLayers = dynamic_cast<KivLabel*>(node)) {
        change(*twoLayers);
    } else if (auto* stack = dynamic_cast<LabelPlus*>(node)) {
        for (const auto& label : vestra::RefVector<vestra::Label>(stack->getLabels()))
            change(*label);
    } else {
        return false;
    }
    return true;
}
