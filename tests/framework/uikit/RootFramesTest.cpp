#include "framework/uikit/RootFrames.h"
#include "platform/engine/Application.h"
#include "tests/framework/uikit/UiTest.h"
#include "tests/platform/engine/view/IdlePainter.h"

namespace Kui {
namespace {

// A painter that has its pictures ready when the test says so.
class SlowPainter final : public Engine::IdlePainter {
public:
    bool Prepare(const Engine::Overlay&) override { return IsReady; }
    void SetOverlay(const Engine::Overlay* overlay) override { Shown = overlay; }

    bool IsReady = true;
    const Engine::Overlay* Shown = nullptr;
};

TEST_F(UiTest, WhatShowedBeforeStaysUntilAllNewPicturesAreThere) {
    Load({{"one.txt", "Size: 10 10\nChildren:\n  a: graph\n    Size: 10 10\n    Colour: Sky\n"}});
    Engine::Application application;
    SlowPainter painter;
    application.SetPainter(&painter);
    const RootFrames frames(root);
    const auto points = [&] {
        application.Loop().Step(std::chrono::milliseconds(16));
        return painter.Shown->Points.size();
    };
    const Ref<Component> first = Show("one");
    const std::size_t alone = points();
    EXPECT_GT(alone, 0u);
    painter.IsReady = false;
    Show("one");
    EXPECT_EQ(points(), alone);
    first->Dispose();
    EXPECT_EQ(points(), alone) << "Nobody sees an empty screen either";
    Show("one");
    painter.IsReady = true;
    EXPECT_EQ(points(), 2 * alone);
}

}  // namespace
}  // namespace Kui
