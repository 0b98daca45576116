// What the ad networks report, from any thread: the native methods of the Java classes "AdJniHelper" and "AdAdapterMax".

#include "src/tarvik_sdk/bridge/ad_callbacks.h"
#include "src/tarvik_sdk/bridge/natives.h"
#include "src/tarvik_sdk/services.h"

using ad::AdAdapterCallbacks;
using ad::AdBidderCallbacks;
using tarvik::AdService;
using tarvik::ValuationService;

namespace {

// The unit is looked up on the engine thread. A report for one that does not exist is dropped.
template <typename Find, typename Method, typename... Arguments>
void postToUnit(Find find, Method method, jstring adId, Arguments... arguments)
{
    const auto receive = [find, method](const std::string& id, const auto&... values) {
        if (auto* unit = (*tarvik::services().ads.*find)(id))
            (unit->*method)(values...);
    };
    tarvik::postNative(receive, adId, arguments...);
}

void postToAdapter(auto method, jstring adId, auto... arguments)
{
    postToUnit(&AdService::getAdapter, method, adId, arguments...);
}

void postToBidder(auto method, jstring adId, auto... arguments) { postToUnit(&AdService::getBidder, method, adId, arguments...); }

void postToAds(auto method, auto... arguments) { tarvik::postToService(&tarvik::Services::ads, method, arguments...); }

void postToValuation(auto method, auto... arguments)
{
    tarvik::postToService(&tarvik::Services::valuation, method, arguments...);
}

}

extern "C" {

// --- Ad units ------------------------------------------------------------------------------------------------------

JNIEXPORT void JNICALL Java_com_facebook_appevents_a_AdJniHelper_nativeOnAdStartLoading(JNIEnv*, jclass, jstring adId)
{
    postToAdapter(&AdAdapterCallbacks::sdkCallbackOnAdStartLoading, adId);
}

JNIEXPORT void JNICALL Java_com_facebook_appevents_a_AdJniHelper_nativeOnAdLoaded(JNIEnv*, jclass, jstring adId)
{
    postToAdapter(&AdAdapterCallbacks::sdkCallbackOnAdLoaded, adId);
}

JNIEXPORT void JNICALL Java_com_facebook_appevents_a_AdJniHelper_nativeOnAdLoadError(
    JNIEnv*, jclass, jstring adId, jboolean flag, jstring error)
{
    postToAdapter(&AdAdapterCallbacks::sdkCallbackOnAdLoadError, adId, flag, error);
}

JNIEXPORT void JNICALL Java_com_facebook_appevents_a_AdJniHelper_onSdkAdContinue(JNIEnv*, jclass, jstring adId)
{
    postToAdapter(&AdAdapterCallbacks::sdkCallbackOnSdkAdContinue, adId);
}

JNIEXPORT void JNICALL Java_com_facebook_appevents_a_AdJniHelper_nativeOnChangeLoadedState2Failed(JNIEnv*, jclass, jstring adId)
{
    postToAdapter(&AdAdapterCallbacks::sdkCallbackChangeLoadedState2Failed, adId);
}

JNIEXPORT void JNICALL Java_com_facebook_appevents_a_AdJniHelper_nativeOnAdShow(JNIEnv*, jclass, jstring adId)
{
    postToAdapter(&AdAdapterCallbacks::sdkCallbackOnAdShow, adId);
}

JNIEXPORT void JNICALL Java_com_facebook_appevents_a_AdJniHelper_nativeOnAdmobPaidEvent(
    JNIEnv*, jclass, jstring adId, jfloat value)
{
    postToAdapter(&AdAdapterCallbacks::sdkCallbackOnAdmobPaidEvent, adId, value);
}

JNIEXPORT void JNICALL Java_com_facebook_appevents_a_AdJniHelper_nativeOnAdClicked(JNIEnv*, jclass, jstring adId)
{
    postToAdapter(&AdAdapterCallbacks::sdkCallbackOnAdClicked, adId);
}

JNIEXPORT void JNICALL Java_com_facebook_appevents_a_AdJniHelper_nativeOnVideoAdRewardGot(JNIEnv*, jclass, jstring adId)
{
    postToAdapter(&AdAdapterCallbacks::sdkCallbackOnAdVideoAdRewardGot, adId);
}

JNIEXPORT void JNICALL Java_com_facebook_appevents_a_AdJniHelper_nativeOnAdClosed(JNIEnv*, jclass, jstring adId)
{
    postToAdapter(&AdAdapterCallbacks::sdkCallbackOnAdClosed, adId);
}

// --- Bidders -------------------------------------------------------------------------------------------------------

JNIEXPORT void JNICALL Java_com_facebook_appevents_a_AdJniHelper_nativeCallbackOnPriceReady(
    JNIEnv*, jclass, jstring adId, jfloat price)
{
    postToBidder(&AdBidderCallbacks::nativeCallbackOnPriceReady, adId, price);
}

JNIEXPORT void JNICALL Java_com_facebook_appevents_a_AdJniHelper_nativeCallbackOnPriceError(
    JNIEnv*, jclass, jstring adId, jstring error)
{
    postToBidder(&AdBidderCallbacks::nativeCallbackOnPriceError, adId, error);
}

JNIEXPORT void JNICALL Java_com_facebook_appevents_a_AdJniHelper_nativeCallbackOnGotEncryptCPM(
    JNIEnv*, jclass, jstring adId, jstring encodedPrice)
{
    postToBidder(&AdBidderCallbacks::nativeCallbackOnGotEncryptCPM, adId, encodedPrice);
}

JNIEXPORT void JNICALL Java_com_facebook_appevents_a_AdJniHelper_nativeOnGotQueryInfo(
    JNIEnv*, jclass, jstring key, jstring queryInfo)
{
    postToAds(&AdService::nativeOnGotQueryInfo, key, queryInfo);
}

JNIEXPORT void JNICALL Java_com_facebook_appevents_a_AdJniHelper_nativeOnGotQueryInfoFailed(JNIEnv*, jclass, jstring key)
{
    postToAds(&AdService::nativeOnGotQueryInfoFailed, key);
}

// --- Valuation -----------------------------------------------------------------------------------------------------

JNIEXPORT void JNICALL Java_com_facebook_appevents_a_AdJniHelper_nativeCallbackOnGotRealEcpm(
    JNIEnv*, jclass, jstring adId, jfloat ecpm)
{
    postToValuation(&ValuationService::gotRealEcpm, adId, ecpm);
}

JNIEXPORT void JNICALL Java_com_facebook_appevents_a_AdJniHelper_nativeCallbackOnNetworkInfo(
    JNIEnv*, jclass, jstring adId, jstring info)
{
    postToValuation(&ValuationService::gotNetworkInfo, adId, info);
}

// --- The ad system -------------------------------------------------------------------------------------------------

JNIEXPORT void JNICALL Java_com_facebook_appevents_a_AdJniHelper_nativeOnPauseGameByAd(JNIEnv*, jclass)
{
    postToAds(&AdService::pauseBySDK);
}

JNIEXPORT void JNICALL Java_com_facebook_appevents_a_AdJniHelper_nativeUpdateGDPRConsent(JNIEnv*, jclass)
{
    postToAds(&AdService::updateGDPRConsentCallBack);
}

// Answered at once, on the calling thread.
JNIEXPORT jstring JNICALL Java_com_facebook_appevents_a_adapter_MAX_AdAdapterMax_getAppLovinPoolAdIds(JNIEnv*, jclass)
{
    return vestra::jni::fromText(tarvik::services().ads->getFormattedAdIds());
}
}
