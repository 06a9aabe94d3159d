#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "platform/engine/scene/Fields.h"

namespace Engine {

class Scene;

// Copies an object with all below it. Keep the copier between copies: it reuses its memory.
class ObjectCopier {
public:
    ObjectCopier();
    ~ObjectCopier();

    // Puts the copy below `parent`, or at the root of `scene` if null. Components without a kind are left
    // out.
    GameObject& Copy(const GameObject& original, Scene& scene, GameObject* parent, Stays stays);
    // Copies all children to the root of `scene`, with their own names.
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
