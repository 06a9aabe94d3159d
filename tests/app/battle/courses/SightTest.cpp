#include <algorithm>
#include <array>
#include <cmath>
#include <filesystem>
#include <gtest/gtest.h>
#include <map>
#include <utility>

#include "app/battle/runtime/BattleRuns.h"
#include "app/battle/runtime/FightBaseDebug.h"
#include "app/battle/view/CameraRig.h"
#include "app/battle/view/CourseFlight.h"
#include "app/battle/view/EntityViewUpdater.h"
#include "base/geometry/Ray.h"
#include "framework/engine/PathIndexer.h"
#include "platform/engine/Application.h"
#include "simulation/headless/BotRound.h"
#include "simulation/rules/characters/RoleRules.h"
#include "tables/sheets/GameDataManager.h"
#include "tables/sheets/PointsToPass.h"

namespace Fight {
namespace {

using namespace Engine;
using Simulation::BotRound;
using Simulation::Role;
using Varnis::Geometry::Ray;

// A battle whose figures have no clothes, no motion and no dust.
class BareFight final : public FightBaseDebug {
public:
    ResourceBaseDebug& Resource() override { return resource_; }
    ModelBase& Model() override { return model_; }

private:
    struct BareResource final : ResourceBaseDebug {
        void LoadEffect(const std::string&, const std::string&, std::function<void(ObjectHandle)>) override {}
        void LoadAudioClip(const std::string&, const std::string&,
                           std::function<void(std::shared_ptr<AudioClip>)>) override {}
    } resource_;
    struct BareModel final : ModelBase {
        void Load(int, int, std::function<void(ObjectHandle)> callback) override {
            const ObjectHandle figure = Application::Current().Scenes().Create("figure");
            figure->AddComponent<FigureRenderer>()->SetMaterials({std::make_shared<Material>()});
            callback(figure);
        }
        ModelSexType GetModelSex(int) override { return ModelSexType::Female; }
    } model_;
};

// Rays from a camera to points of a runner, through all that is drawn in between.
class Sight {
public:
    // Whether at least half of the runner can be seen.
    bool Sees(const GameObject& runner, const Camera& camera) {
        const Vector3 eye = camera.Object().Transform().Position();
        const Vector3 feet = runner.Transform().Position();
        const Vector3 ahead = feet - eye;
        const Vector3 right = Vector3::Normalize({ahead.Z, 0, -ahead.X}) * HalfWidth;
        for (std::size_t i = 0; i < Rays; ++i) {
            const Vector3 point = feet + right * static_cast<float>(static_cast<int>(i % 3) - 1) +
                                  Space::Up * (Lowest + static_cast<float>(i / 3) * Step);
            rays_[i] = {eye, point - eye};
        }
        around_ = Around(rays_);
        light_.fill(1);
        Scenes& scenes = camera.Object().Home();
        for (Component* const component : scenes.FindComponents<MeshRenderer>())
            Pass(static_cast<const MeshRenderer&>(*component), camera);
        for (Component* const component : scenes.FindComponents<FigureRenderer>())
            if (const auto& figure = static_cast<const FigureRenderer&>(*component);
                figure.IsOn() && !figure.Object().Transform().IsBelow(runner))
                Pass(figure);
        return 2 * std::ranges::count_if(light_, IsSeen) > static_cast<int>(Rays);
    }

    // Whether something faint is in front of the runner.
    bool IsVeiled() const {
        return std::ranges::any_of(light_, [](float light) { return light < 1; });
    }
    // What covered the runner last.
    const std::string& Coverer() const noexcept { return coverer_; }

private:
    static constexpr std::size_t Rays = 9;
    static constexpr float HalfWidth = 0.25f, Lowest = 0.65f, Step = 0.5f;
    static constexpr std::uint32_t BoxIndices = 3 * 32;

    // Where the triangles of a mesh are: boxes around its parts, and in each around a few triangles.
    struct Box {
        BoundingBox Around;
        std::uint32_t Start, End;
    };
    struct Part {
        BoundingBox Around;
        std::vector<Box> Boxes;
    };
    struct Known {
        std::shared_ptr<const Mesh> Of;
        std::vector<Part> Parts;
    };

