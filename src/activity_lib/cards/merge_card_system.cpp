/*
 * Puts the screens of the card collection in order and decides when their callbacks run. Loading a
 * configuration replaces the card context that the other calls work on. Prizes are shown one after
 * another: each view gets a callback that looks again at what is due, until nothing is left. The
 * list of waiting callbacks also marks that such a sequence is running, so it has to be emptied
 * when the sequence ends or is broken off.
 */
#include "src/activity_lib/cards/merge_card_system.h"

#include "platform/base/random.h"
#include "platform/store/batch.h"
#include "src/activity_lib/cards/views/main_view.h"
#include "src/activity_lib/cards/views/premium_card.h"
#include "src/activity_lib/cards/views/prizes.h"
#include "src/zaroz/tools/lib_texture.h"

using vestra::makeRef;
using vestra::Node;

namespace actlib {

namespace {
constexpr const char* cardSheet = "ui_MergeCard.plist";
}

MergeCardSystem::MergeCardSystem(MergeCardDelegate& delegate) : delegate(delegate) { }

MergeCardSystem::~MergeCardSystem()
{
    // Screens are made with a reference to the context, so they close before it is destroyed.
    if (cards)
        cards->closeAllScreens();
}

void MergeCardSystem::loadFileConfig(const MergeCardCfgFile& files)
{
    // Has to come before the context is replaced, since open screens and waiting callbacks belong
    // to the old one.
    removeCardRes();
    cards = std::make_unique<CardContext>(files, delegate);
    cards->showWhatIsDue = [this](Done done) { popupStashCard(topLayer.get(), std::move(done)); };
}

// The album must not empty itself under the player's eyes.
void MergeCardSystem::checkSeason()
{
    if (!cards->isAnyScreenOpen())
        cards->model.startNextSeasonIfOver();
}

// --- The main page ----------------------------------------------------------------------------------------------------

void MergeCardSystem::popupCardMainLayer(Node* parent, Done closed)
{
    if (!isUsable())
        return callIfSet(closed);
    // This also calls the old page's callback, before the new one takes its place below.
    if (mainView && cards->model.getCardRoundLeftTime() <= 0) // The page of a season that has ended makes way for the next.
        removeCardMainView();
    // The page stays as it is, along with the callback it was opened with.
    if (mainView && mainView->scene)
        return mainView->revisit();
    checkSeason();
    // The member refers to the page only weakly, so this local reference keeps it alive until it
    // is shown.
    const auto view = makeRef<MergeCardMainView>(*cards);
    mainView = view.get();
    mainViewClosed = std::move(closed);
    view->show(parent, topLayer ? topLayer.get() : parent);
}

void MergeCardSystem::updateCardMainView()
{
    if (mainView)
        mainView->refresh();
}

void MergeCardSystem::removeCardMainView()
{
    if (mainView)
        mainView->close();
    // Called whether or not a page was open.
    mainViewClosed();
}

void MergeCardSystem::preloadCardRes() const
{
    if (isUsable())
        _LibTexture.loadTexture(cardSheet, true, [](vestra::Texture2D*) {});
}

void MergeCardSystem::removeCardRes()
{
    if (!cards)
        return;
    // Screens go first, as they may still show the pictures that are dropped next. The callbacks
    // come last, when the cleanup is done.
    cards->closeAllScreens();
    cards->cache.clear();
    _LibTexture.removeTexture(cardSheet, true);
    finishPrizes();
}

// --- Packs and wild cards ---------------------------------------------------------------------------------------------

void MergeCardSystem::popupStashCard(Node* parent, Done done)
{
    if (!isUsable() || !parent)
        return callIfSet(done);
    afterPrizes.push_back(std::move(done));
    // More than one entry means that prizes are already being shown. The callback then waits for
    // their end, and the parent of the first call stays in use.
    if (afterPrizes.size() > 1)
        return;
    prizeParent = parent;
    checkSeason();
    showNextPrize();
}

void MergeCardSystem::afterOpenPrizes(Done done)
{
    if (afterPrizes.empty())
        return callIfSet(done);
    afterPrizes.push_back(std::move(done));
}

// Each prize may bring the next: a pack completes a group, whose reward holds a pack.
void MergeCardSystem::showNextPrize()
{
    // The state is read afresh on every pass, so a group completed by one pack is rewarded before
    // the next pack is opened. The order is groups, album, packs, wild cards.
    const Done next = [this] { showNextPrize(); };
    MergeCardDataModel& model = cards->model;
    Node* parent = prizeParent.get();
    cards->announceChange();
    if (const std::vector<int> groups = model.getCompletedUnclaimedGroups(); !groups.empty())
        return makeRef<MergeCardRewardView>(*cards)->popupGroupCompletedLayer(
            parent, model.getCardGroupById(groups.front()), next);
    if (model.isAlbumRewardDue())
        return makeRef<MergeCardRewardView>(*cards)->popupCardAlbumCompeletedLayer(parent, next);
    if (const auto grade = DrawCardHelper::nextPack()) {
        std::vector<DrawnCard> drawn;
        {
            // The braces end this batch before the view opens, with both the draw and the removal
            // of the pack inside it.
            const kv::Batch together;
            drawn = model.drawMergeCards(*grade, os::randomEngine());
            DrawCardHelper::removePack();
        }
        return makeRef<MergeCardPackView>(*cards)->show(parent, model.getCardSet().packs[*grade], std::move(drawn), next);
    }
    if (getStashPremiumCardCounts() > 0)
        return showPremiumCardNotice(*cards, parent, next);
    finishPrizes();
}

// The list is emptied before the first callback runs, so a callback that asks for prizes again
// starts a new sequence and does not change the list being walked.
void MergeCardSystem::finishPrizes() { std::ranges::for_each(std::exchange(afterPrizes, {}), callIfSet<Done>); }

void MergeCardSystem::stashPremiumCard(int count)
{
    if (!cards)
        return;
    cards->userData.addPreiumCardCounts(count);
    // New cards make the whole stock count as untold again, not just the ones added.
    cards->userData.setPreiumCardShown(false);
}

int MergeCardSystem::getStashPremiumCardCounts() const
{
    return cards && !cards->userData.isPreiumCardShown() ? cards->userData.getPreiumCardCounts() : 0;
}

void MergeCardSystem::popupPremiumCardLayer(Node* parent)
{
    if (isUsable())
        MergePremiumCard { *cards, parent }.popupUsePremiumCardLayer();
}

// --- For testers ------------------------------------------------------------------------------------------------------

void MergeCardSystem::addSomeCards(int groupId, int cardId)
{
    if (!isUsable())
        return;
    // Card ids start from 1 in each group, so a card is found only by both numbers.
    for (const MergeCard& card : cards->model.getCardGroupById(groupId).cards) {
        if (card.id == cardId)
            cards->model.addCard(card);
    }
}

void MergeCardSystem::popupGroupRewardLayer(int groupId)
{
    // Checks that the group exists before it is looked up. The empty callback shows this reward
    // alone, outside the sequence of prizes.
    if (isUsable() && cards->model.getAllCardGroup().contains(groupId))
        makeRef<MergeCardRewardView>(*cards)->popupGroupCompletedLayer(
            topLayer.get(), cards->model.getCardGroupById(groupId), [] {});
}

void MergeCardSystem::popupAlbumRewardLayer()
{
    if (isUsable())
        makeRef<MergeCardRewardView>(*cards)->popupCardAlbumCompeletedLayer(topLayer.get(), [] {});
}

void MergeCardSystem::resetUserData()
{
    if (!cards)
        return;
    cards->userData.resetUserData();
    // The mark for a paid album is reset through the model, in addition to the user data.
    cards->model.setAlbumRewardPaid(false);
}

void MergeCardSystem::clearUserData()
{
    resetUserData();
    if (cards)
        cards->userData.clearUserData();
}

}
