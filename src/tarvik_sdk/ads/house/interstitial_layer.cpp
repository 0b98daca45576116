/*
 * Shows a house ad over the whole window and leads its buttons to the ad controller or the web
 * page. While load() reads the layout, the named nodes and button handlers are collected, and at
 * the end the row of other games is added. Closing runs from onCloseClick() through the closing
 * timeline, if there is one, to completedAnimationSequenceNamed(), which has the controller close
 * the ad.
 */
#include "src/tarvik_sdk/ads/house/interstitial_layer.h"

#include "platform/engine/input/event.h"
#include "platform/engine/scene/director.h"
#include "src/tarvik_sdk/ads/house/ad_layer_controller.h"
#include "src/tarvik_sdk/ads/house/icon_views.h"
#include "src/tarvik_sdk/bridge/tarvik_platform.h"
#include "src/tarvik_sdk/core/web_page.h"
#include "src/zaroz/node/touch_component.h"

namespace {

constexpr char closingSequence[] = "close";

// `choose` takes the larger of the two factors to cover the window, or the smaller to fit into it.
void scaleToWindow(vestra::Node* node, float (*choose)(float, float))
{
    const vestra::Size window = vestra::Director::getInstance()->getWindowSize();
    // A node of 540x1280 in a window of 1080x1920 has the factors 2 and 1.5: 2 covers the window,
    // 1.5 fits into it. A missing or empty node is left alone, which also avoids a division by
    // zero.
    if (const vestra::Size size = node ? node->getContentSize() : vestra::Size(); size.width > 0 && size.height > 0)
        node->setScale(choose(window.width / size.width, window.height / size.height));
}

}

KivInterstitialAdLayer* KivInterstitialAdLayer::load()
{
    auto* layer = read<KivInterstitialAdLayer>(BundleFolder::layoutName);
    // The flag is set during the read, when the layout asks for the onCloseClick handler.
    return layer && layer->canBeClosed ? layer : nullptr;
}

void KivInterstitialAdLayer::removeSelf()
{
    TarvikPlatform::setCanShowAdXall();
    KivAdLayerController::getInstance()->closeInterstitial();
}

void KivInterstitialAdLayer::onEnter()
{
    BuilderView::onEnter();
    if (animations)
        animations->setDelegate(this);
    scaleToWindow(background.get(), std::fmax);
    scaleToWindow(content.get(), std::fmin);
    setKeyboardEnabled(true);
}

void KivInterstitialAdLayer::onExit()
{
    BuilderView::onExit();
    // The player must not call back into a layer that has left the scene. onEnter() sets the
    // delegate again.
    if (animations)
        animations->setDelegate(nullptr);
}

void KivInterstitialAdLayer::onKeyReleased(int key, vestra::Event* event)
{
    using enum vestra::KeyCode;
    if (const auto code = vestra::KeyCode(key); code == Back || code == Escape || code == Menu)
        event->stopPropagation();
}

bool KivInterstitialAdLayer::onAssignMember(const std::string& name, Node* node)
{
    // A btnClose that is not a control leaves closeButton null, and closing works without it. The
    // name btnDownload is accepted, but the node is not kept.
    if (name == "ndBg")
        background = node;
    else if (name == "layerWrapper")
        content = node;
    else if (name == "nodeTableView")
        listHost = node;
    else if (name == "btnClose")
        closeButton = dynamic_cast<vestra::Control*>(node);
    else
        return name == "btnDownload";
    return true;
}

vestra::Control::Handler KivInterstitialAdLayer::onResolveControlSelector(const std::string& name)
{
    if (name == "onDownloadClick")
        return [](Ref*, int) { KivAdLayerController::getInstance()->clickInterstitial(); };
    if (name == "onUrlClick")
        return [](Ref*, int) { tarvik::openWebPage(); };
    if (name != "onCloseClick")
        return {};
    canBeClosed = true;
    return [this](Ref*, int) { onCloseClick(); };
}

void KivInterstitialAdLayer::onNodeLoaded()
{
    zaroz::addSwallowTouchToNode(this);
    // The row is only built for a layout that has a place for it.
    if (Node* list = listHost ? TarvikTableViewLayer::load() : nullptr)
        listHost->addChild(list);
}

void KivInterstitialAdLayer::onCloseClick()
{
    // A second tap during the closing timeline would start it anew.
    if (closeButton)
        closeButton->setEnabled(false);
    // Without a closing timeline nothing would ever report its end, so the end is reported here
    // directly.
    if (animations && animations->getSequenceId(closingSequence) != vestra::builder::TimelinePlayer::noSequence)
        animations->runAnimationsForSequenceNamed(closingSequence);
    else
        completedAnimationSequenceNamed(closingSequence);
}

void KivInterstitialAdLayer::completedAnimationSequenceNamed(const std::string& name)
{
    // The delegate hears of other timelines too, such as an opening one, and those must not close
    // the ad.
    if (name == closingSequence)
        KivAdLayerController::getInstance()->closeInterstitial();
}
