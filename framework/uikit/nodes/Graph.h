#pragma once

#include "framework/uikit/drawing/Picture.h"
#include "framework/uikit/nodes/Node.h"

namespace Kui {

// A rectangle in one colour.
class Graph : public Node {
public:
    const Kui::Colour& Colour() const noexcept { return colour_; }
    void SetColour(const Kui::Colour& colour);

    void Draw(Canvas& canvas) override;

protected:
    void Build(const NodePlan& plan) override;

private:
    Kui::Colour colour_{0, 0, 0, 0};
    // Of its package, so that both are drawn together.
    std::shared_ptr<const Sheet> sheet_;
};

}  // namespace Kui
