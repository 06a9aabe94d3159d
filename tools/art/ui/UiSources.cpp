#include "tools/art/ui/UiSources.h"

#include <algorithm>

#include "tools/art/SourceFile.h"
#include "tools/art/fonts/FontSource.h"
#include "tools/art/ui/ComponentSource.h"
#include "tools/art/ui/Pictures.h"
#include "tools/art/ui/Placeholder.h"

namespace Art {

namespace {

constexpr std::string_view Start = "ui://";
// These packages are always loaded, so that all others may use what is in them.
const std::string CommonPackages[] = {"CommonPackage", "Common2Package"};

// Cuts an address into its package and its item.
std::pair<std::string_view, std::string_view> Cut(std::string_view address) {
    address.remove_prefix(Start.size());
    const std::size_t end = address.find('/');
    return {address.substr(0, end), address.substr(end + 1)};
}

// The addresses of all pictures that a component shows at some time.
std::vector<std::string> PicturesIn(const Kui::ComponentPlan& component) {
    std::vector<std::string> all;
    for (const Kui::NodePlan& node : component.Children) {
        all.push_back(node.Icon);
        for (const Kui::ListPlan& list : node.List)
            for (const Kui::RowPlan& row : list.Rows) all.push_back(row.Icon);
        for (const Kui::ChangedByPages& change : node.Changes)
            if (change.What == Kui::Property::Icon)
                for (const auto& page : change.Pages) all.push_back(page.Value.Text);
    }
    for (const Kui::TransitionPlan& transition : component.Transitions)
        for (const Kui::TrackPlan& track : transition.Tracks)
            if (track.What == Kui::Property::Icon)
                for (const auto& key : track.Keys) all.push_back(key.Value.Text);
    return all;
}

}  // namespace

UiSources::UiSources(const std::filesystem::path& folder, const Art::Palette& palette) : palette_(palette) {
    ReadStyles(folder / "styles.txt");
    std::vector<std::filesystem::path> folders;
    for (const auto& entry : std::filesystem::directory_iterator(folder))
        if (entry.is_directory()) folders.push_back(entry.path());
    std::ranges::sort(folders);
    for (const auto& package : folders) ReadPackage(package);

    // All heads are known by now, so components can refer to each other.
    for (auto& [name, package] : packages_) {
        package.Plan.Name = name;
        package.Plan.Styles = styles_;
        for (auto& [path, component] : package.Components)
            package.Plan.Components.push_back(
                ComponentSource(*this, name, component.File.string()).Read(component, path, english_));
        Kui::ForEachText(package.Plan,
                         [&](const std::string& key, std::string& text) { chinese_[key] = text; });
    }
    for (const std::string& address : Components()) {
        std::vector<std::string> outer;
        CheckNesting(address, outer);
    }
}

void UiSources::ReadStyles(const std::filesystem::path& file) {
    std::vector<Varnis::TextNode> lines;
    for (const Varnis::TextNode& line : ReadSource(file))
        for (const ColourVersion& version : VersionsOf(line.Parts))
            lines.push_back(version.InColour({line}).front());
    for (const Varnis::TextNode& line : lines) {
        Kui::TextStyle style;
        style.Name = line.Name;
        if (HasStyle(line.Name)) Refuse({file.string(), line.Line}, "there is already a style of this name");
        for (const Varnis::TextNode& field : line.Parts) {
            const Place place{file.string(), field.Line};
            Words words(field.Value, place);
            const auto colour = [&] {
                const std::string_view name = words.Next("a colour");
                const Engine::Colour* const found = palette_.Find(name);
                if (!found) Refuse(place, "there is no colour \"" + std::string(name) + "\"");
                return *found;
            };
            if (field.Name == "Size") {
                style.Size = words.NextNumber("the size");
            } else if (field.Name == "Font") {
                style.Font = words.Next("a font");
            } else if (field.Name == "Colour") {
                const Kui::Colour upper = colour(), lower = words.IsAtEnd() ? upper : colour();
                style.Colours = {upper, upper, lower, lower};
            } else if (field.Name == "Edge") {
                Kui::TextStyle::Coat coat{.Colour = colour(), .Width = words.NextNumber("the width")};
                if (!words.IsAtEnd()) coat.Drop = words.NextNumber("how much further down it is");
                if (!words.IsAtEnd()) coat.Colour.A = AlphaOf(words.NextNumber("the alpha"));
                style.Coats.push_back(coat);
            } else {
                Refuse(place, "a style has Size, Font, Colour and Edge");
            }
            words.End();
        }
        styles_.push_back(std::move(style));
    }
}

void UiSources::ReadPackage(const std::filesystem::path& folder) {
    const std::string name = folder.filename().string();
    // Names of assets are cut at a "_".
    if (name.find('_') != std::string::npos)
        Refuse({folder.string(), 1}, "the name of a package has no \"_\"");
    Package& package = packages_[name];
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
        const std::filesystem::path& file = entry.path();
        const std::string path = file.lexically_relative(folder).replace_extension().generic_string();
        if (file.extension() == ".txt") {
            const std::vector<Varnis::TextNode> lines = ReadSource(file);
            for (const ColourVersion& version : VersionsOf(lines)) {
                Component component{.File = file, .Lines = version.InColour(lines)};
                ComponentSource(*this, name, file.string()).ReadHead(component);
                package.Components.emplace(version.NameOf(path), std::move(component));
            }
        } else if (file.extension() == ".svg") {
            const PictureHead head = ReadPictureHead(file, path);
            const auto add = [&](const std::string& picture, const std::string& group) {
                for (const ColourVersion& version : VersionsOf(head.Colours)) {
                    const std::string versionPath = version.NameOf(picture);
                    package.Pictures.emplace(versionPath, head.Plan).first->second.Path = versionPath;
                    package.Drawings.emplace(versionPath, Drawing{file, version, group});
                }
            };
            if (head.Groups.empty()) add(path, {});
            for (const std::string& group : head.Groups)
                add((std::filesystem::path(path).parent_path() / group).generic_string(), group);
        }
    }
}

