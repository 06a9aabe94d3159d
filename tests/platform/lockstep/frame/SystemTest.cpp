/*
 * Checks how systems hear of events and how assets, prototypes and maps become entities. Listener
 * writes each call it gets into a shared list of lines, and the tests compare that list with the
 * expected order. Signals go through the systems in list order and leave out disabled ones, while
 * Update gives each enabled system its turn. Failures and missing assets end up in the Lines of
 * the fixture instead of reaching the caller. Assets and the starting map are set up before Make
 * builds the frame.
 */
#include "platform/lockstep/prototypes/BuiltInPrototypes.h"
#include "tests/platform/lockstep/TestGame.h"

namespace Lockstep::Testing {
namespace {

using Lines = std::vector<std::string>;

// An interface that only this test knows and that derives from nothing, yet SignalListeners finds
// the systems that implement it.
class IKnock {
public:
    virtual ~IKnock() = default;
    virtual void OnKnock(Frame& frame, int strength) = 0;
};

// The name decides the behaviour: a alone reports components and switches off d when knocked, and
// b throws after it has written its line. The list is held by reference and must outlive the
// system.
class Listener : public SystemBase,
                 public IKnock,
                 public ISignalOnComponentAdded<Runner>,
                 public ISignalOnComponentRemoved<Runner>,
                 public ISignalOnPlayerConnected {
public:
    Listener(Lines& heard, char name, const SystemBase* parent = nullptr)
        : SystemBase(parent), heard_(heard), name_(1, name) {}

    void OnKnock(Frame& frame, int strength) override {
        heard_.push_back(name_ + " knock " + std::to_string(strength));
        // Changes only the copy of this listener; the later ones still hear the strength that was
        // raised.
        strength = 0;
        // Position 3 is d. It is switched off while the signal is under way and before its turn,
        // so it must not hear this knock.
        if (name_ == "a") frame.SetEnabled(**(frame.Systems().begin() + 3), false);
    }
    void OnAdded(FrameBase& frame, EntityRef entity, Runner* runner) override {
        if (name_ != "a") return;
        heard_.push_back("added " + std::to_string(runner->Skin) +
                         (frame.Has<Crate>(entity) ? " and crate" : ""));
    }
    // The runner can still be read here. When only the component goes, the entity still exists;
    // when the entity is destroyed, it no longer does.
    void OnRemoved(FrameBase& frame, EntityRef entity, Runner* runner) override {
        if (name_ != "a") return;
        heard_.push_back("removed " + std::to_string(runner->Skin) +
                         (frame.Exists(entity) ? "" : " with entity"));
    }
    void OnPlayerConnected(FrameBase&, int player) override {
        heard_.push_back(name_ + " player " + std::to_string(player));
        if (name_ == "b") throw std::runtime_error("no seat");
    }
    void Update(FrameBase&) override {
        heard_.push_back(name_);
        if (name_ == "b") throw std::runtime_error("broken");
    }

private:
    Lines& heard_;
    const std::string name_;
};

struct SystemsTest : testing::Test {
    SystemsTest() {
        std::vector<std::unique_ptr<SystemBase>> systems;
        systems.push_back(std::make_unique<Listener>(Heard, 'a'));
        systems.push_back(std::make_unique<Listener>(Heard, 'b'));
        // The parent is given as a plain pointer to b. It stays valid when the vector moves into
        // the list, since only the owning pointers move.
        systems.push_back(std::make_unique<Listener>(Heard, 'c', systems[1].get()));
        systems.push_back(std::make_unique<Listener>(Heard, 'd'));
        systems.push_back(std::make_unique<Listener>(Heard, 'e'));
        Test.emplace(SystemList(std::move(systems)));
    }
    // Hands over the lines and leaves the list empty, so each check sees only what came after the
    // one before.
    Lines Take() { return std::exchange(Heard, {}); }

