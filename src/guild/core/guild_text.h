// The texts that the guild's code shows.
#pragma once

#include <string>

namespace guild {

// The text of a key of "公会多语言_基础.lan" in the player's language. Each value takes the place of a "%%".
std::string guildText(const std::string& key, const std::string& first = {}, const std::string& second = {});

// The notice for a failed call. Code 0 means that the server has named no reason, usually because it could not be reached.
std::string failureText(int errorCode);

}
