#pragma once

#include <string>

// What went wrong in a script step. The script goes on all the same.
struct ZappetErrorInfo {
    enum Type { None = 0, MissingVariable = 1, NotFound = 2 };

    int type = None;
    std::string description;
};
