// The servers that the stand-in plays for a whole game. A new one gets its line in backend_services.cpp.
#pragma once

namespace backend {
class Backend;
class GuildServer;
}

backend::GuildServer& addAllServices(backend::Backend& backend);
