#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "base/geometry/Vector2.h"
#include "base/geometry/Vector3.h"
#include "framework/core/pool/CollectionObjectPool.h"
#include "framework/engine/driver/images/Brush.h"
#include "framework/gui/display/VertexBuffer.h"

namespace Varnis::Engine3D::Impl {

// Vertices that a brush draws. They have no colours of their own. When the buffer is disposed, its memory is
// used for others, so nobody may use the buffer afterwards.
class EngineVertexBuffer final : public GUI::Display::VertexBuffer {
public:
    using VertexPoint = GUI::Display::VertexPoint;
    using VertexTopology = GUI::Display::VertexTopology;

    explicit EngineVertexBuffer(int capacity);

    int Count() const override { return mPos->Count(); }
    int IndicesCount() const override { return mIndices->Count(); }
    // New vertices are zeros.
    void SetCount(int count);

    void Append(const VertexBuffer& data) override;
    void Append(float x, float y, std::uint32_t color, float u, float v) override;
    void Append(const VertexPoint& vertex) override;
    void SetVertex(int index, const VertexPoint& vertex) override;
    // The `v` that comes back is 1 minus the one that was set.
    void GetVertex(int index, VertexPoint& vertex) const;
    void SetPosition(int index, float x, float y) override;
    void SetColor(int, std::uint32_t) override {}
    void SetTexCoords(int index, float u, float v) override;

    // An index without a vertex raises ArgumentException, and nothing changes. An unknown topology leaves the
    // old one.
    void SetIndices(std::span<const int> indices, VertexTopology topology) override;
    void SetIndices(int index, std::span<const int> indices) override;
    void AddIndicesQuard(int a, int b, int c, int d) override;

    void Optimize() override {}
    void Clear() override;

    // The brush has the transform, so these raise NotSupportedException.
    void translate(float x, float y) override;
    void rotate(float angle) override;
    void scale(float sx, float sy) override;
    void pushTransform() override;
    void popTransform() override;

    // A copy of the vertices, without the indices.
    Ref<EngineVertexBuffer> Clone() const;

    // These draw by the buffer's own indices, by others, or all vertices in their order. Shapes with an index
    // that has no vertex are left out; there is one error in the log for all of them.
    void Draw(const Brush& brush) const;
    void DrawVertex(std::span<const int> indices, VertexTopology mode, const Brush& brush) const;
    void DrawSequence(VertexTopology mode, const Brush& brush) const;

    // The vertices of the shapes, one after another, for drawing them without a brush. There are none for an
    // unknown topology.
    struct Gathered {
        Engine::Strokes Strokes = Engine::Strokes::Triangles;
        std::vector<Engine::Vertex> Vertices;
    };
    Gathered Gather() const { return Gather(mIndices->AsSpan(), mTopology); }
    Gathered Gather(std::span<const int> indices, VertexTopology mode) const;
    Gathered GatherSequence(VertexTopology mode) const;

protected:
    void Disposing() override;

private:
    template <class T>
    using PooledList = AllocWrap<AutoReleaseList<T>>;

    VertexTopology mTopology = VertexTopology::QUADS;
    PooledList<int> mIndices;
    PooledList<Geometry::Vector3> mPos;
    PooledList<Geometry::Vector2> mUVs;  // v counts from the bottom
};

}  // namespace Varnis::Engine3D::Impl
