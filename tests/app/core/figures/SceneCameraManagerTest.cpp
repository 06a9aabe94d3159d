#include <chrono>
#include <cmath>
#include <gtest/gtest.h>

#include "app/core/Upstairs.h"
#include "app/core/figures/lobby/SceneCameraManager.h"
#include "framework/uikit/RootFrames.h"
#include "framework/uikit/nodes/Graph.h"
#include "platform/engine/Application.h"
#include "platform/window/ScriptedWindow.h"
#include "tests/platform/fonts/SmallFont.h"

namespace Quen {
namespace {

using Engine::Vector2;

class OpenWindow final : public IWindows {
public:
    OpenWindow() { Upstairs::Instance().Set(this); }
    ~OpenWindow() override { Upstairs::Instance().Set(static_cast<IWindows*>(nullptr)); }
    bool IsExistWnd() override { return true; }
};

class SceneCameraManagerTest : public testing::Test {
protected:
    SceneCameraManagerTest() {
        rig->Transform().SetLocalAngles({kRest, 0, 0});
        rig->AddComponent<SceneCameraManager>();
    }

    void Wait(double seconds) {
        for (int i = 0; i < seconds * 60; ++i) application.Loop().Step(std::chrono::microseconds(16667));
    }
    void Drag(const Vector2& way) {
        Vector2 place(600, 300);
        window->MovePointer(place);
        window->Press(Window::Key::MouseLeft);
        for (int i = 0; i < 10; ++i) {
            Wait(0.016);
            place = place + way / 10;
            window->MovePointer(place);
        }
        Wait(0.016);
        window->Release(Window::Key::MouseLeft);
        Wait(0.016);
    }
    // Degrees from -180 to 180.
    float Yaw() const { return std::remainder(rig->Transform().LocalAngles().Y, 360.0f); }
    float Pitch() const { return rig->Transform().LocalAngles().X; }

    static constexpr float kRest = 352.5f;

    const std::shared_ptr<Window::ScriptedWindow> window = std::make_shared<Window::ScriptedWindow>();
    Engine::Application application{{.window = window}};
    const Engine::Handle<Engine::GameObject> rig = application.Scenes().Create("rig");
};

TEST_F(SceneCameraManagerTest, SwingsOutAndComesBackTheShorterWay) {
    for (const float way : {200.0f, -200.0f}) {
        Drag({way, 0});
        const float first = std::abs(Yaw());
        Wait(4);
        const float out = Yaw();
        EXPECT_GT(out * way, 0);
        EXPECT_GT(std::abs(out), first + 5);
        for (int i = 0; i < 100; ++i) {
            Wait(0.1);
            EXPECT_LT(std::abs(Yaw()), std::abs(out) + 1);
        }
        EXPECT_NEAR(Yaw(), 0, 0.02f);
        EXPECT_NEAR(Pitch(), kRest, 0.02f);
    }
}

TEST_F(SceneCameraManagerTest, FollowsAFingerBesideAThumbThatRests) {
    using Window::FingerPhase;
    const auto slide = [&](int finger, const Vector2& from) {
        for (int i = 1; i <= 10; ++i) {
            Wait(0.016);
            window->Touch(from + Vector2(20.0F * static_cast<float>(i), 0), FingerPhase::Moved, finger);
        }
        Wait(0.016);
    };
    window->Touch({5, 5}, FingerPhase::Began, 1);
    Wait(0.1);
    window->Touch({600, 300}, FingerPhase::Began, 2);
    slide(2, {600, 300});
    window->Touch({800, 300}, FingerPhase::Ended, 2);
    Wait(0.5);
    EXPECT_GT(Yaw(), 1);
    EXPECT_LT(Yaw(), 90);
    Wait(4);
    const float before = Yaw();
    slide(1, {5, 5});
    Wait(0.5);
    EXPECT_GT(Yaw() - before, 1) << "the thumb itself, when it is alone again";
}

TEST_F(SceneCameraManagerTest, NodsBetweenTwoPitches) {
    Drag({0, 300});
    Wait(2);
    EXPECT_NEAR(Pitch(), 355, 0.02f);
    Drag({0, -600});
    Wait(2);
    EXPECT_NEAR(Pitch(), 350, 0.02f);
}

TEST_F(SceneCameraManagerTest, StaysBehindAnOpenWindow) {
    const OpenWindow open;
    Drag({200, 0});
    Wait(1);
    EXPECT_EQ(Yaw(), 0);
}

TEST_F(SceneCameraManagerTest, ForgetsTheFingerWhileItIsHidden) {
    window->MovePointer({600, 300});
    window->Press(Window::Key::MouseLeft);
    Wait(0.1);
    rig->SetActive(false);
    window->Release(Window::Key::MouseLeft);
    Wait(0.1);
    rig->SetActive(true);
    window->MovePointer({900, 300});
    Wait(1);
    EXPECT_EQ(Yaw(), 0);
}

// The windows hear of a frame's pointer after the scene.
TEST_F(SceneCameraManagerTest, OnlyWhatIsUnderTheFingerIsInTheWay) {
    Fonts::Font font(Fonts::ReadFont(Fonts::SmallFontBytes()));
    const auto root = Kui::MakeRef<Kui::Root>(font);
    const Kui::RootFrames frames(root);
    const auto button = Kui::MakeRef<Kui::Graph>();
    button->SetSize({100, 100});
    root->AddChild(button);
    window->MovePointer({10, 10});
    Wait(0.1);
    Drag({200, 0});
    Wait(1);
    EXPECT_GT(Yaw(), 1);
    Wait(15);
    button->SetSize({1920, 1080});
    Drag({200, 0});
    Wait(1);
    EXPECT_NEAR(Yaw(), 0, 0.02f);
    root->Dispose();
}

}  // namespace
}  // namespace Quen
