#include "src/tarvik_sdk/hot_update/instructions.h"

#include "platform/base/clock.h"
#include "platform/engine/file/user_defaults.h"
#include "platform/engine/net/transfer.h"
#include "src/tarvik_sdk/core/tarvik_sdk.h"
#include "src/tarvik_sdk/store/tarvik_user_data.h"

#include <fmt/core.h>
#include <random>

namespace HotUpdate {

using json11::Json;

// --- The request ------------------------------------------------------------------------------------------------------

int getRolloutID()
{
    vestra::UserDefaults* defaults = vestra::UserDefaults::getInstance();
    if (const int stored = defaults->getIntegerForKey(kRolloutIDKey, -1); stored >= 0 && stored <= 100)
        return stored;
    std::mt19937 generator(static_cast<uint32_t>(os::clock::wholeSeconds()));
    const int drawn = std::uniform_int_distribution(0, 99)(generator);
    defaults->setIntegerForKey(kRolloutIDKey, drawn);
    return drawn;
}

Json::object describePlayer()
{
    return {
        { "package_name", TarvikPlatform::getPackageName() },
        { "version", TarvikPlatform::getAppVersion() },
        { "current_level", TarvikUserData::getCurLevel() },
        { "rollout_id", getRolloutID() },
        { "crash_times", TarvikFile::getInstance()->getCrashTimes() },
        { "max_level", TarvikUserData::getMaxLevel() },
        { "random_uuid", TarvikUserData::getRandomUUID() },
        { "client_group", std::to_string(TarvikSdk::getInstance()->getUserGroup()) },
    };
}

Json::object getHotUpdateDefaultClientInfo(Json::object player, const LocalState& installed)
{
    Json::array patches, updates;
    for (const LocalPatchInfo& patch : installed.patches())
        patches.push_back(Json::object { { "id", patch.patchname() }, { "ver", static_cast<int>(patch.version()) } });
    for (const KVInfo& update : installed.kvinfos())
        updates.push_back(Json::object { { "id", update.id() } });
    player["applied_hotfix_patch_info"] = std::move(patches);
    player["applied_kv_update_info"] = std::move(updates);
    return player;
}

Json::object mergeJson(Json::object defaults, const Json::object& extra)
{
    for (const auto& [key, value] : extra)
        defaults[key] = value;
    return defaults;
}

Response requestWithRetry(const std::string& host, const SdkHttpUtils::HttpRequestConfig& config,
    const std::atomic<bool>& cancelled, const std::function<void(int seconds)>& wait)
{
    Response response;
    const vestra::Transfer transfer {
        .url = host + config.path,
        .method = "POST",
        .headers = config.headers,
        .body = config.body,
        .unpack = true,
        .connectSeconds = double(config.timeoutSec),
        .silentSeconds = double(config.timeoutSec),
        .allSeconds = 60,
        .cancelled = &cancelled,
        .receive = [&](int, std::string_view part, uint64_t) { return response.body += part, true; },
    };
    for (int attempt = 0, delay = config.retryDelaySec; attempt < config.retryCount && !cancelled; ++attempt, delay *= 2) {
        response = {};
        const vestra::Transfer::Result result = transfer.run();
        response.status = result.status;
        if (result.status == 200)
            break;
        if (result.status == 0)
            response.body = result.text;
        wait(delay);
    }
    return response;
}

// --- The answer -------------------------------------------------------------------------------------------------------

namespace {

void addAsset(PatchUpdateInfo& patch, const Json& item)
{
    AssetCommitState& asset = *patch.add_assetcommitstates();
    asset.set_operation(Add);
    asset.set_assetid(item["file_assetId"].string_value());
    asset.set_assetrelativepath(item["config_path"].string_value());
    asset.set_md5(item["md5"].string_value());
}

void removeAsset(PatchUpdateInfo& patch, const Json& item)
{
    AssetCommitState& asset = *patch.add_assetcommitstates();
    asset.set_operation(Remove);
    asset.set_assetrelativepath(item["config_path"].string_value());
}

void addDownloadInfo(PatchUpdateInfo& patch, const Json& item, bool isZip)
{
    AssetDownloadState& download = *patch.add_assetdownloadstates();
    download.set_md5(item["md5"].string_value());
    download.set_downloadurl(item["url"].string_value());
    download.set_expiretime(item["expiretime"].int_value());
    download.set_fileid(item["file_id"].string_value());
    download.set_iszip(isZip);
}

void processPatch(const Json& item, Progress& progress)
{
    PatchUpdateInfo& patch = *progress.run.add_patches();
    patch.set_fromversion(item["from_version"].int_value());
    patch.set_toversion(item["to_version"].int_value());
    patch.set_patchname(item["patch_name"].string_value());
    patch.set_patchfoldername(fmt::format("{}/{}___{}", progress.dataDir, patch.patchname(), patch.toversion()));
    if (patch.patchname().empty())
        return progress.run.set_lasterrormsg("补丁名为空");

    for (const Json& added : item["add"].array_items())
        addAsset(patch, added);
    for (const Json& deleted : item["delete"].array_items())
        removeAsset(patch, deleted);
    for (const Json& file : item["file_download_list"].array_items())
        addDownloadInfo(patch, file, false);
    for (const Json& archive : item["zip_download_list"].array_items())
        addDownloadInfo(patch, archive, true);
}

void processKeyValueUpdate(const Json& item, DownloadState& run)
{
    KVInfo& update = *run.add_kvinfos();
    update.set_id(item["id"].string_value());
    for (const Json& given : item["key_value"].array_items()) {
        LocalKeyValuePairs& pair = *update.add_kvpairs();
        pair.set_key(given["key"].string_value());
        pair.set_value(given["value"].string_value());
        pair.set_type(given["type"].string_value());
    }
}

}

std::optional<AskForUpdateConfig> processInstructions(const Json& instructions, Progress& progress)
{
    for (const Json& patch : instructions["patch"].array_items())
        processPatch(patch, progress);
    for (const Json& update : instructions["key_value"].array_items())
        processKeyValueUpdate(update, progress.run);

    const Json& upgrade = instructions["ask_upgrade_config"];
    if (upgrade.object_items().empty())
        return {};
    return AskForUpdateConfig { upgrade["is_force"].bool_value(), upgrade["url"].string_value(), upgrade["title"].string_value(),
        upgrade["msg"].string_value() };
}

}
