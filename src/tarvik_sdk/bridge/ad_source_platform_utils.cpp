/*
 * Passes questions about the player's origin to a static Java class and hands what comes back to
 * the attribution service. A request returns nothing: an answer, if there is one, arrives later as
 * a call of an exported function below. Those functions copy their arguments and queue the
 * service's method for the engine thread, except the Adjust one, which calls the service directly.
 */
#include "src/tarvik_sdk/bridge/ad_source_platform_utils.h"

#include "src/tarvik_sdk/bridge/natives.h"
#include "src/tarvik_sdk/services.h"

using tarvik::AttributionService;

namespace {

// The compiler cannot check the method name, so it must match the Java side letter for letter. It
// may differ from the C++ name, as in callFacebookApi.
void tellAdSource(const char* method) { vestra::jni::callStatic<void>("com/facebook/appevents/b/AdSourceUtils", method); }

void postToAttribution(auto method, auto... arguments)
{
    tarvik::postToService(&tarvik::Services::attribution, method, arguments...);
}

}

namespace adsource {

void AdSourcePlatformUtils::callFacebookApi() { tellAdSource("callFacebookApi_vestra"); }
void AdSourcePlatformUtils::callGoogleReferrerApi() { tellAdSource("callGoogleReferrerApi"); }
void AdSourcePlatformUtils::requestGoogleReferrerBroadcast() { tellAdSource("requestGoogleReferrerBroadcast"); }
void AdSourcePlatformUtils::callFacebookContentProvider() { tellAdSource("callFacebookContentProvider"); }
void AdSourcePlatformUtils::sendUserRetain() { tellAdSource("sendUserRetain"); }
void AdSourcePlatformUtils::requestServerDate() { tellAdSource("requestServerDate"); }

}

// The answers, from any thread.
extern "C" {

// The virtual machine finds these functions by name, which spells out package, class and method;
// renaming one side alone breaks the link.
JNIEXPORT void JNICALL Java_com_facebook_appevents_b_AdSourceUtils_receiveGoogleReferrerApi(JNIEnv*, jclass, jstring referrer)
{
    postToAttribution(&AttributionService::platformCallback_onGoogleReferrerApiGot, referrer);
}

JNIEXPORT void JNICALL Java_com_facebook_appevents_b_AdSourceUtils_receiveGoogleReferrerBroadcast(
    JNIEnv*, jclass, jstring referrer)
{
    postToAttribution(&AttributionService::platformCallback_onGoogleReferrerBroadcastGot, referrer);
}

JNIEXPORT void JNICALL Java_com_facebook_appevents_b_AdSourceUtils_receiveFacebookApi(JNIEnv*, jclass, jstring data)
{
    postToAttribution(&AttributionService::platformCallback_onFacebookApiGot, data);
}

JNIEXPORT void JNICALL Java_com_facebook_appevents_b_AdSourceUtils_receiveFacebookContentProvider(
    JNIEnv*, jclass, jstring campaignId, jstring from)
{
    // Both arguments are texts, so swapping them would still compile.
    postToAttribution(&AttributionService::platformCallback_onFacebookContentProvider, campaignId, from);
}

JNIEXPORT void JNICALL Java_com_facebook_appevents_b_AdSourceUtils_nativeCallS2S(JNIEnv*, jclass)
{
    postToAttribution(&AttributionService::callS2SApi);
}

JNIEXPORT void JNICALL Java_com_facebook_appevents_b_AdSourceUtils_nativeSendLog(JNIEnv*, jclass)
{
    postToAttribution(&AttributionService::sendLogs);
}

// The service moves this one to the engine thread itself.
JNIEXPORT void JNICALL Java_com_facebook_appevents_b_AdSourceUtils_receiveAdjustAdSource(
    JNIEnv*, jclass, jstring channel, jstring from, jstring creative, jdouble price)
{
    using tarvik::fromJava;
    // The texts are copied before the call because the Java references end with it. fromJava has
    // no form for a jdouble, hence the cast.
    tarvik::services().attribution->platformCallback_adJustCallBack(
        fromJava(channel), fromJava(from), fromJava(creative), static_cast<float>(price));
}
}
