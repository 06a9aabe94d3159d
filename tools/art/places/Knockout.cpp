#include "platform/engine/physics/Body.h"
#include "platform/engine/physics/Collider.h"
#include "platform/engine/scene/Scenes.h"
#include "platform/engine/view/SceneText.h"
#include "tools/art/course/Nature.h"
#include "tools/art/places/PlaceMaker.h"

namespace Art {

namespace {

constexpr int Columns = 8, Rows = 4;
constexpr float HalfHeight = 0.15f;  // of what somebody stands on

// Gives way under its own weight once it is not kinematic any more.
void AddStand(Props& props, Engine::Scenes& scenes, GameObject& stands, int column, int row) {
    const Handle<GameObject> stand = scenes.Create("Stand", stands);
    stand->Transform().SetLocalPosition({1.9f * (static_cast<float>(column) - 0.5f * (Columns - 1)),
                                         0.85f * static_cast<float>(row), 2.3f * static_cast<float>(row)});
    Shape plate(0.06f);
    plate.In({props["Sun"]}).Disc({0, -HalfHeight, 0}, 0.8f, HalfHeight, 0.1f);
    plate.In({props["Cream"]}).Disc({0, -0.04f, 0}, 0.66f, 0.05f, 0.03f);
    props.Show(*stand, plate);
    const auto collider = stand->AddComponent<Engine::Collider>();
    collider->Centre = {0, -HalfHeight, 0};
    collider->Size = {1.5f, 2 * HalfHeight, 1.5f};
    stand->AddComponent<Engine::Body>()->IsKinematic = true;
}

}  // namespace

Handle<GameObject> PlaceMaker::MakeKnockout(std::shared_ptr<Engine::FontAsset> font) {
    const Handle<GameObject> place = scenes_.CreateTemplate("WeakOutScence");
    GameObject& parts = *scenes_.Create("Map_Move_Interactor", *scenes_.Create("MoveObj", *place));
    GameObject& stands = *scenes_.Create("StandPlane", parts);
    for (int row = 0; row < Rows; ++row)
        for (int column = 0; column < Columns; ++column) AddStand(props_, scenes_, stands, column, row);

    GameObject& person = *scenes_.Create("RoleCollider", parts);
    const auto collider = person.AddComponent<Engine::Collider>();
    collider->Shape = Engine::Collider::Form::Capsule;
    collider->Centre = {0, 0.9f, 0};
    collider->Size = {0.9f, 1.8f, 0.9f};
    person.AddComponent<Engine::Body>()->IsKinematic = true;
    person.SetActive(false);

    scenes_.Create("CameraPos", parts)
        ->Transform()
        .SetLocal({0, 5.6f, -10.5f}, Engine::Space::Euler({14, 0, 0}), Vector3(1));
    const Handle<GameObject> count = scenes_.Create("countTxt", *scenes_.Create("ui", parts));
    count->Transform().SetLocalPosition({0, 7.4f, 9});
    const auto text = count->AddComponent<Engine::SceneText>();
    text->SetFont(std::move(font));
    text->SetSize(1.6f);
    text->Tint = props_["Ink"];

    for (int i = 0; i < 6; ++i) {
        const float at = static_cast<float>(i);
        props_.Fix(i % 2 == 0 ? WideCloud(props_) : HighCloud(props_),
                   {{30 * (at - 2.5f), i % 2 == 0 ? 4.0f : 17.0f, 60}, {}, 1.4f}, Shadow::None, 0.03f);
    }
    props_.JoinFixed(*scenes_.Create("Background", *place), 0);
    return place;
}

}  // namespace Art
