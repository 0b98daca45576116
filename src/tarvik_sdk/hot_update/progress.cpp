/*
 * Keeps two messages of the hot update, the run and the local patches, in two files of the data
 * folder. restore() reads both, drops patches with paths outside that folder and only then lets
 * damaged patch folders be removed. store() writes both and refreshes a copy under a lock, from
 * which other threads read. fail() changes the run in memory alone, so the failure reaches the
 * disk and the observer with the next checkpoint().
 */
#include "src/tarvik_sdk/hot_update/progress.h"

#include "platform/engine/file/file_utils.h"
#include "src/kiv_core/storage/saved_file.h"
#include "src/kiv_core/storage/seal.h"
#include "src/tarvik_sdk/hot_update/patch_files.h"

#include <algorithm>

namespace HotUpdate {

namespace {

constexpr char runStateFile[] = "/sdk_hot_update_data.bin";
constexpr char localStateFile[] = "/sdk_hot_update_local_state.bin";

void serializeHotUpdateState(const google::protobuf::MessageLite& message, const std::string& path)
{
    if (!kivcore::writeSavedFile(path, message.SerializeAsString()))
        logFailure("Failed to write hot update state.");
}

// A damaged file leaves the fields that came before the damage.
void deserializeHotUpdateState(google::protobuf::MessageLite& message, const std::string& path)
{
    const vestra::FileUtils& files = *vestra::FileUtils::getInstance();
    const std::string bytes = files.isFileExist(path) ? files.getStringFromFile(path) : "";
    const bool isUnchanged = kivcore::isAsSaved(path, bytes);
    // Neither problem stops the caller: both are only logged, and the message keeps whatever could
    // be parsed.
    if (!message.ParseFromString(bytes))
        logFailure("Failed to parse hot update state.");
    else if (!isUnchanged)
        logFailure(path + " is missing or not as it was last saved.");
}

void eraseIf(auto& repeatedField, auto condition)
{
    // std::remove_if only moves the kept entries forward and returns their new end. Without the
    // erase the leftovers behind it would stay in the field.
    repeatedField.erase(std::remove_if(repeatedField.begin(), repeatedField.end(), condition), repeatedField.end());
}

}

void Progress::restore()
{
    deserializeHotUpdateState(run, dataDir + runStateFile);
    deserializeHotUpdateState(local, dataDir + localStateFile);
    // Has to come before the next step, which may remove the folder it is given.
    dropFoldersOutsideDataDir();
    eraseIf(
        *local.mutable_patches(), [](const LocalPatchInfo& patch) { return kivcore::removeFolderIfDamaged(patch.mainpath()); });
}

// The stored paths are absolute, and folders get removed by them. After damage, or when the data folder has moved, they may
// be empty or somebody else's. The server offers a dropped patch again.
void Progress::dropFoldersOutsideDataDir()
{
    const auto isOutside = [this](const std::string& path) { return !liesInside(dataDir, path); };
    eraseIf(*local.mutable_patches(), [&](const LocalPatchInfo& patch) {
        // A single path outside is enough to drop the whole patch.
        return isOutside(patch.mainpath()) || std::ranges::any_of(patch.temppaths(), isOutside)
            || std::ranges::any_of(patch.needdeletetemppaths(), isOutside);
    });
}

void Progress::store()
{
    // With an empty folder the paths would begin at the root of the file system, as in
    // "/sdk_hot_update_data.bin".
    if (dataDir.empty())
        return;
    serializeHotUpdateState(run, dataDir + runStateFile);
    serializeHotUpdateState(local, dataDir + localStateFile);
    // Only the copy needs the lock, so a reader never waits for the file writes above.
    const std::lock_guard lock(mutex);
    storedLocal = local;
}

void Progress::checkpoint()
{
    store();
    notify();
}

bool Progress::fail(const std::string& message)
{
    run.set_stage(Error);
    run.set_lasterrormsg(message);
    return false;
}

LocalState Progress::lastStoredLocalState() const
{
    // Empty until the first store(), because restore() does not fill the copy.
    const std::lock_guard lock(mutex);
    return storedLocal;
}

}
