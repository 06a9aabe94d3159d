#include <gtest/gtest.h>

#include "tests/framework/core/components/Described.h"
#include "zone/channel/MetaObjectMap.h"
#include "zone/channel/MetaStage.h"

namespace Varnis::Meta::Layout {
namespace {

// The events in a stage, in their order.
std::string tape;

class Leaf : public MetaObject {
public:
    explicit Leaf(const Text& name) { Name = name; }
    bool Fails = false;
    std::function<void()> Action;

protected:
    void OnUpdate(std::int32_t) override {
        tape += Name.Str() + " ";
        if (Action) Action();
        if (Fails) throw Exception("broken " + Name.Str());
    }
    void OnEndUpdate(std::int32_t) override { tape += "/" + Name.Str() + " "; }
    void OnRemoved(MetaObjectContainer& parent) override { tape += "left " + parent.ToString() + " "; }
    void Disposing() override {
        tape += "end " + Name.Str() + (Parent() != nullptr ? " below " : " ");
        MetaObject::Disposing();
    }
};
class Branch : public MetaObjectList<Leaf> {
protected:
    void OnUpdate(std::int32_t) override { tape += Name.Str() + "( "; }
    void OnEndUpdate(std::int32_t) override { tape += ") "; }
};

struct Sensor : MetaObjectComponentOf<Leaf> {
    void OnUpdate() override { tape += std::string(GetType().FullName()) + " "; }
};
struct Nose : Described<Nose, Sensor> {
    static constexpr auto FullName = "Nose";
    Nose() { SetPriority(2); }
};
struct Ear : Described<Ear, Sensor> {
    static constexpr auto FullName = "Ear";
    Ear() { SetPriority(-1); }
};

class MetaStageTest : public testing::Test {
protected:
    MetaStageTest() {
        tape.clear();
        stage_.Error.Add([](MetaObject&, const std::exception_ptr& error) {
            try {
                std::rethrow_exception(error);
            } catch (const std::exception& failure) {
                tape += "<" + std::string(failure.what()) + "> ";
            }
        });
        stage_.Name = "stage";
    }
    std::string Tick() {
        tape.clear();
        stage_.MainUpdate(50);
        return tape;
    }

