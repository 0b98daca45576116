// Runs parts of a test as starts of the game of their own, each in a process that ends without any clean-up.
#pragma once

#include <filesystem>
#include <functional>
#include <gtest/gtest.h>
#include <string>

class Sessions : public testing::Test {
protected:
    Sessions();
    ~Sessions() override;

    // What the function answers, or "crashed". The log follows in `log`.
    std::string session(const std::function<std::string()>& play);
    // `play` has no end: it is killed so long after it began.
    void killedSession(const std::function<void()>& start, const std::function<void()>& play, int microseconds);

    // Nobody may read or enter it any more. Everything else belongs to the user of the sessions that follow, who is never root.
    void takeAway(const std::filesystem::path& path);

    std::string writeAsset(const std::string& name, const std::string& content); // its path on disk

    std::filesystem::path folder; // the whole of what stays between starts, and the package
    std::string log;

private:
    void prepare();

    bool isForOtherUser = false;
};
