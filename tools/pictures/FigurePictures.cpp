/*
 * Draws figures in still pictures: one from four sides, three at different stages of a change of
 * animation, and effects on or beside a figure. Floor prepares the scene and puts figures on the
 * ground, then the functions let time pass, aim the camera and save. The first two pass time for
 * the whole studio with Frame. The two for effects advance the particle systems by hand, so that
 * different effects can be caught at different moments.
 */
#include "platform/engine/animation/Animator.h"
#include "tools/art/effects/Effects.h"
#include "tools/pictures/Cast.h"
#include "tools/pictures/Pictures.h"

namespace Pictures {

namespace {

using namespace Engine;

// Everybody stands on ice, below a sky of the same colour.
class Floor : public Cast {
public:
    explicit Floor(Studio& studio) : Cast(studio) {
        Surroundings& surroundings = studio.Application().Surroundings();
        surroundings.SkyTop = surroundings.SkyLow = Palette()["Ice"];
        AddFloor("Ice");
    }
    GameObject& Add(std::string_view outfit, float x, float degrees) {
        return Cast::Add(outfit, {x, 0, 0}, degrees);
    }
};

}  // namespace

void DrawFigure(const std::filesystem::path& file) {
    Studio studio;
    Floor floor(studio);
    // The four stand at X -2.4, -0.8, 0.8 and 2.4, with a quarter turn from one to the next.
    for (int side = 0; side < 4; ++side)
        floor.Add("Pip", -2.4f + 1.6f * static_cast<float>(side), 180 + 90 * static_cast<float>(side));
    studio.Camera().FieldOfView = 22;
    studio.Look({0, 1.6f, -9}, {0, 0.95f, 0});
    studio.Frame();
    studio.Frame(0.5);
    studio.Save(file);
}

void DrawCrossFade(const std::filesystem::path& file) {
    Studio studio;
    Floor floor(studio);
    const char* const outfits[] = {"Mona", "Kito", "Lulu"};
    std::vector<Handle<Animator>> animators;
    for (int i = 0; i < 3; ++i)
        animators.push_back(
            floor.Add(outfits[i], -1.9f + 1.9f * static_cast<float>(i), 215).FindComponent<Animator>());
    studio.Camera().FieldOfView = 24;
    studio.Look({0, 1.7f, -9}, {0, 1.1f, 0});
    // Set before the first frame, so that all three begin with the same walk.
    for (const auto& animator : animators) {
        animator->Set("MoveSpeed", 6);
        animator->Set("IsGrounded", 1);
    }
    studio.Frame();
    studio.Frame(0.45);
    // One figure is still walking, one is halfway, and one is in the air.
    animators[1]->CrossFade(NameHash("Jump"), 0.2f);
    animators[2]->Play("Jump");
    // Half of the 0.2 s that the fade takes, so the second figure is caught as a mixture of both
    // states.
    studio.Frame(0.1);
    studio.Save(file);
}

void DrawEffects(const std::filesystem::path& file) {
    Studio studio({.size = {1920, 540}});
    Floor floor(studio);
    // Figures are seen from behind, as players see themselves. Only the winner turns round.
    struct Moment {
        const char* Effect;
        float Seconds;
        // Relative to the figure, because the copied effect becomes its child.
        Vector3 Place;
        // Used both for the distance covered and as MoveSpeed of the animator, so that the steps
        // suit the movement.
        float Speed = 0;
        float Degrees = 0;
    };
    const std::vector<Moment> moments = {
        {"FootSmoke", 0.9f, {}, 5, 60}, {"Rebirth", 0.4f, {}},
        {"SkillHit", 0.9f, {}},         {"SkillHitOn", 0.14f, {0, 0.9f, 0.7f}},
        {"SkillPush", 0.24f, {}},       {"BestPlayerLight", 1.5f, {}, 0, 180},
        {"TeachLine", 1.5f, {}},        {"TeachTarget", 1.5f, {}, 0, 180}};
    const Art::Effects effects("art/effects", floor.Palette());
    float x = -10.5f;
    for (const Moment& moment : moments) {
        GameObject& figure = floor.Add("Pip", x, moment.Degrees);
        const auto animator = figure.FindComponent<Animator>();
        animator->Set("MoveSpeed", moment.Speed);
        animator->Set("IsGrounded", 1);
        animator->Advance(0.4f);
        const auto effect = studio.Scenes().Copy(*effects.Make(studio.Scenes(), moment.Effect), &figure);
        effect->Transform().SetLocal(moment.Place, Quaternion::Identity, Vector3(1));
        constexpr float step = 0.02f;
        // Lets the figure arrive from behind, so that an effect which depends on movement can form
        // along its way. FootSmoke starts 5 * 0.9 = 4.5 behind its place and arrives in about 45
        // steps. At speed 0 the figure stays where it is.
        for (float left = moment.Seconds; left > 0; left -= step) {
            figure.Transform().SetPosition(Vector3(x, 0, 0) -
                                           figure.Transform().Forward() * (moment.Speed * left));
            for (const auto& system : effect->FindComponents<ParticleSystem>()) system->Advance(step);
        }
        // In the last pass left is still above 0, so the figure is a little short of its place: up
        // to 0.1 at speed 5.
        figure.Transform().SetPosition({x, 0, 0});
        x += 3.1f;
    }
    studio.Camera().FieldOfView = 18;
    studio.Look({0.4f, 6, -21}, {0.4f, 1.2f, 0});
    studio.Save(file);
}

void DrawObstacleEffects(const std::filesystem::path& file) {
    constexpr int columns = 7;
    Studio studio({.size = {2100, 760}});
    Floor floor(studio);
    const Art::Effects effects("art/effects", floor.Palette());
    // Counts just the effects that are drawn, so those from other folders leave no gaps.
    int number = 0;
    for (const std::string& name : effects.All()) {
        if (effects.FolderOf(name) != "obstacles") continue;
        // Columns go from -3 to 3, which gives X from -12 to 12. With two rows there is room for
        // 14 effects; a fifteenth would get the place of the eighth.
        const auto column = static_cast<float>(number % columns - columns / 2);
        const Vector3 place(4 * column, 0.6f, number < columns ? 3.5f : -3.5f);
        const auto effect = studio.Scenes().Copy(*effects.Make(studio.Scenes(), name));
        effect->Transform().SetPosition(place);
        for (const auto& system : effect->FindComponents<ParticleSystem>()) {
            // An effect that repeats itself needs longer until it looks as usual.
            const float seconds = system->Loops ? 0.95f : 0.2f;
            for (float passed = 0; passed < seconds; passed += 0.02f) system->Advance(0.02f);
        }
        // Add puts the figure in the middle row, so it is moved to its effect. Subtracting 0.6
        // cancels the height of the place and leaves the feet on the floor.
        floor.Add("Pip", place.X - 1.5f, 0).Transform().SetPosition(place - Vector3(1.5f, 0.6f, -0.8f));
        ++number;
    }
    studio.Camera().FieldOfView = 17;
    studio.Look({0, 18, -26}, {0, 0.4f, -0.5f});
    studio.Save(file);
}

}  // namespace Pictures
