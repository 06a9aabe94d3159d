#include <gtest/gtest.h>

#include "framework/core/components/ComponentCollection.h"
#include "tests/framework/core/components/Described.h"

using namespace Varnis;
using namespace Varnis::Components;

namespace {

// What happened, in order: "+Lamp -Lamp ~Lamp" stands for added, removed, disposed.
std::string events;

class Gadget : public IComponent {
public:
    explicit Gadget(int priority = 0) : Priority(priority) {}
    std::string Name() const { return GetType().FullName(); }
    const int Priority;

protected:
    void Disposing() override { events += "~" + Name() + " "; }
};

struct ILoud {
    static constexpr auto FullName = "ILoud";
    virtual ~ILoud() = default;
};
struct Lamp : Described<Lamp, Gadget> {
    static constexpr auto FullName = "Lamp";
    using Described::Described;
};
struct RedLamp : Described<RedLamp, Lamp> {
    static constexpr auto FullName = "RedLamp";
    using Described::Described;
};
struct Bell : Described<Bell, Gadget>, ILoud {
    static constexpr auto FullName = "Bell";
    static constexpr std::span<const TypeFunction> Interfaces = Types<ILoud>;
    using Described::Described;
};
// A component that does not derive from Gadget.
struct Stranger : Described<Stranger, IComponent> {
    static constexpr auto FullName = "Stranger";
    void Disposing() override { events += "~Stranger "; }
};

class ComponentCollectionTest : public testing::Test {
protected:
    ComponentCollectionTest() {
        events.clear();
        gadgets_.OnAdded.Add([](const Ref<Gadget>& gadget) { events += "+" + gadget->Name() + " "; });
        gadgets_.OnRemoved.Add([](const Ref<Gadget>& gadget) { events += "-" + gadget->Name() + " "; });
    }

    static std::string Take() { return std::exchange(events, ""); }

    std::string Visited() const {
        std::string names;
        gadgets_.ForEach([&names](const Ref<Gadget>& gadget) { names += gadget->Name() + " "; });
        return names;
    }

    ComponentCollection<Gadget> gadgets_{
        [](const Gadget& a, const Gadget& b) { return a.Priority - b.Priority; }};
};

}  // namespace

TEST_F(ComponentCollectionTest, HoldsOneOfEachClass) {
    const auto lamp = MakeRef<Lamp>();
    EXPECT_TRUE(gadgets_.TryAddComponent(lamp));
    EXPECT_TRUE(gadgets_.AddComponent(TypeOf<RedLamp>()));
    EXPECT_TRUE(gadgets_.AddComponentAs<Bell>());
    EXPECT_EQ("+Lamp +RedLamp +Bell ", Take());

    Ref<Lamp> other = lamp;
    EXPECT_FALSE(gadgets_.TryAddComponent(MakeRef<Lamp>()));
    EXPECT_FALSE(gadgets_.AddComponent(MakeRef<Lamp>()));
    EXPECT_FALSE(gadgets_.AddComponent(TypeOf<Lamp>()));
    EXPECT_FALSE(
        gadgets_.TryAddComponentAs(other, []() -> Ref<Lamp> { throw Exception("created in vain"); }));
    EXPECT_FALSE(other);
    EXPECT_EQ("", Take()) << "a refused component is nobody's to dispose";
    EXPECT_EQ(3, gadgets_.Count());
    EXPECT_EQ(lamp, gadgets_.GetComponentAs<Lamp>(false));
}

TEST_F(ComponentCollectionTest, RefusesWhatIsNoGadget) {
    EXPECT_FALSE(gadgets_.AddComponent(TypeOf<Stranger>()));
    EXPECT_THROW(gadgets_.AddComponent(MakeRef<Stranger>()), InvalidCastException);
    EXPECT_THROW(gadgets_.AddComponentAs<Stranger>(), InvalidCastException);
    EXPECT_EQ(0, gadgets_.Count());
    EXPECT_EQ("", Take());
}

TEST_F(ComponentCollectionTest, FindsByKey) {
    EXPECT_FALSE(gadgets_.GetComponent(TypeOf<Lamp>(), true));
    const auto bell = gadgets_.AddComponent(MakeRef<Bell>());
    const auto red = gadgets_.AddComponent(MakeRef<RedLamp>());
    EXPECT_FALSE(gadgets_.GetComponentAs<Lamp>(false));
    EXPECT_EQ(red, gadgets_.GetComponentAs<Lamp>(true));
    EXPECT_FALSE(gadgets_.GetComponentAs<ILoud>(false));
    EXPECT_EQ(bell.Get(), gadgets_.GetComponentAs<ILoud>(true).Get());

    // A component of exactly this class is preferred to one of a derived class that was added earlier.
    const auto lamp = gadgets_.AddComponent(MakeRef<Lamp>());
    EXPECT_EQ(lamp, gadgets_.GetComponentAs<Lamp>(true));
}

