#include <functional>
#include <gtest/gtest.h>
#include <string>
#include <vector>

#include "framework/core/collections/ArrayList.h"
#include "framework/core/types/Value.h"

namespace Varnis::Samples {

struct IUsable {
    virtual ~IUsable() = default;
};
struct Ability : Object {
    explicit Ability(int level = 0) : level(level) {}
    const TypeInfo& GetType() const override { return TypeOf<Ability>(); }
    int level;
};
struct Sword : Ability, IUsable {
    using Ability::Ability;
    const TypeInfo& GetType() const override;
};

}  // namespace Varnis::Samples

DESCRIBE_TYPE(Varnis::Samples::IUsable);
DESCRIBE_TYPE(Varnis::Samples::Ability);
DESCRIBE_TYPE(Varnis::Samples::Sword);

namespace Varnis {

using namespace Samples;

const TypeInfo& TypeEntry<IUsable>::Get() {
    static const TypeInfo type({.Kind = TypeKind::Interface, .FullName = "Samples.IUsable"});
    return type;
}
const TypeInfo& TypeEntry<Ability>::Get() {
    static const TypeInfo type(
        {.FullName = "Samples.Ability", .Create = [] { return Value(MakeRef<Ability>()); }});
    return type;
}
const TypeInfo& TypeEntry<Sword>::Get() {
    static const TypeInfo type(
        {.FullName = "Samples.Sword", .Base = &TypeOf<Ability>, .Interfaces = Types<IUsable>, .Create = [] {
             return Value(MakeRef<Sword>());
         }});
    return type;
}
const TypeInfo& Sword::GetType() const {
    return TypeOf<Sword>();
}

namespace {

static_assert(IArrayList<ArrayList<Text>>);

using Numbers = std::vector<int>;

TEST(ArrayList, ChangesKeepTheOrder) {
    ArrayList<int> list{3, 1};
    list.Add(4);
    list.Insert(0, 9);
    list.Insert(4, 5);
    list.Insert(2, 7);
    EXPECT_EQ(list.ToArray(), (Numbers{9, 3, 7, 1, 4, 5}));
    EXPECT_TRUE(list.Remove(7));
    EXPECT_FALSE(list.Remove(7));
    list.RemoveAt(0);
    list.AddRange(list);
    EXPECT_EQ(list.ToArray(), (Numbers{3, 1, 4, 5, 3, 1, 4, 5}));
    EXPECT_EQ(list.IndexOf(4), 2);
    EXPECT_EQ(list.IndexOf(6), -1);

    ArrayList<int> copy = list;
    ArrayList<int> moved = std::move(list);
    copy.Clear();
    copy.Add(1);
    EXPECT_EQ(copy.ToArray(), Numbers{1});
    EXPECT_EQ(moved.Count(), 8);
    EXPECT_EQ(list.Count(), 0);
    list.Add(2);
    EXPECT_EQ(list.ToArray(), Numbers{2});
}

TEST(ArrayList, ANewPlaceHoldsTheDefaultValue) {
    struct Step {
        int Height = 3;
    };
    ArrayList<Step> steps{Step{7}};
    steps.Clear();
    EXPECT_EQ(steps.AddPlace().Height, 3);
}

TEST(ArrayList, RefusesIndicesOutsideIt) {
    ArrayList<int> list{1, 2};
    EXPECT_THROW(list[2], IndexOutOfRangeException);
    EXPECT_THROW(list[-1], IndexOutOfRangeException);
    EXPECT_THROW(list.RemoveAt(2), IndexOutOfRangeException);
    EXPECT_THROW(list.Insert(3, 1), IndexOutOfRangeException);
    EXPECT_THROW(ArrayList<int>()[0], IndexOutOfRangeException);
}

TEST(ArrayList, HoldsFlagsByReference) {
    ArrayList<bool> flags{true, false};
    for (bool& flag : flags) flag = !flag;
    flags[0] |= true;
    EXPECT_EQ(flags.ToArray(), (std::vector<bool>{true, true}));
}

TEST(ArrayList, SortsStablyByBothKindsOfComparison) {
    ArrayList<std::string> list{"bb", "a", "cc", "b", "ccc"};
    list.Sort(
        [](const std::string& a, const std::string& b) { return static_cast<int>(a.size() - b.size()); });
    EXPECT_EQ(list.ToArray(), (std::vector<std::string>{"a", "b", "bb", "cc", "ccc"}));
    list.Sort([](const std::string& a, const std::string& b) { return a.size() > b.size(); });
    EXPECT_EQ(list.ToArray(), (std::vector<std::string>{"ccc", "bb", "cc", "a", "b"}));
    list.Sort();
    EXPECT_EQ(list.ToArray(), (std::vector<std::string>{"a", "b", "bb", "cc", "ccc"}));
}

TEST(ArrayList, AFailingComparisonLosesNothing) {
    ArrayList<Ref<int>> list;
    for (const int number : {5, 4, 3, 2, 1}) list.Add(MakeRef<int>(number));
    list.Add(nullptr);
    const auto before = list.ToArray();
    EXPECT_THROW(list.Sort([](const Ref<int>& a, const Ref<int>& b) { return *a - *b; }),
                 NullReferenceException);
    EXPECT_EQ(list.ToArray(), before);
}

TEST(ArrayList, AWalkEndsAfterAChange) {
    ArrayList<int> list{1, 2, 3};
    const std::vector<std::function<void()>> changes = {
        [&] { list.Add(4); },
        [&] { list.RemoveAt(3); },
        [&] { list.Sort(); },
        [&] { list.Clear(); },
    };
    for (const auto& change : changes) {
        int steps = 0;
        EXPECT_THROW(list.ForEach([&](int) {
            ++steps;
            change();
        }),
                     InvalidOperationException);
        EXPECT_EQ(steps, 1);
    }
}

TEST(ArrayList, VisitsUntilAPredicateAnswersTrue) {
    const ArrayList<int> list{1, 2, 3};
    int sum = 0;
    EXPECT_FALSE(list.ForEach([&](int item) { sum += item; }));
    EXPECT_EQ(sum, 6);
    EXPECT_TRUE(list.ForEach([&](int item) {
        sum += item;
        return item == 2;
    }));
    EXPECT_EQ(sum, 9);

    std::string found;
    const auto nameOfEven = [](int item, std::string& name) {
        name = std::to_string(item);
        return item % 2 == 0;
    };
    EXPECT_TRUE(list.ForEach(nameOfEven, found));
    EXPECT_EQ(found, "2");
    EXPECT_FALSE((ArrayList<int>{1, 3}.ForEach(nameOfEven, found)));
    EXPECT_EQ(found, "");
}

// Changes the list in its destructor.
struct Visitor {
    explicit Visitor(ArrayList<Ref<Visitor>>& list) : list(&list) {}
    ~Visitor() { list->Add(nullptr); }
    ArrayList<Ref<Visitor>>* list;
};

TEST(ArrayList, ADyingElementMayChangeTheList) {
    ArrayList<Ref<Visitor>> list;
    for (int i = 0; i < 4; ++i) list.Add(MakeRef<Visitor>(list));
    list.RemoveAt(0);
    EXPECT_EQ(list.Count(), 4);
    list.Clear();
    EXPECT_EQ(list.Count(), 3);
}

TEST(ArrayList, FindsTheExactClassFirst) {
    const auto sword = MakeRef<Sword>(1);
    const auto ability = MakeRef<Ability>(2);
    ArrayList<Ref<Ability>> list{sword};
    EXPECT_EQ(list.GetComponent(TypeOf<Ability>(), false), nullptr);
    EXPECT_EQ(list.GetComponentAs<Ability>(true), sword);
    EXPECT_EQ(list.GetComponent(TypeOf<IUsable>(), false), nullptr);
    EXPECT_EQ(list.GetComponent(TypeOf<IUsable>(), true), sword);

    list.AddComponent(ability);
    list.AddComponent(MakeRef<Ability>(3));
    EXPECT_EQ(list.GetComponentAs<Ability>(false), ability);
    EXPECT_EQ(list.GetComponentAs<Ability>(true), ability);

    list.Insert(0, nullptr);
    EXPECT_THROW(list.GetComponentAs<Sword>(true), NullReferenceException);
}

TEST(ArrayList, CreatesMissingComponents) {
    ArrayList<Ref<Ability>> list;
    const Ref<Sword> sword = list.GetOrAddComponentAs<Sword>();
    EXPECT_EQ(list.GetOrAddComponentAs<Ability>(), sword);
    EXPECT_EQ(list.Count(), 1);
    EXPECT_EQ(list.AddComponent(TypeOf<Ability>())->GetType(), TypeOf<Ability>());
    EXPECT_THROW(list.AddComponent(TypeOf<int>()), InvalidCastException);
    ArrayList<Ref<Sword>> swords;
    EXPECT_THROW(swords.AddComponent(TypeOf<Ability>()), InvalidCastException);
    EXPECT_EQ(swords.Count(), 0);

    Ref<Sword> missing;
    EXPECT_FALSE(swords.TryGetOrCreateComponentAs<Sword>(missing, [] { return Ref<Sword>(); }));
    EXPECT_EQ(swords.Count(), 1);
}

TEST(ArrayList, VisitsTheElementsOfOneClass) {
    const ArrayList<Ref<Ability>> list{nullptr, MakeRef<Sword>(1), MakeRef<Ability>(2), MakeRef<Sword>(3)};
    std::string levels;
    list.ForEachAs<Sword>([&](const Ref<Sword>& sword) { levels += std::to_string(sword->level); });
    EXPECT_EQ(levels, "13");
    int level = 0;
    const auto above = [&](int limit) {
        return [limit](const Ref<Sword>& sword, int& found) {
            found = sword->level;
            return found > limit;
        };
    };
    EXPECT_TRUE(list.ForEachAs<Sword>(above(1), level));
    EXPECT_EQ(level, 3);
    EXPECT_FALSE(list.ForEachAs<Sword>(above(3), level));
    EXPECT_EQ(level, 0);
}

TEST(ArrayList, PlainValuesHaveTheElementType) {
    const ArrayList<int> list{7, 8};
    EXPECT_EQ(list.GetComponent(TypeOf<int>(), false), 7);
    EXPECT_EQ(list.GetComponent(TypeOf<bool>(), true), 0);
}

}  // namespace
}  // namespace Varnis
