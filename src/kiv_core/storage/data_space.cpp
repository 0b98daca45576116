#include "src/kiv_core/storage/data_space.h"

#include "platform/base/errand.h"
#include "platform/base/file.h"
#include "platform/base/log.h"
#include "platform/engine/file/encoding.h"
#include "platform/engine/file/file_utils.h"
#include "platform/store/store.h"
#include "src/kiv_core/storage/folders.h"

#include <filesystem>
#include <fstream>
#include <stdexcept>
#include <thread>

namespace fs = std::filesystem;

namespace {

// Every store that has been in use has this key. A store without it is new, or its file was damaged or gone.
constexpr char inUseKey[] = "__vestradata__in_use__";
constexpr char backupNumberKey[] = "__vestradata__backup_number__"; // counts the backups; a store is never behind its own

std::string generateFinalSpaceName(const std::string& name, bool isSync) { return (isSync ? "_sync_" : "_local_") + name; }

std::string generateMMKVFilePath(bool isSync, const std::string& name)
{
    return Utils::joinPath({ isSync ? Utils::getSyncDir() : Utils::getLocalDir(), "mmkv", name });
}

std::string generateDocumentFilePath(bool isSync, const std::string& name)
{
    return Utils::joinPath({ isSync ? Utils::getSyncDir() : Utils::getLocalDir(), "document", name });
}

}

DataSaveSpace::DataSaveSpace(const std::string& name, const std::string& cryptKey, bool isSync)
    : spaceId(generateFinalSpaceName(name, isSync))
    , mmkvPath(generateMMKVFilePath(isSync, name))
    , documentPath(generateDocumentFilePath(isSync, name))
    , isSync(isSync)
{
    mmkv = kv::open(spaceId, mmkvPath, cryptKey);
    const std::optional<int64_t> numberOfBackup = mmkv->getInt64OfBackup(backupFolder(), backupNumberKey);
    if (mmkv->getInt64(backupNumberKey) < numberOfBackup.value_or(0) || !mmkv->containsKey(inUseKey)) {
        const bool isRestored = restoreMMKV();
        if (isRestored)
            os::log(os::LogWarning, "data", spaceId + " was damaged or lost and has been restored from its backup");
        if (!isRestored && isSync && hasBackup())
            mmkv->giveUp(); // The player's progress is not begun anew: the next start tries again.
        else
            mmkv->set(inUseKey, true);
    } else if (!numberOfBackup && mmkv->containsKey(backupNumberKey)) {
        os::log(os::LogWarning, "data", "the backup of " + spaceId + " was damaged or lost and is made anew");
        backupMMKV();
    }
    _initFileFolder();
}

void DataSaveSpace::_initFileFolder()
{
    std::error_code error;
    fs::create_directories(documentPath, error);
    if (error)
        os::log(os::LogError, "data", "cannot create " + documentPath + ": " + error.message());
    for (fs::directory_iterator entry(documentPath, error), end; entry != end; entry.increment(error)) {
        if (!entry->is_regular_file(error))
            continue;
        if (entry->path().extension() == os::unfinishedSuffix)
            fs::remove(entry->path(), error);
        else
            fileNames.insert(entry->path().filename());
    }
}

bool DataSaveSpace::getBoolForKey(const std::string& key, bool def, bool* exists) { return mmkv->getBool(key, def, exists); }

int32_t DataSaveSpace::getIntegerForKey(const std::string& key, int32_t def, bool* exists)
{
    return mmkv->getInt32(key, def, exists);
}

int64_t DataSaveSpace::getInt64ForKey(const std::string& key, int64_t def, bool* exists)
{
    return mmkv->getInt64(key, def, exists);
}

float DataSaveSpace::getFloatForKey(const std::string& key, float def, bool* exists) { return mmkv->getFloat(key, def, exists); }

double DataSaveSpace::getDoubleForKey(const std::string& key, double def, bool* exists)
{
    return mmkv->getDouble(key, def, exists);
}

std::string DataSaveSpace::getStringForKey(const std::string& key, const std::string& def, bool* exists)
{
    std::string value = def;
    bool found = mmkv->getString(key, value);
    if (exists)
        *exists = found;
    return value;
}

std::vector<std::string> DataSaveSpace::getVectorForKey(const std::string& key, const std::vector<std::string>& def, bool* exists)
{
    std::vector<std::string> value = def;
    bool found = mmkv->getVector(key, value);
    if (exists)
        *exists = found;
    return value;
}

