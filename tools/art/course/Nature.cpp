/*
 * Builds plain scenery from a few rounded solids and lays the sea. The shape functions take only
 * colours from `props` and return a Shape for the caller to show; tree kinds start from a shared
 * trunk and add a crown in a second skin. AddWater instead creates objects in the scene itself,
 * and splits the water where one sheet would have too many shores for its shader.
 */
#include "tools/art/course/Nature.h"

#include <algorithm>
#include <cmath>

#include "platform/engine/scene/Scenes.h"

namespace Art {

namespace {

Shape Trunk(const Props& props) {
    Shape trunk(0.25f);
    // The trunk starts 0.3 m below the foot, so no gap shows where the ground is a little uneven.
    trunk.In({props["Wood"]}, 0.1f).Limb({0, -0.3f, 0}, 0.3f, {0, 1.6f, 0}, 0.2f);
    return trunk;
}

Shape RoundTree(const Props& props) {
    Shape tree = Trunk(props);
    tree.In({props["Leaf"]}, 0.12f)
        .Ball({0, 2.6f, 0}, {1.25f, 1.15f, 1.25f})
        .Ball({0.75f, 2.1f, 0.3f}, Vector3(0.8f))
        .Ball({-0.7f, 2.2f, -0.2f}, Vector3(0.85f))
        .Ball({0.1f, 3.4f, 0.1f}, Vector3(0.8f));
    return tree;
}

Shape Fir(const Props& props) {
    Shape tree = Trunk(props);
    tree.In({props["Leaf"]}, 0.08f)
        .Limb({0, 1.5f, 0}, 1.15f, {0, 2.2f, 0}, 0.75f)
        .Limb({0, 2.5f, 0}, 0.9f, {0, 3.2f, 0}, 0.5f)
        .Limb({0, 3.4f, 0}, 0.62f, {0, 4.3f, 0}, 0.16f);
    return tree;
}

Shape Blossom(const Props& props) {
    Shape tree = Trunk(props);
    tree.In({props["Candy"]}, 0.12f)
        .Ball({0, 2.7f, 0}, {1.3f, 1.2f, 1.3f})
        .Ball({-0.7f, 2.2f, 0.3f}, Vector3(0.8f))
        .Ball({0.7f, 3.2f, 0}, Vector3(0.7f));
    return tree;
}

}  // namespace

Shape Tree(const Props& props, int number) {
    // This test comes first, so 9 gives a blossom tree although it divides by 3. Of 0 to 14, three
    // are blossoms (4, 9, 14), four are firs (0, 3, 6, 12) and eight are round.
    if (number % 5 == 4) return Blossom(props);
    return number % 3 == 0 ? Fir(props) : RoundTree(props);
}

Shape SnowyFir(const Props& props) {
    Shape tree = Fir(props);
    // Each layer of snow must stay slightly wider than the leaves at its height, or they hide it.
    // At 2.02 m the lowest tier has narrowed to about 0.85 m, and the snow is 0.88 m. Change both
    // together.
    tree.In({props["White"]}, 0.08f)
        .Limb({0, 2.02f, 0}, 0.88f, {0, 2.3f, 0}, 0.72f)
        .Limb({0, 2.95f, 0}, 0.68f, {0, 3.3f, 0}, 0.48f)
        .Limb({0, 3.9f, 0}, 0.42f, {0, 4.4f, 0}, 0.16f);
    return tree;
}

Shape Hill(const Props& props, bool hasSnow) {
    Shape hill(0.8f);
    hill.In({props[hasSnow ? "White" : "LightLeaf"]}, 1).Ball({}, {10, 6, 9}).Ball({8, -1, 2}, {6, 4, 6});
    // The beach is wider but much lower than the hill: its top is at -0.2 + 1.5 = 1.3 m above the
    // water.
    hill.In({props[hasSnow ? "Ice" : "Cream"]}, 0.8f)
        .Ball({1.5f, -0.2f, 0}, {13.5f, 1.5f, 11})
        .Ball({9, -0.2f, 2}, {8, 1.4f, 8});
    return hill;
}

Shape WideCloud(const Props& props) {
    Shape cloud(0.7f);
    // The box comes last since it cuts the balls before it. It reaches up to -2.4 + 2 = -0.4 m,
    // which is where the flat bottom lies.
    cloud.In({props["LightCream"], props["LightCream"], Look::Cloud}, 1.2f)
        .Ball({0, 1, 0}, {4, 2.6f, 2.4f})
        .Ball({3.6f, 0.4f, 0}, {2.8f, 1.8f, 2})
        .Ball({-3.8f, 0.2f, 0}, {2.6f, 1.5f, 1.8f})
        .Box({0, -2.4f, 0}, {20, 2, 9}, 0.2f)
        .Cut();
    return cloud;
}

Shape HighCloud(const Props& props) {
    Shape cloud(0.7f);
    cloud.In({props["LightCream"], props["LightCream"], Look::Cloud}, 1.2f)
        .Ball({0, 1.2f, 0}, {3, 2.8f, 2.4f})
        .Ball({3, 0.8f, 0}, {2.4f, 2, 2})
        .Ball({-2.6f, 0.2f, 0}, {2.4f, 1.5f, 1.8f})
        .Ball({5.6f, 0.1f, 0}, {1.8f, 1.2f, 1.4f})
        .Box({0, -2.4f, 0}, {20, 2, 9}, 0.2f)
        .Cut();
    return cloud;
}

Shape Puff(const Props& props) {
    Shape puff(0.25f);
    puff.In({props["LightCream"], props["LightCream"], Look::Cloud}).Ball({}, {1, 0.9f, 1});
    return puff;
}

void AddWater(Props& props, GameObject& parent, const Vector3& place, std::vector<Vector4> shores,
              std::string_view colour, std::string_view foam) {
    constexpr std::size_t most = 48;  // shores that the shader can read
    constexpr float reach = 700, foamReach = 16;
    const auto valueOf = [&](std::string_view name) {
        const Engine::Colour value = props[name];
        return Vector4(value.R, value.G, value.B, 255) / 255.0f;
    };
    GameObject& water = *parent.Home().Create("Water", parent);
    water.Transform().SetLocalPosition(place);
    // Y holds the shore's Z. The borders between sheets are picked by index below, so they ascend
    // only in this order.
    std::ranges::sort(shores, {}, &Vector4::Y);
    // The sea is one sheet, or several behind each other, each with the shores that it touches.
    const std::size_t sheets = shores.size() <= most ? 1 : 2 * shores.size() / most + 1;
    float start = -reach;
    for (std::size_t i = 0; i < sheets; ++i) {
        // With 60 shores there are 2 * 60 / 48 + 1 = 3 sheets, with borders at shores 20 and 40.
        // That leaves room for shores that two sheets share.
        const float end = i + 1 == sheets ? reach : shores[(i + 1) * shores.size() / sheets].Y - place.Z;
        std::vector<Vector4> touched;
        for (const Vector4& shore : shores) {
            const float way = shore.Y - place.Z, half = std::abs(shore.W) + foamReach;
            // A shore near a border goes to both sheets, or its foam would break off there.
            if (way + half > start && way - half < end) touched.push_back(shore);
        }
        GameObject& sheet = *parent.Home().Create("Sheet", water);
        const Vector3 half(reach, 0.5f, (end - start) / 2);
        // Half the thickness down, so that the top of the sheet is at the height of `place`.
        sheet.Transform().SetLocalPosition({0, -half.Y, (start + end) / 2});
        props.Show(sheet, Slab{half, 0.01f, {props[colour]}}, {}, Shadow::None);
        const auto material = std::make_shared<Engine::Material>("Water");
        material->SetVector("_Color", valueOf(colour));
        material->SetVector("_Foam", valueOf(foam));
        material->SetVectors("_Shores", std::move(touched));
        sheet.GetComponent<Engine::MeshRenderer>()->SetMaterials({material});
        start = end;
    }
}

}  // namespace Art
