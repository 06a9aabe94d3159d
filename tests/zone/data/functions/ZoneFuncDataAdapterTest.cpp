#include <gtest/gtest.h>

#include "framework/data/lua/LumoraLuaAdapter.h"
#include "tests/framework/core/stream/TempFolder.h"
#include "tests/framework/data/functions/Functions.h"
#include "zone/data/functions/ZoneFuncDataAdapter.h"
#include "zone/data/root/DataRootFiles.h"
#include "zone/data/root/EditorTemplates.h"

namespace Orbel::Data {

namespace {

// A variant whose templates take values from tables.
class WithTables : public SimpleDataFactory {
    void InitLuaFactory() override { ZoneFuncDataAdapter::Add(*this, lua_, "/func"); }

    Varnis::LumoraLuaAdapter lua_;
};

}  // namespace

TEST(ZoneFuncDataAdapter, TemplatesTakeTheirValuesFromTables) {
    const TempFolder folder;
    folder.Write("func/unit.xlsx/Unit.lua",
                 R"(return {_key_ = {"FuncID", "FuncLevel", ".HealthPoint"}, {"strong", 1, 900}})");
    ZoneDataFactory::SetFactory(MakeRef<WithTables>());
    const auto unit = MakeRef<Template::UnitInfo>();
    unit->ID = 1;
    unit->FuncID = Samples::Units::Table({Samples::Units::Function("strong", 1)});
    const auto path = folder / "data";
    std::vector<std::string> faults;
    auto datas = ZoneEditor::ReadDataRoot(path, faults);
    datas.Units.Add(1, unit);

    ZoneDataFactory::Factory().OnEditorInit(folder.Path());
    ZoneEditor::SaveDataRoot(datas, path, false);
    EXPECT_EQ(unit->HealthPoint, 900);

    const auto root = ZoneDataFactory::Factory().CreateEditorTemplates("file://" + path.string(), true);
    root->LoadAllTemplates();
    EXPECT_EQ(root->Templates().GetUnit(1)->HealthPoint, 900);
    const Varnis::FuncDataManager& functions = Varnis::FuncDataManager::Instance();
    EXPECT_NE(functions.GetTemplate("strong", 1), nullptr);
    EXPECT_NE(functions.GetAffectBinding("strong"), nullptr) << "func_affect.xml tells whom it reaches";
    ZoneDataFactory::SetFactory(MakeRef<SimpleDataFactory>());
}

}  // namespace Orbel::Data
