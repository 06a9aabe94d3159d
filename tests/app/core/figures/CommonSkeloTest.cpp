/*
 * Follows a CommonSkelo through loading, moving between graphs, playing and its end, and checks
 * the region arithmetic by itself. Refresh returns a task, so the tests run until it is over
 * before they look at the figure. Animations are timed by steps of the application's loop and not
 * by the clock, which makes their ends exact.
 */
#include <optional>

#include "app/core/figures/CommonSkelo.h"
#include "tests/app/core/figures/ModelFixture.h"

namespace Quen {
namespace {

class CommonSkeloTest : public ModelFixture {
protected:
    // Counts the puppets with this name that are active in the scene; others are passed over.
    int CountOf(const char* name) {
        int count = 0;
        for (Engine::Component* const puppet : application.Scenes().FindComponents<Engine::Puppet>())
            count += puppet->Object().Name() == name && puppet->Object().IsActiveInScene();
        return count;
    }
    // The whole time passes in a single step.
    void Wait(double seconds) {
        application.Loop().Step(std::chrono::nanoseconds(static_cast<std::int64_t>(seconds * 1e9)));
    }
};

TEST_F(CommonSkeloTest, TheLastFigureCountsAndEndsWithItsOwner) {
    const auto graph = AddGraph();
    // Optional, so that the owner can be ended in the middle of the test.
    std::optional<CommonSkelo> skelo(std::in_place);
    skelo->SetLocalScale(Engine::Vector3(7));
    const Varnis::Task<> early = skelo->Refresh("turnround");
    skelo->AddTo(graph);
    const Varnis::Task<> last = skelo->Refresh("duck");
    Until([&] { return early.IsCompleted() && last.IsCompleted(); });
    EXPECT_TRUE(early.IsCanceled());
    last.GetResult();
    EXPECT_EQ(graph->ShownObject(), skelo->SkeloObject());
    // The 7 from before the load is gone: the loaded figure comes with a scale of 100.
    EXPECT_EQ(skelo->LocalScale(), Engine::Vector3(100));
    EXPECT_NE(skelo->GetSlot("wing"), nullptr);
    EXPECT_EQ(CountOf("duck(Clone)") + CountOf("turnround(Clone)"), 1);

    // The puppet moves to another graph, and then to none.
    const auto other = AddGraph();
    skelo->AddTo(other);
    EXPECT_EQ(graph->ShownObject(), nullptr);
    EXPECT_TRUE(other->ShownObject());
    skelo->WrapperDispose();
    EXPECT_EQ(other->ShownObject(), nullptr);
    EXPECT_TRUE(skelo->Visible());

    // Without its model, the figure has to be loaded again, so the task is still open when its
    // owner ends.
    models.DestroySkeloModel("turnround");
    const Varnis::Task<> late = skelo->Refresh("turnround");
    skelo.reset();
    Until([&] { return late.IsCompleted(); });
    EXPECT_TRUE(late.IsCanceled());
    EXPECT_EQ(CountOf("duck(Clone)") + CountOf("turnround(Clone)"), 0);
}

TEST_F(CommonSkeloTest, TellsWhenAnAnimationIsOver) {
    CommonSkelo skelo;
    const Varnis::Task<> missing = skelo.Refresh("nobody");
    Until([&] { return missing.IsCompleted(); });
    EXPECT_THROW(missing.GetResult(), Varnis::Exception);
    EXPECT_THROW(skelo.Play("hop"), std::logic_error);

    const Varnis::Task<> loading = skelo.Refresh("duck");
    Until([&] { return loading.IsCompleted(); });
    int former = 0, ends = 0;
    skelo.Play("hop", [&] { ++former; });
    skelo.Play("hop", [&] { ++ends; });
    // The hop lasts between 0.85 and 0.95 seconds.
    Wait(0.85);
    EXPECT_EQ(ends, 0);
    Wait(0.1);
    EXPECT_EQ(ends, 1);
    // Loops tell of each end.
    skelo.PlayLoop("hop");
    // PlayLoop gets no callback, so the one from the last Play goes on counting: 1 and two more
    // make 3.
    Wait(0.95);
    Wait(0.95);
    EXPECT_EQ(ends, 3);
    EXPECT_EQ(former, 0);
    // A missing animation reports its end, too, also when the next one is missing as well.
    int missed = 0;
    std::function<void()> again = [&] {
        if (++missed < 3) skelo.Play("fly", again);
    };
    skelo.Play("fly", again);
    // The end is reported in a later step and not from within Play, so `again` doesn't call itself
    // ever deeper.
    EXPECT_EQ(missed, 0);
    for (int i = 0; i < 4; ++i) Wait(0.01);
    EXPECT_EQ(missed, 3);
}

TEST(CommonSkeloRegionTest, LiesInThePictureAsItsPixelsSay) {
    const auto page = Engine::Texture::Create(1024, 512);
    // Pixels count from the top, the result from the bottom: 1 - (128 + 32) / 512 = 0.6875.
    const auto upright = CommonSkelo::CreateRegion(*page, false, 256, 128, 64, 32, 1).Part;
    EXPECT_EQ(upright, Engine::Vector4(0.25f, 0.6875f, 0.0625f, 0.0625f));
    // Turned, the sides swap to 32 by 64 pixels: 32 / 1024 = 0.03125, 64 / 512 = 0.125, and the
    // bottom is 1 - (128 + 64) / 512 = 0.625.
    const auto turned = CommonSkelo::CreateRegion(*page, true, 256, 128, 64, 32, 1).Part;
    EXPECT_EQ(turned, Engine::Vector4(0.25f, 0.625f, 0.03125f, 0.125f));
}

}  // namespace
}  // namespace Quen
