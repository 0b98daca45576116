/*
 * Puts os::replaceFile under two kinds of trouble, a process killed in mid-write and a limit on
 * file size, and checks that the path still holds one whole text. The fixture gives each process
 * its own path in the temporary folder and removes the file and its unfinished twin afterwards.
 */
#include "platform/base/file.h"

#include "platform/base/log.h"

#include <csignal>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

class File : public testing::Test {
protected:
    File() : path(std::filesystem::temp_directory_path() / ("file_test_" + std::to_string(getpid()))) { }
    ~File() override
    {
        std::filesystem::remove(path);
        std::filesystem::remove(path.string() + std::string(os::unfinishedSuffix));
    }

    std::string content() const
    {
        std::ifstream stream(path, std::ios::binary);
        return { std::istreambuf_iterator<char>(stream), {} };
    }

    std::filesystem::path path;
};

TEST_F(File, isAlwaysWholeWhenTheProcessIsKilled)
{
    // The texts differ in letter and length, so a cut or mixed file equals neither.
    const std::string old(300'000, 'a'), later(200'000, 'b');
    for (int delay = 0; delay < 20; ++delay) {
        ASSERT_TRUE(os::replaceFile(path, old));
        pid_t child = fork();
        if (child == 0) {
            for (;;) {
                os::replaceFile(path, later);
                os::replaceFile(path, old);
            }
        }
        // The kill comes 0 to 9.5 ms after the fork, half a millisecond later each round, to hit
        // different points of the rewriting.
        usleep(delay * 500);
        kill(child, SIGKILL);
        waitpid(child, nullptr, 0);
        EXPECT_TRUE(content() == old || content() == later);
    }
}

TEST_F(File, keepsItsContentWhenNothingMoreFits)
{
    ASSERT_TRUE(os::replaceFile(path, "progress"));

    std::string line;
    os::setLogSink([&](int, const std::string&, const std::string& text) { line = text; });
    // SIGXFSZ would end the process by default; ignored, the oversized write fails with an error
    // instead.
    auto ignoreSignal = std::signal(SIGXFSZ, SIG_IGN);
    rlimit limit {};
    getrlimit(RLIMIT_FSIZE, &limit);
    rlimit small { 1000, limit.rlim_max };
    setrlimit(RLIMIT_FSIZE, &small);
    EXPECT_FALSE(os::replaceFile(path, std::string(5000, 'x')));
    setrlimit(RLIMIT_FSIZE, &limit);
    std::signal(SIGXFSZ, ignoreSignal);
    os::setLogSink({});

    EXPECT_EQ(content(), "progress");
    EXPECT_NE(line.find(path), std::string::npos);
    EXPECT_FALSE(std::filesystem::exists(path.string() + std::string(os::unfinishedSuffix)));
}

}
