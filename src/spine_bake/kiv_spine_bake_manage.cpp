/*
 * Keeps baked files and their animations by key and reads them in two steps. A load, at once or on
 * the loader thread, brings in a file's index, and its bytes too unless parts are to come through
 * Java. getAnimateByName later parses one animation from its place in the index and caches the
 * model. The loader hands its results to the engine thread, so the two maps need no lock, while
 * the mutex covers the queue and the stop flag. Recorded models go into the same map of models,
 * which endBakeSaveToFile writes out.
 */
#include "src/spine_bake/kiv_spine_bake_manage.h"

#include "platform/base/log.h"
#include "platform/engine/action/scheduler.h"
#include "platform/engine/file/file_utils.h"
#include "platform/engine/java/jni.h"
#include "platform/engine/scene/config.h"
#include "src/spine_bake/spine_bake.pb.h"

#include <filesystem>

using vestra::Data;
using vestra::FileUtils;
using vestra::VestraConfig;
namespace jni = vestra::jni;

static KivSpineBakeManage* instance = nullptr;
static const char* const reader = "org/vestra/lib/BinaryFileUtils";

KivSpineBakeManage* KivSpineBakeManage::getInstance()
{
    if (!instance)
        instance = new KivSpineBakeManage;
    return instance;
}

void KivSpineBakeManage::destoryInstance()
{
    delete instance;
    instance = nullptr;
}

// Stops the loader before the members it uses are destroyed. Requests still queued are dropped,
// but a file being read is finished first, so this can block for that long.
void KivSpineBakeManage::_release()
{
    if (!loader.joinable())
        return;
    {
        // Set under the lock, or the loader could test the flag, miss the change and then sleep
        // through the notification.
        std::lock_guard lock(mutex);
        stopping = true;
    }
    wake.notify_one();
    loader.join();
    // The thread is gone, so no lock is needed; cleared so that a new loader would not quit at
    // once.
    stopping = false;
}

std::string KivSpineBakeManage::pathOf(const std::string& key, const std::string& folder)
{
    return folder.empty() ? FileUtils::getInstance()->fullPathForFilename(key + ".rb") : folder + key + ".rb";
}

// --- Files ------------------------------------------------------------------------------------------------------------

KivSpineBakeManage::Index KivSpineBakeManage::parseIndex(const uint8_t* bytes, size_t length, int64_t indexOffset)
{
    KivSpineBakeProto::BakeDataIndex message;
    Index index;
    if (!message.ParseFromArray(bytes, static_cast<int>(length)))
        return index;
    for (const auto& [name, place] : message.dataindex()) {
        // Subtracting cannot overflow here, as adding offset and size could. With the index at
        // 140, an entry at 100 may have 40 bytes; one with 50 would run into the index and is left
        // out.
        if (place.offset() >= 0 && place.offset() <= indexOffset && place.size() <= indexOffset - place.offset())
            index[name] = { place.offset(), place.size() };
    }
    return index;
}

KivSpineBakeManage::Content KivSpineBakeManage::_parseProtoData(const std::string& path, bool useBridge)
{
    Content content { path, useBridge, {}, {} };
    if (useBridge) {
        const jni::Method ends = jni::findStatic(reader, "getLastTwoIntegers", "(Ljava/lang/String;)[I");
        std::vector<int> place;
        if (ends) {
            const jni::LocalRef<jstring> name(jni::fromText(path));
            const jni::LocalRef<> numbers(ends.env->CallStaticObjectMethod(ends.type, ends.id, name.get()));
            if (!jni::clearException(ends.env) && numbers)
                place = jni::toInts(static_cast<jintArray>(numbers.get()));
        }
        // The first number is where the index starts, the second its length. With fewer numbers,
        // or a read of another length, the index stays empty.
        if (place.size() >= 2) {
            os::log(os::LogDebug, "guild_test android info", std::to_string(place[0]) + ", " + std::to_string(place[1]));
            const Data bytes = jni::callStatic<Data>(reader, "loadData", path, place[0], place[1]);
            if (place[1] > 0 && bytes.getSize() == static_cast<size_t>(place[1]))
                content.index = parseIndex(bytes.getBytes(), bytes.getSize(), place[0]);
        }
        // With the cache on, the whole file is kept as well and getAnimateByName cuts from memory;
        // otherwise bytes stays empty and each animation is fetched through Java.
        if (VestraConfig::isCharacterRbCache())
            content.bytes = FileUtils::getInstance()->getDataFromFile(path);
        return content;
    }

    content.bytes = FileUtils::getInstance()->getDataFromFile(path);
    constexpr size_t trailer = 8;
    if (content.bytes.getSize() < trailer)
        return content;
    const uint8_t* end = content.bytes.getBytes() + content.bytes.getSize();
    auto numberAt = [](const uint8_t* at) { return at[0] | at[1] << 8 | at[2] << 16 | static_cast<uint32_t>(at[3]) << 24; };
    // The file ends in two little-endian 32-bit numbers, offset and length of the index. They are
    // held in 64 bits so that their sum cannot wrap: in a file of 1000 bytes, offset 900 allows a
    // length up to 92.
    const uint64_t offset = numberAt(end - 8), length = numberAt(end - 4);
    if (length <= INT32_MAX && offset + length <= content.bytes.getSize() - trailer)
        content.index = parseIndex(content.bytes.getBytes() + offset, length, static_cast<int64_t>(offset));
    return content;
}

