/*
 * Cuts string views at a found character and hands back copies, so results outlive the text passed
 * in.
 */
#include "src/audio/rw_tools.h"

namespace rw::RWTools {

std::string removeExtension(std::string_view text) { return std::string(text.substr(0, text.rfind('.'))); }

std::string removeLastPathComponent(std::string_view text)
{
    size_t slash = text.rfind('/');
    return slash == text.npos ? std::string() : std::string(text.substr(0, slash));
}

// Without a "/", npos + 1 wraps to 0 and the whole text is returned.
std::string getLastPathComponent(std::string_view text) { return std::string(text.substr(text.rfind('/') + 1)); }

void splitString(std::string_view text, char delimiter, std::vector<std::string>& pieces)
{
    text = text.substr(0, text.find('\r'));
    while (!text.empty()) {
        size_t end = std::min(text.find(delimiter), text.size());
        if (end > 0)
            pieces.emplace_back(text.substr(0, end));
        // The last piece has no delimiter after it, so the step is capped at what is left.
        text.remove_prefix(std::min(end + 1, text.size()));
    }
}

}
