#include "framework/voxel/terrain/VoxelWorld.h"

#include <iostream>
#include <utility>

#include "base/geometry/CMath.h"
#include "base/geometry/VectorHelper.h"
#include "framework/core/log/LoggerFactory.h"
#include "framework/core/stream/MemoryStream.h"
#include "framework/core/threading/ThreadPool.h"
#include "framework/core/time/Stopwatch.h"
#include "framework/core/util/Format.h"
#include "framework/core/util/Utf16.h"
#include "framework/io/Resource.h"
#include "framework/io/files/CFiles.h"
#include "framework/io/xml/XmlObjectStream.h"
#include "framework/voxel/terrain/VoxelObject.h"
#include "framework/voxel/terrain/VoxelStream.h"
#include "framework/voxel/terrain/VoxelWorldManager.h"

namespace Varnis::Voxel::Data {

using Geometry::Vector2;
using Geometry::Vector3;

namespace {

void WalkTowards(Geometry::Terrain::ITerrainAgent& agent, const Vector2& target) {
    Geometry::Terrain::ITerrainBlock* touched;
    agent.MoveLinearTo2D(target, touched);
}

}  // namespace

VoxelWorld::VoxelWorld(std::string_view fileName, Ref<VoxelTerrain3D> terrain, Ref<IVoxelAstar> pathFinder)
    : FileName(IO::Resource::GetFileName(fileName)),
      Attributes(MakeRef<HashMap<Text, Value>>()),
      terrain_(std::move(terrain)),
      pathFinder_(std::move(pathFinder)) {
    VoxelStream::SetGZip(flags_, terrain_->IsGZip());
}

// ---- Files

VoxelWorld::VoxelWorld(IO::InputStream& input) {
    const Ref<Log::Logger> log = Log::LoggerFactory::GetLogger("VoxelWorld");
    Stopwatch watch;
    VoxelStream::CheckHead(input, FILE_HEAD);
    FileName = input.GetUTF();
    flags_ = input.GetStruct<BitSet32>();
    Attributes = IO::GetXmlObject<Ref<HashMap<Text, Value>>>(input);
    terrain_ = MakeRef<VoxelTerrain3D>(input);
    log->Info(Format("Load Voxel Terrain Use : {0} : {1}", FileName, watch.Lap()));
    pathFinder_ = VoxelWorldManager::Instance().LoadVoxelAstar(terrain_, input);
    log->Info(Format("Load Voxel PathFinder Use : {0} : {1}", FileName, watch.Lap()));
}

void VoxelWorld::Save(IO::OutputStream& output) const {
    Stopwatch watch;
    output.PutRawBytes(BytesOf(FILE_HEAD));
    output.PutUTF(FileName);
    output.PutStruct(flags_);
    IO::PutXmlObject(output, Attributes);
    terrain_->Save(output);
    if (pathFinder_) pathFinder_->Save(output);
    std::cout << Format("Save Voxel World Use : {0} : {1}", FileName, watch.Lap()) << '\n';
}

Ref<VoxelWorld> VoxelWorld::LoadFromBin(std::span<const std::uint8_t> bin) {
    IO::MemoryStream stream(bin);
    return LoadFromStream(IO::Borrow(stream));
}

Ref<VoxelWorld> VoxelWorld::LoadFromStream(Ref<IO::Stream> stream) {
    IO::InputStream input(std::move(stream));
    return MakeRef<VoxelWorld>(input);
}

Ref<VoxelWorld> VoxelWorld::LoadFromFile(const std::string& voxFile) {
    const IO::ResourceData data = IO::Resource::LoadData(voxFile);
    if (!data) throw IOException("There is no such file : " + voxFile);
    return LoadFromBin(*data);
}

Task<Ref<VoxelWorld>> VoxelWorld::LoadFromFileAsync(std::string voxFile) {
    IO::ResourceData data = co_await IO::Resource::LoadDataAsync(voxFile);
    if (!data) throw IOException("There is no such file : " + voxFile);
    co_return co_await ThreadPool::Run([](const std::vector<std::uint8_t>& bin) { return LoadFromBin(bin); },
                                       std::move(*data));
}

std::vector<std::uint8_t> VoxelWorld::SaveToBin(const VoxelWorld& world) {
    IO::MemoryStream stream;
    IO::OutputStream output(IO::Borrow(stream));
    world.Save(output);
    return stream.ToArray();
}

void VoxelWorld::SaveToFile(const VoxelWorld& world, const std::string& voxFilePath) {
    IO::CFiles::WriteAllBytes(voxFilePath, SaveToBin(world));
}

// ---- Bodies

Ref<VoxelWorld::ITerrainAgent> VoxelWorld::CreateAgent() {
    return MakeRef<VoxelObject>();
}

Ref<VoxelWorld::ITerrainAgent> VoxelWorld::CreateAgent(const Vector3& pos) {
    return MakeRef<VoxelObject>(pos);
}

Ref<VoxelWorld::ITerrainAgent> VoxelWorld::CreateAgent(ITerrainBlock& pos) {
    return MakeRef<VoxelObject>(dynamic_cast<VoxelLayer&>(pos));
}

Ref<VoxelWorld::ITerrainAgent> VoxelWorld::Entered(Ref<ITerrainAgent> agent) {
    agent->EnterWorld(Ref<ITerrainWorld>(shared_from_this()));
    return agent;
}

VoxelWorld::ITerrainBlock* VoxelWorld::FindNearRandomMoveableNode(Random& random, ITerrainAgent& src,
                                                                  float radius) {
    const float angle = static_cast<float>(random.NextDouble()) * CMath::PI_MUL_2;
    const float distance = static_cast<float>(random.NextDouble()) * radius;
    Vector2 target = src.Position();
    Geometry::VectorHelper::MovePolar(target, angle, distance);
    WalkTowards(src, target);
    return src.CurrentLayer();
}

VoxelWorld::ITerrainBlock* VoxelWorld::FindNearRandomMoveableNodeRect(Random& random, ITerrainAgent& src,
                                                                      float width, float height) {
    const float x = static_cast<float>(random.NextDouble()) * width - width / 2;
    const float y = static_cast<float>(random.NextDouble()) * height - height / 2;
    WalkTowards(src, {src.X() + x, src.Y() + y});
    return src.CurrentLayer();
}

VoxelWorld::ITerrainBlock* VoxelWorld::FindNearRandomMoveableNode(Random& random, ITerrainBlock& src,
                                                                  float radius) {
    return FindNearRandomMoveableNode(random, *Entered(CreateAgent(src)), radius);
}

VoxelWorld::ITerrainBlock* VoxelWorld::FindNearRandomMoveableNodeRect(Random& random, ITerrainBlock& src,
                                                                      float width, float height) {
    return FindNearRandomMoveableNodeRect(random, *Entered(CreateAgent(src)), width, height);
}

VoxelWorld::ITerrainBlock* VoxelWorld::FindNearRandomMoveableNode(Random& random, const Vector3& src,
                                                                  float radius) {
    return FindNearRandomMoveableNode(random, *Entered(CreateAgent(src)), radius);
}

VoxelWorld::ITerrainBlock* VoxelWorld::FindNearRandomMoveableNodeRect(Random& random, const Vector3& src,
                                                                      float width, float height) {
    return FindNearRandomMoveableNodeRect(random, *Entered(CreateAgent(src)), width, height);
}

}  // namespace Varnis::Voxel::Data
