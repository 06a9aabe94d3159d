#pragma once

#include <memory>
#include <string>
#include <vector>

#include "framework/core/threading/Task.h"
#include "framework/io/IResourceLoader.h"
#include "framework/io/stream/IExternalizableFactory.h"
#include "framework/reflect/xml/XmlObjects.h"
#include "zone/data/SceneGraph.schema.h"
#include "zone/data/root/EditorTemplatesData.h"
#include "zone/data/root/TemplateManager.h"

namespace Orbel::Data::ZoneEditor {

using Varnis::Task;

// Loads what designers have made for zones: a folder of XML files, in the file system or in an archive.
//
//     config.xml config_ext.xml             settings of the engine, and those of the game's variant
//     terrain_definition.xml unit_action_definition.xml
//     res.list ver.md5                      names of resources, one a line; their version
//     units/ skills/ spells/ buffs/ auras/ items/ unit_events/ scenes/
//         dir.list                          "EDITOR-PATH;NAME" for each file; others are not there
//         NAME.xml                          NAME is the id
//     scene_graph.xml                       how an overview shows the scenes
//
// Beside each XML file may lie its twin, NAME.xml.bin: the same object as bytes. It is read instead, and must
// be readable then.
//
//     const auto root = ZoneDataFactory::Factory().CreateEditorTemplates(folder, true);
//     root->LoadAllTemplates();
//     const auto wolf = root->Templates().GetUnit(1001);
//
// What is missing is not there, without an error; settings then have their defaults. A file that cannot be
// read is logged and left out. A twin that cannot be read, and an id or a serial number that is there twice,
// end an operation with an error that names the file.
//
// Every operation comes in two forms. The plain one returns when it is done; the one with Async gives the
// same and reads its files without keeping the thread. Scenes and single templates are loaded by one thread
// at a time.
class EditorTemplates : public std::enable_shared_from_this<EditorTemplates> {
protected:
    // Who waits for a file: the thread, or the rest of the operation.
    enum class Way : std::uint8_t { Blocking, Async };

public:
    // Whether twins are read at all.
    inline static bool DEFAULT_LOAD_FROM_BIN = true;
    // Whether everything that is loaded has a line in the log.
    bool Verbose = false;

    // Reads nothing. For clients, unit events are left out at the start, and missing templates are loaded
    // when somebody asks the manager for them.
    template <class T = EditorTemplates>
    static Ref<T> Create(std::string dir, bool client_mode) {
        auto root = MakeRef<T>(std::move(dir), client_mode);
        root->templates_ = root->CreateTemplateManager();
        return root;
    }
    // For Create.
    EditorTemplates(std::string dir, bool client_mode);
    virtual ~EditorTemplates() = default;

    const std::string& DataRoot() const { return dir_; }
    // The folder around it.
    std::string EditorRoot() const { return dir_ + "/.."; }
    bool IsClientData() const { return isClientMode_; }
    Template::TemplateManager& Templates() const { return *templates_; }
    // Without scenes.
    EditorTemplatesData AllTemplatesExcludeScenes() const { return {*templates_, {}}; }

    // ---- Everything but scenes

    // Settings, definitions and templates, and then what the listeners of ZoneDataFactory::OnInitPluginsData
    // add. The kinds of templates are loaded at once, on threads of the pool. After an error the other kinds
    // go on; of several errors the texts come as one. What was read by then is there. Async loads one kind
    // after the other, up to the first error.
    virtual void LoadAllTemplates();
    virtual Task<> LoadAllTemplatesAsync();

    void LoadAllConfig() { LoadConfig(Way::Blocking).GetResult(); }
    Task<> LoadAllConfigAsync() { return Held(LoadConfig(Way::Async)); }

    // ---- Templates

    // Null for 0, and for one that cannot be read. One that is here already is not loaded again.
    Ref<TemplateData> LoadTemplateData(std::int32_t templateID, const TypeInfo& templateType) {
        return LoadById(templateID, templateType, Way::Blocking).GetResult();
    }
    Task<Ref<TemplateData>> LoadTemplateDataAsync(std::int32_t templateID, const TypeInfo& templateType) {
        return Held(LoadById(templateID, templateType, Way::Async));
    }
    template <class T>
    Ref<T> LoadTemplate(std::int32_t templateID) {
        return LoadTemplateData(templateID, TypeOf<T>()).template As<T>();
    }
    template <class T>
    Task<Ref<T>> LoadTemplateAsync(std::int32_t templateID) {
        co_return (co_await LoadTemplateDataAsync(templateID, TypeOf<T>())).template As<T>();
    }

    // ---- Scenes

