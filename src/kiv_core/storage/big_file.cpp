#include "src/kiv_core/storage/big_file.h"

#include "platform/base/log.h"
#include "platform/engine/file/file_utils.h"
#include "platform/engine/java/jni.h"

#include <array>
#include <numeric>

namespace {

constexpr std::string_view indexName = "bin/Data/mainData";
constexpr std::string_view packageRoot = "assets/";

}

void packCipher(uint8_t* bytes, size_t length, std::string_view key)
{
    if (key.empty())
        return;
    std::array<uint8_t, 256> state;
    std::iota(state.begin(), state.end(), 0);
    uint8_t j = 0;
    for (size_t i = 0; i < state.size(); ++i) {
        j += state[i] + static_cast<uint8_t>(key[i % key.size()]);
        std::swap(state[i], state[j]);
    }
    // RC4 would begin with j = 0 and with state 1.
    for (size_t n = 0; n < length; ++n) {
        uint8_t& x = state[n % 256];
        j += x;
        std::swap(x, state[j]);
        bytes[n] ^= state[static_cast<uint8_t>(x + state[j])];
    }
}

BigFile* BigFile::getInstance()
{
    if (!inited) {
        s_sharedBigFile = new BigFile(false);
        inited = true;
        auto* files = vestra::FileUtils::getInstance();
        files->setPathHook(
            [](std::string& folder, std::string& file) { s_sharedBigFile->targetFileNameFromDirAndFile(folder, file); });
        files->setReadHook([](const std::string& fullPath, const std::function<vestra::Data()>& readStored) {
            return s_sharedBigFile->read(fullPath, readStored);
        });
    }
    return s_sharedBigFile;
}

BigFile::BigFile(bool cacheEnabled) : cacheEnabled(cacheEnabled)
{
    auto* files = vestra::FileUtils::getInstance();
    packPresent = files->isFileExist(std::string(indexName)); // most packages have none: nothing to report
    if (packPresent)
        packPath = files->fullPathForFilename(std::string(indexName));
    if (size_t found = packPath.find(indexName); found != std::string::npos)
        confFileRoot = packPath.substr(0, found);
    setupPackName();
    setupConfFileRoot();
}

void BigFile::setupPackName() { packageName = vestra::jni::packageName(); }

void BigFile::setupConfFileRoot()
{
    if (!packPresent)
        return;
    vestra::Data bytes = vestra::FileUtils::getInstance()->getDataFromFile(packPath);
    rc4_crypt(bytes.getBytes(), bytes.getSize());
    std::string error;
    json11::Json index = json11::Json::parse(std::string(bytes.text()), error);
    if (!error.empty())
        os::log(os::LogError, "pack", packPath + " is damaged or of another package: " + error);
    pathMap = index["path"];
    decodeMap = index["decode"];
}

void BigFile::targetFileNameFromDirAndFile(std::string& folder, std::string& file) const
{
    const std::string joined = folder + file;
    if (joined.size() < packageRoot.size())
        return;
    const json11::Json& entry = pathMap[joined.substr(packageRoot.size())];
    if (entry.is_null())
        return;
    const std::string stored = std::string(packageRoot) + entry["fileName"].string_value();
    size_t nameStart = stored.rfind('/') + 1;
    folder = stored.substr(0, nameStart);
    file = stored.substr(nameStart);
}

bool BigFile::needDecode(const std::string& fullPath) const
{
    return packPresent && fullPath.find(confFileRoot) != std::string::npos
        && !decodeMap[fullPath.substr(confFileRoot.size())].is_null();
}

vestra::Data BigFile::read(const std::string& fullPath, const std::function<vestra::Data()>& readStored)
{
    if (!needDecode(fullPath))
        return readStored();
    if (vestra::Data cached = getDataFromCache(fullPath); !cached.isNull())
        return cached;
    vestra::Data content = readStored();
    rc4_crypt(content.getBytes(), content.getSize());
    saveDataToCache(fullPath, content);
    return content;
}

vestra::Data BigFile::getDataFromCache(const std::string& fullPath)
{
    std::lock_guard lock(cacheMutex);
    auto found = dataCache.find(fullPath);
    return found != dataCache.end() ? found->second : vestra::Data();
}

void BigFile::saveDataToCache(const std::string& fullPath, const vestra::Data& content)
{
    std::lock_guard lock(cacheMutex);
    if (cacheEnabled)
        dataCache[fullPath] = content;
}

void BigFile::clearDataCache()
{
    std::lock_guard lock(cacheMutex);
    dataCache.clear();
}
