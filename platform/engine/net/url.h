// The parts of an address that a request needs.
#pragma once

#include <optional>
#include <string>

namespace vestra {

struct Url {
    std::string host; // "https://name:port"
    std::string target; // "/path?query", ready to be sent

    static std::optional<Url> parse(const std::string& text); // http and https only
    std::optional<Url> follow(const std::string& location) const; // where a redirect leads
};

}
