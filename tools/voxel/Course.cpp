#include "tools/voxel/Course.h"

#include <algorithm>
#include <string_view>

#include "framework/core/base/Exceptions.h"
#include "framework/core/stream/FileStream.h"
#include "framework/engine/EngineKinds.h"
#include "framework/engine/tools/EngineExtensions.h"
#include "framework/voxel/bake/VoxelBaker.h"
#include "platform/engine/Application.h"
#include "platform/engine/assets/Template.h"
#include "platform/engine/scene/Scenes.h"
#include "platform/engine/view/Renderers.h"

using namespace Varnis;
using Engine::GameObject;
using Engine::Handle;
using Geometry::BoundingBox;

namespace {

// The object below which all stands that never moves, and what is there only to be looked at.
constexpr const char* Ground = "Land";
constexpr std::string_view Surroundings[] = {"Water", "Islands", "Clouds"};

Handle<GameObject> FindScene(Engine::Scenes& scenes, const Engine::Bundle& bundle) {
    for (const auto& item : bundle.Items())
        if (const auto* const found = dynamic_cast<const Engine::Template*>(item.Asset.get());
            found && found->Root())
            return scenes.Copy(*found->Root());
    throw Exception("There is no scene in this bundle.");
}

}  // namespace

Ref<Voxel::Data::VoxelTerrainData> BakeCourse(const std::filesystem::path& bundle, float width) {
    Engine::Application application{Engine::Application::Settings{}};
    Engine::Scenes& scenes = application.Scenes();
    scenes.Kinds().Add(Engine3D::FrameworkComponents());
    const std::vector<std::uint8_t> bytes = IO::ReadAllBytes(bundle);
    const auto loaded = application.Bundles().Load(Engine::ByteSource(std::as_bytes(std::span(bytes))));
    const Handle<GameObject> scene = FindScene(scenes, *loaded);
    GameObject* const ground = Engine3D::EngineExtensions::FindDeep(*scene, Ground);
    if (ground == nullptr) throw Exception("This scene has no ground.");

    const int ignored = Engine::Layers::Find(Engine3D::Voxel::VoxelBakerConfig().ignoreLayers);
    scene->Visit(Engine::Search::Everything, [&](GameObject& object) { object.SetLayer(ignored); });
    BoundingBox around(BoundingBox::MaxVector3, BoundingBox::MinVector3);
    for (GameObject* const part : ground->Transform().Children()) {
        if (std::ranges::find(Surroundings, part->Name()) != std::end(Surroundings)) continue;
        part->Visit(Engine::Search::Active, [&](GameObject& object) {
            object.SetLayer(Engine::Layers::Default);
            if (const auto renderer = object.GetComponent<Engine::MeshRenderer>())
                around = BoundingBox::CreateMerged(around, renderer->Bounds());
        });
    }

    const auto region = scenes.Create("region")->AddComponent<Engine3D::VoxelAABB>();
    region->Object().Transform().SetPosition((around.Min + around.Max) / 2);
    region->boundsExtends = around.Size() / 2;
    Engine3D::Voxel::VoxelBakerConfig config;
    config.width = width;
    return Engine3D::Voxel::VoxelBaker(config).Bake(*region);
}
