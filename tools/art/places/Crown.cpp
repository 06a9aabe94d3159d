/*
 * Models the crown as one shape, a hollow band with leaning spikes, balls on their tips and gems
 * around it, and hangs its mesh on a template with a single bone.
 */
#include <array>
#include <cmath>
#include <numbers>

#include "platform/engine/scene/Scenes.h"
#include "tools/art/places/PlaceMaker.h"

namespace Art {

namespace {

// A point at `height` above the foot of the crown, at a share of the way around. 0 is the front.
Vector3 Around(float share, float radius, float height) {
    const float angle = 2 * std::numbers::pi_v<float> * share;
    return {std::sin(angle) * radius, height, std::cos(angle) * radius};
}

}  // namespace

Handle<GameObject> PlaceMaker::MakeCrown() {
    constexpr int points = 5;
    constexpr float radius = 0.21f;
    Shape crown(0.014f);
    crown.In({props_["Sun"]}, 0.015f).Disc({0, 0.06f, 0}, radius, 0.06f, 0.03f);
    for (int i = 0; i < points; ++i) {
        const float share = static_cast<float>(i) / points;
        // Spikes lean outwards, from 0.165 at the foot to 0.23 at the tip.
        crown.Limb(Around(share, radius - 0.045f, 0.08f), 0.062f, Around(share, radius + 0.02f, 0.27f),
                   0.024f);
    }
    // Hollows the band and the feet of the spikes to a radius of 0.16. The cut runs from -0.1 to
    // 0.5, so the crown is open below and above.
    crown.Disc({0, 0.2f, 0}, radius - 0.05f, 0.3f, 0.02f).Cut();
    crown.In({props_["LightSun"]});
    for (int i = 0; i < points; ++i)
        crown.Ball(Around(static_cast<float>(i) / points, radius + 0.025f, 0.29f), Vector3(0.042f));
    constexpr std::array gems = {"Coral", "Sky"};
    for (int i = 0; i < 2 * points; ++i) {
        // Even gems sit below the spikes and are coral, odd ones sit between them.
        crown.In({props_[gems.at(static_cast<std::size_t>(i % 2))]});
        crown.Ball(Around(static_cast<float>(i) / (2 * points), radius, 0.07f), Vector3(0.034f));
    }

    const std::shared_ptr<Engine::Mesh> mesh = MakeMesh(crown, 0.001f);
    mesh->SetName("crown");
    // One pose for the one bone below, which is the object itself, so the crown moves as a rigid
    // piece.
    mesh->BindPoses = {Engine::Matrix::Identity};
    const Handle<GameObject> object = scenes_.CreateTemplate("crown");
    const auto renderer = object->AddComponent<Engine::FigureRenderer>();
    renderer->Mesh = mesh;
    renderer->Bones = {object};
    renderer->SetMaterials({std::make_shared<Engine::Material>()});
    return object;
}

}  // namespace Art
