// The value events that wait for the social network, which gets one at each tick. The queue is stored at every change.
#pragma once

#include <deque>
#include <string>

namespace ad::event {

inline constexpr int facebookPurchaseEvent = 8;

class FacebookQueue {
public:
    FacebookQueue();

    void setFacebookEventIdxAndValue(int index, float value) { append({ index, value }); }
    void setFacebookCustomEventIdxAndValue(const std::string& name, float value) { append({ customEvent, value, name }); }
    void _sendFackBookEvent();

private:
    static constexpr int customEvent = 999;

    struct Entry {
        int index;
        float value = 0;
        std::string name = " ";
    };

    void append(Entry entry);
    void _saveEventIndexVector() const;

    std::deque<Entry> entries;
};

}
