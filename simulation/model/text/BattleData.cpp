/*
 * Loads a folder of battle files into an asset database and turns single assets back into files.
 * LoadBattleFiles collects the texts, and BattleDataReader works in two passes: Make parses each
 * file and registers an empty asset under its name, then Read fills the fields, when every name
 * can be resolved. An asset's name is its path without the ending, below the last part of the
 * folder's path. WriteBattleFile goes the other way and needs the names that loading gave.
 */
#include "simulation/model/text/BattleData.h"

#include <algorithm>
#include <stdexcept>

#include "framework/core/base/Exceptions.h"
#include "framework/io/Resource.h"
#include "platform/lockstep/memory/Checksum.h"
#include "simulation/model/Lockstep.schema.io.h"
#include "simulation/model/assets/Map.h"
#include "simulation/model/text/AssetKinds.h"
#include "simulation/model/text/CourseText.h"
#include "simulation/model/text/EntityText.h"

namespace Simulation {

namespace Resource = Varnis::IO::Resource;
using Lockstep::AssetBase;
using Lockstep::AssetDatabase;
using Lockstep::EntityPrototype;
using Lockstep::SimulationConfig;
using Varnis::ArgumentException;
using Varnis::FormatException;

namespace {

constexpr std::string_view MapEnding = ".map";
constexpr std::string_view EntityEnding = ".entity";
constexpr std::string_view AssetEnding = ".asset";
constexpr std::string_view CourseEnding = ".course";
constexpr std::string_view PieceEnding = ".piece";
constexpr std::string_view SettingPart = "_setting";         // behind the name of its map
constexpr std::string_view StaticsName = "StaticColliders";  // in a map, beside its entities
constexpr std::string_view PrototypePart = "|EntityPrototype";

// What all paths of the assets below a folder begin with, see AssetDatabase::SearchPaths.
std::string PathOf(const std::string& folder) {
    // "Data/Battle" gives "Battle/". Without a slash, find returns npos, and npos + 1 keeps the
    // whole name.
    return folder.substr(folder.find('/') + 1) + "/";
}

// The names of entities are added for each file.
TextNames NamesIn(const AssetDatabase& assets) {
    // Without a SimulationConfig the list of layers stays empty.
    const auto* const config = dynamic_cast<const SimulationConfig*>(assets.Find(SimulationConfig::Default));
    return {assets, PathOf(assets.SearchPaths[0]), config ? config->Layers : std::vector<std::string>(), {}};
}

// First makes all assets, so that each can name any other, and then reads their fields.
class BattleDataReader {
public:
    BattleDataReader(const std::string& folder, const std::vector<BattleFile>& files) {
        // Set before anything else, since NamesIn takes the first search path.
        assets_.SearchPaths = {folder};
        for (const BattleFile& file : files) Make(folder, file);
        // SimulationConfig is read first, since it names the layers.
        std::ranges::stable_partition(entries_, [](const Entry& entry) {
            return entry.Kind && entry.Kind->Type == typeid(SimulationConfig);
        });
        for (const Entry& entry : entries_) Read(entry);
        // Taken from the texts as they were given, not from the assets read from them.
        assets_.Digest = DigestOf(files);
    }

    AssetDatabase Take() { return std::move(assets_); }

private:
    struct Entry {
        std::string File;
        std::vector<TextNode> Nodes;
        const AssetKind* Kind;  // null for maps and entities
        std::shared_ptr<AssetBase> Asset;
        std::shared_ptr<MapSetting> Setting = nullptr;  // of a course
    };

