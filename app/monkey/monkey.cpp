/*
 * Plays one launch of the game with random touches and ends it by a normal close or by a kill.
 * `play` repeats `step`, which looks at the screen, deals with a stuck place, a blocked screen or
 * an untouched board, and otherwise draws a deed by weight and lets game time pass. Frames that
 * are run meanwhile reach `endFrame`, where the ledger checks the goods and, once `death` is set,
 * the process may be killed. Touches, presses and the last buttons stay in the diary's memory for
 * the next launch.
 */
#include "app/monkey/monkey.h"

#include "app/backend/guild/guild_server.h"
#include "app/backend/true_time.h"
#include "app/screen_reader.h"
#include "app/script/board_steps.h"
#include "platform/base/clock.h"
#include "platform/engine/scene/application.h"
#include "platform/engine/scene/gl_view.h"
#include "src/guild/data/data_manager.h"
#include "src/guild_sdk/schema/guild.pb.h"
#include "src/guild_sdk/schema/guild_management.pb.h"
#include "src/guild_sdk/schema/team_gift.pb.h"
#include "src/marbo_proj/activities/activity_manager.h"
#include "src/marbo_proj/services/saved_together.h"
#include "src/quendo/script/scene_notes.h"
#include "src/tullo/play/game_controller.h"
#include "src/tullo/views/game_view.h"

#include <algorithm>
#include <cmath>
#include <unistd.h>

#ifdef __SANITIZE_ADDRESS__
#include <sanitizer/lsan_interface.h>
#endif

