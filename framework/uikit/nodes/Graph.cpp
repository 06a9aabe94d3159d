#include "framework/uikit/nodes/Graph.h"

#include "framework/uikit/drawing/Canvas.h"

namespace Kui {

void Graph::SetColour(const Kui::Colour& colour) {
    colour_ = colour;
    MarkChanged();
}

void Graph::Draw(Canvas& canvas) {
    if (colour_.A > 0) canvas.Fill({0, 0, Size().X, Size().Y}, colour_, sheet_.get());
}

void Graph::Build(const NodePlan& plan) {
    Node::Build(plan);
    colour_ = plan.Colour;
}

}  // namespace Kui
