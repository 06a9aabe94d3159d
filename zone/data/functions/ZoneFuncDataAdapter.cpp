/*
 * Connects a function data manager to four events of a factory, so that function data follow the
 * templates through loading and saving. Loading the templates reads func_affect.xml and then the
 * tables; opening the editor reads the tables alone. During a save the manager goes through the
 * templates one by one, and after the save it gets them all together with the path of
 * func_affect.xml.
 */
#include "zone/data/functions/ZoneFuncDataAdapter.h"

#include "zone/data/root/EditorTemplates.h"

namespace Orbel::Data {

using ZoneEditor::EditorTemplates;
using ZoneEditor::EditorTemplatesData;

namespace {

// The local variable keeps the result alive, so that begin and end belong to the same container.
Varnis::FuncDataManager::FuncTemplates Sorted(const EditorTemplatesData& datas) {
    const auto all = datas.AllTemplates(true);
    return {all.begin(), all.end()};
}

}  // namespace

// Calls PersistCodec, so SetCodec has to come before this.
ZoneFuncDataAdapter::ZoneFuncDataAdapter(ZoneDataFactory& factory, Varnis::ILuaAdapter& luaAdapter,
                                         std::string luaDataSuffix)
    : luaFuncDataSuffix_(std::move(luaDataSuffix)),
      manager_(factory.PersistCodec(), MakeRef<Varnis::LuaTemplateLoader>(luaAdapter)) {}

void ZoneFuncDataAdapter::Add(ZoneDataFactory& factory, Varnis::ILuaAdapter& luaAdapter,
                              std::string luaDataSuffix) {
    // Each listener holds this reference, so the adapter lives as long as one of them does.
    const auto self = MakeRef<ZoneFuncDataAdapter>(factory, luaAdapter, std::move(luaDataSuffix));
    factory.OnInitPluginsData.Add([self](const EditorTemplates& data_root, Task<>&) {
        self->manager_.LoadAffects(data_root.DataRoot() + "/func_affect.xml");
        self->manager_.LoadAllTemplates(data_root.EditorRoot() + self->luaFuncDataSuffix_);
    });
    factory.OnEditorInit.Add([self](const std::filesystem::path& editor_root) {
        // The suffix is joined as plain text and has to bring its own separator: "/work/zone" and
        // "/func" give "/work/zone/func".
        self->manager_.LoadAllTemplates(std::filesystem::absolute(editor_root).string() +
                                        self->luaFuncDataSuffix_);
    });
    factory.OnEditorPluginSaved.Add(
        [self](const EditorTemplatesData& datas, const std::filesystem::path& data_root, bool) {
            self->manager_.SavingFromEditor(Sorted(datas), data_root.string() + "/func_affect.xml");
        });
    factory.OnEditorSaving.Add([self](const EditorTemplatesData& datas, const std::filesystem::path&, bool) {
        for (const auto& one : Sorted(datas)) self->manager_.FillFromFuncID(one);
    });
}

}  // namespace Orbel::Data
