#include "client/modules/LocalDataModule.h"
#include "client/modules/LocalLogInfo.h"
#include "client/modules/LogModule.h"
#include "platform/engine/Application.h"
#include "tests/client/modules/ClientFixture.h"
#include "tests/tables/sheets/TableFolder.h"

using namespace Varnis;

namespace Kavra::Client {
namespace {

// What a module writes to this device.
class LocalModulesThreads : public ClientFixture {
protected:
    ~LocalModulesThreads() override { client_->Dispose(); }

    const KavraClientManager manager_{"en"};
    const Ref<KavraClient> client_ = manager_.CreateClient();
};

struct Entry {
    std::string FileName;
    std::string Text;
    std::string Format() const { return Text; }
};

TEST_F(LocalModulesThreads, ClubLogsKeepTheNewest) {
    Modules::LocalLogInfo log;
    for (int i = 1; i <= 31; ++i) {
        auto info = MakeRef<Modules::ClubOperationInfo>();
        info->PlayerName = std::to_string(i);
        info->Type = Data::Info::ClubOperateType::Exit;
        info->OperationTime = DateTime(2026, 12, 24);
        log.Log(info);
    }
    const std::string text = log.Format();
    EXPECT_TRUE(text.starts_with(R"([{"Type":5,"PlayerName":"2","OperationTime":"2026-12-24T00:00:00"},)"))
        << text;
    EXPECT_EQ(log.List->Count(), 30);
}

TEST_F(LocalModulesThreads, LogsAreWrittenOrTheFailureIs) {
    folder_.Write("logs/old.log", "a long old text");
    folder_.Write("logs/taken.log/file", "");
    const auto logs = client_->AddModule(MakeRef<Modules::LogModule>(*client_));
    logs->Init(folder_ / "logs");
    RecordedLog::Take();
    const std::string names[] = {"", "../out", "..", "a/b", "a\\b", "a\nb", std::string("a\0b", 3), "taken"};
    for (const std::string& name : names) logs->Log(Entry{name, "lost"});
    logs->Log(Entry{"old", "one "});
    logs->Log(Entry{"昵称", "x"});
    logs->Log(Entry{"old", "two"});
    client_->Dispose();
    EXPECT_EQ(folder_.Read("logs/old.log"), "one two");
    EXPECT_EQ(folder_.Read("logs/昵称.log"), "x");
    EXPECT_EQ(folder_.Names(), "/lang/logs/serverlist.xml");
    int errors = 0;
    for (const std::string& entry : RecordedLog::Take()) errors += entry.starts_with("ERROR");
    EXPECT_EQ(errors, static_cast<int>(std::size(names)));
}

class LocalDataModuleTest : public LocalModulesThreads {
protected:
    using Module = Engine::LocalDataModule;
    using enum Data::SettingTypeEnum;

    // The game starts again.
    void Restart() {
        application_.reset();
        application_.emplace(::Engine::Application::Settings{.persistentData = folder_ / "persistent"});
        module_ = MakeRef<Module>(*client_);
    }
    std::string Stored() const { return folder_.Read("persistent/preferences.txt"); }

    std::optional<::Engine::Application> application_;
    Ref<Module> module_;
};

TEST_F(LocalDataModuleTest, SettingsStay) {
    Restart();
    EXPECT_EQ(module_->GetSettingValue(GraphicsQuality), 2);
    EXPECT_EQ(module_->GetSettingValue(GameFrameRate), 0);
    EXPECT_EQ(module_->GetSettingValue(SoundEffect), 1);
    EXPECT_EQ(module_->GetSettingValue(Max), 1);
    module_->SaveSetting({{SoundEffect, 1.005f}, {Max, 3}});
    EXPECT_EQ(Stored(), "");
    // What is drawn before the first choice depends on the machine, so the default is a choice, too.
    module_->SaveSetting({{GameFrameRate, 0}});
    EXPECT_TRUE(Module::HasChosen(GameFrameRate));
    module_->SaveSetting({{SoundEffect, 0.7f}, {Data::SettingTypeEnum(0), 5}});
    EXPECT_NE(Stored().find("setting_SoundEffect\t"), std::string::npos);
    EXPECT_NE(Stored().find("setting_0\t"), std::string::npos);
    Restart();
    EXPECT_EQ(module_->GetSettingValue(SoundEffect), 0.7f);
    EXPECT_EQ(module_->GetSettingValue(Data::SettingTypeEnum(0)), 5);

    Module::SavingData("ACCOUNT", "ann");
    Module::SavingData("times", 3);
    EXPECT_EQ(Module::LoadData<std::string>("ACCOUNT"), "ann");
    EXPECT_EQ(Module::LoadData<std::int32_t>("times"), 3);
    EXPECT_EQ(Module::LoadData<float>("nothing"), 0);
}

TEST_F(LocalDataModuleTest, PhrasesStayInThePlayersOrder) {
    TableFolder tables;
    tables.Write("RaceChat.xlsx/RaceChat", "'Id', 'Type', 'IsDefault'",
                 "[8] = {8, 0, 1}, [3] = {3, 0, 1}, [4] = {4, 1, 1}, [5] = {5, 0, 0}");
    const Data::GameDataManager rows(nullptr, tables.Root(), false);
    using Ids = std::vector<std::int32_t>;
    Restart();
    EXPECT_EQ(module_->LoadQuickChat(), (Ids{8, 3}));
    module_->SaveQuickChat({4, 2});
    module_->SaveQuickChat(module_->LoadQuickChat());
    EXPECT_EQ(Module::LoadData<std::string>("quickChat"), "[4,2]");
    Restart();
    EXPECT_EQ(module_->LoadQuickChat(), (Ids{4, 2}));
    module_->SaveQuickChat({});
    EXPECT_EQ(module_->LoadQuickChat(), (Ids{8, 3}));
    for (const char* const other : {"{}", "[1,\"2\"]", "[99999999999]", "7"}) {
        Module::SavingData("quickChat", other);
        EXPECT_EQ(MakeRef<Module>(*client_)->LoadQuickChat(), (Ids{8, 3})) << other;
    }
}

}  // namespace
}  // namespace Kavra::Client
