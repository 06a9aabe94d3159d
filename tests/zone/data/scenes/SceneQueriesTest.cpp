#include <gtest/gtest.h>

#include "framework/core/collections/ArrayOf.h"
#include "framework/core/util/Random.h"
#include "zone/data/ZoneDataFactory.h"
#include "zone/data/ZoneEvents.schema.h"
#include "zone/data/root/EditorTemplates.h"
#include "zone/data/scenes/CombineDataException.h"

namespace Orbel::Data::ZoneEditor {

namespace {

template <class T>
Ref<T> Add(const Ref<ArrayList<Ref<T>>>& list, const Text& name, float x = 0) {
    auto one = MakeRef<T>();
    one->Name = name;
    one->X = x;
    list->Add(one);
    return one;
}

Ref<PlayerStartAbilityData> AddStart(const Ref<RegionData>& region, int force, int unit) {
    auto start = MakeRef<PlayerStartAbilityData>();
    start->START_Force = force;
    start->TestActorTemplateID = unit;
    region->Abilities->Add(start);
    return start;
}

}  // namespace

TEST(SceneQueries, FindObjects) {
    SceneData scene;
    const auto unit = Add(scene.Units, "gate");
    const auto point = Add(scene.Points, "gate");
    EXPECT_EQ(scene.GetFlagByName("gate"), point);
    const auto region = Add(scene.Regions, "gate");
    EXPECT_EQ(scene.GetFlagByName("gate"), region);
    EXPECT_EQ(scene.GetFlagByName<UnitData>("gate"), unit);
    EXPECT_EQ(scene.GetFlagByName("well"), nullptr);
    EXPECT_EQ(scene.FindFlagAs<AreaData>([](const AreaData& /*area*/) { return true; }), nullptr);
}

TEST(SceneQueries, FindStarts) {
    Ref<RegionData> region;
    Ref<PlayerStartAbilityData> start;
    Ref<Template::UnitInfo> unit;
    SceneData scene;
    EXPECT_FALSE(scene.TryGetStartTestRegion(region, start));
    EXPECT_EQ(scene.GetTestActorTemplateID(), 0);

    const auto closed = Add(scene.Regions, "closed");
    closed->Enable = false;
    const auto first = AddStart(closed, 1, 8);
    AddStart(Add(scene.Regions, "a"), 2, 8);
    const auto twice = Add(scene.Regions, "b");
    const auto wanted = AddStart(twice, 2, 7);
    AddStart(twice, 3, 8);
    Add(scene.Regions, "none")->Abilities = nullptr;
    EXPECT_EQ(scene.GetStartRegionsList().size(), 4u);
    EXPECT_EQ(scene.GetStartRegions().Get(1), nullptr);
    EXPECT_EQ(scene.GetStartRegions().Get(2), twice);
    EXPECT_TRUE(scene.TryGetStartTestRegion(region, start));
    EXPECT_EQ(start, first);

    const auto root = ZoneDataFactory::Factory().CreateEditorTemplates("file:///nowhere", false);
    EXPECT_FALSE(scene.TryGetStartTestUnit(root->Templates(), region, start, unit));
    EXPECT_EQ(region, nullptr);
    const auto info = MakeRef<Template::UnitInfo>();
    info->ID = 7;
    root->Templates().AddTemplateData(info);
    Varnis::Random random(3);
    for (Varnis::Random* const chance : {static_cast<Varnis::Random*>(nullptr), &random}) {
        EXPECT_TRUE(scene.TryGetStartTestUnit(root->Templates(), region, start, unit, chance));
        EXPECT_EQ(region, twice);
        EXPECT_EQ(start, wanted);
        EXPECT_EQ(unit, info);
        const int id = scene.GetTestActorTemplateID(chance);
        EXPECT_TRUE(id == 7 || id == 8) << id;
    }
}

TEST(SceneQueries, BecomeOne) {
    const auto a = MakeRef<SceneData>();
    const auto b = MakeRef<SceneData>();
    for (const auto& scene : {a, b}) {
        Add(scene->Points, "P", 3);
        Add(scene->Points, nullptr, 3);
        scene->Attributes = Varnis::ArrayOf<Text>({"x=1"});
        scene->Events->Add(MakeRef<ZoneEvent>());
        const auto variable = MakeRef<ZoneVar>();
        variable->Key = "score";
        scene->EnvironmentVars->Add(variable);
    }
    Add(b->Units, "P");
    a->Items = nullptr;
    SceneData both;
    both.Attributes = Varnis::ArrayOf<Text>({"own"});
    Add(both.Areas, "former");
    both.Combine({a, b});
    EXPECT_EQ(both.Points->Count(), 2);
    EXPECT_EQ(both.Units->Count(), 1);
    EXPECT_EQ(both.Areas->Count(), 0);
    EXPECT_EQ(both.Events->Count(), 1);
    EXPECT_EQ(both.EnvironmentVars->Count(), 1);
    EXPECT_EQ(both.Attributes->Count(), 3);

    // Records have different serial numbers in each scene.
    std::uint32_t number = 0;
    for (const auto& scene : {a, b}) {
        const auto spawn = MakeRef<SpawnUnitAbilityData>();
        spawn->SpawnEffect = MakeRef<Misc::LaunchEffect>();
        spawn->SpawnEffect->mSN = ++number;
        Add(scene->Regions, "R")->Abilities->Add(spawn);
    }
    both.Combine({a, b});
    EXPECT_EQ(both.Regions->Count(), 1);

    (*b->Points)[0]->X = 4;
    (*b->Events)[0]->Active = false;
    const auto c = MakeRef<SceneData>();
    Add(c->Points, "P", 5);
    try {
        both.Combine({a, b, c});
        FAIL();
    } catch (const CombineDataException& error) {
        ASSERT_EQ(error.Conflicts().size(), 3u);
        EXPECT_EQ(error.Conflicts()[0].SceneA, b);
        EXPECT_EQ(error.Conflicts()[0].DataB, (*a->Points)[0]);
        EXPECT_NE(error.Conflicts()[0].XmlA, error.Conflicts()[0].XmlB);
        EXPECT_EQ(error.Conflicts()[1].DataA, (*b->Events)[0]);
        EXPECT_EQ(error.Conflicts()[2].SceneA, c);
    }
    EXPECT_EQ(both.Points->Count() + both.Units->Count(), 0);
}

}  // namespace Orbel::Data::ZoneEditor
