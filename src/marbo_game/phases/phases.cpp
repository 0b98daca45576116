/*
 * Builds the phases that surround a level, and reads the settings of the player's A/B group for
 * them. The win streak adapter is made first, because both prestart adapters are given its record,
 * and the caller receives the whole set as its owner. The group's settings are read from KivABTest
 * anew on each call, with nothing cached here.
 */
#include "src/marbo_game/ab_test/kiv_ab_test.h"
#include "src/marbo_game/phases/fail/fail_adapter.h"
#include "src/marbo_game/phases/prefail/prefail_adapter.h"
#include "src/marbo_game/phases/prequit/prequit_adapter.h"
#include "src/marbo_game/phases/prestart/prestart_adapter.h"
#include "src/marbo_game/phases/status/status_adapter.h"
#include "src/marbo_game/phases/succeed/succeed_adapter.h"
#include "src/marbo_game/phases/win_streak/win_streak_adapter.h"

namespace z5 {

LevelPhases createPhases()
{
    using Place = z5GamePrestartAdapter::Place;
    auto winStreak = std::make_unique<z5WinStreakAdapter>();
    auto outer = std::make_unique<z5GamePrestartAdapter>(Place::home, winStreak->record());
    auto inner = std::make_unique<z5GamePrestartAdapter>(Place::level, winStreak->record());
    // Refers to the adapter itself and not to the local `outer`, which is moved from below: moving
    // a unique_ptr leaves its object in place. The callback must not run once the home adapter is
    // destroyed.
    auto status = std::make_unique<z5GameStatusAdapter>([&home = *outer] { home.createContinueWindow(); });
    return {
        .winStreak = std::move(winStreak),
        .status = std::move(status),
        .prestartOuter = std::move(outer),
        .prestartInner = std::move(inner),
        .succeed = std::make_unique<z5GameSucceedAdapter>(),
        .prefail = std::make_unique<z5GamePrefailAdapter>(),
        .fail = std::make_unique<z5GameFailAdapter>(),
        .prequit = std::make_unique<z5GamePrequitAdapter>(),
    };
}

PhaseVariants variantsOfPlayersGroup()
{
    const KivABTest& test = *KivABTest::getInstance();
    return {
        .templateType = test.getTemplateType(),
        .tutorialLevelNum = test.getTutorialLevelNum(),
        .succeedPageType = test.getSucceedPageType(),
        .isSucceedPageADEnable = test.isSucceedPageADEnable(),
        .isComboEnabled = test.isComboEnabled(),
    };
}

}
