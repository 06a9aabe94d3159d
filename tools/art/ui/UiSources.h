#pragma once

#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "framework/core/util/TextNode.h"
#include "framework/uikit/packages/LanguageFile.h"
#include "framework/uikit/packages/Plans.h"
#include "platform/engine/assets/Texture.h"
#include "tools/art/Palette.h"
#include "tools/art/ui/Colours.h"

namespace Art {

// The windows of the game as sources: art/ui has a folder for each package, with a text for each component
// and an SVG file for each picture; folders in it are part of their names. ComponentSource.h tells the form
// of a component. styles.txt beside the packages says how letters look (Kui::TextStyle):
//
//     call:
//       Size: 128
//       Colour: LightSun Sun           one, or the upper and the lower one
//       Font: Rounded                  the usual one when nothing is said
//       Edge: DarkSun 0 8              the letters once more, below themselves: colour, how much thicker and
//       Edge: Ink 14 12 0.5            how much further down they are, alpha; the first lies next to them
//
// Every mistake raises FormatException with file and line.
class UiSources {
public:
    UiSources(const std::filesystem::path& folder, const Palette& palette);

    std::vector<std::string> Packages() const;

    // The addresses of all components.
    std::vector<std::string> Components() const;

    // The names of all pictures and components, as code and tables find them: "CommonPackage/icon/close", and
    // "CommonPackage/close" as well.
    std::set<std::string> Names() const;

    // Adds a picture that is drawn already to a package. Windows show it as large as icons, IconSide units.
    static constexpr int IconSide = 96;
    void Add(const std::string& package, const std::string& picture,
             const std::shared_ptr<Engine::Texture>& texture);

    // `wanted` tells for each package which pictures the game asks for by name. A package that lacks one gets
    // it from a common package, or else a placeholder that shows the name. Returns all placeholders, as
    // "Common2Package/hat".
    std::set<std::string> AddPlaceholders(const std::map<std::string, std::set<std::string>>& wanted,
                                          const std::filesystem::path& font);

    // Drawings in the common packages that only the components of one other package show, with that package.
    // They belong there. Icons may stay: they are a set from which every window takes. `isAsked` tells
    // whether code or tables ask for a picture by its name.
    std::map<std::filesystem::path, std::string> Misplaced(
        const std::function<bool(const std::string& picture)>& isAsked) const;

    // What a game loads of a package.
    struct PackageFiles {
        std::vector<std::uint8_t> Descriptor;                  // NAME_fui.bytes
        std::vector<std::shared_ptr<Engine::Texture>> Sheets;  // NAME_atlas0.png and so on
    };
    PackageFiles Make(const std::string& package) const;
    // Only the descriptor, since drawing the pictures takes long. It has all of them in one tiny sheet.
    std::vector<std::uint8_t> MakeWithoutSheets(const std::string& package) const;

    // The texts of all packages, for lang/zh_cn.xml and lang/en.xml.
    const Kui::LanguageTexts& Chinese() const noexcept { return chinese_; }
    const Kui::LanguageTexts& English() const noexcept { return english_; }

    // ---- For components that refer to others

    struct Component {
        std::filesystem::path File;
        std::vector<Varnis::TextNode> Lines;
        Kui::NodeKind Kind = Kui::NodeKind::Component;
        Kui::Vector2 Size;
        std::vector<std::string> Uses;  // addresses of components in it
    };
    struct Drawing {
        std::filesystem::path File;
        ColourVersion Version;
        std::string Group;  // empty for all of it
    };
    struct Package {
        std::map<std::string, Component, std::less<>> Components;
        std::map<std::string, Kui::PicturePlan, std::less<>> Pictures;
        std::map<std::string, Drawing, std::less<>> Drawings;
        std::map<std::string, std::shared_ptr<Engine::Texture>, std::less<>> Painted;  // without a file
        Kui::PackagePlan Plan;
    };

    // The address of an item that `package` names: its own, or one of the common packages
    // ("Common2Package/item" when its own has that name, too). Empty when there is none.
    std::string AddressOfComponent(const std::string& package, std::string_view name) const;
    std::string AddressOfPicture(const std::string& package, std::string_view name) const;
    const Component& ComponentAt(std::string_view address) const;
    const Kui::PicturePlan& PictureAt(std::string_view address) const;
    bool HasStyle(std::string_view name) const;
    const Art::Palette& Palette() const noexcept { return palette_; }

private:
    template <class Items>
    std::string AddressOf(const std::string& package, std::string_view name, Items Package::*items) const;
    void ReadStyles(const std::filesystem::path& file);
    void ReadPackage(const std::filesystem::path& folder);
    bool TakeFromCommon(Package& package, const std::string& picture) const;
    void CheckNesting(const std::string& address, std::vector<std::string>& outer) const;

    const Art::Palette& palette_;
    std::vector<Kui::TextStyle> styles_;
    std::map<std::string, Package, std::less<>> packages_;
    Kui::LanguageTexts chinese_;
    Kui::LanguageTexts english_;
};

}  // namespace Art
