/*
 * Checks goods that characters pick up for score, both those placed on the map and those that a
 * spawner brings again. Shown reads which item can be taken at the moment, and the tests compare
 * it with the score of the characters standing there. The later tests change a spawner's data and
 * call ItemRules::Init again to have it taken up, and the last one drives ItemBlokko by hand
 * through Init, Update and OnTriggerEnter3D.
 */
#include <gtest/gtest.h>

#include "simulation/obstacles/goods/Goods.h"
#include "tests/simulation/obstacles/ObstacleCourse.h"

namespace Simulation::Testing {
namespace {

// The id of the item that is shown. 0 if there is none.
int Shown(const Frame& frame) {
    int shown = 0;
    for (const auto [entity, goods] : frame.Walk<ItemGoods>()) {
        // Holds for hidden goods too: an item is active exactly while its collider is enabled, so
        // one that cannot be seen cannot be touched either.
        EXPECT_NE(goods->active, frame.Get<Lockstep::Collider3D>(entity).IsDisabled);
        if (!goods->active) continue;
        EXPECT_EQ(shown, 0) << "two of them";
        shown = goods->id;
    }
    return shown;
}

TEST(Goods, GoToTheFirstWhoTouchesThem) {
    ObstacleCourse course("Goods");
    // Both stand on the same spot and touch the item together. A sum of 5 shows that it was given
    // once, whichever of them got it.
    const EntityRef one = course.Add({0, 0, 3}), other = course.Add({0, 0, 3});
    course.Run(1);
    EXPECT_EQ(course.RoleOf(one).task.score + course.RoleOf(other).task.score, 5);
    EXPECT_EQ(Shown(*course), 0);
}

TEST(Goods, ComeAgainAfterTheirTime) {
    ObstacleCourse course("GoodsSpawner");
    const EntityRef character = course.Add({0, 0, 3});
    int counts[3] = {}, score = 0;
    Fixed taken;
    for (int i = 0; i < 300 * course.Ticks; ++i) {
        // Must be read before the tick, because the item is hidden in the tick in which it is
        // taken. Afterwards there would be no telling which one brought the score.
        const int shown = Shown(*course);
        course.Tick();
        const int now = course.RoleOf(character).task.score;
        if (now == score) continue;
        ++counts[shown];
        EXPECT_EQ(now - score, shown == 1 ? 5 : 20);
        EXPECT_GT(course->Global().gameTime - taken, 3);
        taken = course->Global().gameTime;
        score = now;
    }
    // 95 in 300 seconds is one about every 3.2 seconds, which fits the gap of more than 3 checked
    // above.
    EXPECT_NEAR(counts[1] + counts[2], 95, 4);
    EXPECT_NEAR(counts[2], 24, 12) << "a quarter of them";
    EXPECT_EQ(course.Lines, std::vector<std::string>());
}

TEST(Goods, ComeToThoseWhoStillTakePart) {
    ObstacleCourse course("GoodsSpawner");
    const EntityRef done = course.Add({0, 0, 3}), out = course.Add({0, 0, 3});
    // One character has finished and the other is disabled. Both stay at the spawner for eight
    // seconds without score, and then a newcomer on the same spot gets some within a second.
    RoleRules::Set(course.RoleOf(done), RoleRules::IsFinished, true);
    RoleRules::SetEnable(*course, course.RoleOf(out), false);
    course.Run(8);
    EXPECT_EQ(course.RoleOf(done).task.score, 0);
    EXPECT_EQ(course.RoleOf(out).task.score, 0);
    const EntityRef other = course.Add({0, 0, 3});
    course.Run(1);
    EXPECT_GT(course.RoleOf(other).task.score, 0);
}

TEST(Goods, SpawnersDoWithoutWhatIsMissing) {
    ObstacleCourse course("GoodsSpawner");
    const auto [entity, spawner] = *course->Walk<ItemGoodsControl>().begin();
    const auto goods = course->Heap().Resolve(spawner->goodsRefs);
    // Without a prototype the first entry cannot be made. Init reports it in one line and the
    // spawner goes on with the second entry alone.
    goods[0].AssetRefEntityPrototype = {};
    ItemRules::Init(*course, *spawner, entity);
    course.Run(4);
    EXPECT_EQ(Shown(*course), 2) << "whatever the weight of the first one";
    EXPECT_EQ(course.Lines.size(), 1u);

    // An empty list adds one more line, hence two in all, and running on without any goods must do
    // no harm.
    goods.Clear();
    ItemRules::Init(*course, *spawner, entity);
    course.Run(4);
    EXPECT_EQ(course.Lines.size(), 2u);
}

TEST(Goods, APickerWaitsForSomebodyWhoRunsIt) {
    ObstacleCourse course("GoodsSpawner");
    const EntityRef character = course.Add({0, 0, 3}), entity = course.Find("Basket");
    const ItemGoodsControl spawner = course->Get<ItemGoodsControl>(entity);
    ItemBlokko* const picker = &course->Add<ItemBlokko>(entity);
    picker->goodsRefs = course->Heap().AllocateList<ItemGoodsRef>();
    course->Heap().Resolve(picker->goodsRefs).CopyFrom(course->Heap().Resolve(spawner.goodsRefs));
    picker->cd = 2;
    picker->offset = spawner.offset;
    course->Remove<ItemGoodsControl>(entity);
    // The course runs the spawners but not ItemBlokko, so nothing shows until the calls below are
    // made.
    course.Run(3);
    EXPECT_EQ(Shown(*course), 0);

    ItemRules::Init(*course, *picker, entity);
    ItemRules::Update(*course, *picker, entity);
    EXPECT_NE(Shown(*course), 0);
    course.Run(1);
    const int score = course.RoleOf(character).task.score;
    EXPECT_NE(score, 0);
    // The item has been taken, but Update alone does not begin the wait for the next one. That
    // takes OnTriggerEnter3D, and then the cd of 2 seconds must pass, which 2.1 just exceeds.
    ItemRules::Update(*course, *picker, entity);
    EXPECT_EQ(Shown(*course), 0) << "nobody told it";
    ItemRules::OnTriggerEnter3D(*course, *picker);
    ItemRules::Update(*course, *picker, entity);
    EXPECT_EQ(Shown(*course), 0);
    course.Run(2.1);
    ItemRules::Update(*course, *picker, entity);
    EXPECT_NE(Shown(*course), 0);
}

}  // namespace
}  // namespace Simulation::Testing
