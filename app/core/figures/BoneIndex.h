#pragma once

#include <string>
#include <unordered_map>

#include "platform/engine/scene/GameObject.h"

namespace Quen {

// The bones of a skeleton by their names, without those that are inactive, or below an inactive one.
class BoneIndex {
public:
    // Raises InvalidOperationException when two bones have the same name.
    explicit BoneIndex(Engine::GameObject& skeleton) { AddAll(skeleton); }

    // The bone with the same name as `bone`, which belongs to another skeleton. A missing one is copied, with
    // all that is missing around it. Raises InvalidOperationException when no parent of `bone` is known.
    Engine::GameObject& Find(Engine::GameObject& bone);

private:
    void AddAll(Engine::GameObject& object);
    Engine::GameObject* Known(const Engine::GameObject& bone) const;

    std::unordered_map<std::string, Engine::GameObject*> bones_;
};

}  // namespace Quen