    void Make(const std::string& folder, const BattleFile& file) {
        // The full path is kept for error messages; file.Path alone decides the name.
        Entry entry{folder + "/" + file.Path, {}, nullptr, nullptr};
        const auto fail = [&](const std::string& what) { throw FormatException(entry.File + ":1: " + what); };
        // "maps/a.map" splits into "maps/a" and ".map". A file without a dot has an empty ending
        // and is refused below.
        std::string path = file.Path.substr(0, file.Path.rfind('.'));
        const std::string_view ending = std::string_view(file.Path).substr(path.size());
        if (ending != MapEnding && ending != EntityEnding && ending != AssetEnding &&
            ending != CourseEnding && ending != PieceEnding)
            fail("this is neither a map, a course, a piece, an entity nor an asset");
        entry.Nodes = Varnis::ReadNodes(entry.File, file.Text);
        if (ending == PieceEnding) {
            // Pieces go by their bare name without folders and become no asset; ReadCourse gets
            // them once all files are made.
            pieces_[path.substr(path.rfind('/') + 1)] = {entry.File, std::move(entry.Nodes)};
            return;
        }
        if (ending == MapEnding) {
            entry.Asset = std::make_shared<Map>();
        } else if (ending == CourseEnding) {
            // One course file yields two assets: the map and its setting.
            entry.Asset = std::make_shared<Map>();
            entry.Setting = std::make_shared<MapSetting>();
        } else if (ending == EntityEnding) {
            entry.Asset = std::make_shared<EntityPrototype>();
            // The suffix sets an entity apart from a map of the same path.
            path += PrototypePart;
        } else {
            if (entry.Nodes.size() != 1) fail("a file holds one asset, below the name of its kind");
            entry.Kind = AssetKind::Find(entry.Nodes[0].Name);
            if (!entry.Kind) fail("there is no kind of asset \"" + entry.Nodes[0].Name + "\"");
            entry.Asset = entry.Kind->Make();
            // Here `path` still lacks the folder's prefix. The id has to be set before the asset
            // is added: "Default/CharacterController3DConfig.asset" gets id 4.
            if (path == "Default/" + std::string(entry.Kind->Name)) entry.Asset->Guid = entry.Kind->Default;
        }
        if (!TextNames::IsUsable(path)) fail("no field could name this asset");
        path.insert(0, PathOf(folder));
        const auto add = [&](const std::shared_ptr<AssetBase>& asset, const std::string& name) {
            // Different endings can lead to one name: "a.map" and "a.course" both become "a".
            if (assets_.Find(name)) fail("another file holds an asset of this name");
            try {
                // A refusal by the database is passed on as a format error that names the file.
                assets_.Add(asset, name);
            } catch (const std::invalid_argument& error) {
                fail(error.what());
            }
        };
        add(entry.Asset, path);
        // The map is already added, so `path` can be extended: course "a" has its setting at
        // "a_setting".
        if (entry.Setting) add(entry.Setting, path.append(SettingPart));
        entries_.push_back(std::move(entry));
    }

    void Read(const Entry& entry) {
        // Made anew for each file, because the names of entities differ and the layers are known
        // once SimulationConfig has been read.
        TextNames names = NamesIn(assets_);
        FieldReader reader(entry.File, names);
        if (entry.Kind) {
            const TextNode& node = entry.Nodes[0];
            reader.Within(node, node.Name, [&] {
                FieldReader::CheckParts(node);
                entry.Kind->Read(reader, node.Parts, *entry.Asset);
            });
        } else if (entry.Setting) {
            // Courses are checked before maps, since their asset is a Map too and would match the
            // cast below.
            ReadCourse(entry.File, entry.Nodes, pieces_, names, static_cast<Map&>(*entry.Asset),
                       *entry.Setting);
        } else if (auto* const map = dynamic_cast<Map*>(entry.Asset.get())) {
            ReadMap(reader, entry.Nodes, names, *map);
        } else {
            // A prototype stands alone, so the only entity its fields can name is itself.
            names.Entities = {std::string(TextNames::Self)};
            static_cast<EntityPrototype&>(*entry.Asset).Components = ReadEntity(reader, entry.Nodes);
        }
    }

    static void ReadMap(FieldReader& reader, std::vector<TextNode> nodes, TextNames& names, Map& map) {
        // The static colliders are fields of the map and no entity, so their node is read and then
        // taken out of the copied list.
        const auto statics = std::ranges::find(nodes, StaticsName, &TextNode::Name);
        if (statics != nodes.end()) {
            reader.ReadFields<Lockstep::MapAsset>({*statics}, map);
            nodes.erase(statics);
        }
        // All names are gathered before the first entity is read, so that one can refer to another
        // further down.
        for (const TextNode& node : nodes) names.Entities.push_back(node.Name);
        for (const TextNode& node : nodes)
            reader.Within(node, node.Name, [&] {
                FieldReader::CheckName(nodes, node);
                FieldReader::CheckParts(node);
                if (!TextNames::IsUsable(node.Name) || node.Name == StaticsName)
                    throw FormatException("no field could name this entity");
                // Entities are added in the order of their names, so the same index fits both
                // lists; WriteBattleFile depends on this.
                map.Entities.push_back(ReadEntity(reader, node.Parts));
            });
        map.Names = std::move(names.Entities);
    }