TEST_F(ComponentCollectionTest, CreatedComponentIsFoundByTheClassAskedFor) {
    Ref<Lamp> lamp;
    EXPECT_TRUE(gadgets_.TryGetOrCreateComponentAs(lamp, []() -> Ref<Lamp> { return MakeRef<RedLamp>(); }));
    EXPECT_EQ(lamp, gadgets_.GetOrAddComponentAs<Lamp>());
    EXPECT_FALSE(gadgets_.GetComponentAs<RedLamp>(true));
    EXPECT_EQ("+RedLamp ", Take());

    Ref<Bell> bell = MakeRef<Bell>();
    EXPECT_FALSE(gadgets_.TryGetOrCreateComponentAs(bell, [] { return Ref<Bell>(); }));
    EXPECT_FALSE(bell);
    EXPECT_EQ(1, gadgets_.Count());
}

TEST_F(ComponentCollectionTest, VisitsInTheOrderOfTheComparison) {
    gadgets_.AddComponent(MakeRef<Bell>(5));
    gadgets_.AddComponent(MakeRef<RedLamp>(1));
    gadgets_.AddComponent(MakeRef<Lamp>(3));
    EXPECT_EQ("RedLamp Lamp Bell ", Visited());

    int visits = 0;
    EXPECT_TRUE(gadgets_.ForEach([&](const Ref<Gadget>& gadget) { return ++visits, gadget->Priority == 3; }));
    EXPECT_EQ(2, visits);

    std::string lamps;
    gadgets_.ForEachAs<Lamp>([&](const Ref<Lamp>& lamp) { lamps += lamp->Name() + " "; });
    EXPECT_EQ("RedLamp Lamp ", lamps);

    const auto above = [](int limit) {
        return [limit](const Ref<Gadget>& gadget, int& priority) {
            priority = gadget->Priority;
            return priority > limit;
        };
    };
    int priority = 0;
    EXPECT_TRUE(gadgets_.ForEach(above(1), priority));
    EXPECT_EQ(3, priority);
    EXPECT_FALSE(gadgets_.ForEachAs<Lamp>(above(3), priority));
    EXPECT_EQ(0, priority);
}

TEST_F(ComponentCollectionTest, RemovedComponentIsAnnouncedAndThenDisposed) {
    gadgets_.AddComponent(MakeRef<Lamp>());
    gadgets_.AddComponent(MakeRef<Bell>());
    Take();
    Ref<Gadget> removed;
    EXPECT_TRUE(gadgets_.TryRemoveComponent(TypeOf<Lamp>(), removed));
    EXPECT_EQ("Lamp", removed->Name());
    EXPECT_EQ("-Lamp ~Lamp ", Take());
    EXPECT_EQ("Bell ", Visited());
    EXPECT_FALSE(gadgets_.TryRemoveComponent(TypeOf<Lamp>(), removed));
    EXPECT_FALSE(removed);
    EXPECT_EQ("", Take());
}

TEST_F(ComponentCollectionTest, DisposesItsComponentsInOrderAndSilently) {
    gadgets_.AddComponent(MakeRef<Bell>(2));
    gadgets_.AddComponent(MakeRef<Lamp>(1));
    Take();
    gadgets_.Dispose();
    EXPECT_EQ("~Lamp ~Bell ", Take());
    EXPECT_EQ(0, gadgets_.Count());
    EXPECT_EQ("", Visited());
}

TEST_F(ComponentCollectionTest, ChangeEndsAVisitAtItsNextStep) {
    gadgets_.AddComponent(MakeRef<Lamp>());
    gadgets_.AddComponent(MakeRef<Bell>());
    std::string visited;
    const auto removeIt = [&](const Ref<Gadget>& gadget) {
        Ref<Gadget> removed;
        gadgets_.TryRemoveComponent(gadget->GetType(), removed);
        removed = nullptr;
        visited += gadget->Name() + " ";
    };
    EXPECT_THROW(gadgets_.ForEach(removeIt), InvalidOperationException);
    EXPECT_EQ("Lamp ", visited);

    auto owned = std::make_unique<ComponentCollection<Gadget>>();
    owned->AddComponent(MakeRef<Lamp>());
    owned->ForEach([&](const Ref<Gadget>& gadget) {
        owned = nullptr;
        visited += gadget->Name() + " ";
    });
    EXPECT_EQ("Lamp Lamp ", visited);
}

TEST_F(ComponentCollectionTest, AwaitsOneVisitAfterTheOther) {
    gadgets_.AddComponent(MakeRef<Lamp>(1));
    gadgets_.AddComponent(MakeRef<Bell>(2));
    Take();
    std::vector<TaskCompletionSource<void>> waits(2);
    int visits = 0;
    const auto visit = [&](const Ref<Gadget>&) { return waits[visits++].GetTask(); };

    const Task<void> good = gadgets_.ForEachAsync(visit);
    EXPECT_EQ(1, visits);
    waits[0].SetResult();
    EXPECT_EQ(2, visits);
    EXPECT_FALSE(good.IsCompleted());
    waits[1].SetResult();
    EXPECT_TRUE(good.IsCompletedSuccessfully());

    visits = 0;
    waits = std::vector<TaskCompletionSource<void>>(2);
    const Task<void> overtaken = gadgets_.ForEachAsync(visit);
    gadgets_.Dispose();
    waits[0].SetResult();
    EXPECT_EQ(1, visits);
    EXPECT_THROW(overtaken.GetResult(), InvalidOperationException);
}
