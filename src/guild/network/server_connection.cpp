/*
 * Makes the guild client at the first getClientPtr() and gives the same one to later callers. The
 * server's address, name and certificates are read at that moment only, and the player's id
 * follows as soon as there is one. destroyClient() drops the client, so pointers handed out before
 * it must not be used after it.
 */
#include "src/guild/network/server_connection.h"

#include "platform/base/singleton.h"
#include "platform/engine/file/file_utils.h"
#include "src/guild/data/data_manager.h"
#include "src/guild/network/net_work_center.h"
#include "src/guild_sdk/guild_client.h"
#include "src/kiv_core/formats/lib_csv.h"
#include "src/tarvik_sdk/bridge/tarvik_platform.h"

#include <grpcpp/support/status.h>

namespace guild {

namespace {

// The flag belongs to the client: both are reset together, so a new client is given the id again.
struct ServerConnection {
    std::unique_ptr<GuildSDK::GuildClient> client;
    bool isUserIdHanded = false;
};

GuildSDK::ClientConfig readClientConfig(bool isForTestServer)
{
    zaroz::LibCsv servers;
    servers.setUp({ .path = "公会服务器配置.csv" });
    servers.read();
    const vestra::FileUtils* files = vestra::FileUtils::getInstance();
    return {
        .target = servers.getString(isForTestServer ? "测试服地址" : "正式服地址", "值"),
        .serviceName = servers.getString(isForTestServer ? "测试服名" : "正式服名", "值"),
        .pemRootCerts = files->getStringFromFile("ca-cert.pem"),
        .pemCertChain = files->getStringFromFile("client-cert.pem"),
        .pemPrivateKey = files->getStringFromFile("client-key.pem"),
    };
}

}

GuildSDK::GuildClient* getClientPtr()
{
    auto& [client, isUserIdHanded] = *os::singleton<ServerConnection>();
    if (!client) {
        client = std::make_unique<GuildSDK::GuildClient>(readClientConfig(NetWorkCenter::getInstance()->isDebugMode()));
        client->setClientVersion(std::to_string(TarvikPlatform::getAppVersion()));
    }
    const std::string& userId = DataManager::getInstance()->getSelfData()->user_id;
    // The test for an empty id comes first, so a call without an id does not use up the flag and a
    // later one can still hand it over.
    if (!userId.empty() && !std::exchange(isUserIdHanded, true))
        client->setUserId(userId);
    return client.get();
}

int getErrorCodeByStatus(const grpc::Status& status) { return getErrorCodeByErrorMsg(status.error_message()); }

void destroyClient() { *os::singleton<ServerConnection>() = {}; }

}
