// The SDK's requests to the house-ad, report, level-statistics and retention servers.
#pragma once

#include "src/tarvik_sdk/report/report_client.h"

class TarvikNet : public tarvik::ReportClient {
public:
    static TarvikNet* getInstance();
    TarvikNet();

    // Before its end, the callback also hears texts such as "DOWNLOAD_PROGRESS42.50" when the file's length is known.
    bool downloadFile(
        const std::string& url, const std::string& storagePath, Callback callback, const std::string& unusedId = {});
};
