#include "zone/data/root/DataRootFiles.h"

#include <algorithm>
#include <map>
#include <set>

#include "framework/core/stream/FileStream.h"
#include "framework/core/util/Format.h"
#include "framework/core/util/NumberText.h"
#include "framework/core/util/TextUtils.h"
#include "framework/core/util/Utf16.h"
#include "framework/io/files/CFiles.h"
#include "framework/io/xml/XmlUtil.h"
#include "framework/reflect/ObjectWalks.h"
#include "framework/reflect/xml/XmlMembers.h"
#include "zone/data/ZoneDataFactory.h"
#include "zone/data/records/ZoneMarks.h"
#include "zone/data/root/EditorTemplates.h"

namespace Orbel::Data::ZoneEditor {

namespace fs = std::filesystem;
namespace CFiles = Varnis::IO::CFiles;
using Varnis::Format;

namespace {

std::string FolderOf(const TypeInfo& type) {
    std::string found = "scenes";
    Template::ForEachKind([&]<class T>(const char* folder) {
        if (TypeOf<T>() == type) found = folder;
    });
    return found;
}

std::set<fs::path> FilesIn(const fs::path& folder, std::string_view extension) {
    std::set<fs::path> files;
    if (!fs::is_directory(folder)) return files;
    for (const auto& entry : fs::directory_iterator(folder))
        if (entry.path().extension() == extension) files.insert(entry.path());
    return files;
}

// Null if the file does not exist or cannot be read. `faults` gets what is wrong in it, including unknown
// fields.
Ref<Object> ReadXmlFile(const fs::path& file, const TypeInfo& type, std::vector<std::string>& faults) {
    if (!fs::exists(file)) return nullptr;
    const auto add = [&](const std::string& fault) { faults.push_back(file.string() + ": " + fault); };
    Varnis::XmlSerializer serializer;
    serializer.OnError.Add([&](const std::exception& error) { add(error.what()); });
    serializer.OnTrySetField.Add(
        [&](Varnis::XmlSerializer&, const Value& owner, const pugi::xml_node& element, bool&) {
            std::size_t next = 0;
            if (element && Varnis::XmlMembers::Of(owner.Type()).Find(element.name(), next) == nullptr)
                add(Format("a {0} has no {1}", owner.Type().FullName(), element.name()));
        });
    try {
        const auto xml = Varnis::XmlUtil::LoadXML(Varnis::IO::ReadAllBytes(file));
        auto object = serializer.XmlToObject(type, xml).As<Ref<Object>>();
        if (object == nullptr) add("it holds no " + type.FullName());
        return object;
    } catch (const std::exception& error) {
        add(error.what());
        return nullptr;
    }
}

Ref<EditorTemplates> OpenDataRoot(const fs::path& data_root) {
    return ZoneDataFactory::Factory().CreateEditorTemplates("file://" + data_root.string(), false);
}

// Returns whether the text has changed. Otherwise the file is not written, and keeps its date.
bool WriteText(const fs::path& file, std::string_view text) {
    const auto bytes = Varnis::BytesOf(text);
    if (fs::exists(file) && std::ranges::equal(Varnis::IO::ReadAllBytes(file), bytes)) return false;
    CFiles::WriteAllBytes(file, bytes);
    return true;
}

bool WriteObject(const fs::path& file, const Ref<Object>& data, bool twin) {
    const bool isChanged = WriteText(file, Varnis::XmlUtil::ObjectToXmlString(data) + "\n");
    const auto& codec = ZoneDataFactory::Factory().PersistCodec();
    std::string xml, retxml;
    if (twin && EditorTemplates::ValidateBin(data, codec, xml, retxml))
        EditorTemplates::SaveDataToBin(file.string() + ".bin", data, codec);
    return isChanged;
}

// Looks through one template or scene for references that lead nowhere.
class FaultFinder {
public:
    FaultFinder(const EditorTemplatesData& datas, fs::path editor_root)
        : datas_(datas), editorRoot_(std::move(editor_root)) {}

    void Look(const Ref<TemplateData>& data) {
        place_ = data->GetType().FullName() + " " + data->ToString();
        const auto scene = data.As<SceneData>();
        const std::set<std::string> names = scene != nullptr ? NamesIn(*scene) : std::set<std::string>();
        Varnis::PropertyUtil::WalkObjects(
            data, [&](const Value& owner, const Varnis::MemberKey& key, const Value& value) {
                if (key.Member != nullptr && !value.IsNull()) CheckField(owner, *key.Member, value, names);
                return Varnis::PropertyUtil::WalkStep::Into;
            });
        if (scene != nullptr) CheckScene(*scene);
    }

