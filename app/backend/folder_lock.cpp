/*
 * Takes an exclusive lock on a file in the folder without waiting, and holds it for as long as the
 * descriptor stays open.
 */
#include "app/backend/folder_lock.h"

#include <cerrno>
#include <fcntl.h>
#include <sys/file.h>

namespace backend {

bool FolderLock::take(const std::filesystem::path& folder)
{
    if (std::filesystem::create_directories(folder))
        std::filesystem::permissions(folder, std::filesystem::perms::owner_all);
    const std::filesystem::path path = folder / "lock";
    file = Descriptor(open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0644));
    if (file.isOpen() && flock(file.get(), LOCK_EX | LOCK_NB) == 0)
        return true;
    // EWOULDBLOCK means that another holder has the lock; any other error, from open() or flock(),
    // is thrown.
    if (errno != EWOULDBLOCK)
        throw std::system_error(errno, std::generic_category(), path.string());
    return false;
}

}
