#include <gtest/gtest.h>

#include "framework/archive/MPQFileSystem.h"
#include "framework/archive/packer/Packer.h"
#include "framework/core/await/AwaiterManager.h"
#include "framework/core/threading/TaskExt.h"
#include "framework/core/threading/ThreadPool.h"
#include "framework/io/DefaultResourceLoader.h"
#include "platform/engine/Application.h"
#include "tests/framework/core/base/ErrorOf.h"
#include "tests/framework/core/stream/TempFolder.h"
#include "tests/framework/core/threading/RecordedLog.h"
#include "tests/zone/data/Filled.h"
#include "zone/data/ZoneDataFactory.h"
#include "zone/data/root/DataRootFiles.h"
#include "zone/data/root/EditorTemplates.h"

namespace Orbel::Data::ZoneEditor {

namespace {

using Template::UnitInfo;
using Texts = std::vector<std::string>;

Ref<EditorTemplates> Open(const std::string& root, bool client = true) {
    return ZoneDataFactory::Factory().CreateEditorTemplates(root, client);
}

class EditorTemplatesTest : public testing::Test {
protected:
    EditorTemplatesTest() { RecordedLog::Take(); }

    std::string Root() const { return "file://" + folder.Path().string(); }

    // Writes the file of a unit.
    void WriteUnit(int id, const std::string& content) const {
        folder.Write("units/" + std::to_string(id) + ".xml",
                     "<root><ID>" + std::to_string(id) + "</ID>" + content + "</root>");
        folder.Write("units/dir.list",
                     folder.Read("units/dir.list") + "some/place;" + std::to_string(id) + " \r\n");
    }

