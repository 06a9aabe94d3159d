#pragma once

#include <string>
#include <vector>

#include "platform/engine/scene/Handle.h"

namespace Engine {

class GameObject;

// Objects that came and go together. Scenes makes it; main thread only.
class Scene final : public HandleTarget {
public:
    const std::string& Name() const noexcept { return name_; }
    // In their order; those that were destroyed are no longer among them.
    const std::vector<GameObject*>& Roots() const noexcept { return roots_; }

private:
    friend class GameObject;
    friend class Scenes;
    friend class Transform;

    explicit Scene(std::string name, bool isAwake = true) : name_(std::move(name)), isAwake_(isAwake) {}

    const std::string name_;
    // Templates sleep: nothing in there is active, hears anything or is found.
    const bool isAwake_;
    bool isLeaving_ = false;  // it ends with the beginning of the next frame
    std::vector<GameObject*> roots_;
};

}  // namespace Engine
