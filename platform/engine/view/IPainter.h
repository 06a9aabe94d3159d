#pragma once

#include <cstddef>
#include <span>

#include "platform/engine/assets/Material.h"
#include "platform/engine/assets/Mesh.h"
#include "platform/engine/view/Quality.h"

namespace Engine {

class Camera;
struct Overlay;

// How a list of vertices is drawn.
enum class Strokes { Lines, Triangles, Strip, Quads };

// Draws what cameras see. There is at most one, which registers itself by Application::SetPainter.
class IPainter {
public:
    virtual ~IPainter() = default;

    // Draws a camera now, whether it is on or not.
    virtual void Draw(const Camera& camera) = 0;

    // Draws lines or triangles with a material now, over the picture in the target; null is the screen.
    // `view` converts the vertices to x and y from -1 to 1. For the screen, call it in Phase::EndOfFrame.
    virtual void Draw(Strokes strokes, std::span<const Vertex> vertices, const Material& material,
                      const Matrix& view, Texture* target) = 0;

    // Sets what the next frames show over everything else; null for nothing. The object must stay at its
    // address, and may change between frames.
    virtual void SetOverlay(const Overlay* overlay) = 0;

    // Copies what was drawn into a target, as RGBA with four bytes a pixel.
    virtual void Read(const Texture& target, std::span<std::byte> pixels) = 0;
    // Fills a target with a picture of any size and format.
    virtual void Copy(const Texture& picture, Texture& target) = 0;

    // Copies a part of a mesh to the graphics device, as much as a frame has time for. True when nothing is
    // left to do. Assets that were not prepared are copied when they are first drawn.
    virtual bool Prepare(const Asset& asset) = 0;
    // The same for the pictures of an overlay, which are unpacked on other threads.
    virtual bool Prepare(const Overlay& overlay) = 0;

    // Fills in the fields of Machine about graphics.
    virtual Machine DescribeGraphics() const = 0;
};

}  // namespace Engine
