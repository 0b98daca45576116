/*
 * Brings up the sound engine part by part, then sets the language and loads the first bank. One
 * shared object holds the settings. A failed start and an ordinary stop both go through
 * TerminateWwise, which takes the parts down in reverse order and destroys that object, so a
 * pointer from GetInstance must not be kept across it.
 */
#include "src/audio/button_wwise.h"

#include "platform/base/log.h"

#include <algorithm>
#include <memory>

namespace {

std::unique_ptr<ButtonWwise> sharedButtonWwise;

}

ButtonWwise* ButtonWwise::GetInstance()
{
    if (!sharedButtonWwise)
        sharedButtonWwise = std::make_unique<ButtonWwise>();
    return sharedButtonWwise.get();
}

bool ButtonWwise::Initialize(const std::string& basePath)
{
    settings.searchPaths.push_back(basePath);
    if (startSoundEngine())
        return true;
    os::log(os::LogError, "ButtonWwise", "The sound engine does not start, the game runs silent. " + errorText);
    // Destroys this very object. That is why errorText is logged first, and no member may be used
    // afterwards.
    TerminateWwise();
    return false;
}

bool ButtonWwise::startSoundEngine()
{
    if (!initComponents())
        return false;
    sound::files::addBasePath(settings.searchPaths.front());
    sound::Id bank = 0;
    // Wwise wants Init.bnk before any other bank, and the base path has to be added by then for
    // the file to be found.
    return sound::streams::setCurrentLanguage("English(US)") && sound::loadBank("Init.bnk", bank);
}

bool ButtonWwise::initComponents()
{
    if (!sound::memory::init(settings.memory))
        return false;
    if (!sound::streams::create(settings.streams)) {
        errorText = "AK::StreamMgr::Create() failed";
        return false;
    }
    settings.streamDevice.useStreamCache = true;
    if (!sound::files::init(settings.streamDevice, false) || !sound::engine::init(settings.engine, settings.platform)
        || !sound::music::init(settings.music))
        return false;
    sound::profiler::init({ "Kivwise App Project" });

    sound::registerGameObj(listener, "Listener (Default)");
    sound::setDefaultListeners(&listener, 1);
    outputId = sound::engine::getOutputID(GetDefaultAudioDeviceSharesetId(), 0);
    return true;
}

void ButtonWwise::TerminateWwise()
{
    sound::profiler::term();
    sound::music::term();
    // A start that broke off halfway also comes here, so the engine, the streams and the memory
    // are first asked whether they run.
    if (sound::engine::isInitialized())
        sound::engine::term();
    if (sound::streams::get()) {
        sound::files::term();
        sound::streams::destroy();
    }
    if (sound::memory::isInitialized())
        sound::memory::term();
    sharedButtonWwise.reset();
}

void ButtonWwise::UpdateWwise() { sound::renderAudio(); }

bool ButtonWwise::AddSearchPath(const std::string& path)
{
    if (std::ranges::find(settings.searchPaths, path) != settings.searchPaths.end() || !sound::files::addBasePath(path))
        return false;
    // Stored only once the sound engine has accepted it, so a refused path can be tried again.
    settings.searchPaths.push_back(path);
    return true;
}

sound::Id ButtonWwise::GetDefaultAudioDeviceSharesetId() const { return sound::getIDFromString("System"); }
