// The Java machine with the application layer's stand-in, as a phone has the real one. One a process, until it ends.
#pragma once

#include <filesystem>

class JavaMachine {
public:
    // What the Java side stores lies in the folder; without one it keeps nothing. Set the asset folder first.
    explicit JavaMachine(const std::filesystem::path& folder = {});
};
