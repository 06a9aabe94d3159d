#include "tools/art/clothes/ClothesPictures.h"

#include <algorithm>
#include <cmath>
#include <tuple>

#include "framework/core/threading/ForEachAtOnce.h"
#include "tools/art/clothes/ToyPainter.h"

namespace Art {

namespace {

using Engine::Mesh;

constexpr int Side = 144;

// What hair lies on: a head with a common face.
Wardrobe::Part CommonHead(const Wardrobe& wardrobe) {
    Wardrobe::Part head;
    head.Name = "CommonHead";
    head.Slot = "Head";
    head.Shape = std::ranges::find(wardrobe.Parts(), "Hair", &Wardrobe::Part::Slot)->Below;
    return head;
}

Wardrobe::Part InWood(Wardrobe::Part part, const Palette& palette) {
    for (Skin& skin : part.Shape.Skins) skin.Coat = {palette["Wood"]};
    return part;
}

// What lies flat on an ear shows only its edge from the front.
bool IsFlatOnAnEar(const Mesh& mesh) {
    Vector3 low(1), high(-1);
    for (const Engine::Vertex& vertex : mesh.Vertices) {
        const Vector3 place(std::abs(vertex.Place.X), 0, vertex.Place.Z);
        low = Vector3::Min(low, place);
        high = Vector3::Max(high, place);
    }
    return low.X > 0.3f && high.Z - low.Z > high.X - low.X;
}

// Leaves out bare arms, and the key in the back.
Wardrobe::Part OnlyClothes(Wardrobe::Part part, const Skeleton& skeleton) {
    std::erase_if(part.Shape.Skins, [key = skeleton.Find("key")](const Skin& skin) {
        return skin.Coat.Look == Engine::Look::Skin || skin.Solids[0].Bone == key;
    });
    return part;
}

// Lowers both arms, so that a top fills its picture.
void LowerArms(Mesh& mesh, const Skeleton& skeleton) {
    for (const auto& [arm, hand, degrees] : {std::tuple("armL", "handL", 12.0f), {"armR", "handR", -12.0f}}) {
        const std::uint8_t bones[] = {skeleton.Find(arm).value(), skeleton.Find(hand).value()};
        const Vector3 joint = skeleton.Bones()[bones[0]].Joint;
        const Engine::Quaternion turn = Engine::Space::Euler({0, 0, degrees});
        for (Engine::Vertex& vertex : mesh.Vertices) {
            float weight = 0;
            for (std::size_t i = 0; i < vertex.Bones.size(); ++i)
                if (std::ranges::count(bones, vertex.Bones[i]))
                    weight += static_cast<float>(vertex.Weights[i]) / 255;
            const Vector3 turned = joint + Engine::Space::Turn(turn, vertex.Place - joint);
            vertex.Place = Vector3::Lerp(vertex.Place, turned, weight);
            vertex.Normal = Vector3::Normalize(
                Vector3::Lerp(vertex.Normal, Engine::Space::Turn(turn, vertex.Normal), weight));
        }
    }
}

}  // namespace

std::map<std::string, std::shared_ptr<Engine::Texture>> DrawClothes(const std::set<std::string>& names,
                                                                    const Palette& palette) {
    const Wardrobe wardrobe("art/figures", palette);
    const Wardrobe::Part head = CommonHead(wardrobe);
    const std::shared_ptr<const Mesh> face = wardrobe.MakeMesh(head, Detail::Icon),
                                      wood = wardrobe.MakeMesh(InWood(head, palette), Detail::Icon);
    const auto draw = [&](const Wardrobe::Part& part) {
        if (part.Slot == "Body") {
            const auto top = wardrobe.MakeMesh(OnlyClothes(part, wardrobe.Skeleton()), Detail::Icon);
            LowerArms(*top, wardrobe.Skeleton());
            return PaintToy(*top, Side, palette);
        }
        const auto worn = wardrobe.MakeMesh(part, Detail::Icon);
        std::vector<Mesh::Piece> pieces{{worn}};
        if (part.Slot == "Skeleton") pieces.push_back({face});
        if (part.Slot == "Hair" || part.Slot == "Glass" || part.Slot == "Ear") pieces.push_back({wood});
        const auto toy = Mesh::Join(pieces, Mesh::Joined::ThingByThing, Mesh::Places::Ignored);
        return IsFlatOnAnEar(*worn) ? PaintToy(*toy, Side, palette, 55) : PaintToy(*toy, Side, palette);
    };

    struct Made {
        const Wardrobe::Part* Part;
        std::shared_ptr<Engine::Texture> Picture;
    };
    std::vector<Made> all;
    for (const Wardrobe::Part& part : wardrobe.Parts())
        if (names.contains(part.Name)) all.push_back({&part, nullptr});
    Varnis::ForEachAtOnce(all, [&](Made& made) { made.Picture = draw(*made.Part); });
    std::map<std::string, std::shared_ptr<Engine::Texture>> pictures;
    for (const Made& made : all) pictures.emplace(made.Part->Name, made.Picture);
    return pictures;
}

}  // namespace Art
