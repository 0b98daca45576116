/*
 * Sends the player's profile to the server, fetches profiles from it and makes up a name where
 * there is none. The requests read the player's own config at the moment of sending, so a change
 * has to be in the config before its request is made. Answers come back through the delegate
 * center, where a newer request of the same kind replaces the callbacks of an older one.
 */
#include "src/guild/profile/personal_func.h"

#include "platform/base/clock.h"
#include "platform/base/completion.h"

namespace guild {

namespace {

using Request = PersonalSystemDataCallback;

constexpr double reUploadPatience = 30; // Seconds after which a lost answer no longer holds the next attempt back.

}

void PersonalFunc::updateName(PersonalCallbacks callbacks)
{
    // Registered before sending, so that a delegate which answers at once already finds the
    // callbacks. The other requests keep the same order.
    delegateCenter.await({ Request::UpdateName }, std::move(callbacks));
    delegateCenter.data().updateUserName(data.config.name);
}

void PersonalFunc::updateAvatar(PersonalCallbacks callbacks)
{
    delegateCenter.await({ Request::UpdateAvatar }, std::move(callbacks));
    delegateCenter.data().updateAvatar(data.config.looks());
}

void PersonalFunc::updatePlayerInfo(PersonalCallbacks callbacks)
{
    delegateCenter.await({ Request::UpdatePlayerInfo }, std::move(callbacks));
    delegateCenter.data().updatePlayerInfo(data.config.name, data.config.looks());
}

void PersonalFunc::updateGameData(PersonalCallbacks callbacks)
{
    delegateCenter.await({ Request::UpdateGameData }, std::move(callbacks));
    updateGameData();
}

// Sends without touching the slot, so callbacks from an earlier request of this kind keep waiting.
void PersonalFunc::updateGameData()
{
    // The level is read with noPush because this very request carries it.
    delegateCenter.data().updateGameData({
        .level = data.config.playerLevel(true),
        .firstTryWin = data.config.playerFirstClearLevel(),
        .changeNameTimesLeft = data.config.changeNameTimesLeft,
        .joinGameTimestamp = data.config.registerStamp,
        .currentTime = delegateCenter.data().getServerCurrentTime(),
    });
}

void PersonalFunc::changeName(const std::string& name, bool countsAsChange, PersonalCallbacks callbacks)
{
    PersonalConfig& own = data.config;
    // The old name and count are captured here, before the lines below change them. If the count
    // was 1, it drops to 0 at once and a refusal brings it back to 1. Code 0 leaves the new name
    // in place; the caller's onFail runs in both cases.
    callbacks.onFail = [&own, oldName = own.name, oldCount = own.changeNameTimesLeft, onFail = callbacks.onFail](int code) {
        if (code != 0) {
            own.name = oldName;
            own.changeNameTimesLeft = oldCount;
        }
        os::callIfSet(onFail, code);
    };
    own.name = name;
    if (countsAsChange && !PersonalStruct_canChangeNameInfinity)
        --own.changeNameTimesLeft;
    updateName(std::move(callbacks));
}

// --- Fetching profiles ------------------------------------------------------------------------------------------------

void PersonalFunc::getPlayerInfo(const std::string& uid, PersonalCallbacks callbacks)
{
    // The uid goes into the slot too, so an answer about another player doesn't run these
    // callbacks.
    delegateCenter.await({ Request::GetPlayerInfo, uid }, std::move(callbacks));
    loadPlayerInfo(uid);
}

void PersonalFunc::initUserConfigByNet(PersonalCallbacks callbacks)
{
    callbacks.onSuccess = [this, onSuccess = callbacks.onSuccess] {
        // The answer must not overwrite a choice that the player is still making, or one that has not reached the server yet.
        PersonalDataDelegate& stored = delegateCenter.data();
        // Three things must hold: no selection differs from the current looks, and both the name
        // and the avatar are confirmed. Otherwise the config stays as it is, and the caller's
        // onSuccess still runs.
        if (data.config.selectEqualToStage() && stored.isUpdateNameSucceed() && stored.isUpdateAvatarSucceed())
            data.config.initPersonalConfig(true);
        os::callIfSet(onSuccess);
    };
    getPlayerInfo(delegateCenter.data().getUserUID(), std::move(callbacks));
}

void PersonalFunc::initOthersByLubRank(
    const std::string& uid, std::function<void(const PersonalConfig&)> onSuccess, std::function<void(int code)> onFail)
{
    // The player's own uid yields the live config. For others the config is a temporary made from
    // the stored record, so onSuccess must copy what it wants to keep. It is called without a
    // check and must not be empty.
    if (uid == delegateCenter.data().getUserUID())
        initUserConfigByNet({ [=, this] { onSuccess(data.config); }, onFail });
    else
        getPlayerInfo(uid, { [=, this] { onSuccess(PersonalConfig(delegateCenter.data().getPlayerData(uid))); }, onFail });
}

// --- A name for everybody ---------------------------------------------------------------------------------------------

void PersonalFunc::registRandomAccount()
{
    PersonalDataDelegate& stored = delegateCenter.data();
    // A name on the server ends the matter. Failing that, a locally stored name is uploaded, and a
    // random one is made only if the config has none either.
    if (!PersonalStruct_generateRandomNameAndAvatar || !stored.getSelfData().nickname.empty())
        return;
    if (!stored.getSelfLocalData().nickname.empty())
        uploadLocalProfile({});
    else if (data.config.name.empty())
        createRandomNameAndAvatar();
}

void PersonalFunc::createRandomNameAndAvatar(std::function<void()> done)
{
    data.config.name = PersonalData::generateRandomName();
    data.config.setLooks(data.generateRandomLooks());
    // The faces are refreshed at once below and again after the answer, whether it succeeds or
    // fails, but done runs only on success.
    const auto onSuccess = [this, done] {
        refreshAllAvatar();
        os::callIfSet(done);
    };
    updatePlayerInfo({ onSuccess, [this](int) { refreshAllAvatar(); } });
    refreshAllAvatar();
}

void PersonalFunc::reUploadNameAndAvatar()
{
    const double now = os::clock::steadySeconds();
    // An attempt begun at second 100 turns away a call at 120 and lets one at 130 through.
    if (reUploadingSince && now - *reUploadingSince < reUploadPatience)
        return;
    reUploadingSince = now;
    // Either answer clears the mark, so the next attempt need not wait out the 30 seconds.
    const PersonalCallbacks release { [this] { reUploadingSince.reset(); }, [this](int) { reUploadingSince.reset(); } };

    PersonalDataDelegate& stored = delegateCenter.data();
    if (stored.getSelfData().nickname.empty()) {
        if (stored.getSelfLocalData().nickname.empty())
            createRandomNameAndAvatar(release.onSuccess);
        else
            uploadLocalProfile(release);
    } else if (!stored.isUpdateNameSucceed()) {
        // This request carries the looks as well as the name, so an unconfirmed avatar needs no
        // request of its own here.
        updatePlayerInfo(release);
    } else if (!stored.isUpdateAvatarSucceed()) {
        updateAvatar(release);
    }
}

void PersonalFunc::uploadLocalProfile(PersonalCallbacks callbacks)
{
    // The stored choice has to be copied into the config first, because updatePlayerInfo() sends
    // from there. setLooks() also replaces the selected values, so a selection not yet saved is
    // lost.
    const PersonalPlayerData local = delegateCenter.data().getSelfLocalData();
    PersonalConfig& own = data.config;
    own.name = local.nickname;
    own.setLooks({ local.avatarId, local.avatarFrameId, local.themeId });
    own.initPlayerRegisterDataByStamp(local.joinGameTimestamp);
    own.helpsMade = local.helpsMade;
    own.helpsReceived = local.helpsReceived;
    updatePlayerInfo(std::move(callbacks));
}

// On the first launch the home page shows before there is an account, so nothing could be sent until now.
void PersonalFunc::onAccountRegistered()
{
    // The id is set before anything is sent, so the config no longer counts as pending when the
    // requests go out.
    data.config.uid = delegateCenter.data().getUserUID();
    data.config.uidPending = false;
    // Without a name only the game data is sent.
    if (!data.config.name.empty())
        updatePlayerInfo({});
    updateGameData();
}

}
