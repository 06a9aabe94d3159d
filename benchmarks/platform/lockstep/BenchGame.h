/*
 * Gives the lockstep benchmarks a game with data of a realistic size but hardly any rules.
 * Definition is the factory for the config, the players, the systems and the Frame. The Frame
 * keeps its Globals in a record that it allocates from its base, and unpacks each player's
 * serialized Input into that player's slot there.
 */
#pragma once

#include "platform/lockstep/frame/GameDefinition.h"
#include "platform/lockstep/stream/FrameSerializer.h"
#include "platform/lockstep/systems/BuiltInSystems.h"

namespace Lockstep::Bench {

// As large as the inputs of a battle.
struct Input {
    Fixed CameraYaw;
    ButtonState Jump;
    ButtonState Rush;
    ButtonState Skill;
    std::int32_t Unused = 0;
    FixedVector2 Direction;

    // The order of these calls is the layout of the stream, and ReadPlayerInput reads with it, so
    // a writer has to keep the same order. Unused is not sent; it only takes up room in the
    // struct.
    static void Serialize(Input* input, FrameSerializer& serializer) {
        serializer.Serialize(input->CameraYaw);
        serializer.Serialize(input->Jump);
        serializer.Serialize(input->Rush);
        serializer.Serialize(input->Skill);
        serializer.Serialize(input->Direction);
    }
};

struct Globals {
    AssetRef<MapAsset> Map;
    std::uint64_t Connected;
    Fixed DeltaTime;
    FixedRandom Random;
    FrameMetadata Metadata;
    Input Inputs[MaxPlayers];
    std::uint64_t Enabled[16];
};

// A component with the size of most of them, and a larger one.
struct Item {
    // 12 values of 8 bytes make 96 bytes, against 960 for the values of Character.
    std::int64_t Values[12];
};
struct Character {
    std::int64_t Values[120];
    ListHandle<std::int64_t> Hits;
    std::int32_t Unused;
};

class Config : public RuntimeConfigBase {
public:
    void SerializeUserData(BitStream&) override {}
    // The cast is unchecked, so other must be a Config. The class has no fields of its own, so the
    // assignment copies what the base class copies.
    void Assign(const RuntimeConfigBase& other) override { *this = static_cast<const Config&>(other); }
    void TakeRound(const RuntimeConfigBase& next) override { Assign(next); }
    int Round() const override { return 0; }
};

class Player : public RuntimePlayerBase {
public:
    void SerializeUserData(BitStream&) override {}
};

class Frame : public FrameBase {
public:
    // The base is constructed first, so AllocateRecord can already be called for globals_. The
    // reference is bound once for the life of the frame and relies on the record staying at its
    // address.
    explicit Frame(const FrameContext& context)
        : FrameBase(context), globals_(*static_cast<Globals*>(AllocateRecord(sizeof(Globals)))) {
        ComponentRegistry::Setup([](ComponentRegistry& registry) {
            registry.Add<Item>(nullptr, nullptr, nullptr);
            registry.Add<Character>(nullptr, nullptr, nullptr);
        });
        // The components are registered by now. The base gets the members of Globals that it works
        // with, while Inputs stays with this class.
        Initialize({globals_.Map, globals_.Connected, globals_.DeltaTime, globals_.Random, globals_.Metadata,
                    globals_.Enabled});
    }

protected:
    void ReadPlayerInput(int player, FrameSerializer& serializer) override {
        Input input;
        Input::Serialize(&input, serializer);
        // The player number is the index into Inputs, so it must lie between 0 and MaxPlayers - 1.
        // Buttons are not copied over like the other fields: Update takes the frame number and
        // whether the button is down, so the slot keeps a button state of its own from frame to
        // frame.
        Input& slot = globals_.Inputs[player];
        slot.CameraYaw = input.CameraYaw;
        slot.Direction = input.Direction;
        slot.Jump.Update(Number(), input.Jump.IsDown());
        slot.Rush.Update(Number(), input.Rush.IsDown());
        slot.Skill.Update(Number(), input.Skill.IsDown());
    }

private:
    Globals& globals_;
};

// Overrides nothing, so what it adds to a tick is the engine's own cost per system.
class IdleSystem : public SystemBase {};

class Definition : public GameDefinition {
public:
    std::uint64_t Schema() const override { return 1; }
    void OnChecksumsDiffer(const FrameBase&, int, std::string_view) const override {}
    std::unique_ptr<RuntimeConfigBase> CreateConfig() const override { return std::make_unique<Config>(); }
    std::unique_ptr<RuntimePlayerBase> CreatePlayer() const override { return std::make_unique<Player>(); }
    // As many as a battle has.
    SystemList CreateSystems(const RuntimeConfigBase&, const SimulationConfig&) const override {
        std::vector<std::unique_ptr<SystemBase>> systems;
        // These two count towards the 18, so the loop below adds 16 idle systems.
        systems.push_back(std::make_unique<EntityPrototypeSystem>());
        systems.push_back(std::make_unique<PlayerConnectedSystem>());
        while (systems.size() < 18) systems.push_back(std::make_unique<IdleSystem>());
        return SystemList(std::move(systems));
    }
    std::unique_ptr<FrameBase> CreateFrame(const FrameContext& context) const override {
        return std::make_unique<Frame>(context);
    }
    int InputSize() const override { return 25; }
};

}  // namespace Lockstep::Bench
