/*
 * Checks that UpdateView shows the state of the plain update screen in its own window and passes
 * taps back. The test changes the widgets of a disabled FirstScene screen, steps the loop so that
 * the view can follow, and then reads the nodes of the window. Art is loaded through a function
 * that counts its calls, which shows that nothing is read before it is needed.
 */
#include <gtest/gtest.h>

#include "app/startup/FirstScene.h"
#include "app/startup/UpdateView.h"
#include "framework/core/stream/FileStream.h"
#include "framework/core/util/Format.h"
#include "framework/uikit/nodes/Image.h"
#include "framework/uikit/nodes/ProgressBar.h"
#include "framework/uikit/player/Player.h"
#include "framework/uikit/text/TextField.h"
#include "platform/engine/Application.h"
#include "tests/framework/uikit/NamesCheck.h"

namespace Quen {
namespace {

using namespace std::chrono_literals;

// The path is relative, so the test needs the built art and has to run from the folder that holds
// "build".
std::vector<std::byte> ReadFile(const std::string& name) {
    const std::vector<std::uint8_t> bytes = Varnis::IO::ReadAllBytes("build/art/res/" + name);
    const auto all = std::as_bytes(std::span(bytes));
    return {all.begin(), all.end()};
}

TEST(UpdateViewTest, ShowsTheWidgetsAndBringsTapsToThem) {
    Engine::Application application;
    const auto screen = FirstScene().Build(application.Scenes());
    // The widgets alone are of interest here.
    screen->SetEnabled(false);
    const auto view = application.Scenes().Create("view");
    int reads = 0;
    const auto read = [&](const std::string& name) {
        ++reads;
        return ReadFile(name);
    };
    view->AddComponent<UpdateView>(screen, read, "en");
    // Without anything to download, the view never shows.
    application.Loop().Step(10ms);
    application.Loop().Step(10ms);
    // An update with nothing to do costs no reading of art.
    EXPECT_EQ(reads, 0);
    screen->m_State->SetText("There is no network");
    screen->m_Mbps->SetText("3 MB/4 MB");
    screen->m_Progress->SetValue(0.75f);
    screen->m_Bg->SetPicture(Engine::Texture::Create(16, 9));
    application.Loop().Step(10ms);
    application.Loop().Step(10ms);

    // Current() gives a reference, so an owning pointer is made from it first and then turned into
    // a Root.
    const Kui::Ref<Kui::Root> root =
        Kui::Ref<Kui::Node>(Kui::Root::Current().shared_from_this()).As<Kui::Root>();
    const auto window = root->Child<Kui::Component>("UpdateWnd");
    // A text that the view does not know is shown as it is.
    EXPECT_EQ(window->Child("state")->Text(), "There is no network");
    // The amount has five digits, and the message must still fit into its field in both languages.
    for (const std::string_view full : {MPQVersion::English.Full, MPQVersion::Chinese.Full}) {
        screen->m_State->SetText(Varnis::Format(full, 12'345));
        application.Loop().Step(10ms);
        EXPECT_TRUE(window->Child<Kui::TextField>("state")->Fits()) << full;
    }
    screen->m_State->SetText(std::string(MPQVersion::StatusString_Unzipping));
    application.Loop().Step(10ms);
    // The view was made for "en", so the known status is shown in the words of that language.
    EXPECT_EQ(window->Child("state")->Text(), "Unpacking the boxes…");
    EXPECT_EQ(window->Child("bytes")->Text(), "3 MB/4 MB");
    // The share 0.75 has an exact binary form, so float and double compare as equal.
    EXPECT_EQ(window->Child<Kui::ProgressBar>("progress")->Share(), 0.75);
    EXPECT_TRUE(window->Child<Kui::Image>("background")->Picture());
    EXPECT_FALSE(window->Child("retry")->IsVisible());

    int tries = 0;
    const auto click = screen->m_BtnRetry->OnClick([&] { ++tries; });
    // The button of the screen decides whether the one in the window can be seen.
    screen->m_BtnRetry->SetVisible(true);
    application.Loop().Step(10ms);
    // The tap goes to the node in the window, but the handler is on the screen's button, so the
    // count proves that the view passes it on.
    Kui::Player(root).Tap("retry");
    EXPECT_EQ(tries, 1);

    // The view goes before the local variables that its read function refers to.
    view->Destroy();
    application.Loop().Step(10ms);
}

}  // namespace
}  // namespace Quen