    static BoundingBox Around(const std::array<Ray, Rays>& rays) {
        BoundingBox box(rays[0].Position, rays[0].Position);
        for (const Ray& ray : rays) {
            const Vector3 end = ray.Position + ray.Direction;
            box = {Vector3::Min(box.Min, end), Vector3::Max(box.Max, end)};
        }
        return box;
    }

    const std::vector<Part>& PartsOf(const std::shared_ptr<const Mesh>& mesh) {
        Known& known = known_[mesh.get()];
        if (known.Of) return known.Parts;
        known.Of = mesh;
        for (const Mesh::Part& part : mesh->Parts) {
            Part& own = known.Parts.emplace_back(Part{mesh->BoundsOf(part), {}});
            for (std::uint32_t i = 0; i < part.Count; i += BoxIndices) {
                const std::uint32_t start = part.Start + i, count = std::min(BoxIndices, part.Count - i);
                own.Boxes.push_back({mesh->BoundsOf({start, count}), start, start + count});
            }
        }
        return known.Parts;
    }

    void Pass(const MeshRenderer& renderer, const Camera& camera) {
        if (!renderer.Mesh || !renderer.IsOn() || renderer.Object().Studio() != camera.Object().Studio() ||
            !renderer.Bounds().Intersects(around_))
            return;
        const Matrix place = renderer.Object().Transform().ToLocal();
        std::array<Ray, Rays> rays;
        std::ranges::transform(rays_, rays.begin(), [&](const Ray& ray) {
            const Vector3 from = Vector3::Transform(ray.Position, place);
            return Ray(from, Vector3::Transform(ray.Position + ray.Direction, place) - from);
        });
        const BoundingBox around = Around(rays);
        const std::vector<Part>& parts = PartsOf(renderer.Mesh);
        for (std::size_t i = 0; i < parts.size(); ++i) {
            if (!parts[i].Around.Intersects(around)) continue;
            const float opacity =
                renderer.Opacity * (i < renderer.PartOpacities.size() ? renderer.PartOpacities[i] : 1);
            for (std::size_t ray = 0; ray < Rays; ++ray)
                if (std::ranges::any_of(parts[i].Boxes, [&](const Box& box) {
                        return box.Around.Intersects(around) && Meets(*renderer.Mesh, box, rays[ray]);
                    }))
                    Dim(ray, opacity, renderer);
        }
    }

    // Triangles that are seen from behind are not drawn.
    static bool Meets(const Mesh& mesh, const Box& box, const Ray& ray) {
        const auto within = ray.Intersects(box.Around);
        if (!within || *within > 1) return false;
        for (std::uint32_t i = box.Start; i < box.End; i += 3) {
            const Vertex& first = mesh.Vertices[mesh.Triangles[i]];
            const Vector3 a = mesh.Vertices[mesh.Triangles[i + 1]].Place - first.Place;
            const Vector3 b = mesh.Vertices[mesh.Triangles[i + 2]].Place - first.Place;
            const Vector3 across = Vector3::Cross(ray.Direction, b);
            const float volume = Vector3::Dot(a, across);
            if (volume == 0 || Vector3::Dot(first.Normal, ray.Direction) > 0) continue;
            const Vector3 way = ray.Position - first.Place, other = Vector3::Cross(way, a);
            const float second = Vector3::Dot(way, across) / volume;
            const float third = Vector3::Dot(ray.Direction, other) / volume;
            const float distance = Vector3::Dot(b, other) / volume;
            if (second >= 0 && third >= 0 && second + third <= 1 && distance > 0 && distance < 1) return true;
        }
        return false;
    }

