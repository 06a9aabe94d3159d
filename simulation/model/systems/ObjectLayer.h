#pragma once

#include "platform/lockstep/assets/AssetBase.h"

namespace Simulation {

// The layers that the rules know, by their names in the simulation configuration. The tables are the same for
// all battles of a process: where a configuration lacks a name, the last one that had it counts.
struct ObjectLayer {
    static inline int Default = 0;
    static inline int Ignore = 0;
    static inline int Player = 0;
    static inline int Pickup = 0;
    static inline int Ground = 0;
    static inline int Layer3D = 0;

    static void SetLayers(const Lockstep::SimulationConfig& simulationConfig);
};

// A bit for each layer.
struct ObjectLayerMask {
    static inline int Default = 1;
    static inline int Ignore = 1;
    static inline int Player = 1;
    static inline int Ground = 1;
    static inline int Layer3D = 1;
    static inline int KccCollider = 1;  // what characters cannot walk through

    static void UpdateMasks();
};

}  // namespace Simulation
