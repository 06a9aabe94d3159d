#pragma once

#include <span>
#include <vector>

#include "framework/uikit/drawing/Picture.h"
#include "framework/uikit/nodes/Node.h"

namespace Kui {

// A rectangle or a polygon in one colour; or a place where something from elsewhere shows: a picture that
// cameras draw into, or an object of the scene.
//
//     graph->Show(portrait);       // an Image, or any other node
//     graph->Show(figure);         // an object; its own scale and rotation count
//     graph->ShowOwn();            // its colour again
class Graph : public Node {
public:
    const Kui::Colour& Colour() const noexcept { return colour_; }
    void SetColour(const Kui::Colour& colour);
    // Around it; a width of 0 for none.
    void SetLine(const Kui::Colour& colour, float width);

    // How far each corner of a polygon is from the middle, from 0 to 1, which is the edge of the node. The
    // first one is at the top, the others follow clockwise. Fewer than three make a rectangle.
    std::span<const float> Distances() const noexcept { return distances_; }
    void SetDistances(std::vector<float> distances);

    // The pivot of the node comes to the same point of the graph: one of the same size fills it, and a figure
    // with its pivot below stands with its feet on a graph without size. Its own place is added. Its parent
    // loses it.
    void Show(const Ref<Node>& node);
    // Its origin comes to the middle of the graph, and one unit of its parent's space is one unit here, with
    // y up. From now on no camera shows it elsewhere. Disposed of, the graph lets it go, but does not destroy
    // it.
    void Show(const Engine::Handle<Engine::GameObject>& object);
    void ShowOwn();
    const Ref<Node>& ShownNode() const noexcept { return node_; }
    // Where the corner of that node would be, if it stood at its own 0.
    Vector2 PlaceOfNode() const;
    const Engine::Handle<Engine::GameObject>& ShownObject() const noexcept { return object_; }

    void Draw(Canvas& canvas) override;

    // Of its package, so that both are drawn together.
    void SetSheet(std::shared_ptr<const Sheet> sheet) { sheet_ = std::move(sheet); }

protected:
    void Build(const NodePlan& plan) override;
    void EnterStage(Kui::Root& root) override;
    void LeaveStage() override;
    void Disposing() override;

private:
    void DrawOwn(Canvas& canvas);

    Kui::Colour colour_{0, 0, 0, 0};
    Kui::Colour lineColour_;
    float lineWidth_ = 0;
    std::vector<float> distances_;
    std::vector<Vector2> corners_;  // for the moment of drawing
    Ref<Node> node_;
    Engine::Handle<Engine::GameObject> object_;
    std::shared_ptr<const Sheet> sheet_;
};

}  // namespace Kui
