#include <cmath>
#include <numbers>
#include <span>
#include <vector>

#include "platform/engine/physics/Body.h"
#include "platform/engine/physics/Collider.h"
#include "platform/engine/scene/Scenes.h"
#include "platform/engine/view/Daylight.h"
#include "platform/engine/view/SceneText.h"
#include "tools/art/course/Nature.h"
#include "tools/art/places/PlaceMaker.h"

namespace Art {

namespace {

// The camera. Its view is 52 degrees high.
const Vector3 Eye(0, 7, -10);
const Engine::Quaternion Gaze = Engine::Space::Euler({10, 0, 0});
const float HalfView = std::tan(26 * std::numbers::pi_v<float> / 180);

// The place that the camera sees at a point of the picture. `across` and `up` count from the middle, in
// halves of the picture's height; `ahead` is in metres.
Vector3 Seen(float across, float up, float ahead) {
    return Eye + Engine::Space::Turn(Gaze, Vector3(across * HalfView, up * HalfView, 1) * ahead);
}

// Rows of stands. Each row shows in the gaps of the one before it. `Between` is the distance of two
// neighbours on the picture, in halves of its height.
struct Row {
    int Count;
    float Feet, Ahead;
};
constexpr Row Rows[] = {{7, -0.78f, 9.4f}, {8, -0.41f, 11.1f}, {9, -0.05f, 12.8f}, {8, 0.27f, 14.5f}};
constexpr float Between = 0.385f;
// Fewer stands, for the players who are left after the first round.
constexpr Row FewRows[] = {{5, -0.70f, 7.6f}, {6, -0.26f, 9.4f}, {5, 0.17f, 11.1f}};
constexpr float BetweenFew = 0.56f;

constexpr float Height = 0.85f, Radius = 0.62f;  // metres, of a stand

// The places of all feet, row by row, each from the middle to both sides.
std::vector<Vector3> Places(std::span<const Row> rows, float between) {
    std::vector<Vector3> places;
    for (const Row& row : rows)
        for (int i = 0; i < row.Count; ++i) {
            const int steps = (i + 1) / 2 * (i % 2 == 0 ? 1 : -1);
            const float across = static_cast<float>(steps) + (row.Count % 2 == 0 ? 0.5f : 0.0f);
            places.push_back(Seen(between * across, row.Feet, row.Ahead));
        }
    return places;
}

// The top of a stand, as if paint was poured over the wood.
Shape Top(const Props& props, std::string_view colour) {
    Shape top(0.045f);
    top.In({props[colour]}, 0.05f).Disc({0, Height - 0.14f, 0}, Radius, 0.14f, 0.08f);
    for (int i = 0; i < 10; ++i) {
        const float angle = 0.2f * std::numbers::pi_v<float> * static_cast<float>(i);
        const Vector3 rim(std::sin(angle) * (Radius - 0.045f), Height - 0.2f,
                          std::cos(angle) * (Radius - 0.045f));
        top.Limb(rim, 0.09f, rim - Vector3(0, 0.1f + 0.07f * static_cast<float>(i * 7 % 3), 0), 0.08f);
    }
    top.In({props["Light" + std::string(colour)]})
        .Disc({0, Height - 0.03f, 0}, Radius - 0.15f, 0.035f, 0.02f);
    return top;
}

// Adds a stand, which falls once it is no longer kinematic. Its top is "Maybe" until the player on it is safe
// or out, and then "Safe" or "Out".
void AddStand(Props& props, Engine::Scenes& scenes, GameObject& stands, const Vector3& feet) {
    GameObject& stand = *scenes.Create("Stand", stands);
    stand.Transform().SetLocalPosition(feet - Vector3(0, Height, 0));
    Shape wood(0.06f);
    wood.In({props["Wood"]}).Disc({0, 0.3f, 0}, Radius - 0.05f, 0.3f, 0.1f);
    props.Show(stand, wood);
    for (const auto& [name, colour] : {std::pair{"Maybe", "Sun"}, {"Safe", "Leaf"}, {"Out", "Coral"}}) {
        GameObject& top = *scenes.Create(name, stand);
        props.Show(top, Top(props, colour));
        top.SetActive(colour == std::string_view("Sun"));
    }
    const auto collider = stand.AddComponent<Engine::Collider>();
    collider->Centre = {0, 0.5f * Height, 0};
    collider->Size = {2 * Radius, Height, 2 * Radius};
    stand.AddComponent<Engine::Body>()->IsKinematic = true;
}

void AddBoard(Props& props, Engine::Scenes& scenes, GameObject& ui, std::shared_ptr<Engine::FontAsset> font) {
    GameObject& board = *scenes.Create("Board", ui);
    // The board hangs above the names of the last row.
    board.Transform().SetLocal(Seen(0, 0.835f, 11.5f), Gaze, Vector3(0.85f));
    Shape frame(0.08f);
    frame.In({props["Wood"]}).Box({}, {1.85f, 0.78f, 0.12f}, 0.11f);
    frame.In({props["DarkWood"]});
    for (const float side : {-1.0f, 1.0f}) frame.Limb({side, 0.7f, 0.05f}, 0.07f, {side, 2.5f, 0.05f}, 0.07f);
    frame.In({props["Cream"]}).Box({0, 0, -0.08f}, {1.62f, 0.57f, 0.09f}, 0.08f);
    props.Show(board, frame);

    const Handle<GameObject> count = scenes.Create("countTxt", ui);
    count->Transform().SetLocal(Seen(0, 0.835f, 11.2f), Gaze, Vector3(1));
    const auto text = count->AddComponent<Engine::SceneText>();
    text->SetFont(std::move(font));
    text->SetSize(0.8f);
    text->Tint = props["Ink"];
}

// A bank of clouds, so flat that it has room between two rows.
Shape Bank(const Props& props, int number) {
    const float side = number % 2 == 0 ? 1.0f : -1.0f;
    Shape bank(0.08f);
    bank.In({props["LightCream"], props["LightCream"], Look::Cloud}, 0.16f)
        .Ball({}, {0.85f, 0.52f, 0.2f})
        .Ball({0.8f * side, -0.12f, 0}, {0.62f, 0.4f, 0.19f})
        .Ball({-0.85f * side, -0.16f, 0}, {0.6f, 0.32f, 0.18f})
        .Ball({1.45f * side, -0.22f, 0}, {0.4f, 0.22f, 0.16f})
        .Box({0, -0.8f, 0}, {3, 0.5f, 1}, 0.05f)
        .Cut();
    return bank;
}

// Adds clouds in which players vanish when they fall.
void AddClouds(Props& props) {
    for (const Row& row : Rows) {
        const float ahead = row.Ahead - 0.85f;
        for (int i = 0; i <= row.Count; ++i) {
            const float across =
                1.3f * Between * (static_cast<float>(i) - 0.5f * static_cast<float>(row.Count));
            const float up = row.Feet - 0.22f - 0.02f * static_cast<float>(i % 3);
            props.Fix(Bank(props, i), {Seen(across, up, ahead), {}, 0.1f * ahead}, Shadow::None, 0.01f);
        }
    }
    for (int i = 0; i < 6; ++i) {
        const float at = static_cast<float>(i);
        props.Fix(i % 2 == 0 ? WideCloud(props) : HighCloud(props),
                  {Seen(0.8f * (at - 2.5f), i % 2 == 0 ? 0.3f : 0.75f, 60), {}, 1.2f}, Shadow::None, 0.03f);
    }
}

}  // namespace

Handle<GameObject> PlaceMaker::MakeKnockout(std::shared_ptr<Engine::FontAsset> font) {
    const Handle<GameObject> place = scenes_.CreateTemplate("WeakOutScence");
    place->AddComponent<Engine::Daylight>();
    GameObject& parts = *scenes_.Create("Map_Move_Interactor", *scenes_.Create("MoveObj", *place));
    GameObject& stands = *scenes_.Create("StandPlane", parts);
    for (const Vector3& feet : Places(Rows, Between)) AddStand(props_, scenes_, stands, feet);
    GameObject& few = *scenes_.Create("Few", parts);
    for (const Vector3& feet : Places(FewRows, BetweenFew))
        scenes_.Create("Place", few)->Transform().SetLocalPosition(feet - Vector3(0, Height, 0));

    GameObject& person = *scenes_.Create("RoleCollider", parts);
    const auto collider = person.AddComponent<Engine::Collider>();
    collider->Shape = Engine::Collider::Form::Capsule;
    collider->Centre = {0, 0.9f, 0};
    collider->Size = {0.9f, 1.8f, 0.9f};
    person.AddComponent<Engine::Body>()->IsKinematic = true;
    person.SetActive(false);

    scenes_.Create("CameraPos", parts)->Transform().SetLocal(Eye, Gaze, Vector3(1));
    AddBoard(props_, scenes_, *scenes_.Create("ui", parts), std::move(font));
    AddClouds(props_);
    props_.JoinFixed(*scenes_.Create("Background", *place), 0);
    return place;
}

}  // namespace Art
