// SQLite reads a write-ahead log as far as it is sound and drops the rest without a word. This finds out when it will.
#pragma once

#include <string>

namespace kv {

// Ask before the database is opened. False for a missing log, and for damage that looks like the work of a kill.
bool hasDamagedLog(const std::string& databasePath);

}