namespace monkey {

namespace {

// `look` sets the alarm anew, so this is the longest time between two looks. The parent process
// reports the alarm as a hanging game.
constexpr unsigned longestStep = 300; // Real seconds; then the process ends by an alarm.
constexpr int longestStay = 150; // Steps without a change of place.
constexpr int longestSearch = 400; // Steps.
constexpr int longestBlock = 90; // Seconds of game time.
// How long a kill waits for a change of goods before it strikes anyway.
constexpr int longestAmbush = 60; // Steps.
constexpr int risesOfLeftover = 4;
constexpr size_t retracedButtons = 6;
constexpr float oneFrame = 1 / 60.F;

vestra::Director& director() { return *vestra::Director::getInstance(); }

std::string textOf(vestra::Vec2 point)
{
    return std::to_string(std::lround(point.x)) + " " + std::to_string(std::lround(point.y));
}

}

// `longestFrame` and `dwells` are drawn from `random`, so the class must declare `random` before
// them: members are initialized in the order of their declaration. About 8% of the monkeys get
// frames of 1/60 s, 31% of up to 0.07 s and 61% of up to 0.2 s.
Monkey::Monkey(const ScriptedGame& game, Diary& diary, Ledger& ledger, uint32_t seed)
    : game(game)
    , player(game.player)
    , diary(diary)
    , ledger(ledger)
    , random(seed)
    , longestFrame(oneIn(12) ? oneFrame
              : oneIn(3)     ? 0.07F
                             : 0.2F)
    , dwells(oneIn(2))
{
    // A payout is recorded only for a kill that came soon after it. The buttons are copied,
    // because `choose` goes on changing the list in the memory.
    if (!diary.memory.lastPayout.empty())
        wayToRetrace = diary.memory.lastButtons;
}

void Monkey::play(int touches)
{
    const vestra::Connection faults
        = quendo::sceneFaults().connect([this](const std::string& fault) { diary.fail("a scene misses something: " + fault); });
    vestra::EventDispatcher& events = *director().getEventDispatcher();
    // Stays connected until `endLaunch` is over, because the wait for a kill depends on
    // `endFrame`.
    vestra::EventListener* frames = events.addCustomEventListener("director_after_draw", [this](auto*) { endFrame(); });
    ledger.open();
    if (oneIn(10))
        switchBackend();
    player.begin();
    // The memory counts the touches of earlier launches too: with 400 so far and 60 for this one,
    // the loop ends at 460 or a little above, since one step may tap more than once. Steps without
    // a touch do not bring the end nearer.
    for (const int end = diary.memory.touches + touches; diary.memory.touches < end && !director().isEnding();)
        step();
    endLaunch();
    events.removeEventListener(frames);
}

void Monkey::step()
{
    struct Deed {
        int weight, weightOnBoard;
        void (Monkey::*run)();
    };
    // Each column must add up to 1000, the range of the lot in `step`; with less, the search could
    // run past the last deed. `pour` needs a board and therefore weighs 0 without one.
    static constexpr Deed deeds[] {
        { 548, 300, &Monkey::press },
        { 120, 60, &Monkey::pressTwice },
        { 50, 30, &Monkey::pressTwo },
        { 50, 60, &Monkey::tapAnywhere },
        { 40, 0, &Monkey::tapPieces },
        { 70, 20, &Monkey::drag },
        { 0, 440, &Monkey::pour },
        { 40, 40, &Monkey::goBack },
        { 25, 25, &Monkey::linger },
        { 20, 0, &Monkey::getWindfall },
        { 12, 0, &Monkey::stirGuild },
        { 10, 10, &Monkey::leaveAndReturn },
        { 6, 6, &Monkey::jumpInTime },
        { 4, 4, &Monkey::setPhoneDate },
        { 5, 5, &Monkey::switchBackend },
    };
    static constexpr float pauses[] { oneFrame, 0.05F, 0.1F, 0.2F, 0.3F, 0.4F, 0.5F, 0.6F, 1 };

    look();
    // The count goes back to 0 only when `look` sees another place, which is also what `findWayOn`
    // waits for.
    if (++stepsSincePlaceChanged > longestStay)
        return findWayOn();
    // In the other three of four cases the monkey goes on with its deeds, so a blocked screen also
    // meets presses of the back key and changes of the clock.
    if (sight.isBlocked() && oneIn(4))
        return awaitUnblocking();
    // The first step that sees a new board untouched plays it for certain. `isBoardNew` is cleared
    // by that, and later steps do so one time in four.
    if (sight.isBoardUntouched && (std::exchange(isBoardNew, false) || oneIn(4)))
        return playLevel();
    if (director().getGLView()->getTextInputReceiver() && oneIn(2))
        return type();

    ledger.declinesPurchases = oneIn(4);
    int lot = below(1000);
    // The weights are taken off the lot until it falls below 0. A lot of 700 away from a board
    // goes to 152, 32 and -18, which is `pressTwo`; on a board it goes to 400, 340, 310, 250, 250,
    // 230 and -210, which is `pour`.
    const Deed* deed = std::ranges::find_if(
        deeds, [&](const Deed& one) { return (lot -= sight.isBoardOpen ? one.weightOnBoard : one.weight) < 0; });
    (this->*deed->run)();
    pass(pauses[below(std::size(pauses))]);
    if (oneIn(100)) // All other frames end before the drawing, which takes most of the time.
        director().runFrame(0, vestra::Director::FrameEnd::Drawn);
}

void Monkey::look()
{
    alarm(longestStep);
    sight = Sight::take();
    for (const std::string& scene : screen_reader::scenes())
        diary.memory.scenes.insert(scene);
    const std::string here = sight.place();
    // Between two places there may be none to name. Then the last one stays, so coming back to it
    // does not count as a change.
    if (here.empty() || here == place)
        return;
    diary.note("is at " + (place = here));
    stepsSincePlaceChanged = 0;
    isBoardNew = sight.isBoardOpen;
    // Another place means another board, on which a solution may be tried again.
    isBoardSpoilt = false;
    if (isBoardNew)
        checkForLeftovers();
}

// --- The end of a launch ----------------------------------------------------------------------------------------------

void Monkey::endLaunch()
{
    if (!director().isEnding() && oneIn(3))
        findWayOn();
    // Three of four launches end in a kill. `death` arms `endFrame`, which strikes after a change
    // of goods during these steps. If none comes, the kill falls between two steps.
    if (!director().isEnding() && !oneIn(4)) {
        death.emplace(diary.folder / "data/game", random());
        for (int i = 0; i < longestAmbush && !director().isEnding(); ++i)
            step();
        death->forgetFrame();
        ledger.closeAtKill();
        kill("between two steps");
    }
    diary.note("closes the game");
    vestra::Application::getInstance()->enterBackground();
    // Follows `enterBackground`, in which the game saves. From then on only the present goods are
    // accepted at the next launch, not those of earlier frames.
    ledger.closeSaved();
    diary.keepMemory();
}

void Monkey::endFrame()
{
    // The ledger must see every frame, also while no kill is planned.
    const bool haveGoodsChanged = ledger.endFrame();
    if (!death)
        return;
    // The first change of goods sets the time of the kill, and later ones do not put it off. One
    // time in three it is 0 to 119 frames away; otherwise `oneIn` counts as 0 or 1, which is the
    // end of this frame or of the next.
    if (haveGoodsChanged && !framesToLive)
        framesToLive = oneIn(3) ? below(120) : oneIn(3);
    if (framesToLive && (*framesToLive)-- == 0) {
        ledger.closeAtKill();
        kill("in or after a change of goods");
    }
    death->forgetFrame();
}

// Needs `death` to be set, and the caller must have closed the ledger first, because `keepMemory`
// writes what that has recorded. The parent process accepts a SIGKILL only if the memory on disk
// tells of one more launch.
void Monkey::kill(const std::string& when)
{
#ifdef __SANITIZE_ADDRESS__
    // A killed process does not reach the leak check at its exit, so it is done here.
    if (__lsan_do_recoverable_leak_check())
        diary.fail("memory has leaked");
#endif
    diary.note("kills the game " + when);
    if (game.guilds) // A real server would outlive the game.
        game.servers.state().flush();
    diary.keepMemory();
    death->strike();
}

// --- Fingers ----------------------------------------------------------------------------------------------------------

Sight::Button Monkey::choose(std::map<std::string, int>& presses)
{
    if (sight.buttons.empty())
        return { "nothing", anyPoint() };
    // A button's share falls with the square of its presses: 1 when new, 1/4 after one press, 1/9
    // after two. Four buttons of the same name have half a share each, so together they weigh 2
    // and not 4. A monkey that dwells takes the buttons that leave a screen ten times less often.
    // No share is 0, so there is always one to draw.
    const auto share = [&](const Sight::Button& button) {
        const auto namesakes = std::ranges::count(sight.buttons, button.name, &Sight::Button::name);
        const bool leaves = button.name.find("关闭") != std::string::npos || button.name.find("离开") != std::string::npos;
        return (dwells && leaves ? 0.1 : 1) / std::pow(1.0 + presses[button.name], 2) / std::sqrt(namesakes);
    };
    std::vector<double> shares;
    std::ranges::transform(sight.buttons, std::back_inserter(shares), share);
    Sight::Button chosen = sight.buttons[std::discrete_distribution<size_t>(shares.begin(), shares.end())(random)];
    if (sight.find(playButton) && oneIn(6))
        chosen = *sight.find(playButton);
    // Such a button takes taps all over the screen, so its middle would try just one spot.
    if (chosen.fillsScreen)
        chosen.middle = anyPoint();

    // After a kill over a payout it tries to claim the same again.
    for (auto name = wayToRetrace.rbegin(); name != wayToRetrace.rend(); ++name) {
        // The latest button that is on the screen wins, and only its entry goes: with A, B and C
        // to retrace and only B in sight, A and C remain. `std::next(name).base()` is the forward
        // iterator to the entry at `name`. The loop must end after the erasure, which makes its
        // iterators invalid.
        if (const Sight::Button* button = sight.find(*name)) {
            chosen = *button;
            wayToRetrace.erase(std::next(name).base());
            break;
        }
    }
    ++presses[chosen.name];
    // Set before the tap, so that a payout which follows is recorded with the button that led to
    // it.
    ledger.lastButton = chosen.name;
    std::vector<std::string>& way = diary.memory.lastButtons;
    way.push_back(chosen.name);
    if (way.size() > retracedButtons)
        way.erase(way.begin());
    return chosen;
}

vestra::Vec2 Monkey::anyPoint()
{
    const vestra::Size screen = director().getWindowSize();
    return { static_cast<float>(below(static_cast<int>(screen.width))),
        static_cast<float>(below(static_cast<int>(screen.height))) };
}

void Monkey::tap(const std::string& what, vestra::Vec2 point)
{
    // This count decides when `play` ends, so a new kind of touch has to raise it as well, as
    // `drag` does.
    ++diary.memory.touches;
    diary.note("taps " + textOf(point) + " " + what);
    player.tap(point);
}

void Monkey::press()
{
    // Without buttons, one call in three still taps somewhere, because `choose` then gives a
    // random point.
    if (sight.buttons.empty() && !oneIn(3))
        return;
    const Sight::Button button = choose(diary.memory.presses);
    tap(button.name, button.middle);
}

void Monkey::pressTwice()
{
    const Sight::Button button = choose(diary.memory.presses);
    // Also forgets the payout before, so only two equal payouts from here to `trustRepeats` count
    // as doubled.
    ledger.suspectRepeats();
    tap(button.name, button.middle);
    // Half of the second taps follow with no pause from here, the others after 0 to 11 frames,
    // which is at most 0.18 s. They go to the same point even if the button has gone by then.
    if (oneIn(2))
        pass(oneFrame * static_cast<float>(below(12)));
    tap("again", button.middle);
    // Gives the payout of the second tap time to arrive while the ledger still suspects it.
    pass(0.5F);
    ledger.trustRepeats();
}

// Both buttons are chosen from the same look at the screen, before the first has had its effect.
void Monkey::pressTwo()
{
    press();
    press();
}

void Monkey::tapAnywhere() { tap("anywhere", anyPoint()); }

// Potions, tiles and cards take taps without being buttons.
void Monkey::tapPieces()
{
    // Read once for up to four taps, so the later ones may go to where a piece has been.
    const std::vector<vestra::Vec2> pieces = topmostPieces();
    for (int taps = 1 + below(4); taps > 0 && !pieces.empty(); --taps)
        tap("a piece", pieces[below(pieces.size())]);
}

void Monkey::drag()
{
    const vestra::Vec2 from = oneIn(3) && !sight.buttons.empty() ? sight.buttons[below(sight.buttons.size())].middle : anyPoint();
    // One drag in six ends where it began: a finger that goes down and up without moving.
    const vestra::Vec2 to = oneIn(6) ? from : anyPoint();
    ++diary.memory.touches;
    diary.note("drags " + textOf(from) + " to " + textOf(to));
    player.drag(from, to, oneIn(20) ? 1.2F : 0.1F);
}

void Monkey::pour()
{
    std::vector<vestra::Vec2> bottles;
    // Needs an open board, which the callers make sure of. Both taps may hit the same bottle.
    for (const tullo::BoardItemController* bottle : findBoard()->getGame().getSortController()->getBoardItemControllers()) {
        if (bottle->getView())
            bottles.push_back(middleOfBottle(*bottle));
    }
    for (int i = 0; i < 2 && !bottles.empty(); ++i)
        tap("a bottle", bottles[below(bottles.size())]);
}

void Monkey::goBack()
{
    diary.note("presses back");
    player.pressKey(vestra::KeyCode::Back);
}

void Monkey::type()
{
    // Besides plain words these are blanks, Chinese, Arabic that runs from right to left, marks of
    // formats, quotes and markup, emoji outside the basic plane, and a text of great length.
    static constexpr const char* texts[] { "pour", "Monkey", "a", "  ", "猴子来了", "قرد صغير", "%s {} \"'<b>\\", "🐒🐒🐒",
        "a line that is much longer than any field would want it to be, and then goes on for some more words" };
    const char* text = texts[below(std::size(texts))];
    diary.note(std::string("types ") + text);
    player.type(text);
    // One time in four the input stays open, and the next steps meet the game in that state.
    if (!oneIn(4))
        player.pressKey(vestra::KeyCode::Return);
}

void Monkey::playLevel()
{
    // A board on which solving has failed is only poured at random until the place changes.
    if (isBoardSpoilt)
        return pour();
    // 0 to 5 solves, 6 and 7 lose, 8 and 9 do nothing here, so that the usual deeds play the
    // board.
    const int lot = below(10);
    diary.note(lot < 6 ? "solves the level" : lot < 8 ? "loses the level" : "leaves the level to chance");
    try {
        if (lot < 6)
            solveLevel(player);
        else if (lot < 8)
            loseLevel(player);
    } catch (const StepFailure& failure) { // Easy levels cannot be lost, and a booster may have changed the board.
        diary.note(std::string("  gives up: ") + failure.what());
        // Only a failed solution spoils the board. After a failed attempt to lose, solving may
        // still be tried.
        isBoardSpoilt = lot < 6;
    }
}

// --- The world around the game ----------------------------------------------------------------------------------------

void Monkey::pass(float seconds)
{
    // Splits the time into equal frames, none longer than `longestFrame`: 0.5 s at 0.2 s gives
    // 2.5, so 3 frames of 0.167 s. For 0 seconds no frame is run.
    const float frames = std::ceil(seconds / longestFrame);
    for (float done = 0; done < frames && !director().isEnding(); ++done)
        player.runLongFrame(seconds / frames);
}

void Monkey::linger()
{
    const int seconds = 1 + below(7);
    diary.note("waits " + std::to_string(seconds) + " s");
    pass(static_cast<float>(seconds));
}

void Monkey::leaveAndReturn()
{
    diary.note("goes to the background");
    vestra::Application::getInstance()->enterBackground();
    // The game has been sent to the background and could save, so the ledger is closed as after a
    // normal end and accepts only the present goods.
    if (death && oneIn(3)) {
        death->forgetFrame();
        ledger.closeSaved();
        kill("in the background");
    }
    if (oneIn(2))
        oneIn(3) ? setPhoneDate() : jumpInTime();
    else
        pass(1);
    vestra::Application::getInstance()->enterForeground();
}

void Monkey::jumpInTime()
{
    static constexpr int jumps[] { 40, 40, 200, 200, 600, 1300, 1300, 3700, 30'000, 90'000, 260'000 };
    const int seconds = jumps[below(std::size(jumps))];
    diary.note("moves the clock by " + std::to_string(seconds) + " s");
    ledger.forgetKill();
    player.skip(seconds);
}

void Monkey::setPhoneDate()
{
    // The error is added to the true time and not to the present date of the phone, so repeated
    // calls do not add up.
    const int error = phoneDateErrors.begin()[below(phoneDateErrors.size())];
    diary.note("sets the phone's date " + std::to_string(error) + " s ahead");
    ledger.forgetKill();
    backend::setPhoneDate(backend::trueSeconds() + error);
}

// The guild server keeps running and refuses every call. If it were stopped, gRPC would reconnect after a delay in real time, and
// a seed would no longer repeat its run.
void Monkey::switchBackend()
{
    constexpr int unknownError = 50'000;
    // Bringing the backend back always succeeds, while taking it away happens on half of the
    // calls. As `play` calls this in one launch of ten, one in twenty begins without a backend.
    if (!game.guilds || (!isBackendAway && oneIn(2)))
        return;
    isBackendAway = !isBackendAway;
    diary.note(isBackendAway ? "takes the backend away" : "brings the backend back");
    game.guilds->script("", { .refusal = isBackendAway ? unknownError : 0 });
    if (!isBackendAway)
        return game.servers.installRoute();
    os::setRoute({});
    // Open streams were accepted before the refusal was set, so they are cut separately.
    game.guilds->cutChatStreams();
}

// A full album and the last prize of an activity would otherwise take more wins than a monkey has.
void Monkey::getWindfall()
{
    using enum z5::z5GameAssetType;
    static constexpr std::pair<z5::z5GameAssetType, int> windfalls[] { { oneStarPack, 1 }, { fourStarPack, 3 },
        { fourStarPack, 12 }, { wildCard, 4 }, { dogCoin, 40 }, { magicCoin, 40 }, { templeCoin, 40 }, { timedLife, 120 },
        { timedHammer, 120 }, { timedDoubleReward, 600 } };
    if (!dwells || place != "home")
        return;
    if (oneIn(3)) {
        const int wins = 1 + below(10);
        diary.note("has won " + std::to_string(wins) + " levels for the activities");
        // Must be called in the frame of the payout, because the ledger drops the expectation at
        // the end of each frame.
        ledger.expectWindfall();
        for (int i = 0; i < wins; ++i)
            z5::ActivityManager::getInstance()->onLevelFinished(
                { .levelId = z5::feature<z5::IGamePlayFeature>().getMaxLevelID(), .won = true, .goldSheets = 3, .stars = 7 });
        return;
    }
    const auto [asset, count] = windfalls[below(std::size(windfalls))];
    diary.note("is given " + std::to_string(count) + " of asset " + std::to_string(static_cast<int>(asset)));
    ledger.expectWindfall();
    z5::saveTogether([&] { z5::grant({ asset, count, z5::z5GameEventPlacement::unreported, false }); });
}

// Makes other players do to the guild what the local server never makes them do by itself.
void Monkey::stirGuild()
{
    const guild::SelfData& self = *guild::DataManager::getInstance()->getSelfData();
    // The requests below need a guild to name, so a player without one is left alone.
    if (!game.guilds || self.guild_id.empty())
        return;
    kiv_service::ApplyToJoinGuildRequest application;
    application.set_user_id(oneIn(2) ? "Clover" : "Bento");
    application.set_guild_id(self.guild_id);
    kiv_service::RemoveMemberRequest removal;
    removal.set_user_id(self.guild_id == "pour-decisions" ? "Maple" : self.guild_id == "tidy-potions" ? "Saffron" : "Amelie");
    removal.set_guild_id(self.guild_id);
    // The target is the player, who then finds himself put out of his guild.
    removal.set_target_user_id(self.user_id);
    kiv_service::PurchasePackageRequest gift;
    gift.set_user_id(self.guild_id == "tidy-potions" ? "Saffron" : "Otto");
    gift.set_package_id("silver");
    const std::pair<const char*, std::string> calls[] { { "ApplyToJoinGuild", application.SerializeAsString() },
        { "PurchasePackage", gift.SerializeAsString() }, { "RemoveMember", removal.SerializeAsString() } };
    const auto& [method, request] = calls[below(std::size(calls))];
    diary.note(std::string("lets another player call ") + method);
    try {
        // The server may refuse, as it would any player. That is a result to note and not a fault.
        game.guilds->perform(method, request);
    } catch (const backend::guilds::Refusal& refusal) {
        diary.note("  is refused with " + std::to_string(refusal.code));
    }
}

// --- Checks -----------------------------------------------------------------------------------------------------------

// Only taps and waits. Pressing back or leaving the game could remove the block, and so hide the fault.
void Monkey::awaitUnblocking()
{
    diary.note("waits for the screen to take taps");
    for (int tick = 1; sight.isBlocked() && !director().isEnding(); ++tick) {
        // A tick is 0.25 s, so 4 * 90 = 360 of them make the 90 s of game time, and tick 361
        // fails. The pause button is asked for first, because it tells that the board is what lies
        // under the shield.
        if (tick > 4 * longestBlock && sight.find(pauseButton))
            failOnScreen("a touch shield was left up: the board takes no taps");
        if (tick > 4 * longestBlock)
            failOnScreen(sight.cover.empty() ? "a screen has no way on" : "a touch shield was left up: " + sight.cover);
        // A tap every 1.5 s, since some screens go on only when they are touched.
        if (tick % 6 == 0)
            oneIn(2) ? tapAnywhere()
                     : tap("the middle", { director().getWindowSize().width / 2, director().getWindowSize().height / 2 });
        pass(0.25F);
        // The condition of the loop reads `sight`, which would stay blocked for good without a new
        // look.
        look();
    }
}

void Monkey::findWayOn()
{
    diary.note("looks for the way on");
    const std::string start = place;
    // A fresh count, so buttons that were pressed often in earlier steps get their full share
    // again.
    std::map<std::string, int> presses;
    // The look comes before the comparison in each round, because it is what updates `place`.
    for (int steps = 0; look(), place == start && !director().isEnding(); ++steps) {
        if (steps == longestSearch)
            failOnScreen("a screen has no way on");
        const Sight::Button* known = nullptr;
        // The first name in this order that is on the screen wins.
        for (const char* name : { playButton, pauseButton, "点主页", "主页按钮", "关闭" })
            known = known ? known : sight.find(name);
        // Comes before the use of `known`: `awaitUnblocking` looks anew, and a button found in the
        // old sight must not be used after that.
        if (sight.isBlocked())
            awaitUnblocking();
        else if (known && !oneIn(3))
            tap(known->name, known->middle);
        else if (sight.isBoardOpen)
            sight.isBoardUntouched ? playLevel() : pour();
        else if (oneIn(8))
            tapAnywhere();
        else if (const Sight::Button button = choose(presses); true)
            tap(button.name, button.middle);
        pass(0.5F);
    }
}

// When a level begins, the home page's screens should be gone. If there are more copies of a scene from level to level, they are
// never removed.
void Monkey::checkForLeftovers()
{
    std::map<std::string, int> counts = countScenesBesideBoard();
    // Adds scenes that are new, so that the loop below goes over old and new ones alike. Scenes
    // that are missing now count as 0 there.
    for (const auto& [file, count] : counts)
        scenesInLevels[file];
    for (auto& [file, seen] : scenesInLevels) {
        const int before = std::exchange(seen.count, counts[file]);
        // A fall starts the count of rises again, and an equal number keeps it. Counts of 1, 2, 2,
        // 3 and 4 in successive levels give 1, 2, 2, 3 and 4 rises, and the last one fails.
        seen.rises = seen.count < before ? 0 : seen.rises + (seen.count > before);
        if (seen.rises == risesOfLeftover)
            diary.fail("nodes have leaked: " + file + " is on the stage " + std::to_string(seen.count) + " times");
    }
}

void Monkey::failOnScreen(const std::string& fault)
{
    // Taken first, because the launch ends with `fail`.
    player.takeScreenshot(diary.folder / "fault.png");
    diary.fail(fault);
}

}
