#pragma once

#include "framework/reflect/ReflectionUtil.h"
#include "tests/zone/messages/Look.schema.h"
#include "zone/data/ZoneDataFactory.h"
#include "zone/data/root/EditorTemplates.h"
#include "zone/messages/BattleCodec.h"

// A codec over a data root without files. It knows the type of a variant of the game, too.
class TestCodec : public Orbel::Data::BattleCodec {
public:
    TestCodec() : BattleCodec(Root()->Templates(), true) {}

    static const Varnis::Ref<Orbel::Data::ZoneEditor::EditorTemplates>& Root() {
        static const auto& root = *new auto([] {
            using Orbel::Data::ZoneDataFactory;
            const auto types = Varnis::MakeRef<Varnis::IO::MessageFactoryGenerator>(ZoneDataFactory::Codec());
            static const auto& look = *new Varnis::Assembly("look", {Varnis::LookTypes()});
            Varnis::ReflectionUtil::RegistAssembly(look);
            types->RegistExternalizableAssembly({&look});
            ZoneDataFactory::SetCodec(types);
            return ZoneDataFactory::Factory().CreateEditorTemplates("file:///nowhere", false);
        }());
        return root;
    }
};
