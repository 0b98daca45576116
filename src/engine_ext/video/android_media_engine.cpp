/*
 * Plays video through a Java engine: the control methods go to it over JNI, and it reports back
 * through the exported functions at the end. The constructor gives Java this object's address as a
 * number, which comes back with each report; the destructor replaces it with 0, which the exported
 * functions ignore. For pictures, Java stores a layout first and then samples that match it. A
 * sample waits in incoming until transferVideoFrame passes it to the frame callback, and the mutex
 * guards this handover.
 */
#include "src/engine_ext/video/android_media_engine.h"

#include <utility>

namespace vestra {

namespace {

constexpr const char* javaClass = "org/vestra/lib/VestraMediaEngine";

jni::GlobalRef createJavaEngine()
{
    // The signature stands for a static method without arguments that returns a plain Object.
    const auto method = jni::findStatic(javaClass, "createMediaEngine", "()Ljava/lang/Object;");
    if (!method)
        return {};
    const jni::LocalRef<> engine = method.env->CallStaticObjectMethod(method.type, method.id);
    // A pending Java exception has to be cleared before further JNI calls, and it means there is
    // no engine. Otherwise the result is taken over as a global reference, since the local one
    // ends with this function.
    return jni::clearException(method.env) ? nullptr : engine.get();
}

// Packaged files have a name of their own there.
std::string toJavaSource(const std::string& source)
{
    constexpr std::string_view package = "assets/";
    // For "assets/intro.mp4" the seven characters of the prefix are replaced by the root that
    // Android uses for packaged files; other sources pass unchanged.
    return source.starts_with(package) ? "file:///android_asset/" + source.substr(package.size()) : source;
}

class AndroidMediaEngineFactory : public MediaEngineFactory {
public:
    MediaEngine* createMediaEngine() override { return new AndroidMediaEngine; }
};

AndroidMediaEngineFactory platformFactory;
MediaEngineFactory* factory = &platformFactory;

}

MediaEngineFactory* MediaEngineFactory::getInstance() { return factory; }

// Null brings back the platform's own factory, so getInstance never returns null.
void MediaEngineFactory::setInstance(MediaEngineFactory* newFactory) { factory = newFactory ? newFactory : &platformFactory; }

// --- Calls ------------------------------------------------------------------------------------------------------------

template <typename R, typename... Arguments> R AndroidMediaEngine::call(const char* method, const Arguments&... arguments) const
{
    return jni::callMethod<R>(engine, javaClass, method, arguments...);
}

AndroidMediaEngine::AndroidMediaEngine() : engine(createJavaEngine())
{
    call<void>("bindNativeObject", reinterpret_cast<int64_t>(this));
}

// The zero is written as a 64-bit value to match the type of the address passed in the
// constructor.
AndroidMediaEngine::~AndroidMediaEngine() { call<void>("bindNativeObject", int64_t(0)); }

void AndroidMediaEngine::setCallbacks(EventCallback onEvent, FrameCallback onFrame)
{
    eventCallback = std::move(onEvent);
    frameCallback = std::move(onFrame);
}

void AndroidMediaEngine::setAutoPlay(bool on) { call<void>("setAutoPlay", on); }

bool AndroidMediaEngine::open(const std::string& source) { return call<bool>("open", toJavaSource(source)); }

bool AndroidMediaEngine::close() { return call<bool>("close"); }

bool AndroidMediaEngine::setLoop(bool on) { return call<bool>("setLoop", on); }

bool AndroidMediaEngine::setRate(double rate) { return call<bool>("setRate", rate); }

bool AndroidMediaEngine::setCurrentTime(double seconds) { return call<bool>("setCurrentTime", seconds); }

bool AndroidMediaEngine::play() { return call<bool>("play"); }

bool AndroidMediaEngine::pause() { return call<bool>("pause"); }

bool AndroidMediaEngine::stop() { return call<bool>("stop"); }

bool AndroidMediaEngine::isPlaybackEnded() const { return call<bool>("isPlaybackEnded"); }

// The numbers of the Java engine have to agree with MEMediaState, because they are cast without
// translation.
MEMediaState AndroidMediaEngine::getState() const { return static_cast<MEMediaState>(call<int>("getState")); }

float AndroidMediaEngine::getVideoOriginAspectRatio() const { return call<float>("getVideoOriginAspectRatio"); }

// --- Samples ----------------------------------------------------------------------------------------------------------

bool AndroidMediaEngine::Layout::fits(uint64_t length) const
{
    if (width <= 0 || height <= 0)
        return false;
    // Widened before multiplying, so that large sizes do not overflow an int.
    const uint64_t luma = static_cast<uint64_t>(width) * height;
    // Chroma has half the width and half the height, with two bytes for each place. For 1920 by
    // 1080 that is 2 * 960 * 540 = 1036800 bytes beside 2073600 of luma.
    const uint64_t chroma = 2 * static_cast<uint64_t>(width / 2) * (height / 2);
    // The offset is tested for a negative value before it is added, as it would wrap to a huge
    // unsigned number.
    return luma <= length && chromaOffset >= 0 && chromaOffset + chroma <= length;
}

void AndroidMediaEngine::fireEvent(MEMediaEventType event) const
{
    // The callback runs on the thread that reports the event, not on one of its own choosing.
    if (eventCallback)
        eventCallback(event);
}

void AndroidMediaEngine::storeLayout(const Layout& newLayout)
{
    std::lock_guard lock(mutex);
    layout = newLayout;
}

void AndroidMediaEngine::storeSample(const uint8_t* bytes, uint64_t length)
{
    std::lock_guard lock(mutex);
    // A sample that does not fit the latest layout is dropped, and one that already waits is kept.
    if (!bytes || !layout.fits(length))
        return;
    // The layout is stored with the bytes, so a later layout cannot change the meaning of a
    // waiting sample.
    incoming.layout = layout;
    // The bytes are copied out of Java's buffer. A sample that was not fetched in time is
    // overwritten, so only the newest waits.
    incoming.bytes.assign(bytes, bytes + length);
}

bool AndroidMediaEngine::transferVideoFrame()
{
    {
        std::lock_guard lock(mutex);
        // Empty bytes mean that nothing new has come since the last transfer.
        if (!engine || incoming.bytes.empty())
            return false;
        // Only the swap needs the lock; the callback runs without it, so a slow one does not hold
        // up the thread that stores samples. The buffer swapped in was cleared after its last use,
        // which marks incoming as empty.
        std::swap(incoming, current);
    }
    MEVideoFrame frame;
    // These pointers lead into current, so the receiver may use them only during the callback.
    frame.data = current.bytes.data();
    frame.dataLen = current.bytes.size();
    frame.cbcrData = frame.data + current.layout.chromaOffset;
    frame.format = current.layout.format;
    frame.width = current.layout.width;
    frame.height = current.layout.height;
    frame.videoWidth = current.layout.videoWidth;
    frame.videoHeight = current.layout.videoHeight;
    frame.rotation = current.layout.rotation;
    // A frame callback must have been set with setCallbacks by now.
    frameCallback(frame);
    current.bytes.clear(); // the room stays for the next but one
    return true;
}

}

