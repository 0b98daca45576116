/*
 * Passes ad requests to the installed implementation, and does without one when it was set to
 * null.
 */
#include "src/audio/kiv_ad.h"

#include "platform/base/singleton.h"

namespace kivprotocol {

KivAd* KivAd::getInstance()
{
    return os::singleton<KivAd>([] { return new KivAd; });
}

void KivAd::setKivAdImpl(const std::shared_ptr<KivAdImpl>& newImpl) { impl = newImpl; }

void KivAd::show(std::string placement, const Done& onDone)
{
    // The local copy keeps the implementation alive even if the call replaces it through
    // setKivAdImpl.
    if (auto held = impl)
        held->show(std::move(placement), onDone);
}

bool KivAd::hasVideo(std::string placement)
{
    auto held = impl;
    return held && held->hasVideo(std::move(placement));
}

void KivAd::showVideo(std::string placement, const Done& onReward, const Done& onNoReward)
{
    // With none installed the caller still hears that there is no reward, so it isn't left
    // waiting.
    if (auto held = impl)
        held->showVideo(std::move(placement), onReward, onNoReward);
    else if (onNoReward)
        onNoReward();
}

void KivAd::cancelShowCallback()
{
    if (auto held = impl)
        held->cancelShowCallback();
}

}