void UiSources::CheckNesting(const std::string& address, std::vector<std::string>& outer) const {
    const Component& component = ComponentAt(address);
    if (std::ranges::find(outer, address) != outer.end())
        Refuse({component.File.string(), 1}, "this component stands in itself");
    outer.push_back(address);
    for (const std::string& used : component.Uses) CheckNesting(used, outer);
    outer.pop_back();
}

std::vector<std::string> UiSources::Packages() const {
    std::vector<std::string> names;
    for (const auto& [name, package] : packages_) names.push_back(name);
    return names;
}

std::vector<std::string> UiSources::Components() const {
    std::vector<std::string> addresses;
    for (const auto& [name, package] : packages_)
        for (const auto& [path, component] : package.Components)
            addresses.push_back(std::string(Start) + name + "/" + path);
    return addresses;
}

std::set<std::string> UiSources::Names() const {
    std::set<std::string> names;
    for (const auto& [name, package] : packages_) {
        const auto add = [&](const auto& items) {
            for (const auto& item : items) {
                names.insert(name + "/" + item.first);
                names.insert(name + "/" + item.first.substr(item.first.rfind('/') + 1));
            }
        };
        add(package.Pictures);
        add(package.Components);
    }
    return names;
}

bool UiSources::TakeFromCommon(Package& package, const std::string& picture) const {
    for (const std::string& common : CommonPackages) {
        const auto found = packages_.find(common);
        if (found == packages_.end() || !found->second.Drawings.contains(picture)) continue;
        package.Drawings.emplace(picture, found->second.Drawings.at(picture));
        package.Pictures.emplace(picture, found->second.Pictures.at(picture)).first->second.Address.clear();
        return true;
    }
    return false;
}

void UiSources::Add(const std::string& name, const std::string& picture,
                    const std::shared_ptr<Engine::Texture>& texture) {
    Package& package = packages_[name];
    package.Painted.emplace(picture, texture);
    package.Pictures.emplace(picture, Kui::PicturePlan{.Path = picture, .Size = {IconSide, IconSide}});
}

std::set<std::string> UiSources::AddPlaceholders(const std::map<std::string, std::set<std::string>>& wanted,
                                                 const std::filesystem::path& font) {
    std::set<std::string> missing;
    std::unique_ptr<Fonts::Font> letters;
    for (const auto& [name, pictures] : wanted)
        for (const std::string& picture : pictures) {
            Package& package = packages_[name];
            const auto isNamed = [&](const auto& drawn) {
                return drawn.first.substr(drawn.first.rfind('/') + 1) == picture;
            };
            // A white shape of `icon/` does not stand for the toy of the same name.
            if (package.Pictures.contains(picture) || std::ranges::any_of(package.Components, isNamed) ||
                TakeFromCommon(package, picture) || std::ranges::any_of(package.Pictures, isNamed))
                continue;
            if (!letters) letters = std::make_unique<Fonts::Font>(ReadFontSource(font));
            Add(name, picture,
                DrawPlaceholder(*letters, palette_, picture, IconSide * PictureSheets::PixelsPerUnit));
            missing.insert(name + "/" + picture);
        }
    return missing;
}

