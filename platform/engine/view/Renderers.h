#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "platform/engine/assets/Material.h"
#include "platform/engine/assets/Mesh.h"
#include "platform/engine/scene/Component.h"
#include "platform/engine/scene/GameObject.h"

namespace Engine {

// Base of components that draw something at the place of their object, while they are on.
class Renderer : public Component {
public:
    using Component::Component;

    // One material for each part of the mesh. Other renderers may share them: a change shows in all of them.
    const std::vector<std::shared_ptr<Material>>& SharedMaterials() const noexcept { return materials_; }
    void SetMaterials(std::vector<std::shared_ptr<Material>> materials);
    // The renderer's own materials: the first call copies the shared ones.
    const std::vector<std::shared_ptr<Material>>& Materials();

    int SortingOrder = 0;  // lower ones are drawn first
    bool CastsShadow = true;
    bool ReceivesShadow = true;
    // Values for the shader that differ from object to object. "World" needs half the size of a slab and the
    // radius of its edges; see Looks.h.
    Vector4 Values;
    // From 0, invisible, to 1, opaque. Between them, objects behind it are visible, and it still casts its
    // shadow. Not copied and not stored in files.
    float Opacity = 1;
    // Renderers that show one thing together have the same number, unique in their scene. 0 is a thing by
    // itself.
    std::uint32_t Thing = 0;

    // The renderer's place in the light maps of the Surroundings: the index of the map (-1 for none), and the
    // scale and offset of the texture coordinates there.
    struct LightMapPlace {
        std::int32_t Index = -1;
        Vector4 ScaleOffset{1, 1, 0, 0};
        void Describe(Fields& fields);
    };
    LightMapPlace BakedLight;
    LightMapPlace LiveLight;

    // A box around everything that is drawn, in the coordinates of the world.
    virtual BoundingBox Bounds() const = 0;

    // The box around another box that was moved by `place`.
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
    // The same shape with fewer triangles, for distances beyond Quality::FineUpTo. May be null.
    std::shared_ptr<const Engine::Mesh> FarMesh;
    // Opacities of the parts of a mesh into which many things were joined, as factors of Opacity. Missing
    // entries are 1.
    std::vector<float> PartOpacities;

    BoundingBox Bounds() const override;
    void Describe(Fields& fields) override;
};

// Draws a mesh that follows the objects of the scene that are its bones.
class FigureRenderer final : public Renderer {
public:
    using Renderer::Renderer;

    // Can be changed at any time together with Bones, which need one entry for each bind pose of the mesh.
    std::shared_ptr<const Engine::Mesh> Mesh;
    std::vector<Handle<GameObject>> Bones;
    // See MeshRenderer::FarMesh. It uses the same bones.
    std::shared_ptr<const Engine::Mesh> FarMesh;

    // The box of the mesh at the place of the object, enlarged so that every pose fits in.
    BoundingBox Bounds() const override;
    void Describe(Fields& fields) override;
};

// Triangles that are made anew for each drawing.
struct Sheet {
    std::vector<Vertex> Vertices;  // in the coordinates of the world
    std::vector<std::uint32_t> Triangles;

    // Adds a square around 0 with sides of 1, moved by `place`, with a part of the picture (left, bottom,
    // width and height). It faces viewers who look along Forward.
    void AddSquare(const Matrix& place, const Vector4& part, const Colour& tint);
};

// Draws something that changes in every frame or depends on the viewer: particles, texts, ribbons.
class SheetRenderer : public Renderer {
public:
    using Renderer::Renderer;

    // Adds its triangles to `sheet`, as they are seen from `eye`, a point of the world. They are drawn with
    // the first material. The sheet may already contain triangles of other renderers.
    virtual void Draw(const Vector3& eye, Sheet& sheet) const = 0;
};

}  // namespace Engine
