#include "simulation/model/systems/ObjectLayer.h"

namespace Simulation {

void ObjectLayer::SetLayers(const Lockstep::SimulationConfig& simulationConfig) {
    static constexpr std::pair<std::string_view, int*> places[] = {
        {"Default", &Default}, {"Ignore", &Ignore}, {"player", &Player},
        {"Pickup", &Pickup},   {"ground", &Ground}, {"3D", &Layer3D},
    };
    const auto& layers = simulationConfig.Layers;
    for (std::size_t index = 0; index < layers.size(); ++index)
        for (const auto& [name, layer] : places)
            if (layers[index] == name) *layer = static_cast<int>(index);
    ObjectLayerMask::UpdateMasks();
}

void ObjectLayerMask::UpdateMasks() {
    const auto mask = [](int layer) { return static_cast<int>(1u << (layer & 31)); };
    Default = mask(ObjectLayer::Default);
    Ignore = mask(ObjectLayer::Ignore);
    Player = mask(ObjectLayer::Player);
    Ground = mask(ObjectLayer::Ground);
    Layer3D = mask(ObjectLayer::Layer3D);
    KccCollider = Default | Ground | Layer3D;
}

}  // namespace Simulation