    // Null when it cannot be read. Only scenes that are complete can be cached; who gets one shares it. Where
    // there is a twin, one for clients has what they need only. A clone is the caller's own.
    Ref<SceneData> LoadScene(std::int32_t id, bool cache, bool client_data, bool clone) {
        return LoadSceneBy(id, cache, client_data, clone, Way::Blocking).GetResult();
    }
    Task<Ref<SceneData>> LoadSceneAsync(std::int32_t id, bool cache, bool client_data, bool clone) {
        return Held(LoadSceneBy(id, cache, client_data, clone, Way::Async));
    }
    // A name that is no number raises a FormatException.
    std::vector<std::int32_t> ListScenes() { return ListSceneIds(Way::Blocking).GetResult(); }
    Task<std::vector<std::int32_t>> ListScenesAsync() { return Held(ListSceneIds(Way::Async)); }
    // Every listed scene, also null for those that cannot be read. They stay in the cache.
    std::vector<Ref<SceneData>> LoadAllScenes() { return LoadScenes(Way::Blocking).GetResult(); }
    Task<std::vector<Ref<SceneData>>> LoadAllScenesAsync() { return Held(LoadScenes(Way::Async)); }
    // By their own ids. Reads them only as long as the cache is empty. One that cannot be read raises an
    // error.
    HashMap<std::int32_t, Ref<SceneData>> CacheAllScenes();
    bool ExistSceneInCache(std::int32_t id) const { return scenes_.ContainsKey(id); }

    // ---- Other files below the root, by their paths in it. Null when there is none; errors are raised.

    IO::ResourceData LoadDataFromDataRoot(std::string_view subfile) const;
    Task<IO::ResourceData> LoadDataFromDataRootAsync(std::string_view subfile) const;
    Text LoadTextFromDataRoot(std::string_view subfile) const;
    Task<Text> LoadTextFromDataRootAsync(std::string_view subfile) const;
    template <class T>
    Ref<T> LoadXMLFromDataRoot(std::string_view subfile) const {
        return FromXml<T>(LoadTextFromDataRoot(subfile));
    }
    template <class T>
    Task<Ref<T>> LoadXMLFromDataRootAsync(std::string_view subfile) const {
        co_return FromXml<T>(co_await LoadTextFromDataRootAsync(subfile));
    }
    Ref<SceneGraph::SceneGraphData> LoadSceneGraphData() const;

    // ---- Twins

    using Codecs = Ref<const IO::IExternalizableFactory>;

    // With the codec that this class reads them with, see ZoneDataFactory::PersistCodec. What cannot be
    // written raises the stream's error.
    static std::vector<std::uint8_t> DataToBin(const Ref<Object>& data, const Codecs& factory);
    // Also writes it to a file of this machine.
    static std::vector<std::uint8_t> SaveDataToBin(const std::string& file, const Ref<Object>& data,
                                                   const Codecs& factory);
    // Whether the twin reads back as the same XML. After an error both texts tell it.
    static bool ValidateBin(const Ref<Object>& data, const Codecs& factory, std::string& xml,
                            std::string& retxml);

protected:
    virtual std::unique_ptr<Template::TemplateManager> CreateTemplateManager();
    // An object from its twin or its XML file. Its records with serial numbers are registered, itself is not.
    virtual Task<Ref<Object>> LoadData(const TypeInfo& type, std::string file, Way way);
    virtual Task<Ref<SceneData>> LoadSceneData(std::string file, bool client_data, Way way);

private:
    // Keeps this object until the task has ended.
    template <class T>
    Task<T> Held(Task<T> task) {
        const auto self = shared_from_this();
        co_return co_await task;
    }

    template <class T>
    static Ref<T> FromXml(const Text& text) {
        return text.IsNull() ? nullptr : Varnis::XmlUtil::XmlTextToObject<Ref<T>>(text);
    }

    Task<IO::ResourceData> Read(std::string path, Way way) const;
    Task<Text> ReadText(std::string path, Way way) const;
    // Null when there is no such file, and for one that cannot be read, which is logged.
    Task<Ref<Object>> ReadXml(const TypeInfo& type, std::string path, Way way) const;

    Task<> LoadConfig(Way way);
    Task<std::vector<std::string>> LoadList(std::string folder, Way way) const;
    Task<> LoadKind(const TypeInfo& type, std::string folder, Way way);
    Task<Ref<TemplateData>> LoadFile(const TypeInfo& type, std::string file, Way way);
    Task<Ref<TemplateData>> LoadById(std::int32_t templateID, const TypeInfo& templateType, Way way);

    Task<Ref<SceneData>> LoadSceneBy(std::int32_t id, bool cache, bool client_data, bool clone, Way way);
    Task<std::vector<std::int32_t>> ListSceneIds(Way way) const;
    Task<std::vector<Ref<SceneData>>> LoadScenes(Way way);

    const std::string dir_;
    const bool isClientMode_;
    const Codecs codec_;
    std::unique_ptr<Template::TemplateManager> templates_;
    HashMap<std::int32_t, Ref<SceneData>> scenes_;
};

}  // namespace Orbel::Data::ZoneEditor
