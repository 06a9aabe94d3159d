#include <functional>
#include <limits>
#include <map>
#include <sanitizer/allocator_interface.h>
#include <typeinfo>
#include <utility>

#include "app/core/UITag.h"
#include "framework/engine/resource/bundles/ABSystemImpl.h"
#include "tests/app/battle/session/BattleEvening.h"

namespace Quen {
namespace {

// One client plays a whole evening. From the second game on, each game leaves the client as the one before
// did.
class ManyMatchesTest : public BattleEvening {
protected:
    // What exists while nothing is played.
    struct Inventory {
        std::map<std::string, int> Components;
        std::map<std::string, int> References;  // to what was loaded
        long Bytes = 0;
    };

    // Returns the least number of bytes by which the process has grown in a game. The server and others keep
    // something now and then, but what piles up does so in each game.
    long GrowthIn(int games, const std::function<void()>& play) {
        play();
        GoHome();
        play();
        Inventory before = Count();
        long least = std::numeric_limits<long>::max();
        bool hasGrown = games == 1;
        for (int i = 0; i < games; ++i) {
            play();
            const Inventory now = Count();
            // The pool of figures in windows grows once, when two of them load together.
            if (now.Components != before.Components && !std::exchange(hasGrown, true)) {
                before = now;
                continue;
            }
            EXPECT_EQ(now.Components, before.Components);
            EXPECT_EQ(now.References, before.References);
            least = std::min(least, now.Bytes - before.Bytes);
            before = now;
        }
        return least;
    }

private:
    void GoHome() {
        UIManager::Instance().CloseAll(true);
        // Waits for what still loads for closed windows, and goes when it comes.
        std::size_t components = 0;
        for (int quiet = 0; quiet < 40; ++quiet) {
            Pass();
            const std::size_t now = application.Scenes().FindComponents<Engine::Component>().size();
            if (std::exchange(components, now) != now) quiet = 0;
        }
    }
    Inventory Count() {
        GoHome();
        Inventory all;
        for (const auto* const component : application.Scenes().FindComponents<Engine::Component>())
            ++all.Components[typeid(*component).name()];
        for (const auto& [url, references] : Code::System::AB::ABSystemImpl::Inst().RefCounts())
            all.References[url] = references;
        all.Bytes = static_cast<long>(__sanitizer_get_current_allocated_bytes());
        return all;
    }
};

TEST_F(ManyMatchesTest, LeaveNothingBehind) {
    const long growth = GrowthIn(1, [&] {
        LookForMatch();
        MakeSmall({kShort, kShort});
        PassUntil([] { return IsOnTop(UITag::GameChampion); });
    });
    // This is less than what belongs to a course.
    EXPECT_LT(growth, 256 << 10);
}

TEST_F(ManyMatchesTest, NorDoTimeTrials) {
    const long growth = GrowthIn(5, [&] {
        Data().GameMode = GameMode::TIMING;
        match.StartSingleGame(kShort, nullptr, MatchState::TimeSingle);
        PassUntil([] { return IsOnTop(UITag::TimeingRaceAccounts); });
    });
    // This is less than the few listeners of a course.
    EXPECT_LT(growth, 1 << 10);
}

}  // namespace
}  // namespace Quen
