/*
 * Tests the text files under data/battle, from which maps, entities and other assets are read.
 * Reading gives a database of assets, which the tests write back as text, send through a bit
 * stream or load into a running frame. Wrong text has to give an error with file, line and path of
 * the field. The last test fills a field of each kind in each component, so that one forgotten by
 * reader or writer is noticed.
 */
#include <filesystem>
#include <gtest/gtest.h>

#include "framework/core/base/DepthLimit.h"
#include "framework/io/Resource.h"
#include "platform/lockstep/physics/Physics3D.h"
#include "platform/lockstep/systems/BuiltInSystems.h"
#include "simulation/model/BattleAssets.schema.h"
#include "simulation/model/BehaviourTrees.schema.h"
#include "simulation/model/assets/Map.h"
#include "simulation/model/prototypes/FlatEntityPrototypeContainer.h"
#include "simulation/model/text/AssetKinds.h"
#include "simulation/model/text/BattleData.h"
#include "simulation/model/text/EntityText.h"
#include "tests/framework/core/base/ErrorOf.h"
#include "tests/simulation/model/BattleFrame.h"

namespace Simulation {
namespace {

using Lockstep::AssetBase;

// Loads the data on first use and shares it among the tests. The database is never deleted, so it
// outlives whatever still refers to it at exit. The path is relative, so the tests have to run in
// the folder that holds data.
const Lockstep::AssetDatabase& Data() {
    static const Lockstep::AssetDatabase& assets =
        *new Lockstep::AssetDatabase(LoadBattleData("data/battle"));
    return assets;
}

// The error for a file with this text, which is added to those of the data root.
std::string ErrorIn(const std::string& path, const std::string& text) {
    // The loaded assets are written back to text in memory, so the added file can refer to real
    // assets or clash with them, and nothing on the disk changes.
    std::vector<BattleFile> files;
    for (const auto& [id, asset] : Data().All()) files.push_back(WriteBattleFile(*asset, Data()));
    files.push_back({path, text});
    return ErrorOf([&] { ReadBattleData("data/battle", files); });
}

TEST(BattleData, FilesAreWrittenAsTheyWereRead) {
    EXPECT_FALSE(Data().All().empty());
    // The text has to match to the character, so the files must be kept in the layout that the
    // writer produces; other spacing fails here even if it means the same.
    for (const auto& [id, asset] : Data().All()) {
        const BattleFile file = WriteBattleFile(*asset, Data());
        // Cuts at the first underscore or dot, so Map/X_2.map gives Map/X. If there is a course of
        // that name, no text file exists for the map to be compared with.
        const std::string map = file.Path.substr(0, file.Path.find_first_of("_."));
        if (std::filesystem::exists("data/battle/" + map + ".course")) continue;  // put together from pieces
        EXPECT_EQ(file.Text, Varnis::IO::Resource::LoadAllText("data/battle/" + file.Path).View())
            << file.Path;
    }
}

TEST(BattleData, TheDigestTellsDataApart) {
    const std::vector<BattleFile> files{{"Map/A.map", "One"}, {"Map/B.map", "Two"}};
    // The order of the files does not count, but a single letter does, and so does the path a text
    // stands under: swapping the two texts gives another digest.
    EXPECT_EQ(DigestOf(files), DigestOf({files[1], files[0]}));
    EXPECT_NE(DigestOf(files), DigestOf({files[0], {"Map/B.map", "Twp"}}));
    EXPECT_NE(DigestOf(files), DigestOf({{"Map/A.map", "Two"}, {"Map/B.map", "One"}}));
    EXPECT_EQ(Data().Digest, DigestOf(LoadBattleFiles("data/battle")));
}

TEST(BattleData, EntitiesStandInTheirOrderAndKnowEachOther) {
    const auto* const map = dynamic_cast<const Map*>(Data().Find("battle/Map/Meadow/Meadow"));
    ASSERT_TRUE(map);
    // Turns a name into the number that a MapEntityId holds: its place in Names, counted from 1.
    // Entities runs in parallel, so number 1 is Entities[0].
    const auto place = [&](const char* name) {
        return static_cast<int>(std::ranges::find(map->Names, name) - map->Names.begin()) + 1;
    };
    EXPECT_EQ(place("Start"), 1);
    const auto& start = dynamic_cast<const FlatEntityPrototypeContainer&>(*map->Entities[0]);
    ASSERT_EQ(start.BotPaths.size(), 1u);
    EXPECT_EQ(start.BotPaths[0].Paths.at(0).NextEntity.Value, place("Jetty"));

    const auto* const prototype = dynamic_cast<const Lockstep::EntityPrototype*>(
        Data().Find("battle/Character/PlayerCharacter|EntityPrototype"));
    ASSERT_TRUE(prototype);
    const auto& role = dynamic_cast<const FlatEntityPrototypeContainer&>(*prototype->Components).Role.at(0);
    const auto* const config = dynamic_cast<const RoleConfig*>(Data().Find(role.Config.Id));
    ASSERT_TRUE(config);
    EXPECT_EQ(config->runSpeed, 6);
    EXPECT_EQ(config->shapeConfig.bodyHitDown.Kind, Lockstep::ShapeKind3D::Sphere);
    EXPECT_TRUE(dynamic_cast<const CharacterController3DConfig*>(Data().Find(Lockstep::AssetGuid{4})));
}

TEST(BattleData, AMapBecomesTheEntitiesOfAFrame) {
    RuntimeConfig config;
    config.Map.Id = Data().Find("battle/Map/Meadow/Meadow")->Guid;
    std::vector<std::unique_ptr<Lockstep::SystemBase>> systems;
    systems.push_back(std::make_unique<Lockstep::EntityPrototypeSystem>());
    Testing::BattleFrame frame(std::move(systems), config);
    // The frame gets a database of its own, in which the Guid taken from Data() has to hold as
    // well. It must be in place before InitializeSystems, where the entities of the map are
    // created.
    frame.Assets = LoadBattleData("data/battle");
    frame->InitializeSystems();
    EXPECT_EQ(frame.Lines, std::vector<std::string>());

    const auto [ferry, move] = *frame->Walk<ItemMove>().begin();
    const auto [jetty, script] = *frame->Walk<ActionCtrlComponent>().begin();
    // The jetty was created first, yet its script, checked below, refers to the ferry. So a
    // reference may point to an entity that comes later in the map.
    EXPECT_LT(jetty, ferry);
    EXPECT_EQ(move->startDelay, -1);
    EXPECT_EQ(frame->Get<Lockstep::Transform3D>(ferry).Position, Lockstep::FixedVector3(4, 0, 20));
    const auto* const normal = script->type.TryGet<ActionCtrl_Normal>();
    ASSERT_TRUE(normal);
    const auto actions = frame->Heap().Resolve(normal->actions);
    ASSERT_EQ(actions.Count(), 1);
    EXPECT_EQ(actions[0].As<Action_Move>().entityData.entity, ferry);

    // Queries find the ground of the map, and its name.
    const Lockstep::Physics3D& physics = frame->Physics();
    const int layers = 1 << 4;
    // A line from 2 above the ground to 2 below meets it at height 0. This hit leads to a static
    // collider and its name, while the one over the ferry further down gives an entity.
    const auto hit = physics.CastLine({0, 2, 5}, {0, -2, 5}, layers);
    ASSERT_TRUE(hit);
    EXPECT_EQ(hit->Point.Y, 0);
    EXPECT_EQ(physics.FindStatic(hit->StaticCollider)->Name, "Start");
    EXPECT_EQ(physics.CastLine({4, 2, 20}, {4, -2, 20}, layers).value().Entity, ferry);
}

TEST(BattleData, NestedObjectsThatAreLeftOutHaveTheirDefaults) {
    const Lockstep::AssetDatabase assets = ReadBattleData(
        "data/battle",
        {{"A.map", "Stone:\n  ItemRollStone:\n    birthCD: 2\n"}, {"B.asset", "RoleConfig:\n"}});
    const auto& stone = dynamic_cast<const FlatEntityPrototypeContainer&>(
        *dynamic_cast<const Map&>(*assets.Find("battle/A")).Entities[0]);
    // The text above does not mention itemMove, nor the next one rush, and both still have to be
    // there with default values.
    EXPECT_TRUE(stone.ItemRollStone.at(0).itemMove.moves.empty());
    EXPECT_EQ(dynamic_cast<const RoleConfig&>(*assets.Find("battle/B")).rush.speed, 0);
}

TEST(BattleData, ErrorsNameThePlace) {
    const struct {
        const char* file;
        const char* text;
        const char* error;
    } cases[] = {
        {"A.map", "Gate:\n  Itemmove:\n", "2: Gate.Itemmove: there is no such component"},
        {"A.map", "Gate:\n  ItemMove:\n    lop: true\n", "3: Gate.ItemMove.lop: there is no such field"},
        {"A.map", "Gate:\n  ItemMove:\n    awake: true\n", "3: Gate.ItemMove.awake: there is no such field"},
        {"A.map", "Gate:\n  ItemMove:\n    moves:\n      - time: 1\n      - time: soon\n",
         "5: Gate.ItemMove.moves[1].time: \"soon\" is no number"},
        {"A.map", "Gate:\n  ItemMove:\n    moveEndCallbackEnum: 1\n",
         "3: Gate.ItemMove.moveEndCallbackEnum: there is no MoveEndCallbackEnum \"1\""},
        {"A.map", "Gate:\n  ItemFollow:\n    targetEntity: Gat\n",
         "3: Gate.ItemFollow.targetEntity: there is no entity \"Gat\""},
        {"A.entity", "Role:\n  Config: Character/Nobody\n",
         "2: Role.Config: there is no asset \"Character/Nobody\""},
        {"A.entity", "Role:\n  Config: Character/Skills\n",
         "2: Role.Config: \"Character/Skills\" is a SkillConfig, not a RoleConfig"},
        {"A.asset", "CharacterController3DConfig:\n  Layers: ground, Ground\n",
         "2: CharacterController3DConfig.Layers: there is no layer \"Ground\""},
        {"A.map", "StaticColliders:\n  - Name: \"Slide\"\n    Layer: ice\n",
         "3: StaticColliders[0].Layer: there is no layer \"ice\""},
        {"A.map", "Gate:\nStaticColliders:\n  Slide:\n", "3: StaticColliders[0]: items begin with \"- \""},
        {"A.entity", "ActionComponent:\n  actions:\n    - MOVE:\n",
         "3: ActionComponent.actions[0].MOVE: there is no such member"},
        {"A.entity", "GoalArea:\n  id: 1\n  id: 2\n", "3: GoalArea.id: this stands already in line 2"},
        {"A.entity", "Transform3D:\n  Position: 1 2\n",
         "2: Transform3D.Position: \"1 2\" is no row of 3 numbers"},
        {"A.entity", "Transform3D:\n  Position:\n", "2: Transform3D.Position: there is no value"},
        {"A.entity", "GoalArea: 5\n", "1: GoalArea: the fields have to stand on lines of their own"},
        {"A.entity", "GoalArea:\n    id: 1\n", "2: this line belongs to none, so it stands too deep"},
        {"A.entity", "GoalArea:\n\tid: 1\n", "2: lines begin with spaces, not with tabs"},
        {"A.map", "Gate:\n\nGate:\n", "3: Gate: this stands already in line 1"},
        {"A.map", "none:\n", "1: none: no field could name this entity"},
        {"A.asset", "RollConfig:\n", "1: there is no kind of asset \"RollConfig\""},
        {"A.txt", "", "1: this is neither a map, a course, a piece, an entity nor an asset"},
        {"Map/Meadow/Meadow.asset", "GroundConfig:\n", "1: another file holds an asset of this name"},
    };
    for (const auto& one : cases)
        EXPECT_EQ(ErrorIn(one.file, one.text), "data/battle/" + std::string(one.file) + ":" + one.error);
}

TEST(BattleData, EveryAssetTravels) {
    const Testing::BareBattle game(".");
    for (const auto& [id, asset] : Data().All()) {
        const AssetBase& original = *asset;
        if (!AssetKind::Find(typeid(original))) continue;
        Lockstep::BitStream written;
        std::shared_ptr<AssetBase> sent = asset, read;
        game.SerializeAsset(written, sent);
        const std::vector<std::uint8_t> bytes = written.ToBytes();
        Lockstep::BitStream stream(bytes);
        game.SerializeAsset(stream, read);
        // Both assets are written below under the same Guid, so that the texts can differ by their
        // contents alone.
        read->Guid = id;
        EXPECT_EQ(WriteBattleFile(*read, Data()).Text, WriteBattleFile(original, Data()).Text);

        // A piece of any length, from nothing to one byte less than the whole, has to throw
        // instead of giving a half-read asset.
        for (std::size_t size = 0; size < bytes.size(); ++size) {
            Lockstep::BitStream cut(std::span(bytes).first(size));
            // Emptying read first keeps an attempt from starting with the asset of the one before.
            EXPECT_THROW(game.SerializeAsset(cut, read = nullptr), std::exception);
        }
    }
}

TEST(BattleData, TreesNestOnlySoDeep) {
    const Testing::BareBattle game(".");
    for (const int depth : {Varnis::DepthLimit, Varnis::DepthLimit + 1}) {
        auto tree = std::make_shared<BehaviourTree>();
        TreeNode* node = &tree->Root;
        // The root is level 1, so a chain of depth - 1 children makes depth levels. Each list of
        // children gets a single element, so it does not grow again and the pointer stays valid.
        for (int i = 1; i < depth; ++i) node = &node->Children.emplace_back();
        node->Leaf.Rush_BTL().CurTime = "Time";
        std::shared_ptr<AssetBase> sent = tree, read;
        Lockstep::BitStream written;
        if (depth > Varnis::DepthLimit) {
            // One level too many is refused while writing, before there are bytes to send.
            EXPECT_THROW(game.SerializeAsset(written, sent), std::invalid_argument);
            continue;
        }
        game.SerializeAsset(written, sent);
        const std::vector<std::uint8_t> bytes = written.ToBytes();
        Lockstep::BitStream stream(bytes);
        game.SerializeAsset(stream, read);
        const TreeNode* last = &dynamic_cast<const BehaviourTree&>(*read).Root;
        while (!last->Children.empty()) last = last->Children.data();
        EXPECT_EQ(last->Leaf.TryGet<Rush_BTL>()->CurTime, "Time");
    }
}

TEST(BattleData, TaskConditionsTakeTheNumbersOfTheirTypes) {
    const Lockstep::AssetDatabase assets = ReadBattleData(
        "data/battle", {{"Tasks.asset",
                         "GMainTaskConfig:\n  mainTasks:\n    - Rank:\n        minRank: 3\n"
                         "    - UseItem:\n        itemType: Trampoline\n        minCount: 2\n"}});
    const auto& tasks = dynamic_cast<const GMainTaskConfig&>(*assets.Find("battle/Tasks")).mainTasks;
    ASSERT_EQ(tasks.size(), 2u);
    // The number of the selected member is taken as a GTaskType, so the members of the union have
    // to carry the numbers of the enum.
    EXPECT_EQ(static_cast<GTaskType>(tasks[0].Field()), GTaskType::Rank);
    EXPECT_EQ(static_cast<GTaskType>(tasks[1].Field()), GTaskType::UseItem);
    EXPECT_EQ(tasks[1].As<GTC_UseItem>().itemType, GTaskItemType::Trampoline);
}

TEST(BattleData, AMissingFolderIsAnError) {
    EXPECT_EQ(ErrorOf([] { LoadBattleData("data/nowhere"); }), "there is no folder data/nowhere");
}

// Gives every field a value that a new object does not have.
struct Filler {
    // Counts the values filled in, to be compared with those found in the written text.
    int Values = 0;
    // Goes up with each union and picks its member, so that unions met one after the other show
    // different ones.
    int Members = 0;

