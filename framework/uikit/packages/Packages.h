#pragma once

#include <functional>
#include <map>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <typeinfo>

#include "framework/core/threading/Task.h"
#include "framework/uikit/drawing/Picture.h"
#include "framework/uikit/nodes/Component.h"
#include "framework/uikit/packages/LanguageFile.h"

namespace Kui {

class Loader;
class Root;

// The packages that are loaded, and the components and pictures in them:
//
//     packages.Add(descriptor, "HUDPackage", load);
//     const Ref<Component> card = packages.Create("ui://CommonPackage/coin_item");
//
// The address of an item is "ui://", its package, and its name with or without its folders. Its source can
// give it a second address of a single word: "ui://5ufu3mpqu9la21".
class Packages {
public:
    // Returns an asset such as "HUDPackage_atlas0" with ".png", at once or later. Null if there is none.
    using AssetLoader = std::function<Varnis::Task<std::shared_ptr<Engine::Asset>>(
        const std::string& name, const std::string& extension)>;

    explicit Packages(Kui::Root& root) : root_(root) {}

    // The names of assets are `prefix`, "_" and the name of a file. Raises FormatException for a broken
    // descriptor, and InvalidOperationException if the package is there already; nothing is added then.
    void Add(std::span<const std::uint8_t> descriptor, const std::string& prefix, AssetLoader load);
    // Nodes that are still held keep what they show.
    void Remove(std::string_view package);
    // Drop the pictures of a package, and load them again. Both raise InvalidOperationException for an
    // unknown package.
    void UnloadAssets(std::string_view package);
    void ReloadAssets(std::string_view package);

    // Empty if there is no such item.
    std::string AddressOf(std::string_view package, std::string_view item) const;

    // Returns null, with an error in the log, for an unknown address. If no class is bound to the address,
    // the source decides: it may be a Component, a Label, a Button and so on.
    Ref<Component> Create(std::string_view address);
    // Makes a T, whatever class is bound to the address.
    template <class T>
    Ref<T> Create(std::string_view address) {
        return Create(address, [] { return MakeRef<T>(); }).template As<T>();
    }
    // From now on the item is made as a T wherever it appears, also inside other components.
    template <class T>
    void Bind(const std::string& address) {
        bound_[address] = [] { return MakeRef<T>(); };
    }

    // From now on all loaders are made as a T, which can bring pictures from elsewhere, see
    // Loader::LoadExternal.
    template <class T>
    void BindLoader() {
        loader_ = [] { return MakeRef<T>(); };
    }

    // Null, with an error in the log, for an unknown address.
    std::shared_ptr<const Picture> FindPicture(std::string_view address) const;
    // Null, without an error, for an unknown address.
    std::shared_ptr<const Picture> TryPicture(std::string_view address) const;
    std::shared_ptr<const TextStyle> FindStyle(std::string_view name) const;
    static std::shared_ptr<const TextStyle> DefaultStyle();

    // Sets the texts of a language, by their keys. Components that are made from now on use them.
    void SetTexts(LanguageTexts texts);

    // How many nodes made from a package still exist, also after the package was removed.
    int NodesLeft(std::string_view package) const;

private:
    using Creation = std::function<Ref<Component>()>;
    struct Package {
        PackagePlan Source;
        // The source, with its texts in the current language.
        std::shared_ptr<const PackagePlan> Plan;
        std::string Prefix;
        AssetLoader Load;
        std::vector<std::shared_ptr<Sheet>> Sheets;
        std::map<std::string, std::size_t, std::less<>> Components;  // indices in the plan
        std::map<std::string, std::shared_ptr<const Picture>, std::less<>> Pictures;
    };

    const Package* FindPackage(std::string_view& address) const;
    void AddOtherAddress(const PackagePlan& package, const std::string& address, const std::string& path);
    Package& Expect(std::string_view package);
    void LoadSheets(const Package& package);
    Ref<Component> Create(std::string_view address, const Creation& creation);
    Ref<Component> Make(const Package& package, const ComponentPlan& plan, const Creation& creation);
    Ref<Node> MakeChild(const NodePlan& plan);
    void AddChildren(const ComponentPlan& plan, const Ref<Component>& component,
                     const std::shared_ptr<const Sheet>& sheet);
    void Translate(Package& package) const;

    Kui::Root& root_;
    std::map<std::string, Package, std::less<>> packages_;
    // The package and the item for each second address.
    std::map<std::string, std::pair<std::string, std::string>, std::less<>> otherAddresses_;
    std::map<std::string, std::shared_ptr<const TextStyle>, std::less<>> styles_;
    // One for each package, held by all nodes that are made from it. Its uses are the number of these nodes.
    std::map<std::string, std::shared_ptr<const void>, std::less<>> origins_;
    std::map<std::string, Creation, std::less<>> bound_;
    std::function<Ref<Loader>()> loader_;
    LanguageTexts texts_;
    // For the component that is being made: how deep components stand in each other, and how many nodes were
    // made.
    int depth_ = 0;
    int made_ = 0;
};

}  // namespace Kui
