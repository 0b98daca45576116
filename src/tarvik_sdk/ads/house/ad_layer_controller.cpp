/*
 * Runs one house ad at a time, from the request to the closing report. The ways to open an ad
 * store the list, the unit and the index, and a short timer then calls open, which swaps the old
 * layer and its resources for the new ones. Showing, clicking and closing are reported to the list
 * and, if there is one, to the unit; without a unit the game hears of opening and closing. The
 * shared members describe the current ad, so resources have to be released before they are
 * replaced.
 */
#include "src/tarvik_sdk/ads/house/ad_layer_controller.h"

#include "platform/base/singleton.h"
#include "platform/engine/device/audio_engine.h"
#include "platform/engine/file/file_utils.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/scene/scene.h"
#include "platform/engine/texture/sprite_frame_cache.h"
#include "platform/engine/texture/texture_cache.h"
#include "src/tarvik_sdk/ads/ad_timing.h"
#include "src/tarvik_sdk/ads/ad_utils.h"
#include "src/tarvik_sdk/ads/house/ad_adapter_tarvik.h"
#include "src/tarvik_sdk/ads/house/house_ad_controllers.h"
#include "src/tarvik_sdk/ads/house/interstitial_layer.h"
#include "src/tarvik_sdk/core/tarvik_sdk.h"

using vestra::Director;
using vestra::FileUtils;
using vestra::SpriteFrameCache;

namespace {

// Used for ads without a unit, since a unit gets callbacks of its own. The flag is set even when
// the game has no delegate.
void tellGame(bool isOpen)
{
    ad::AdConditionGameResume::shared()->_isHouseAdShowing = isOpen;
    if (TarvikDelegate* game = TarvikSdk::getInstance()->getTarvikDelegate())
        isOpen ? game->tarvikInterstitialAdOpen() : game->tarvikInterstitialAdClose();
}

}

KivAdLayerController* KivAdLayerController::getInstance() { return os::singleton<KivAdLayerController>(); }

// --- Opening ----------------------------------------------------------------------------------------------------------

void KivAdLayerController::openInterstitialAdLayer(TarvikAd* newList, int newIndex, ad::AdAdapterTarvik* newUnit)
{
    list = newList;
    unit = newUnit;
    changeInterstitialAdIndexLayer(newIndex);
}

void KivAdLayerController::openCallbackAdLayer(const std::string& position)
{
    if (!TarvikAdController::getInstance()->isHasAd(position))
        return;
    TarvikInterstitialAd* found = TarvikAdController::getInstance()->getTarvikInterstitialAd(position);
    openInterstitialAdLayer(found, found->getCurShowAdIndex(), nullptr);
}

void KivAdLayerController::openIconAdLayer()
{
    if (const TarvikIconAdController* icon = TarvikIconAdController::getInstance(); icon->getTarvikAd())
        openInterstitialAdLayer(icon->getTarvikAd(), icon->getCurShowAdIndex(), nullptr);
}

void KivAdLayerController::openTableViewAdLayer(int iconNumber)
{
    TarvikAd* games = TarvikTableViewAdController::getInstance()->getTarvikAd();
    const auto icons = games ? games->getIconPloxPathArray() : std::vector<IconPloxPathData>();
    // The icon's position and the ad's index can differ: with icons for ads 0, 2 and 5, icon
    // number 1 opens ad 2. A number outside the icons opens nothing.
    if (iconNumber >= 0 && iconNumber < std::ssize(icons))
        openInterstitialAdLayer(games, icons[iconNumber].adIndex, nullptr);
}

void KivAdLayerController::changeInterstitialAdIndexLayer(int newIndex)
{
    constexpr float delay = 0.1F; // The touch that asked for it has ended by then.
    index = newIndex;
    opening.after(delay, [this] { open(); });
}

