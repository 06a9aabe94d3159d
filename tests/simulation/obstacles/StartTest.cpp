#include <filesystem>
#include <gtest/gtest.h>

#include "simulation/model/Bots.schema.h"
#include "tests/simulation/obstacles/ObstacleCourse.h"

// Tests the places where players wait for a round.
namespace Simulation::Testing {
namespace {

// A character stands on each place from which a round on this map starts.
class FullStart : public TestCourse {
public:
    explicit FullStart(const std::string& map, int waitingTime) : TestCourse(map, 15) {
        const auto& setting = dynamic_cast<const MapSetting&>(*Assets.Find(Config.MapSetting.Id));
        for (const MapStartGrounp& group : setting.startGrounps)
            for (const MapPoint& point : group.startPoints) {
                RuntimePlayer& player = Config.AIPlayers.emplace_back();
                player.UserID = static_cast<int>(Config.AIPlayers.size());
                player.PlayerPrototype = {
                    Assets.Find("battle/Character/PlayerCharacter|EntityPrototype")->Guid};
                Places.push_back(point.position);
            }
        HasFinish = !setting.endGrounps.empty();
        Config.isNormal = true;
        Config.PlayerCount = static_cast<std::uint8_t>(Places.size());
        Config.WaitingTime = waitingTime;
        Systems = Game.CreateSystems(Config, Simulation);
        Begin();
        Made->InitializeSystems();
        FightRules::OnPlayerConnected(*Made, Made->fight());
    }
    // Names an obstacle that has touched a character, or a character that has moved from its place.
    std::string FindTouched() const {
        for (const auto [entity, role] : Made->Walk<Role>()) {
            const FixedVector3 place = Places[static_cast<std::size_t>(role->startPositionIndex)];
            const std::string who = "whoever has place " + std::to_string(role->startPositionIndex);
            if (RoleRules::Is(*role, RoleRules::IsHited)) return who + " is knocked down";
            if ((PositionOf(entity) - place).Horizontal().Length() > Fixed(1) / 20) return who + " is pushed";
            for (const Lockstep::Hit3D& hit : Made->Heap().Resolve(role->queryHits))
                if (!hit.IsStatic() && !Made->Has<BotPaths>(hit.Entity)) return who + " touches an obstacle";
        }
        return "";
    }

    std::vector<FixedVector3> Places;
    bool HasFinish;
};

std::vector<std::string> MapsWithStarts() {
    std::vector<std::string> maps;
    const std::filesystem::path folder = "data/battle/Map";
    for (const auto& file : std::filesystem::recursive_directory_iterator(folder))
        if (std::string name = file.path().lexically_relative(folder);
            name.ends_with("_setting.asset") || name.ends_with(".course"))
            maps.push_back(name.substr(0, name.find_first_of("_.")));
    std::ranges::sort(maps);
    return maps;
}

class StartTest : public testing::TestWithParam<std::string> {};

bool IsPutTogether(const std::string& map) {
    return std::filesystem::exists("data/battle/Map/" + map + ".course");
}

TEST_P(StartTest, NobodyIsTouchedBeforeTheRace) {
    // So many seconds does the first round of a match wait for all players.
    FullStart course(GetParam(), 28);
    if (IsPutTogether(GetParam())) EXPECT_GE(course.Places.size(), 32u) << "two would have to share a place";
    while (course->Global().State != EGameplayState::InProgress) {
        course.Tick();
        ASSERT_EQ(course.FindTouched(), "") << "after " << course->Number() << " ticks";
    }
    EXPECT_EQ(course->Count<Role>(), static_cast<int>(course.Places.size()));
    EXPECT_EQ(course.Lines, std::vector<std::string>());
}

INSTANTIATE_TEST_SUITE_P(Maps, StartTest, testing::ValuesIn(MapsWithStarts()),
                         [](const auto& test) { return test.param.substr(test.param.rfind('/') + 1); });

TEST(Courses, BringBackWhoeverFallsOff) {
    for (const std::string& map : MapsWithStarts()) {
        if (!IsPutTogether(map)) continue;
        FullStart course(map, 1);
        while (course->Global().State != EGameplayState::InProgress) course.Tick();
        for (const auto [entity, role] : course->Walk<Role>()) course.PositionOf(entity).X += 30;
        EXPECT_EQ(course.RunAndCount<EventRebirthEvent>(5), std::ssize(course.Places)) << map;
    }
}

TEST(Courses, OfARaceTellWhoIsFirstAtTheHalf) {
    for (const std::string& map : MapsWithStarts()) {
        if (!IsPutTogether(map)) continue;
        FullStart course(map, 1);
        if (!course.HasFinish) continue;
        ASSERT_EQ(course->Count<TriggerSpeech>(), 1) << map;
        while (course->Global().State != EGameplayState::InProgress) course.Tick();
        std::vector<EntityRef> runners;
        for (const auto [runner, role] : course->Walk<Role>()) runners.push_back(runner);
        // The player of this client is the last of them.
        course.RoleOf(runners.back()).PlayerRef = 0;
        course->SetLocalPlayers(1);
        const auto [line, speech] = *course->Walk<TriggerSpeech>().begin();
        for (const int calls : {1, 0}) {
            course.PositionOf(runners[static_cast<std::size_t>(calls)]) = course.PositionOf(line);
            EXPECT_EQ(course.RunAndCount<EventSpeechEvent>(0.1), calls) << map;
        }
    }
}

}  // namespace
}  // namespace Simulation::Testing
