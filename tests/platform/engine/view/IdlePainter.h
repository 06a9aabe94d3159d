#pragma once

#include "platform/engine/view/IPainter.h"

namespace Engine {

// A painter that draws nothing. Tests override the functions that they check.
class IdlePainter : public IPainter {
public:
    void Draw(const Camera&) override {}
    void Draw(Strokes, std::span<const Vertex>, const Material&, const Matrix&, Texture*) override {}
    void SetOverlay(const Overlay*) override {}
    void Read(const Texture&, std::span<std::byte>) override {}
    void Copy(const Texture&, Texture&) override {}
    bool Prepare(const Asset&) override { return true; }
    bool Prepare(const Overlay&) override { return true; }
    Machine DescribeGraphics() const override { return {}; }
};

}  // namespace Engine
