#include <gtest/gtest.h>

#include "framework/core/stream/FileStream.h"
#include "platform/engine/Application.h"
#include "platform/engine/assets/Texture.h"
#include "platform/engine/view/SceneText.h"
#include "tests/platform/fonts/SmallFont.h"

namespace Engine {
namespace {

TEST(SceneTextTest, MeasuresAndDrawsItsTextWheneverItChanges) {
    Application application{{.show = [](const std::string&) {}}};
    const auto text = application.Scenes().Create("text")->AddComponent<SceneText>();
    const std::vector<std::uint8_t> bytes = Varnis::IO::ReadAllBytes("build/art/res/font/game.ab");
    const auto font =
        application.Bundles().Load(ByteSource(std::as_bytes(std::span(bytes))))->Find<FontAsset>("game");
    text->SetText("Go!");
    EXPECT_EQ(text->PreferredWidth(), 0);
    text->SetFont(font);
    text->SetSize(2);
    const float width = Fonts::WidthOf(Fonts::Measured(*font->Font, "Go!"));
    EXPECT_NEAR(text->PreferredWidth(), 2 * width, 1e-4f);
    const auto picture = [&] { return text->SharedMaterials().at(0)->GetTexture(Material::MainTexture); };
    const auto first = picture();
    text->SetText("Go!");
    EXPECT_EQ(picture(), first);

    // The bar of the T is above its foot, and the second line below the first.
    text->SetText("T\n-");
    const int middle = picture()->Width() / 2, quarter = picture()->Height() / 4;
    const auto covered = [&](int from, int to) {
        int sum = 0;
        for (int y = from; y < to; ++y)
            for (int x = 0; x < picture()->Width(); ++x) sum += picture()->Pixel(x, y).A > 128;
        return sum;
    };
    EXPECT_GT(covered(3 * quarter, 4 * quarter), covered(2 * quarter, 3 * quarter));
    EXPECT_GT(covered(0, 2 * quarter), 0);
    EXPECT_GT(picture()->Pixel(middle, 5 * quarter / 2).A, 128);

    const auto copy = application.Scenes().Copy(text->Object())->GetComponent<SceneText>();
    EXPECT_EQ(copy->PreferredWidth(), text->PreferredWidth());
    Sheet sheet;
    copy->Draw({}, sheet);
    EXPECT_EQ(sheet.Triangles.size(), 6);
    for (const Vertex& vertex : sheet.Vertices)
        EXPECT_NE(copy->Bounds().Contains(vertex.Place), Varnis::Geometry::ContainmentType::Disjoint);

    text->SetText(std::string(100'000, 'W'));
    EXPECT_LE(picture()->Width(), 4096);
    text->SetText("");
    sheet = {};
    text->Draw({}, sheet);
    EXPECT_TRUE(sheet.Triangles.empty());
}

}  // namespace
}  // namespace Engine
