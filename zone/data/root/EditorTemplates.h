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
// Beside each XML file there may be a twin, NAME.xml.bin, with the same object as bytes. It is read instead
// of the XML. A broken twin is an error.
//
//     const auto root = ZoneDataFactory::Factory().CreateEditorTemplates(folder, true);
//     root->LoadAllTemplates();
//     const auto wolf = root->Templates().GetUnit(1001);
//
// Missing files are no error; missing settings have their defaults. An XML file that cannot be read is logged
// and left out. A broken twin, and an id or a serial number that is used twice, end the operation with an
// error that names the file.
//
// Every operation has two forms. The plain one returns when it is done. The Async one does the same without
// blocking the thread while files are read. Only one thread at a time may load scenes and single templates.
class EditorTemplates : public std::enable_shared_from_this<EditorTemplates> {
protected:
    // How an operation waits for a file: blocking the thread, or as a coroutine.
    enum class Way : std::uint8_t { Blocking, Async };

public:
    // Whether binary twins are read at all.
    inline static bool DEFAULT_LOAD_FROM_BIN = true;
    // Whether every object that is loaded is logged.
    bool Verbose = false;

    // Reads nothing yet. With `client_mode`, LoadAllTemplates leaves out unit events, and the manager loads a
    // missing template when it is asked for it.
    template <class T = EditorTemplates>
    static Ref<T> Create(std::string dir, bool client_mode) {
        auto root = MakeRef<T>(std::move(dir), client_mode);
        root->templates_ = root->CreateTemplateManager();
        return root;
    }
    // Use Create instead.
    EditorTemplates(std::string dir, bool client_mode);
    virtual ~EditorTemplates() = default;

    const std::string& DataRoot() const { return dir_; }
    // The folder that contains the data root.
    std::string EditorRoot() const { return dir_ + "/.."; }
    bool IsClientData() const { return isClientMode_; }
    Template::TemplateManager& Templates() const { return *templates_; }
    EditorTemplatesData AllTemplatesExcludeScenes() const { return {*templates_, {}}; }

    // ---- Everything but scenes

    // Loads settings, definitions and templates, and then what the listeners of
    // ZoneDataFactory::OnInitPluginsData add. The plain form loads all kinds of templates at once, on threads
    // of the pool; after an error it finishes the other kinds and raises one error with all texts. The Async
    // form loads one kind after the other and stops at the first error. Templates that were read before an
    // error are kept.
    virtual void LoadAllTemplates();
    virtual Task<> LoadAllTemplatesAsync();

    // Loads settings and definitions.
    void LoadAllConfig() { LoadAllConfig(Way::Blocking).GetResult(); }
    Task<> LoadAllConfigAsync() { return Held(LoadAllConfig(Way::Async)); }
    void LoadCFG() { LoadCFG(Way::Blocking).GetResult(); }
    Task<> LoadCFGAsync() { return Held(LoadCFG(Way::Async)); }
    // Loads the names of the resources, too. Returns the whole text of ver.md5, or null if there is none.
    Text LoadResVersion() { return LoadResVersion(Way::Blocking).GetResult(); }
    Task<Text> LoadResVersionAsync() { return Held(LoadResVersion(Way::Async)); }
    void LoadTerrainDefinitionMap() { LoadTerrainDefinitionMap(Way::Blocking).GetResult(); }
    Task<> LoadTerrainDefinitionMapAsync() { return Held(LoadTerrainDefinitionMap(Way::Async)); }
    void LoadUnitActionDefinitionMap() { LoadUnitActionDefinitionMap(Way::Blocking).GetResult(); }
    Task<> LoadUnitActionDefinitionMapAsync() { return Held(LoadUnitActionDefinitionMap(Way::Async)); }

    // ---- Templates

    // Loads all kinds, as LoadAllTemplates does.
    void LoadAllTemplateData();
    Task<> LoadAllTemplateDataAsync();

    // The paths of the files that a dir.list names. `subdir` is "/units", for example.
    std::vector<std::string> LoadList(std::string subdir) {
        return LoadList(std::move(subdir), Way::Blocking).GetResult();
    }
    Task<std::vector<std::string>> LoadListAsync(std::string subdir) {
        return Held(LoadList(std::move(subdir), Way::Async));
    }

