/*
 * Offers one hot update to a client that has reached the level for it and does not report it as
 * applied. The decision rests on the request alone, so no record of clients is kept, and the offer
 * stops once the client lists this patch and version. The same handler serves both paths and
 * answers "{}" when there is nothing to offer.
 */
#include "app/backend/answers/sample_patch.h"

#include "app/backend/answers/files.h"
#include "app/backend/backend.h"
#include "platform/base/json.h"
#include "platform/engine/file/encoding.h"

#include <algorithm>

namespace backend {

namespace {

using json11::Json;

constexpr char patchName[] = "festival";
constexpr char patchArchive[] = "festival.zip";
constexpr char homeBackdrop[] = "Z5P_主页模块_bg_start.webp";
// A client that lists version 1 would be due again if this became 2, since isDue() compares both
// the id and the version.
constexpr int patchVersion = 1;
constexpr int firstLevelWithPatch = 3;

bool isDue(const Json& client)
{
    const auto isThisPatch = [](const Json& patch) { return patch["id"] == patchName && patch["ver"] == patchVersion; };
    // A missing level, or a body that does not parse, counts as level 0 and is not due.
    return client["max_level"].int_value() >= firstLevelWithPatch
        && std::ranges::none_of(client["applied_hotfix_patch_info"].array_items(), isThisPatch);
}

Json offer(const std::string& md5)
{
    const Json::object archive { { "url", std::string(filesAddress) + patchArchive }, { "file_id", patchArchive },
        { "md5", md5 } };
    const Json::object backdrop { { "file_assetId", homeBackdrop }, { "config_path", std::string("/") + homeBackdrop } };
    const Json::object patch { { "patch_name", patchName }, { "from_version", 0 }, { "to_version", patchVersion },
        { "zip_download_list", Json::array { archive } }, { "add", Json::array { backdrop } } };
    // The game reports a completed update only when it held a key-value update.
    const Json::object pair { { "key", "festival_version" }, { "value", std::to_string(patchVersion) }, { "type", "int" } };
    const Json::object update { { "id", patchName }, { "key_value", Json::array { pair } } };
    return Json::object { { "patch", Json::array { patch } }, { "key_value", Json::array { update } } };
}

}

void serveSamplePatch(Backend& backend, const std::filesystem::path& files)
{
    const auto answer = [archive = files / patchArchive](const Request& request) {
        std::string error;
        // The digest is taken from the file at each due request, so it follows an archive that is
        // replaced while the server runs.
        const std::string md5 = isDue(Json::parse(request.body, error)) ? vestra::md5OfFile(archive) : "";
        return Answer { .body = md5.empty() ? "{}" : offer(md5).dumpCompact() };
    };
    backend.http().serve("/hot-update/OnStart", answer);
    backend.http().serve("/hot-update/Normal", answer);
}

}
