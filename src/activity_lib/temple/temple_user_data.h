// What the hidden temple saves besides the values of its round. Every setter saves.
#pragma once

#include "src/activity_lib/framework/base_user_data.h"
#include "src/activity_lib/framework/saving/message_file.h"

#include <memory>

namespace ProtoHiddenTemple {
class HiddenTempleData;
}

namespace actlib {

class HTempleUserData : public ALBaseUserData {
public:
    explicit HTempleUserData(std::string prefix);
    ~HTempleUserData() override;
    void reset() override; // It remembers only that the guide was played.

    int getStage() const; // From 1. It goes one past the last stage.
    void setStage(int stage);
    bool isBoxCollected(int box) const;
    void setIsBoxCollected(int box, bool isClaimed);
    bool isEntryShowKivTips() const;
    void setIsEntryShowKivTips(bool isShown);
    bool isPlayedGuide() const;
    void setIsPlayedGuide(bool isPlayed);

private:
    const std::unique_ptr<ProtoHiddenTemple::HiddenTempleData> message;
    MessageFile file;
};

}
