#include <gtest/gtest.h>

#include "framework/core/util/Format.h"
#include "framework/io/codec/ObjectBytes.h"
#include "framework/reflect/xml/XmlObjects.h"
#include "tests/framework/core/base/ErrorOf.h"
#include "tests/framework/core/threading/RecordedLog.h"
#include "zone/data/ZoneDataFactory.h"
#include "zone/data/ZoneVariants.schema.h"
#include "zone/data/records/StateHelper.h"
#include "zone/data/records/ZoneMarks.h"
#include "zone/data/root/EditorTemplates.h"

namespace Orbel::Data {

using namespace Template;
using ZoneEditor::SceneData;
using ZoneEditor::TerrainData;

namespace {

template <class T>
Ref<T> FromXml(const std::string& xml) {
    return Varnis::XmlUtil::XmlTextToObject<Ref<T>>(xml);
}

std::vector<std::uint8_t> BytesOf(const Ref<Object>& object) {
    return IO::IOUtil::ObjectToBin(ZoneDataFactory::Factory().PersistCodec(), object);
}

std::string ErrorOfReading(const std::vector<std::uint8_t>& bytes) {
    return ErrorOf([&] { IO::IOUtil::BinToObjectAny(ZoneDataFactory::Factory().PersistCodec(), bytes); });
}

// Replaces the factory for one test.
class Variant {
public:
    explicit Variant(Ref<ZoneDataFactory> factory) { ZoneDataFactory::SetFactory(std::move(factory)); }
    ~Variant() { ZoneDataFactory::SetFactory(MakeRef<SimpleDataFactory>()); }
};

}  // namespace

TEST(ZoneRecords, TellWhatTheyAre) {
    const auto brush = (*MakeRef<Misc::TerrainDefinitionMap>()->Brushes)[2];
    auto flags = MakeRef<UnitActionData_StatusChange>();
    flags->IsNoneBlock = flags->IsInvisible = true;
    auto unit = MakeRef<UnitInfo>();
    unit->ID = 7;
    const std::pair<Value, const char*> texts[] = {
        {unit, "7-"},
        {brush, "[Safe] Safe : FF404040"},
        {flags, "霸体,隐身,"},
        {MakeRef<UnitActionData>(), "动作: f_idle (1000(毫秒))"},
        {MakeRef<Misc::LaunchSpell>(), "触发法术:0 数量:1"},
        {MakeRef<Misc::UnitAnimation>(), "单位动作数据"},
        {MakeRef<ItemPickable>(), ""},
        {MakeRef<SimpleUnitProperties>(), "Orbel.Data.SimpleUnitProperties"},
        {MakeRef<ZoneEditor::PlayerStartAbilityData>(), "玩家出生点"},
    };
    for (const auto& [record, text] : texts) EXPECT_EQ(record.ToString(), text);

    EXPECT_LT(UnitInventoryAbility().CompareTo(UnitDropItemAbility()), 0) << "by captions, not by ids";
    EXPECT_EQ(ColorValueAttribute::FromARGB(255, 300, -4, 128), static_cast<std::int32_t>(0xFFFF0080));
    EXPECT_EQ(ColorValueAttribute::FromARGB(1.0F, 0.5F, 0.0F, 2.0F), static_cast<std::int32_t>(0xFF7F00FF));
}

TEST(ZoneRecords, KeepAllFlagsOfABrush) {
    using Map = Misc::TerrainDefinitionMap;
    const auto brush = MakeRef<Map::MapBlockBrush>();
    brush->SetIsBlock(true);
    const auto read =
        Varnis::XmlUtil::XmlTextToObject<Ref<Map::MapBlockBrush>>(Varnis::XmlUtil::ObjectToXmlString(brush));
    EXPECT_EQ(read->Flag, Map::MapBlockBrushFlag::Walkable | Map::MapBlockBrushFlag::Block);
}

TEST(ZoneRecords, KeepThePropertiesOfTheVariant) {
    std::string tarvo;
    {
        const Variant variant(MakeRef<TarvoDataFactory>());
        const auto unit = MakeRef<UnitInfo>();
        EXPECT_EQ(unit->Properties.Cast<TarvoUnitProperties>()->STR, 22);
        tarvo = Varnis::XmlUtil::ObjectToXmlString(unit);
    }
    RecordedLog::Take();
    for (const std::string& xml :
         {tarvo, std::string("<root><Properties type=\"Nobody.Knows\"><STR>3</STR></Properties></root>")}) {
        const auto unit = FromXml<UnitInfo>(xml);
        EXPECT_NE(unit->Properties.As<SimpleUnitProperties>(), nullptr) << xml;
        EXPECT_NE(RecordedLog::Take().back().find("KeepPropertiesData"), std::string::npos);
    }
    EXPECT_EQ(FromXml<UnitInfo>("<root><Properties type=\"Orbel.Data.SimpleUnitProperties\"><STR>3</STR>"
                                "</Properties></root>")
                  ->Properties.Cast<SimpleUnitProperties>()
                  ->STR,
              3);
    EXPECT_THROW(ZoneDataFactory::Factory().CreateProperties(UnitEventTemplate()),
                 Varnis::NotSupportedException);
}

TEST(ZoneRecords, AGridKnowsItsCells) {
    ZoneInfo grid(3, 2, 2, 2, 5);
    std::int32_t flag = 0;
    EXPECT_TRUE(grid.TryGetFlagByPos(-1, 0, flag)) << "-0.5 lies in the first cell";
    for (const float x : {-2.0F, 6.0F, std::numeric_limits<float>::infinity(), std::nanf("")})
        EXPECT_FALSE(grid.TryGetFlagByPos(x, 0, flag)) << x;
    grid.PutFlag(2, 1, 5);
    EXPECT_EQ(grid.matrix, nullptr);
    grid.PutFlag(2, 1, 7);
    EXPECT_EQ(grid.GetFlag(2, 1), 7);
    EXPECT_EQ(grid.GetFlag(0, 0), 0) << "a new matrix begins with 0";
    EXPECT_THROW(grid.PutFlag(3, 0, 1), Varnis::IndexOutOfRangeException);

    const auto sent = MakeRef<ZoneInfo>(grid);
    auto bytes = BytesOf(sent);
    EXPECT_EQ(bytes.size(), 4 + 7 * 4 + 1 + 6 * 4u);
    const auto read = IO::IOUtil::BinToObject<ZoneInfo>(ZoneDataFactory::Factory().PersistCodec(), bytes);
    EXPECT_TRUE(std::ranges::equal(*read->matrix, *grid.matrix));
    // The file now has more columns than a zone may have.
    bytes[6] = bytes[7] = 0x7F;
    EXPECT_NE(ErrorOfReading(bytes).find("cannot have"), std::string::npos);
    EXPECT_THROW(ZoneInfo(4096, 4097, 1, 1, 0), Varnis::ArgumentException);
    EXPECT_THROW(ZoneInfo(0, 1 << 25, 1, 1, 0), Varnis::ArgumentException);
}

TEST(ZoneRecords, ATerrainIsTextAndGrid) {
    auto grid = MakeRef<ZoneInfo>(2, 2, 1, 1, 0);
    grid->PutFlag(1, 0, 1);
    grid->PutFlag(0, 1, 255);
    EXPECT_EQ(TerrainData::WriteMap(grid), "\n{0,1},\n{FF,0},\n");
    const std::pair<const char*, const char*> maps[] = {
        {"\r\n{ffffffff,},\r\n{,2},", "\n{FFFFFFFF,0},\n{0,2},\n"},
        {"\n{1,1},\n", "\n{1,1},\n{0,0},\n"},
        {"\n{1},{2,3", "\n{1,0},\n{0,0},\n"},
        {"", "\n{0,0},\n{0,0},\n"},
    };
    for (const auto& [text, expected] : maps) {
        const auto read = MakeRef<ZoneInfo>(2, 2, 1, 1, 0);
        TerrainData::ReadMap(*read, text);
        EXPECT_EQ(TerrainData::WriteMap(read), expected) << text;
    }
    EXPECT_THROW(TerrainData::ReadMap(*grid, "\n{0,x}"), Varnis::FormatException);

    // A large grid with only one flag has a short text.
    const auto plain = MakeRef<ZoneInfo>(4096, 4096, 1, 1, 255);
    const Text text = TerrainData::WriteMap(plain);
    EXPECT_EQ(text, "\n{*FF},\n");
    const auto read = MakeRef<ZoneInfo>(4096, 4096, 1, 1, 0);
    TerrainData::ReadMap(*read, text);
    EXPECT_EQ(read->GetFlag(4095, 4095), 255);
    EXPECT_EQ(TerrainData::WriteMap(read), text);
}

TEST(ZoneRecords, ASceneForClientsHasWhatTheyNeed) {
    const auto scene = MakeRef<SceneData>();
    scene->ID = 4;
    scene->Script = "secret";
    scene->Regions->Add(MakeRef<ZoneEditor::RegionData>());
    scene->Terrain->XCount = 3;
    IO::MemoryOutputStream output(ZoneDataFactory::Factory().PersistCodec());
    scene->WriteExternalByClient(output);
    IO::MemoryInputStream input(output.Buffer(), ZoneDataFactory::Factory().PersistCodec());
    input.Reset();
    const auto read = MakeRef<SceneData>();
    read->ReadExternalByClient(input);
    EXPECT_TRUE(input.GetStream()->Position() == input.GetStream()->Length());
    EXPECT_EQ(read->ID, 4);
    EXPECT_EQ(read->Regions->Count(), 1);
    EXPECT_TRUE(read->Script.IsNull());
    EXPECT_EQ(read->ZoneData()->XCount, 3);
    EXPECT_EQ(read->Terrain->TerrainTextData, "");
}

TEST(ZoneRecords, LevelsOfASceneFillThoseThatAreNotSet) {
    const auto scene = FromXml<SceneData>(
        "<root><DefaultUnitLevel>3</DefaultUnitLevel><Units><element><UnitLevel>7</UnitLevel></"
        "element><element/>"
        "<element><Name>Wolf</Name></element></Units></root>");
    const auto root = ZoneDataFactory::Factory().CreateEditorTemplates("nowhere", true);
    root->Templates().SyncSceneLevel(scene);
    EXPECT_EQ((*scene->Units)[0]->UnitLevel, 7);
    EXPECT_EQ((*scene->Units)[2]->UnitLevel, 3);
}

TEST(ZoneRecords, SpellsAndSkillsKnowTheirKind) {
    SpellTemplate spell;
    using enum SpellTemplate_MotionType;
    for (const auto kind : {Binding, BindingTarget, AOE_Binding, AOE_BindingTarget, Chain}) {
        spell.MType = kind;
        EXPECT_TRUE(spell.IsBinding());
        EXPECT_EQ(spell.IsLaunchSpellEventSyncPos(), kind == Chain);
    }
    spell.BodyShape = SpellTemplate::Shape::Circle;
    EXPECT_TRUE(spell.IsShapeStrip());
    EXPECT_FALSE(spell.IsShapeDistance());
    spell.BodyShape = SpellTemplate::Shape::LineToStart;
    EXPECT_FALSE(spell.IsShapeStrip());
    EXPECT_TRUE(spell.IsShapeDistance());

    SkillTemplate skill;
    EXPECT_EQ(skill.AttackAngle(), 0) << "a single target has none";
    skill.AttackShape->AShape = UnitActionData_AttackShape_Shape::Fan;
    EXPECT_EQ(skill.AttackAngle(), 0.3F);
    using namespace Misc::StateHelper;
    EXPECT_TRUE(IsControllable(Misc::UnitActionStatus::ClientCustom));
    EXPECT_FALSE(IsMoveable(Misc::UnitActionStatus::ClientCustom));
}

}  // namespace Orbel::Data
