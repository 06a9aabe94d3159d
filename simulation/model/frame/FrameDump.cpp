#include "simulation/model/frame/FrameDump.h"

#include "platform/lockstep/entities/BuiltInComponents.h"
#include "platform/lockstep/physics/Body3D.h"
#include "platform/lockstep/physics/Collider3D.h"
#include "simulation/model/BattleAssets.schema.io.h"
#include "simulation/model/Characters.schema.io.h"
#include "simulation/model/records/ComponentFunctions.h"

namespace Simulation {

template <>
struct FieldsOf<RuntimePlayer> {
    template <class TSelf, class TVisitor>
    static void Visit(TSelf& self, TVisitor&& visit) {
        visit("UserID", self.UserID);
        visit("PlayerType", self.PlayerType);
        visit("Nickname", self.Nickname.value_or(""));
        visit("PlayerPrototype", self.PlayerPrototype);
        visit("SkinId", self.SkinId);
        visit("skill", self.skill);
        visit("taskConfig", self.taskConfig);
        visit("isStatistics", self.isStatistics);
        visit("teamID", self.teamID);
    }
};
template <>
struct FieldsOf<RuntimeConfig> {
    template <class TSelf, class TVisitor>
    static void Visit(TSelf& self, TVisitor&& visit) {
        visit("Seed", self.Seed);
        visit("Map", self.Map);
        visit("SimulationConfig", self.SimulationConfig);
        visit("PlayerCount", self.PlayerCount);
        visit("WaitingTime", self.WaitingTime);
        visit("StartTime", self.StartTime);
        visit("MaxTime", self.MaxTime);
        visit("MapSetting", self.MapSetting);
        visit("MaxPassCount", self.MaxPassCount);
        visit("LevelType", self.LevelType);
        visit("GameMode", self.GameMode);
        visit("isNormal", self.isNormal);
        for (const RuntimePlayer& player : self.AIPlayers) visit("AIPlayer", player);
        visit("RoundCount", self.RoundCount);
        visit("TargetScore", self.TargetScore);
        visit("vipId", self.vipId);
        visit("levelSetId", self.levelSetId);
    }
};

std::string DumpFrame(const Frame& frame) {
    FramePrinter printer(&frame.Heap());
    printer.Print("tick", frame.Number());
    printer.Print("RuntimeConfig", frame.RuntimeConfig());
    for (int player = 0; player < Lockstep::MaxPlayers; ++player)
        if (const RuntimePlayer* const data = frame.GetPlayerData(player))
            printer.Print("player " + std::to_string(player), *data);
    printer.Print("Global", frame.Global());
    printer.Print("entities", frame.EntityCount());
    PrintComponents<Lockstep::MapEntityLink>(frame, "MapEntityLink", printer);
    PrintComponents<Lockstep::Body3D>(frame, "Body3D", printer);
    PrintComponents<Lockstep::Collider3D>(frame, "Collider3D", printer);
    PrintComponents<Lockstep::Transform3D>(frame, "Transform3D", printer);
    PrintComponents<Lockstep::ViewLink>(frame, "ViewLink", printer);
    PrintComponents(frame, printer);
    // The checksum can differ where no field does, for example when the lists lie at other places in the
    // frame.
    printer.Print("checksum", frame.Checksum());
    return printer.Text();
}

std::string DumpConfig(const RuntimeConfig& config) {
    FramePrinter printer(nullptr);
    printer.Print("RuntimeConfig", config);
    return printer.Text();
}

}  // namespace Simulation
