// Lists, pairs and durations written in one configuration text: "3,5,8", "gold:20,hammer:1", "1d2h30m15".
#pragma once

#include "platform/engine/object/value.h"

#include <list>
#include <string>
#include <utility>
#include <vector>

namespace kivutils {

// Appends to `out`. Unlike all others here it drops an empty last piece.
void splitString(const std::string& text, std::vector<std::string>& out, const std::string& separator);

std::vector<int> parseAsIntList(const std::string& text);
std::list<float> parseAsFloatList(const std::string& text);
std::vector<std::string> parseAsStringList(const std::string& text, const std::string& separator);
std::vector<std::pair<std::string, std::string>> parseAsPairStringList(const std::string& text); // without ":": key = value
std::vector<std::pair<vestra::Value, vestra::Value>> parseAsPairList(const std::string& text, const std::string& separator);

int parseStringAsTime(const std::string& text); // seconds
std::string formatTimeAsString(int seconds); // "1d1h1m1s"

// "02:05", "1:02:05", from a day on "1d 1h". Without hours the minutes run on past 59.
std::string countdownText(int seconds, bool showHours, bool padHours);

}
