#include "app/core/figures/Crown.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "app/core/figures/ModelManager.h"
#include "platform/engine/view/Renderers.h"

namespace Quen {

using Engine::Vector3;

namespace {

// How high the crown lies above the bone of the head, in metres: where half of its rim has something below
// it. Hair or a horn may stick out beside it.
float FindRest(const Engine::Mesh& mesh, const Engine::Matrix& toHead) {
    constexpr float kInside = 0.14f, kOutside = 0.24f, kSinks = 0.03f;
    std::array<float, 8> heights{};
    for (const Engine::Vertex& vertex : mesh.Vertices) {
        const Vector3 place = Vector3::Transform(vertex.Place, toHead);
        const float away = std::hypot(place.X, place.Z);
        if (away < kInside || away > kOutside) continue;
        const float turn = std::atan2(place.X, place.Z) / (2 * std::numbers::pi_v<float>)+0.5f;
        float& height = heights.at(static_cast<std::size_t>(turn * heights.size()) % heights.size());
        height = std::max(height, place.Y);
    }
    std::ranges::sort(heights);
    return heights[heights.size() / 2] - kSinks;
}

}  // namespace

Varnis::Task<> PutCrownOn(Engine::Handle<Engine::GameObject> figure) {
    const auto shown = figure->FindComponent<Engine::FigureRenderer>();
    if (!shown || !shown->Mesh) co_return;
    const auto head =
        std::ranges::find_if(shown->Bones, [](const auto& bone) { return bone && bone->Name() == "head"; });
    const auto index = static_cast<std::size_t>(head - shown->Bones.begin());
    if (index >= shown->Mesh->BindPoses.size()) co_return;
    const float height = FindRest(*shown->Mesh, shown->Mesh->BindPoses[index]);
    const auto crown = co_await ModelManager::Instance().LoadModel("crown", "", *head);
    if (crown) crown->Transform().SetLocal({0, height, 0}, Engine::Space::Euler({-4, 0, -6}), Vector3(1));
}

}  // namespace Quen
