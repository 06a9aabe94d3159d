/*
 * Builds two templates: a round world of radius 10 with a lined path, trees, clouds, castles and
 * gates, and a soft shadow made of stacked discs. Things on the world are placed by angles through
 * On and fixed to the shared props_, then joined under the planet in one go, so whatever belongs
 * to it has to be fixed before JoinFixed.
 */
#include <cmath>
#include <numbers>

#include "platform/engine/scene/Scenes.h"
#include "tools/art/course/Nature.h"
#include "tools/art/places/Castle.h"
#include "tools/art/places/PlaceMaker.h"

namespace Art {

namespace {

constexpr float Radius = 10, HalfPath = 2.3f;

// Stands something upright on the planet, so many degrees along the path and so many to its right.
Stand On(float along, float aside, float size, float height = 0) {
    const float a = along * std::numbers::pi_v<float> / 180, b = aside * std::numbers::pi_v<float> / 180;
    // At 0, 0 this is straight up, (0, 1, 0); 90 degrees along gives (0, 0, 1). The result is
    // turned by the same angles, so that things stand upright on the ground there.
    const Vector3 up(std::sin(b), std::cos(b) * std::cos(a), std::cos(b) * std::sin(a));
    return {up * (Radius + height), {along, 0, -aside}, size};
}

void AddGround(Props& props) {
    Shape ground(0.3f);
    ground.In({props["Leaf"]}).Ball({}, Vector3(Radius));
    const auto addBand = [&](std::string_view colour, float rise, float half) {
        ground.In({props[colour]}, 0.1f).Ball({}, Vector3(Radius + rise));
        for (const float side : {-1.0f, 1.0f})
            ground.Box({side * (half + Radius), 0, 0}, {Radius, 2 * Radius, 2 * Radius}, 0.05f).Cut();
    };
    addBand("LightLeaf", 0.05f, HalfPath + 0.45f);
    addBand("Path", 0.11f, HalfPath);
    props.Fix(ground, {}, Shadow::Falls, 0.004f);
    // Lines across the path show how fast it turns.
    std::vector<Vector3> across;
    for (float aside = -10.5f; aside < 11; aside += 3.5f) across.push_back(On(0, aside, 1, 0.08f).Position);
    Shape line(0.05f);
    line.In({props["DarkCream"]}).Tube(across, 0.06f);
    // 72 lines, 5 degrees apart, close the circle of 360.
    for (int i = 0; i < 72; ++i)
        props.Fix(line, {{}, {5 * static_cast<float>(i), 0, 0}}, Shadow::None, 0.004f);
}

}  // namespace

Handle<GameObject> PlaceMaker::MakePlanet() {
    const Handle<GameObject> planet = scenes_.CreateTemplate("matchscene");
    // Figures walk in front of the planet. Its top is at the height of their feet.
    planet->Transform().SetLocalPosition({0, -9.75f, 0});
    AddGround(props_);
    for (int i = 0; i < 16; ++i) {
        const float at = static_cast<float>(i), side = i % 2 == 0 ? 1.0f : -1.0f;
        // Trees change sides and stay 17 to 25 degrees out, beyond the light band, which ends near
        // 16. Tree 1 stands at 22.5 along and about -17.2 aside.
        props_.Fix(Tree(props_, i), On(22.5f * at, side * (21 + 4 * std::sin(5 * at)), 0.34f, -0.05f),
                   Shadow::Falls, 0.006f);
        props_.Fix(i % 3 == 0 ? WideCloud(props_) : HighCloud(props_),
                   On(22.5f * at + 9, -side * (16 + 13 * std::cos(3 * at)), 0.16f, 4.4f + std::sin(2 * at)),
                   Shadow::None, 0.01f);
    }
    for (int i = 0; i < 4; ++i) {
        const float along = 90 * static_cast<float>(i);
        AddCastle(props_, On(along - 33, -25, 0.3f, -0.1f));
        AddGate(props_, On(along - 10, 25, 0.36f));
    }
    props_.JoinFixed(*planet, -2 * Radius);
    return planet;
}

Handle<GameObject> PlaceMaker::MakeShadow() {
    const Handle<GameObject> shadow = scenes_.CreateTemplate("shadow_1");
    // Thin sheets, one on another: darker towards the middle.
    Flat sheets;
    // The radius shrinks from 0.5 to 0.22, so all nine discs overlap only in the middle.
    for (int i = 0; i < 9; ++i) sheets.In(props_["Ink"]).Disc(0, 0, 0.5f - 0.035f * static_cast<float>(i));
    props_.Show(*shadow, sheets);
    const auto material = std::make_shared<Engine::Material>();
    material->SetVector(Engine::Material::MainColour, {1, 1, 1, 0.035f});
    // Show has to come first: the renderer must be there by now.
    shadow->GetComponent<Engine::MeshRenderer>()->SetMaterials({material});
    return shadow;
}

}  // namespace Art