    std::vector<std::string> Faults;

private:
    template <class... Arguments>
    void Add(std::string_view format, const Arguments&... arguments) {
        Faults.push_back(place_ + ": " + Format(format, arguments...));
    }

    std::set<std::string> NamesIn(const SceneData& scene) {
        std::set<std::string> names;
        for (const auto& object : scene.AllObjects()) {
            if (object->Name.IsNullOrEmpty()) {
                Add("a {0} has no name", object->GetType().Name());
            } else if (!names.insert(object->Name.Str()).second) {
                Add("there are two objects {0}", object->Name);
            }
        }
        return names;
    }

    bool IsThere(const TypeInfo& type, std::int32_t id) const {
        bool isThere = false;
        EditorTemplatesData::ForEachMap(datas_, [&](const auto& map) {
            isThere = isThere || (TypeOf<TemplateOf<decltype(map)>>() == type && map.ContainsKey(id));
        });
        return isThere;
    }

    void CheckId(const Varnis::MemberInfo& member, const TypeInfo& type, std::int32_t id) {
        if (id != 0 && !IsThere(type, id))
            Add("{0} names {1} {2}, which is not there", member.Name, type.Name(), id);
    }

    void CheckField(const Value& owner, const Varnis::MemberInfo& member, const Value& value,
                    const std::set<std::string>& names) {
        if (!Varnis::DependOnPropertyAttribute::IsDepend(member, owner)) return;
        for (const auto& mark : Varnis::PropertyExt::AttributesOf(member, true)) {
            if (const auto one = mark.As<const TemplateIDAttribute>()) {
                CheckId(member, one->TemplateType, value.As<std::int32_t>());
            } else if (const auto many = mark.As<const TemplatesIDAttribute>()) {
                for (const std::int32_t id : *value.As<Ref<ArrayList<std::int32_t>>>())
                    CheckId(member, many->TemplateType, id);
            } else if (mark.As<const SceneObjectIDAttribute>() != nullptr) {
                const auto name = value.As<Text>();
                if (!name.IsNullOrEmpty() && !names.contains(name.Str()))
                    Add("{0} names {1}, which is not there", member.Name, name);
            }
        }
    }

    void CheckScene(const SceneData& scene) {
        if (!scene.VoxelFileName.IsNullOrEmpty() &&
            !fs::exists(editorRoot_.string() + scene.VoxelFileName.Str()))
            Add("its world {0} is not there", scene.VoxelFileName);
        for (const auto& point : *scene.Points) {
            for (const Text& next : *point->NextNames) {
                const auto other =
                    std::ranges::find_if(*scene.Points, [&](const auto& one) { return one->Name == next; });
                const bool isKnown = other != scene.Points->end() &&
                                     std::ranges::find((*other)->NextNames->AsSpan(), point->Name) !=
                                         (*other)->NextNames->AsSpan().end();
                if (!isKnown) Add("there is no way back from {0} to {1}", next, point->Name);
            }
        }
        for (const auto& region : *scene.Regions) {
            for (const auto& transport : region->GetAbilitiesOf<SceneTransportAbilityData>()) {
                const Ref<SceneData> next = datas_.Scenes.Get(transport->NextSceneID);
                const auto isGoal = [&](const auto& one) {
                    return one->Name == transport->NextScenePosition;
                };
                if (next != nullptr && std::ranges::none_of(*next->Regions, isGoal))
                    Add("{0} leads to {1} in scene {2}, which is not there", region->Name,
                        transport->NextScenePosition, next->ID);
            }
        }
    }

