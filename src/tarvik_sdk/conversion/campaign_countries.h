// The countries as the names of ad campaigns spell them.
#pragma once

#include <string>

std::string countryCodeOf(const std::string& chineseName); // "" for an unknown name
