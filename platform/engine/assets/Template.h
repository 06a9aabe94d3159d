#pragma once

#include <utility>

#include "platform/engine/assets/Asset.h"
#include "platform/engine/scene/Handle.h"

namespace Engine {

class GameObject;

// An object with all below it, of which Scenes::Copy makes copies. Its objects were made by
// Scenes::CreateTemplate and end with it. Main thread only.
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

// The same for a whole scene, whose objects are the children of the root. While its bundle is loaded,
// Scenes::Add knows it by its name.
class SceneTemplate final : public Template {
public:
    using Template::Template;
};

}  // namespace Engine
