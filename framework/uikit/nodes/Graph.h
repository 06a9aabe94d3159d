#pragma once

#include <vector>

#include "framework/uikit/drawing/Picture.h"
#include "framework/uikit/nodes/Node.h"

namespace Kui {

// A rectangle or a polygon in one colour. It can also show something from elsewhere: a picture that cameras
// draw into, or an object of the scene.
//
//     graph->Show(portrait);       // an Image, or any other node
//     graph->Show(figure);         // an object; its own scale and rotation count
//     graph->ShowOwn();            // its colour again
class Graph : public Node {
public:
    void SetColour(const Kui::Colour& colour);

    // How far each corner of a polygon is from the middle: from 0 to 1, which is the edge of the node. The
    // first corner is at the top, the others follow clockwise. Fewer than three make a rectangle.
    void SetDistances(std::vector<float> distances);

    // Takes a node from its parent and shows it here. Its pivot comes to the same point of the graph: a node
    // of the same size fills the graph, and a figure with its pivot at the bottom stands with its feet on a
    // graph without size. The node's own position is added.
    void Show(const Ref<Node>& node);
    // Shows an object with its origin in the middle of the graph. One unit of its parent's space is one unit
    // here, with y up. From now on no camera shows the object elsewhere. When the graph is disposed, it lets
    // the object go, but does not destroy it.
    void Show(const Engine::Handle<Engine::GameObject>& object);
    void ShowOwn();
    const Ref<Node>& ShownNode() const noexcept { return node_; }
    // Where the shown node is while its own position is 0: its upper left corner, or its pivot if the node is
    // anchored there.
    Vector2 PlaceOfNode() const;
    const Engine::Handle<Engine::GameObject>& ShownObject() const noexcept { return object_; }

    void Draw(Canvas& canvas) override;

    // The sheet of the graph's package, so that the graph is drawn together with pictures of that sheet.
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
    std::vector<Vector2> corners_;  // only used while drawing
    Ref<Node> node_;
    Engine::Handle<Engine::GameObject> object_;
    std::shared_ptr<const Sheet> sheet_;
};

}  // namespace Kui
