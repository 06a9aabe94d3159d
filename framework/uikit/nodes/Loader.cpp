#include "framework/uikit/nodes/Loader.h"

#include <algorithm>

#include "framework/uikit/drawing/Canvas.h"

namespace Kui {

void Loader::SetFill(Kui::Fill fill) {
    fill_ = fill;
    MarkChanged();
}

void Loader::Draw(Canvas& canvas) {
    if (!Picture()) return;
    const Vector2 whole = Picture()->Size;
    if (fill_ == Fill::Stretch || whole.X <= 0 || whole.Y <= 0) return Image::Draw(canvas);
    const Vector2 times = Size() / whole;
    if (fill_ == Fill::Whole) {
        const Vector2 size = whole * std::min(times.X, times.Y), corner = (Size() - size) * 0.5f;
        return canvas.Draw(*Picture(), {corner.X, corner.Y, size.X, size.Y});
    }
    // What goes beyond the area is cut away on both sides.
    const Vector2 shown = times / std::max(times.X, times.Y);
    canvas.DrawPart(*Picture(), {0, 0, Size().X, Size().Y}, (Vector2(1) - shown) * 0.5f,
                    (Vector2(1) + shown) * 0.5f);
}

void Loader::Build(const NodePlan& plan) {
    Image::Build(plan);
    fill_ = plan.Fill;
}

}  // namespace Kui