// --- What the Java engine's threads call ----------------------------------------------------------------------------

using vestra::AndroidMediaEngine;

static AndroidMediaEngine* engineAt(jlong address) { return reinterpret_cast<AndroidMediaEngine*>(address); }

extern "C" {

JNIEXPORT void JNICALL Java_org_vestra_lib_VestraMediaEngine_nativeFireEvent(JNIEnv*, jobject, jlong engine, jint event)
{
    if (engine)
        engineAt(engine)->fireEvent(static_cast<vestra::MEMediaEventType>(event));
}

JNIEXPORT void JNICALL Java_org_vestra_lib_VestraMediaEngine_nativeStoreVideoMeta(JNIEnv*, jobject, jlong engine, jint width,
    jint height, jint videoWidth, jint videoHeight, jint chromaOffset, jint rotation, jint format)
{
    // The values are matched by position, so their order has to follow the fields of Layout.
    if (engine)
        engineAt(engine)->storeLayout({ width, height, videoWidth, videoHeight, chromaOffset, rotation, format });
}

JNIEXPORT void JNICALL Java_org_vestra_lib_VestraMediaEngine_nativeStoreLastVideoSample(
    JNIEnv* env, jobject, jlong engine, jobject sample, jint length)
{
    // JNI reports a capacity of -1 for a buffer that is not direct, so the length test turns that
    // away before its address is asked for.
    if (engine && sample && length > 0 && length <= env->GetDirectBufferCapacity(sample))
        engineAt(engine)->storeSample(static_cast<const uint8_t*>(env->GetDirectBufferAddress(sample)), length);
}

JNIEXPORT void JNICALL Java_org_vestra_lib_VestraMediaEngine_nativeStoreDuration(JNIEnv*, jobject, jlong engine, jdouble seconds)
{
    if (engine)
        engineAt(engine)->storeDuration(seconds);
}

JNIEXPORT void JNICALL Java_org_vestra_lib_VestraMediaEngine_nativeStoreCurrentTime(
    JNIEnv*, jobject, jlong engine, jdouble seconds)
{
    if (engine)
        engineAt(engine)->storeCurrentTime(seconds);
}
}
