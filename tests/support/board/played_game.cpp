/*
 * Runs the program through the shell in a folder of its own and keeps its status and printed text.
 * play() writes the steps to a file and hands over to start(), which the other runs can use
 * directly.
 */
#include "tests/support/board/played_game.h"

#include "platform/base/file.h"

#include <fstream>
#include <sys/wait.h>
#include <unistd.h>

namespace fs = std::filesystem;

PlayedGame::PlayedGame() : folder(fs::temp_directory_path() / ("played_game_" + std::to_string(getpid())))
{
    // The process number keeps parallel tests apart, but it can come up again, so old contents are
    // cleared first.
    fs::remove_all(folder);
    fs::create_directories(folder);
}

PlayedGame::~PlayedGame() { fs::remove_all(folder); }

testing::AssertionResult PlayedGame::plays(const std::string& steps, const std::string& options)
{
    const int status = play(steps, options);
    return testing::AssertionResult(status == 0) << "status " << status << "\n" << output;
}

int PlayedGame::play(const std::string& steps, const std::string& options)
{
    std::ofstream(folder / "steps.txt") << steps;
    return start("--script steps.txt " + options);
}

int PlayedGame::start(const std::string& options)
{
    const std::string command = "cd '" + folder.string() + "' && env LC_ALL=C TZ=UTC " + prefix
        + " '" BUILD_FOLDER "/programs/play' --screen 540x1170 " + (data.empty() ? "" : "--data " + data) + " " + options
        + " >output.txt 2>&1";
    const int status = std::system(command.c_str());
    output = read("output.txt");
    // A program ended by a signal has no exit status and gives -1.
    return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
}

std::string PlayedGame::read(const std::string& file) const { return os::readFile(folder / file); }

json11::Json PlayedGame::readScreen(const std::string& file) const
{
    std::string error;
    // Text that can't be parsed gives a null value; the error isn't passed on.
    return json11::Json::parse(read(file), error);
}
