// The one guild client of the process, made from the package's configuration and certificates when it is first needed.
#pragma once

namespace GuildSDK {
class GuildClient;
}

namespace guild {

GuildSDK::GuildClient* getClientPtr();

// The host calls this before main() ends. Otherwise OpenSSL frees itself at exit while gRPC's threads still use it.
void destroyClient();

}
