/*
 * Forks the test process, so that code under test runs in a child with its own copy of the memory,
 * while the folder on disk is what passes from one child to the next. The child calls prepare(),
 * which gives up root rights if asked and points assets, writable path and log into that folder,
 * then runs the given function and leaves by _exit. Its answer and log come back as files, which
 * the parent reads after waitpid.
 */
#include "tests/kiv_core/storage/session.h"

#include "platform/base/device.h"
#include "platform/base/file.h"
#include "platform/base/log.h"
#include "platform/engine/file/file_utils.h"

#include <csignal>
#include <fstream>
#include <grp.h>
#include <sys/wait.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace {

constexpr uid_t nobody = 65534;

}

Sessions::Sessions()
{
    std::string name = (fs::temp_directory_path() / "sessions_XXXXXX").string();
    folder = mkdtemp(name.data());
    fs::create_directories(folder / "writable");
    fs::create_directories(folder / "assets");
}

Sessions::~Sessions() { fs::remove_all(folder); }

void Sessions::prepare()
{
    // setuid comes last: once the process is no longer root, it may not change its groups.
    if (isForOtherUser && (setgroups(0, nullptr) != 0 || setgid(nobody) != 0 || setuid(nobody) != 0))
        std::abort();
    os::setAssetFolder((folder / "assets").string());
    vestra::FileUtils::getInstance()->setPlatformWritablePath((folder / "writable/").string());
    auto lines = std::make_shared<std::ofstream>(folder / "log");
    // std::endl flushes line by line, so the log survives _exit and SIGKILL, neither of which
    // would empty a buffer.
    os::setLogSink([lines](int, const std::string& tag, const std::string& text) { *lines << tag << ": " << text << std::endl; });
}

std::string Sessions::session(const std::function<std::string()>& play)
{
    const fs::path answer = folder / "answer";
    fs::remove(answer);
    pid_t child = fork();
    if (child == 0) {
        prepare();
        std::string text = play();
        // The unnamed stream closes at the end of this statement; _exit runs no destructors that
        // could do it later.
        std::ofstream(answer, std::ios::binary) << text;
        _exit(0);
    }
    int status = 0;
    waitpid(child, &status, 0);
    log = os::readFile(folder / "log");
    return status == 0 ? os::readFile(answer) : "crashed";
}

void Sessions::killedSession(const std::function<void()>& start, const std::function<void()>& play, int microseconds)
{
    int begun[2];
    ASSERT_EQ(pipe(begun), 0);
    pid_t child = fork();
    if (child == 0) {
        prepare();
        start();
        // The byte tells the parent that `start` is over, so the delay counts from `play` and not
        // from the fork.
        if (write(begun[1], "!", 1) == 1)
            play();
        _exit(0);
    }
    // With this copy of the write end open, read() would wait forever if the child died before
    // writing.
    close(begun[1]);
    char signal;
    EXPECT_EQ(read(begun[0], &signal, 1), 1);
    close(begun[0]);
    usleep(microseconds);
    kill(child, SIGKILL);
    waitpid(child, nullptr, 0);
}

void Sessions::takeAway(const fs::path& path)
{
    // Permission bits don't hold root back, so later sessions have to run as another user; `path`
    // itself goes to root, so that they can't give themselves the rights again.
    isForOtherUser = geteuid() == 0;
    if (isForOtherUser) {
        EXPECT_EQ(lchown(folder.c_str(), nobody, nobody), 0);
        for (const fs::directory_entry& entry : fs::recursive_directory_iterator(folder))
            EXPECT_EQ(lchown(entry.path().c_str(), entry.path() == path ? 0 : nobody, nobody), 0);
    }
    fs::permissions(path, fs::perms::none);
}

std::string Sessions::writeAsset(const std::string& name, const std::string& content)
{
    const fs::path path = folder / "assets" / name;
    fs::create_directories(path.parent_path());
    std::ofstream(path, std::ios::binary) << content;
    return path;
}
