// Sound for code below the audio manager, which installs itself here when it starts. Until then nothing plays.
#pragma once

#include <memory>
#include <string>
#include <vector>

namespace kivprotocol {

struct AudioParam {
    std::string name;
    float value = 0;
    float lowerBound = 0, upperBound = 100;
    std::string text1, text2, text3;
};

class KivAudioImpl {
public:
    virtual void playAudio(const std::string& /*eventName*/) { }
    virtual void playAudio(const std::string& /*bankFile*/, const std::string& /*eventName*/) { }
    virtual void playAudio(const std::string& /*bankFile*/, const std::string& /*eventName*/, bool /*isForce*/,
        const std::vector<AudioParam>& /*parameters*/)
    {
    }
    virtual void setEventVolume(const std::string& /*bankFile*/, const std::string& /*eventName*/, int /*volume*/) { }
    virtual ~KivAudioImpl() = default;
};

class KivAudio {
public:
    static KivAudio* getInstance();
    void setAudioImpl(std::shared_ptr<KivAudioImpl> impl); // null: none

    void playAudio(const std::string& eventName);
    void playAudio(const std::string& bankFile, const std::string& eventName);
    void playAudio(
        const std::string& bankFile, const std::string& eventName, bool isForce, const std::vector<AudioParam>& parameters);
    void setEventVolume(const std::string& bankFile, const std::string& eventName, int volume);

private:
    std::shared_ptr<KivAudioImpl> impl = std::make_shared<KivAudioImpl>();
};

}
