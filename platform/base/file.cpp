#include "platform/base/file.h"

#include "platform/base/log.h"

#include <cerrno>
#include <cstdio>
#include <cstring>
#include <fcntl.h>
#include <fstream>
#include <mutex>
#include <unistd.h>

namespace os {

namespace {

bool writeAll(int file, std::string_view content)
{
    while (!content.empty()) {
        ssize_t written = write(file, content.data(), content.size());
        if (written < 0 && errno == EINTR)
            continue;
        if (written <= 0)
            return false;
        content.remove_prefix(written);
    }
    return true;
}

bool writeNewFile(const std::string& path, std::string_view content)
{
    int file = open(path.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0644);
    if (file < 0)
        return false;
    bool written = writeAll(file, content);
    int reason = errno;
    if (close(file) != 0) // some file systems report a full disk only here
        return false;
    errno = reason;
    return written;
}

}

std::string readFile(const std::string& path)
{
    std::string content;
    readFile(path, content);
    return content;
}

bool readFile(const std::string& path, std::string& content)
{
    std::ifstream file(path, std::ios::binary);
    std::string bytes;
    // The stream's iterators would throw an error of the disk; read() only ends there.
    for (char block[16384]; file.read(block, sizeof block).gcount() > 0;)
        bytes.append(block, static_cast<size_t>(file.gcount()));
    if (!file.eof())
        return false;
    content = std::move(bytes);
    return true;
}

bool replaceFile(const std::string& path, std::string_view content)
{
    static std::mutex mutex; // two threads may write the same file
    std::lock_guard lock(mutex);

    // No wait for the disk: the system keeps what a killed process wrote, and orders the renaming after the data.
    const std::string beside = path + std::string(unfinishedSuffix);
    if (writeNewFile(beside, content) && rename(beside.c_str(), path.c_str()) == 0)
        return true;
    log(LogError, "file", "cannot write " + path + ": " + std::strerror(errno));
    unlink(beside.c_str());
    return false;
}

}
