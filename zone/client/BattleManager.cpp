#include "zone/client/BattleManager.h"

#include "framework/reflect/ReflectionUtil.h"
#include "framework/voxel/terrain/VoxelWorldManager.h"
#include "gate/client/GateClientManager.h"
#include "zone/client/AreaModule.h"
#include "zone/client/ChannelModule.h"
#include "zone/client/GateBattle.h"
#include "zone/data/ZoneDataFactory.h"
#include "zone/replica/ZoneSlaveFactory.h"

namespace Gate::Client {

using Orbel::Data::ZoneDataFactory;
using Varnis::Game3D::Slave::ZoneSlaveFactory;
using Varnis::ReflectionUtil::CreateInterface;

namespace {

Ref<Orbel::Data::ZoneEditor::EditorTemplates>& CurrentRoot() {
    static auto& root = *new Ref<Orbel::Data::ZoneEditor::EditorTemplates>();
    return root;
}

Ref<Orbel::Data::BattleCodec>& CurrentCodec() {
    static auto& codec = *new Ref<Orbel::Data::BattleCodec>();
    return codec;
}

}  // namespace

std::function<Ref<GateBattle>(GateClient&, const Ref<ClientEnterZoneNotify>&)> BattleManager::CreateBattle =
    [](GateClient& client, const Ref<ClientEnterZoneNotify>& enter) {
        return Varnis::MakeRef<GateBattle>(client, enter);
    };

void BattleManager::Init() {
    using Config = GateClientConfig;
    // Also registers the classes that the configuration may name.
    ZoneDataFactory::Codec();
    if (!Config::BattleCodec.IsNullOrEmpty())
        ZoneDataFactory::SetCodec(CreateInterface<Varnis::IO::IExternalizableFactory>(Config::BattleCodec));
    if (!Config::BattleDataFactory.IsNullOrEmpty())
        ZoneDataFactory::SetFactory(CreateInterface<ZoneDataFactory>(Config::BattleDataFactory));
    if (!Config::BattleSlaveFactory.IsNullOrEmpty())
        ZoneSlaveFactory::SetFactory(CreateInterface<ZoneSlaveFactory>(Config::BattleSlaveFactory));
    // This class belongs to a library above this one. The program that uses it has to register it.
    if (!Config::BattleHostFactory.IsNullOrEmpty())
        Varnis::ReflectionUtil::CreateInstance(Config::BattleHostFactory);
    // The first call creates the manager.
    Varnis::Voxel::Data::VoxelWorldManager::Instance();
    CurrentRoot() = nullptr;
    CurrentCodec() = nullptr;
    ZoneSlaveFactory::GameEditorRoot = Config::BattleEditorDir;
    if (Config::BattleEditorDir.IsNullOrEmpty()) return;
    const auto root =
        ZoneDataFactory::Factory().CreateEditorTemplates(Config::BattleEditorDir.Str() + "/data", true);
    root->LoadAllTemplates();
    CurrentRoot() = root;
    CurrentCodec() = Varnis::MakeRef<Orbel::Data::BattleCodec>(root->Templates(), false);
}

void BattleManager::AddModules(GateClient& client) {
    client.AddModule(Varnis::MakeRef<AreaModule>(client));
    client.AddModule(Varnis::MakeRef<ChannelModule>(client));
}

const Ref<Orbel::Data::ZoneEditor::EditorTemplates>& BattleManager::DataRoot() {
    return CurrentRoot();
}

const Ref<Orbel::Data::BattleCodec>& BattleManager::Codec() {
    return CurrentCodec();
}

}  // namespace Gate::Client
