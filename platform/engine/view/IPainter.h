#pragma once

#include <cstddef>
#include <span>

#include "platform/engine/assets/Material.h"
#include "platform/engine/assets/Mesh.h"
#include "platform/engine/view/Quality.h"

namespace Engine {

class Camera;
struct Overlay;

// How the vertices of a drawing belong together.
enum class Strokes { Lines, Triangles, Strip, Quads };

// Draws what cameras see. There is one at most, which gives itself to the application
// (Application::SetPainter).
class IPainter {
public:
    virtual ~IPainter() = default;

    // Now, whether the camera is on or not.
    virtual void Draw(const Camera& camera) = 0;

    // Draws single strokes with a material, now, over what is in the target; null is the screen. `view` leads
    // from the vertices to x and y from -1 to 1. The screen shows those of Phase::EndOfFrame.
    virtual void Draw(Strokes strokes, std::span<const Vertex> vertices, const Material& material,
                      const Matrix& view, Texture* target) = 0;

    // What the next frames show over everything else; null for nothing. It must stay where it is, and may
    // change between frames.
    virtual void SetOverlay(const Overlay* overlay) = 0;

    // What was drawn into a target, four bytes a pixel.
    virtual void Read(const Texture& target, std::span<std::byte> pixels) = 0;
    // Fills a target with a picture of any size and format.
    virtual void Copy(const Texture& picture, Texture& target) = 0;

    // Puts a part of a mesh on the graphics device, as much as a frame has time for. False when there is
    // nothing left to do. What was not prepared goes there when it is first drawn.
    virtual bool Prepare(const Asset& asset) = 0;
    // The same for the pictures of an overlay, which are unpacked on other threads. True when all are there,
    // so that no frame has to wait for them.
    virtual bool Prepare(const Overlay& overlay) = 0;

    // Vendor and memory.
    virtual Machine DescribeGraphics() const = 0;
};

}  // namespace Engine
