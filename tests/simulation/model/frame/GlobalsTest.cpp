/*
 * Tests three parts of a frame's state: the globals that record who passed a round, the question
 * of who is a teammate, and the input of the players. Results are kept per round, and the round in
 * play comes from RuntimeConfig().RoundCount, so moving it on changes what the same calls answer.
 * The button tests run tick by tick, since a press counts in the tick where it begins and holding
 * lasts longer.
 */
#include "simulation/model/frame/InputButtons.h"
#include "tests/simulation/model/BattleFrame.h"

namespace Simulation::Testing {
namespace {

TEST(Globals, OnlyWhoPassedARoundJoinsTheNext) {
    const BattleFrame frame;
    _globals_& globals = frame->Global();
    EXPECT_TRUE(globals.GetPassPlayer(*frame).empty()) << "before the match";
    globals.Init(*frame);
    EXPECT_EQ(globals.vipPos, -1);
    EXPECT_TRUE(globals.CanJoinCurGround(*frame, 1));

    for (const int player : {7, 8, 9}) globals.RegisterPlayer(*frame, player);
    EXPECT_EQ(globals.GetPlayerRank(*frame, 7), -1);
    globals.PassLevel(*frame, 7, 1, true);
    globals.PassLevel(*frame, 8, 2, true);
    globals.PassLevel(*frame, 9, 3, false);
    // Player 1 was not registered, so this call is dropped without an error and leaves neither a
    // rank nor a pass.
    globals.PassLevel(*frame, 1, 4, true);
    EXPECT_EQ(globals.GetPassPlayer(*frame), (std::vector{7, 8}));
    EXPECT_EQ(globals.GetNoPassPlayer(*frame), (std::vector{9}));
    EXPECT_EQ(globals.GetPlayerRank(*frame, 9), 3);
    EXPECT_EQ(globals.GetPlayerRank(*frame, 1), 0) << "nobody knows that one";
    EXPECT_TRUE(globals.GetPlayerResult(*frame, 8));
    EXPECT_FALSE(globals.GetPlayerResult(*frame, 9));

    frame->RuntimeConfig().RoundCount = 1;
    EXPECT_TRUE(globals.CanJoinCurGround(*frame, 7));
    EXPECT_FALSE(globals.CanJoinCurGround(*frame, 9));
    EXPECT_FALSE(globals.CanJoinCurGround(*frame, 1));
    // The known players carry over to the new round, but their results do not: the passes of round
    // 0 do not count here.
    EXPECT_EQ(globals.GetNoPassPlayer(*frame), (std::vector{7, 8, 9}));
    globals.RegisterPlayer(*frame, 7);
    globals.PassLevel(*frame, 7, 5, false);
    EXPECT_EQ(globals.GetPlayerRank(*frame, 7), 5);
    // Player 8 is known from round 0 but was not registered for round 1. Unlike the unknown player
    // 1 above, he makes PassLevel throw.
    EXPECT_THROW(globals.PassLevel(*frame, 8, 5, true), std::out_of_range) << "this one did not come";
    EXPECT_FALSE(globals.IsPassCurGround(*frame, 8));
}

TEST(Globals, TeammatesAreOnOneTeamOfATeamRound) {
    const BattleFrame frame;
    for (const auto& [id, team] : {std::pair{1, 2}, {2, 3}, {3, 2}}) {
        Role role;
        role.UUID = id;
        role._teamIndex = team;
        frame->Add(frame->Create(), role);
    }
    const _globals_& globals = frame->Global();
    EXPECT_FALSE(globals.IsTeammate(*frame, 1, 3));
    // Up to here the round is not one of teams, so equal team indices count for nothing.
    frame->RuntimeConfig().LevelType = LevelType::Oppose;
    EXPECT_TRUE(globals.IsTeammate(*frame, 1, 3));
    EXPECT_TRUE(globals.IsTeammate(*frame, 3, 1));
    EXPECT_FALSE(globals.IsTeammate(*frame, 1, 2));
    EXPECT_FALSE(globals.IsTeammate(*frame, 1, 4));
}

Input Holding(bool jump) {
    Input input;
    input.CameraYaw = 90;
    input.Jump = jump;
    return input;
}

TEST(PlayerInput, AButtonIsPressedInOneTickAlone) {
    const BattleFrame frame;
    std::string pressed, down;
    for (int tick = 1; tick <= 6; ++tick) {
        frame->BeginTick();
        frame->SetPlayerInput(31, Holding(tick >= 2 && tick < 5));
        const Input& input = frame->GetPlayerInput(31);
        pressed += input.WasPressed(InputButtons::Jump) ? 'x' : '.';
        down += input.IsDown(InputButtons::Jump) ? 'x' : '.';
        EXPECT_EQ(input.CameraYaw, 90);
        EXPECT_FALSE(input.IsDown(InputButtons::Rush));
        // IsDown asks for the given buttons together, so holding Jump does not answer for Jump and
        // Skill.
        EXPECT_FALSE(input.IsDown(InputButtons::Jump | InputButtons::Skill));
    }
    EXPECT_EQ(pressed, ".x....");
    EXPECT_EQ(down, ".xxx..");
    // The button is held in ticks 2 to 4, so tick 5 is the first without it, and that number is
    // kept as Released.
    EXPECT_EQ(frame->GetPlayerInput(31).Jump.Released, 5);
    for (const int nobody : {32, -1}) EXPECT_THROW(frame->GetPlayerInput(nobody), std::out_of_range);
}

TEST(InputButtons, AreFlags) {
    const InputButtons both = SetFlag(InputButtons::Jump, InputButtons::Skill);
    EXPECT_TRUE(IsFlagSet(both, InputButtons::Skill));
    EXPECT_FALSE(IsFlagSet(both, InputButtons::Jump | InputButtons::Rush));
    // Asking for no flag at all yields true.
    EXPECT_TRUE(IsFlagSet(both, {}));
    EXPECT_EQ(ClearFlag(both, InputButtons::Skill | InputButtons::Rush), InputButtons::Jump);
}

// The button is pressed in the last input that arrives.
TEST(PlayerInput, OfALostPlayerHoldsWithoutPressingAgain) {
    const BattleFrame frame;
    Lockstep::BitStream stream;
    Lockstep::FrameSerializer serializer(stream);
    Input::Write(serializer, Holding(true));
    EXPECT_EQ(stream.Written().size(), 25u);
    std::string pressed;
    for (int tick = 1; tick <= 4; ++tick) {
        frame->BeginTick();
        // Input arrives in tick 2 alone. In ticks 3 and 4 the frame goes on with it, so the button
        // stays down, but the press belongs to tick 2.
        if (tick == 2) frame->SetInput(3, stream.Written(), Lockstep::InputFlags::None);
        frame->Update();
        pressed += frame->GetPlayerInput(3).WasPressed(InputButtons::Jump) ? 'x' : '.';
    }
    EXPECT_EQ(pressed, ".x..");
    EXPECT_TRUE(frame->GetPlayerInput(3).IsDown(InputButtons::Jump));
    EXPECT_EQ(frame->GetPlayerInput(4).Jump, Lockstep::ButtonState()) << "who never sent any";
}

}  // namespace
}  // namespace Simulation::Testing
