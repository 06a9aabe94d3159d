#pragma once

#include "framework/uikit/nodes/Node.h"

namespace Kui {

// Several children of one parent that belong together, without being inside of each other. Moving or hiding
// it moves or hides them.
class Group final : public Node {
public:
    // Takes place and size of all that is in it now, without moving anything.
    void Fit();

    Node* Hit(const Vector2&) override { return nullptr; }

protected:
    void HearMove(const Vector2& formerPosition) override;

private:
    std::vector<Ref<Node>> Members() const;
    bool isFitting_ = false;
};

}  // namespace Kui
