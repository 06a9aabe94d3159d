#include <gtest/gtest.h>

#include "app/startup/FirstScene.h"
#include "app/startup/UpdateView.h"
#include "framework/core/stream/FileStream.h"
#include "framework/uikit/player/Player.h"
#include "platform/engine/Application.h"
#include "tests/platform/fonts/SmallFont.h"

namespace Quen {
namespace {

using namespace std::chrono_literals;

std::vector<std::byte> ReadBundle(const std::string& name) {
    const std::vector<std::uint8_t> bytes = Varnis::IO::ReadAllBytes("build/art/res/" + name);
    const auto all = std::as_bytes(std::span(bytes));
    return {all.begin(), all.end()};
}

TEST(UpdateViewTest, ShowsTheWidgetsAndBringsTapsToThem) {
    Engine::Application application;
    Fonts::Font font{Fonts::ReadFont(Fonts::SmallFontBytes())};
    const auto root = Kui::MakeRef<Kui::Root>(font);
    const auto screen = FirstScene().Build(application.Scenes());
    // The widgets alone are of interest here.
    screen->SetEnabled(false);
    const auto view = application.Scenes().Create("view");
    view->AddComponent<UpdateView>(screen, root, ReadBundle);
    screen->m_State->SetText("Downloading");
    screen->m_Mbps->SetText("3 MB/4 MB");
    screen->m_Progress->SetValue(0.75f);
    screen->m_Bg->SetPicture(Engine::Texture::Create(16, 9));
    application.Loop().Step(10ms);
    application.Loop().Step(10ms);

    const auto window = root->Child<Kui::Component>("UpdateWnd");
    EXPECT_EQ(window->Child("state")->Text(), "Downloading");
    EXPECT_EQ(window->Child("bytes")->Text(), "3 MB/4 MB");
    EXPECT_FLOAT_EQ(window->Child("done")->Size().X, window->Child("bar")->Size().X * 0.75f);
    EXPECT_TRUE(window->Child<Kui::Image>("background")->Picture());
    EXPECT_FALSE(window->Child("retry")->IsVisible());

    int tries = 0;
    const auto click = screen->m_BtnRetry->OnClick([&] { ++tries; });
    screen->m_BtnRetry->SetVisible(true);
    application.Loop().Step(10ms);
    Kui::Player(root).Tap("retry");
    EXPECT_EQ(tries, 1);

    // The packages that the archives bring can take its place.
    view->Destroy();
    application.Loop().Step(10ms);
    EXPECT_EQ(root->ChildCount(), 0);
    EXPECT_EQ(root->Packages().AddressOf("CommonPackage", "main_button"), "");
}

}  // namespace
}  // namespace Quen
