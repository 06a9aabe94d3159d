/*
 * Loads voxel worlds by path and keeps them in one cache guarded by lock_. A synchronous request
 * holds the lock through its whole load. An asynchronous one queues behind the asynchronous
 * request before it and takes the lock only for short looks at the shared state. The manager also
 * picks the kind of path finder from the bytes at the head of its data. A global pointer to the
 * manager made last is what Instance looks at first.
 */
#include "framework/voxel/terrain/VoxelWorldManager.h"

#include <atomic>
#include <mutex>
#include <utility>

#include "framework/core/util/Utf16.h"
#include "framework/voxel/paths/SpaceAstar.h"
#include "framework/voxel/paths/VoxelAstar.h"

namespace Varnis::Voxel::Data {

using Geometry::Terrain::ITerrainWorld;

namespace {

std::atomic<VoxelWorldManager*> newest{nullptr};

// Must be called from inside a catch block, since std::current_exception supplies the cause of the
// new Exception.
[[noreturn]] void RaiseFor(const std::string& path, const std::exception& error) {
    throw Exception("Error Load Voxel File : " + path + " : " + error.what(), std::current_exception());
}

}  // namespace

VoxelWorldManager::VoxelWorldManager() {
    newest = this;
}

VoxelWorldManager::~VoxelWorldManager() {
    VoxelWorldManager* self = this;
    // Clears the pointer only if it still names this manager, so a newer one stays in place. The
    // exchange needs a variable for the expected value, as it writes there on failure.
    newest.compare_exchange_strong(self, nullptr);
}

VoxelWorldManager& VoxelWorldManager::Instance() {
    TerrainFactory* const current = TerrainFactory::Instance();
    VoxelWorldManager* manager = newest;
    if (manager != nullptr && current != nullptr) return *manager;
    if (manager == nullptr) {
        // Made on first need and never deleted. A later call that finds no newest manager again
        // gets this same one.
        static VoxelWorldManager& own = *new VoxelWorldManager();
        manager = &own;
    }
    // A new manager has put itself there. The last factory may have gone since this one was made.
    SetInstance(current != nullptr ? current : manager);
    return *manager;
}

Ref<ITerrainWorld> VoxelWorldManager::GetOrCreateVoxelWorld(const std::string& path) {
    // Held during the load as well, so two synchronous requests for one path load it once.
    const std::scoped_lock lock(lock_);
    if (Ref<VoxelWorld> world; cache_.TryGetValue(path, world)) return world;
    try {
        const Ref<VoxelWorld> world = VoxelWorld::LoadFromFile(path);
        cache_.Put(path, world);
        return world;
    } catch (const std::exception& error) {
        RaiseFor(path, error);
    }
}

Task<Ref<ITerrainWorld>> VoxelWorldManager::GetOrCreateVoxelWorldAsync(std::string path) {
    // Lets the next request begin, even if this one has failed.
    struct Turn {
        // Runs when the coroutine's locals are destroyed, on each co_return and on an exception
        // alike. Without it a failed load would leave the next request waiting forever.
        ~Turn() { over.TrySetResult(); }
        TaskCompletionSource<> over;
    } turn;
    Task<> before;
    {
        const std::scoped_lock lock(lock_);
        // Reading the old task and storing the new one happen under one lock, so no two requests
        // wait for the same predecessor. With requests A, B and C, B waits for A and C waits for
        // B.
        before = std::exchange(lastTurn_, turn.over.GetTask());
    }
    // The first request finds an empty task and goes on at once.
    if (before) co_await before;
    {
        // The cache is looked at only after the wait, because the request before may have loaded
        // the same path. The lock ends with this block and is not held across the co_await below.
        const std::scoped_lock lock(lock_);
        if (Ref<VoxelWorld> world; cache_.TryGetValue(path, world)) co_return world;
    }
    try {
        const Ref<VoxelWorld> world = co_await VoxelWorld::LoadFromFileAsync(path);
        const std::scoped_lock lock(lock_);
        cache_.Put(path, world);
        co_return world;
    } catch (const std::exception& error) {
        RaiseFor(path, error);
    }
}

Ref<IVoxelAstar> VoxelWorldManager::LoadVoxelAstar(const Ref<VoxelTerrain3D>& terrain,
                                                   IO::InputStream& inputP) {
    const std::int64_t position = inputP.Position();
    if (inputP.Length() - position < 4) return nullptr;
    const std::vector<std::uint8_t> head = inputP.GetRawBytes(4);
    // Moves back so that the chosen path finder reads its own head, and so that a null result
    // leaves the stream where it was.
    inputP.SetPosition(position);
    if (AsText(head) == PathFinder::VoxelAstar::FILE_HEAD)
        return MakeRef<PathFinder::VoxelAstar>(terrain, inputP);
    if (AsText(head) == PathFinder::SpaceAstar::FILE_HEAD)
        return MakeRef<PathFinder::SpaceAstar>(terrain, inputP);
    return nullptr;
}

Ref<IVoxelAstar> VoxelWorldManager::CreateVoxelAstar(const Ref<VoxelTerrain3D>& terrain,
                                                     Concurrent::IRangeValue* progress) {
    return MakeRef<PathFinder::SpaceAstar>(terrain, progress);
}

void VoxelWorldManager::CacheAll(const HashMap<std::string, Ref<VoxelWorld>>& caches) {
    const std::scoped_lock lock(lock_);
    cache_.AddAll(caches);
}

void VoxelWorldManager::Clear() {
    const std::scoped_lock lock(lock_);
    cache_.Clear();
}

}  // namespace Varnis::Voxel::Data