    // Dims the rays that meet the legs, the belly or the head of a figure.
    void Pass(const FigureRenderer& figure) {
        const Vector3 feet = figure.Object().Transform().Position();
        for (std::size_t i = 0; i < Rays; ++i) {
            const auto& [direction, eye] = rays_[i];
            for (const auto& [height, radius] : {std::pair(0.35f, 0.2f), {0.75f, 0.3f}, {1.35f, 0.42f}}) {
                const Vector3 middle = feet + Space::Up * height;
                const float along = Vector3::Dot(middle - eye, direction) / direction.LengthSquared();
                if (along < 0 || along > 1 || Vector3::Distance(eye + direction * along, middle) > radius)
                    continue;
                Dim(i, figure.Opacity, figure);
                break;
            }
        }
    }

    static bool IsSeen(float light) { return light > 0.5f; }
    void Dim(std::size_t ray, float opacity, const Renderer& by) {
        const bool wasSeen = IsSeen(light_[ray]);
        // Of all that is faint, only the nearest is drawn.
        light_[ray] = std::min(light_[ray], 1 - opacity);
        if (!wasSeen || IsSeen(light_[ray])) return;
        const GameObject* const parent = by.Object().Transform().Parent();
        coverer_ = by.Object().Name() + (parent ? " of " + parent->Name() : "");
    }

    std::string coverer_;
    std::map<const Mesh*, Known> known_;
    std::array<Ray, Rays> rays_;
    BoundingBox around_;
    std::array<float, Rays> light_;  // the share that still comes through
};

// One of the bots of a match, as the bot's camera sees him.
class WatchedRunner {
public:
    // As on a slow machine. What covers the runner for longer than a blink shows in one of these pictures.
    static constexpr int TicksPerPicture = 2;
    static constexpr float PictureTime = static_cast<float>(TicksPerPicture) / BotRound::TicksPerSecond;

    WatchedRunner(FightBaseDebug& fight, const Simulation::Course& course)
        : round_(BattleRuns::Instance().Assets(), course, Bots, 0, Seed),
          course_(fight.Resource().MakeCourse(std::string(course.Map.substr(course.Map.rfind('/') + 1)))) {
        Scenes& scenes = course_->Home();
        // Boats and balloons are too far away to cover anybody.
        if (GameObject* const life = course_->Transform().Find("Land/Life")) life->SetActive(false);
        fight.CameraRoot = scenes.Create("CamerContainer");
        scenes.Create("camera", *fight.CameraRoot)->AddComponent<Camera>()->SetEnabled(false);
        FightStatus::Instance().Game = &round_.Game();
        views_ = std::make_unique<EntityViewUpdater>(*course_);
        views_->Observe(&round_.Game());
        rig_ = MakeCameraRig(*course_);
        Pass();
    }
    ~WatchedRunner() {
        views_ = nullptr;
        FightStatus::Instance().Game = nullptr;
        FightBase::Inst()->CameraRoot->Destroy();
        course_->Destroy();
    }

    // The flight before the race shows all players in the middle of the picture: over a way when it begins,
    // otherwise when it ends.
    void ExpectPlayersInFlight(bool isOverWay) {
        const auto flight = FlightOver(round_.Frame(), course_->Home());
        ASSERT_FALSE(flight.empty());
        const CameraFlight::Point& point = isOverWay ? flight.front() : flight.back();
        Camera& camera = *course_->Home().Create("flight", *course_)->AddComponent<Camera>();
        camera.Object().Transform().SetPosition(point.Place);
        camera.Object().Transform().SetRotation(Space::Euler(point.Angles));
        camera.FieldOfView = 52;
        for (const auto [entity, role] : round_.Frame().Walk<Role>()) {
            const GameObject& player = views_->GetView(entity)->Object();
            const Vector3 place = camera.WorldToViewport(player.Transform().Position());
            constexpr float middle = 0.35f;
            EXPECT_NEAR(place.X, 0.5f, middle);
            EXPECT_NEAR(place.Y, 0.5f, middle);
            EXPECT_TRUE(sight_.Sees(player, camera)) << sight_.Coverer();
        }
    }

