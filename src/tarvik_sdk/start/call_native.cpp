// The native methods of the Java class "common/CallNative".

#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/scene/director.h"
#include "src/tarvik_sdk/bridge/natives.h"
#include "src/tarvik_sdk/bridge/tarvik_platform.h"
#include "src/tarvik_sdk/config/remote_config.h"
#include "src/tarvik_sdk/core/tarvik_sdk.h"
#include "src/tarvik_sdk/services.h"
#include "src/tarvik_sdk/store/tarvik_file.h"

using tarvik::fromJava;
using tarvik::postNative;

namespace {

// Null means that there is no data. Any other object than a byte array makes the answer a failure.
template <typename Result> void readSnapshotData(jobject data, Result& result)
{
    if (vestra::jni::isByteArray(data))
        result.snapshotData = vestra::jni::toData(static_cast<jbyteArray>(data)).text();
    else if (data)
        result.success = false;
}

void dispatchJavaMessage(const std::string& name, std::string message)
{
    vestra::Director* director = vestra::Director::getInstance();
    if (director->getGLView())
        director->getEventDispatcher()->dispatchCustomEvent(name, &message);
}

}

extern "C" {

// --- Called on the engine thread ------------------------------------------------------------------------------------

JNIEXPORT jboolean JNICALL Java_common_CallNative_nativeIsTarvikHasDeviceId(JNIEnv*, jclass)
{
    return !TarvikFile::getInstance()->getDeviceId().empty();
}

JNIEXPORT void JNICALL Java_common_CallNative_nativeTarvikRequestInterstitialAdMapCallback(JNIEnv*, jclass, jstring deviceId)
{
    const std::string id = fromJava(deviceId);
    if (!id.empty())
        TarvikFile::getInstance()->setDeviceId(id);
    tarvik::services().ads->firstRequestHouseAds(id);
}

JNIEXPORT void JNICALL Java_common_CallNative_nativeTarvikInterstitialAdCallback(JNIEnv*, jclass, jstring text)
{
    if (TarvikDelegate* delegate = TarvikSdk::getInstance()->getTarvikDelegate())
        delegate->tarvikInterstitialAdCallback(fromJava(text));
}

JNIEXPORT jboolean JNICALL Java_common_CallNative_nativeIsHasTarvikInterstitialAd(JNIEnv*, jclass, jstring placement)
{
    return tarvik::services().ads->hasHouseAd(fromJava(placement));
}

JNIEXPORT void JNICALL Java_common_CallNative_nativeDialogCallBack(JNIEnv*, jclass, jint button)
{
    TarvikPlatform::getInstance()->dialogAnswered(button);
}

JNIEXPORT void JNICALL Java_common_CallNative_nativeSaveSnapshotResult(JNIEnv*, jclass, jboolean success, jstring text1,
    jlong number1, jboolean extraFlag, jobject data, jstring text2, jlong number2, jlong number3, jlong number4)
{
    TarvikSDK::SaveSnapshotResult result { fromJava(success), fromJava(text1), number1, fromJava(extraFlag), {}, fromJava(text2),
        number2, number3, number4 };
    readSnapshotData(data, result);
    TarvikPlatform::getInstance()->snapshotSaved(result);
}

JNIEXPORT void JNICALL Java_common_CallNative_nativeLoadSnapshotResult(
    JNIEnv*, jclass, jboolean success, jstring text1, jstring text2, jstring text3, jlong number1, jlong number2, jobject data)
{
    TarvikSDK::LoadSnapshotResult result { fromJava(success), fromJava(text1), fromJava(text2), fromJava(text3), number1,
        number2 };
    readSnapshotData(data, result);
    TarvikPlatform::getInstance()->snapshotLoaded(result);
}

// --- Called on any thread -------------------------------------------------------------------------------------------

JNIEXPORT void JNICALL Java_common_CallNative_nativeSendMessage2Cpp(JNIEnv*, jclass, jstring name, jstring message)
{
    postNative(dispatchJavaMessage, name, message);
}

JNIEXPORT void JNICALL Java_common_CallNative_nativeRemoteConfigFetchComplete(JNIEnv*, jclass)
{
    postNative([] { kivgoogle::KivGoogleRemoteConfig::getInstance()->callbackWithFetchActiveFinished(); });
}

JNIEXPORT void JNICALL Java_common_CallNative_nativeGameServiceLoginStatus(JNIEnv*, jclass, jboolean loggedIn, jstring loginInfo)
{
    postNative(
        [](bool flag, const std::string& info) {
            TarvikPlatform::getInstance()->gameServiceLoginCallback({ flag, info });
        },
        loggedIn, loginInfo);
}
}
