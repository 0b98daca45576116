/*
 * Moves gifts of lives from the received list to a queue of claims and sends that queue to the
 * server one claim at a time. update() tries to send, and the next claim goes out only after
 * sendClaimRequestEnd has taken the last one off. Both lists and the taken ids are stored, so
 * waiting claims survive a restart.
 */
#include "src/guild/data/energy_manager.h"

#include <algorithm>

namespace guild {

Fields ReqEnergyData::fields()
{
    return { { "0", &give_energy_user_id }, { "1", &give_energy_event_id }, { "2", &give_time },
        { "3", &give_energy_user_name } };
}

EnergyManager::EnergyManager(ServerAccess server)
    : StoredDocument("guild_energy_data_20240523", Place::File)
    , server(std::move(server))
{
    readFields(requestFields(), stored(), Missing::Keeps);
    appendRecords(receivedGifts, stored()["2"]);
    appendRecords(claimQueue, stored()["3"]);
    for (const Json& eventId : stored()["4"].array_items())
        takenEventIds.insert(eventId.string_value());
}

void EnergyManager::claimedEnergy(const std::string& eventId)
{
    // An unknown id finds the end, so with 3 gifts the position is 3, which the other overload
    // rejects.
    const auto gift = std::ranges::find(receivedGifts, eventId, &ReqEnergyData::give_energy_event_id);
    claimedEnergy(static_cast<int>(gift - receivedGifts.begin()));
}

void EnergyManager::claimedEnergy(int position)
{
    if (position < 0 || position >= std::ssize(receivedGifts))
        return;
    claimQueue.push_back(receivedGifts[position]);
    receivedGifts.erase(receivedGifts.begin() + position);
}

void EnergyManager::settleTakenGifts()
{
    if (takenEventIds.empty())
        return;
    // Ids that the fresh list lacks are dropped; those still listed stay for the next list too.
    std::erase_if(takenEventIds, [this](const std::string& eventId) {
        return std::ranges::count(receivedGifts, eventId, &ReqEnergyData::give_energy_event_id) == 0;
    });
    for (const std::string& eventId : takenEventIds)
        claimedEnergy(eventId);
    saveData();
}

void EnergyManager::sendClaimRequest()
{
    // The queue is tested first, so an empty one leaves the flag unset.
    if (claimQueue.empty() || std::exchange(isClaimInFlight, true))
        return;
    server().claimEnergy(claimQueue.front().give_energy_event_id);
}

void EnergyManager::sendClaimRequestEnd(bool)
{
    // Without a claim in flight the queue may be empty, and pop_front needs an element.
    if (!std::exchange(isClaimInFlight, false))
        return;
    claimQueue.pop_front();
    saveData();
}

// An empty list is stored as the number 0.
json11::Json::object EnergyManager::contents()
{
    Json::object object = writeFields(requestFields());
    object["2"] = receivedGifts.empty() ? Json(0) : Json(recordsToJson(receivedGifts));
    object["3"] = claimQueue.empty() ? Json(0) : Json(recordsToJson(claimQueue));
    if (!takenEventIds.empty())
        object["4"] = Json::array(takenEventIds.begin(), takenEventIds.end());
    return object;
}

}
