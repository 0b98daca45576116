/*
 * Passes each request on to the shared KivWise instance and keeps nothing itself. The overloads
 * differ in how much the caller states: the event alone, its bank too, or also the force flag and
 * parameters.
 */
#include "src/audio/audio_protocol_wise.h"

#include "src/audio/kiv_wise.h"

void AudioProtocolWise::playAudio(const std::string& eventName) { KivWise::getInstance()->postEvent(eventName, true); }

void AudioProtocolWise::playAudio(const std::string& bankFile, const std::string& eventName)
{
    KivWise::getInstance()->postEventByBnk(bankFile, eventName);
}

void AudioProtocolWise::playAudio(const std::string& bankFile, const std::string& eventName, bool isForce,
    const std::vector<kivprotocol::AudioParam>& parameters)
{
    std::vector<RWQuendoParam> params;
    // Filled by position, so the order here must match the fields of RWQuendoParam.
    for (const kivprotocol::AudioParam& parameter : parameters)
        params.push_back({ parameter.name, parameter.value, parameter.lowerBound, parameter.upperBound });
    KivWise::getInstance()->postEventByBnk(bankFile, eventName, params, isForce);
}

void AudioProtocolWise::setEventVolume(const std::string& bankFile, const std::string& eventName, int volume)
{
    KivWise::getInstance()->setEventVolume(bankFile, eventName, volume);
}
