#pragma once

#include <array>
#include <span>
#include <vector>

#include "platform/engine/effects/ParticleSystem.h"
#include "platform/engine/scene/Scenes.h"
#include "platform/engine/view/Renderers.h"
#include "platform/render/Constants.h"
#include "platform/render/Materials.h"
#include "platform/render/Sight.h"
#include "platform/render/Stream.h"
#include "platform/render/Uploads.h"

namespace Render {

// The objects that one drawing shows: finds them, leaves out those that cannot be seen, and draws them with
// as few calls as possible. All lists keep their memory for the next drawing.
class Scenery {
public:
    Scenery(Graphics::IDevice& device, Uploads& uploads, Materials& materials);

    // Which objects are drawn: those of one studio on some layers, or one object with everything below it.
    struct Choice {
        std::uint32_t Layers = Engine::Layers::All;
        int Studio = 0;
        const Engine::GameObject* Root = nullptr;
    };
    void Find(Engine::Scenes& scenes, const Choice& choice, const Sight& sight, const Matrix& light,
              float fineUpTo);

    // Adds the places of all figures, for the soft spots of shadow below them.
    void AddSpots(ViewBlock& view) const;

    // Each function adds the draw calls of one pass to `calls`. `call` has the settings that all of them
    // share. `reach` is the distance in metres up to which figures have an outline.
    void CastShadows(const Shaders& shaders, Constants& constants, const Graphics::DrawCall& call,
                     std::vector<Graphics::DrawCall>& calls);
    void ShowSolids(const Shaders& shaders, Constants& constants, const Graphics::DrawCall& call,
                    std::vector<Graphics::DrawCall>& calls);
    void ShowOutlines(const Shaders& shaders, Constants& constants, const Graphics::DrawCall& call,
                      float reach, std::vector<Graphics::DrawCall>& calls);
    void ShowBlended(const Shaders& shaders, Constants& constants, const Graphics::DrawCall& call,
                     std::vector<Graphics::DrawCall>& calls);
    // Solids that are transparent at the moment. Call it after all others.
    void ShowFaint(const Shaders& shaders, Constants& constants, const Graphics::DrawCall& call, float reach,
                   std::vector<Graphics::DrawCall>& calls);

    // Adds the bones of all figures that were found. Call it before all passes.
    void AddBones(Constants& constants);

private:
    // The values of one instance, as shaders/Solid.vert reads them.
    struct Thing {
        std::array<Vector4, 3> Rows;
        Vector4 Values;
        // X: the first row of its bones. Y: 1 if shadows fall on it. Z: the colour to subtract, see LossOf.
        // W: how transparent it is, from 0 to 1.
        Vector4 More;
    };
    // A part of an object. Equal parts of several objects are drawn by one call.
    struct Item {
        const Graphics::Geometry* Geometry;
        std::uint32_t Start;
        std::uint32_t Count;
        PackedValues* Material;
        std::uint32_t Thing;
        std::uint32_t Mesh;   // DeviceMesh::Number
        std::uint32_t Looks;  // a bit for each Engine::Look in the part
        std::int32_t Order;
        float Distance;
        float Opacity;
        Graphics::Block Bones;
        bool IsSeen;
        bool CastsShadow;
        bool IsMirrored;

        bool IsSolid() const { return Material->Kind->IsSolid && !Material->IsBlended; }
        bool IsFaint() const { return Opacity < 1 && IsSolid(); }
    };
    struct Figure {
        const Engine::FigureRenderer* Renderer;
        const Engine::Mesh* Mesh;
        const DeviceMesh* OnDevice;
        std::uint32_t Thing;
        std::uint32_t FirstItem, LastItem;
    };

    bool IsChosen(const Engine::Renderer& renderer) const;
    template <class T, class Add>
    void Visit(Engine::Scenes& scenes, const Add& add);
    void Add(const Engine::MeshRenderer& renderer);
    void Add(const Engine::FigureRenderer& renderer);
    bool IsAtEye(const Matrix& particle, const Matrix& space) const;
    void Add(const Engine::ParticleSystem& system);
    void Add(const Engine::SheetRenderer& renderer);
    // Fills in what all parts of an object share. False when neither the object nor its shadow can be seen.
    bool Begin(const Engine::Renderer& renderer, const BoundingBox& bounds, Item& item);
    template <class T>
    const Engine::Mesh& MeshOf(const T& renderer, const Item& item) const;
    void AddParts(const Engine::Renderer& renderer, const Engine::Mesh& mesh, const DeviceMesh& onDevice,
                  Item item, std::span<const float> opacities = {});
    static Thing ThingOf(const Engine::Renderer& renderer, const std::array<Vector4, 3>& rows);
    void SendSheet();
    static Shaders::Form FormOf(const Item& item);
    static Shaders::Form ShadowFormOf(const Item& item);
    static bool HasOutline(const Item& item, float reach);

    void SortByShape();
    void Outline(const Shaders& shaders, Constants& constants, const Graphics::DrawCall& call,
                 std::vector<Graphics::DrawCall>& calls);
    template <class Condition>
    void Choose(const Condition& condition);
    template <class Finish>
    void Record(Constants& constants, const Graphics::DrawCall& call, const Finish& finish,
                bool withMaterials, std::vector<Graphics::DrawCall>& calls);

    Graphics::IDevice& device_;
    Uploads& uploads_;
    Materials& materials_;

    // Settings of the current drawing.
    Choice choice_;
    Sight sight_;
    Frustum seen_{Matrix::Identity};
    Frustum lit_{Matrix::Identity};
    float fineUpTo_ = 0;
    bool isMirrored_ = false;  // the picture is mirrored
    std::vector<Thing> things_;
    std::vector<Item> items_;
    std::vector<Figure> figures_;
    std::vector<Vector4> spots_;
    std::vector<const Item*> chosen_;

    // The triangles of sheets, which are made anew for each drawing.
    Engine::Sheet sheet_;
    Stream stream_;
};

}  // namespace Render
