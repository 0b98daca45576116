// Where one value event goes, under which names and with which values, and what it uses up afterwards.
#pragma once

#include "src/tarvik_sdk/value_events/parameters.h"

namespace ad::event {

enum class AWEWorthSendType { noSend, interval, normal, x100, sumPortion, multiple, fixed };

// Which counter's worth the event reports, and how much of it is gone afterwards.
struct AWEWorthUpdate {
    enum class Type { minusInterval, zero, none };

    explicit AWEWorthUpdate(const Parameters& record);
    float getBeSentWorth(AWEWorthSendType sendType, float factor) const;
    void updateData() const;

    int key;
    std::optional<Type> type; // Without one the record is inactive.
    float intervalUsd;
};

struct AWETimeUpdate {
    enum class Type { addInterval, totalPlayTime };

    explicit AWETimeUpdate(const Parameters& record);
    void updateData() const;

    int key;
    std::optional<Type> type;
    int intervalMinutes;
};

class AWESendPlatform {
public:
    using Sender = std::function<void(const AWESendPlatform&)>;

    explicit AWESendPlatform(const Parameters& record);

    void sendMsgToPlatform() const; // All platforms see the same worth, and only then it is used up.

    // --- For the senders ------------------------------------------------------------------------------------------
    std::optional<float> worthFor(AWEWorthSendType sendType, float configured) const; // Nothing when it has none to send.
    std::string withPlaceholdersFilled(std::string name) const; // All get the text of the first one.

private:
    std::string _replaceEventName(const std::string& placeholder) const;
    std::string _replaceTypeDayWorthLevel(int day) const;

    std::optional<AWEWorthUpdate> _worthUpdate;
    std::optional<AWETimeUpdate> _timeUpdate;
    std::vector<Sender> senders;
};

}
