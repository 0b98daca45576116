// Reads the text of a script into a flat list of steps: comments are dropped, and blocks are written out.
#pragma once

#include <istream>
#include <stdexcept>
#include <string>
#include <vector>

struct ScriptStep {
    std::string place; // "file:line"; a step from a named block adds its own line, as in "file:120 > 14"
    std::string verb;
    std::string text; // all that follows the verb
    std::vector<float> numbers;
};

struct ScriptError : std::runtime_error {
    ScriptError(const std::string& place, const std::string& problem) : runtime_error(place + ": " + problem) { }
};

// Throws a ScriptError for a block that is ill-formed. It does not know the verbs.
std::vector<ScriptStep> readSteps(std::istream& text, const std::string& fileName);
