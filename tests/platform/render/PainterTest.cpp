#include <gtest/gtest.h>
#include <thread>

#include "platform/engine/assets/Texture.h"
#include "platform/engine/bundles/BundleWriter.h"
#include "platform/engine/effects/ParticleSystem.h"
#include "platform/engine/puppets/Puppet.h"
#include "platform/engine/view/FlatPicture.h"
#include "platform/engine/view/Overlay.h"
#include "platform/engine/view/Renderers.h"
#include "platform/graphics/CountingDevice.h"
#include "platform/opengl/Offscreen.h"
#include "platform/opengl/OpenGlDevice.h"
#include "platform/render/Painter.h"
#include "tests/platform/render/Shapes.h"

namespace Render {
namespace {

using namespace Engine;
using std::chrono::milliseconds;

constexpr Colour Red = Colour::Of(0xFF5A5F);
constexpr Colour Cream = Colour::Of(0xFDECC8);

// True if each part of the colours differs by `most` at most.
testing::AssertionResult IsLike(const Colour& colour, const Colour& expected, int most = 6) {
    for (const auto part : {&Colour::R, &Colour::G, &Colour::B, &Colour::A})
        if (std::abs(colour.*part - expected.*part) > most)
            return testing::AssertionFailure()
                   << int{colour.R} << " " << int{colour.G} << " " << int{colour.B} << " " << int{colour.A};
    return testing::AssertionSuccess();
}

class PainterTest : public testing::Test {
protected:
    Handle<MeshRenderer> Add(const std::shared_ptr<Mesh>& mesh, const Vector3& place,
                             std::shared_ptr<Material> material = std::make_shared<Material>()) {
        const auto object = application.Scenes().Create("box");
        object->Transform().SetLocalPosition(place);
        const auto renderer = object->AddComponent<MeshRenderer>();
        renderer->Mesh = mesh;
        renderer->SetMaterials({std::move(material)});
        return renderer;
    }
    Handle<Camera> AddCamera(const Vector3& place, const Vector3& target) {
        const auto object = application.Scenes().Create("camera");
        object->Transform().SetLocalPosition(place);
        object->Transform().LookAt(target);
        const auto camera = object->AddComponent<Camera>();
        camera->Target = Texture::CreateTarget(160, 90);
        return camera;
    }
    void Frame() { application.Loop().Step(milliseconds(16)); }
    // Returns a picture that was loaded from a bundle, so it is compressed.
    std::shared_ptr<Texture> PackedPicture(int side, const Colour& colour) {
        const auto picture = Texture::Create(side, side);
        for (int i = 0; i < side * side; ++i) picture->SetPixel(i % side, i / side, colour);
        picture->SetName("picture");
        BundleWriter writer("test.ab", application.Bundles().Kinds());
        writer.Add(picture);
        return application.Bundles().Load(ByteSource(writer.Finish()))->Find<Texture>("picture");
    }

    std::vector<std::string> warnings;
    Application application{{.log = [this](LogLevel, const std::string& text) { warnings.push_back(text); }}};
};

class PictureTest : public PainterTest {
protected:
    // The colour that the camera drew for this point.
    static Colour At(const Camera& camera, const Vector3& point) {
        const Vector3 pixel = camera.WorldToScreen(point);
        camera.Target->ReadBack();
        return camera.Target->Pixel(static_cast<int>(pixel.X), static_cast<int>(pixel.Y));
    }

