// Announces results: it keeps one record for each event, fills it and dispatches the event.
#pragma once

#include "src/guild/network/result_events.h"

namespace guild {

int getErrorCodeByErrorMsg(const std::string& text); // the member "code" of a JSON object, or 0

struct Outcome {
    int code() const { return message.empty() ? 0 : getErrorCodeByErrorMsg(message); }

    bool ok = false;
    std::string message; // the error message of the call's status
};

class NetWorkCenterdelegate {
public:
    // An event with a record of its own class must be asked for it before its first report.
    template <typename Record> Record& recordOf(const ResultEvent& event)
    {
        vestra::RefPtr<NetWorkEndData>& record = endDataList[&event];
        if (!record)
            record = vestra::makeRef<Record>();
        return static_cast<Record&>(*record);
    }

    void report(const ResultEvent& event, const Outcome& outcome);

private:
    vestra::RefMap<const ResultEvent*, NetWorkEndData> endDataList;
};

}
