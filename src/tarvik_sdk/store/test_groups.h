// The player's test groups. They are drawn at random and stored under their name. Engine thread only.
#pragma once

#include <set>
#include <span>
#include <string>

namespace tarvik {

// These three draw anew at every call of the first run, and give the stored group in later runs: 0 for one added since.
int firstRunGroup(const std::string& name, int first, int last);
int firstRunGroup(const std::string& name, const std::set<int>& groups);
int firstRunGroup(const std::string& name, std::span<const int> groups);

// These two keep the stored group while it is among those given, which must not include 0.
int lastingGroup(const std::string& name, int first, int last);
int lastingGroup(const std::string& name, const std::set<int>& groups); // kept in the engine's user defaults

}
