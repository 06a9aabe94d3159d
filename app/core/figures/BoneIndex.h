#pragma once

#include <string>
#include <unordered_map>

#include "platform/engine/scene/GameObject.h"

namespace Quen {

// The bones of a skeleton by their names: all that are not switched off themselves, with all above them.
class BoneIndex {
public:
    // InvalidOperationException when two bones have one name.
    explicit BoneIndex(Engine::GameObject& skeleton) { AddAll(skeleton); }

    // The bone of the same name as that of another skeleton. One that is missing is copied, with all that is
    // missing around it. InvalidOperationException when nothing above it is known.
    Engine::GameObject& Find(Engine::GameObject& bone);

private:
    void AddAll(Engine::GameObject& object);
    Engine::GameObject* Known(const Engine::GameObject& bone) const;

    std::unordered_map<std::string, Engine::GameObject*> bones_;
};

}  // namespace Quen
