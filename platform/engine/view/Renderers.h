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
    // How much of it one sees now, from 0 to 1. Less than all shows what is behind it, and still throws its
    // shadow. Copies and files begin with all.
    float Opacity = 1;
    // What shows one thing together has the same number within its scene; 0 is a thing by itself.
    std::uint32_t Thing = 0;

    // Where its light stands in the light maps of the Surroundings: which one (-1 for none), and the scale
    // and offset of its texture coordinates there.
    struct LightMapPlace {
        std::int32_t Index = -1;
        Vector4 ScaleOffset{1, 1, 0, 0};
        void Describe(Fields& fields);
    };
    LightMapPlace BakedLight;
    LightMapPlace LiveLight;

    // In the world.
    virtual BoundingBox Bounds() const = 0;

    // Around a box that was moved by `place`.
    static BoundingBox Around(const BoundingBox& box, const Matrix& place);

    void Describe(Fields& fields) override;

private:
    std::vector<std::shared_ptr<Material>> materials_;
    bool hasOwn_ = false;
};

class MeshRenderer final : public Renderer {
public:
    using Renderer::Renderer;

    std::shared_ptr<const Engine::Mesh> Mesh;
    // The same with fewer triangles, for those who stand further away (Quality::FineUpTo). May be null.
    std::shared_ptr<const Engine::Mesh> FarMesh;
    // As Opacity, for each part of a mesh into which many things were joined; beyond its end one sees all.
    std::vector<float> PartOpacities;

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
    // As that of a MeshRenderer, with the same bones.
    std::shared_ptr<const Engine::Mesh> FarMesh;

    // Around the mesh as if it stood at its object, with room for every pose.
    BoundingBox Bounds() const override;
    void Describe(Fields& fields) override;
};

// Triangles that are made anew each time that somebody sees them.
struct Sheet {
    std::vector<Vertex> Vertices;  // in the world
    std::vector<std::uint32_t> Triangles;

    // A part of the picture (left, bottom, width and height) on a square around 0 with sides of 1, which
    // faces those who look along Forward.
    void AddSquare(const Matrix& place, const Vector4& part, const Colour& tint);
};

// Shows what changes in every frame, or turns towards who looks at it: particles, texts, ribbons.
class SheetRenderer : public Renderer {
public:
    using Renderer::Renderer;

    // Adds its triangles, as they are seen from a point of the world. They take the first material. Those of
    // others may be there already.
    virtual void Draw(const Vector3& eye, Sheet& sheet) const = 0;
};

}  // namespace Engine
