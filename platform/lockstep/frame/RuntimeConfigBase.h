#pragma once

#include "platform/lockstep/assets/AssetBase.h"
#include "platform/lockstep/stream/BitStream.h"

namespace Lockstep {

// What a run starts from, the same for all clients. A game adds its own fields in a derived class. Each frame
// has a copy, which is part of its state and which the rules may change.
class RuntimeConfigBase {
public:
    virtual ~RuntimeConfigBase() = default;

    std::int32_t Seed = 0;
    AssetRef<MapAsset> Map;
    AssetRef<Lockstep::SimulationConfig> SimulationConfig;

    void Serialize(BitStream& stream) {
        stream.Serialize(Seed);
        stream.Serialize(Map);
        stream.Serialize(SimulationConfig);
        SerializeUserData(stream);
    }
    virtual void SerializeUserData(BitStream& stream) = 0;

    // Takes all fields of `other`, which is of the same class.
    virtual void Assign(const RuntimeConfigBase& other) = 0;
    // Takes the fields that may change from round to round.
    virtual void TakeRound(const RuntimeConfigBase& next) = 0;
    // The number of the round, from 0.
    virtual int Round() const = 0;
};

// What a player brings into the match.
class RuntimePlayerBase {
public:
    virtual ~RuntimePlayerBase() = default;
    virtual void SerializeUserData(BitStream& stream) = 0;
};

}  // namespace Lockstep
