// The lives of players who have paid for the season pass and collect cards, and who now and then set the date ahead.
#include "platform/engine/file/file_utils.h"
#include "src/activity_lib/cards/model/merge_card_data_model.h"
#include "src/activity_lib/tile_pass/tile_pass_system.h"
#include "tests/support/activity_fixture.h"

#include <filesystem>
#include <unistd.h>

using namespace actlib;

namespace {

struct PassHost : FakeActivityHost, TilePassDelegate {
    void passActivated(Stamp) override { }
};

class WrongDates : public ActivityTest {
protected:
    static constexpr int endOfPass = 31, endOfAlbum = 61; // The first noon after it, in days after the first of March.

    // The model works on the cards it is given, so cards must be declared first: it is then built
    // before the model and destroyed after it.
    struct Album {
        static CardSet oneGroup()
        {
            CardSet set;
            set.season.days = 60;
            set.groups[1] = { .id = 1, .cards = { { .id = 1, .groupId = 1 }, { .id = 2, .groupId = 1 } } };
            return set;
        }

        MergeCardUserData cards { "cards.dat" };
        MergeCardDataModel model { oneGroup(), cards };
    };

    // The writable path must point to the folder before an album opens its file. The folder's name
    // is ready by then, since members are initialised before this body runs.
    WrongDates()
    {
        std::filesystem::create_directories(folder);
        vestra::FileUtils::getInstance()->setPlatformWritablePath(folder);
    }

    ~WrongDates() override
    {
        vestra::FileUtils::getInstance()->setPlatformWritablePath({});
        std::filesystem::remove_all(folder);
    }

    void SetUp() override
    {
        ActivityTest::SetUp();
        // Installed after the base class has set up the platform, and reading the field at each
        // call, so a visit only has to flip the field.
        ActivityPlatform::get().isDateRefuted = [this] { return isDateRefuted; };
    }

    void TearDown() override
    {
        album = nullptr;
        system = nullptr;
        host = nullptr;
        ActivityTest::TearDown();
    }

    // The seed is the number of the life, so a failing life can be repeated. The clock has to
    // stand at the first of March before the album's season starts, and the card is added after
    // that start, because a new season takes the cards away.
    void beginLife(int seed)
    {
        frame(0); // Frees what the last one has left.
        random.seed(seed);
        becomeNewPlayer();
        album = std::make_unique<Album>();
        album->cards.resetUserData();
        launchOn(0, 0);
        system->pass().setResUpdated();
        system->pass().claim(1, true);
        system->pass().activatePass();
        album->model.startNextSeasonIfOver();
        album->model.addCard(album->model.getCardGroupById(1).cards.front());
    }

    // Day 1.25 with 31 days ahead is 18:00 on 2 April. Both flags are cleared, as no time server
    // has answered yet at a launch.
    void launchOn(double day, int daysAhead)
    {
        setClock("2026-03-01 12:00");
        skip((day + daysAhead) * secondsPerDay);
        isDateConfirmed = isDateRefuted = false;
        host = vestra::makeRef<PassHost>();
        system = TilePassSystem::create("TilePass_card.json");
        system->setDelegate(host);
        system->init(true);
    }

    void hearFromTimeServer(int daysAhead)
    {
        isDateConfirmed = daysAhead == 0;
        isDateRefuted = !isDateConfirmed;
        // The answer may arrive within the second of the launch or in the next one. Only the init
        // after it lets the system react.
        skip(pick(0, 1));
        system->init(true);
    }

    // These are the two steps that can take something away, so a wrong date believed too early
    // would show here.
    void lookAtPassAndAlbum()
    {
        if (system->pass().maySettle())
            system->pass().settleSeason({});
        album->model.startNextSeasonIfOver();
    }

    // The player may look before a time server answers, afterwards, or not at all.
    void visit(double day, int daysAhead)
    {
        launchOn(day, daysAhead);
        // Each look happens in one visit of three and the answer in one of two, so two visits of
        // nine do nothing but launch.
        if (pick(0, 2) == 0)
            lookAtPassAndAlbum();
        if (pick(0, 1) == 0)
            hearFromTimeServer(daysAhead);
        if (pick(0, 2) == 0)
            lookAtPassAndAlbum();
    }

    // Both ends are included.
    int pick(int from, int to) { return std::uniform_int_distribution(from, to)(random); }
    bool hasPass() const { return system->pass().roundIsValid() && system->isActivated(); }
    bool hasCard() const { return album->model.countUnlockedCards() > 0; }

    bool isDateRefuted = false;
    std::mt19937 random;
    vestra::RefPtr<PassHost> host;
    vestra::RefPtr<TilePassSystem> system;
    std::unique_ptr<Album> album;

private:
    const std::string folder = testing::TempDir() + "wrong_dates_" + std::to_string(getpid()) + '/';
};

// Up to each end, every visit with the date ahead is followed by a true one 6 or 12 hours later,
// after which nothing may be lost. Then the same life goes on to the end of the album, where only
// the card still counts.
TEST_F(WrongDates, thePassAndTheAlbumStayUntilTheirTrueEndAndThenEnd)
{
    constexpr int lives = 8;
    for (int life = 0; life < lives; life++) {
        SCOPED_TRACE(life);
        beginLife(life);
        const bool isOnline = life % 2 == 0;
        // Without a time server the end is believed only after four days of doubt. Such a life
        // looks on five days, from end to end + 4, and loses its goods at the last look; an online
        // one loses them at the first. In the visits before, even an offline life may hear from a
        // server.
        const int daysOfDoubt = isOnline ? 0 : 4;
        double day = 1;
        for (const int end : { endOfPass, endOfAlbum }) {
            const auto isKept = [&] { return end == endOfPass ? hasPass() && hasCard() : hasCard(); };
            for (; day < end - 1; day += pick(1, 6)) {
                visit(day, pick(0, 1) == 0 ? 31 : 365);
                visit(day + 0.25 * pick(1, 2), 0);
                ASSERT_TRUE(isKept()) << day;
            }
            for (int late = 0; late <= daysOfDoubt; late++) {
                // Checked before each launch, so that it covers the look of the day before.
                ASSERT_TRUE(isKept()) << end + late;
                launchOn(end + late, 0);
                if (isOnline)
                    hearFromTimeServer(0);
                lookAtPassAndAlbum();
            }
            EXPECT_FALSE(isKept());
            day = end + daysOfDoubt + 1;
        }
    }
}

}
