/*
 * Checks how cubes become column spans, files, meshes, and coarser or larger chunks. MakeChunk
 * builds the chunks for these tests, and Cubes and Spans turn a chunk into text so that a whole
 * result compares in one line. The touch grids must exist before Spans reads them, so
 * InitTouchGrids comes first.
 */
#include <gtest/gtest.h>

#include "framework/core/collections/ArrayList.h"
#include "framework/core/util/NumberText.h"
#include "framework/core/util/Utf16.h"
#include "framework/voxel/chunks/StreamingConverter.h"
#include "framework/voxel/chunks/StreamingFiles.h"

using namespace Varnis;
using namespace Varnis::Voxel::StreamingVoxel::Data;
using namespace Varnis::Voxel::StreamingVoxel::Data::StreamingConverter;
using Geometry::Location3D;
using Geometry::Size3D;
using Geometry::Vector3;

namespace {

// The cubes keep the given order and are not checked against the size, so a test can pass unsorted
// cubes or one outside the chunk. Coordinates are cut to a byte, which holds 0 to 255.
Ref<StreamingChunk> MakeChunk(const Size3D& size, const std::vector<Location3D>& cubes) {
    auto chunk = MakeRef<StreamingChunk>();
    chunk->UUID = "a";
    chunk->ChunkSize = size;
    chunk->Templates = MakeRef<Array<Ref<StreamingCubeTemplate>>>(2);
    for (auto& cubeTemplate : *chunk->Templates) cubeTemplate = MakeRef<StreamingCubeTemplate>();
    (*chunk->Templates)[1]->ColorRGBA = 0xFF0000FF;
    chunk->Cubes = MakeRef<Array<Ref<StreamingCube>>>(static_cast<int>(cubes.size()));
    for (int i = 0; i < chunk->Cubes->Count(); ++i) {
        auto cube = MakeRef<StreamingCube>();
        cube->X = static_cast<std::uint8_t>(cubes[static_cast<std::size_t>(i)].X);
        cube->Y = static_cast<std::uint8_t>(cubes[static_cast<std::size_t>(i)].Y);
        cube->Z = static_cast<std::uint8_t>(cubes[static_cast<std::size_t>(i)].Z);
        cube->CubeTemplateID = 1;
        (*chunk->Cubes)[i] = cube;
    }
    return chunk;
}

std::string Cubes(const StreamingChunk& chunk) {
    std::string text;
    for (const Ref<StreamingCube>& cube : *chunk.Cubes)
        text += cube->ToString() + ToText(cube->CubeTemplateID);
    return text;
}
// A column without cubes is null and gives an empty text. The upper end is exclusive: one cube at
// Z 3 is written as "3-4 ".
std::string Spans(const StreamingChunk& chunk, int x, int y) {
    std::string text;
    if (const auto& column = (*chunk.TouchGrids)(x, y))
        for (const Ref<StreamingTouchLayer>& span : *column)
            text += ToText(span->Downward) + "-" + ToText(span->Upward) + " ";
    return text;
}

}  // namespace

TEST(StreamingChunkTest, ColumnsBecomeSpans) {
    // Column 0,0 has cubes at Z 0, 1 and 3, out of order: the gap of one cell at 2 is closed,
    // which gives one span. Column 1,0 has a gap of two cells, which keeps its spans apart.
    const auto chunk = MakeChunk({2, 2, 9}, {{0, 0, 3}, {0, 0, 0}, {0, 0, 1}, {1, 0, 3}, {1, 0, 0}});
    chunk->InitTouchGrids();
    EXPECT_EQ(Spans(*chunk, 0, 0), "0-4 ");
    EXPECT_EQ(Spans(*chunk, 1, 0), "0-1 3-4 ");
    EXPECT_EQ((*chunk->TouchGrids)(0, 1), nullptr);
    chunk->ChunkSize.X = 257;
    try {
        chunk->InitTouchGrids();
        FAIL();
    } catch (const ArgumentException& error) {
        EXPECT_EQ(error.Message(), "Chunk X size out of 256 '257' ");
    }
}

TEST(StreamingChunkTest, FilesBringChunksAndMeshesBack) {
    const auto chunk = MakeChunk({2, 1, 2}, {{0, 0, 0}, {1, 0, 1}});
    (*chunk->Cubes)[0]->OverrideCube = (*chunk->Templates)[1];
    chunk->Properties->Put("a", "b");
    const std::vector<std::uint8_t> plain = IO::FileHeadStruct::Save(StreamingVoxChunkFile(chunk));
    EXPECT_EQ(AsText(std::span(plain).first(12)), std::string_view("SCVX\0\0\0\0\x01\0\xFC\0", 12));
    chunk->InitTouchGrids();
    const std::vector<std::uint8_t> file = IO::FileHeadStruct::Save(StreamingVoxChunkFile(chunk));
    const auto loaded = IO::FileHeadStruct::Load<StreamingVoxChunkFile>(std::span(file));
    EXPECT_EQ(Cubes(*loaded.Chunk), Cubes(*chunk));
    EXPECT_EQ(Spans(*loaded.Chunk, 1, 0), "1-2 ");
    EXPECT_EQ((*loaded.Chunk->Cubes)[0]->OverrideCube->ColorRGBA, 0xFF0000FF);
    EXPECT_EQ(IO::FileHeadStruct::Save(loaded), file);
    for (std::size_t size = 0; size < file.size(); ++size)
        EXPECT_THROW(IO::FileHeadStruct::Load<StreamingVoxChunkFile>(std::span(file).first(size)), Exception);

    const std::vector<std::uint8_t> mesh = IO::FileHeadStruct::Save(StreamingMeshFile(ConvertToMesh(*chunk)));
    const auto again = IO::FileHeadStruct::Load<StreamingMeshFile>(std::span(mesh));
    // The cubes share an edge but no side, so all sides stay: 2 cubes x 6 sides x 2 triangles x 3
    // indices = 72.
    EXPECT_EQ(again.Chunk->triangles->Count(), 72);
    EXPECT_EQ(IO::FileHeadStruct::Save(again), mesh);
}

