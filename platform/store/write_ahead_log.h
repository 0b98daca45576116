// SQLite reads a write-ahead log as far as it is sound and drops the rest without a word. This finds out when it will.
#pragma once

#include <string>

namespace kv {

// Ask before the database is opened. False for a missing log. A kill alone makes it true only by tearing one write apart.
bool hasDamagedLog(const std::string& databasePath);

}
