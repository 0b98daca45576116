/*
 * Matches finished bottles with bags of their colour and gives each bag a new colour after it was
 * filled. take() reserves a bag and a bottle in bagsInUse and bottlesInUse, package() lets the bag
 * do its work, and _onPackageFinished() releases both and looks for the bag's next bottle. New
 * colours are drawn from the counts in the area model, which giveColor() lowers. A bag without a
 * colour gets one when its video was watched, and then the waiting bottles are tried again.
 */
#include "src/tullo/play/bags/package_bag_area_controller.h"

#include "platform/base/random.h"
#include "src/kiv_core/log.h"
#include "src/tullo/assert.h"

#include <algorithm>

namespace tullo {

using kivcore::LogLevel;

namespace {

bool contains(const auto& list, const auto* entry)
{
    return std::ranges::find(list, entry, [](auto& item) { return item.get(); }) != list.end();
}

void removeFirst(auto& list, const auto* entry)
{
    if (auto found = std::ranges::find(list, entry, [](auto& item) { return item.get(); }); found != list.end())
        list.erase(found);
}

}

// The area model is null on a board without bags, so the methods that read the colour counts need
// a board that has them.
PackageBagAreaController::PackageBagAreaController(
    const GameModel& board, const SortController& bottles, BoardListener& listener, const vestra::Lifetime& life, Reports reports)
    : bottles(bottles)
    , listener(listener)
    , life(life)
    , reports(std::move(reports))
    , model(board.getPackageBagAreaModel())
{
    for (PackageBagModel* bag : board.getPackageBags())
        controllers.push_back(vestra::makeRef<PackageBagController>(bag));
    // tryPackage() takes the first bag that fits, so of two bags with the same colour the one with
    // the lower index is filled first.
    std::ranges::stable_sort(controllers, {}, [](auto& bag) { return bag->getModel()->getIdx(); });
}

void PackageBagAreaController::initView(IGameView* gameView)
{
    view = gameView->createPackageBagAreaView();
    for (const auto& bag : controllers) {
        vestra::Node* anchor = gameView->getPackageBagNode(bag->getModel()->getIdx());
        // A bag skipped here stays in the list but has no view and no click callback. Visibility
        // is tested first, so a hidden bag without a place does not assert.
        if (!bag->getModel()->isVisible() || !tlo_assert(anchor, "no place for a bag"))
            continue;
        bag->initView(gameView);
        anchor->addChild(bag->getView());
        bag->setButtonClickCallback(life.guard([this, bag = bag.get()] { showAD(bag); }));
    }
}

PackageBagController* PackageBagAreaController::getController(int id) const
{
    auto found = std::ranges::find_if(controllers, [id](auto& bag) { return bag->getModel()->getId() == id; });
    return found == controllers.end() ? nullptr : found->get();
}

// --- Packing --------------------------------------------------------------------------------------------------------

PackageBagController* PackageBagAreaController::tryPackage(BoardItemController* bottle)
{
    // The top unit speaks for the whole bottle, which therefore must not be empty. A returned bag
    // is only reserved: the caller still has to call package(), or both stay in use.
    const ColorId color = bottle->getModel()->getTopItemColor();
    for (PackageBagController* bag : controllers) {
        if (contains(bagsInUse, bag) || bag->getModel()->isLocked() || bag->getModel()->getColor() != color)
            continue;
        const int bottleId = bottle->getId();
        const int bagId = bag->getModel()->getId();
        // A bottle already on its way to a bag must not get a second one, even when another bag of
        // its colour is free.
        if (contains(bottlesInUse, bottle)) {
            kivcore::log(
                LogLevel::Info, logTag, "[{}] tryPackage color {} bottle {} bag {} already in use", color, bottleId, bagId);
            return nullptr;
        }
        kivcore::log(LogLevel::Info, logTag, "[{}] tryPackage color {} bottle {} bag {}", color, bottleId, bagId);
        take(bag, bottle);
        return bag;
    }
    return nullptr;
}

// Both lists are filled together because _onPackageFinished() removes one entry from each.
void PackageBagAreaController::take(PackageBagController* bag, BoardItemController* bottle)
{
    bagsInUse.push_back(bag);
    bottlesInUse.push_back(bottle);
}

void PackageBagAreaController::package(PackageBagController* bag, BoardItemController* bottle)
{
    // A bag may keep this function itself, so the function must not keep the bag. Both live as long as the board.
    bag->package(bottle, life.guard([this, bag, bottle] { _onPackageFinished(bag, bottle); }));
}

void PackageBagAreaController::packWaitingBottles()
{
    for (const auto& bottle : bottles.getBoardItemControllers()) {
        // The bottle need not find a bag now; it stays packable and is tried again on a later
        // call.
        if (!bottle->isFinished() || !bottle->getModel()->canBePacked() || contains(bottlesInUse, bottle.get()))
            continue;
        if (PackageBagController* bag = tryPackage(bottle)) {
            reports.beginsByItself(bag);
            package(bag, bottle);
        }
    }
}

void PackageBagAreaController::_onPackageFinished(PackageBagController* bag, BoardItemController* bottle)
{
    kivcore::log(LogLevel::Info, logTag, "[{}] _onPackageFinished bottle {} bag {}", bottle->getId(), bag->getModel()->getId());
    // The release comes before _tryNextPackage(), which asks whether any bag is still in use and
    // would otherwise count this one.
    removeFirst(bagsInUse, bag);
    removeFirst(bottlesInUse, bottle);
    bottle->onFinished();
    _tryNextPackage(bag);
}

// A waiting bottle goes first and is packed once the bag has come in, without a finished report.
// With none waiting, the bag gets a drawn colour for a later bottle, or loses its colour when none
// is left to draw.
void PackageBagAreaController::_tryNextPackage(PackageBagController* bag)
{
    if (BoardItemController* waiting = chooseWaitingBottle()) {
        // Reserving before the animation keeps other bags from taking this bottle while the bag
        // comes in.
        take(bag, waiting);
        const ColorId color = waiting->getModel()->getTopItemColor();
        giveColor(bag, color);
        kivcore::log(LogLevel::Info, logTag, "[{}] usecolor1 {}", color);
        bag->playInAnim(life.guard([this, bag, waiting] { package(bag, waiting); }));
        return;
    }

    // This is a copy because giveColor() may erase the drawn colour from the model. If one colour
    // with a count of 1 was left, the model is empty afterwards, but the copy still tells that the
    // bag got a colour and has to come in.
    const ColorCounts counts = model->getUnusedColorsForPackageBags();
    if (!counts.empty()) {
        const ColorId color = getRandomColorByWeight(counts);
        giveColor(bag, color);
        kivcore::log(LogLevel::Info, logTag, "[{}] usecolor2 {}", color);
    }
    // When the last two bottles are being packed at once, the first bag to finish still sees the
    // other in use, so it does not report that all is done.
    const bool allDone = !isColorLeft() && bagsInUse.empty();
    if (!allDone && !counts.empty()) {
        bag->playInAnim(nullptr);
        kivcore::log(LogLevel::Info, logTag, "[{}] go back");
    } else if (!allDone) {
        bag->setColor(noColor);
        kivcore::log(LogLevel::Info, logTag, "[{}] hide");
    }
    if (const auto report = reports.finished)
        report(bag, allDone);
    bag->clear();
}

BoardItemController* PackageBagAreaController::chooseWaitingBottle() const
{
    const ColorCounts& counts = model->getUnusedColorsForPackageBags();
    std::vector<BoardItemController*> candidates;
    // Only colours that may still get a new bag count here. Each bottle is one entry, so a colour
    // with two waiting bottles has two entries in the draw.
    for (const auto& bottle : bottles.getBoardItemControllers())
        if (bottle->isFinished() && bottle->getModel()->canBePacked() && !contains(bottlesInUse, bottle.get())
            && counts.contains(bottle->getModel()->getTopItemColor()))
            candidates.push_back(bottle);
    return candidates.empty() ? nullptr : candidates[os::randomInt(0, static_cast<int>(candidates.size()) - 1)];
}

// Despite the name, this asks for bottles that hold units and are not being packed, finished or
// not.
bool PackageBagAreaController::isColorLeft() const
{
    return std::ranges::any_of(bottles.getBoardItemControllers(),
        [this](const auto& bottle) { return !bottle->isEmpty() && !contains(bottlesInUse, bottle.get()); });
}

// Setting the colour and lowering its count belong together, or more bags of a colour could be
// made than were counted.
void PackageBagAreaController::giveColor(PackageBagController* bag, ColorId color)
{
    bag->setColor(color);
    model->useColorForPackageBag(color);
}

// --- A bag that a video unlocks -------------------------------------------------------------------------------------

void PackageBagAreaController::showAD(PackageBagController* bag)
{
    // A bag that has a colour needs no video, so the press does nothing.
    if (bag->getModel()->getColor() != noColor)
        return;
    listener.tryShowVideoAD(bag->getModel()->getId(), life.guard([this, bag] { onVideoWatched(bag); }), nullptr, nullptr);
}

void PackageBagAreaController::onVideoWatched(PackageBagController* bag)
{
    const ColorCounts& counts = model->getUnusedColorsForPackageBags();
    // The colour is tested again because the video lies between the press and this call; a second
    // call for the same bag must not use up another colour.
    if (counts.empty() || bag->getModel()->getColor() != noColor)
        return;
    const BoardItemController* waiting = chooseWaitingBottle();
    // The waiting bottle only lends its colour and is not reserved. packWaitingBottles() picks a
    // bottle for the bag after unlocking.
    const ColorId color = waiting ? waiting->getModel()->getTopItemColor() : getRandomColorByWeight(counts);
    giveColor(bag, color);
    if (waiting)
        kivcore::log(LogLevel::Info, logTag, "[{}] usecolor3 {}", color);
    else
        kivcore::log(LogLevel::Info, logTag, "[{}] usecolor4 {}", color);

    bag->unlock(life.guard([this, bag] {
        reports.unlocked(bag);
        packWaitingBottles(); // also one that was finished meanwhile
    }));
}

}