TEST(StreamingChunkTest, MeshesHaveTheSidesThatOneSees) {
    const auto single = MakeChunk({1, 1, 1}, {{0, 0, 0}});
    // The cube now reaches from 0 to 2, so its centre is at 1 and its volume is 8.
    single->GridCellSize = 2;
    const Ref<StreamingMesh> mesh = ConvertToMesh(*single);
    EXPECT_EQ(mesh->vertices->Count(), 24);
    EXPECT_EQ((*mesh->colors)[0], Geometry::Vector4(1, 0, 0, 1));
    // Every triangle faces outwards, and together they close the cube.
    float volume = 0;
    for (int i = 0; i < mesh->triangles->Count(); i += 3) {
        const Vector3 a = (*mesh->vertices)[(*mesh->triangles)[i]];
        const Vector3 b = (*mesh->vertices)[(*mesh->triangles)[i + 1]];
        const Vector3 c = (*mesh->vertices)[(*mesh->triangles)[i + 2]];
        const Vector3 normal = (*mesh->normals)[(*mesh->triangles)[i]];
        // The middle of the triangle minus the centre of the cube points outwards, so the normal
        // must point the same way.
        EXPECT_GT(Vector3::Dot((a + b + c) / 3 - Vector3(1), normal), 0);
        // Adds the signed volume of the tetrahedron between the origin and the triangle. The sign
        // of the sum depends on the winding, hence abs below.
        volume += Vector3::Dot(a, Vector3::Cross(b, c)) / 6;
    }
    EXPECT_EQ(std::abs(volume), 8);
    // The two touching sides are left out: (12 - 2) sides x 4 vertices = 40.
    EXPECT_EQ(ConvertToMesh(*MakeChunk({1, 1, 2}, {{0, 0, 0}, {0, 0, 1}}))->vertices->Count(), 40);
    // The neighbour of X 255 would be 256, which must not wrap round to 0 in a byte.
    EXPECT_EQ(ConvertToMesh(*MakeChunk({256, 1, 1}, {{255, 0, 0}}))->vertices->Count(), 24);
    EXPECT_THROW(ConvertToMesh(*MakeChunk({1, 1, 1}, {{0, 0, 1}})), IndexOutOfRangeException);
    EXPECT_THROW(ConvertToMesh(*MakeChunk({1 << 30, 1, 1}, {{0, 0, 0}})), ArgumentException);
}

TEST(StreamingChunkTest, ChunksGetCoarserAndLarger) {
    // The first three cubes lie in the block 0 0 1 of 2x2x2 cells, the last four in 1 1 1, and the
    // lowest blocks are empty.
    const auto chunk =
        MakeChunk({4, 4, 4}, {{0, 0, 2}, {0, 0, 3}, {0, 1, 2}, {2, 2, 2}, {3, 2, 2}, {2, 3, 2}, {2, 2, 3}});
    EXPECT_EQ(BakeChunkLOD(chunk, 0), chunk);
    const Ref<StreamingChunk> coarse = BakeChunkLOD(chunk, 1);
    EXPECT_EQ(coarse->UUID, "a_LOD1");
    EXPECT_EQ(coarse->GridCellSize, 2);
    EXPECT_EQ(coarse->ChunkSize, Size3D(2, 2, 2));
    // The lowest layer is filled. Elsewhere, a block with three cubes vanishes, and one with four becomes a
    // cube.
    EXPECT_EQ(Cubes(*coarse), "[0 0 0]0[0 1 0]0[1 0 0]0[1 1 0]0[1 1 1]1");

    Array3D<Ref<StreamingChunk>> chunks(2, 1, 1);
    chunks(0, 0, 0) = MakeChunk({8, 1, 1}, {{7, 0, 0}});
    EXPECT_THROW(CombineChunkLOD(chunks, {16, 1, 1}, "b"), ArgumentException);
    chunks(1, 0, 0) = MakeChunk({8, 1, 1}, {{1, 0, 0}});
    // The second chunk starts at X 8, so its cube at 1 moves to 9.
    EXPECT_EQ(Cubes(*CombineChunkLOD(chunks, {16, 1, 1}, "b")), "[7 0 0]1[9 0 0]1");
    EXPECT_THROW(CombineChunkLOD(chunks, {9, 1, 1}, "b"), ArgumentException);
    EXPECT_THROW(CombineChunkLOD(chunks, {257, 1, 1}, "b"), ArgumentException);
}
