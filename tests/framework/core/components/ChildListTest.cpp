#include <functional>
#include <gtest/gtest.h>

#include "framework/core/components/ChildList.h"
#include "framework/core/components/OwnedComponents.h"
#include "tests/framework/core/components/Described.h"

using namespace Varnis;
using namespace Varnis::Components;

namespace {

class Leaf : public ChildList<Leaf> {
public:
    explicit Leaf(char name = '.') : Name(name) {}
    const Leaf* Parent() const { return parent_; }
    std::string ToString() const { return {Name}; }

    // The names of the children.
    std::string Names() const {
        std::string names;
        if (const auto children = Children())
            for (const auto& child : *children) names += child->Name;
        return names;
    }

    const char Name;

private:
    friend ChildList;
    bool Join(const Ref<Leaf>& child, int index) {
        if (child->parent_ != nullptr) return false;
        child->parent_ = this;
        Insert(child, index);
        return true;
    }
    void Leave(const Ref<Leaf>& child, bool) {
        const Ref<Leaf> leaving = child;
        Take(*leaving);
        leaving->parent_ = nullptr;
    }

    const Leaf* parent_ = nullptr;
};

struct Sensor : OwnedComponent<Leaf> {
    void Disposing() override { ++Disposals; }
    void OnAdded() override {
        if (Fails) throw Exception("no");
    }
    void OnRemoved() override {
        LeftName = Owner()->Name;
        if (AtLeave) AtLeave();
        if (Fails) throw Exception("no");
    }
    int Disposals = 0;
    bool Fails = false;
    char LeftName = 0;  // of the owner that it has left
    std::function<void()> AtLeave;
};
struct Nose : Described<Nose, Sensor> {
    static constexpr auto FullName = "Nose";
    Nose() { SetPriority(2); }
};
struct Ear : Described<Ear, Sensor> {
    static constexpr auto FullName = "Ear";
    Ear() { SetPriority(-1); }
};
struct Snout : Described<Snout, Nose> {
    static constexpr auto FullName = "Snout";
};
using Sensors = OwnedComponents<Leaf, Sensor>;

}  // namespace

TEST(ChildListTest, KeepsTheOrder) {
    Leaf tree;
    const auto a = MakeRef<Leaf>('a'), b = MakeRef<Leaf>('b'), c = MakeRef<Leaf>('c'), d = MakeRef<Leaf>('d');
    for (const auto& child : {a, c, b}) EXPECT_TRUE(tree.AddChild(child));
    EXPECT_TRUE(tree.AddChildAt(d, 1));
    EXPECT_EQ("adcb", tree.Names());
    EXPECT_TRUE(tree.AddChild(a)) << "only moves";
    EXPECT_EQ("dcba", tree.Names());
    tree.SetChildIndex(*a, 1);
    EXPECT_EQ("dacb", tree.Names());
    tree.SetChildIndex(*d, 99);
    EXPECT_EQ("acbd", tree.Names());
    tree.SwapChildren(*a, *d);
    EXPECT_EQ("dcba", tree.Names());
    EXPECT_EQ(3, tree.GetChildIndex(*a));

    const auto stranger = MakeRef<Leaf>('s');
    EXPECT_FALSE(tree.AddChild(nullptr));
    EXPECT_FALSE(tree.AddChildAt(stranger, -1));
    tree.SetChildIndex(*a, -1);
    tree.SetChildIndex(*stranger, 0);
    EXPECT_FALSE(tree.RemoveChild(*stranger, true));
    EXPECT_EQ(-1, tree.GetChildIndex(*stranger));
    EXPECT_THROW(tree.SwapChildren(*a, *stranger), Exception);
    EXPECT_THROW(tree.SwapChildrenAt(0, 4), Exception);
    EXPECT_THROW(tree.GetChildAt(4), Exception);
    EXPECT_THROW(tree.RemoveChildAt(-1, true), Exception);
    EXPECT_EQ("dcba", tree.Names());

    tree.RemoveChildren(2, 1, false);
    EXPECT_EQ("dcba", tree.Names());
    const auto before = tree.Children();
    tree.RemoveChildren(1, 99, false);
    EXPECT_EQ("d", tree.Names());
    EXPECT_EQ(4u, before->size()) << "who walks over them still sees all";
    EXPECT_EQ(nullptr, a->Parent());
}

