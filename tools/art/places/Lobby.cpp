#include <cmath>
#include <numbers>

#include "platform/engine/scene/Scenes.h"
#include "platform/engine/view/Camera.h"
#include "platform/engine/view/Daylight.h"
#include "tools/art/course/Nature.h"
#include "tools/art/places/Castle.h"
#include "tools/art/places/PlaceMaker.h"

namespace Art {

namespace {

constexpr float WaterLevel = -4;
constexpr float Slack = 0.02f;  // metres; for things that nobody comes near

// The hill on which the figure stands, an ellipsoid.
constexpr Vector3 HillCentre{0, -7.28f, 5}, HillRadii{27, 7, 24};

// The point on the hill at `x` and `z`.
Vector3 OnHill(float x, float z) {
    const float a = (x - HillCentre.X) / HillRadii.X, b = (z - HillCentre.Z) / HillRadii.Z;
    return {x, HillCentre.Y + HillRadii.Y * std::sqrt(std::max(1 - a * a - b * b, 0.0f)), z};
}

// A round shore for AddWater, which needs places in the world. The view is turned by 180 degrees there.
Vector4 Shore(const Vector3& centre, float x, float z) {
    return {-centre.X, -centre.Z, -x, z};
}

// Adds the stage, cream on wood like the trays of the windows, and stones that lead to the gate.
void AddStage(Props& props) {
    Shape stage(0.05f);
    stage.In({props["DarkWood"]}).Disc({0, -0.3f, 0}, 1.62f, 0.2f, 0.1f);
    stage.In({props["LightWood"]}).Disc({0, -0.11f, 0}, 1.7f, 0.1f, 0.08f);
    props.Fix(stage, {}, Shadow::Falls, 0.002f);
    Shape top(0.05f);
    top.In({props["Cream"], props["LightCream"], Look::Rings}).Disc({0, -0.1f, 0}, 1.4f, 0.1f, 0.03f);
    props.Fix(top, {}, Shadow::Falls, 0.002f);
    Shape stone(0.06f);
    stone.In({props["Path"]}).Disc({}, 0.5f, 0.09f, 0.07f);
    for (int i = 0; i < 7; ++i) {
        const float t = static_cast<float>(i) / 6;
        props.Fix(stone,
                  {OnHill(1.9f + 3.2f * t * t + 0.4f * t, 1.7f + 9.5f * t), {0, 60 * t, 0}, 1.1f - 0.3f * t});
    }
}

void AddHill(Props& props, std::vector<Vector4>& shores) {
    Shape hill(0.7f);
    hill.In({props["Leaf"]}, 0.8f).Ball(HillCentre, HillRadii);
    hill.In({props["Cream"]}, 0.8f)
        .Ball({HillCentre.X, WaterLevel - 0.3f, HillCentre.Z}, {26.5f, 1.1f, 23.5f});
    props.Fix(hill, {}, Shadow::Falls, Slack);
    shores.push_back(Shore(HillCentre, 25.2f, 22.3f));
}

void AddTrees(Props& props) {
    struct Place {
        float X;
        float Z;
        float Size;
        int Kind;
    };
    constexpr Place places[] = {
        {-6.3f, 6.5f, 0.66f, 1}, {-4.1f, 10, 0.5f, 4}, {4.3f, 17, 0.7f, 3},   {7.8f, 8.5f, 0.7f, 2},
        {10, 14, 0.9f, 4},       {-13, 13, 0.9f, 3},   {-15.5f, 8, 1, 1},     {15.5f, 17, 1.05f, 1},
        {-1.8f, 21, 0.8f, 1},    {17, 5, 1, 1},        {-11, -5, 0.9f, 4},    {12, -6, 0.95f, 1},
        {-15, -2, 1, 6},         {6, -12, 0.9f, 3},    {-7, -12.5f, 0.8f, 1}, {19.5f, 11, 0.8f, 6},
    };
    float turn = 0;
    for (const auto& [x, z, size, kind] : places)
        props.Fix(Tree(props, kind), {OnHill(x, z), {0, turn += 77, 0}, size}, Shadow::Falls, Slack);
}

// Adds islands all around, so that the camera always sees some.
void AddIslands(Props& props, std::vector<Vector4>& shores) {
    constexpr int count = 9;
    for (int i = 0; i < count; ++i) {
        const float angle = 2 * std::numbers::pi_v<float> * (static_cast<float>(i) + 0.35f) / count;
        const float away = 62 + 14 * std::sin(static_cast<float>(5 * i)),
                    size = 1.1f + 0.5f * std::cos(static_cast<float>(3 * i));
        const Vector3 place(away * std::sin(angle), WaterLevel - 0.2f, away * std::cos(angle));
        props.Fix(Hill(props), {place, {0, 50 * static_cast<float>(i), 0}, size}, Shadow::None, 0.03f);
        shores.push_back(Shore(place, 12 * size, 10 * size));
        for (int n = 0; n < 3; ++n) {
            const float x = 2.5f * static_cast<float>(n - 1), z = n == 1 ? -2.5f : 1.5f;
            props.Fix(Tree(props, i + n), {place + Vector3(x, 5.55f, z) * size, {}, 1.5f}, Shadow::None,
                      0.03f);
        }
    }
}

void AddClouds(Props& props) {
    constexpr int count = 10;
    for (int i = 0; i < count; ++i) {
        const float degrees = 360 * (static_cast<float>(i) + 0.3f) / count, height = i % 2 == 0 ? 24 : 15;
        const float angle = degrees / 180 * std::numbers::pi_v<float>, away = 115;
        // The long side of each cloud is turned to the middle.
        props.Fix(i % 3 == 0 ? WideCloud(props) : HighCloud(props),
                  {{away * std::sin(angle), height, away * std::cos(angle)},
                   {0, degrees, 0},
                   1.3f + 0.3f * std::cos(static_cast<float>(7 * i))},
                  Shadow::None, 0.03f);
    }
}

void AddCamera(Engine::Scenes& scenes, GameObject& view) {
    const Handle<GameObject> rig = scenes.Create("CameraRig", view);
    // The middle of the pitches to which a finger can tilt the camera.
    rig->Transform().SetLocal({0, 1.4f, 0}, Engine::Space::Euler({352.5f, 0, 0}), Vector3(1));
    const Handle<GameObject> object = scenes.Create("Camera", view);
    object->Transform().SetLocal({0, 2.3f, -11.6f}, Engine::Space::Euler({4.9f, 0, 0}), Vector3(1));
    object->Transform().SetParent(rig.Get());
    const auto camera = object->AddComponent<Engine::Camera>();
    camera->FieldOfView = 30;
    camera->NearDistance = 0.5f;
    camera->FarDistance = 900;
    camera->ShadowDistance = 14;
    camera->ShadowReach = 20;
}

}  // namespace

Handle<GameObject> PlaceMaker::MakeLobby() {
    const Handle<GameObject> lobby = scenes_.CreateTemplate("Lobby");
    // The view looks at the figure: in its space, +X is to the right and +Z ahead.
    GameObject& view = *scenes_.Create("View", *lobby);
    view.Transform().SetLocal({}, Engine::Space::Euler({0, 180, 0}), Vector3(1));
    view.AddComponent<Engine::Daylight>();
    AddCamera(scenes_, view);

    std::vector<Vector4> shores;
    AddStage(props_);
    AddHill(props_, shores);
    AddCastle(props_, {OnHill(-7.6f, 17), {}, 0.78f});
    AddGate(props_, {OnHill(6, 13.5f), {0, 8, 0}, 0.62f});
    AddTrees(props_);
    AddIslands(props_, shores);
    AddClouds(props_);
    props_.JoinFixed(view, WaterLevel);
    AddWater(props_, view, {0, WaterLevel, 0}, std::move(shores));
    return lobby;
}

}  // namespace Art
