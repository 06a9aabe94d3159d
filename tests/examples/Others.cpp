// Declares the names that the examples in the headers of the smaller libraries use.

#include "app/startup/FirstScene.h"
#include "app/startup/UpdateView.h"
#include "framework/archive/MPQFileSystem.h"
#include "framework/archive/MPQResourceLoader.h"
#include "framework/archive/updater/MPQUpdater.h"
#include "framework/archive/updater/UpdateInfo.h"
#include "framework/io/Resource.h"
#include "framework/sdk/SimpleSDK.h"
#include "framework/spatial/space/SpaceDivision.h"
#include "framework/voxel/terrain/VoxelWorld.h"
#include "simulation/model/records/Fields.h"
#include "simulation/obstacles/ObstacleKinds.h"
#include "simulation/rules/utilities/CallMemory.h"
#include "tools/art/course/CourseMaker.h"
#include "tools/art/places/PlaceMaker.h"
#include "tools/art/solids/Mesher.h"

namespace {

namespace UpdaterExamples {

using namespace Varnis::MPQ::Updater;

struct Screen : Varnis::ListenerOwner {
    void OnUpdateEvent(MPQUpdater& updater, const MPQUpdaterEvent& event);
    void Update(const std::string& save, const std::string& bundle, Varnis::MPQ::MPQFileSystem& files) {
#include "framework/archive/updater/MPQUpdater.h.example"
    }
};

void AskPlayer(std::int64_t bytes);
void UpdateInfoExample(const std::string& url, const std::string& save, const std::string& bundle) {
#include "framework/archive/updater/UpdateInfo.h.example"
}

}  // namespace UpdaterExamples

struct LoginWindow : Varnis::ListenerOwner {
    void OnLogin(const Varnis::Ref<Global::Common::SDK::SDKEventArgs>& args);
    void SimpleSDKExample() {
        using namespace Global::Common::SDK;
#include "framework/sdk/SimpleSDK.h.example"
    }
};

struct Unit : Varnis::Object {
    float X, Y;
};
bool IsHit(const Unit& unit);
void SpaceDivisionExample(float worldWidth, float worldHeight, float x, float y, float r, Unit& unit) {
    using namespace Varnis::Space;
#include "framework/spatial/space/SpaceDivision.h.example"
}

void VoxelObjectExample(const Varnis::Ref<Varnis::Voxel::Data::VoxelWorld>& world,
                        const Varnis::Geometry::Vector3& start, const Varnis::Geometry::Vector3& end,
                        float speed) {
    using namespace Varnis;
    using namespace Varnis::Geometry::Terrain;
#include "framework/voxel/terrain/VoxelObject.h.example"
}

template <class TComponent>
struct LookOf {};
struct LookList {
    template <class T>
    void Add(LookOf<T> look);
};
void ObstacleKindsExample(LookList& looks) {
    using namespace Simulation;
#include "simulation/obstacles/ObstacleKinds.h.example"
}

void UpdateViewExample(const Quen::FirstScene& scene, Engine::Scenes& scenes,
                       const Quen::UpdateView::Reader& read) {
    using Quen::UpdateView;
#include "app/startup/UpdateView.h.example"
}

void CourseMakerExample(Engine::Scenes& scenes, const Art::Palette& palette,
                        const Lockstep::AssetDatabase& assets) {
    using namespace Art;
#include "tools/art/course/CourseMaker.h.example"
}

void ResourceLoaderExample(const Varnis::Ref<Varnis::MPQ::MPQFileSystem>& files) {
    using namespace Varnis;
    using MPQ::MPQResourceLoader;
#include "framework/archive/MPQResourceLoader.h.example"
}

void CallMemoryExample() {
    using Simulation::CallMemory;
#include "simulation/rules/utilities/CallMemory.h.example"
}

void FlatExample(const Engine::Colour& white, const Engine::Colour& ink) {
    using Art::Flat;
#include "tools/art/course/Flat.h.example"
}

void ShapeExample(const Engine::Colour& coral, const Engine::Colour& cream) {
    using namespace Art;
#include "tools/art/solids/Shape.h.example"
}

void PlaceMakerExample(Engine::Scenes& scenes, const Art::Palette& palette) {
    using namespace Art;
#include "tools/art/places/PlaceMaker.h.example"
}

template <class Record>
void FieldsExample(Record& role) {
    using namespace Simulation;
#include "simulation/model/records/Fields.h.example"
}

}  // namespace