    void BeginRace() {
        while (round_.Frame().Global().State != Simulation::EGameplayState::InProgress) Pass();
        const auto [runner, role] = *round_.Frame().Walk<Role>().begin();
        runner_ = runner;
    }
    bool IsRunning() { return Simulation::RoleRules::IsActive(round_.Frame().Get<Role>(runner_)); }
    // False while the runner falls into the water.
    bool IsThere() {
        return Simulation::RoleRules::Is(round_.Frame().Get<Role>(runner_), Simulation::RoleRules::IsEnable);
    }

    // Runs the ticks of the next picture.
    void Pass() {
        for (int tick = 0; tick < TicksPerPicture; ++tick)
            round_.Tick(BattleRuns::Instance().Runners().Events());
        views_->Update(PictureTime);
        if (runner_) TurnCamera(views_->GetView(runner_)->Object());
        Application::Current().Loop().Step(
            std::chrono::duration_cast<std::chrono::nanoseconds>(std::chrono::duration<float>(PictureTime)));
    }

    bool IsSeen() { return sight_.Sees(views_->GetView(runner_)->Object(), *rig_.Control->RoleCamera()); }
    const Fight::Sight& Sight() const { return sight_; }

private:
    static constexpr int Bots = 10, Seed = 8;  // with this seed, the runner falls off many edges

    // Turns the camera to where the runner goes, as players do.
    void TurnCamera(GameObject& runner) {
        if (const bool isThere = IsThere(); std::exchange(wasThere_, isThere) != isThere)
            rig_.Control->SetTarget(isThere ? &runner.Transform() : nullptr);
        constexpr float ofTheWay = 0.2f;
        const float yaw = rig_.Control->RotateX();
        rig_.Control->SetRotateX(yaw +
                                 ofTheWay * (Space::Wrap(runner.Transform().Angles().Y - yaw + 180) - 180));
    }

    BotRound round_;
    const Handle<GameObject> course_;
    std::unique_ptr<EntityViewUpdater> views_;
    CameraRig rig_;
    Lockstep::EntityRef runner_;
    Fight::Sight sight_;
    bool wasThere_ = false;
};

TEST(SightTest, NothingCoversTheRunnerOnAnyCourse) {
    Kavra::Client::Engine::PathIndexer::DataRootDir = "data";
    Kavra::Client::Engine::PathIndexer::Res = "build/art/res/";
    Application application;
    auto& fight = FightBase::Creat<BareFight>();
    const Kavra::Data::GameDataManager tables(nullptr, "data", true);
    int courses = 0, veiled = 0;
    for (const auto& row : tables.MapTemplates.Values()) {
        const std::string name(row->MapId), path = "Map/" + name + "/" + name;
        if (!std::filesystem::exists("data/battle/" + path + ".course")) continue;
        ++courses;
        WatchedRunner runner(fight, {path, static_cast<Simulation::LevelType>(row->MapType), row->TimeLim,
                                     Kavra::Data::PointsToPass(*row)});
        {
            SCOPED_TRACE("the flight over " + name);
            runner.ExpectPlayersInFlight(row->MapType == static_cast<int>(Simulation::LevelType::Speed));
        }
        runner.BeginRace();
        // Seconds. A way is long, but on a field the runner is soon everywhere.
        const float longest = row->MapType == static_cast<int>(Simulation::LevelType::Speed) ? 90 : 20;
        int seen = 0, covered = 0;
        for (float time = 0; time < longest && runner.IsRunning(); time += WatchedRunner::PictureTime) {
            runner.Pass();
            if (!runner.IsThere()) continue;
            if (runner.IsSeen()) {
                ++seen;
                covered = 0;
            } else if (++covered > 1) {  // what comes without a warning fades in one picture
                ADD_FAILURE() << name << ": " << runner.Sight().Coverer() << " covers him after " << time
                              << " s";
            }
            veiled += runner.Sight().IsVeiled() ? 1 : 0;
        }
        EXPECT_GT(static_cast<float>(seen) * WatchedRunner::PictureTime, 10) << name;
    }
    EXPECT_GE(courses, 16);
    EXPECT_GT(veiled, 500) << "nothing is ever in his way";
}

}  // namespace
}  // namespace Fight
