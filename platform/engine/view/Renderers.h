#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "platform/engine/assets/Material.h"
#include "platform/engine/assets/Mesh.h"
#include "platform/engine/scene/Component.h"
#include "platform/engine/scene/GameObject.h"

namespace Engine {

// Shows something where its object is, while it is on.
class Renderer : public Component {
public:
    using Component::Component;

    // One for each part of the mesh. Changing them changes them for all who share them.
    const std::vector<std::shared_ptr<Material>>& SharedMaterials() const noexcept { return materials_; }
    void SetMaterials(std::vector<std::shared_ptr<Material>> materials);
    // Its own: the first call makes copies of those that others share.
    const std::vector<std::shared_ptr<Material>>& Materials();

    int SortingOrder = 0;  // lower ones are drawn first
    bool CastsShadow = true;
    bool ReceivesShadow = true;
    // What the shader of its materials wants to know of each single thing. "World" takes half the size of a
    // slab and the radius of its edges; see Looks.h.
    Vector4 Values;

    // In the world.
    virtual BoundingBox Bounds() const = 0;

    void Describe(Fields& fields) override;

private:
    std::vector<std::shared_ptr<Material>> materials_;
    bool hasOwn_ = false;
};

class MeshRenderer final : public Renderer {
public:
    using Renderer::Renderer;

    std::shared_ptr<const Engine::Mesh> Mesh;

    BoundingBox Bounds() const override;
    void Describe(Fields& fields) override;
};

// A mesh that bends with objects of the scene.
class FigureRenderer final : public Renderer {
public:
    using Renderer::Renderer;

    // May change at any time, together with the bones: one for each bind pose of the mesh.
    std::shared_ptr<const Engine::Mesh> Mesh;
    std::vector<Handle<GameObject>> Bones;

    // Around the mesh as if it stood at its object, with room for every pose.
    BoundingBox Bounds() const override;
    void Describe(Fields& fields) override;
};

}  // namespace Engine
