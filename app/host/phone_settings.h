// What a phone would know by itself: its clock, screen, language and network.
#pragma once

#include <cstdint>
#include <string>

struct Options;

constexpr uint32_t scriptedSeed = 1; // unless --seed names another

// Before anything starts. A scripted run also gets a clock, chances and an order of work that repeat.
void setUpClockAndChance(const Options& options);
void setUpScreen(const Options& options);

// The language of the machine as a phone names it, such as "en" or "zh-cn". Ask before the Java machine sets the locale.
std::string machineLanguage();

// Once the Java machine runs.
void setUpApplicationLayer(const std::string& language, bool online);
