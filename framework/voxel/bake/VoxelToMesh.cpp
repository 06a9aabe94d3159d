#include "framework/voxel/bake/VoxelToMesh.h"

#include <algorithm>
#include <mutex>
#include <utility>

#include "framework/core/log/LoggerFactory.h"
#include "framework/core/threading/TaskExt.h"
#include "framework/core/threading/ThreadPool.h"
#include "framework/core/util/Colors.h"
#include "framework/engine/driver/EngineHelper.h"
#include "platform/engine/physics/Shapes.h"
#include "platform/engine/scene/Scenes.h"
#include "platform/engine/view/Renderers.h"

namespace Varnis::Engine3D::Voxel {

using ::Engine::GameObject;
using ::Engine::Handle;
using ::Engine::Mesh;
using Geometry::Location2D;
using Geometry::Vector3;

std::shared_ptr<Mesh> VoxelChunk::GetMesh() const {
    auto mesh = std::make_shared<Mesh>();
    for (std::size_t i = 0; i < vertices.size(); ++i)
        mesh->Vertices.push_back({.Place = vertices[i], .Normal = normals[i], .Colour = colors32[i]});
    mesh->Triangles = triangles;
    mesh->Parts = {{0, static_cast<std::uint32_t>(triangles.size())}};
    mesh->CalculateBounds();
    return mesh;
}

namespace VoxelToMesh {

namespace {

// What the threads share.
struct Baking {
    Ref<VoxelTerrain3D> terrain;
    std::function<void(const VoxelChunk&)> onload;
    std::shared_ptr<const Mesh> cube;
    std::mutex lock;
    std::vector<VoxelChunk> parts;

