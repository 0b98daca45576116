// Export and import of the player's data. An import replaces the sync folder as a whole:
// "tempSync" is filled, "sync" becomes "droped", "tempSync" becomes "sync", "droped" is removed in the background.
#include "src/kiv_core/storage/archive.h"
#include "src/kiv_core/storage/data_save.h"
#include "src/kiv_core/storage/folders.h"
#include "src/kiv_core/storage/sqlite_database.h"

#include "platform/base/log.h"
#include "platform/store/store.h"

#include <filesystem>

namespace fs = std::filesystem;

namespace {

bool replaceSyncFolder()
{
    std::error_code error;
    fs::rename(Utils::getSyncDir(), Utils::getDropedDir(), error);
    if (error) {
        os::log(os::LogError, "data", "the sync folder cannot be moved: " + error.message());
        return false;
    }
    fs::rename(Utils::getSyncTempDir(), Utils::getSyncDir(), error);
    if (!error)
        return true;
    os::log(os::LogError, "data", "the imported folder cannot be moved: " + error.message());
    for (int attempt = 0; attempt < 3 && error; ++attempt)
        fs::rename(Utils::getDropedDir(), Utils::getSyncDir(), error);
    return false;
}

}

std::pair<bool, std::string> DataSave::getSyncData()
{
    if (!oldDataConverted)
        return { false, "" };
    kivcore::SqliteDatabase::AllClosed databases;
    for (const auto& [name, space] : syncSpaces)
        space->getMMKV()->sync();
    std::string archive = Utils::compress_folder_to_string(Utils::getSyncDir());
    return { !archive.empty(), std::move(archive) };
}

bool DataSave::loadSyncData(const std::string& archive)
{
    fs::remove_all(Utils::getSyncTempDir()); // leftovers would become part of the next commit
    if (Utils::extract_zip_from_string(archive, Utils::getSyncTempDir()))
        return true;
    fs::remove_all(Utils::getSyncTempDir());
    return false;
}

bool DataSave::commitSyncData()
{
    if (!fs::exists(Utils::getSyncTempDir()))
        return false;
    if (cleaning.valid())
        cleaning.wait(); // it would remove the data that is set aside now
    fs::remove_all(Utils::getDropedDir());

    kivcore::SqliteDatabase::AllClosed databases;
    for (const auto& [name, space] : syncSpaces)
        space->getMMKV()->close();
    syncSpaces.clear();
    bool replaced = replaceSyncFolder();
    _initializeDefaultSpaces();
    if (replaced)
        _startCleanDropedData();
    return replaced;
}

// Killed in the middle of a commit: the old data stands aside, and nothing in its place.
void DataSave::finishInterruptedImport()
{
    std::error_code error;
    if (!fs::exists(Utils::getSyncDir(), error) && fs::exists(Utils::getDropedDir(), error)) {
        fs::rename(Utils::getDropedDir(), Utils::getSyncDir(), error);
        os::log(os::LogWarning, "data", "an import was interrupted, the data from before it is back");
    }
    fs::remove_all(Utils::getSyncTempDir(), error);
}

void DataSave::_startCleanDropedData()
{
    cleaning = std::async(std::launch::async, [folder = Utils::getDropedDir()] {
        std::error_code error;
        fs::remove_all(folder, error);
    });
}
