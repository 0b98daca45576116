// The one guild client of the process, made from the package's configuration and certificates when it is first needed.
#pragma once

namespace GuildSDK {
class GuildClient;
}

namespace grpc {
class Status;
}

namespace guild {

GuildSDK::GuildClient* getClientPtr();
int getErrorCodeByStatus(const grpc::Status& status); // for those who call the client themselves; 0 without a code

// The host calls this before main() ends. Otherwise OpenSSL frees itself at exit while gRPC's threads still use it.
void destroyClient();

}