    const TempFolder folder;
};

// All loaded data as texts.
Texts TextsOf(const EditorTemplatesData& datas) {
    Texts texts = {Varnis::XmlUtil::ObjectToXmlString(datas.DefaultConfig)};
    for (const auto& one : datas.AllTemplates(true)) texts.push_back(Varnis::XmlUtil::ObjectToXmlString(one));
    return texts;
}

Texts LoadAll(const std::string& path, bool async) {
    const auto root = Open(path, false);
    if (async) {
        Varnis::TaskExt::WaitForResult(root->LoadAllTemplatesAsync());
        return TextsOf({root->Templates(), Varnis::TaskExt::WaitForResult(root->LoadAllScenesAsync())});
    }
    root->LoadAllTemplates();
    return TextsOf({root->Templates(), root->LoadAllScenes()});
}

}  // namespace

TEST_F(EditorTemplatesTest, EveryRoadGivesTheSame) {
    EditorTemplatesData datas;
    EditorTemplatesData::ForEachMap(datas, [](auto& map) {
        using One = typename std::remove_cvref_t<decltype(map)>::ValueType::Element;
        for (const int id : {1, 30}) {
            const auto one = Filled::Make(TypeOf<One>()).template As<Ref<One>>();
            one->ID = id;
            map.Add(id, one);
        }
    });
    // A twin does not contain these settings, so this scene must stay XML.
    datas.Scenes[1]->OverrideConfig = MakeRef<Template::Config>();
    datas.Scenes[30]->OverrideConfig = nullptr;
    datas.DefaultConfig = Filled::Make(TypeOf<Template::Config>()).As<Ref<Template::Config>>();
    datas.ExtCFG = ZoneDataFactory::Factory().CreateCommonCFG();
    datas.DefaultTerrainDefinitions = MakeRef<Misc::TerrainDefinitionMap>();
    datas.DefaultUnitActionDefinitions = MakeRef<Misc::UnitActionDefinitionMap>();
    const TempFolder release;
    folder.Write("units/2.xml.bin", "a unit that was deleted");
    SaveDataRoot(datas, folder.Path(), true);
    EXPECT_FALSE(std::filesystem::exists(folder / "units/2.xml.bin"));
    EXPECT_TRUE(std::filesystem::exists(folder / "scenes/30.xml.bin"));
    EXPECT_FALSE(std::filesystem::exists(folder / "scenes/1.xml.bin"));

    const auto files = MakeRef<Varnis::MPQ::MPQFileSystem>();
    for (const auto& archive : Varnis::MPQ::Pack(folder.Path(), release.Path()))
        files->LoadMPQ((release / archive.Name).string());
    IO::DefaultResourceLoader::SetMPQ(files);
    const Texts texts = LoadAll(Root(), false);
    EXPECT_EQ(texts.size(), 17u);
    for (const bool twins : {true, false}) {
        EditorTemplates::DEFAULT_LOAD_FROM_BIN = twins;
        for (const std::string& root : {Root(), std::string("mpq://")})
            for (const bool async : {false, true})
                EXPECT_TRUE(LoadAll(root, async) == texts) << root << async << twins;
    }
    EditorTemplates::DEFAULT_LOAD_FROM_BIN = true;
    const auto config = Open("mpq://")->LoadXMLFromDataRootAsync<Template::Config>("config.xml");
    EXPECT_EQ(Varnis::XmlUtil::ObjectToXmlString(Varnis::TaskExt::WaitForResult(config)), texts[0]);
    IO::DefaultResourceLoader::SetMPQ(nullptr);
    Texts faults;
    EXPECT_TRUE(TextsOf(ReadDataRoot(folder.Path(), faults)) == texts);
    EXPECT_EQ(faults, Texts{});
}

// Data that were not read are lost when the data root is saved.
TEST_F(EditorTemplatesTest, ToolsHearOfAllThatCannotBeRead) {
    folder.Write("config.xml", "<root><SYSTEM_FPS>20</SYSTEM_FPS>");
    folder.Write("units/1.xml", "<root><ID>1</ID><Nmae>Wolf</Nmae></root>");
    folder.Write(
        "units/2.xml",
        "<root><ID>2</ID><Abilities><element type=\"Orbel.Data.Template.UnitInfo\"/></Abilities></root>");
    folder.Write("units/3.xml", "<root><ID>1</ID></root>");
    folder.Write("units/wolf.xml", "<root><ID>7</ID></root>");
    Texts faults;
    EXPECT_TRUE(ReadDataRoot(folder.Path(), faults).Units.ContainsKey(7));
    ASSERT_EQ(faults.size(), 5u);
    for (const auto& [index, part] :
         {std::pair(0, "config.xml"), {1, "Nmae"}, {2, "2.xml"}, {3, "the id 1"}, {4, "the id 7"}})
        EXPECT_NE(faults[index].find(part), std::string::npos) << faults[index];
}

// Designers make a new template by copying another one.
TEST_F(EditorTemplatesTest, ACopyGetsSerialNumbersOfItsOwn) {
    for (const char* const id : {"1", "2"})
        folder.Write(std::string("units/") + id + ".xml",
                     std::string("<root><ID>") + id +
                         "</ID><Abilities><element type=\"Orbel.Data.Template.UnitSkillAbility\">"
                         "<BaseSkillID><mSN>7</mSN></BaseSkillID></element></Abilities></root>");
    Texts faults;
    auto datas = ReadDataRoot(folder.Path(), faults);
    EXPECT_EQ(faults, Texts{});
    ASSERT_EQ(FindFaults(datas, folder.Path(), folder.Path()).size(), 1u);
    SaveDataRoot(datas, folder.Path(), false);
    EXPECT_EQ(FindFaults(datas, folder.Path(), folder.Path()), Texts{});
    const auto root = Open(Root());
    root->LoadAllTemplates();
    EXPECT_EQ(root->Templates().AllUnits().Count(), 2);
}

TEST_F(EditorTemplatesTest, NothingThereIsNoError) {
    const auto root = Open(Root() + "/nowhere");
    root->LoadAllTemplates();
    EXPECT_EQ(root->Templates().TemplatesCount(), 0);
    EXPECT_EQ(root->Templates().DefaultConfig->SYSTEM_FPS, 30);
    EXPECT_TRUE(root->LoadAllScenes().empty());
    EXPECT_EQ(RecordedLog::Take(), Texts{});
}

TEST_F(EditorTemplatesTest, EachStepCanBeTakenAlone) {
    WriteUnit(1, "<Name>Wolf</Name>");
    folder.Write("units/1.old", "<root><ID>1</ID></root>");
    folder.Write("ver.md5", "abc\r\nmore");
    const std::string former = Root() + "/units/1.old";
    const auto check = [&](const auto& list, const auto& load, const auto& version) {
        const auto root = Open(Root());
        const Texts files = list(*root);
        ASSERT_EQ(files, Texts{Root() + "/units/1.xml"});
        EXPECT_FALSE(load(*root, former));
        const Ref<UnitInfo> wolf = load(*root, files[0]);
        ASSERT_TRUE(wolf);
        EXPECT_EQ(root->Templates().AllUnits().Get(1), wolf);
        EXPECT_EQ(version(*root), "abc\r\nmore");
        EXPECT_EQ(root->Templates().ResourceVersion, "abc");
    };
    check([](auto& root) { return root.LoadList("/units"); },
          [](auto& root, auto& file) { return root.template LoadTemplateData<UnitInfo>(file); },
          [](auto& root) { return root.LoadResVersion(); });
    using Varnis::TaskExt::WaitForResult;
    check([](auto& root) { return WaitForResult(root.LoadListAsync("/units")); },
          [](auto& root, auto& file) {
              return WaitForResult(root.template LoadTemplateDataAsync<UnitInfo>(file));
          },
          [](auto& root) { return WaitForResult(root.LoadResVersionAsync()); });
}

TEST_F(EditorTemplatesTest, ABrokenFileCostsItsOwnTemplate) {
    WriteUnit(1, "<Name>Wolf</Name>");
    WriteUnit(2, "<Name>");
    WriteUnit(3, "<HealthPoint>7</HealthPoint>");
    const auto root = Open(Root());
    root->LoadAllTemplates();
    EXPECT_EQ(root->Templates().AllUnits().Count(), 2);
    EXPECT_EQ(root->Templates().GetUnit(3)->HealthPoint, 7);
    const Texts log = RecordedLog::Take();
    ASSERT_EQ(log.size(), 2u);
    for (const std::string& line : log) EXPECT_NE(line.find("/units/2.xml"), std::string::npos) << line;
}

TEST_F(EditorTemplatesTest, WhatIsThereTwiceEndsTheLoadBehindAllKinds) {
    WriteUnit(1, "");
    folder.Write("units/2.xml", "<root><ID>1</ID></root>");
    folder.Write("units/dir.list", ";1\n;2\n");
    folder.Write("items/5.xml", "<root><ID>5</ID></root>");
    folder.Write("items/dir.list", "food;5\nno entry\n");
    const auto root = Open(Root());
    const std::string error = ErrorOf([&] { root->LoadAllTemplates(); });
    for (const char* const part : {"/units/2.xml", "Orbel.Data.Template.UnitInfo", "the id 1"})
        EXPECT_NE(error.find(part), std::string::npos) << error;
    EXPECT_NE(root->Templates().AllItems().Get(5), nullptr);
    EXPECT_EQ(root->Templates().AllUnits().Count(), 1);

    folder.Write("items/5.xml.bin", "no twin");
    folder.Write("units/dir.list", "");
    EXPECT_NE(ErrorOf([&] { Open(Root())->LoadAllTemplates(); }).find("/items/5.xml.bin"), std::string::npos);
}

// The main thread blocks meanwhile.
TEST_F(EditorTemplatesTest, ListenersCanLoadMoreOnOtherThreads) {
    const Engine::Application application;
    Global::Common::CoroutineAwaiter::AwaiterManager::Instance();
    const auto load = [&](const std::function<void()>& more) {
        const Varnis::Subscription listener =
            ZoneDataFactory::Factory().OnInitPluginsData.Subscribe([&](EditorTemplates&, Task<>& task) {
                task = Varnis::ThreadPool::RunAfter(std::chrono::milliseconds(20), more);
            });
        Open(Root())->LoadAllTemplates();
    };
    bool isLoaded = false;
    load([&] { isLoaded = true; });
    EXPECT_TRUE(isLoaded);
    EXPECT_EQ(ErrorOf([&] { load([] { throw Varnis::Exception("lost"); }); }), "lost");
}

TEST_F(EditorTemplatesTest, AClonedSceneHasItsOwnSettings) {
    folder.Write("scenes/1.xml",
                 "<root><ID>1</ID><OverrideConfig><SYSTEM_FPS>7</SYSTEM_FPS></OverrideConfig></root>");
    const auto root = Open(Root());
    const auto scene = root->LoadScene(1, true, false, false), clone = root->LoadScene(1, false, false, true);
    ASSERT_TRUE(clone->OverrideConfig);
    EXPECT_EQ(clone->OverrideConfig->SYSTEM_FPS, 7);
    EXPECT_NE(clone->OverrideConfig, scene->OverrideConfig);
}

TEST_F(EditorTemplatesTest, ErrorsOfListsNameTheEntry) {
    folder.Write("scenes/1.xml", "<root><ID>1</ID></root>");
    folder.Write("scenes/2.xml", "<root><ID>1</ID></root>");
    const std::pair<const char*, const char*> cases[] = {
        {";1\n;market\n", "market"}, {";1\n;3\n", "scenes/3.xml"}, {";1\n;2\n", "scenes/2.xml"}};
    for (const auto& [list, entry] : cases) {
        folder.Write("scenes/dir.list", list);
        const std::string error = ErrorOf([&] { Open(Root())->CacheAllScenes(); });
        EXPECT_NE(error.find(entry), std::string::npos) << error;
    }
}

TEST_F(EditorTemplatesTest, ASceneCanBeReadAgain) {
    const auto scene = [](int id, int number) {
        return "<root><ID>" + std::to_string(id) +
               "</ID><Regions><element><Name>Gate</Name><Abilities><element "
               "type=\"Orbel.Data.ZoneEditor.SpawnUnitAbilityData\"><SpawnEffect><mSN>" +
               std::to_string(number) +
               "</mSN></SpawnEffect></element></Abilities></element></Regions></root>";
    };
    folder.Write("scenes/1.xml", scene(1, 7));
    folder.Write("scenes/2.xml", scene(2, 7));
    folder.Write("scenes/3.xml", scene(3, 0));
    folder.Write("scenes/4.xml", scene(4, 0));
    const auto root = Open(Root());
    for (const int id : {1, 3, 4, 1}) EXPECT_EQ(root->LoadScene(id, false, true, false)->ID, id);
    EXPECT_NE(root->Templates().GetSnData<ISNData>(7), nullptr);
    EXPECT_EQ(root->Templates().GetSnData<ISNData>(0), nullptr);
    EXPECT_NE(ErrorOf([&] { root->LoadScene(2, false, true, false); }).find("SerialNumber 7"),
              std::string::npos);

    const auto cached = root->LoadScene(3, true, false, false);
    EXPECT_EQ(root->LoadScene(3, false, true, false), cached);
    EXPECT_NE(root->LoadScene(3, false, false, true), cached);
}

}  // namespace Orbel::Data::ZoneEditor
