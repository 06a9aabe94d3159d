#include "zone/data/ZoneDataFactory.h"

#include <utility>

#include "framework/core/log/LazyLogger.h"
#include "framework/core/types/Generated.h"
#include "framework/core/types/TypeRegistry.h"
#include "framework/core/util/Format.h"
#include "framework/data/DataAssembly.h"
#include "framework/io/IOAssembly.h"
#include "framework/io/codec/WarpExternalizableFactory.h"
#include "framework/reflect/xml/XmlSerializer.h"
#include "framework/scripts/ScriptsAssembly.h"
#include "zone/data/All.schema.h"
#include "zone/data/ZoneDataAssembly.h"
#include "zone/data/graph/WayPointAstar.h"
#include "zone/data/root/EditorTemplates.h"

namespace Orbel::Data {

using namespace Varnis;
using namespace Orbel::Data::Template;

namespace {

Log::Logger& Log() {
    static auto& log = *new Log::LazyLogger("ZoneDataFactory");
    return log;
}

Ref<ZoneDataFactory>& Current() {
    static auto& factory = *new Ref<ZoneDataFactory>();
    return factory;
}

ZoneDataFactory::Codecs& CurrentCodec() {
    static auto& codec = *new ZoneDataFactory::Codecs(MakeRef<ZoneTypes>());
    return codec;
}

const ZoneDataFactory::Codecs& Wrapped(ZoneDataFactory::Codecs& wrapper, bool useVLQ) {
    if (wrapper == nullptr) {
        const auto made = MakeRef<IO::WarpExternalizableFactory>(ZoneDataFactory::Codec());
        made->SetUseVLQ(useVLQ);
        wrapper = made;
    }
    return wrapper;
}

// Makes the properties of a variant for this kind of owner.
template <class Scene, class Unit, class Item, class Skill, class Spell, class Buff, class Aura, class Attack,
          class Effect>
Ref<IPropertiesData> PropertiesFor(const IPropertiesOwner& owner) {
    struct Kind {
        const TypeInfo& owner;
        Ref<IPropertiesData> (*make)();
    };
    static const Kind kinds[] = {
        {TypeOf<ZoneEditor::SceneData>(), []() -> Ref<IPropertiesData> { return MakeRef<Scene>(); }},
        {TypeOf<UnitInfo>(), []() -> Ref<IPropertiesData> { return MakeRef<Unit>(); }},
        {TypeOf<ItemTemplate>(), []() -> Ref<IPropertiesData> { return MakeRef<Item>(); }},
        {TypeOf<SkillTemplate>(), []() -> Ref<IPropertiesData> { return MakeRef<Skill>(); }},
        {TypeOf<SpellTemplate>(), []() -> Ref<IPropertiesData> { return MakeRef<Spell>(); }},
        {TypeOf<BuffTemplate>(), []() -> Ref<IPropertiesData> { return MakeRef<Buff>(); }},
        {TypeOf<AuraTemplate>(), []() -> Ref<IPropertiesData> { return MakeRef<Aura>(); }},
        {TypeOf<Misc::AttackProp>(), []() -> Ref<IPropertiesData> { return MakeRef<Attack>(); }},
        {TypeOf<Misc::LaunchEffect>(), []() -> Ref<IPropertiesData> { return MakeRef<Effect>(); }},
    };
    for (const TypeInfo* type = &dynamic_cast<const Object&>(owner).GetType(); type != nullptr;
         type = type->Base())
        for (const Kind& kind : kinds)
            if (kind.owner == *type) return kind.make();
    throw NotSupportedException("Not implemented: properties of a " +
                                dynamic_cast<const Object&>(owner).GetType().FullName());
}

// Decodes the properties of an owner. If they are broken or belong to another variant, the owner keeps the
// properties that it has.
bool KeepProperties(XmlSerializer& ser, const pugi::xml_node& element, const Value& owner,
                    const MemberKey& field, Value& data) {
    // This is called for every member in every XML file, so the quick comparison of names comes first.
    if (field.Member == nullptr || field.Member->Name != "Properties" ||
        field.Member->Kind != MemberKind::Field ||
        dynamic_cast<const IPropertiesOwner*>(owner.AsObject()) == nullptr)
        return false;
    const Value current = field.Member->Get(owner.Address());
    if (current.IsNull()) return false;
    try {
        data = ser.DecodeFromXml(element, field.Member->Type());
    } catch (const InvalidCastException&) {
        data = nullptr;
    }
    if (!data.IsNull() && data.Type() == current.Type()) return true;
    Log().WarnFormat("KeepPropertiesData : {0} => {1}", data, current);
    data = current;
    return true;
}

}  // namespace

ZoneTypes::ZoneTypes() {
    for (const Assembly* const assembly :
         {&IO::IOAssembly(), &DataAssembly(), &ScriptsAssembly(), &ZoneDataAssembly()})
        ReflectionUtil::RegistAssembly(*assembly);
    RegistCodeGenFields({ZoneDataCodecs()});
    RegistExternalizableAssembly({&ScriptsAssembly(), &ZoneDataAssembly()});
}

ZoneDataFactory& ZoneDataFactory::Factory() {
    // The first call makes the default factory, on whichever thread it comes.
    [[maybe_unused]] static const bool isThere = [] {
        Codec();  // makes the types known by name
        if (Current() == nullptr) SetFactory(MakeRef<SimpleDataFactory>());
        return true;
    }();
    return *Current();
}

void ZoneDataFactory::SetFactory(Ref<ZoneDataFactory> factory) {
    Current() = factory;
    factory->KeepPropertiesData();
    factory->InitLuaFactory();
}

const ZoneDataFactory::Codecs& ZoneDataFactory::Codec() {
    return CurrentCodec();
}

void ZoneDataFactory::SetCodec(Codecs codec) {
    CurrentCodec() = std::move(codec);
}

const ZoneDataFactory::Codecs& ZoneDataFactory::MessageCodec() {
    return Wrapped(messageCodec_, true);
}

const ZoneDataFactory::Codecs& ZoneDataFactory::PersistCodec() {
    return Wrapped(persistCodec_, false);
}

Ref<ZoneEditor::EditorTemplates> ZoneDataFactory::CreateEditorTemplates(std::string data_root,
                                                                        bool client_mode) {
    return ZoneEditor::EditorTemplates::Create(std::move(data_root), client_mode);
}

Ref<Helper::WayPointAstar> ZoneDataFactory::CreateWayPointAstar(const ZoneEditor::SceneData& data) {
    return MakeRef<Helper::WayPointAstar>(data);
}

Task<> ZoneDataFactory::InitPluginsData(ZoneEditor::EditorTemplates& data_root) {
    auto task = Task<>::FromResult();
    OnInitPluginsData(data_root, task);
    return task;  // not awaited here: a wait that begins on the main thread cannot end while that one blocks
}

void ZoneDataFactory::KeepPropertiesData() {
    [[maybe_unused]] static const bool isThere = [] {
        XmlSerializer::AddFieldConverter(&KeepProperties);
        return true;
    }();
}

Ref<ICommonConfig> SimpleDataFactory::CreateCommonCFG() {
    return MakeRef<SimpleCFG>();
}

Ref<IPropertiesData> SimpleDataFactory::CreateProperties(const IPropertiesOwner& owner) {
    return PropertiesFor<SimpleSceneProperties, SimpleUnitProperties, SimpleItemProperties,
                         SimpleSkillProperties, SimpleSpellProperties, SimpleBuffProperties,
                         SimpleAuraProperties, SimpleAttackProperties, SimpleEffectProperties>(owner);
}

Ref<ICommonConfig> TarvoDataFactory::CreateCommonCFG() {
    return MakeRef<TarvoCFG>();
}

Ref<IPropertiesData> TarvoDataFactory::CreateProperties(const IPropertiesOwner& owner) {
    return PropertiesFor<TarvoSceneProperties, TarvoUnitProperties, TarvoItemProperties, TarvoSkillProperties,
                         TarvoSpellProperties, TarvoBuffProperties, TarvoAuraProperties,
                         TarvoAttackProperties, TarvoEffectProperties>(owner);
}

const TypeInfo& SimpleDataFactory::GetType() const {
    return TypeOf<SimpleDataFactory>();
}

const TypeInfo& TarvoDataFactory::GetType() const {
    return TypeOf<TarvoDataFactory>();
}

}  // namespace Orbel::Data

namespace Varnis {

const TypeInfo& TypeEntry<Orbel::Data::SimpleDataFactory>::Get() {
    static const auto& type = *new TypeInfo(
        {.FullName = "Orbel.Data.SimpleDataFactory", .Create = &NewClass<Orbel::Data::SimpleDataFactory>});
    return type;
}

const TypeInfo& TypeEntry<Orbel::Data::TarvoDataFactory>::Get() {
    static const auto& type = *new TypeInfo(
        {.FullName = "Orbel.Data.TarvoDataFactory", .Create = &NewClass<Orbel::Data::TarvoDataFactory>});
    return type;
}

}  // namespace Varnis