    // Declared before Test and so destroyed after it, because the listeners inside the frame refer
    // to this list.
    Lines Heard;
    std::optional<FrameFixture> Test;
};

TEST_F(SystemsTest, SignalsReachWhoeverIsEnabledWhenItsTurnComes) {
    Frame& frame = **Test;
    const SignalListeners<IKnock> listeners(frame.Systems());
    listeners.Raise(frame, &IKnock::OnKnock, 5);
    EXPECT_EQ(Take(), (Lines{"a knock 5", "b knock 5", "c knock 5", "e knock 5"}));
    frame.SetEnabled(**(frame.Systems().begin() + 1), false);
    listeners.Raise(frame, &IKnock::OnKnock, 6);
    // Only b was switched off here, and c goes with it. The missing d is still disabled from the
    // first knock.
    EXPECT_EQ(Take(), (Lines{"a knock 6", "e knock 6"})) << "c has a parent that is disabled";
}

TEST_F(SystemsTest, FailuresCostOneSystemOrSignal) {
    Frame& frame = **Test;
    frame.BeginTick();
    frame.Update();
    // The exception of b is caught around its own Update, so c, d and e still run. With a signal
    // it is different: the listeners after b are not called.
    EXPECT_EQ(Take(), (Lines{"a", "b", "c", "d", "e"}));
    EXPECT_EQ(Test->Lines, Lines{"tick 1, Listener: broken"});
    frame.BuiltIn().OnPlayerConnected(4);
    EXPECT_EQ(Take(), (Lines{"a player 4", "b player 4"})) << "the signal ends where it fails";
    EXPECT_EQ(Test->Lines.back(), "tick 1, Listener: no seat");
}

TEST_F(SystemsTest, ComponentsAreAnnouncedWhenTheirEntityIsComplete) {
    Frame& frame = **Test;
    auto prototype = std::make_shared<EntityPrototype>();
    // The runner comes first in the prototype, yet its announcement already finds the crate. The
    // signals are therefore sent once all components are in place.
    prototype->Components = std::make_unique<Components>(RunnerPrototype(3), CratePrototype(1));
    const AssetRef<EntityPrototype> ref{Test->Assets.Add(prototype, "Runner|EntityPrototype")};
    const EntityRef entity = frame.Create(ref);
    EXPECT_EQ(frame.Get<Crate>(entity).Neighbour, entity) << "an entity on its own is number 1";
    // The runner is already there, so this only replaces its value: no signal is sent, and the
    // removal that follows reports skin 4.
    frame.Set(entity, Runner{0, 4, {}, {}, 0});
    frame.Remove<Runner>(entity);
    frame.Add(entity, Runner{0, 5, {}, {}, 0});
    frame.Destroy(entity);
    EXPECT_EQ(Take(),
              (Lines{"added 3 and crate", "removed 4", "added 5 and crate", "removed 5 with entity"}));
    // A reference to no prototype gives no entity and does not throw.
    EXPECT_FALSE(frame.Create(AssetRef<EntityPrototype>{}));
}

TEST(PlayerConnections, AreAnnouncedWhenTheyChange) {
    Lines heard;
    std::vector<std::unique_ptr<SystemBase>> systems;
    // Stands before the listener, so the connection is heard before the listener's own Update in
    // the same tick.
    systems.push_back(std::make_unique<PlayerConnectedSystem>());
    systems.push_back(std::make_unique<Listener>(heard, 'a'));
    FrameFixture test(SystemList(std::move(systems)));
    const auto tick = [&](std::initializer_list<bool> changes) {
        test->BeginTick();
        for (const bool connected : changes) test->ReportConnection(4, connected);
        test->Update();
        return std::exchange(heard, {});
    };
    EXPECT_EQ(tick({true}), (Lines{"a player 4", "a"}));
    EXPECT_EQ(tick({true}), Lines{"a"});
    // The last report alone would look like no change from the tick before. The false in between
    // must be remembered for the player to be announced again.
    EXPECT_EQ(tick({false, true}), (Lines{"a player 4", "a"})) << "who comes back at once was away";
}

// Gives a crate to each runner.
class Supplier : public SystemBase,
                 public ISignalOnComponentAdded<Runner>,
                 public ISignalOnComponentAdded<Crate> {
public:
    // Adds a component in the middle of an announcement, while the entity is still being created
    // from the map. That crate must be announced by this Add or by the creation, but not by both.
    void OnAdded(FrameBase& frame, EntityRef entity, Runner*) override { frame.Add<Crate>(entity); }
    void OnAdded(FrameBase&, EntityRef, Crate*) override { ++Crates; }
    int Crates = 0;
};

TEST(Components, OfAListenerAreAnnouncedOnce) {
    std::vector<std::unique_ptr<SystemBase>> systems;
    systems.push_back(std::make_unique<Supplier>());
    // Taken before the list is moved away; the system itself stays where it is, so its counter can
    // be read afterwards.
    const Supplier& supplier = static_cast<const Supplier&>(*systems[0]);
    FrameFixture test(SystemList(std::move(systems)));
    auto map = std::make_shared<MapAsset>();
    for (int i = 0; i < 2; ++i) map->Entities.push_back(std::make_unique<Components>(RunnerPrototype(i)));
    test.Start.Map.Id = test.Assets.Add(map, "Map/Test");
    test.Make();
    test->CreateMapEntities();
    EXPECT_EQ(test->Count<Crate>(), 2);
    EXPECT_EQ(supplier.Crates, 2);
}

TEST(MapEntities, NameEachOther) {
    FrameFixture test;
    auto map = std::make_shared<MapAsset>();
    // The number names a map entity, counted from 1, and 0 names none. This crate points at an
    // entity that comes later in the map, so all entities must exist before the components are
    // filled in.
    map->Entities.push_back(std::make_unique<Components>(CratePrototype(2)));
    Transform3D_Prototype transform;
    transform.Position = {1, 2, 3};
    transform.Rotation = {0, 90, 0};
    map->Entities.push_back(std::make_unique<Components>(CratePrototype(0), transform));
    // Two crates for one entity: the first names entity 4 of three and is reported, then the
    // second takes its place and points at entity 1.
    map->Entities.push_back(std::make_unique<Components>(CratePrototype(4), CratePrototype(1)));
    test.Start.Map.Id = test.Assets.Add(map, "Map/Test");
    test.Make();
    test->CreateMapEntities();
    std::vector<std::pair<int, EntityRef>> crates;
    for (const auto [entity, crate] : test->Walk<Crate>())
        crates.emplace_back(test->Get<MapEntityLink>(entity).MapEntity, crate->Neighbour);
    const Transform3D& second = test->Get<Transform3D>({1, 1});
    EXPECT_EQ(second.Position, (FixedVector3{1, 2, 3}));
    // A turn of 90 degrees about Y brings forward onto right. The comparison leaves room for
    // rounding in the fixed-point numbers.
    EXPECT_GT(FixedVector3::Dot(second.Forward(), FixedVector3::Right), Fixed(99) / 100);
    // MapEntity counts from 0 while the messages count from 1, so link 2 is the entity 3 in the
    // lines below.
    EXPECT_EQ(crates, (std::vector<std::pair<int, EntityRef>>{{0, {1, 1}}, {1, {}}, {2, {0, 1}}}));
    EXPECT_EQ(test.Lines, (Lines{"Map/Test entity 3: there is no map entity 4",
                                 "Map/Test entity 3: a component took the place of an earlier one"}));
}

TEST(Assets, AreFoundByIdAndPathAndKind) {
    FrameFixture test;
    const AssetGuid note = test.Assets.Add(std::make_shared<Note>(), "Notes/One");
    const AssetGuid dynamic = test.Dynamic->Add(std::make_shared<Note>(), "Notes/Two");
    EXPECT_EQ(note.ToString(), "[6D4996C6A077D33D]") << "the same on every machine";
    EXPECT_EQ(dynamic.ToString(), "[8000000000000001]");
    EXPECT_NE(test->FindAsset<Note>(note), nullptr);
    EXPECT_NE(test->FindAsset<Note>(dynamic), nullptr);
    EXPECT_NE(test->FindAsset<Note>("Notes/One"), nullptr);
    EXPECT_NE(test->FindAsset<Note>("Notes/Two", DatabaseKind::Both), nullptr);
    EXPECT_EQ(test->FindAsset<Note>(AssetGuid{}), nullptr);
    EXPECT_EQ(test.Lines, Lines{}) << "none is no mistake";

    // Without a kind, a path is looked up only among the static assets, so the dynamic note is not
    // found. This and the next three calls each return null and leave one line.
    EXPECT_EQ(test->FindAsset<Note>("Notes/Two"), nullptr);
    EXPECT_EQ(test->FindAsset<MapAsset>("Notes/One", DatabaseKind::Both), nullptr);
    EXPECT_EQ(test->FindAsset<MapAsset>(dynamic), nullptr);
    EXPECT_EQ(test->FindAsset<Note>(AssetGuid{0xAB}), nullptr);
    EXPECT_EQ(test.Lines, (Lines{"there is no asset Notes/Two, a Note, in database 1",
                                 "the asset Notes/One of the match should be a MapAsset and is a Note",
                                 "the asset [8000000000000001] should be a MapAsset and is a Note",
                                 "there is no asset [00000000000000AB], a Note"}));
    // A path can be taken once. Without a path the static database has nothing to make an id from
    // and refuses, whereas the dynamic one counts up.
    EXPECT_THROW(test.Assets.Add(std::make_shared<Note>(), "Notes/One"), std::invalid_argument);
    EXPECT_THROW(test.Assets.Add(std::make_shared<Note>()), std::invalid_argument);
}

}  // namespace
}  // namespace Lockstep::Testing
