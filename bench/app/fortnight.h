// What the benchmarks of the whole game share. Each launch is a child process with the host, the Java machine and the servers.
#pragma once

#include "app/launches.h"

#include <sys/mman.h>

inline const std::filesystem::path fortnightScript = SOURCE_FOLDER "/tests/app/fortnight.txt";

// Plays the fortnight, and keeps the player's folder in the build folder. False when a step has failed.
bool playFortnight(const LaunchPlay& play);

// Options for a launch on the day after the fortnight, with a fresh copy of that folder. If none is kept, it is played first.
std::optional<Options> afterTheFortnight();

// A plain value that child processes write and the benchmark reads.
template <typename Value> Value& sharedWithChildren()
{
    return *new (mmap(nullptr, sizeof(Value), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0)) Value();
}
