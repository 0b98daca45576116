// A request as the stand-in has read it, and its answer.
//
// The stand-in reads HTTP itself, since the packaged server refuses the long request lines and forms of the game's reports.
#pragma once

#include <chrono>
#include <map>
#include <optional>
#include <string>

namespace backend {

struct Request {
    std::string method;
    std::string path;
    std::string query; // as it came
    std::map<std::string, std::string> headers; // by their names in lower case
    std::string body;

    std::string header(const std::string& name) const; // empty when it is missing, as below
    std::string field(const std::string& name) const; // of the query, else of a form in the body; "%XX" is decoded

    static std::optional<Request> parseHead(const std::string& head); // up to the empty line
};

struct Answer {
    enum class Form {
        Http,
        Raw, // the body alone is sent, so that a test can send garbage or break off
        Silence, // nothing is sent, and the connection stays open
    };

    int status = 200;
    std::string body;
    std::map<std::string, std::string> headers;
    Form form = Form::Http;
    std::chrono::milliseconds delay {}; // real time

    std::string bytes() const;
};

std::string percentDecoded(std::string_view text);
std::string formDecoded(std::string value); // In the value of a field, "+" also stands for a blank.

}
