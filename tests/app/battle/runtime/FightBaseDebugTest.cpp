#include <gtest/gtest.h>

#include "app/battle/runtime/FightBaseDebug.h"
#include "framework/engine/PathIndexer.h"
#include "platform/engine/Application.h"
#include "platform/engine/animation/Animator.h"
#include "platform/engine/view/Renderers.h"

namespace Fight {
namespace {

using namespace Engine;

TEST(FightBaseDebugTest, RunnersOutOfBundlesWalk) {
    Application application;
    Kavra::Client::Engine::PathIndexer::DataRootDir = "data";
    Kavra::Client::Engine::PathIndexer::Res = "build/art/res/";
    ObjectHandle runner;
    FightBase::Creat<FightBaseDebug>().Model().Load(0, 0, [&](const ObjectHandle& made) { runner = made; });
    ASSERT_TRUE(runner);
    const auto animator = runner->FindComponent<Animator>();
    animator->Set("IsGrounded", 1);
    animator->Set("MoveSpeed", 5);
    const auto placeOfFoot = [&] {
        application.Loop().Step(std::chrono::milliseconds(100));
        return runner->FindComponent<FigureRenderer>()->Bones.back()->Transform().Position();
    };
    const Vector3 before = placeOfFoot();
    EXPECT_GT(Vector3::Distance(placeOfFoot(), before), 0.01f);
}

}  // namespace
}  // namespace Fight
