// Leads what the game reports to the SDK's analytics and statistics.
#pragma once

namespace z5 {

void registerSdkReports(); // A service that is registered already stays.

}
