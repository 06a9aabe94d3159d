#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "platform/engine/scene/Fields.h"

namespace Engine {

class Scene;

// Copies an object with all below it. Kept between copies, so that each needs no memory but that of the new
// objects.
class ObjectCopier {
public:
    ObjectCopier();
    ~ObjectCopier();

    // Below `parent`, or at the root of `scene`. Components without a kind are left out.
    GameObject& Copy(const GameObject& original, Scene& scene, GameObject* parent, Stays stays);

private:
    class Keeper;
    class Writer;
    class Reader;

    const std::unique_ptr<Keeper> kept_;
};

}  // namespace Engine
