#pragma once

#include <filesystem>
#include <string>

#include "base/events/Event.h"
#include "framework/core/threading/Task.h"
#include "framework/io/codec/MessageFactoryGenerator.h"
#include "zone/data/ZoneBases.schema.h"

namespace Orbel::Data {

using Varnis::Task;

namespace ZoneEditor {
class EditorTemplates;
struct EditorTemplatesData;
struct SceneData;
}  // namespace ZoneEditor
namespace Helper {
class WayPointAstar;
}

// Every type that the schemas of zone data describe, by its id and by its name: what an added block of a
// schema needs to travel in a stream.
class ZoneTypes : public IO::MessageFactoryGenerator {
public:
    // Makes the names of the types known to XML, too.
    ZoneTypes();
};

// What differs between the variants of the game: the records that they add to templates and settings, and the
// objects that load and use zone data. There is one of them for the process. It is set while the game starts,
// before data are loaded; then any thread may make records.
class ZoneDataFactory : public Object {
public:
    using Codecs = Ref<const IO::IExternalizableFactory>;

    // A SimpleDataFactory until another one takes its place.
    static ZoneDataFactory& Factory();
    // Also lets it begin its work.
    static void SetFactory(Ref<ZoneDataFactory> factory);

    // The types of zone data. Those of ZoneTypes until others take their place, before the first use of the
    // two below.
    static const Codecs& Codec();
    static void SetCodec(Codecs codec);

    // For messages, with integers of variable length; and for what is stored.
    const Codecs& MessageCodec();
    const Codecs& PersistCodec();

    // `data_root` without a separator behind it.
    virtual Ref<ZoneEditor::EditorTemplates> CreateEditorTemplates(std::string data_root, bool client_mode);
    virtual Ref<Helper::WayPointAstar> CreateWayPointAstar(const ZoneEditor::SceneData& data);
    virtual Ref<ICommonConfig> CreateCommonCFG() = 0;
    // By the kind of the owner; NotSupportedException for one that has no such record.
    virtual Ref<IPropertiesData> CreateProperties(const IPropertiesOwner& owner) = 0;

    // ---- What tools for zone data tell

    // The templates have been loaded. Whoever loads more after them sets the task, which the loader waits
    // for.
    Varnis::Event<ZoneEditor::EditorTemplates& /* data_root */, Task<>&> OnInitPluginsData;
    Varnis::Event<const std::filesystem::path& /* editor_root */> OnEditorInit;
    Varnis::Event<ZoneEditor::EditorTemplatesData& /* datas */, const std::filesystem::path& /* data_root */,
                  bool /* check */>
        OnEditorSaving, OnEditorPluginSaved;
    Varnis::Event<ZoneEditor::EditorTemplatesData& /* datas */, ZoneEditor::SceneData& /* scene */,
                  const std::filesystem::path& /* data_root */>
        OnEditorSavingSceneData;
    Varnis::Event<ZoneEditor::EditorTemplatesData& /* datas */, ZoneEditor::SceneData& /* scene */,
                  const std::filesystem::path& /* data_root */, bool /* changed */>
        OnEditorSavedSceneData;
    Varnis::Event<ZoneEditor::EditorTemplatesData& /* datas */, const std::filesystem::path& /* data_root */>
        OnEditorCheckExistDatas;

    // Raises OnInitPluginsData. Ends when the task of the last listener does.
    Task<> InitPluginsData(ZoneEditor::EditorTemplates& data_root);

protected:
    // Where a variant makes its ZoneFuncDataAdapter.
    virtual void InitLuaFactory() {}
    // Sees to it that owners read from XML keep the properties of this variant, whatever the XML has.
    virtual void KeepPropertiesData();

private:
    Codecs messageCodec_;
    Codecs persistCodec_;
};

class SimpleDataFactory : public ZoneDataFactory {
public:
    const TypeInfo& GetType() const override;
    Ref<ICommonConfig> CreateCommonCFG() override;
    Ref<IPropertiesData> CreateProperties(const IPropertiesOwner& owner) override;
};

// The rules of a strategy game, see ZoneVariants.schema.
class TarvoDataFactory : public ZoneDataFactory {
public:
    const TypeInfo& GetType() const override;
    Ref<ICommonConfig> CreateCommonCFG() override;
    Ref<IPropertiesData> CreateProperties(const IPropertiesOwner& owner) override;
};

}  // namespace Orbel::Data

DESCRIBE_TYPE(Orbel::Data::SimpleDataFactory);
DESCRIBE_TYPE(Orbel::Data::TarvoDataFactory);