std::string DataSaveSpace::getDataForKey(const std::string& key, const std::string& def, bool* exists)
{
    const std::string text = getStringForKey(key, def, exists);
    if (text.size() % 4 != 0)
        throw std::runtime_error("Invalid base64 encoded data - Size not divisible by 4");
    if (std::string_view(text).ends_with("==="))
        throw std::runtime_error("Invalid base64 encoded data - Found more than 2 padding signs");
    std::optional<vestra::Data> bytes = vestra::base64Decode(text);
    if (!bytes)
        throw std::runtime_error("Invalid base64 encoded data - Invalid character");
    return std::string(bytes->text());
}

template <typename T> bool DataSaveSpace::store(const std::string& key, const T& value)
{
    if (mmkv->set(key, value))
        return true;
    os::log(os::LogError, "data", "cannot store \"" + key + "\" in " + spaceId);
    return false;
}

bool DataSaveSpace::setBoolForKey(const std::string& key, bool value) { return store(key, value); }

bool DataSaveSpace::setIntegerForKey(const std::string& key, int32_t value) { return store(key, value); }

bool DataSaveSpace::setInt64ForKey(const std::string& key, int64_t value) { return store(key, value); }

bool DataSaveSpace::setFloatForKey(const std::string& key, float value) { return store(key, value); }

bool DataSaveSpace::setDoubleForKey(const std::string& key, double value) { return store(key, value); }

bool DataSaveSpace::setStringForKey(const std::string& key, const std::string& value) { return store(key, value); }

bool DataSaveSpace::setVectorForKey(const std::string& key, const std::vector<std::string>& value) { return store(key, value); }

bool DataSaveSpace::setDataForKey(const std::string& key, const char* text) { return store(key, vestra::base64Encode(text)); }

void DataSaveSpace::removeKey(const std::string& key) { mmkv->removeValueForKey(key); }

std::string DataSaveSpace::getFilesFolder() const { return documentPath.ends_with('/') ? documentPath : documentPath + "/"; }

void DataSaveSpace::addSearchPath(bool front) const { vestra::FileUtils::getInstance()->addSearchPath(getFilesFolder(), front); }

bool DataSaveSpace::persistFile(const std::string& name, const std::string& content)
{
    if (!os::replaceFile(getFilesFolder() + name, content))
        return false;
    fileNames.insert(name);
    return true;
}

bool DataSaveSpace::readFile(const std::string& name, std::string& content) const
{
    return os::readFile(getFilesFolder() + name, content);
}

bool DataSaveSpace::readPartialFile(const std::string& name, std::string& content, int64_t position, size_t length) const
{
    std::ifstream file(getFilesFolder() + name, std::ios::binary);
    if (!file)
        return false;
    file.seekg(position);
    content.resize(length);
    return static_cast<bool>(file.read(content.data(), static_cast<std::streamsize>(length)));
}

bool DataSaveSpace::removeFile(const std::string& name)
{
    bool removed = fs::remove(getFilesFolder() + name);
    fileNames.erase(name);
    return removed;
}

bool DataSaveSpace::persistFile(const std::string& name, const std::string& content, std::function<void(bool)> done)
{
    std::thread([path = getFilesFolder() + name, content, done = std::move(done), errand = os::Errand()] {
        errand.adopt();
        bool written = os::replaceFile(path, content);
        if (done)
            done(written);
    }).detach();
    fileNames.insert(name);
    return true;
}

bool DataSaveSpace::readFile(const std::string& name, std::function<void(const std::string&)> done) const
{
    std::thread([path = getFilesFolder() + name, done = std::move(done), errand = os::Errand()] {
        errand.adopt();
        std::string content;
        os::readFile(path, content);
        if (done)
            done(content);
    }).detach();
    return true;
}

// The write-ahead log is emptied into the file, since damage to the log would cost everything behind it without a sign.
bool DataSaveSpace::backupMMKV()
{
    return mmkv->set(backupNumberKey, mmkv->getInt64(backupNumberKey) + 1) && mmkv->sync() && mmkv->backup(backupFolder());
}

std::string DataSaveSpace::backupFolder() const { return Utils::joinPath({ mmkvPath, "backup" }); }

bool DataSaveSpace::restoreMMKV() { return hasBackup() && mmkv->restore(backupFolder()); }

bool DataSaveSpace::isLost() const { return !mmkv->isOpen(); }

// A backup in a folder that can't be read counts too, since it may be sound.
bool DataSaveSpace::hasBackup() const
{
    std::error_code error;
    return fs::exists(Utils::joinPath({ backupFolder(), spaceId }), error) || error;
}
