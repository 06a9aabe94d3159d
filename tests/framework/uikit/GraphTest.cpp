/*
 * Checks what graphs, images, loaders and windows really draw, by reading the points and layers of
 * the root's picture. Most expectations are rectangles around the drawn points or places of scene
 * objects on the screen. The tests also settle who owns what: a picture or object that was handed
 * to a graph outlives it, while one that a node made for itself goes with the node.
 */
#include "framework/uikit/nodes/Graph.h"
#include "framework/uikit/nodes/Image.h"
#include "framework/uikit/nodes/Loader.h"
#include "framework/uikit/nodes/Window.h"
#include "platform/engine/Application.h"
#include "tests/framework/uikit/UiTest.h"

namespace Kui {
namespace {

using Engine::Overlay;

class GraphTest : public UiTest {
protected:
    // The area of everything that is drawn.
    Rectangle Drawn() {
        // With no points, the two corners keep their extreme start values and the result is
        // meaningless. Tests that expect an empty picture therefore check the points directly.
        const auto& points = root->Picture().Points;
        Vector2 first(1e9f), last(-1e9f);
        for (const Overlay::Point& point : points) {
            first = {std::min(first.X, point.Place.X), std::min(first.Y, point.Place.Y)};
            last = {std::max(last.X, point.Place.X), std::max(last.Y, point.Place.Y)};
        }
        return {first.X, first.Y, last.X - first.X, last.Y - first.Y};
    }
    // Makes a figure of 100 by 200 whose pivot is the middle of its lower edge, as for someone
    // standing on the ground. onRelease tells when the picture is let go.
    Ref<Image> Portrait(std::function<void()> onRelease = nullptr) {
        const auto image = MakeRef<Image>();
        image->SetPicture(PictureOf(Engine::Texture::CreateTarget(100, 200), std::move(onRelease)));
        image->SetSize({100, 200});
        image->SetPivot({0.5f, 1});
        return image;
    }
    Ref<Graph> AddGraph(const Vector2& place, const Vector2& size) {
        const auto graph = MakeRef<Graph>();
        graph->SetPosition(place);
        graph->SetSize(size);
        graph->SetColour({255, 0, 0, 255});
        root->AddChild(graph);
        return graph;
    }
    Story story;
};

TEST_F(GraphTest, CornersOfAPolygonHaveTheirOwnDistances) {
    const auto graph = AddGraph({100, 100}, {200, 200});
    // The corners go round from the top: up, right, down, left, each at a share of the way from
    // the centre, which is at 200 200. Up is full and reaches y 100, right is half and reaches x
    // 250. The NaN counts as 0, so the lower corner stays at y 200, and 7 is cut to 1, so the left
    // one reaches x 100.
    graph->SetDistances({1, 0.5f, std::nanf(""), 7});
    // The edge is smooth, so it reaches one pixel farther.
    const Rectangle area = Drawn();
    EXPECT_NEAR(area.Top(), 100, 2);
    EXPECT_NEAR(area.Bottom(), 200, 2);
    EXPECT_NEAR(area.Left(), 100, 2);
    EXPECT_NEAR(area.Right(), 250, 2);
    // An empty list brings back the plain rectangle, whose edge is exact again.
    graph->SetDistances({});
    EXPECT_EQ(Drawn(), Rectangle(100, 100, 200, 200));
}

TEST_F(GraphTest, APivotLiesOnTheSamePointOfTheGraph) {
    const auto graph = AddGraph({300, 400}, {100, 200});
    const auto portrait = Portrait();
    graph->Show(portrait);
    EXPECT_EQ(Drawn(), Rectangle(300, 400, 100, 200));
    // Without a size, the graph is a point, and the pivot is at the figure's feet.
    graph->SetSize({});
    graph->SetPosition({300, 400});
    // The pivot is 50 from the left and 200 from the top of the figure, so its upper left corner
    // is at 300 - 50 and 400 - 200.
    EXPECT_EQ(Drawn(), Rectangle(250, 200, 100, 200));
    EXPECT_EQ(portrait->ToScreen({}), Vector2(250, 200));
    // Hiding the graph or its picture has an effect at once.
    EXPECT_TRUE(portrait->IsOnScreen());
    graph->SetVisible(false);
    EXPECT_FALSE(portrait->IsOnScreen());
    graph->SetVisible(true);
    portrait->SetVisible(false);
    // A hidden picture does not make the graph fall back to its own shape; that takes ShowOwn.
    EXPECT_TRUE(root->Picture().Points.empty());
    graph->SetSize({50, 50});
    graph->ShowOwn();
    EXPECT_EQ(Drawn().Size(), Vector2(50));
    EXPECT_FALSE(portrait->Stage());
}

TEST_F(GraphTest, APictureIsReleasedWhenNobodyShowsIt) {
    const auto graph = AddGraph({}, {100, 200});
    auto portrait = Portrait(story.Tells("released"));
    portrait->SetMix(Overlay::Mix::Premultiplied);
    graph->Show(portrait);
    EXPECT_EQ(root->Picture().Layers.at(0).Mix, Overlay::Mix::Premultiplied);
    graph->Dispose();
    // The picture is built once more without the graph, so that a release at this point would show
    // in the story. The portrait still has a holder and must keep its picture.
    root->Picture();
    EXPECT_FALSE(portrait->IsDisposed());
    EXPECT_EQ(story.Take(), Lines{});
    portrait->Dispose();
    EXPECT_EQ(story.Take(), Lines{"released"});
}

TEST_F(GraphTest, AnObjectMovesByItselfAndIsLetGo) {
    Engine::Application application{{}};
    const auto figure = application.Scenes().Create("figure");
    // The hat is a child of the figure, so that the check of the layers below covers more than the
    // object that is passed to Show.
    const auto hat = application.Scenes().Create("hat", *figure);
    figure->Transform().SetLocalScale({100, 100, 100});
    const auto panel = MakeRef<Component>();
    panel->SetSize({300, 300});
    panel->SetClipped(true);
    root->AddChild(panel);
    const auto graph = AddGraph({100, 100}, {200, 100});
    // The graph moves from the root to the clipped panel, which is why its layer is clipped. The
    // panel lies at 0 0, so the graph keeps its place on the screen.
    panel->AddChild(graph);
    graph->Show(figure);
    const auto place = [&](const Engine::Vector3& point) {
        const Overlay::Layer& layer = root->Picture().Layers.at(0);
        return Engine::Vector3::Transform(point, layer.Place);
    };
    // The object's origin is the centre of the graph, at 200 150. One unit up is scaled by 100,
    // and up means a smaller y on the screen, hence 50.
    EXPECT_EQ(place({0, 1, 0}), Engine::Vector3(200, 50, 0));
    EXPECT_TRUE(root->Picture().Layers[0].IsClipped);
    // Nothing is told to the graph. The next picture reads the new place, and the 30 is not
    // scaled, because an object's own scale does not apply to its position.
    figure->Transform().SetLocalPosition({30, 0, 0});
    EXPECT_EQ(place({0, 1, 0}), Engine::Vector3(230, 50, 0));
    // The cameras of the world do not draw this object.
    EXPECT_EQ(Engine::Layers::MaskOf(hat->Layer()) & Engine::Layers::World, 0u);
    // Leaving the stage keeps the object with the graph. Disposing of the graph lets it go, but
    // does not destroy it.
    panel->RemoveChild(graph);
    EXPECT_TRUE(graph->ShownObject());
    graph->Dispose();
    EXPECT_TRUE(figure);
    EXPECT_FALSE(graph->ShownObject());
}

TEST_F(GraphTest, ANodeHasAnObjectOfItsName) {
    Engine::Application application{{}};
    const auto layer = AddGraph({}, {10, 10});
    layer->SetName("Floating");
    // The object is made on the first call, and later calls return the same one. Unlike an object
    // given to Show, it ends with the node.
    const auto object = layer->SceneObject();
    EXPECT_EQ(object->Name(), "Floating");
    EXPECT_EQ(layer->SceneObject(), object);
    // The object is drawn above the content of the node.
    const auto& layers = root->Picture().Layers;
    ASSERT_EQ(layers.size(), 2u);
    EXPECT_EQ(layers[1].Object, object);
    layer->Dispose();
    EXPECT_FALSE(object);
}

// ---- Loaders

class WebLoader : public Loader {
public:
    // Requests stay open here until the test answers them, so it decides in which order the
    // pictures arrive. The list is static because the package makes the loader, and the test has
    // to empty it when it is done.
    static inline std::vector<std::pair<std::string, Varnis::TaskCompletionSource<External>>> Asked;

protected:
    Varnis::Task<External> LoadExternal(std::string address) override {
        Asked.emplace_back(address, Varnis::TaskCompletionSource<External>());
        return Asked.back().second.GetTask();
    }
};

TEST_F(GraphTest, OtherAddressesGoToTheHook) {
    Load({{"page.txt", "Size: 100 100\nChildren:\n  face: loader\n    Size: 100 100\n"}});
    // The class has to be bound before Show, which creates the loader.
    root->Packages().BindLoader<WebLoader>();
    const auto face = Show("page")->Child<Loader>("face");
    const auto picture = PictureOf(Engine::Texture::Create(4, 4));
    face->SetIcon("faces/1");
    face->SetIcon("faces/2");
    auto& asked = WebLoader::Asked;
    ASSERT_EQ(asked.size(), 2u);
    EXPECT_EQ(asked[1].first, "faces/2");
    // This picture arrives late, when another address is set.
    asked[0].second.SetResult(picture);
    // The answer to faces/1 is dropped, because the loader now waits for faces/2.
    EXPECT_FALSE(face->Picture());
    asked[1].second.SetResult(picture);
    EXPECT_EQ(face->Picture(), picture);
    EXPECT_EQ(face->Icon(), "faces/2");
    face->SetIcon("faces/3");
    // An empty answer leaves the loader without a picture; that of faces/2 does not stay.
    asked[2].second.SetResult(nullptr);
    EXPECT_FALSE(face->Picture());
    asked.clear();
}

TEST_F(GraphTest, ALoaderShowsAsMuchAsItsAmount) {
    const auto loader = MakeRef<Loader>();
    loader->SetPicture(PictureOf(Engine::Texture::Create(4, 4)));
    loader->SetSize({100, 100});
    root->AddChild(loader);
    loader->SetAmount(0.25f);
    // Without a sweep, the amount has no effect.
    EXPECT_EQ(Drawn(), Rectangle(0, 0, 100, 100));
    loader->SetSweep(Sweep::Up);
    // The lowest quarter of 100 is left, from y 75 to 100. The texture is cut at a quarter as
    // well, so the picture is cropped and not squeezed.
    EXPECT_EQ(Drawn(), Rectangle(0, 75, 100, 25));
    EXPECT_EQ(root->Picture().Points[0].Texture, Vector2(0, 0.25f));
    // A quarter of a turn, starting at the top.
    loader->SetSweep(Sweep::Round);
    EXPECT_EQ(Drawn(), Rectangle(50, 0, 50, 50));
    loader->SetAmount(0);
    EXPECT_TRUE(root->Picture().Points.empty());
}

// ---- Windows

class Shop : public Window {
public:
    explicit Shop(Story& story) : story_(story) {}

protected:
    void OnShown() override { story_.Tells("shown")(); }
    void OnHide() override { story_.Tells("hidden")(); }

private:
    Story& story_;
};

TEST_F(GraphTest, AWindowRunsItsHooksOnceAndStaysWhereItIs) {
    Load({{"dialog.txt", "Size: 800 600\nClose: btn\nChildren:\n  btn: button\n    Size: 80 80\n"},
          {"shop.txt", "Size: 800 600\nFrame: dialog\nChildren:\n  dialog: component\n    Item: dialog\n"}});
    const auto shop = MakeRef<Shop>(story);
    shop->SetContent(root->Packages().Create("ui://Test/shop"));
    EXPECT_EQ(shop->Size(), Vector2(800, 600));
    // The shop names its child dialog as its frame, and the source of that frame names btn as its
    // close button.
    EXPECT_EQ(shop->CloseButton(), shop->Frame()->Child("btn"));
    shop->Show();
    // Show does not look for a parent by itself. Once the window is on the stage, its hook has run
    // exactly once.
    EXPECT_FALSE(shop->Parent());
    root->AddChild(shop);
    EXPECT_EQ(story.Take(), Lines{"shown"});
    // This hits the close button of 80 by 80 in the corner. The window hides, but stays with its
    // parent until someone removes it.
    player.TapAt({40, 40});
    EXPECT_EQ(story.Take(), Lines{"hidden"});
    EXPECT_TRUE(shop->Parent());
    root->RemoveChild(shop);
    shop->Dispose();
    // After Dispose, neither call may reach the hooks again.
    shop->Show();
    shop->Hide();
    EXPECT_EQ(story.Take(), Lines{});
}

}  // namespace
}  // namespace Kui
