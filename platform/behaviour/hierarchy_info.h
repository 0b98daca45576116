#pragma once

namespace tressil {

// The name of a class of the runtime, and the class it derives from.
struct HierarchyInfo {
    const char* className;
    const HierarchyInfo* parent;
};

}
