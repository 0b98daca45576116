// Shows made-up ads where the ad networks would show theirs, and reports what happens to them as a network does.
#pragma once

#include "src/kivutils/script_scene.h"

class AdScreen {
public:
    void showFullScreen(vestra::Node& stage, const std::string& adKey, bool isVideo);
    void showBanner(vestra::Node& stage, const std::string& adKey);
    void hideBanner(const std::string& adKey);

private:
    void closeFullScreen();

    kivutils::ScriptScene fullScreen, banner;
    vestra::Weak<vestra::Node> layer;
    std::string fullScreenKey, bannerKey;
};
