#include <gtest/gtest.h>

#include "framework/core/collections/ArrayOf.h"
#include "zone/data/SkillTemplates.schema.h"
#include "zone/data/ZoneDataFactory.h"
#include "zone/data/moves/AttributesObject.h"
#include "zone/data/moves/DropItemGenerator.h"
#include "zone/data/moves/MoveHelper.h"
#include "zone/data/moves/PopupKeyFrames.h"
#include "zone/data/moves/VectorGroupHelper.h"
#include "zone/data/root/EditorTemplates.h"

namespace Orbel::Data::Helper {

namespace {

namespace CMath = Varnis::CMath;

// A round object with a height.
class Ball : public IVector3, public IRoundObject {
public:
    explicit Ball(float x) : pos_(x, 0, 7) {}
    Geometry::Vector3 ToGeometry3() const override { return pos_; }
    void FromGeometry3(const Geometry::Vector3& pos) override { pos_ = pos; }
    float RadiusSize() const override { return 1; }

private:
    Geometry::Vector3 pos_;
};

std::vector<float> Xs(const std::vector<Ref<Ball>>& balls) {
    std::vector<float> xs;
    for (const auto& ball : balls) xs.push_back(ball->X());
    return xs;
}

}  // namespace

TEST(MathVector, ChainsOfObjectsPushEachOther) {
    const auto row = [] {
        return std::vector{MakeRef<Ball>(0.0F), MakeRef<Ball>(2.0F), MakeRef<Ball>(4.0F),
                           MakeRef<Ball>(6.0F)};
    };
    for (const auto& [depth, xs] : {std::pair{0, std::vector<float>{1, 2, 4, 6}}, {2, {1, 3, 5, 6}}}) {
        const auto balls = row();
        MathVector::moveImpact(balls, *balls[0], 0, 1, 0, depth);
        EXPECT_EQ(Xs(balls), xs);
        EXPECT_EQ(balls[1]->Z(), 7);
    }
}

TEST(MoveHelper, TurnsTheShorterWay) {
    const struct {
        float cur, dst, delta, result;
    } cases[] = {
        {0.1F, 6.2F, 0.05F, 0.05F}, {0.1F, 6.2F, 0.5F, 6.2F}, {6.2F, 0.1F, 0.05F, 6.25F},
        {1, 2, 0.3F, 1.3F},         {2, 1, 0.3F, 1.7F},       {1, 2, 0, 2},
    };
    for (const auto& one : cases) {
        EXPECT_NEAR(MoveHelper::DirectionChange(one.cur, one.dst, one.delta), one.result, 1e-5);
        EXPECT_NEAR(MoveHelper::DirectionChange(one.cur, one.dst, one.delta * 2, 500), one.result, 1e-5);
    }
    EXPECT_EQ(MoveHelper::DirectionChange({1, 1}, 3, {1, 1}, 1, 100), 3);

    Geometry::Vector3 pos;
    float direction = 0;
    for (int i = 0; i < 20; ++i)
        MoveHelper::MoveToTargetTunning(pos, direction, {0, 100, 5}, 10, CMath::PI_F, 100);
    EXPECT_NEAR(direction, CMath::PI_DIV_2, 0.2);
    EXPECT_GT(pos.Y, 10);
    EXPECT_GT(pos.Z, 2);
}

TEST(PopupKeyFrames, ComeWhenTheirTimeHas) {
    using KeyFrame = Template::UnitActionData_KeyFrame;
    std::vector<Ref<KeyFrame>> frames;
    for (const int time : {100, 50, 50}) {
        frames.push_back(MakeRef<KeyFrame>());
        frames.back()->FrameMS = time;
    }
    PopupKeyFrames<KeyFrame> queue;
    queue.AddRange(frames);
    std::vector<Ref<KeyFrame>> popped;
    EXPECT_EQ(queue.PopKeyFrames(49, popped), 0);
    EXPECT_EQ(queue.PopKeyFrames(50, popped), 2);
    EXPECT_EQ(queue.Count(), 1);
    EXPECT_EQ(queue.PopKeyFrames(1000, popped), 1);
    EXPECT_EQ(popped, (std::vector{frames[1], frames[2], frames[0]}));
}

TEST(VectorGroupHelper, PlacesGroups) {
    using namespace VectorGroupHelper;
    const float sine = std::sin(CMath::PI_F / 3);
    const struct {
        PlaceInGroup place;
        int index, count;
        Geometry::Vector2 result;
    } cases[] = {
        {&BeehivePlace, 0, 20, {0, 0}},
        {&BeehivePlace, 1, 20, {2, 0}},
        {&BeehivePlace, 2, 20, {1, 2 * sine}},
        {&BeehivePlace, 7, 20, {4, 0}},
        {&BeehivePlace, 8, 20, {3, 2 * sine}},
        {&CyclePlace, 0, 4, {4 / CMath::PI_F, 0}},
        {&CyclePlace, 1, 4, {0, 4 / CMath::PI_F}},
        {&RoundPlace, 0, 8, {0, 0}},
        {&RoundPlace, 4, 8, {-2, 0}},
        {&RoundPlace, 7, 8, {4, 0}},
        {&SquarePlace, 0, 5, {-1, -1}},
        {&SquarePlace, 4, 5, {-1, 3}},
        {&SquarePlace, 5, 6, {1, 2}},
    };
    for (const auto& [place, index, count, result] : cases)
        EXPECT_NEAR(Geometry::Vector2::Distance(place(index, count, 2), result), 0, 1e-5) << index;
    EXPECT_EQ(RoundPlace(5, 8, 0), Geometry::Vector2::Zero);

    const std::vector group{MakeRef<Vector2>(), MakeRef<Vector2>(), MakeRef<Vector2>()};
    // The centre may be a member of the group.
    group[0]->Value = {5, 5};
    Distribute(*group[0], group, 2, &RoundPlace);
    EXPECT_EQ(group[0]->Value, Geometry::Vector2(5, 5));
    EXPECT_NEAR(group[1]->X(), 7, 1e-5);
    EXPECT_EQ(GetCenterOf({{0, 0}, {4, 2}, {1, 1}}), Geometry::Vector2(2, 1));

    Varnis::Random random(1);
    for (const auto& one : group) one->Value = {0, 0};
    DistributeRandom(group, 1, random);
    EXPECT_GE(MathVector::getDistance(*group[0], *group[2]), 1.9F);
}

TEST(DropItemGenerator, DrawsByPercent) {
    const auto root = ZoneDataFactory::Factory().CreateEditorTemplates("file:///nowhere", false);
    const auto list = MakeRef<Misc::DropItemList>();
    for (const int id : {1, 2, 3}) {
        const auto item = MakeRef<Template::ItemTemplate>();
        item->ID = id;
        if (id != 3) root->Templates().AddTemplateData(item);
        list->DropItems->Add(MakeRef<Misc::DropItem>(id, 10.0F * static_cast<float>(id)));
    }
    (*list->DropItems)[1]->DropCount = 2;
    DropItemGenerator generator(std::vector{list, list});
    Varnis::Random random(5);
    int counts[4] = {};
    for (int i = 0; i < 5000; ++i)
        for (const auto& [item, drop] : generator.Drop(root->Templates(), random)) ++counts[item->ID];
    EXPECT_NEAR(counts[1], 1000, 150);
    EXPECT_NEAR(counts[2], 4000, 400);
    EXPECT_EQ(counts[3], 0);
}

TEST(AttributesObject, TakesWhatDesignersWrite) {
    AttributesObject object;
    object.BindAttributes(nullptr);
    object.BindAttributes(Varnis::ArrayOf<Text>({" a = 1", "b=2=3", "flag"}));
    EXPECT_EQ(object.GetAttributeAs<Text>("a"), "1");
    EXPECT_EQ(object.GetAttributeAs<Text>("b"), "2=3");
    EXPECT_TRUE(object.IsAttribute("flag"));
    EXPECT_TRUE(object.GetAttribute("flag").IsNull());
    EXPECT_THROW(object.GetAttributeAs<int>("a"), Varnis::InvalidCastException);
    object.Dispose();
    EXPECT_FALSE(object.IsAttribute("a"));
}

}  // namespace Orbel::Data::Helper
