/*
 * Keeps one geometry and overwrites it from its start at each call, making a new one only when the
 * data outgrows it.
 */
#pragma once

#include <memory>
#include <span>

#include "platform/graphics/IDevice.h"

namespace Render {

// Memory on the device for triangles that are written anew for each drawing. The geometry holds until the
// next call of Write.
class Stream {
public:
    // The attributes and the vertex size count only when a geometry is made, so all calls on one
    // Stream have to use the same layout.
    const Graphics::Geometry& Write(Graphics::IDevice& device,
                                    std::span<const Graphics::Attribute> attributes,
                                    std::size_t bytesPerVertex, std::span<const std::byte> vertices,
                                    std::span<const std::uint32_t> indices) {
        if (vertices.size() > bytes_ || indices.size() > indices_) {
            // Room for twice the data spares new geometries while it grows: 300 indices make room
            // for 600, and later calls with up to 600 reuse it.
            bytes_ = vertices.size() * 2;
            indices_ = indices.size() * 2;
            geometry_ = device.CreateGeometry({.Attributes = attributes,
                                               .BytesPerVertex = bytesPerVertex,
                                               .Vertices = bytes_ / bytesPerVertex,
                                               .Indices = indices_,
                                               .Changes = true});
        }
        device.WriteVertices(*geometry_, 0, vertices);
        device.WriteIndices(*geometry_, 0, indices);
        return *geometry_;
    }

private:
    std::unique_ptr<Graphics::Geometry> geometry_;
    std::size_t bytes_ = 0;
    std::size_t indices_ = 0;
};

}  // namespace Render
