/*
 * Gives tests a codec over real templates, which are loaded once per process at the first use.
 * Root() runs as an argument of the base constructor, so the factory already has its extended
 * codec when the BattleCodec is built.
 */
#pragma once

#include <filesystem>

#include "framework/reflect/ReflectionUtil.h"
#include "tests/zone/messages/Look.schema.h"
#include "zone/data/ZoneDataFactory.h"
#include "zone/data/root/EditorTemplates.h"
#include "zone/messages/BattleCodec.h"

// A codec over the small data root. It also knows the type of a variant of the game.
class TestCodec : public Orbel::Data::BattleCodec {
public:
    TestCodec() : BattleCodec(Root()->Templates(), true) {}

private:
    static const Varnis::Ref<Orbel::Data::ZoneEditor::EditorTemplates>& Root() {
        // Allocated and never freed, so it outlives other static objects that may still use it at
        // the end of the process.
        static const auto& root = *new auto([] {
            using Orbel::Data::ZoneDataFactory;
            const auto types = Varnis::MakeRef<Varnis::IO::MessageFactoryGenerator>(ZoneDataFactory::Codec());
            static const auto& look = *new Varnis::Assembly("look", {Varnis::LookTypes()});
            Varnis::ReflectionUtil::RegistAssembly(look);
            types->RegistExternalizableAssembly({&look});
            // 1 << 20 is 1048576 bytes. The tests of too large data rely on this number.
            types->SetBytesLimit(1 << 20);
            // Has to come before the templates are loaded below, so that loading goes through the
            // extended codec.
            ZoneDataFactory::SetCodec(types);
            const auto folder = std::filesystem::absolute("data/GameEditor/data").string();
            auto loaded = ZoneDataFactory::Factory().CreateEditorTemplates("file://" + folder, false);
            loaded->LoadAllTemplates();
            return loaded;
        }());
        return root;
    }
};