std::map<std::filesystem::path, std::string> UiSources::Misplaced(
    const std::function<bool(const std::string& picture)>& isAsked) const {
    std::map<std::string, std::set<std::string>> packages;  // that show a picture, by its address
    for (const auto& [name, package] : packages_)
        if (name != "GalleryPackage")  // it shows all, for people who look for something
            for (const Kui::ComponentPlan& component : package.Plan.Components)
                for (const std::string& address : PicturesIn(component)) packages[address].insert(name);

    std::map<std::filesystem::path, std::set<std::string>> users;  // by drawing: a family stays together
    for (const std::string& common : CommonPackages) {
        const auto found = packages_.find(common);
        if (found == packages_.end()) continue;
        for (const auto& [picture, drawing] : found->second.Drawings) {
            const Kui::Vector2& size = found->second.Pictures.at(picture).Size;
            if (std::max(size.X, size.Y) <= IconSide) continue;
            std::set<std::string>& all = users[drawing.File];
            all.merge(packages[std::string(Start) + common + "/" + picture]);
            if (isAsked(picture.substr(picture.rfind('/') + 1))) all.insert(common);
        }
    }
    std::map<std::filesystem::path, std::string> misplaced;
    for (const auto& [file, all] : users)
        if (all.size() == 1 && std::ranges::find(CommonPackages, *all.begin()) == std::end(CommonPackages))
            misplaced.emplace(file, *all.begin());
    return misplaced;
}

std::vector<std::uint8_t> UiSources::MakeWithoutSheets(const std::string& name) const {
    const Package& package = packages_.at(name);
    Kui::PackagePlan plan = package.Plan;
    plan.Sheets = {{1, 1}};
    for (const auto& [path, picture] : package.Pictures) plan.Pictures.push_back(picture);
    return Kui::WritePackage(plan);
}

UiSources::PackageFiles UiSources::Make(const std::string& name) const {
    const Package& package = packages_.at(name);
    Kui::PackagePlan plan = package.Plan;
    PictureSheets sheets(palette_);
    for (const auto& [path, drawing] : package.Drawings)
        sheets.Add(drawing.File, package.Pictures.at(path), drawing.Version, drawing.Group);
    for (const auto& [path, picture] : package.Painted) sheets.Add(picture, package.Pictures.at(path));
    auto textures = sheets.Pack(plan);
    return {Kui::WritePackage(plan), std::move(textures)};
}

// ---- Items

template <class Items>
std::string UiSources::AddressOf(const std::string& package, std::string_view name,
                                 Items Package::*items) const {
    const auto has = [&](std::string_view where, std::string_view item) {
        const auto found = packages_.find(where);
        return found != packages_.end() && (found->second.*items).contains(item);
    };
    if (has(package, name)) return std::string(Start) + package + "/" + std::string(name);
    // Other packages do not count: they may not be loaded when this one is.
    for (const std::string& common : CommonPackages) {
        if (has(common, name)) return std::string(Start) + common + "/" + std::string(name);
        if (name.starts_with(common + "/") && has(common, name.substr(common.size() + 1)))
            return std::string(Start) + std::string(name);
    }
    return {};
}

std::string UiSources::AddressOfComponent(const std::string& package, std::string_view name) const {
    return AddressOf(package, name, &Package::Components);
}

std::string UiSources::AddressOfPicture(const std::string& package, std::string_view name) const {
    return AddressOf(package, name, &Package::Pictures);
}

const UiSources::Component& UiSources::ComponentAt(std::string_view address) const {
    const auto [package, item] = Cut(address);
    return packages_.find(package)->second.Components.find(item)->second;
}

const Kui::PicturePlan& UiSources::PictureAt(std::string_view address) const {
    const auto [package, item] = Cut(address);
    return packages_.find(package)->second.Pictures.find(item)->second;
}

bool UiSources::HasStyle(std::string_view name) const {
    return std::ranges::find(styles_, name, &Kui::TextStyle::Name) != styles_.end();
}

}  // namespace Art
