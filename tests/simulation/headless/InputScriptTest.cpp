#include "simulation/headless/InputScript.h"
#include "simulation/model/systems/Commands.h"
#include "tests/framework/core/base/ErrorOf.h"

namespace Simulation {
namespace {

TEST(InputScript, TellsWhatPlayersDoFromATickOn) {
    const InputScript script(
        "", "# nobody\n\n7  2  -0.5 1  Rush Jump  # at once\n3\t0 0 0 CommandTest 1.5 Skill CommandTest -2");
    EXPECT_EQ(script.PlayerCount(), 3);
    EXPECT_EQ(script.LastTick(), 7);
    EXPECT_FALSE(script.Find(7, 0));
    const ScriptedInput* const second = script.Find(7, 2);
    ASSERT_TRUE(second);
    EXPECT_EQ(second->Input.Direction, Lockstep::FixedVector2(Lockstep::Fixed(-1) / 2, 1));
    EXPECT_TRUE(second->Input.Jump && second->Input.Rush && !second->Input.Skill);
    EXPECT_FALSE(second->Commands);
    const ScriptedInput* const first = script.Find(3, 0);
    ASSERT_TRUE(first && first->Commands);
    EXPECT_TRUE(first->Input.Skill.IsDown());
    ASSERT_EQ(first->Commands->Commands.size(), 2u);
    EXPECT_EQ(dynamic_cast<CommandTest&>(*first->Commands->Commands[1]).testFP, -2);
}

TEST(InputScript, ErrorsNameTheLine) {
    const std::pair<const char*, const char*> cases[] = {
        {"1 0 0 0\n0 0 0 0", "2: \"0\" is no tick"},
        {"1 32 0 0", "1: \"32\" is no player"},
        {"1 0 0", "1: the stick is missing"},
        {"1 0 0 1.01", "1: the stick goes from -1 to 1"},
        {"1 0 0 up", "1: \"up\" is no number"},
        {"1 0 0 0 jump", "1: there is no button and no command \"jump\""},
        {"1 0 0 0 CommandTest", "1: the number of CommandTest is missing"},
        {"1 0 0 0\n1 0 0 1", "2: the player has another line for this tick"},
    };
    for (const auto& [text, error] : cases)
        EXPECT_EQ(ErrorOf([&] { InputScript("a.script", text); }), std::string("a.script:") + error);
}

}  // namespace
}  // namespace Simulation
