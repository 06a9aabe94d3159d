#pragma once

#include "framework/uikit/nodes/Node.h"

namespace Kui {

// Several children of one parent that belong together, without being inside the group. Moving or hiding the
// group moves or hides them.
class Group final : public Node {
public:
    // Takes the place and the size of all its members, without moving them.
    void Fit();

    Node* Hit(const Vector2&) override { return nullptr; }

protected:
    void HearMove(const Vector2& formerPosition) override;

private:
    std::vector<Ref<Node>> Members() const;
    bool isFitting_ = false;
};

}  // namespace Kui
