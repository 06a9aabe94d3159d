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

// Finds the types that the schemas of zone data describe, by id and by name. Streams need it to write and
// read objects of these types.
class ZoneTypes : public IO::MessageFactoryGenerator {
public:
    // Also registers the types with ReflectionUtil, so that XML files can name them.
    ZoneTypes();
};

// What differs between the variants of the game: the records that they add to templates and settings, and the
// objects that load and use zone data. The process has one factory. It is set while the game starts, before
// data are loaded; after that, any thread may make records.
class ZoneDataFactory : public Object {
public:
    using Codecs = Ref<const IO::IExternalizableFactory>;

    // A SimpleDataFactory unless SetFactory was called.
    static ZoneDataFactory& Factory();
    // Also calls InitLuaFactory of the new factory.
    static void SetFactory(Ref<ZoneDataFactory> factory);

    // The types of zone data: ZoneTypes unless SetCodec was called, which has to happen before the first call
    // of MessageCodec or PersistCodec.
    static const Codecs& Codec();
    static void SetCodec(Codecs codec);

    // MessageCodec writes integers with variable length, for messages. PersistCodec writes them with fixed
    // length, for files.
    const Codecs& MessageCodec();
    const Codecs& PersistCodec();

    // `data_root` is a path without a separator at its end.
    virtual Ref<ZoneEditor::EditorTemplates> CreateEditorTemplates(std::string data_root, bool client_mode);
    virtual Ref<Helper::WayPointAstar> CreateWayPointAstar(const ZoneEditor::SceneData& data);
    virtual Ref<ICommonConfig> CreateCommonCFG() = 0;
    // Makes a record for this kind of owner. Raises NotSupportedException if the kind has no such record.
    virtual Ref<IPropertiesData> CreateProperties(const IPropertiesOwner& owner) = 0;

    // ---- Events that tools for zone data raise

    // The templates have been loaded. A listener that loads more data sets the task, and the loader waits for
    // it.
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

    // Raises OnInitPluginsData and waits for the task that the last listener has set.
    Task<> InitPluginsData(ZoneEditor::EditorTemplates& data_root);

protected:
    // Called by SetFactory. A variant with function data calls ZoneFuncDataAdapter::Add here.
    virtual void InitLuaFactory() {}
    // Makes the XML reader keep the properties that an owner has if the file has broken ones, or those of
    // another variant.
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