    OpenGl::Offscreen context;
    Painter painter{OpenGl::MakeDevice(), Painter::Screen::Memory};
};

TEST(ShadersTest, FitDesktopsAndPhones) {
    using Kind = OpenGl::Offscreen::Kind;
    for (const Kind kind : {Kind::Desktop, Kind::Phone}) {
        const OpenGl::Offscreen context(kind);
        const auto device = OpenGl::MakeDevice();
        for (const int taps : {0, 1, 16}) EXPECT_NO_THROW(Shaders(*device).MakeForScenes(*device, taps));
    }
}

TEST_F(PainterTest, PhonesShowTheSameAsDesktops) {
    Add(MakeBox({20, 1, 20}, Cream, Look::Ground), {0, -1, 0})->Values = {20, 1, 20, 0};
    Add(MakeBox({1, 1, 1}, Red), {0, 1, 5});
    const auto camera = AddCamera({0, 4, -4}, {0, 1, 5});
    std::vector<std::vector<std::byte>> pictures;
    for (const auto kind : {OpenGl::Offscreen::Kind::Desktop, OpenGl::Offscreen::Kind::Phone}) {
        const OpenGl::Offscreen context(kind);
        const Painter painter(OpenGl::MakeDevice(), Painter::Screen::Memory);
        Frame();
        camera->Target->ReadBack();
        pictures.emplace_back(camera->Target->Bytes().begin(), camera->Target->Bytes().end());
    }
    EXPECT_GT(std::set(pictures[0].begin(), pictures[0].end()).size(), 50);
    EXPECT_EQ(pictures[0], pictures[1]);
}

TEST_F(PictureTest, FlatPicturesStandUpright) {
    const auto picture = Texture::Create(100, 200);
    for (int y = 0; y < 200; ++y)
        for (int x = 0; x < 100; ++x) picture->SetPixel(x, y, x < 50 && y >= 100 ? Red : Cream);
    const auto shown = application.Scenes().Create("picture")->AddComponent<FlatPicture>();
    const auto camera = AddCamera({0, 0, -3}, {0, 0, 0});
    shown->SetPicture(picture);
    Frame();
    EXPECT_TRUE(IsLike(At(*camera, {-0.25f, 0.5f, 0}), Red));
    EXPECT_TRUE(IsLike(At(*camera, {0.25f, 0.5f, 0}), Cream));
    EXPECT_TRUE(IsLike(At(*camera, {-0.25f, -0.5f, 0}), Cream));
}

TEST_F(PictureTest, ShowsLightShadeFogAndWhatIsBehindGlass) {
    Add(MakeBox({100, 1, 100}, Cream, Look::Ground), {0, -1, 0})->Values = {100, 1, 100, 0};
    Add(MakeBox({1, 1, 1}, Red), {0, 1, 10});
    Add(MakeBox({40, 40, 1}, Red), {0, 0, 500});
    const auto glass = std::make_shared<Material>();
    glass->SetVector(Material::MainColour, {1, 1, 1, 0.5f});
    Add(MakeBox({1, 1, 0.1f}, Colour::Of(0x39A7FF)), {-4, 1, 5}, glass);
    const auto camera = AddCamera({0, 4, -2}, {0, 1, 8});
    Frame();

    // A path without a second colour is white. The sun shines from behind, over the left shoulder.
    EXPECT_TRUE(IsLike(At(*camera, {-3, 0, 12}), {255, 255, 255, 255}, 12));
    const Colour shade = At(*camera, {1.7f, 0, 10.7f});
    EXPECT_LT(shade.G, 200);
    EXPECT_GT(shade.B, shade.G);  // shades are tinted with the colour of ink
    const Colour red = At(*camera, {-0.5f, 1, 9});
    EXPECT_GT(red.R, 230);
    EXPECT_LT(red.G, 130);
    EXPECT_TRUE(IsLike(At(*camera, {0, 20, 499}), application.Surroundings().FogColour, 8));
    const Colour blue = At(*camera, {-4, 1, 4.9f});
    EXPECT_GT(blue.R, 120);  // from the ground behind the glass
    EXPECT_GT(blue.B, blue.R + 30);
}

TEST_F(PictureTest, TargetsBeginTransparentAndKeepTheRightAlpha) {
    const auto glass = std::make_shared<Material>();
    glass->SetVector(Material::MainColour, {1, 1, 1, 0.5f});
    const auto box = Add(MakeBox({1, 1, 1}, Colour::Of(0xFFFFFF)), {}, glass);
    const auto camera = AddCamera({0, 0, -5}, {});
    camera->SetEnabled(false);
    camera->Clears = Camera::Clear::Depth;
    camera->Render();
    const Colour seen = At(*camera, {0, 0, -1});
    EXPECT_NEAR(seen.A, 128, 2);
    EXPECT_GT(seen.R, 200);
    EXPECT_EQ(At(*camera, {2, 0, -1}), (Colour{0, 0, 0, 0}));

    // Drawn over another picture, the target lets half of it through.
    Overlay overlay;
    overlay.Points = {{{0, 0}, {0.5f, 0.5f}, {}}, {{90, 0}, {0.5f, 0.5f}, {}}, {{0, 90}, {0.5f, 0.5f}, {}}};
    overlay.Triangles = {0, 1, 2};
    overlay.Layers = {{.Count = 3, .Picture = Texture::Create(1, 1, PixelFormat::Alpha8, {std::byte{255}})},
                      {.Count = 3, .Picture = camera->Target, .Mix = Overlay::Mix::Premultiplied}};
    for (Overlay::Point& point : overlay.Points) point.Colour = {255, 255, 255, 255};
    painter.SetOverlay(&overlay);
    Frame();
    const auto picture = painter.TakePicture();
    EXPECT_GT(picture->Pixel(10, picture->Height() - 10).R, 225);
    painter.SetOverlay(nullptr);

    // A target keeps its picture until it is discarded.
    box->Object().SetActive(false);
    camera->Render();
    EXPECT_NEAR(At(*camera, {0, 0, -1}).A, 128, 2);
    camera->Target->Discard();
    camera->Render();
    EXPECT_EQ(At(*camera, {0, 0, -1}), (Colour{0, 0, 0, 0}));
}

TEST_F(PictureTest, ShowsWhatIsBehindFaintThings) {
    Add(MakeBox({9, 9, 1}, Cream), {0, 0, 20});
    const auto camera = AddCamera({0, 0, -3}, {});
    const auto see = [&](const Vector3& point) {
        Frame();
        return At(*camera, point);
    };
    const Colour wall = see({0, 0, 4});
    const auto near = Add(MakeBox({1, 1, 1}, Red), {0, 0, 5});
    const Colour red = see({0, 0, 4});
    const auto mix = [&](float share) {
        const auto part = [&](std::uint8_t a, std::uint8_t b) {
            return static_cast<std::uint8_t>(std::lerp(static_cast<float>(a), static_cast<float>(b), share));
        };
        return Colour(part(wall.R, red.R), part(wall.G, red.G), part(wall.B, red.B), 255);
    };
    near->Opacity = 0.25f;
    EXPECT_TRUE(IsLike(see({0, 0, 4}), mix(0.25f)));
    // A faint object hides its own far side, and other faint objects behind it.
    const auto far = Add(MakeBox({1, 1, 1}, Red), {0, 0, 9});
    far->Opacity = 0.25f;
    EXPECT_TRUE(IsLike(see({0, 0, 4}), mix(0.25f))) << "only the nearest one shows";
    near->Opacity = far->Opacity = 0;
    EXPECT_TRUE(IsLike(see({0, 0, 4}), wall));

    // A single part of a joined mesh can be faint.
    const auto box = MakeBox({1, 1, 1}, Red);
    std::vector<Mesh::Piece> pieces(3, {.Source = box});
    for (std::uint32_t i = 0; i < 3; ++i) {
        pieces[i].Place = Matrix::CreateTranslation(Vector3(3.0f * (static_cast<float>(i) - 1), 0, 0));
        pieces[i].Thing = i + 1;
    }
    const auto joined = Add(Mesh::Join(pieces, Mesh::Joined::ThingByThing, Mesh::Places::Applied), {0, 0, 5});
    joined->PartOpacities = {1, 0.25f};
    EXPECT_TRUE(IsLike(see({0, 0, 4}), mix(0.25f)));
    for (const float x : {-2.5f, 2.5f}) EXPECT_TRUE(IsLike(see({x, 0, 4}), red)) << x;
}

// Targets for a short time are used again, and the player may have chosen another quality meanwhile.
TEST_F(PictureTest, TargetsSmoothEdgesAsTheQualityOfTheirDrawingSays) {
    Add(MakeBox({1, 1, 1}, Cream), {})->Object().Transform().SetAngles({0, 0, 10});
    const auto camera = AddCamera({0, 0, -5}, {});
    camera->SetEnabled(false);
    camera->Clears = Camera::Clear::Depth;
    const auto halfSeen = [&](int samples) {
        application.Quality().Samples = samples;
        camera->Render();
        camera->Target->ReadBack();
        int count = 0;
        for (int y = 0; y < camera->Target->Height(); ++y)
            for (int x = 0; x < camera->Target->Width(); ++x) {
                const int alpha = camera->Target->Pixel(x, y).A;
                count += alpha > 20 && alpha < 235;
            }
        return count;
    };
    EXPECT_EQ(halfSeen(0), 0);
    camera->Target->Discard();
    EXPECT_GT(halfSeen(4), 50);
    EXPECT_GT(halfSeen(0), 50) << "what was drawn stays until it is discarded";
}

// Windows show a figure like this: the camera draws only its layer, in front of a picture that fills the
// target.
TEST_F(PictureTest, ViewsOfOneModelHaveABackdrop) {
    const auto camera = AddCamera({0, 1.3f, 3}, {});
    const auto view = Layers::Find("RT");
    camera->Object().Transform().SetLocalAngles({6, 180, 0});
    camera->SetEnabled(false);
    camera->NearDistance = 0.01f;
    camera->FarDistance = 8;
    camera->FieldOfView = 45;
    camera->Clears = Camera::Clear::Depth;
    camera->CullingMask = Layers::MaskOf(view);
    const auto model = Add(MakeBox({0.3f, 0.5f, 0.3f}, Red), {0, 1, 0});

    const auto paper = std::make_shared<Material>("Game/FullScreen");
    const auto picture = Texture::Create(1, 1);
    picture->SetPixel(0, 0, Cream);
    paper->SetTexture(Material::MainTexture, picture);
    const auto quad = std::make_shared<Mesh>();
    for (const auto& [x, y] : {std::pair(-1.0f, -1.0f), {-1.0f, 1.0f}, {1.0f, 1.0f}, {1.0f, -1.0f}})
        quad->Vertices.push_back({.Place = {x, y, 0}, .Normal = {0, 0, -1}});
    quad->Triangles = {0, 1, 2, 2, 3, 0};
    quad->Parts = {{0, 6}};
    quad->CalculateBounds();
    const auto backdrop = Add(quad, {}, paper);
    backdrop->Object().SetLayer(view);
    backdrop->Object().Transform().SetParent(&camera->Object(), Stays::PlaceBelowParent);
    backdrop->Object().Transform().SetLocalPosition({0, 0, camera->FarDistance});

    camera->Render();
    EXPECT_TRUE(IsLike(At(*camera, {0, 1, 0.3f}), Cream));
    model->Object().SetLayer(view);
    camera->Target->Discard();
    camera->Render();
    EXPECT_GT(At(*camera, {0, 1, 0.3f}).R, 200);
    EXPECT_LT(At(*camera, {0, 1, 0.3f}).G, 130);
    EXPECT_TRUE(IsLike(camera->Target->Pixel(1, 1), Cream));
    EXPECT_TRUE(IsLike(camera->Target->Pixel(158, 88), Cream));
}

TEST_F(PictureTest, FiguresBendWithTheirBones) {
    // The left half follows the second bone. A merged figure may name the same bone several times.
    const auto mesh = MakeBox({0.5f, 0.5f, 0.5f}, Red);
    for (Vertex& vertex : mesh->Vertices) vertex.Bones[0] = vertex.Place.X < 0 ? 1 : 0;
    mesh->BindPoses = {Matrix::Identity, Matrix::Identity};
    const auto addFigure = [&](float height, bool hasTwins) {
        const auto figure = application.Scenes().Create("figure")->AddComponent<FigureRenderer>();
        const auto first = application.Scenes().Create("first", figure->Object());
        const auto second = application.Scenes().Create("second", figure->Object());
        figure->Object().Transform().SetLocalPosition({0, height, 0});
        first->Transform().SetLocalPosition({1, 0, 0});
        figure->Mesh = mesh;
        figure->SetMaterials({std::make_shared<Material>()});
        figure->Bones = {first, hasTwins ? first : second};
    };
    addFigure(-1, false);
    addFigure(1, true);
    const auto camera = AddCamera({0, 0, -6}, {});
    camera->Clears = Camera::Clear::Colour;
    for (int frame = 0; frame < 2; ++frame) {
        Frame();
        EXPECT_GT(At(*camera, {1, 1, -0.5f}).R, 200);
        EXPECT_EQ(At(*camera, {0, 1, -0.5f}).R, 0);
        EXPECT_GT(At(*camera, {1, -1, -0.5f}).R, 200);
        EXPECT_GT(At(*camera, {0, -1, -0.5f}).R, 200);  // the surface between the two bones is stretched
    }
}

TEST_F(PictureTest, ParticlesHaveColoursOfTheirOwn) {
    const Colour blue = Colour::Of(0x39A7FF);
    for (const auto& [x, colour] : {std::pair(-1.5f, Red), {1.5f, blue}}) {
        const auto system = application.Scenes().Create("effect")->AddComponent<ParticleSystem>();
        system->Object().Transform().SetPosition({x, 0, 0});
        system->Mesh = MakeBox({1, 1, 1}, Colour());
        system->SetMaterials({std::make_shared<Material>()});
        system->Bursts = {{0, 1}};
        system->Colours = {colour};
    }
    const auto camera = AddCamera({0, 0, -6}, {});
    camera->Render();  // before the first frame
    EXPECT_GT(At(*camera, {-1.5f, 0, -1}).R, 200);
    EXPECT_LT(At(*camera, {-1.5f, 0, -1}).B, 130);
    EXPECT_LT(At(*camera, {1.5f, 0, -1}).R, 110);
    EXPECT_GT(At(*camera, {1.5f, 0, -1}).B, 200);

    const Colour shown = At(*camera, {-1.5f, 0, -1});
    camera->Object().Transform().SetPosition({-1.5f, 0, -2.2f});
    camera->Render();
    EXPECT_FALSE(IsLike(At(*camera, {-1.5f, 0, -1}), shown, 30)) << "it flies past the eye";
}

TEST_F(PictureTest, PuppetsShowPartsOfTheirPictureFromBehindToTheFront) {
    const auto picture = Texture::Create(2, 1);
    picture->SetPixel(0, 0, Red);
    picture->SetPixel(1, 0, Cream);
    const auto material = std::make_shared<Material>("Picture");
    material->SetTexture(Material::MainTexture, picture);
    const auto plan = std::make_shared<PuppetPlan>();
    plan->Joints = {{.Name = "all", .Parent = "", .Rest = {}}};
    plan->Attachments = {{"red", {0, 0, 0.25f, 1}, {2, 2}}, {"cream", {0.75f, 0, 0.25f, 1}, {1, 1}}};
    plan->Slots = {{.Name = "back", .Joint = "all", .Shows = "red", .Pose = {}},
                   {.Name = "front", .Joint = "all", .Shows = "cream", .Pose = {}}};
    const auto puppet = application.Scenes().Create("puppet")->AddComponent<Puppet>();
    puppet->SetMaterials({material});
    puppet->SetPlan(plan);
    const auto camera = AddCamera({0, 0, -3}, {});
    Frame();
    EXPECT_TRUE(IsLike(At(*camera, {}), Cream));
    EXPECT_TRUE(IsLike(At(*camera, {0.8f, 0, 0}), Red));
}

TEST_F(PictureTest, CamerasDrawInTheOrderOfTheirDepth) {
    const auto first = AddCamera({0, 0, -5}, {}), second = AddCamera({0, 0, -5}, {});
    const auto target = second->Target = first->Target;
    first->Clears = second->Clears = Camera::Clear::Colour;
    first->Background = {1, 0, 0, 1};
    second->Background = {0, 1, 0, 1};
    second->Part = {0, 0, 0.5f, 1};
    first->Depth = 1;
    Frame();
    target->ReadBack();
    EXPECT_EQ(target->Pixel(10, 10), (Colour{255, 0, 0, 255}));
    first->Depth = -1;
    Frame();
    target->ReadBack();
    EXPECT_EQ(target->Pixel(10, 10), (Colour{0, 255, 0, 255}));
    EXPECT_EQ(target->Pixel(150, 10), (Colour{255, 0, 0, 255}));
}

TEST_F(PictureTest, TheOverlayLiesAboveAllInPixelsFromTheTop) {
    Overlay overlay;
    const auto addSquare = [&](float left, float top, float size, const Colour& colour) -> Overlay::Layer& {
        const auto first = static_cast<std::uint32_t>(overlay.Points.size());
        for (const auto& [x, y] : {std::pair(0, 0), {1, 0}, {1, 1}, {0, 1}})
            overlay.Points.push_back(
                {{left + size * static_cast<float>(x), top + size * static_cast<float>(y)}, {}, colour});
        const auto start = static_cast<std::uint32_t>(overlay.Triangles.size());
        for (const std::uint32_t corner : {0u, 1u, 2u, 0u, 2u, 3u})
            overlay.Triangles.push_back(first + corner);
        return overlay.Layers.emplace_back(Overlay::Layer{.Start = start, .Count = 6});
    };
    addSquare(10, 20, 100, {255, 0, 0, 255});
    Overlay::Layer& clipped = addSquare(10, 20, 100, {0, 0, 255, 128});
    clipped.IsClipped = true;
    clipped.Clip = {10, 20, 50, 30};
    addSquare(120, 20, 10, {255, 0, 0, 255}).IsGrey = true;
    const auto box = Add(MakeBox({1, 1, 1}, Red), {50, 0, 0});
    // A box that is 40 pixels large and stands upright.
    overlay.Layers.push_back(
        {.Object = box->Object(), .Place = {{20, 0, 0, 0}, {0, -20, 0, 0}, {0, 0, 20, 0}, {300, 200, 0, 1}}});
    // The first square is blurred, the second one is not.
    overlay.Layers.push_back({.Blur = 16, .Blurred = 1});
    addSquare(400, 100, 100, {255, 0, 0, 255});
    addSquare(400, 300, 100, {255, 0, 0, 255});
    painter.SetOverlay(&overlay);
    Frame();
    const auto picture = painter.TakePicture();
    const auto at = [&](int x, int y) { return picture->Pixel(x, picture->Height() - 1 - y); };
    EXPECT_TRUE(IsLike(at(15, 25), {127, 0, 128, 255}, 2));
    EXPECT_EQ(at(15, 55), (Colour{255, 0, 0, 255}));
    const Colour horizon = application.Surroundings().SkyLow;
    EXPECT_EQ(at(15, 15), horizon);
    EXPECT_TRUE(IsLike(at(125, 25), {159, 167, 207, 255}, 2));
    EXPECT_GT(at(300, 200).R, 150);
    EXPECT_GT(at(283, 217).R, 150);
    EXPECT_EQ(at(325, 200), horizon);
    EXPECT_TRUE(IsLike(at(450, 150), {255, 0, 0, 255}));
    EXPECT_TRUE(IsLike(at(400, 150), {244, 124, 128, 255}, 20));
    EXPECT_LT(at(408, 150).G, at(392, 150).G - 20);
    EXPECT_EQ(at(350, 150), horizon);
    EXPECT_EQ(at(401, 301), (Colour{255, 0, 0, 255}));
    EXPECT_EQ(at(398, 301), horizon);
}

TEST_F(PictureTest, DrawsStrokesAndCopiesPictures) {
    const auto target = Texture::CreateTarget(8, 8);
    const auto white = Colour::Of(0xFFFFFF);
    const std::vector<Vertex> quad = {{.Place = {-1, -1, 0}, .Colour = white},
                                      {.Place = {-1, 0, 0}, .Colour = white},
                                      {.Place = {0, 0, 0}, .Colour = white},
                                      {.Place = {0, -1, 0}, .Colour = white}};
    Material material("Picture");
    material.SetVector(Material::MainColour, {0, 1, 0, 1});
    painter.Draw(Strokes::Quads, quad, material, Matrix::Identity, target.get());
    const auto copy = Texture::CreateTarget(16, 16);
    painter.Copy(*target, *copy);
    copy->ReadBack();
    EXPECT_EQ(copy->Pixel(2, 2), (Colour{0, 255, 0, 255}));
    EXPECT_EQ(copy->Pixel(13, 2), (Colour{0, 0, 0, 0}));
    EXPECT_EQ(copy->Pixel(2, 13), (Colour{0, 0, 0, 0}));

    const auto end = application.Loop().On(
        Phase::EndOfFrame, [&] { painter.Draw(Strokes::Quads, quad, material, Matrix::Identity, nullptr); });
    Frame();
    EXPECT_EQ(painter.TakePicture()->Pixel(5, 5), (Colour{0, 255, 0, 255}));
}

TEST_F(PictureTest, AMachineThatDrawsInSoftwareGetsTheLeastWork) {
    EXPECT_EQ(Quality::For(Machine::Describe()).Level, 0);
}

TEST_F(PictureTest, ShowsWhatChangedInAPicture) {
    const auto target = Texture::CreateTarget(4, 4);
    const auto picture = Texture::Create(4, 4);
    painter.Copy(*picture, *target);
    picture->SetPixel(1, 2, {1, 2, 3, 255});
    picture->SetPixel(3, 0, {200, 100, 0, 128});
    painter.Copy(*picture, *target);
    target->ReadBack();
    EXPECT_EQ(target->Pixel(1, 2), (Colour{1, 2, 3, 255}));
    EXPECT_TRUE(IsLike(target->Pixel(3, 0), {200, 100, 0, 128}));
    EXPECT_EQ(target->Pixel(2, 1), (Colour{0, 0, 0, 0}));
}

TEST_F(PictureTest, AFormatThatCannotBeDrawnShowsSquaresAndWarnsOnce) {
    const auto target = Texture::CreateTarget(8, 8);
    for (int i = 0; i < 2; ++i)
        painter.Copy(*Texture::Create(16, 16, PixelFormat::Pvrtc2, std::vector<std::byte>(64)), *target);
    target->ReadBack();
    EXPECT_EQ(target->Pixel(0, 0), (Colour{255, 0, 255, 255}));
    EXPECT_EQ(warnings.size(), 1);
}

TEST_F(PainterTest, EdgesInAWindowAreSmoothWhereSoftwareDraws) {
    const OpenGl::Offscreen context(OpenGl::Offscreen::Kind::Desktop, 1280, 720);
    Painter painter(OpenGl::MakeDevice());
    const auto white = Texture::Create(1, 1);
    white->SetPixel(0, 0, {255, 255, 255, 255});
    const auto shown = application.Scenes().Create("picture")->AddComponent<FlatPicture>();
    shown->SetPicture(white);
    shown->Object().Transform().SetAngles({0, 0, 10});
    const auto camera = AddCamera({0, 0, -0.02f}, {});
    camera->Target = nullptr;
    camera->NearDistance = 0.001f;
    camera->Clears = Camera::Clear::Colour;
    camera->Background = {0, 0, 0, 1};
    // A triangle in a corner of the overlay.
    Overlay overlay{.Triangles = {0, 1, 2}, .Layers = {{.Count = 3}}};
    for (const Vector2 place : {Vector2(0, 0), Vector2(200, 0), Vector2(0, 200)})
        overlay.Points.push_back({.Place = place, .Colour = {255, 0, 0, 255}});
    painter.SetOverlay(&overlay);
    const auto show = [&](int level) {
        application.Quality() = Quality::Of(level);
        Frame();
        return painter.TakePicture();
    };
    const auto quick = show(0), best = show(3);
    int greys = 0, others = 0, blurred = 0;
    for (int y = 0; y < best->Height(); ++y)
        for (int x = 0; x < best->Width(); ++x) {
            const Colour a = quick->Pixel(x, y), b = best->Pixel(x, y);
            greys += b.G > 20 && b.G < 235;
            others += std::abs(a.G - b.G) > 128;
            blurred += (a.R != a.G) != (b.R != b.G);
        }
    EXPECT_EQ(best->Pixel(640, 360), (Colour{255, 255, 255, 255}));
    EXPECT_GT(greys, 500);
    // The lowest quality draws the scene with fewer pixels. It looks almost the same, and the overlay stays
    // sharp.
    EXPECT_LT(others, 200);
    EXPECT_EQ(blurred, 0);
}

class CountingTest : public PainterTest {
protected:
    const std::shared_ptr<Graphics::CountingDevice> device = std::make_shared<Graphics::CountingDevice>();
    Painter painter{device, Painter::Screen::Memory};
};

TEST_F(CountingTest, WhatLooksTheSameIsOneCall) {
    application.Quality().Shadows = Quality::Shadow::None;
    const auto camera = AddCamera({0, 0, -50}, {});
    camera->Clears = Camera::Clear::Colour;
    const auto mesh = MakeBox({1, 1, 1}, Red);
    mesh->Parts = {{0, 12}, {12, 24}};
    for (int i = 0; i < 50; ++i) {
        const auto renderer = Add(mesh, {static_cast<float>(i % 10), static_cast<float>(i / 10), 0});
        renderer->SetMaterials({std::make_shared<Material>(), std::make_shared<Material>()});
    }
    Frame();
    device->Take();
    Frame();
    const auto counts = device->Take();
    EXPECT_EQ(counts.Calls, 1);
    EXPECT_EQ(counts.Triangles, 50 * 12);

    // Objects outside the view or on another layer are left out.
    camera->Object().Transform().LookAt({0, 0, -100});
    Frame();
    EXPECT_EQ(device->Take().Calls, 0);
    camera->Object().Transform().LookAt({});
    camera->CullingMask = Layers::MaskOf(1);
    Frame();
    EXPECT_EQ(device->Take().Calls, 0);
}

TEST_F(CountingTest, WhatWindowsCoverIsNotDrawn) {
    const auto mirror = AddCamera({0, 0, -20}, {});
    AddCamera({0, 0, -20}, {})->Target = nullptr;
    Add(MakeBox({1, 1, 1}, Red), {});
    Overlay overlay{.CoversScreen = true};
    painter.SetOverlay(&overlay);
    Frame();
    const std::size_t covered = device->Take().Calls;
    EXPECT_GT(covered, 0u);  // a window shows what the second camera draws
    overlay.CoversScreen = false;
    Frame();
    EXPECT_EQ(device->Take().Calls, 2 * covered);
    mirror->SetEnabled(false);
    overlay.CoversScreen = true;
    Frame();
    EXPECT_EQ(device->Take().Calls, 0u);
    painter.SetOverlay(nullptr);
}

// What a driver does with such a position is not defined.
TEST_F(CountingTest, APlaceThatIsNoNumberIsNotDrawn) {
    const auto camera = AddCamera({0, 0, -50}, {});
    camera->Clears = Camera::Clear::Colour;
    const auto box = Add(MakeBox({1, 1, 1}, Red), {});
    for (const float place : {std::nanf(""), INFINITY}) {
        box->Object().Transform().SetPosition({0, place, 0});
        Frame();
        EXPECT_EQ(device->Take().Calls, 0);
    }
}

TEST_F(CountingTest, WhatIsFarAwayHasFewerTriangles) {
    application.Quality() = Quality::Of(0);
    const auto camera = AddCamera({0, 0, -20}, {});
    const auto box = Add(MakeBox({1, 1, 1}, Red), {});
    const auto far = MakeBox({1, 1, 1}, Red);
    far->Parts.front().Count = 6;
    box->FarMesh = far;
    Frame();
    EXPECT_EQ(device->Take().Triangles, 2 + 1);  // one more for the sky
    application.Quality().FineUpTo = 30;
    Frame();
    EXPECT_EQ(device->Take().Triangles, 12 + 1);
}

TEST_F(CountingTest, LargeMeshesCanBePreparedInParts) {
    const auto mesh = MakeBox({1, 1, 1}, Red);
    mesh->Vertices.resize((std::size_t{7} << 19) / sizeof(Vertex));
    int parts = 1;
    while (!painter.Prepare(*mesh)) ++parts;
    EXPECT_EQ(parts, 4);
    EXPECT_GE(device->Take().Bytes, mesh->Vertices.size() * sizeof(Vertex));
}

// A picture that is not shown for some time is removed from the device. It has to be complete before it is
// shown again.
TEST_F(PainterTest, PicturesOfBundlesComeAndGoWithWhoeverShowsThem) {
    const auto device = std::make_shared<Graphics::CountingDevice>();
    Painter painter(device);
    const auto picture = PackedPicture(1024, Red);
    const Overlay overlay{.Layers = {{.Picture = picture}}};
    const auto bytesToShowIt = [&] {
        device->Take();
        while (!painter.Prepare(overlay)) Frame();
        return device->Take().Bytes;
    };
    constexpr std::size_t all = 1024 * 1024 * 4;
    EXPECT_GE(bytesToShowIt(), all);
    EXPECT_EQ(static_cast<DeviceTexture*>(picture->Device.Kept.get())->Pixels.capacity(), 0u)
        << "The program keeps none of it";
    application.Loop().Step(std::chrono::seconds(1));
    EXPECT_LT(bytesToShowIt(), all) << "Whoever goes back at once finds it there";
    application.Loop().Step(std::chrono::seconds(11));
    Frame();
    EXPECT_GE(bytesToShowIt(), all);
}

// Takes longer to copy a part of a picture than usual frames may copy.
class SlowDevice final : public Graphics::CountingDevice {
    void WriteRows(Graphics::Texture& texture, int firstRow, int rows,
                   std::span<const std::byte> pixels) override {
        std::this_thread::sleep_for(milliseconds(5));
        CountingDevice::WriteRows(texture, firstRow, rows, pixels);
    }
};

TEST_F(PainterTest, PicturesComeInTimeOnSlowMachines) {
    Painter painter(std::make_shared<SlowDevice>());
    struct Case {
        milliseconds Frame;
        bool HasNewLetters;  // in each frame, which takes all of its time
        int Frames;
    };
    for (const auto& [frame, hasNewLetters, frames] :
         {Case{milliseconds(33), false, 4}, Case{milliseconds(10000), false, 1},
          Case{milliseconds(33), true, 5}}) {
        const auto letters = Texture::Create(8, 8), picture = Texture::Create(1024, 1024);
        Overlay overlay{.Layers = {{.Picture = picture}}};
        if (hasNewLetters) overlay.Layers.insert(overlay.Layers.begin(), {.Picture = letters});
        application.Loop().Step(frame);
        int needed = 1;
        for (; !painter.Prepare(overlay) && needed < 10; ++needed) {
            letters->SetPixel(0, 0, Red);
            application.Loop().Step(frame);
        }
        EXPECT_EQ(needed, frames) << frame.count() << hasNewLetters;
    }
}

// As when a race ends, and the pictures of the lobby's windows have to be loaded again. Until then one sees
// those of the race, with the race behind them.
TEST_F(PainterTest, TheSceneStandsStillUntilTheOverlayThatBelongsToItIsThere) {
    const auto device = std::make_shared<Graphics::CountingDevice>();
    Painter painter(device);
    application.Quality().Samples = 4;
    const auto race = AddCamera({0, 0, -20}, {}), lobby = AddCamera({0, 0, -20}, {});
    race->Target = lobby->Target = nullptr;
    Add(MakeBox({1, 1, 1}, Red), {});
    const auto trianglesOfAFrame = [&] {
        device->Take();
        Frame();
        return device->Take().Triangles;
    };
    const auto look = [&](const Handle<Camera>& camera) {
        race->SetEnabled(camera == race);
        lobby->SetEnabled(camera == lobby);
    };
    struct Case {
        bool CoversScreen, IsOfLobby;
    };
    for (const auto& [coversScreen, isOfLobby] : {Case{false, false}, Case{true, false}, Case{false, true}}) {
        look(race);
        const auto usual = (Frame(), trianglesOfAFrame());
        const Overlay next{.Layers = {{.Picture = PackedPicture(1024, Red)}}, .CoversScreen = coversScreen};
        if (isOfLobby) look(lobby);
        ASSERT_FALSE(painter.Prepare(next));
        EXPECT_EQ(trianglesOfAFrame() < usual, coversScreen || isOfLobby) << coversScreen << isOfLobby;
        while (!painter.Prepare(next)) Frame();
        EXPECT_EQ(trianglesOfAFrame(), usual) << "nobody has shown it";
    }
}

TEST_F(PainterTest, PicturesOfBundlesOutliveTheDevice) {
    Overlay overlay;
    overlay.Points = {{{0, 0}, {0.5f, 0.5f}, {}}, {{90, 0}, {0.5f, 0.5f}, {}}, {{0, 90}, {0.5f, 0.5f}, {}}};
    overlay.Triangles = {0, 1, 2};
    overlay.Layers = {{.Count = 3, .Picture = PackedPicture(64, Red)}};
    for (int i = 0; i < 2; ++i) {
        const OpenGl::Offscreen context;
        Painter painter(OpenGl::MakeDevice(), Painter::Screen::Memory);
        painter.SetOverlay(&overlay);
        Frame();
        const auto shown = painter.TakePicture();
        EXPECT_EQ(shown->Pixel(10, shown->Height() - 10), Red);
    }
}

}  // namespace
}  // namespace Render