    AssetDatabase assets_;
    std::vector<Entry> entries_;
    Pieces pieces_;
};

// `path` is that of a folder below `root`, with "/" behind it unless it is empty.
void LoadFiles(const std::string& root, const std::string& path, std::vector<BattleFile>& files) {
    // Drops the slash at the end: root "Data" and path "a/b/" give "Data/a/b".
    const std::string folder = root + (path.empty() ? "" : "/" + path.substr(0, path.size() - 1));
    const Varnis::IO::ResourceNames names = Resource::ListFiles(folder, false);
    const Varnis::IO::ResourceNames folders = Resource::ListDirectories(folder, false);
    // An empty folder is fine; only a missing listing is an error.
    if (!names || !folders) throw Varnis::IOException("there is no folder " + folder);
    for (const std::string& name : *names) {
        if (name == "README.md") continue;  // for people alone
        const Varnis::Text text = Resource::LoadAllText(folder + "/" + name);
        if (text.IsNull()) throw Varnis::IOException("cannot read " + folder + "/" + name);
        files.push_back({path + name, text.Str()});
    }
    // Goes down into each folder, with its name added to the paths of the files.
    for (const std::string& name : *folders) LoadFiles(root, path + name + "/", files);
}

}  // namespace

std::vector<BattleFile> LoadBattleFiles(const std::string& folder) {
    std::vector<BattleFile> files;
    LoadFiles(folder, "", files);
    // The order in which assets are made then does not hang on how the folders were listed.
    std::ranges::sort(files, {}, &BattleFile::Path);
    return files;
}

std::uint64_t DigestOf(const std::vector<BattleFile>& files) {
    // A sum that may wrap, so the order of the files does not matter. The checksum of the path
    // goes into that of the text, so that a renamed file counts as a change.
    std::uint64_t digest = 0;
    for (const BattleFile& file : files)
        digest += Lockstep::Checksum(std::as_bytes(std::span(file.Text)),
                                     Lockstep::Checksum(std::as_bytes(std::span(file.Path))));
    return digest;
}

AssetDatabase LoadBattleData(const std::string& folder) {
    return ReadBattleData(folder, LoadBattleFiles(folder));
}

AssetDatabase ReadBattleData(const std::string& folder, const std::vector<BattleFile>& files) {
    return BattleDataReader(folder, files).Take();
}

const AssetBase* FindBattleAsset(const AssetDatabase& assets, std::string_view name) {
    // `name` is relative to the battle folder and has no ending; entities need their
    // "|EntityPrototype".
    return assets.SearchPaths.empty() ? nullptr : assets.Find(PathOf(assets.SearchPaths[0]).append(name));
}

BattleFile WriteBattleFile(const AssetBase& asset, const AssetDatabase& assets) {
    // NamesIn would otherwise reach for a first search path that does not exist.
    if (assets.SearchPaths.empty()) throw ArgumentException("these assets lie in no folder");
    TextNames names = NamesIn(assets);
    const FieldWriter writer(names);
    std::string path = names.NameOf(asset.Guid);
    if (const auto* const map = dynamic_cast<const Map*>(&asset)) {
        // A map made from a course takes this way too and comes out as a plain ".map" with all its
        // entities.
        names.Entities = map->Names;
        std::string text = Varnis::ToText(writer.Write<Lockstep::MapAsset>(*map));
        // Entities follow the map's own fields, with an extra line end between blocks but none at
        // the start.
        for (std::size_t i = 0; i < map->Entities.size(); ++i)
            text += (text.empty() ? "" : "\n") +
                    Varnis::ToText({{map->Names[i], {}, 0, WriteEntity(writer, *map->Entities[i])}});
        return {path.append(MapEnding), text};
    }
    if (const auto* const entity = dynamic_cast<const EntityPrototype*>(&asset)) {
        names.Entities = {std::string(TextNames::Self)};
        // Takes off by length what Make added, so "a|EntityPrototype" becomes "a.entity" again.
        path.resize(path.size() - PrototypePart.size());
        return {path.append(EntityEnding), ToText(WriteEntity(writer, *entity->Components))};
    }
    // Looks at the actual type of the asset, not at AssetBase.
    const AssetKind* const kind = AssetKind::Find(typeid(asset));
    if (!kind) throw ArgumentException("no file can hold an asset of this kind");
    return {path.append(AssetEnding),
            Varnis::ToText({{std::string(kind->Name), {}, 0, kind->Write(writer, asset)}})};
}

}  // namespace Simulation
