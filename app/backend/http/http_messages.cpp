/*
 * Turns the text of an HTTP request into its parts and an answer into the bytes to send. The head
 * is parsed at once, while form fields are searched and decoded only when asked for.
 */
#include "app/backend/http/http_messages.h"

#include <algorithm>
#include <charconv>
#include <sstream>

namespace backend {

std::string percentDecoded(std::string_view text)
{
    std::string decoded;
    for (size_t i = 0; i < text.size(); ++i) {
        // Anything but two hex digits after "%" is no escape and stays as it came: "%41" gives
        // "A", while "%4" and "%4g" are kept.
        const std::string_view digits = text[i] == '%' ? text.substr(i + 1, 2) : "";
        unsigned char byte = 0;
        const bool isEscape = digits.size() == 2 && std::from_chars(digits.begin(), digits.end(), byte, 16).ptr == digits.end();
        decoded += isEscape ? static_cast<char>(byte) : text[i];
        i += isEscape ? 2 : 0;
    }
    return decoded;
}

std::string formDecoded(std::string value)
{
    // Must come before the decoding, or an escaped plus would turn into a blank: "a+b%2Bc" becomes
    // "a b+c".
    std::ranges::replace(value, '+', ' ');
    return percentDecoded(value);
}

std::string Request::header(const std::string& name) const
{
    const auto found = headers.find(name);
    return found != headers.end() ? found->second : "";
}

std::string Request::field(const std::string& name) const
{
    // The query stands first, so it wins over the body, and the first of several equal names
    // counts.
    std::istringstream fields(query + "&" + body);
    for (std::string field; std::getline(fields, field, '&');) {
        if (field.starts_with(name + "="))
            return formDecoded(field.substr(name.size() + 1));
    }
    return {};
}

std::optional<Request> Request::parseHead(const std::string& head)
{
    Request request;
    std::istringstream lines(head);
    std::string target, version;
    if (!(lines >> request.method >> target >> version) || !version.starts_with("HTTP/"))
        return {};
    request.path = target.substr(0, target.find('?'));
    // The minimum keeps substr within the target when there is no "?". For "/a?b=c" the query
    // starts at 3.
    request.query = target.substr(std::min(request.path.size() + 1, target.size()));

    // Reading up to "\r" leaves the "\n", which std::ws skips before the next name. A repeated
    // header keeps its last value.
    for (std::string name, value; std::getline(lines >> std::ws, name, ':') && std::getline(lines, value, '\r');) {
        std::ranges::transform(name, name.begin(), [](unsigned char letter) { return std::tolower(letter); });
        request.headers[name] = value.erase(0, value.find_first_not_of(' '));
    }
    return request;
}

std::string Answer::bytes() const
{
    if (form != Form::Http)
        return form == Form::Raw ? body : "";
    std::string head = "HTTP/1.1 " + std::to_string(status) + (status < 300 ? " OK" : " Not OK") + "\r\n";
    for (const auto& [name, value] : headers)
        head += name + ": " + value + "\r\n";
    return head + "Connection: close\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body;
}

}
