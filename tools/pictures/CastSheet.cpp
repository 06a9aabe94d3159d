#include "tools/pictures/CastSheet.h"

#include <cmath>

#include "platform/engine/animation/Animator.h"
#include "platform/engine/view/Renderers.h"

namespace Pictures {

using namespace Engine;

void CastSheet::Add(const Actor& actor, Art::Detail detail, const Vector3& middle) {
    const GameObject& figure =
        cast_.Add(*actor.Outfit, middle + Vector3(actor.X, 0, 0), actor.Degrees, detail);
    // The camera is far away, but the figures should look as they do from near.
    for (const auto& renderer : figure.FindComponents<FigureRenderer>()) renderer->FarMesh = nullptr;
    const auto animator = figure.FindComponent<Animator>();
    if (actor.Moves) animator->SetController(*actor.Moves);
    animator->Set("MoveSpeed", actor.Speed);
    if (!actor.State.empty()) animator->Play(actor.State, 0, actor.Time);
    animator->Set("HitDownDirect", 2);  // 2: on the back
    animator->Advance(0);
    animator->Speed = 0;
}

void CastSheet::Add(const Row& row) {
    constexpr float distance = 40;
    // The rows cannot see each other, and are still near enough for exact positions.
    const Vector3 middle(70 * static_cast<float>(rows_++), 0, 0);
    cast_.AddFloor(row.Ground, middle);

    const auto camera = studio_.Scenes().Create("camera")->AddComponent<Camera>();
    camera->Part = row.Part;
    camera->ShadowDistance = distance;
    camera->ShadowReach = 0.55f * row.Width;
    camera->FarDistance = 120;
    const Vector2 size = camera->PixelSize();
    camera->FieldOfView = 2 * std::atan(row.Width * size.Y / size.X / 2 / distance) * 57.29578f;
    Transform& place = camera->Object().Transform();
    const Vector3 target = middle + Vector3(0, row.Height, 0);
    place.SetPosition(target + Vector3::Normalize({0, row.Slope, -1}) * distance);
    place.LookAt(target);
    for (const Actor& actor : row.Actors) Add(actor, row.Detail, middle);
}

}  // namespace Pictures