    MetaStage stage_;
};

TEST_F(MetaStageTest, ATickGoesThroughTheWholeTree) {
    const auto branch = stage_.AddObject(MakeRef<Branch>());
    branch->Name = "branch";
    const auto a = MakeRef<Leaf>("a"), b = MakeRef<Leaf>("b");
    EXPECT_TRUE(branch->AddChild(a));
    EXPECT_TRUE(branch->AddChild(b));
    EXPECT_EQ(b->Root(), &stage_);
    EXPECT_EQ(stage_.AddObject(a), nullptr) << "it has a parent";
    a->Components().AddComponent(MakeRef<Nose>());
    a->Components().AddComponent(MakeRef<Ear>());
    EXPECT_THROW(branch->Components().AddComponent(MakeRef<Ear>()), Exception) << "it is for leaves";
    b->EndUpdate.Add([](MetaObject&, std::int32_t ms) { tape += std::to_string(ms) + " "; });
    EXPECT_EQ(Tick(), "branch( Ear Nose a /a b /b 50 ) ");
    EXPECT_EQ(stage_.CurrentIntervalSEC(), 20);

    // A node that leaves during a tick is still updated in it, and a new node waits for the next tick.
    a->Action = [&] {
        branch->RemoveChild(*b, true);
        branch->AddChildAt(MakeRef<Leaf>("c"), 0);
        a->Action = nullptr;
    };
    EXPECT_EQ(Tick(), "branch( Ear Nose a left branch end b below /a b /b ) ");
    EXPECT_EQ(Tick(), "branch( c /c Ear Nose a /a ) ");
    EXPECT_EQ(b->Parent(), nullptr);

    stage_.Dispose();
    EXPECT_EQ(a->Root(), nullptr);
    EXPECT_TRUE(a->IsDisposed());
}

TEST_F(MetaStageTest, ErrorsStayWhereTheyHappen) {
    const auto broken = stage_.AddObject(MakeRef<Leaf>("a"));
    stage_.AddObject(MakeRef<Leaf>("b"));
    EXPECT_EQ(stage_.AddObject(broken), nullptr) << "it keeps its place before b";
    broken->Fails = true;
    stage_.QueueTask([&] {
        stage_.QueueTask([] { tape += "later "; });
        throw Exception("task");
    });
    stage_.QueueTask([] { tape += "task "; });
    stage_.AddTimeDelayMS(50, [](const auto&) { throw Exception("timer"); });
    const Task<int> result = stage_.QueueTaskAsync([] { return 3; });
    const Task<> failure = stage_.QueueTaskAsync([] { throw Exception("nobody hears it"); });
    EXPECT_FALSE(result.IsCompleted());
    EXPECT_EQ(Tick(), "<task> task <timer> a <broken a> ");
    EXPECT_EQ(result.GetResult(), 3);
    EXPECT_THROW(failure.GetResult(), Exception);

    broken->Fails = false;
    EXPECT_EQ(Tick(), "later a /a b /b ");
    stage_.QueueTask([] { tape += "never "; });
    stage_.Dispose();
    EXPECT_EQ(Tick(), "");
}

TEST_F(MetaStageTest, AChildIsFreeAfterAnErrorToo) {
    auto branch = MakeRef<Branch>();
    const auto a = MakeRef<Leaf>("a");
    branch->AddChild(a);
    branch->OnRemoveChild.Add([](auto&, const auto&) { throw Exception("nobody may leave"); });
    EXPECT_THROW(branch->RemoveChild(*a, true), Exception);
    EXPECT_EQ(a->Parent(), nullptr);
    branch = nullptr;
    EXPECT_EQ(a->ObjectPool(), nullptr);
    EXPECT_NE(stage_.AddObject(a), nullptr);
    EXPECT_EQ(a->ObjectPool(), stage_.ObjectPool());
}

TEST_F(MetaStageTest, MapsHaveOneChildForEachKey) {
    const auto map = stage_.AddObject(MakeRef<MetaObjectMap<int, MetaObject>>());
    const auto a = MakeRef<Leaf>("a"), b = MakeRef<Leaf>("b");
    EXPECT_TRUE(map->AddChild(1, a));
    EXPECT_FALSE(map->AddChild(1, b));
    EXPECT_FALSE(map->AddChild(2, a));
    EXPECT_FALSE(map->ContainsChildKey(2));

    // A node cannot be added below itself. The attempt changes nothing.
    const auto inner = MakeRef<MetaObjectMap<int, MetaObject>>();
    EXPECT_TRUE(map->AddChild(3, inner));
    const auto top = MakeRef<MetaObjectMap<int, MetaObject>>();
    EXPECT_TRUE(top->AddChild(1, MakeRef<Leaf>("c")));
    EXPECT_TRUE(inner->AddChild(1, top));
    top->RemoveFromParent(false);
    const auto bottom = MakeRef<MetaObjectMap<int, MetaObject>>();
    EXPECT_TRUE(top->AddChild(2, bottom));
    EXPECT_THROW(bottom->AddChild(1, top), Exception);
    EXPECT_EQ(bottom->NumChildren(), 0);
    EXPECT_EQ(bottom->GetChild(1), nullptr);

    EXPECT_EQ(map->PutChild(1, b, true), a);
    EXPECT_TRUE(a->IsDisposed());
    EXPECT_EQ(map->GetChild(1), b);
    // The key is also free if the child leaves in another way.
    b->RemoveFromParent(false);
    EXPECT_FALSE(map->ContainsChildKey(1));
    Ref<MetaObject> found;
    EXPECT_TRUE(map->TryCreateOrGet(1, found, [&](int) { return b; }));
    EXPECT_FALSE(map->TryCreateOrGet(1, found, [](int) { return nullptr; }));
    EXPECT_EQ(found, b);
    EXPECT_EQ(map->TakeChild(1, false), b);
    EXPECT_EQ(map->TakeChild(1, false), nullptr);
}

}  // namespace
}  // namespace Varnis::Meta::Layout
