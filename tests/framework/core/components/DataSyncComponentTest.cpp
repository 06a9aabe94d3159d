#include <gtest/gtest.h>

#include "framework/core/components/DataSyncComponentExt.h"
#include "tests/framework/core/components/Described.h"

using namespace Varnis;
using namespace Varnis::Components;
using namespace Varnis::Components::DataSyncComponentExt;

namespace {

template <int Tag>
const AttributeList& Tagged() {
    static const AttributeList attributes{MakeRef<ComponentTagAttribute>(Tag, "of a test")};
    return attributes;
}

class Synced : public Described<Synced, IDataSyncComponent> {
public:
    static constexpr auto FullName = "Synced";
    using IDataSyncComponent::SetEnableSyncableFields;
    // The numbers of the received fields that were accepted, in order.
    std::string Received;

protected:
    bool IsOverrideFieldFromRemote(int index, const Value&) override { return index < 10; }
    void OnFieldChangedFromRemote(int index) override { Received += std::to_string(index) + " "; }
};

struct Untagged : Described<Untagged, Synced> {
    static constexpr auto FullName = "Untagged";
};
struct Flight : Described<Flight, Synced> {
    static constexpr auto FullName = "Flight";
    static constexpr auto Attributes = Tagged<1>;
};
struct Glide : Described<Glide, Flight> {
    static constexpr auto FullName = "Glide";
    // Has no attributes itself, so it inherits the tag of its base class.
    static constexpr auto Attributes = nullptr;
};
struct Dive : Described<Dive, Synced> {
    static constexpr auto FullName = "Dive";
    static constexpr auto Attributes = Tagged<3>;
};
struct BadlyTagged : Described<BadlyTagged, Synced> {
    static constexpr auto FullName = "BadlyTagged";
    static constexpr auto Attributes = Tagged<-2>;
};
// A component without fields to synchronise.
struct Plain : Described<Plain, IComponent> {
    static constexpr auto FullName = "Plain";
    static constexpr auto Attributes = Tagged<7>;
    void Disposing() override {}
};

class DataSyncComponentTest : public testing::Test {
protected:
    DataSyncComponentTest() {
        received_.SetField(0, 10);
        received_.SetField(2, 12);
        received_.SetField(11, 21);
    }

    ComponentCollection<IComponent> components_;
    BitSetFields received_;
};

}  // namespace

TEST_F(DataSyncComponentTest, TagComesFromTheClass) {
    EXPECT_EQ(1, Flight().Tag());
    EXPECT_EQ(1, Glide().Tag());
    EXPECT_EQ(-1, Untagged().Tag());
    EXPECT_THROW(BadlyTagged().Tag(), ArgumentException);

    EXPECT_FALSE(Untagged().EnableSyncableFields());
    Flight flight;
    EXPECT_TRUE(flight.EnableSyncableFields());
    flight.SetEnableSyncableFields(false);
    EXPECT_FALSE(flight.EnableSyncableFields());
}

TEST_F(DataSyncComponentTest, ReceivedFieldsGoToTheComponentWithTheTag) {
    components_.AddComponent(MakeRef<Plain>());
    const auto flight = components_.AddComponent(MakeRef<Flight>());
    const auto dive = components_.AddComponent(MakeRef<Dive>());

    SyncComponentFields(components_, 3, received_, false, true);
    EXPECT_EQ("", flight->Received);
    EXPECT_EQ("0 2 ", dive->Received);
    EXPECT_EQ(12, dive->SyncableFields()->GetField<int>(2));
    EXPECT_FALSE(dive->SyncableFields()->Flush()) << "what was received is not sent back";

    SyncComponentFields(components_, 1, received_, false, false);
    EXPECT_TRUE(flight->SyncableFields()->Flush());

    SyncComponentFields(components_, 7, received_, false, true);
    EXPECT_THROW(SyncComponentFields(components_, -1, received_, false, true), ArgumentException);
    EXPECT_EQ("0 2 ", dive->Received);
}

TEST_F(DataSyncComponentTest, MissingComponentIsCreatedFromItsTag) {
    SyncComponentFields(components_, 3, received_, true, true);
    EXPECT_EQ(0, components_.Count()) << "no class is registered yet";

    components_.RegisterComponentTag<Dive>();
    components_.RegisterComponentTag<Untagged>();
    components_.RegisterComponentTag(TypeOf<Plain>());
    EXPECT_EQ(&TypeOf<Dive>(), components_.GetRegistryComponentType(3));
    EXPECT_EQ(nullptr, components_.GetRegistryComponentType(-1));

    std::string receivedWhenAdded = "not added";
    components_.OnAdded.Add(
        [&](const Ref<IComponent>& component) { receivedWhenAdded = component.Cast<Synced>()->Received; });
    SyncComponentFields(components_, 3, received_, true, true);
    EXPECT_EQ("", receivedWhenAdded);
    const auto dive = components_.GetComponentAs<Dive>(false);
    EXPECT_EQ("0 2 ", dive->Received);

    SyncComponentFields(components_, 3, received_, true, true);
    EXPECT_EQ("0 2 0 2 ", dive->Received) << "a present component gets the fields once";

    SyncComponentFields(components_, 7, received_, true, true);
    EXPECT_EQ(1, components_.Count()) << "a component without fields is not created";
}

TEST_F(DataSyncComponentTest, CollectsAndResendsTheFieldsOfAll) {
    const auto flight = components_.AddComponent(MakeRef<Flight>());
    const auto dive = components_.AddComponent(MakeRef<Dive>());
    components_.AddComponent(MakeRef<Plain>());
    components_.AddComponent(MakeRef<Untagged>())->MergerFields(received_, true);
    dive->SyncableFields()->SetField(0, "pending");
    EXPECT_FALSE(CollectComponentsFields(components_)) << "pending fields do not count";

    dive->SyncableFields()->Flush();
    flight->MergerFields(received_, true);
    flight->SetEnableSyncableFields(false);
    const auto fields = CollectComponentsFields(components_);
    EXPECT_EQ(1, fields->Count());
    EXPECT_EQ(dive->SyncableFields(), fields->Get(3));

    flight->SetEnableSyncableFields(true);
    components_.AddComponent(MakeRef<Glide>())->MergerFields(received_, true);
    EXPECT_THROW(CollectComponentsFields(components_), DuplicateKeyException);

    ForceSyncAllComponentFields(components_);
    const Ref<BitSetFields> again = flight->SyncableFields()->Flush();
    EXPECT_TRUE(again->ExistsField(0) && again->ExistsField(2));
    EXPECT_TRUE(dive->SyncableFields()->Flush());
}
