// Texts, numbers, files and calendar days, as the stored reports use them.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

// --- Texts. An empty search text changes nothing ----------------------------------------------------------------------
[[gnu::format(printf, 1, 2)]] std::string GTFormat(const char* format, ...); // cut at 102399 bytes
std::string GTReplace(const std::string& text, const std::string& search, const std::string& replacement);
std::string replaceString(const std::string& text, const std::string& search, const std::string& replacement); // the same
std::string deleteSubString(std::string text, const std::string& part); // also where a removal joins a new one

// Each character of `separators` cuts, and empty pieces count.
std::vector<std::string> split1(const std::string& text, const std::string& separators);
void rt_split(const std::string& text, const std::string& separators, std::vector<std::string>& pieces); // appends

// --- Numbers. A text that does not begin with one reads as 0 ----------------------------------------------------------
int string2Int(const std::string& text);
float string2Float(const std::string& text);
inline std::string int2String(int number) { return std::to_string(number); }
inline std::string long2String(int64_t number) { return std::to_string(number); }

// --- Files ------------------------------------------------------------------------------------------------------------
// Replaces the file's content with one line, in spite of the name. Returns 0 when that was done.
int write_string_to_file_append(const std::string& path, const std::string& text);
std::string readFileWithPath(const std::string& path); // without its line feeds

// --- Days are local, and counted from 1900-01-01, which is day 0 ------------------------------------------------------
int getTime(); // seconds since 1970
int daysInYear(int year);
int daysInMonth(int year, int month);
int daysTo19000101(int year, int month); // the month's first day
int todayTo19000101();
int localDayTo19000101(int64_t secondsSince1970);