    void Bake(const Location2D& first, std::span<VoxelLayer* const> layers) {
        try {
            BakeVoxelChunkLayers(*cube, *terrain, first, layers, [this](VoxelChunk part) {
                if (onload) onload(part);
                const std::scoped_lock guard(lock);
                parts.push_back(std::move(part));
            });
        } catch (const std::exception& error) {
            Log::LoggerFactory::GetLogger("VoxelToMesh")->Error(error.what());
        }
    }
};

VoxelChunk BakePart(const Mesh& cube, const VoxelTerrain3D& terrain, const Location2D& first,
                    std::span<VoxelLayer* const> layers) {
    const float grid = terrain.GridCellSize();
    const auto length = [grid](int cells) { return grid * static_cast<float>(cells); };
    VoxelChunk chunk;
    chunk.sliceLocation = first;
    chunk.position = {length(first.X), 0, terrain.TotalSizeY() - length(first.Y + CHUNK_SLICE)};
    const std::size_t count = layers.size() * cube.Vertices.size();
    chunk.vertices.reserve(count);
    chunk.colors32.reserve(count);
    chunk.normals.reserve(count);
    chunk.triangles.reserve(layers.size() * cube.Triangles.size());
    for (const VoxelLayer* const layer : layers) {
        const auto start = static_cast<std::uint32_t>(chunk.vertices.size());
        const float x = length(layer->X() - first.X);
        const float z = length(CHUNK_SLICE - 1 - (layer->Y() - first.Y));
        ::Engine::Colour color;
        Colors::DecodeARGB(layer->Color(), color.R, color.G, color.B, color.A);
        for (const ::Engine::Vertex& vertex : cube.Vertices) {
            const float y = vertex.Place.Y == 0 ? layer->Downward() : layer->Upward();
            chunk.vertices.emplace_back(x + vertex.Place.X, y, z + vertex.Place.Z);
            chunk.colors32.push_back(color);
            chunk.normals.push_back(vertex.Normal);
        }
        for (const std::uint32_t index : cube.Triangles) chunk.triangles.push_back(start + index);
    }
    return chunk;
}

}  // namespace

std::shared_ptr<Mesh> CreateVoxelCube(float grid) {
    auto cube = ::Engine::Shapes::MakeCube();
    const auto move = [grid](float part) { return part < 0 ? 0 : grid; };
    for (::Engine::Vertex& vertex : cube->Vertices)
        vertex.Place = {move(vertex.Place.X), move(vertex.Place.Y), move(vertex.Place.Z)};
    cube->CalculateBounds();
    return cube;
}

void BakeVoxelChunkLayers(const Mesh& cube, const VoxelTerrain3D& terrain, const Location2D& sliceLocation,
                          std::span<VoxelLayer* const> layers,
                          const std::function<void(VoxelChunk part)>& cb) {
    constexpr std::size_t most = 2400;
    while (!layers.empty()) {
        const std::size_t count = std::min(most, layers.size());
        cb(BakePart(cube, terrain, sliceLocation, layers.first(count)));
        layers = layers.subspan(count);
    }
}

std::vector<VoxelChunk> BakeVoxelChunkMeshs(const Ref<VoxelTerrain3D>& terrain) {
    return TaskExt::WaitForResult(BakeVoxelChunkMeshsAsync(terrain, nullptr));
}

Task<std::vector<VoxelChunk>> BakeVoxelChunkMeshsAsync(Ref<VoxelTerrain3D> terrain,
                                                       std::function<void(const VoxelChunk&)> onload) {
    // A wait of the main thread would end with the application, and `baking` with it.
    co_await ThreadPool::Enter();
    Baking baking{.terrain = std::move(terrain), .onload = std::move(onload)};
    baking.cube = CreateVoxelCube(baking.terrain->GridCellSize());
    std::vector<Task<>> tasks;
    baking.terrain->ForEachChunkLayers(
        [&](std::vector<VoxelLayer*>& layers, const Location2D& first) {
            if (layers.empty()) return;
            tasks.push_back(ThreadPool::Run(
                [&baking, first](const std::vector<VoxelLayer*>& own) { baking.Bake(first, own); },
                std::move(layers)));
        },
        CHUNK_SLICE);
    for (const Task<>& task : tasks) co_await task;
    co_return std::move(baking.parts);
}

Handle<GameObject> CreateVoxelLayerInstancing(const VoxelLayer& layer,
                                              const std::shared_ptr<const Mesh>& sharedMesh,
                                              const GameObject& voxelTemp) {
    const VoxelTerrain3D& terrain = layer.OwnerCell().Terrain();
    const float grid = terrain.GridCellSize();
    const Handle<GameObject> copy = voxelTemp.Home().Copy(voxelTemp);
    ::Engine::Transform& place = copy->Transform();
    place.SetLocal({grid * static_cast<float>(layer.X()), layer.Downward(),
                    terrain.TotalSizeY() - grid * static_cast<float>(layer.Y())},
                   place.LocalRotation(), {grid, layer.Height(), grid});
    if (const auto renderer = copy->GetComponent<::Engine::MeshRenderer>()) {
        renderer->Mesh = sharedMesh;
        Geometry::Vector4 color;
        Colors::DecodeARGB(layer.Color(), color.X, color.Y, color.Z, color.W);
        if (!renderer->Materials().empty())
            renderer->Materials()[0]->SetVector(::Engine::Material::MainColour, color);
    }
    copy->SetActive(true);
    return copy;
}

Handle<GameObject> CreateVoxelTerrainInstancing(const VoxelTerrain3D& terrain, const GameObject& voxelTemp) {
    const Handle<GameObject> parent = voxelTemp.Home().Create("terrain");
    parent->SetLayer(voxelTemp.Layer());
    const std::shared_ptr<const Mesh> cube = CreateVoxelCube(1);
    terrain.ForEachLayers([&](const VoxelLayer& layer) {
        const Handle<GameObject> copy = CreateVoxelLayerInstancing(layer, cube, voxelTemp);
        copy->Transform().SetParent(&*parent, ::Engine::Stays::PlaceBelowParent);
        EngineHelper::SetLayer(*copy, voxelTemp.Layer());
    });
    return parent;
}

}  // namespace VoxelToMesh
}  // namespace Varnis::Engine3D::Voxel
