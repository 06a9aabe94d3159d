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
    // To the root of `scene`, each with its own name.
    void CopyChildren(const GameObject& original, Scene& scene);

private:
    struct Pair {
        const GameObject* Original;
        GameObject* Copy;
    };
    class Keeper;
    class Writer;
    class Reader;

    GameObject& Make(const GameObject& original, Scene& scene, GameObject* parent);
    void CopyFields();
    static void Begin(const std::vector<Pair>& pairs);

    const std::unique_ptr<Keeper> kept_;
};

}  // namespace Engine
