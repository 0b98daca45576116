// Ties the guild feature to the application's life cycle. The tab has no pages yet.
#pragma once

#include "src/marbo_proj/features/features.h"
#include "src/marbo_proj/features/module.h"

namespace z5 {

class z5GuildTab : public z5Module, public IGuildFeature {
public:
    void createSubSystems(bool replayMode) override;
    void onTabChange(z5NavTabType from, z5NavTabType to) override;

    // --- IGuildFeature ------------------------------------------------------------------------------------------------
    void changeChatMode() override;
    bool isChatOn() override;
};

}
