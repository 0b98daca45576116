#include "src/kiv_core/storage/data_save.h"

#include "platform/base/log.h"
#include "platform/engine/file/file_utils.h"
#include "platform/store/store.h"
#include "src/kiv_core/storage/folders.h"

#include <algorithm>
#include <filesystem>

namespace fs = std::filesystem;

namespace {

constexpr char defaultName[] = "vestra_data_default";
constexpr char allNamesKey[] = "__vestradata__all_space__";
constexpr char convertedKey[] = "old_data_converted";

}

DataSave* DataSave::getInstance()
{
    static auto* instance = new DataSave;
    return instance;
}

DataSave::DataSave()
{
    kv::initialize(Utils::getRootDir());
    finishInterruptedImport();
    _initializeDefaultSpaces();
    _startCleanDropedData();
    oldDataConverted = defaultLocalSpace->getBoolForKey(convertedKey, false);
    syncConfig = DataSyncConfig(vestra::FileUtils::getInstance()->getStringFromFile("data_sync_config.json"));
    try {
        tryConvertOldData(syncConfig, false);
    } catch (const std::exception& error) { // the next start goes on with the files that are left
        os::log(os::LogError, "data", std::string("old files not taken over: ") + error.what());
    }
}

void DataSave::_initializeDefaultSpaces()
{
    if (!defaultLocalSpace)
        defaultLocalSpace = localSpaces[defaultName] = std::make_shared<DataSaveSpace>(defaultName, false);
    defaultSyncSpace = syncSpaces[defaultName] = std::make_shared<DataSaveSpace>(defaultName, true);
    localSpaceNames = defaultLocalSpace->getVectorForKey(allNamesKey, {});
    syncSpaceNames = defaultSyncSpace->getVectorForKey(allNamesKey, {});
    recordName(defaultName, false);
    recordName(defaultName, true);
    defaultLocalSpace->addSearchPath(true);
    defaultSyncSpace->addSearchPath(true); // looked in first
}

void DataSave::recordName(const std::string& name, bool isSync)
{
    std::vector<std::string>& names = isSync ? syncSpaceNames : localSpaceNames;
    if (std::ranges::find(names, name) != names.end())
        return;
    names.push_back(name);
    (isSync ? defaultSyncSpace : defaultLocalSpace)->setVectorForKey(allNamesKey, names);
}

DataSaveSpace* DataSave::SyncSpace(const std::string& name, const std::string& cryptKey)
{
    return name.empty() ? defaultSyncSpace.get() : _tryInitSpace(name, true, cryptKey);
}

DataSaveSpace* DataSave::InsyncSpace(const std::string& name, const std::string& cryptKey)
{
    return name.empty() ? defaultLocalSpace.get() : _tryInitSpace(name, false, cryptKey);
}

DataSaveSpace* DataSave::_tryInitSpace(const std::string& name, bool isSync, const std::string& cryptKey)
{
    std::shared_ptr<DataSaveSpace>& space = (isSync ? syncSpaces : localSpaces)[name];
    if (!space) {
        space = std::make_shared<DataSaveSpace>(name, cryptKey, isSync);
        recordName(name, isSync);
    }
    return space.get();
}

std::string DataSave::getSyncDir() const { return Utils::getSyncDir(); }

void DataSave::backupSpaces()
{
    for (const Spaces* spaces : { &syncSpaces, &localSpaces }) {
        for (const auto& [name, space] : *spaces)
            space->backupMMKV();
    }
}

void DataSave::tryConvertOldData(const DataSyncConfig& config, bool force)
{
    if ((force || (config.enableOldDataConvert && !oldDataConverted)) && !converting.exchange(true))
        _convertOldData(config);
}

void DataSave::_convertOldData(const DataSyncConfig& config)
{
    moveOldFiles(vestra::FileUtils::getInstance()->getPlatformWritablePath(), [&](const std::string& relativePath) {
        return (config.staysLocal(relativePath) ? defaultLocalSpace : defaultSyncSpace)->getFilesFolder();
    });
    oldDataConverted = defaultLocalSpace->setBoolForKey(convertedKey, true);
}

bool DataSave::_checkOldKVNoNeedSync(const std::string& key) const
{
    return noSyncKeys.contains(key)
        || std::ranges::any_of(noSyncKeyPatterns, [&](const std::regex& pattern) { return std::regex_match(key, pattern); });
}

DataSaveSpace* DataSave::spaceForOldKey(const std::string& key)
{
    return (_checkOldKVNoNeedSync(key) ? defaultLocalSpace : defaultSyncSpace).get();
}

bool DataSave::convertKVInt(const std::string& key, int value) { return spaceForOldKey(key)->setIntegerForKey(key, value); }

bool DataSave::convertKVBool(const std::string& key, bool value) { return spaceForOldKey(key)->setBoolForKey(key, value); }

bool DataSave::convertKVFloat(const std::string& key, float value) { return spaceForOldKey(key)->setFloatForKey(key, value); }

bool DataSave::convertKVDouble(const std::string& key, double value) { return spaceForOldKey(key)->setDoubleForKey(key, value); }

bool DataSave::convertKVString(const std::string& key, const std::string& value)
{
    return spaceForOldKey(key)->setStringForKey(key, value);
}
