#pragma once

#include <utility>

#include "platform/engine/assets/Asset.h"
#include "platform/engine/scene/Handle.h"

namespace Engine {

class GameObject;

// An object with everything below it, of which Scenes::Copy makes copies. Its objects are made by
// Scenes::CreateTemplate and are destroyed with the template. Main thread only.
class Template : public Asset {
public:
    Template() = default;
    explicit Template(Handle<GameObject> root) : root_(std::move(root)) {}
    ~Template() override;

    const Handle<GameObject>& Root() const noexcept { return root_; }
    void SetRoot(Handle<GameObject> root) { root_ = std::move(root); }

private:
    Handle<GameObject> root_;
};

// A template of a whole scene, whose objects are the children of the root. While its bundle is loaded,
// Scenes::Add finds it by its name.
class SceneTemplate final : public Template {
public:
    using Template::Template;
};

}  // namespace Engine
