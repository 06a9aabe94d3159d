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

// What one drawing shows: finds it, leaves out what cannot be seen, and makes as few calls of it as it can.
// All lists keep their memory for the next drawing.
class Scenery {
public:
    Scenery(Graphics::IDevice& device, Uploads& uploads, Materials& materials);

    // Whom it finds: those of a studio on some layers, or one object with all below it.
    struct Choice {
        std::uint32_t Layers = Engine::Layers::All;
        int Studio = 0;
        const Engine::GameObject* Root = nullptr;
    };
    void Find(Engine::Scenes& scenes, const Choice& choice, const Sight& sight, const Matrix& light,
              float fineUpTo);

    // Where figures stand, for the soft spots below them.
    void AddSpots(ViewBlock& view) const;

    // The calls for each pass. `call` has what is the same for all of them.
    void CastShadows(const Shaders& shaders, Constants& constants, const Graphics::DrawCall& call,
                     std::vector<Graphics::DrawCall>& calls);
    void ShowSolids(const Shaders& shaders, Constants& constants, const Graphics::DrawCall& call,
                    std::vector<Graphics::DrawCall>& calls);
    void ShowOutlines(const Shaders& shaders, Constants& constants, const Graphics::DrawCall& call,
                      float reach, std::vector<Graphics::DrawCall>& calls);
    void ShowBlended(const Shaders& shaders, Constants& constants, const Graphics::DrawCall& call,
                     std::vector<Graphics::DrawCall>& calls);
    // Solids that one sees through, after all else.
    void ShowFaint(const Shaders& shaders, Constants& constants, const Graphics::DrawCall& call, float reach,
                   std::vector<Graphics::DrawCall>& calls);

    // Adds the bones of all figures that were found. Before all passes.
    void AddBones(Constants& constants);

private:
    // As shaders/Solid.vert takes it.
    struct Thing {
        std::array<Vector4, 3> Rows;
        Vector4 Values;
        // Where its bones begin, whether shadows fall on it, what its colours lose, and how faint it is.
        Vector4 More;
    };
    // A part of something that is drawn in one call with others like it.
    struct Item {
        const Graphics::Geometry* Geometry;
        std::uint32_t Start;
        std::uint32_t Count;
        Saying* Material;
        std::uint32_t Thing;
        std::uint32_t Mesh;   // its number
        std::uint32_t Looks;  // a bit for each one that is in there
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
    void Add(const Engine::ParticleSystem& system);
    void Add(const Engine::SheetRenderer& renderer);
    // False when nobody can see it nor its shadow.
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
    template <class Choose>
    void Choose(const Choose& choose);
    template <class Finish>
    void Record(Constants& constants, const Graphics::DrawCall& call, const Finish& finish,
                bool withMaterials, std::vector<Graphics::DrawCall>& calls);

    Graphics::IDevice& device_;
    Uploads& uploads_;
    Materials& materials_;

    // Of the present drawing.
    Choice choice_;
    Sight sight_;
    Frustum seen_{Matrix::Identity};
    Frustum lit_{Matrix::Identity};
    float fineUpTo_ = 0;
    bool isMirrored_ = false;  // one looks as into a mirror
    std::vector<Thing> things_;
    std::vector<Item> items_;
    std::vector<Figure> figures_;
    std::vector<Vector4> spots_;
    std::vector<const Item*> chosen_;

    // Triangles that are made anew each time.
    Engine::Sheet sheet_;
    Stream stream_;
};

}  // namespace Render