    const EditorTemplatesData& datas_;
    const fs::path editorRoot_;
    std::string place_;
};

}  // namespace

EditorTemplatesData ReadDataRoot(const fs::path& data_root, std::vector<std::string>& faults) {
    const auto root = OpenDataRoot(data_root);
    root->Templates().SetResourcesList(Varnis::CUtils::Split(root->LoadTextFromDataRoot("res.list"), '\n'));
    EditorTemplatesData datas(root->Templates(), {});

    // Missing settings keep their defaults.
    const auto readSettings = [&]<class T>(const char* name, Ref<T>& settings) {
        const TypeInfo& type = settings.template Cast<Object>()->GetType();
        if (const auto found = ReadXmlFile(data_root / name, type, faults))
            settings = found.template Cast<T>();
    };
    readSettings("config.xml", datas.DefaultConfig);
    readSettings("config_ext.xml", datas.ExtCFG);
    readSettings("terrain_definition.xml", datas.DefaultTerrainDefinitions);
    readSettings("unit_action_definition.xml", datas.DefaultUnitActionDefinitions);

    EditorTemplatesData::ForEachMap(datas, [&](auto& map) {
        const TypeInfo& type = TypeOf<TemplateOf<decltype(map)>>();
        std::map<std::int32_t, Ref<TemplateOf<decltype(map)>>> found;
        for (const fs::path& file : FilesIn(data_root / FolderOf(type), ".xml")) {
            const auto one = ReadXmlFile(file, type, faults).template As<TemplateOf<decltype(map)>>();
            if (one == nullptr) continue;
            found.emplace(one->ID, one);
            // Files are written and looked for under the id of their template.
            if (file.stem() != Varnis::ToText(one->ID))
                faults.push_back(
                    Format("{0}: it holds the id {1}, which has to be its name", file.string(), one->ID));
        }
        for (const auto& [id, one] : found) map.Add(id, one);
    });
    return datas;
}

void SaveDataRoot(EditorTemplatesData& datas, const fs::path& data_root, bool twins) {
    const ZoneDataFactory& factory = ZoneDataFactory::Factory();
    factory.OnEditorSaving(datas, data_root, false);
    // Records of scenes are found by their number alone, so numbers must not repeat among scenes and
    // templates.
    const auto all = MakeRef<ArrayList<Ref<TemplateData>>>();
    for (const auto& one : datas.AllTemplates(true)) all->Add(one);
    Varnis::SerialData::GenAllSerialNumber(all);

    WriteObject(data_root / "config.xml", datas.DefaultConfig, false);
    WriteObject(data_root / "config_ext.xml", datas.ExtCFG.Cast<Object>(), false);
    WriteObject(data_root / "terrain_definition.xml", datas.DefaultTerrainDefinitions, false);
    WriteObject(data_root / "unit_action_definition.xml", datas.DefaultUnitActionDefinitions, false);
    std::string resources;
    for (const std::string& name : datas.Resources)
        if (!name.empty()) resources += name + "\n";
    WriteText(data_root / "res.list", resources);

    const auto writeKind = [&](const std::string& folder, const auto& templates, const auto& write) {
        // Who was deleted would come back from a twin.
        for (const fs::path& twin : FilesIn(data_root / folder, ".bin")) fs::remove(twin);
        std::string list;
        for (const auto& one : templates) {
            list += Format("{0};{1}\n", one->EditorPath, one->ID);
            write(data_root / folder / (Varnis::ToText(one->ID) + ".xml"), one);
        }
        WriteText(data_root / folder / "dir.list", list);
    };
    Template::ForEachKind([&]<class T>(const char* folder) {
        std::vector<Ref<T>> templates;
        for (const auto& one : *all)
            if (auto found = one.template As<T>()) templates.push_back(std::move(found));
        writeKind(folder, templates,
                  [&](const fs::path& file, const auto& one) { WriteObject(file, one, twins); });
    });
    std::vector<Ref<SceneData>> scenes;
    for (const auto& one : *all)
        if (auto found = one.As<SceneData>()) scenes.push_back(std::move(found));
    writeKind("scenes", scenes, [&](const fs::path& file, const Ref<SceneData>& scene) {
        factory.OnEditorSavingSceneData(datas, *scene, data_root);
        // A scene that is read from its twin has the text of its terrain. The XML needs this text too, since
        // both must be equal.
        scene->SetTerrain(scene->ZoneData(), true);
        const bool isChanged = WriteObject(file, scene, twins);
        factory.OnEditorSavedSceneData(datas, *scene, data_root, isChanged);
    });
    factory.OnEditorPluginSaved(datas, data_root, false);
}

std::vector<std::string> FindFaults(EditorTemplatesData& datas, const fs::path& data_root,
                                    const fs::path& editor_root) {
    ZoneDataFactory::Factory().OnEditorCheckExistDatas(datas, data_root);
    FaultFinder finder(datas, editor_root);
    // Registers the records as the game does, which fails if a serial number is used twice.
    const auto root = OpenDataRoot(data_root);
    for (const auto& one : datas.AllTemplates(true)) {
        finder.Look(one);
        try {
            const auto scene = one.As<SceneData>();
            scene != nullptr ? root->Templates().RehashScene(scene) : root->Templates().RehashTemplate(one);
        } catch (const Varnis::DuplicateKeyException& error) {
            finder.Faults.emplace_back(error.what());
        }
    }
    return std::move(finder.Faults);
}

}  // namespace Orbel::Data::ZoneEditor
