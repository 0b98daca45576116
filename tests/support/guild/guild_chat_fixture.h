// A member's guild tab on its real scenes, against the local server. The made-up players do only what the test tells them to.
#pragma once

#include "platform/engine/input/event_dispatcher.h"
#include "src/guild/system/guild_profile_ui.h"
#include "src/guild/system/guild_system_manager.h"
#include "tests/support/guild/guild_screen_fixture.h"

// The test itself is the game's side of the guild system. Coins and lives come from the profile,
// so the delegate methods may be called only after launch() has made it; unlimited time is kept
// here.
class GuildChatTest : public GuildScreenTest, protected guild::GuildSystemDelegate {
protected:
    using Touch = vestra::EventDispatcher::TouchPhase;

    void launch(bool isDebug = false) // Joins Maple's guild, unless the player has one.
    {
        // Comes first because the profile below needs a registered account, and joinGuild() signs
        // the player up if necessary.
        if (data().getSelfData()->guild_id.empty())
            joinGuild();
        vestra::Node *pages = addLayer(), *entry = addLayer(), *popups = addLayer(), *listBottom = addLayer();
        entry->setPosition(540, 1700);
        listBottom->setPositionY(220);
        // Must precede setUp(), since the delegate methods read the profile without checking that
        // it exists.
        profile.emplace(guild::PersonalSystemParams { .popupParent = popups });
        manager().setTeamGiftDelegate(this);
        manager().setUp({ .isDebug = isDebug,
            .delegate = static_cast<GuildSystemDelegate*>(this),
            .teamGiftNode = entry,
            .debugNode = popups,
            .pageParentNode = pages,
            .popupNode = popups,
            .listBottomNode = listBottom });
        pass();
    }

    void openChat()
    {
        // The profile doubles as the mark that launch() has run, so a test may call launch(true)
        // itself beforehand.
        if (!profile)
            launch();
        host()._openGuildInsidePage();
        pass(1.5F);
    }

    void touch(Touch phase, vestra::Vec2 point) const
    {
        // The same id in all phases lets separate calls form one gesture.
        const int64_t finger = 1;
        director->getEventDispatcher()->dispatchTouches(phase, 1, &finger, &point);
    }

    static guild::GuildSystemManager& manager() { return *guild::GuildSystemManager::getInstance(); }
    static guild::GuildProfileUI& host() { return *guild::GuildDirector::getDirector()->profileUI; }

    // Returns the new balance, not the amount added.
    int addCoins(int count, guild::GuildPlacementType) override { return profile->coins += count; }
    int getCoins() override { return profile->coins; }
    // With 3 of 5 lives this gives 2, and 0 as soon as unlimited time was granted.
    int getMissingLives() override { return unlimitedSeconds > 0 ? 0 : profile->getMaxLife() - profile->lives; }
    int getRefillPrice() override { return 900; }
    double addFreeLifeInfinityStamp(double seconds) override { return unlimitedSeconds += seconds; }

    // Only grows through addFreeLifeInfinityStamp(); passing frames do not use it up, so a test
    // ends the unlimited time by setting it to 0.
    double unlimitedSeconds = 0;

private:
    vestra::Node* addLayer() const
    {
        vestra::Node* layer = vestra::Node::create();
        layer->setContentSize(Screen::phone.size);
        scene->addChild(layer);
        return layer;
    }
};
