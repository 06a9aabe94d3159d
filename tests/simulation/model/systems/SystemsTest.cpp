/*
 * Tests how systems are reached: by signals of the frame, by commands of players and by named
 * notifications, and how layer names become numbers. A signal goes to the enabled systems that
 * implement its interface, in the order in which they were handed to the frame. The layers are
 * static, so what one call of SetLayers leaves behind is seen by the next.
 */
#include "simulation/model/systems/Commands.h"
#include "simulation/model/systems/ObjectLayer.h"
#include "simulation/model/systems/Systems.h"
#include "tests/simulation/model/BattleFrame.h"

namespace Simulation::Testing {
namespace {

std::string Heard;

// Two of the listeners of a character's triggers.
struct First : Lockstep::SystemBase, ISignalCharacterTriggerEnterCallback, ISignalGameStart2Inprogress {
    void CharacterTriggerEnterCallback(Frame&, Lockstep::EntityRef, Lockstep::Hit3D hit) override {
        Heard += "first " + std::to_string(hit.StaticCollider) + ", ";
        // The hit was passed by value, so this does not reach Second, which still hears 7.
        hit.StaticCollider = 0;
    }
    void GameStart2Inprogress(Frame& frame) override {
        Heard += "start, ";
        // Holds for the signals that follow: neither the second start nor the second trigger
        // reaches First.
        frame.Disable<First>();
    }
};
struct Second : Lockstep::SystemBase, ISignalCharacterTriggerEnterCallback {
    void CharacterTriggerEnterCallback(Frame&, Lockstep::EntityRef, Lockstep::Hit3D hit) override {
        Heard += "second " + std::to_string(hit.StaticCollider) + ", ";
    }
};

TEST(FrameSignals, ReachEnabledSystemsInTheirOrder) {
    // The text is global, so what an earlier run of the test left has to go first.
    Heard.clear();
    std::vector<std::unique_ptr<Lockstep::SystemBase>> systems;
    systems.push_back(std::make_unique<First>());
    systems.push_back(std::make_unique<Second>());
    const BattleFrame frame(std::move(systems));
    Lockstep::Hit3D hit{};
    hit.StaticCollider = 7;
    frame->Signals.CharacterTriggerEnterCallback({}, hit);
    frame->Signals.RoleSpawnCallback({});  // no system listens
    frame->Signals.GameStart2Inprogress();
    frame->Signals.GameStart2Inprogress();
    frame->Signals.CharacterTriggerEnterCallback({}, hit);
    EXPECT_EQ(Heard, "first 7, second 7, start, second 7, ");
}

TEST(ObjectLayer, KeepsWhatAConfigurationLacks) {
    Lockstep::SimulationConfig simulation;
    simulation.Layers = {"Default", "ground", "Player", "player", "3D"};
    ObjectLayer::SetLayers(simulation);
    EXPECT_EQ(ObjectLayer::Player, 3) << "the case counts";
    // Default has place 0, ground 1 and 3D 4, which gives the bits 1, 2 and 16.
    EXPECT_EQ(ObjectLayerMask::KccCollider, 1 | 2 | 16);

    simulation.Layers = {"Ignore", "Default"};
    ObjectLayer::SetLayers(simulation);
    EXPECT_EQ(ObjectLayer::Player, 3);
    // Default has moved to place 1. The names ground and 3D are missing and keep 1 and 4 from the
    // call before, so two of the bits coincide.
    EXPECT_EQ(ObjectLayerMask::KccCollider, 2 | 2 | 16);
}

TEST(CommandSystem, ExecutesCommandsInVerifiedFrames) {
    const BattleFrame frame;
    Role role;
    role.PlayerRef = 5;
    frame->Add(frame->Create(), role);
    role.PlayerRef = -1;  // bots may have any number
    frame->Add(frame->Create(), role);
    CommandTest command;
    command.testFP = 2;
    frame->SetCommand(5, &command);
    CommandSystem system;
    system.Update(*frame);
    EXPECT_EQ(frame.Lines, (std::vector<std::string>{"CommandTest 2.000000"}));
    frame->SetPredicted(true);
    // The command is still set, but a predicted frame does not execute it, so no second line
    // appears.
    system.Update(*frame);
    EXPECT_EQ(frame.Lines.size(), 1u);
}

TEST(NotifySystem, KeepsTheLastListenerOfAName) {
    const BattleFrame frame;
    NotifySystem system;
    std::string heard;
    system.AddListen("test1", [&](Frame&, Lockstep::EntityRef) { heard += "old"; });
    system.AddListen("test1",
                     [&](Frame&, Lockstep::EntityRef entity) { heard += std::to_string(entity.Index); });
    system.DoListen(*frame, {4, 1}, "test1");
    // A name without a listener is passed over without an error.
    system.DoListen(*frame, {4, 1}, "test2");
    EXPECT_EQ(heard, "4");
}

}  // namespace
}  // namespace Simulation::Testing
