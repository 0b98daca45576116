/*
 * Splits an http or https address into the part up to host and port and the target for the request
 * line, and resolves redirects against it. Each branch of follow ends in parse, so a redirect
 * meets the same checks and escaping as a first address.
 */
#include "platform/engine/net/url.h"

#include <algorithm>
#include <string_view>

namespace vestra {

namespace {

// Callers put plain texts into queries. What may not stand in a request line is escaped, the rest is left as it is.
std::string escape(std::string_view text)
{
    constexpr std::string_view unsafe = "\"<>\\^`{|}";
    std::string result;
    for (char character : text) {
        const auto byte = static_cast<uint8_t>(character);
        // A percent sign passes unchanged, so text that is already escaped is not escaped twice; a
        // space becomes %20.
        if (byte > ' ' && byte < 0x7f && unsafe.find(character) == unsafe.npos) {
            result += character;
            continue;
        }
        result += '%';
        result += "0123456789ABCDEF"[byte >> 4];
        result += "0123456789ABCDEF"[byte & 15];
    }
    return result;
}

}

std::optional<Url> Url::parse(const std::string& text)
{
    const size_t start = text.starts_with("http://") ? 7 : text.starts_with("https://") ? 8 : 0;
    const size_t hostEnd = std::min(text.find_first_of("/?#", start), text.size());
    if (!start || hostEnd == start)
        return {};
    // Without a '#' the length wraps to a huge number, which substr cuts to the rest of the text.
    std::string target = escape(std::string_view(text).substr(hostEnd, text.find('#', hostEnd) - hostEnd));
    if (!target.starts_with('/'))
        target.insert(0, "/");
    return Url { text.substr(0, hostEnd), target };
}

std::optional<Url> Url::follow(const std::string& location) const
{
    if (location.starts_with("//"))
        return parse(host.substr(0, host.find("//")) + location);
    // Tested after "//", which starts with the same slash, and before "://", which may stand
    // inside a query.
    if (location.starts_with('/'))
        return parse(host + location);
    if (location.find("://") != location.npos)
        return parse(location);
    const std::string path = target.substr(0, target.find('?'));
    return parse(host + path.substr(0, path.rfind('/') + 1) + location);
}

}
