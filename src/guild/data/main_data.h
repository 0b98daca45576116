// The guild's clock: the server's time, learnt once in a run, plus what has passed since.
#pragma once

#include "src/guild/data/server_calls.h"
#include "src/guild/records/stored_document.h"
#include "src/kiv_core/time/elapsed_time.h"

#include <optional>

namespace guild {

class MainData : public StoredDocument {
public:
    MainData(const std::string& key, ServerAccess server)
        : StoredDocument(key, Place::UserDefaults)
        , server(std::move(server)) { }

    void setServerTime(uint64_t seconds); // only the first one counts
    bool isTimeVerified() const { return timeSet.has_value(); }
    uint64_t getServerTime() const; // seconds since 1970; until it is verified 0, and the server is asked

private:
    const ServerAccess server;
    std::optional<uint64_t> timeSet;
    kivcore::ElapsedTime sinceSet;
};

}
