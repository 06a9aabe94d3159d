#include "platform/engine/animation/Animator.h"
#include "platform/engine/view/SceneText.h"
#include "tools/art/places/PlaceMaker.h"
#include "tools/pictures/Cast.h"
#include "tools/pictures/Pictures.h"

namespace Pictures {

using namespace Engine;

void DrawLobby(const std::filesystem::path& file, float degrees) {
    Studio studio({.size = {1280, 720}});
    studio.Camera().SetEnabled(false);
    Cast cast(studio);
    studio.Application().Surroundings().HasFog = true;
    Art::PlaceMaker maker(studio.Scenes(), cast.Palette());
    const auto lobby = studio.Scenes().Copy(*maker.MakeLobby());
    maker.Finish();
    Transform& rig = lobby->Transform().Find("View/CameraRig")->Transform();
    rig.SetLocalAngles({rig.LocalAngles().X, degrees, 0});
    GameObject& figure = cast.Add("Mona", {}, 0);
    figure.Transform().SetLocal({}, Quaternion::Identity, Vector3(1.5f));
    const auto animator = figure.FindComponent<Animator>();
    animator->SetController(cast.Moves().Girls());
    animator->Advance(1.6f);
    studio.Save(file);
}

void DrawPlanet(const std::filesystem::path& file) {
    Studio studio({.size = {1280, 720}});
    Cast cast(studio);
    Art::PlaceMaker maker(studio.Scenes(), cast.Palette());
    const auto planet = studio.Scenes().Copy(*maker.MakePlanet());
    const auto shadow = maker.MakeShadow();
    maker.Finish();
    // Seen from +Z, with the sun behind the camera.
    studio.Application().Surroundings().Sun = {0.50f, 0.78f, 0.42f};
    studio.Camera().FieldOfView = 50;
    studio.Look({0, 1.3f, 5.75f}, {0, 1.3f, 0});
    for (const char* const name : {"Pip", "Lulu"}) {
        GameObject& figure = cast.Add(name, {*name == 'P' ? 0.8f : -0.8f, 0.35f, 0}, 0);
        const auto animator = figure.FindComponent<Animator>();
        animator->SetController(cast.Moves().Boys());
        animator->Play("Match_Walk");
        animator->Advance(0.3f);
        studio.Scenes().Copy(*shadow, &figure, Stays::PlaceBelowParent);
    }
    studio.Save(file);
}

void DrawKnockout(const std::filesystem::path& file, bool isFew) {
    Studio studio({.size = {1280, 720}});
    Cast cast(studio);
    Art::PlaceMaker maker(studio.Scenes(), cast.Palette());
    const auto place = studio.Scenes().Copy(*maker.MakeKnockout(studio.LoadFont()));
    maker.Finish();
    Transform& parts = place->Transform().Find("MoveObj/Map_Move_Interactor")->Transform();
    const Transform& camera = parts.Find("CameraPos")->Transform();
    studio.Camera().Object().Transform().SetLocal(camera.Position(), camera.Rotation(), Vector3(1));
    studio.Camera().FieldOfView = 52;
    parts.Find("ui/countTxt")->GetComponent<SceneText>()->SetText("32/32");
    int number = 0;
    const auto& few = parts.Find("Few")->Transform().Children();
    for (GameObject* const stand : parts.Find("StandPlane")->Transform().Children()) {
        if (isFew) {
            if (static_cast<std::size_t>(number) >= few.size()) {
                stand->SetActive(false);
                continue;
            }
            stand->Transform().SetPosition(few[static_cast<std::size_t>(number)]->Transform().Position());
        }
        const auto& outfit = cast.Wardrobe().Outfits()[static_cast<std::size_t>(number++) % 8];
        const bool isOut = number * 7 % 16 < 8;
        stand->Transform().Find("Maybe")->SetActive(false);
        stand->Transform().Find(isOut ? "Out" : "Safe")->SetActive(true);
        if (isOut && number % 3 == 0)
            stand->Transform().SetPosition(stand->Transform().Position() -
                                           Vector3(0, 0.3f * (number % 5), 0));
        cast.Add(outfit, stand->Transform().Position() + Vector3(0, 0.85f, 0), 180, Art::Detail::Low)
            .FindComponent<Animator>()
            ->Play(isOut ? "ShowLoseMale" : "ShowWinMale", 0, 0.13f * static_cast<float>(number));
    }
    studio.Save(file);
}

}  // namespace Pictures
