/*
 * Registers the groups of answers on one backend, then adds the guild server and gives back a
 * reference to it, which the host hands on to scripted play.
 */
#include "app/host/backend_services.h"

#include "app/backend/answers/ad_servers.h"
#include "app/backend/answers/cloud_log_answers.h"
#include "app/backend/answers/files.h"
#include "app/backend/answers/fixed_answers.h"
#include "app/backend/answers/sample_patch.h"
#include "app/backend/guild/guild_server.h"

backend::GuildServer& addAllServices(backend::Backend& backend)
{
    // The program lies in build/<preset>/programs/, and the content tool puts the servers' files into build/outside/.
    const auto files = std::filesystem::canonical("/proc/self/exe").parent_path().parent_path().parent_path() / "outside";
    backend::serveFixedAnswers(backend);
    backend::serveAds(backend);
    backend::serveCloudLog(backend);
    backend::serveFiles(backend, files);
    backend::serveSamplePatch(backend, files);
    return backend::GuildServer::addTo(backend);
}