    // Loads the template in a file, and adds it to the others. Null if it cannot be read.
    template <class T>
    Ref<T> LoadTemplateData(std::string file) {
        return LoadFile(TypeOf<T>(), std::move(file), Way::Blocking).GetResult().template As<T>();
    }
    template <class T>
    Task<Ref<T>> LoadTemplateDataAsync(std::string file) {
        co_return (co_await Held(LoadFile(TypeOf<T>(), std::move(file), Way::Async))).template As<T>();
    }
    // Null for the id 0 and if the template cannot be read. A template that is already loaded is returned
    // without reading it again.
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

    // Null if the XML of the scene cannot be read. `cache` keeps the scene, which all later calls then share.
    // `client_data` reads only the part that clients need if there is a twin; such a scene is not cached.
    // With `clone` the caller gets a copy of its own.
    Ref<SceneData> LoadScene(std::int32_t id, bool cache, bool client_data, bool clone) {
        return LoadSceneBy(id, cache, client_data, clone, Way::Blocking).GetResult();
    }
    Task<Ref<SceneData>> LoadSceneAsync(std::int32_t id, bool cache, bool client_data, bool clone) {
        return Held(LoadSceneBy(id, cache, client_data, clone, Way::Async));
    }
    // The ids of all listed scenes. Raises a FormatException for a name that is no number.
    std::vector<std::int32_t> ListScenes() { return ListSceneIds(Way::Blocking).GetResult(); }
    Task<std::vector<std::int32_t>> ListScenesAsync() { return Held(ListSceneIds(Way::Async)); }
    // Loads every listed scene into the cache. The result has null for those that cannot be read.
    std::vector<Ref<SceneData>> LoadAllScenes() { return LoadScenes(Way::Blocking).GetResult(); }
    Task<std::vector<Ref<SceneData>>> LoadAllScenesAsync() { return Held(LoadScenes(Way::Async)); }
    // The cached scenes by id. Loads all listed scenes if the cache is empty, and raises an error if one of
    // them cannot be read.
    HashMap<std::int32_t, Ref<SceneData>> CacheAllScenes();
    bool ExistSceneInCache(std::int32_t id) const { return scenes_.ContainsKey(id); }

    // ---- Other files below the root, by their paths in it. Null when there is none; errors are raised.

    virtual IO::ResourceData LoadDataFromDataRoot(std::string_view subfile) const;
    virtual Task<IO::ResourceData> LoadDataFromDataRootAsync(std::string_view subfile) const;
    virtual Text LoadTextFromDataRoot(std::string_view subfile) const;
    virtual Task<Text> LoadTextFromDataRootAsync(std::string_view subfile) const;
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

    // The bytes of a twin. `factory` has to be the codec with which twins are read,
    // ZoneDataFactory::PersistCodec. Raises an error of the stream if the object cannot be written.
    static std::vector<std::uint8_t> DataToBin(const Ref<Object>& data, const Codecs& factory);
    // Also writes the bytes to a file of this machine.
    static std::vector<std::uint8_t> SaveDataToBin(const std::string& file, const Ref<Object>& data,
                                                   const Codecs& factory);
    // Whether the object has the same XML after it was written as a twin and read back. `xml` and `retxml`
    // get both texts, or the text of an error.
    static bool ValidateBin(const Ref<Object>& data, const Codecs& factory, std::string& xml,
                            std::string& retxml);

protected:
    virtual std::unique_ptr<Template::TemplateManager> CreateTemplateManager();
    // Reads an object from its twin or, if there is none, from its XML file. Registers the records in it that
    // have serial numbers, but does not add the object itself to the templates. Null if the name does not end
    // in ".xml".
    virtual Task<Ref<Object>> LoadData(const TypeInfo& type, std::string file, Way way);
    virtual Task<Ref<SceneData>> LoadSceneData(std::string file, bool client_data, Way way);

private:
    // Keeps this object alive until the task has ended.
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
    // Null if there is no such file, and for a broken one, which is logged.
    Task<Ref<Object>> ReadXml(const TypeInfo& type, std::string path, Way way) const;

    Task<> LoadAllConfig(Way way);
    Task<> LoadCFG(Way way);
    Task<Text> LoadResVersion(Way way);
    Task<> LoadTerrainDefinitionMap(Way way);
    Task<> LoadUnitActionDefinitionMap(Way way);
    Task<std::vector<std::string>> LoadList(std::string subdir, Way way) const;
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