    void Fill(bool& value) { value = true, ++Values; }
    void Fill(std::uint8_t& value) { value = 200, ++Values; }
    void Fill(std::int32_t& value) { value = -3, ++Values; }
    // The step nearest to 0.1, as 0.1 * 65536 = 6553.6. Its text has to lead back to exactly this
    // raw number.
    void Fill(Lockstep::Fixed& value) { value = Lockstep::Fixed::FromRaw(6554), ++Values; }
    void Fill(Lockstep::FixedVector2& value) { value = {1, -2}, ++Values; }
    void Fill(Lockstep::FixedVector3& value) { value = {1, -2, Lockstep::Fixed::Half}, ++Values; }
    void Fill(Lockstep::FixedQuaternion& value) { value = {1, 0, 0, 0}, ++Values; }
    void Fill(Lockstep::BlackboardKey& value) { value = "Some time", ++Values; }
    void Fill(Lockstep::BlackboardValue& value) { value = Lockstep::FixedVector2(1, -2), ++Values; }
    // Layer 1 here and entity 2 below need names in the TextNames of the test: ground and second.
    void Fill(Lockstep::Layer3D& value) { value = {1}, ++Values; }
    void Fill(MapEntityId& value) { value.Value = 2, ++Values; }
    template <class T>
    void Fill(Lockstep::AssetRef<T>& value) {
        // The last asset of a fitting kind stays. If there is none, the reference remains empty
        // and is not counted, as no value is expected in the text.
        for (const auto& [id, asset] : Data().All())
            if (dynamic_cast<const T*>(asset.get())) value.Id = id;
        Values += value ? 1 : 0;
    }
    template <class T>
    void Fill(std::vector<T>& list) {
        // Several elements let a list of unions show more than one of their members.
        for (int i = 0; i < 7; ++i) Fill(list.emplace_back());
    }
    template <class T>
    requires std::is_enum_v<T>
    void Fill(T& value) { value = static_cast<T>(Varnis::TypeOf<T>().Members().back().Number), ++Values; }
    template <class T>
    void Fill(T& object) {
        // A union gets one member: a first pass counts them, Members picks one in turn, and the
        // second pass names it in _field_used_ and fills it. With Members at 4 and three members,
        // 4 % 3 picks the one at place 1. If the object is no union, its fields are filled one
        // after the other.
        int members = 0, member = 0;
        if constexpr (IsUnion<T>) VisitFields(object, [&](std::string_view, const auto&) { ++members; });
        const int chosen = members > 0 ? Members++ % members : 0;
        VisitFields(object, [&](std::string_view name, auto& field) {
            if constexpr (IsUnion<T>) {
                if (member++ != chosen) return;
                object._field_used_ = MemberTag(name);
            }
            Fill(field);
        });
    }
};

int CountValues(const std::vector<TextNode>& nodes) {
    // Counts what Filler counts, but in the text. A list written on one line counts by its items,
    // as Filler counts elements; a node without a value adds just what its parts hold.
    int count = 0;
    for (const TextNode& node : nodes)
        count += (node.Value.empty() ? 0 : static_cast<int>(SplitList(node.Value).size())) +
                 CountValues(node.Parts);
    return count;
}

TEST(BattleData, CarriesEveryFieldOfEveryComponent) {
    FlatEntityPrototypeContainer entity;
    Filler filler;
    VisitFields(entity, [&](std::string_view, auto& prototypes) { filler.Fill(prototypes.emplace_back()); });
    const TextNames names{Data(), "battle/", {"Default", "ground"}, {"first", "second"}};
    const std::string text = ToText(WriteEntity(FieldWriter(names), entity));
    // A field that the writer leaves out makes this count smaller than the number of values filled
    // in.
    EXPECT_EQ(CountValues(Varnis::ReadNodes("", text)), filler.Values);

    FieldReader reader("entity", names);
    const auto again = ReadEntity(reader, Varnis::ReadNodes("", text));
    // What the reader loses or changes shows as a difference when its result is written a second
    // time.
    EXPECT_EQ(ToText(WriteEntity(FieldWriter(names), *again)), text);
}

}  // namespace
}  // namespace Simulation
