#include <chrono>
#include <gtest/gtest.h>

#include "app/core/DevicePerformanceUtil.h"
#include "app/core/KidsQuestionManager.h"
#include "app/core/SceneComponents.h"
#include "app/core/TimeConvertManager.h"
#include "app/core/UIRoot.h"
#include "app/core/Upstairs.h"
#include "app/core/WavDecoder.h"
#include "framework/core/base/Exceptions.h"
#include "platform/window/ScriptedWindow.h"
#include "tests/framework/core/types/TimeZone.h"

namespace Quen {
namespace {

using namespace std::chrono_literals;

TEST(KidsQuestionManagerTest, OneAnswerIsRight) {
    const Engine::Application application;
    KidsQuestionManager& manager = KidsQuestionManager::Instance();
    std::vector<KidsAnswerState> heard;
    manager.answerCallback = [&](KidsAnswerState state) { heard.push_back(state); };
    for (int round = 0; round < 200; ++round) {
        const KidsQuestionData question = manager.CreatQuestionData();
        const auto [q1, q2, a1, a2, a3] = question.GetArray();
        const std::array answers = {a1, a2, a3};
        EXPECT_TRUE(q1 >= 1 && q1 <= 10 && q2 >= 1 && q2 <= 10);
        EXPECT_EQ(std::ranges::count(answers, q1 + q2), 1);
        heard.clear();
        for (int i = -1; i < 3; ++i) manager.SelectAnswer(i);
        EXPECT_EQ(heard[0], KidsAnswerState::None);
        for (std::size_t i = 0; i < 3; ++i)
            EXPECT_EQ(heard[i + 1], answers[i] == q1 + q2 ? KidsAnswerState::Right : KidsAnswerState::Wrong);
    }
}

TEST(TimeConvertManagerTest, ShowsTheServersTimesByTheClockHere) {
    const Varnis::TimeZone zone("UTC-8");
    const auto range = TimeConvertManager::ParseUtcTimeRange("12:00-14:30");
    EXPECT_EQ(TimeConvertManager::ConvertUtcToLocalAndFormat(range),
              std::pair(std::string("20:00"), std::string("22:30")));
    for (const char* const text : {"", "12:00", "12:00-", "2024-1-31 12:00-13:00", "noon-14:00"})
        EXPECT_THROW(TimeConvertManager::ParseUtcTimeRange(text), Varnis::ArgumentException) << text;
}

TEST(DevicePerformanceTest, KnowsWhatADeviceCanDo) {
    using enum DevicePerformanceUtil::DevicePerformanceLevel;
    struct Case {
        std::uint32_t Vendor, Processors, Graphics, Memory;
        DevicePerformanceUtil::DevicePerformanceLevel Level;
    };
    for (const Case& device : {Case{0x10DE, 8, 6144, 12000, High}, Case{0x10DE, 8, 6144, 4000, Mid},
                               Case{0x10DE, 8, 6144, 3500, Low}, Case{0x8086, 8, 6144, 12000, Low},
                               Case{0x10DE, 4, 6144, 12000, Low}, Case{0x10DE, 8, 4000, 12000, Mid},
                               Case{0x10DE, 8, 1999, 12000, Low}, Case{0x10DE, 8, 4000, 3999, Low}}) {
        const Engine::Machine machine{.GraphicsVendor = device.Vendor,
                                      .GraphicsMegabytes = device.Graphics,
                                      .Megabytes = device.Memory,
                                      .Processors = device.Processors};
        EXPECT_EQ(DevicePerformanceUtil::GetDevicePerformanceLevel(machine), device.Level)
            << device.Graphics << " " << device.Memory;
    }
}

TEST(WavDecoderTest, TakesFilesOf16BitsOnly) {
    std::vector<std::uint8_t> file(44 + 400);
    file[22] = 2;                      // channels
    file[24] = 0x44, file[25] = 0xAC;  // 44100 a second
    file[34] = 16;
    file[46] = 0xFE, file[47] = 0xFF;
    const auto clip = WavDecoder::Decode(file);
    EXPECT_EQ(clip->Samples().size(), 200);
    EXPECT_EQ(clip->Samples()[1], -2);
    EXPECT_EQ(clip->Channels(), 2);
    EXPECT_EQ(clip->Rate(), 44100);
    EXPECT_THROW(WavDecoder::Decode(std::span(file).first(43)), Varnis::FormatException);
    file[34] = 8;
    EXPECT_THROW(WavDecoder::Decode(file), Varnis::FormatException);
}

TEST(SceneComponentsTest, TellTheWindAndLookAtTheirTarget) {
    Engine::Application application;
    Engine::Scenes& scenes = application.Scenes();
    scenes.Create("air")->AddComponent<EnvironmentManager>()->microSpeed = 2;
    const auto target = scenes.Create("target");
    target->Transform().SetPosition({5, 0, 0});
    const auto camera = scenes.Create("camera");
    camera->AddComponent<TargetCam>()->target = target;
    application.Loop().Step(10ms);
    application.Loop().Step(10ms);
    EXPECT_EQ(application.Surroundings().Values.GetNumber("MicroSpeed"), 2);
    EXPECT_EQ(application.Surroundings().Values.GetNumber("GrassRenderDist"), 30);
    EXPECT_NEAR(camera->Transform().Angles().Y, 90, 0.01);
    target->Destroy();
    application.Loop().Step(10ms);
}

TEST(UIRootTest, MarksATouchOutsideOfRounds) {
    struct : IWindows {
        void PlayClickEffect(const Varnis::Geometry::Vector3& place) override { Places.push_back(place); }
        std::vector<Varnis::Geometry::Vector3> Places;
    } windows;
    struct : IBattle {
        bool IsRoundRunning() override { return IsRunning; }
        bool IsRunning = false;
    } battle;
    const auto window = std::make_shared<Window::ScriptedWindow>();
    Engine::Application application({.window = window});
    Upstairs::Instance().Set(&windows);
    Upstairs::Instance().Set(&battle);
    application.Scenes().Create("UIRoot")->AddComponent<UIRoot>();
    application.Loop().Step(10ms);
    window->Click({30, 40});
    for (int i = 0; i < 3; ++i) application.Loop().Step(10ms);
    ASSERT_EQ(windows.Places.size(), 1);
    EXPECT_EQ(windows.Places[0], Varnis::Geometry::Vector3(30, 40, 0));
    window->Touch({5, 5}, Window::FingerPhase::Began, 1);
    application.Loop().Step(10ms);
    window->Touch({50, 60}, Window::FingerPhase::Began, 2);
    application.Loop().Step(10ms);
    ASSERT_EQ(windows.Places.size(), 3) << "beside a thumb that rests there";
    EXPECT_EQ(windows.Places[2], Varnis::Geometry::Vector3(50, 60, 0));
    battle.IsRunning = true;
    window->Click({30, 40});
    for (int i = 0; i < 3; ++i) application.Loop().Step(10ms);
    EXPECT_EQ(windows.Places.size(), 3);
    Upstairs::Instance().Set(static_cast<IWindows*>(nullptr));
    Upstairs::Instance().Set(static_cast<IBattle*>(nullptr));
}

}  // namespace
}  // namespace Quen
