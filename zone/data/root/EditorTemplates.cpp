#include "zone/data/root/EditorTemplates.h"

#include <algorithm>
#include <exception>

#include "framework/core/log/LazyLogger.h"
#include "framework/core/threading/TaskExt.h"
#include "framework/core/threading/ThreadPool.h"
#include "framework/core/util/Format.h"
#include "framework/core/util/TextEncoding.h"
#include "framework/core/util/TextUtils.h"
#include "framework/io/Resource.h"
#include "framework/io/codec/ObjectBytes.h"
#include "framework/io/files/CFiles.h"
#include "framework/io/xml/XmlBinCheck.h"
#include "zone/data/ZoneDataFactory.h"

namespace Orbel::Data::ZoneEditor {

using Varnis::Exception;
using Varnis::Format;
namespace Resource = Varnis::IO::Resource;
namespace TaskExt = Varnis::TaskExt;

namespace {

Varnis::Log::Logger& Log() {
    static auto& log = *new Varnis::Log::LazyLogger("EditorTemplates");
    return log;
}

std::string TextOf(const std::exception_ptr& error) {
    try {
        std::rethrow_exception(error);
    } catch (const std::exception& one) {
        return one.what();
    }
}

// Raises the errors, several of them as a single one.
void Raise(const std::vector<std::exception_ptr>& errors) {
    if (errors.empty()) return;
    if (errors.size() == 1) std::rethrow_exception(errors.front());
    std::string texts;
    for (const auto& error : errors) texts += (texts.empty() ? "" : "\n") + TextOf(error);
    throw Exception(texts, errors.front());
}

}  // namespace

EditorTemplates::EditorTemplates(std::string dir, bool client_mode)
    : dir_(std::move(dir)), isClientMode_(client_mode), codec_(ZoneDataFactory::Factory().PersistCodec()) {}

std::unique_ptr<Template::TemplateManager> EditorTemplates::CreateTemplateManager() {
    return std::make_unique<Template::TemplateManager>(*this);
}

// ---- Files

Task<IO::ResourceData> EditorTemplates::Read(std::string path, Way way) const {
    if (way == Way::Blocking) return Task<IO::ResourceData>::FromResult(Resource::LoadData(path));
    return Resource::LoadDataAsync(std::move(path));
}

Task<Text> EditorTemplates::ReadText(std::string path, Way way) const {
    if (way == Way::Blocking) return Task<Text>::FromResult(Resource::LoadAllText(path));
    return Resource::LoadAllTextAsync(std::move(path));
}

Task<Ref<Object>> EditorTemplates::ReadXml(const TypeInfo& type, std::string path, Way way) const {
    try {
        const IO::ResourceData bytes = co_await Read(path, way);
        if (!bytes) co_return nullptr;
        auto object = Varnis::XmlUtil::XmlToObject(Varnis::XmlUtil::LoadXML(*bytes), type).As<Ref<Object>>();
        if (object == nullptr) throw Varnis::FormatException("This is no " + type.FullName() + ".");
        co_return object;
    } catch (const std::exception& error) {
        Log().Error("LoadXml Error : " + path + "\n" + error.what(), error);
        co_return nullptr;
    }
}

IO::ResourceData EditorTemplates::LoadDataFromDataRoot(std::string_view subfile) const {
    return Resource::LoadData(dir_ + "/" + std::string(subfile));
}

Task<IO::ResourceData> EditorTemplates::LoadDataFromDataRootAsync(std::string_view subfile) const {
    return Resource::LoadDataAsync(dir_ + "/" + std::string(subfile));
}

Text EditorTemplates::LoadTextFromDataRoot(std::string_view subfile) const {
    return Resource::LoadAllText(dir_ + "/" + std::string(subfile));
}

Task<Text> EditorTemplates::LoadTextFromDataRootAsync(std::string_view subfile) const {
    return Resource::LoadAllTextAsync(dir_ + "/" + std::string(subfile));
}

Ref<SceneGraph::SceneGraphData> EditorTemplates::LoadSceneGraphData() const {
    return LoadXMLFromDataRoot<SceneGraph::SceneGraphData>("scene_graph.xml");
}

// ---- The start

void EditorTemplates::LoadAllTemplates() {
    try {
        LoadAllConfig();
        LoadAllTemplateData();
        TaskExt::WaitForResult(ZoneDataFactory::Factory().InitPluginsData(*this));
    } catch (const std::exception& error) {
        Log().Error(error.what(), error);
        throw;
    }
}

Task<> EditorTemplates::LoadAllTemplatesAsync() {
    const auto self = shared_from_this();
    try {
        co_await LoadAllConfig(Way::Async);
        co_await LoadAllTemplateDataAsync();
        co_await ZoneDataFactory::Factory().InitPluginsData(*this);
    } catch (const std::exception& error) {
        Log().Error(error.what(), error);
        throw;
    }
}

Task<> EditorTemplates::LoadAllConfig(Way way) {
    co_await LoadCFG(way);
    co_await LoadResVersion(way);
    co_await LoadTerrainDefinitionMap(way);
    co_await LoadUnitActionDefinitionMap(way);
}

Task<> EditorTemplates::LoadCFG(Way way) {
    // Without a file, the defaults replace the settings that were there before.
    const auto config =
        (co_await ReadXml(TypeOf<Template::Config>(), dir_ + "/config.xml", way)).As<Template::Config>();
    templates_->DefaultConfig = config != nullptr ? config : MakeRef<Template::Config>();
    const auto usual = ZoneDataFactory::Factory().CreateCommonCFG();
    const auto ext = (co_await ReadXml(usual.Cast<Object>()->GetType(), dir_ + "/config_ext.xml", way))
                         .As<ICommonConfig>();
    templates_->ExtConfig = ext != nullptr ? ext : usual;
}

Task<Text> EditorTemplates::LoadResVersion(Way way) {
    const Text resources = co_await ReadText(dir_ + "/res.list", way);
    if (!resources.IsNull()) templates_->SetResourcesList(Varnis::CUtils::Split(resources, '\n'));
    const Text version = co_await ReadText(dir_ + "/ver.md5", way);
    if (!version.IsNull())
        templates_->ResourceVersion = Varnis::CUtils::Trim(Varnis::CUtils::Split(version, '\n').front());
    co_return version;
}

Task<> EditorTemplates::LoadTerrainDefinitionMap(Way way) {
    if (const auto terrain =
            (co_await ReadXml(TypeOf<Misc::TerrainDefinitionMap>(), dir_ + "/terrain_definition.xml", way))
                .As<Misc::TerrainDefinitionMap>())
        templates_->DefaultTerrainDefinition = terrain;
}

Task<> EditorTemplates::LoadUnitActionDefinitionMap(Way way) {
    if (const auto actions = (co_await ReadXml(TypeOf<Misc::UnitActionDefinitionMap>(),
                                               dir_ + "/unit_action_definition.xml", way))
                                 .As<Misc::UnitActionDefinitionMap>())
        templates_->SetDefaultUnitActionDefinition(actions);
}

// ---- Templates

void EditorTemplates::LoadAllTemplateData() {
    std::vector<Task<>> kinds;
    Template::ForEachKind([&]<class T>(const char* folder) {
        kinds.push_back(Varnis::ThreadPool::Run(
            [this, folder] { LoadKind(TypeOf<T>(), folder, Way::Blocking).GetResult(); }));
    });
    std::vector<std::exception_ptr> errors;
    for (const Task<>& kind : kinds) {
        try {
            TaskExt::WaitForResult(kind);
        } catch (...) {
            errors.push_back(std::current_exception());
        }
    }
    Raise(errors);
}

Task<> EditorTemplates::LoadAllTemplateDataAsync() {
    const auto self = shared_from_this();
    std::vector<std::pair<const TypeInfo*, std::string>> kinds;
    Template::ForEachKind([&]<class T>(const char* folder) { kinds.emplace_back(&TypeOf<T>(), folder); });
    for (const auto& [type, folder] : kinds) co_await LoadKind(*type, folder, Way::Async);
}

Task<std::vector<std::string>> EditorTemplates::LoadList(std::string subdir, Way way) const {
    const Text list = co_await ReadText(dir_ + subdir + "/dir.list", way);
    std::vector<std::string> files;
    for (const std::string_view line : Varnis::CUtils::Split(list, '\n')) {
        const std::size_t end = line.rfind(';');
        if (end == line.npos) continue;
        const std::string_view name = Varnis::CUtils::Trim(line.substr(end + 1));
        files.push_back(dir_ + subdir + "/" + std::string(name) + ".xml");
    }
    co_return files;
}

Task<> EditorTemplates::LoadKind(const TypeInfo& type, std::string folder, Way way) {
    if (isClientMode_ && type == TypeOf<Template::UnitEventTemplate>()) co_return;
    for (const std::string& file : co_await LoadList("/" + folder, way)) co_await LoadFile(type, file, way);
}

Task<Ref<TemplateData>> EditorTemplates::LoadFile(const TypeInfo& type, std::string file, Way way) {
    try {
        const auto data = (co_await LoadData(type, file, way)).As<TemplateData>();
        if (data == nullptr) Log().Error("LoadTemplate Error : " + file);
        templates_->AddTemplateData(data);
        if (Verbose && data != nullptr)
            Log().InfoFormat("LoadTemplate : {0} : {1}", data->GetType().FullName(), data);
        co_return data;
    } catch (const std::exception& error) {
        throw Exception("LoadTemplate : " + file + "\n" + error.what(), std::current_exception());
    }
}

Task<Ref<Object>> EditorTemplates::LoadData(const TypeInfo& type, std::string file, Way way) {
    if (!file.ends_with(".xml")) co_return nullptr;
    Ref<Object> data;
    if (DEFAULT_LOAD_FROM_BIN) {
        const std::string twin = file + ".bin";
        try {
            if (const IO::ResourceData bytes = co_await Read(twin, way))
                data = Varnis::IO::IOUtil::BinToObjectAny(codec_, *bytes);
            if (data != nullptr && !type.IsAssignableFrom(data->GetType()))
                throw Varnis::InvalidCastException("A " + data->GetType().FullName() + " is no " +
                                                   type.FullName());
        } catch (const std::exception& error) {
            const std::string message = "LoadData Error : " + twin + "\n" + error.what();
            Log().Error(message, error);
            throw Exception(message, std::current_exception());
        }
    }
    if (data == nullptr) data = co_await ReadXml(type, file, way);
    const int records = data != nullptr ? templates_->RehashTemplate(data) : 0;
    if (Verbose && data != nullptr) Log().InfoFormat("RehashTemplate : {0} : {1}", data, records);
    co_return data;
}

Task<Ref<TemplateData>> EditorTemplates::LoadById(std::int32_t templateID, const TypeInfo& templateType,
                                                  Way way) {
    if (templateID == 0) co_return nullptr;
    std::string file;
    Template::ForEachKind([&]<class T>(const char* folder) {
        if (TypeOf<T>() == templateType) file = Format("{0}/{1}/{2}.xml", dir_, folder, templateID);
    });
    Ref<TemplateData> found;
    if (file.empty() || templates_->IsTemplateLoaded(templateType, templateID, found)) co_return found;
    try {
        co_return co_await LoadFile(templateType, file, way);
    } catch (const std::exception& error) {
        Log().Error(error.what(), error);
        co_return nullptr;
    }
}

// ---- Scenes

Task<Ref<SceneData>> EditorTemplates::LoadSceneBy(std::int32_t id, bool cache, bool client_data, bool clone,
                                                  Way way) {
    Ref<SceneData> scene = scenes_.Get(id);
    if (scene == nullptr) {
        scene = co_await LoadSceneData(Format("{0}/scenes/{1}.xml", dir_, id), client_data, way);
        if (scene != nullptr && cache && !client_data) scenes_.Put(id, scene);
    }
    if (!clone || scene == nullptr) co_return scene;
    const auto copy = Varnis::IO::IOUtil::CloneObject(codec_, scene);
    copy->OverrideConfig = Varnis::IO::IOUtil::CloneObject(codec_, scene->OverrideConfig);
    co_return copy;
}

Task<Ref<SceneData>> EditorTemplates::LoadSceneData(std::string file, bool client_data, Way way) {
    try {
        Ref<SceneData> scene;
        const IO::ResourceData bytes =
            DEFAULT_LOAD_FROM_BIN ? co_await Read(file + ".bin", way) : IO::ResourceData();
        if (bytes) {
            Varnis::IO::MemoryInputStream input(
                MakeRef<Varnis::IO::MemoryStream>(std::span<const std::uint8_t>(*bytes)), codec_);
            if (codec_->GetType(input.GetS32()) == &TypeOf<SceneData>()) {
                scene = MakeRef<SceneData>();
                client_data ? scene->ReadExternalByClient(input) : scene->ReadExternal(input);
            }
        }
        if (scene == nullptr) scene = (co_await ReadXml(TypeOf<SceneData>(), file, way)).As<SceneData>();
        if (scene == nullptr) {
            Log().Error("LoadScene Error : " + file);
            co_return nullptr;
        }
        const int records = templates_->RehashScene(scene);
        if (Verbose) {
            Log().InfoFormat("RehashScene : {0} : {1}", scene, records);
            Log().InfoFormat("LoadScene : {0} : {1}", scene->GetType().FullName(), scene);
        }
        co_return scene;
    } catch (const std::exception& error) {
        throw Exception("LoadScene Error : " + file + "\n" + error.what(), std::current_exception());
    }
}

Task<std::vector<std::int32_t>> EditorTemplates::ListSceneIds(Way way) const {
    std::vector<std::int32_t> ids;
    try {
        for (const std::string& file : co_await LoadList("/scenes", way)) {
            const std::size_t begin = file.find_last_of("/\\") + 1;
            const std::string name = file.substr(begin, file.rfind('.') - begin);
            if (!Varnis::TryParseNumber(name, ids.emplace_back()))
                throw Varnis::FormatException(
                    Format("{0}/scenes/dir.list: \"{1}\" is no number", dir_, name));
        }
    } catch (const std::exception& error) {
        Log().Error(error.what(), error);
        throw;
    }
    co_return ids;
}

Task<std::vector<Ref<SceneData>>> EditorTemplates::LoadScenes(Way way) {
    std::vector<Ref<SceneData>> scenes;
    for (const std::int32_t id : co_await ListSceneIds(way))
        scenes.push_back(co_await LoadSceneBy(id, true, false, false, way));
    co_return scenes;
}

HashMap<std::int32_t, Ref<SceneData>> EditorTemplates::CacheAllScenes() {
    if (scenes_.Count() > 0) return scenes_;
    HashMap<std::int32_t, Ref<SceneData>> scenes;
    for (const std::int32_t id : ListScenes()) {
        const auto scene = LoadScene(id, true, false, false);
        if (scene == nullptr) throw Exception(Format("{0}/scenes/{1}.xml cannot be read", dir_, id));
        if (!scenes.TryAdd(scene->ID, scene))
            throw Varnis::DuplicateKeyException(
                Format("{0}/scenes/{1}.xml: there is another scene {2}", dir_, id, scene->ID));
    }
    return scenes;
}

// ---- Twins

std::vector<std::uint8_t> EditorTemplates::DataToBin(const Ref<Object>& data, const Codecs& factory) {
    return Varnis::IO::IOUtil::ObjectToBin(factory, data);
}

std::vector<std::uint8_t> EditorTemplates::SaveDataToBin(const std::string& file, const Ref<Object>& data,
                                                         const Codecs& factory) {
    std::vector<std::uint8_t> bytes = DataToBin(data, factory);
    Varnis::IO::CFiles::WriteAllBytes(file, bytes);
    return bytes;
}

bool EditorTemplates::ValidateBin(const Ref<Object>& data, const Codecs& factory, std::string& xml,
                                  std::string& retxml) {
    try {
        return Varnis::XmlUtil::ValidateObject(data, factory, xml, retxml);
    } catch (const std::exception&) {
        return false;
    }
}

}  // namespace Orbel::Data::ZoneEditor
