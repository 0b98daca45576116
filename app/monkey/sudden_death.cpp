#include "app/monkey/sudden_death.h"

#include <csignal>
#include <fcntl.h>
#include <sys/syscall.h>
#include <unistd.h>
#include <utility>

namespace fs = std::filesystem;

namespace {

thread_local monkey::SuddenDeath* watchingDeath = nullptr;

fs::path copyOf(const fs::path& gameFiles) { return gameFiles.string() + ".copy"; }

}

// These two replace the C library's functions, so that every write is noticed. The store makes about six writes for one change,
// while a file is replaced by a single rename; the weights make a change of either kind equally likely to be hit.
extern "C" ssize_t pwrite64(int file, const void* bytes, size_t count, off64_t offset)
{
    if (watchingDeath)
        watchingDeath->beforeWrite(1);
    return syscall(SYS_pwrite64, file, bytes, count, offset);
}

extern "C" int rename(const char* from, const char* to) noexcept
{
    if (watchingDeath)
        watchingDeath->beforeWrite(6);
    return renameat(AT_FDCWD, from, AT_FDCWD, to);
}

namespace monkey {

SuddenDeath::SuddenDeath(fs::path gameFiles, uint32_t seed) : gameFiles(std::move(gameFiles)), random(seed)
{
    watchingDeath = this;
}

SuddenDeath::~SuddenDeath()
{
    watchingDeath = nullptr;
    fs::remove_all(copyOf(gameFiles));
}

// Weighted reservoir sampling: at the end of the frame, the copy stems from any of its writes with a chance in proportion to the
// write's weight.
void SuddenDeath::beforeWrite(int weight)
{
    weights += weight;
    if (static_cast<int>(random() % weights) >= weight)
        return;
    std::error_code error;
    fs::remove_all(copyOf(gameFiles), error);
    fs::copy(gameFiles, copyOf(gameFiles), fs::copy_options::recursive, error);
    hasCopy = !error; // Another thread may have removed a file meanwhile.
}

void SuddenDeath::strike() const
{
    if (!hasCopy)
        fs::remove_all(copyOf(gameFiles));
    raise(SIGKILL);
    std::abort();
}

void SuddenDeath::restoreCopy(const fs::path& gameFiles)
{
    if (!fs::exists(copyOf(gameFiles)))
        return;
    fs::remove_all(gameFiles);
    fs::rename(copyOf(gameFiles), gameFiles);
}

}
