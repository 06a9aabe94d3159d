#include "client/modules/LoginModule.h"
#include "framework/archive/MPQFileSystem.h"
#include "framework/archive/packer/Packer.h"
#include "framework/engine/PathIndexer.h"
#include "framework/io/DefaultResourceLoader.h"
#include "platform/engine/Application.h"
#include "tests/client/modules/ClientFixture.h"
#include "tests/framework/core/base/ErrorOf.h"
#include "tests/tables/sheets/TableFolder.h"

using namespace Varnis;
using Kavra::Data::GameDataManager;

namespace Kavra::Client {
namespace {

class KavraClientManagerTest : public ClientFixture {};

TEST_F(KavraClientManagerTest, StartsWithTheWholeGame) {
    const auto archives = MakeRef<MPQ::MPQFileSystem>();
    for (const MPQ::PackedArchive& archive : MPQ::Pack("data", folder_ / "release"))
        archives->LoadMPQ((folder_ / "release" / archive.Name).string());
    using enum ::Engine::Platform;
    for (const auto platform : {WindowsPlayer, Android}) {
        IO::DefaultResourceLoader::SetMPQ(platform == Android ? archives : nullptr);
        const ::Engine::Application application({.platform = platform, .data = "tests/client/modules"});
        Engine::PathIndexer::IsInit = false;
        Engine::PathIndexer::Init(platform == Android);
        ConfigureGateClient();
        const KavraClientManager manager("zh_cn");
        EXPECT_NE(manager.ServerList->GetServer("1"), nullptr);
        EXPECT_EQ(manager.DataCenter, manager.DataManager->DataCenter());
        EXPECT_EQ(&GameDataManager::Instance(), manager.DataManager.get());
        EXPECT_GT(manager.DataManager->ItemTemplates.Count(), 0);

        const Ref<KavraClient> client = manager.CreateClient();
        // The order counts: modules may use those before them.
        std::string modules;
        client->ForEachModules([&](auto& module) {
            const std::string name = Demangle(typeid(module).name());
            modules += name.substr(name.rfind(':') + 1, name.size() - name.rfind(':') - 7) + " ";
        });
        EXPECT_EQ(
            modules,
            "Event Login Mail Character Avatar Bag Store Battle Club Rank Team GameTeam Match Race Gacha "
            "Activity Task Achievement Chat Invite Player Friend RedPoint Skill StoryMode SimulationTrain "
            "GameData GameMatch Guide PrixGame FightAudio ");
        client->Dispose();
    }
    IO::DefaultResourceLoader::SetMPQ(nullptr);
}

TEST_F(KavraClientManagerTest, BadDataLeavesTheManagerBefore) {
    TableFolder tables;
    Config::DataRootDir = tables.Root();
    const KavraClientManager before("en");
    const auto expectBefore = [&] {
        EXPECT_EQ(&Gate::Client::GateClientManager::Instance(), &before);
        EXPECT_EQ(&GameDataManager::Instance(), before.DataManager.get());
        EXPECT_EQ(GameDataManager::Lang("hat"), "Hat");
    };
    folder_.Write("lang/zh_cn/lang.properties", "hat = 帽子");
    const auto start = [](const char* language) { return ErrorOf([&] { KavraClientManager{language}; }); };
    EXPECT_EQ(start("xx"), "语言类型不存在: xx");
    expectBefore();
    const struct {
        const char *sheet, *good, *bad;
    } cases[] = {
        {"Item.xlsx/Item", "[7] = {7}", "[7] = {'seven'}"},
        {"Location.xlsx/City", "", "[7] = {'seven'}"},
    };
    for (const auto& test : cases) {
        tables.Write(test.sheet, "'Id'", test.bad);
        const std::string error = start("zh_cn");
        EXPECT_NE(error.find(test.sheet), std::string::npos) << error;
        EXPECT_NE(error.find("entry=7 "), std::string::npos) << error;
        expectBefore();
        tables.Write(test.sheet, "'Id'", test.good);
    }
    EXPECT_EQ(start("zh_cn"), "no error");
    EXPECT_EQ(&GameDataManager::Instance(), before.DataManager.get());
}

}  // namespace
}  // namespace Kavra::Client
