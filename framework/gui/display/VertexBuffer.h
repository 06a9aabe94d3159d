#pragma once

#include <cstdint>
#include <span>

#include "framework/core/base/Disposable.h"

namespace Varnis::GUI::Display {

struct VertexPoint {
    float X = 0;
    float Y = 0;
    std::uint32_t Color = 0;  // 0xRRGGBBAA
    float U = 0;
    float V = 0;
};

enum class VertexTopology : std::uint8_t { LINES = 1, TRIANGLES = 4, TRIANGLE_STRIP = 5, QUADS = 7 };

// Vertices with their places in a picture, and the order in which they are drawn. Made by
// GraphicsDriver::CreateVertexBuffer.
class VertexBuffer : public Disposable {
public:
    virtual int Count() const = 0;
    virtual int IndicesCount() const = 0;

    // Adds all vertices of another buffer of the same driver, but not its indices.
    virtual void Append(const VertexBuffer& data) = 0;
    virtual void Append(float x, float y, std::uint32_t color, float u, float v) = 0;
    virtual void Append(const VertexPoint& vertex) = 0;

    virtual void SetVertex(int index, const VertexPoint& vertex) = 0;
    virtual void SetPosition(int index, float x, float y) = 0;
    virtual void SetColor(int index, std::uint32_t color) = 0;
    virtual void SetTexCoords(int index, float u, float v) = 0;

    // Replaces all indices, and sets how they are drawn.
    virtual void SetIndices(std::span<const int> indices, VertexTopology topology) = 0;
    // Replaces the indices from `index` on.
    virtual void SetIndices(int index, std::span<const int> indices) = 0;
    virtual void AddIndicesQuard(int a, int b, int c, int d) = 0;

    virtual void Optimize() = 0;
    // Removes the vertices, but keeps the indices.
    virtual void Clear() = 0;

    virtual void translate(float x, float y) = 0;
    virtual void rotate(float angle) = 0;
    virtual void scale(float sx, float sy) = 0;
    virtual void pushTransform() = 0;
    virtual void popTransform() = 0;
};

}  // namespace Varnis::GUI::Display
