// The downloaded package of floor models and their parameters, "rc_config.zip". It is unpacked in its own folder, where its
// files take the place of those that came with the game. Engine thread only.
#pragma once

#include "platform/engine/net/downloader.h"
#include "platform/engine/object/callbacks.h"

namespace ad {

inline constexpr char dynamicAdFolder[] = "dynamic_ad/";

class ModelPackage {
public:
    using Text = const std::string&;

    // Whether the package with this digest is here already. If so, it has been unpacked again.
    static bool isDownLoadConfigExisting(Text md5);

    // `done` hears whether the package was downloaded, verified and unpacked. A later start drops it without a call.
    void startDownloadRCConfigFile(Text url, Text md5, std::function<void(bool)> done);

private:
    static bool install(const vestra::DownloadTask& task);
    static bool _unzipFile(Text path);

    std::unique_ptr<vestra::Downloader> downloader;
};

}