void KivAdLayerController::open()
{
    constexpr int aboveTheGame = 999999;
    const bool wasOpen = layer.get();
    // Must come before the new resources are assigned, because it releases whatever `resources`
    // holds at that moment.
    removeLayer();
    vestra::Scene* stage = Director::getInstance()->getRunningScene();
    resources = list && stage ? list->getAdResData(index) : std::nullopt;
    if (resources) {
        cacheAdRes();
        layer = KivInterstitialAdLayer::load();
    }
    // If an ad was open, its display has been reported already, so the failure has to end in a
    // close report. Otherwise nothing has been shown, and giveUp tells the unit that the show
    // failed.
    if (!layer)
        return wasOpen ? closeInterstitial() : giveUp();
    showInterstitial();
    stage->addChild(layer.get(), aboveTheGame);
    ad::reports().onInternalAdInterstitialShow(list->getAdPlacementId(), list->getAdPlacementIdByMapIndex(index), index);
}

void KivAdLayerController::giveUp()
{
    // The bundle may have been cached before its layer failed to load.
    removeAdRes();
    if (list) // The next show tries the next ad.
        list->closeAd();
    if (unit)
        unit->failShow("Tarvik layer cannot be built");
}

// --- Reports ----------------------------------------------------------------------------------------------------------

void KivAdLayerController::showInterstitial()
{
    // A switch to another ad of the list comes through here again without a close report in
    // between, so one close can follow several displays.
    list->showAd(index);
    if (unit)
        unit->sdkCallbackOnAdShow();
    else
        tellGame(true);
    ad::AdUtils::shared()->getBannerAdUtils()->_setHide();
}

void KivAdLayerController::clickInterstitial()
{
    if (list)
        list->clickAd(index);
    if (unit)
        unit->sdkCallbackOnAdClicked();
}

// The report comes last, because the game may open the next ad in it.
void KivAdLayerController::closeInterstitial()
{
    // Without this, a switch that is still waiting for its delay would open an ad after the close.
    opening.cancel();
    removeLayer();
    if (list)
        list->closeAd();
    ad::AdUtils::shared()->getBannerAdUtils()->_setShow();
    if (unit)
        unit->sdkCallbackOnAdClosed();
    else
        tellGame(false);
}

void KivAdLayerController::removeLayer()
{
    // The member is cleared before the node leaves its parent, so code that runs during the
    // removal no longer finds a layer here. The local reference keeps the node alive through the
    // call and is gone before the resources are released, which the layer may be using.
    if (const vestra::RefPtr<vestra::Node> shown = std::exchange(layer, nullptr).get())
        shown->removeFromParent();
    removeAdRes();
}

// --- Resources --------------------------------------------------------------------------------------------------------

void KivAdLayerController::cacheAdRes() const
{
    // This comes first because the sheets, pictures and sounds are listed by bare file name and
    // are found through this path.
    FileUtils::getInstance()->addSearchPath(resources->folder, true);
    for (const std::string& sheet : resources->sheets)
        SpriteFrameCache::getInstance()->addSpriteFramesWithFile(sheet);
    for (const std::string& picture : resources->pictures)
        Director::getInstance()->getTextureCache()->addImage(picture);
    for (const std::string& sound : resources->sounds)
        vestra::AudioEngine::preload(sound);
}

void KivAdLayerController::removeAdRes()
{
    // Emptying the member first makes a second call harmless, as when open has removed the old
    // layer and giveUp then cleans up once more.
    const auto loaded = std::exchange(resources, std::nullopt);
    if (!loaded)
        return;
    for (const std::string& sheet : loaded->sheets)
        SpriteFrameCache::getInstance()->removeSheet(sheet);
    vestra::TextureCache& textures = *Director::getInstance()->getTextureCache();
    for (const std::string& picture : loaded->pictures) {
        // The lookup takes the full path, although the picture was added by its bare name.
        if (vestra::Texture2D* texture = textures.getTexture(loaded->folder + '/' + picture)) {
            SpriteFrameCache::getInstance()->removeSpriteFrames(texture); // The next bundle may use the same names.
            textures.removeTexture(texture);
        }
    }
    for (const std::string& sound : loaded->sounds)
        vestra::AudioEngine::uncache(sound);

    std::vector<std::string> paths = FileUtils::getInstance()->getSearchPaths();
    // The entry to erase ends in a slash, which `folder` itself does not have.
    std::erase(paths, loaded->folder + '/');
    FileUtils::getInstance()->setSearchPaths(paths);
}