TEST(OwnedComponentsTest, KnowTheirOwner) {
    Leaf leaf('a'), other('b');
    Sensors sensors(leaf);
    const auto nose = sensors.AddComponent(MakeRef<Nose>());
    const auto ear = sensors.AddComponent(MakeRef<Ear>());
    EXPECT_EQ(&leaf, nose->Owner());
    std::vector<const Sensor*> order;
    sensors.ForEach([&](const Ref<Sensor>& sensor) { order.push_back(sensor.Get()); });
    EXPECT_EQ((std::vector<const Sensor*>{ear.Get(), nose.Get()}), order);

    {
        Sensors others(other);
        try {
            others.AddComponent(nose);
            ADD_FAILURE();
        } catch (const Exception& error) {
            EXPECT_EQ("Component already added : a", error.Message());
        }
        EXPECT_EQ(0, others.Count()) << "who could not join is not there";
        const auto broken = MakeRef<Nose>();
        broken->Fails = true;
        EXPECT_THROW(others.AddComponent(broken), Exception);
        EXPECT_EQ(nullptr, broken->Owner());
        EXPECT_THROW(nose->InternalRemoved(other), Exception);
    }
    Ref<Sensor> removed;
    EXPECT_TRUE(sensors.TryRemoveComponent(TypeOf<Nose>(), removed));
    EXPECT_EQ(nullptr, nose->Owner());
    EXPECT_EQ(1, nose->Disposals);
    const Ref<Nose> snout = sensors.AddComponent(MakeRef<Snout>());
    Ref<Nose> again;
    EXPECT_THROW(sensors.TryAddComponentAs(again, [&] { return snout; }), Exception);
    EXPECT_EQ(&leaf, snout->Owner()) << "it is there already, as a snout";
    ear->AtLeave = [&] { sensors.TryRemoveComponent(TypeOf<Snout>(), removed); };
    sensors.Dispose();
    EXPECT_EQ('a', ear->LeftName);
    EXPECT_EQ(nullptr, ear->Owner()) << "it outlives its owner";
    EXPECT_EQ(1, snout->Disposals) << "the ear has taken it along";
}

TEST(OwnedComponentsTest, FindNobodyWhoHasLeftBeforeThem) {
    Leaf leaf;
    Sensors sensors(leaf);
    const auto nose = sensors.AddComponent(MakeRef<Nose>());
    const auto ear = sensors.AddComponent(MakeRef<Ear>());
    Ref<Sensor> found = ear;
    nose->AtLeave = [&] { sensors.TryRemoveComponent(TypeOf<Ear>(), found); };
    sensors.Dispose();
    EXPECT_EQ(found, nullptr);
    EXPECT_EQ(ear->Disposals, 1);
    EXPECT_EQ(nose->Disposals, 1);
}

TEST(OwnedComponentsTest, AreFreeAfterAnErrorToo) {
    Leaf leaf('a');
    Sensors sensors(leaf);
    const auto nose = sensors.AddComponent(MakeRef<Nose>());
    nose->Fails = true;
    Ref<Sensor> removed;
    EXPECT_THROW(sensors.TryRemoveComponent(TypeOf<Nose>(), removed), Exception);
    EXPECT_EQ(nullptr, nose->Owner());

    sensors.OnAdded.Add([](const Ref<Sensor>&) { throw Exception("nobody may join"); });
    const auto ear = MakeRef<Ear>();
    EXPECT_THROW(sensors.AddComponent(ear), Exception);
    EXPECT_EQ(nullptr, ear->Owner());
    EXPECT_EQ('a', ear->LeftName) << "it had joined already";
}
