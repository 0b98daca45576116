// Connects the player's profile with lives, coins and levels, with the guild pages and with the guild server.
#pragma once

#include "src/guild/profile/personal_server_link.h"
#include "src/marbo_proj/features/module.h"

namespace z5 {

// The delegate bases are private: only this class can hand itself out as one, which it does in
// setPosNodes(). Others see a plain module.
class z5PersonAdaper : public z5Module, private guild::PersonalGameDelegate, private guild::PersonalGuildDelegate {
public:
    // May be called again for a new scene, which builds the server link anew.
    void setPosNodes(const z5PosNodes& nodes) override;
    void onTabChange(z5NavTabType from, z5NavTabType to) override;

    static std::string getDebugLog() { return "\n个人模块:\n"; }

private:
    // --- PersonalGameDelegate -----------------------------------------------------------------------------------------
    int addLife(int count, guild::PersonalPlacementType) override;
    int getLife() override;
    int getMaxLife() override;
    int addCoins(int count, guild::PersonalPlacementType type) override;
    int getCoins() override;
    int getLevelID() override;
    int getUserOnceClearLevel() override;
    // A fixed answer that depends on no state of the player.
    bool isEnableGuildOutsideGuidance() override { return false; }

    // --- PersonalGuildDelegate ----------------------------------------------------------------------------------------
    void showUserGuildConfigPage(vestra::Node* parent) override;
    void showOtherGuildConfigPage(const std::string& guildId, vestra::Node* parent) override;
    void releaseGuildSingleRes() override;
    int getGuildMemberTypeInt() override;

    // Empty until setPosNodes(). The profile gets a pointer to the object inside, so this adapter
    // must outlive the profile's use of it.
    std::optional<guild::PersonalServerLink> serverLink;
};

}
