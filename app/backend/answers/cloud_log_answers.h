// The token service and the logging service of the cloud log.
#pragma once

namespace backend {

class Backend;

void serveCloudLog(Backend& backend);

}
