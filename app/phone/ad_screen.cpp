/*
 * Plays ads as scripted scenes over the given stage and reports their events through the game's
 * own Java class. There is at most one full-screen ad and one banner at a time. The full-screen ad
 * reports when it is shown, clicked, watched and closed, the banner only clicks.
 */
#include "app/phone/ad_screen.h"

#include "app/phone/modal_layer.h"
#include "platform/engine/java/jni.h"

#include <limits>

namespace {

void sendAdEvent(const std::string& adKey, const char* event)
{
    vestra::jni::callStatic<void>("com/facebook/appevents/a/AdUtils", "send", adKey, event);
}

void followAd(const std::string& adKey)
{
    sendAdEvent(adKey, "clicked");
    vestra::jni::callStatic<void>("standin/Screen", "showNotice", "store", "com.example.advertised");
}

}

void AdScreen::showFullScreen(vestra::Node& stage, const std::string& adKey, bool isVideo)
{
    // Must come before the new key is stored, since closing reports the old one.
    closeFullScreen();
    fullScreenKey = adKey;
    ModalLayer* modal = ModalLayer::openOver(stage);
    modal->onBack = [this] { closeFullScreen(); };
    layer = modal;
    fullScreen = kivutils::ScriptScene::open(modal, isVideo ? "phone_ad_video.quendo" : "phone_ad_interstitial.quendo",
        {
            { "install", [adKey] { followAd(adKey); } },
            { "watched", [adKey] { sendAdEvent(adKey, "reward"); } },
            { "close_ad", [this] { closeFullScreen(); } },
        });
    // The layer is already open here and has to go again; this reports "closed" without "shown".
    if (!fullScreen)
        return closeFullScreen();
    sendAdEvent(adKey, "shown");
    fullScreen.run("run");
}

void AdScreen::closeFullScreen()
{
    // Emptying the field first makes a second call return early, and the reference keeps the node
    // alive until it is removed.
    const vestra::RefPtr<vestra::Node> open = std::exchange(layer, nullptr).get();
    if (!open)
        return;
    fullScreen.close();
    open->removeFromParent();
    sendAdEvent(fullScreenKey, "closed");
}

void AdScreen::showBanner(vestra::Node& stage, const std::string& adKey)
{
    // An open banner stays and takes over the new key, which its button reads when pressed.
    bannerKey = adKey;
    if (banner)
        return;
    banner = kivutils::ScriptScene::open(&stage, "phone_ad_banner.quendo",
        {
            { "install", [this] { followAd(bannerKey); } },
            { "close_banner", [this] { banner.close(); } },
        });
    if (banner) // Only the phone's other windows lie above it.
        banner.node()->setLocalZOrder(std::numeric_limits<int>::max() - 1);
}

void AdScreen::hideBanner(const std::string& adKey)
{
    if (adKey == bannerKey)
        banner.close();
}
