/*
 * Checks that a runner from the built art files moves its bones when its animator is told that it
 * walks.
 */
#include <gtest/gtest.h>

#include "app/battle/BundledStock.h"
#include "framework/core/stream/FileStream.h"
#include "platform/engine/view/Renderers.h"

namespace Battle {
namespace {

using namespace Engine;

// The path is relative, so the test has to run in the folder that holds "build".
std::vector<std::byte> Read(const std::string& name) {
    const std::vector<std::uint8_t> bytes = Varnis::IO::ReadAllBytes("build/art/res/" + name);
    const auto all = std::as_bytes(std::span(bytes));
    return {all.begin(), all.end()};
}

TEST(BundledStockTest, RunnersWalk) {
    Application application;
    BundledStock stock(application, Read);
    const std::string_view outfit = "Pip";
    const auto runner = application.Scenes().Copy(*stock.CourseOf("Promenade", {&outfit, 1}).Runners.front());
    const auto animator = runner->FindComponent<Animator>();
    animator->Set("IsGrounded", 1);
    animator->Set("MoveSpeed", 5);
    // Each call first moves the time on by 100 ms, so two calls give two different moments.
    const auto placeOfFoot = [&] {
        application.Loop().Step(std::chrono::milliseconds(100));
        return runner->FindComponent<FigureRenderer>()->Bones.back()->Transform().Position();
    };
    // This is already one step in, so the pose at rest is not part of the comparison.
    const Vector3 before = placeOfFoot();
    EXPECT_GT(Vector3::Distance(placeOfFoot(), before), 0.01f);
}

}  // namespace
}  // namespace Battle
