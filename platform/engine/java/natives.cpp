// What the engine's own Java classes call.

#include "platform/base/clock.h"
#include "platform/engine/action/scheduler.h"
#include "platform/engine/java/jni.h"

#include <memory>

using namespace vestra;

extern "C" {

JNIEXPORT void JNICALL Java_org_vestra_lib_VestraHelper_nativeRunOnEngineThread(JNIEnv*, jclass, jobject task)
{
    auto kept = std::make_shared<jni::GlobalRef>(task);
    runOnEngineThread([kept] { jni::callMethod<void>(*kept, "java/lang/Runnable", "run"); });
}

JNIEXPORT jdouble JNICALL Java_org_vestra_lib_VestraHelper_nativeSeconds(JNIEnv*, jclass) { return os::clock::seconds(); }
}