void KivSpineBakeManage::loadAnimationFile(const std::string& key, const std::string& folder, bool useBridge)
{
    if (models.contains(key) || contents.contains(key))
        return;
    // The entry is made even if there is no file, so later loads of a missing key return at once
    // instead of searching again.
    models[key];
    const std::string path = pathOf(key, folder);
    if (FileUtils::getInstance()->isFileExist(path))
        contents[key] = _parseProtoData(path, useBridge);
}

void KivSpineBakeManage::loadAnimationFileAsync(const std::string& key, const std::string& folder, bool useBridge)
{
    if (models.contains(key) || contents.contains(key))
        return;
    const std::string path = pathOf(key, folder);
    if (!FileUtils::getInstance()->isFileExist(path))
        return;
    {
        // A key is not marked as known until its result arrives, so the same file may be queued
        // twice; the later result is then dropped.
        Request request { key, path, useBridge, os::Errand() };
        std::lock_guard lock(mutex);
        requests.push_back(std::move(request));
    }
    if (!loader.joinable())
        loader = std::thread([this] { _readAnimationFileInThread(); });
    // Wakes a loader that already waits. One just started finds the request through its wait
    // condition, even if this comes too early.
    wake.notify_one();
}

void KivSpineBakeManage::_readAnimationFileInThread()
{
    while (true) {
        std::unique_lock lock(mutex);
        wake.wait(lock, [this] { return stopping || !requests.empty(); });
        if (stopping)
            return;
        const Request request = std::move(requests.front());
        requests.pop_front();
        // Reading happens without the lock, so the engine thread can queue more files meanwhile.
        lock.unlock();

        auto content = std::make_shared<Content>(_parseProtoData(request.path, request.useBridge));
        // Nothing could be read, so the key stays unknown and may be requested again.
        if (content->bytes.isNull() && content->index.empty())
            continue;
        // The maps belong to the engine thread. The manager may be gone by the time this runs,
        // hence the comparison with the current instance before a member is touched.
        vestra::runOnEngineThread([this, key = request.key, content] {
            if (instance != this)
                return;
            models[key];
            contents.emplace(key, std::move(*content)); // one that came earlier stays
        });
    }
}

// --- Animations -------------------------------------------------------------------------------------------------------

KivSpineBakeManage::Model KivSpineBakeManage::getAnimateByName(const std::string& key, const std::string& name)
{
    // A released key has no table here and gives null, although its content is still held.
    const auto table = models.find(key);
    if (table == models.end())
        return nullptr;
    if (const auto known = table->second.find(name); known != table->second.end())
        return known->second;
    const auto file = contents.find(key);
    if (file == contents.end())
        return nullptr;
    const Content& content = file->second;
    const auto entry = content.index.find(name);
    if (entry == content.index.end())
        return nullptr;

    const auto [offset, size] = entry->second;
    KivSpineBakeProto::KivAnimationBakeModel message;
    bool parsed = false;
    if (!content.bytes.isNull()) {
        const auto length = static_cast<int64_t>(content.bytes.getSize());
        // The place comes from the file, so it is checked against the bytes at hand before the
        // pointer is moved; the parser takes its length as an int.
        const bool isInside = offset >= 0 && size >= 0 && size <= INT32_MAX && offset <= length && size <= length - offset;
        parsed = isInside && message.ParseFromArray(content.bytes.getBytes() + offset, static_cast<int>(size));
    } else if (content.throughBridge && !VestraConfig::isCharacterRbCache()) {
        const auto start = static_cast<int>(offset), count = static_cast<int>(size);
        const Data bytes = jni::callStatic<Data>(reader, "loadData", content.path, start, count);
        parsed = bytes.getSize() == static_cast<size_t>(size) && message.ParseFromArray(bytes.getBytes(), count);
        if (!parsed)
            os::log(os::LogDebug, "guild_test", "android getAnimationByName model_pb失败");
    }
    if (!parsed)
        return nullptr;

    auto model = std::make_shared<KivAnimationBakeModel>("", name);
    spine::KivBakeSpineIO::getInstance()->readAnimationBakeModel(message, *model);
    // A failure is not remembered: the next call for this name parses again.
    if (!model->isSound())
        return nullptr;
    table->second[name] = model;
    return model;
}

// Appends the names in the file's index, in no particular order and without parsing anything.
// Recorded animations are not among them.
void KivSpineBakeManage::fetchAnimations(const std::string& key, std::vector<std::string>& names) const
{
    const auto file = contents.find(key);
    if (file == contents.end())
        return;
    for (const auto& [name, place] : file->second.index)
        names.push_back(name);
}

// The content stays in place, and that makes the release last: a later load finds it and returns
// early.
void KivSpineBakeManage::releaseAimationFile(const std::string& key) { models.erase(key); }

// --- Recording --------------------------------------------------------------------------------------------------------

void KivSpineBakeManage::setCurrentAnimationBakeModel(const std::string& name, const Model& model)
{
    if (model)
        models[bakeKey].emplace(name, model);
}

void KivSpineBakeManage::endBakeSaveToFile(const std::string& folder)
{
    const std::filesystem::path place = std::filesystem::absolute(folder + "/");
    FileUtils::getInstance()->createFolder(place);
    for (const auto& [key, animations] : models) {
        // Animations recorded before startBake gave a key sit under the empty one and are not
        // written.
        if (!key.empty())
            spine::KivBakeSpineIO::getInstance()->write(place.string() + key + ".rb", animations);
    }
}
