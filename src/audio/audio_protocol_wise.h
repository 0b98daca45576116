// The replaceable audio service, played by the audio manager.
#pragma once

#include "src/audio/kiv_audio.h"

// Has no data of its own: each override forwards to the one KivWise instance, so a second object
// of this class would drive the same sounds.
class AudioProtocolWise : public kivprotocol::KivAudioImpl {
public:
    void playAudio(const std::string& eventName) override;
    void playAudio(const std::string& bankFile, const std::string& eventName) override;
    void playAudio(const std::string& bankFile, const std::string& eventName, bool isForce,
        const std::vector<kivprotocol::AudioParam>& parameters) override;
    void setEventVolume(const std::string& bankFile, const std::string& eventName, int volume) override;
};
