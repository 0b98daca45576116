#include "app/host/java_machine.h"

#include "platform/base/device.h"
#include "platform/base/log.h"
#include "platform/engine/java/jni.h"

#include <cstdlib>
#include <dlfcn.h>
#include <vector>

namespace fs = std::filesystem;

#ifdef __SANITIZE_ADDRESS__
// The Java machine handles its own segmentation faults and never frees all it has. The leak checker guesses where the
// thread-local data of loaded libraries lies, and now and then crashes on a wrong guess.
extern "C" const char* __asan_default_options() { return "handle_segv=0:intercept_tls_get_addr=0"; }
// Fontconfig never frees what it has read either, and gRPC may be starting a thread that has not yet taken its argument.
extern "C" const char* __lsan_default_suppressions()
{
    return "leak:libjvm.so\nleak:libjli.so\nleak:libfontconfig.so\nleak:ThreadPool::StartThread\n";
}
#endif

// A test program has the game linked in and exports this function. Java then looks for the natives in the program itself.
extern "C" JNIEXPORT jint JNI_OnLoad_game(JavaVM*, void*) { return JNI_VERSION_10; }

namespace {

// The shared library of the game: the Java classes find their natives in it.
std::string gameLibrary()
{
    Dl_info place {};
    dladdr(reinterpret_cast<void*>(&vestra::jni::setMachine), &place);
    return fs::absolute(place.dli_fname).replace_filename("libgame.so");
}

fs::path programFolder() { return fs::read_symlink("/proc/self/exe").parent_path(); }

}

JavaMachine::JavaMachine(const fs::path& folder)
{
    // Java goes by the player's locale and sets it for the whole process. The game's file names are UTF-8 everywhere, and its
    // numbers have a point.
    setenv("LC_ALL", "C.UTF-8", 1);

    std::vector<std::string> settings {
        "-Djava.class.path=" + (programFolder() / "standin.jar").string(),
        "-Dstandin.folder=" + folder.string(),
        "-Dstandin.assets=" + os::assetFolder(),
        // These options make the machine start quickly, keep it small, and leave the process's signals alone.
        "-XX:TieredStopAtLevel=1",
        "-XX:+UseSerialGC",
        "-XX:-UsePerfData",
        "-XX:+DisableAttachMechanism", // with -Xrs it would open a socket in /tmp at once, and leave it there
        "-Xshare:auto",
        "-XX:+UnlockDiagnosticVMOptions",
        "-XX:ArchiveRelocationMode=0", // maps the shared classes as they are; moving them takes some 50 ms
        "-Xmx128m",
        "-Xmn2m", // garbage would fill 40 MB before the first collection
        "-Xrs",
    };
    std::vector<JavaVMOption> options;
    for (std::string& setting : settings)
        options.push_back({ setting.data(), nullptr });
    JavaVMInitArgs arguments { JNI_VERSION_10, static_cast<jint>(options.size()), options.data(), false };

    JavaVM* machine = nullptr;
    void* env = nullptr;
    if (JNI_CreateJavaVM(&machine, &env, &arguments) != JNI_OK) {
        os::log(os::LogError, "java", "no Java machine: the game runs without its application layer");
        return;
    }
    vestra::jni::setMachine(machine);
    vestra::jni::callStatic<void>("standin/Recorder", "bind", gameLibrary());
}
