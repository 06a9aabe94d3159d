#pragma once

#include <string>
#include <vector>

#include "platform/engine/scene/Handle.h"

namespace Engine {

class GameObject;

// A group of objects that are loaded and destroyed together. Made by Scenes; main thread only.
class Scene final : public HandleTarget {
public:
    const std::string& Name() const noexcept { return name_; }
    // The objects without a parent, in their order. Destroyed ones are not included.
    const std::vector<GameObject*>& Roots() const noexcept { return roots_; }

private:
    friend class GameObject;
    friend class Scenes;
    friend class Transform;

    explicit Scene(std::string name, bool isAwake = true) : name_(std::move(name)), isAwake_(isAwake) {}

    const std::string name_;
    // False for the scene of templates, whose objects are never active, get no calls and are not found.
    const bool isAwake_;
    bool isLeaving_ = false;  // it ends at the beginning of the next frame
    std::vector<GameObject*> roots_;
};

}  // namespace Engine
