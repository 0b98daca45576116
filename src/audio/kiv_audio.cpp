/*
 * Gives the game one place to ask for sounds, whoever plays them: each call goes to the
 * implementation set last, and is dropped when that is null.
 */
#include "src/audio/kiv_audio.h"

#include "platform/base/singleton.h"

namespace kivprotocol {

KivAudio* KivAudio::getInstance()
{
    return os::singleton<KivAudio>([] { return new KivAudio; });
}

void KivAudio::setAudioImpl(std::shared_ptr<KivAudioImpl> newImpl) { impl = std::move(newImpl); }

void KivAudio::playAudio(const std::string& eventName)
{
    // held shares ownership, so the implementation outlives the call even if setAudioImpl replaces
    // it meanwhile; the other forwarding methods do the same.
    if (auto held = impl)
        held->playAudio(eventName);
}

void KivAudio::playAudio(const std::string& bankFile, const std::string& eventName)
{
    if (auto held = impl)
        held->playAudio(bankFile, eventName);
}

void KivAudio::playAudio(
    const std::string& bankFile, const std::string& eventName, bool isForce, const std::vector<AudioParam>& parameters)
{
    if (auto held = impl)
        held->playAudio(bankFile, eventName, isForce, parameters);
}

void KivAudio::setEventVolume(const std::string& bankFile, const std::string& eventName, int volume)
{
    if (auto held = impl)
        held->setEventVolume(bankFile, eventName, volume);
}

}
