#include "zone/client/BattleManager.h"

#include "framework/reflect/ReflectionUtil.h"
#include "framework/voxel/terrain/VoxelWorldManager.h"
#include "gate/client/GateClientManager.h"
#include "zone/data/ZoneDataFactory.h"

namespace Gate::Client {

using Orbel::Data::ZoneDataFactory;
using Varnis::Ref;
using Varnis::ReflectionUtil::CreateInterface;

namespace {

Ref<Orbel::Data::ZoneEditor::EditorTemplates>& CurrentRoot() {
    static auto& root = *new Ref<Orbel::Data::ZoneEditor::EditorTemplates>();
    return root;
}

}  // namespace

void BattleManager::Init() {
    using Config = GateClientConfig;
    // Also makes the classes known that the configuration may name.
    ZoneDataFactory::Codec();
    if (!Config::BattleCodec.IsNullOrEmpty())
        ZoneDataFactory::SetCodec(CreateInterface<Varnis::IO::IExternalizableFactory>(Config::BattleCodec));
    if (!Config::BattleDataFactory.IsNullOrEmpty())
        ZoneDataFactory::SetFactory(CreateInterface<ZoneDataFactory>(Config::BattleDataFactory));
    // Makes it at the first call.
    Varnis::Voxel::Data::VoxelWorldManager::Instance();
    CurrentRoot() = nullptr;
    if (Config::BattleEditorDir.IsNullOrEmpty()) return;
    const auto root =
        ZoneDataFactory::Factory().CreateEditorTemplates(Config::BattleEditorDir.Str() + "/data", true);
    root->LoadAllTemplates();
    CurrentRoot() = root;
}

const Ref<Orbel::Data::ZoneEditor::EditorTemplates>& BattleManager::DataRoot() {
    return CurrentRoot();
}

}  // namespace Gate::Client
