/*
 * Turns the layer names of a configuration into indices and then into bit masks, both kept in
 * static values that the whole process shares. SetLayers finishes the indices before UpdateMasks
 * derives the masks from them.
 */
#include "simulation/model/systems/ObjectLayer.h"

namespace Simulation {
namespace {

// Only writes what has changed, since battles on other threads read these values.
void Set(int& place, int value) {
    if (place != value) place = value;
}

}  // namespace

void ObjectLayer::SetLayers(const Lockstep::SimulationConfig& simulationConfig) {
    static constexpr std::pair<std::string_view, int*> places[] = {
        {"Default", &Default}, {"Ignore", &Ignore}, {"player", &Player},
        {"Pickup", &Pickup},   {"ground", &Ground}, {"3D", &Layer3D},
    };
    const auto& layers = simulationConfig.Layers;
    // If a name occurs twice, the higher index stays.
    for (std::size_t index = 0; index < layers.size(); ++index)
        for (const auto& [name, layer] : places)
            if (layers[index] == name) Set(*layer, static_cast<int>(index));
    ObjectLayerMask::UpdateMasks();
}

void ObjectLayerMask::UpdateMasks() {
    // The index is cut to 0..31 to keep the shift defined, so 33 would give bit 1.
    const auto set = [](int& mask, int layer) { Set(mask, static_cast<int>(1u << (layer & 31))); };
    set(Default, ObjectLayer::Default);
    set(Ignore, ObjectLayer::Ignore);
    set(Player, ObjectLayer::Player);
    set(Ground, ObjectLayer::Ground);
    set(Layer3D, ObjectLayer::Layer3D);
    // Combines masks set just above, so it has to come last.
    Set(KccCollider, Default | Ground | Layer3D);
}

}  // namespace Simulation
