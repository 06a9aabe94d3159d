/*
 * Keeps vertices and indices in pooled lists and turns them into plain vertex arrays for a brush.
 * Places and texture places lie in two parallel lists, so each change in the number of vertices
 * has to touch both. Draw uses the stored indices and topology, DrawVertex takes both from its
 * caller, and DrawSequence runs through the vertices in order. They all meet in Gather, which
 * checks the indices and copies out the vertices that they name.
 */
#include "framework/engine/driver/images/EngineVertexBuffer.h"

#include <algorithm>
#include <array>
#include <numeric>
#include <optional>
#include <string>
#include <vector>

#include "framework/core/base/Exceptions.h"
#include "platform/engine/Application.h"

namespace Varnis::Engine3D::Impl {

namespace {

using GUI::Display::VertexTopology;

struct Shapes {
    Engine::Strokes Strokes;
    std::size_t Indices;  // for each shape
};

// Nothing for an unknown topology.
std::optional<Shapes> ShapesOf(VertexTopology topology) {
    switch (topology) {
        case VertexTopology::LINES:
            return Shapes{Engine::Strokes::Lines, 2};
        case VertexTopology::TRIANGLES:
            return Shapes{Engine::Strokes::Triangles, 3};
        case VertexTopology::TRIANGLE_STRIP:
            // Each further index of a strip continues it, so the indices are taken one by one and
            // any number of them is accepted.
            return Shapes{Engine::Strokes::Strip, 1};
        case VertexTopology::QUADS:
            return Shapes{Engine::Strokes::Quads, 4};
    }
    return std::nullopt;
}

}  // namespace

EngineVertexBuffer::EngineVertexBuffer(int capacity)
    : mIndices(CollectionObjectPool<int>::AllocList(capacity)),
      mPos(CollectionObjectPool<Geometry::Vector3>::AllocList(capacity)),
      mUVs(CollectionObjectPool<Geometry::Vector2>::AllocList(capacity)) {}

void EngineVertexBuffer::Disposing() {
    mIndices.Dispose();
    mPos.Dispose();
    mUVs.Dispose();
}

// ---- Vertices

void EngineVertexBuffer::SetCount(int count) {
    if (count < 0) throw ArgumentException();
    while (Count() > count) {
        mPos->RemoveAt(Count() - 1);
        // The removal above has already lowered Count by one, so it is now the index of the last
        // texture place. With 5 vertices, both lists lose entry 4.
        mUVs->RemoveAt(Count());
    }
    while (Count() < count) {
        mPos->AddPlace();
        mUVs->AddPlace();
    }
}

void EngineVertexBuffer::Append(const VertexBuffer& data) {
    const auto& other = dynamic_cast<const EngineVertexBuffer&>(data);
    // Texture places are stored already turned upside down, so they are copied as they are.
    // Indices are not taken over. A buffer of another class makes the cast above throw.
    mPos->AddRange(*other.mPos);
    mUVs->AddRange(*other.mUVs);
}

void EngineVertexBuffer::Append(float x, float y, std::uint32_t, float u, float v) {
    mPos->Add({x, y, 0});
    // Callers count v from the top, but the texture counts from the bottom, so 0.25 is stored as
    // 0.75. The colour is not kept.
    mUVs->Add({u, 1 - v});
}

void EngineVertexBuffer::Append(const VertexPoint& vertex) {
    Append(vertex.X, vertex.Y, vertex.Color, vertex.U, vertex.V);
}

void EngineVertexBuffer::SetVertex(int index, const VertexPoint& vertex) {
    SetPosition(index, vertex.X, vertex.Y);
    SetTexCoords(index, vertex.U, vertex.V);
}

void EngineVertexBuffer::GetVertex(int index, VertexPoint& vertex) const {
    const Geometry::Vector3& place = (*mPos)[index];
    const Geometry::Vector2& texture = (*mUVs)[index];
    vertex = {place.X, place.Y, 0, texture.X, texture.Y};
}

void EngineVertexBuffer::SetPosition(int index, float x, float y) {
    (*mPos)[index] = {x, y, 0};
}

void EngineVertexBuffer::SetTexCoords(int index, float u, float v) {
    (*mUVs)[index] = {u, 1 - v};
}

void EngineVertexBuffer::Clear() {
    mPos->Clear();
    mUVs->Clear();
}

Ref<EngineVertexBuffer> EngineVertexBuffer::Clone() const {
    auto copy = MakeRef<EngineVertexBuffer>(Count());
    copy->Append(*this);
    return copy;
}

// ---- Indices

void EngineVertexBuffer::SetIndices(std::span<const int> indices, VertexTopology topology) {
    // Checked before the old indices are cleared, so a bad index leaves the buffer unchanged. The
    // vertices therefore have to be there before their indices.
    if (std::ranges::any_of(indices, [&](int index) { return index < 0 || index >= Count(); }))
        throw ArgumentException("Indices Value Must In Vertex Length range !");
    mIndices->Clear();
    mIndices->AddRange(indices);
    // An unknown topology leaves the former one in force, though the indices are already replaced.
    if (ShapesOf(topology)) mTopology = topology;
}

void EngineVertexBuffer::SetIndices(int index, std::span<const int> indices) {
    // Overwrites entries that exist already, from `index` on, and does not compare the values with
    // the number of vertices. Gather does that when the buffer is drawn.
    for (const int value : indices) (*mIndices)[index++] = value;
}

void EngineVertexBuffer::AddIndicesQuard(int a, int b, int c, int d) {
    mIndices->AddRange(std::array{a, b, c, d});
}

// ---- What the brush does

void EngineVertexBuffer::translate(float, float) {
    // Moving, turning and scaling belong to the brush, whose View places the vertices, so the
    // buffer refuses all five transform calls.
    throw NotSupportedException();
}
void EngineVertexBuffer::rotate(float) {
    throw NotSupportedException();
}
void EngineVertexBuffer::scale(float, float) {
    throw NotSupportedException();
}
void EngineVertexBuffer::pushTransform() {
    throw NotSupportedException();
}
void EngineVertexBuffer::popTransform() {
    throw NotSupportedException();
}

void EngineVertexBuffer::Draw(const Brush& brush) const {
    DrawVertex(mIndices->AsSpan(), mTopology, brush);
}

void EngineVertexBuffer::DrawSequence(VertexTopology mode, const Brush& brush) const {
    const Gathered all = GatherSequence(mode);
    if (!all.Vertices.empty()) brush.Draw(all.Strokes, all.Vertices);
}

void EngineVertexBuffer::DrawVertex(std::span<const int> indices, VertexTopology mode,
                                    const Brush& brush) const {
    const Gathered some = Gather(indices, mode);
    if (!some.Vertices.empty()) brush.Draw(some.Strokes, some.Vertices);
}

EngineVertexBuffer::Gathered EngineVertexBuffer::GatherSequence(VertexTopology mode) const {
    // Three vertices give the indices 0, 1 and 2, so that Gather can serve this case too.
    std::vector<int> all(static_cast<std::size_t>(Count()));
    std::iota(all.begin(), all.end(), 0);
    return Gather(all, mode);
}

EngineVertexBuffer::Gathered EngineVertexBuffer::Gather(std::span<const int> indices,
                                                        VertexTopology mode) const {
    const std::optional<Shapes> shapes = ShapesOf(mode);
    if (!shapes) return {};
    const std::span places = mPos->AsSpan();
    const std::span textures = mUVs->AsSpan();
    Gathered gathered{shapes->Strokes, {}};
    gathered.Vertices.reserve(indices.size());
    bool isWhole = true;
    // Takes one whole shape at a time and ignores what is left at the end: 7 indices for triangles
    // give two triangles, and the last index is dropped.
    for (; indices.size() >= shapes->Indices; indices = indices.subspan(shapes->Indices)) {
        const auto shape = indices.first(shapes->Indices);
        // Indices that were valid when set can be too large by now, after SetCount or Clear. One
        // bad index drops its whole shape, so the other shapes keep their grouping.
        if (std::ranges::any_of(shape, [&](int index) { return index < 0 || index >= Count(); })) {
            isWhole = false;
            continue;
        }
        for (const int index : shape) {
            // A vertex that several indices name is copied once for each, because the brush gets
            // no indices. Two triangles that share an edge give 6 vertices, not 4.
            Engine::Vertex& vertex = gathered.Vertices.emplace_back();
            vertex.Place = places[static_cast<std::size_t>(index)];
            vertex.Texture = textures[static_cast<std::size_t>(index)];
        }
    }
    // Logged once after the loop, however many shapes were dropped.
    if (!isWhole)
        Engine::Application::Current().Log().Error("Indices ask for more than " + std::to_string(Count()) +
                                                   " vertices");
    return gathered;
}

}  // namespace Varnis::Engine3D::Impl
