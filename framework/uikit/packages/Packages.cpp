/*
 * Holds the loaded packages and builds trees of nodes from their plans. Add reads a descriptor,
 * indexes its items and asks for its textures, which may arrive after the first nodes are made.
 * Create resolves an address, Make builds the component, and AddChildren and MakeChild build what
 * is in it; MakeChild calls Create again for nested items, so the four recurse, bounded by
 * `depth_` and `made_`. Nodes share plans, sheets and origins with their package, which is why it
 * can be translated, unloaded or removed while they exist.
 */
#include "framework/uikit/packages/Packages.h"

#include <utility>

#include "framework/core/base/DepthLimit.h"
#include "framework/uikit/lists/List.h"
#include "framework/uikit/nodes/Button.h"
#include "framework/uikit/nodes/ComboBox.h"
#include "framework/uikit/nodes/Graph.h"
#include "framework/uikit/nodes/Group.h"
#include "framework/uikit/nodes/Loader.h"
#include "framework/uikit/nodes/Root.h"
#include "framework/uikit/nodes/Slider.h"
#include "framework/uikit/text/TextInput.h"

namespace Kui {

namespace {

constexpr std::string_view Start = "ui://";
// No window needs this many nodes. Packages arrive over the network, and a few bytes could ask for billions.
constexpr int MostNodes = 20000;

// "dialog/ok" can be named "ok" as well.
template <class Items, class Item>
void AddItem(Items& items, const std::string& path, const Item& item) {
    // A full path replaces an entry, a short name yields to one. After "a/ok" and "b/ok", "ok"
    // means "a/ok"; an item whose whole path is "ok" takes the name over. Without a slash, rfind
    // gives npos, and npos + 1 is 0, so the whole path is used.
    items.insert_or_assign(path, item);
    items.emplace(path.substr(path.rfind('/') + 1), item);
}

std::shared_ptr<const Picture> MakePicture(const PicturePlan& plan, const SheetPlan& sheet,
                                           std::shared_ptr<const Sheet> source) {
    // Turns pixels counted from the top into fractions counted from the bottom: in a sheet of 200
    // by 100, the point (50, 25) becomes (0.25, 0.75). ReadPackage has refused sheets without a
    // width or height, so the divisions hold.
    const auto corner = [&](int x, int y) {
        return Vector2(static_cast<float>(x) / sheet.Width, 1 - static_cast<float>(y) / sheet.Height);
    };
    return std::make_shared<Picture>(Picture{.Sheet = std::move(source),
                                             .UpperLeft = corner(plan.X, plan.Y),
                                             .LowerRight = corner(plan.X + plan.Width, plan.Y + plan.Height),
                                             .Size = plan.Size,
                                             .Outside = plan.Outside,
                                             .Corners = plan.Corners,
                                             .IsOpaque = plan.IsOpaque});
}

}  // namespace

// ---- Packages

void Packages::Add(std::span<const std::uint8_t> descriptor, const std::string& prefix, AssetLoader load) {
    // Reading the descriptor and looking for the name both come before the first change to a
    // member, so a refused package leaves nothing behind.
    Package package{.Source = ReadPackage(descriptor), .Prefix = prefix, .Load = std::move(load)};
    const PackagePlan& plan = package.Source;
    if (packages_.contains(plan.Name))
        throw Varnis::InvalidOperationException("The package " + plan.Name + " is there already.");
    for (std::size_t i = 0; i < plan.Components.size(); ++i) {
        // An index, not a pointer, since Translate replaces the plan; the same index finds the
        // component in each translation.
        AddItem(package.Components, plan.Components[i].Path, i);
        AddOtherAddress(plan, plan.Components[i].Address, plan.Components[i].Path);
    }
    // The sheets are made before the pictures, which point to them, and stay without a texture
    // until LoadSheets has an answer.
    for (std::size_t i = 0; i < plan.Sheets.size(); ++i)
        package.Sheets.push_back(std::make_shared<Sheet>(Sheet{.Texture = nullptr, .HasWhite = true}));
    for (const PicturePlan& picture : plan.Pictures) {
        AddItem(package.Pictures, picture.Path,
                MakePicture(picture, plan.Sheets[picture.Sheet], package.Sheets[picture.Sheet]));
        AddOtherAddress(plan, picture.Address, picture.Path);
    }
    // Styles are shared by all packages: the first with a given name stays, also after its package
    // is removed.
    for (const TextStyle& style : plan.Styles)
        styles_.try_emplace(style.Name, std::make_shared<TextStyle>(style));
    Translate(package);
    // If the package was there before, its old origin is kept, so nodes from that time still count
    // in NodesLeft.
    origins_.try_emplace(plan.Name, std::make_shared<char>());
    LoadSheets(packages_.emplace(plan.Name, std::move(package)).first->second);
}

void Packages::AddOtherAddress(const PackagePlan& package, const std::string& address,
                               const std::string& path) {
    if (!address.empty()) otherAddresses_.insert_or_assign(address, std::pair(package.Name, path));
}

// Second addresses go too, because FindPackage uses the package of each without checking that it
// exists. The origin stays for NodesLeft.
void Packages::Remove(std::string_view package) {
    std::erase_if(otherAddresses_, [&](const auto& other) { return other.second.first == package; });
    if (const auto found = packages_.find(package); found != packages_.end()) packages_.erase(found);
}

void Packages::LoadSheets(const Package& package) {
    for (std::size_t i = 0; i < package.Sheets.size(); ++i) {
        const std::string name = package.Prefix + "_atlas" + std::to_string(i);
        package.Load(name, ".png")
            .OnComplete([sheet = std::weak_ptr(package.Sheets[i]), name](const auto& task) {
                // The sheet is held weakly, so a slow load does not keep it alive once the package
                // and its pictures are gone. The callback captures no `this` either, and looks the
                // root up anew, so it may run late.
                const auto waiting = sheet.lock();
                if (!waiting) return;
                if (task.IsCompletedSuccessfully())
                    waiting->Texture = std::dynamic_pointer_cast<Engine::Texture>(task.GetResult());
                else if (const auto error = task.Exception())
                    Log().Error("The pictures " + name + " cannot be loaded", error);
                // Covers a failed load, a null result and an asset that is no texture, which the
                // cast turns into null. If a reload fails while the old texture is still there,
                // that texture stays and only the error above is logged.
                if (!waiting->Texture) Log().Error("There are no pictures " + name);
                if (Kui::Root* const root = Kui::Root::Find()) root->DrawAgain();
            });
    }
}

Packages::Package& Packages::Expect(std::string_view package) {
    const auto found = packages_.find(package);
    if (found == packages_.end())
        throw Varnis::InvalidOperationException("There is no package " + std::string(package) + ".");
    return found->second;
}

void Packages::UnloadAssets(std::string_view package) {
    // Pictures point to the sheet and not to its texture, so this reaches all of them at once, and
    // ReloadAssets can fill the same sheets again without new nodes.
    for (const auto& sheet : Expect(package).Sheets) sheet->Texture = nullptr;
    root_.DrawAgain();
}

void Packages::ReloadAssets(std::string_view package) {
    LoadSheets(Expect(package));
}

void Packages::Translate(Package& package) const {
    // Starts from the source each time, so a text that the new language lacks returns to the
    // source and does not stay in the former language. The result is a new plan; components made
    // earlier hold on to theirs.
    PackagePlan plan = package.Source;
    if (!texts_.empty())
        ForEachText(plan, [&](const std::string& key, std::string& text) {
            if (const auto found = texts_.find(key); found != texts_.end()) text = found->second;
        });
    package.Plan = std::make_shared<const PackagePlan>(std::move(plan));
}

void Packages::SetTexts(LanguageTexts texts) {
    texts_ = std::move(texts);
    for (auto& [name, package] : packages_) Translate(package);
}

int Packages::NodesLeft(std::string_view package) const {
    const auto found = origins_.find(package);
    // One use is the map's own: with three nodes left the count is 4, and 3 is returned. Nested
    // components from another package count for that package.
    return found != origins_.end() ? static_cast<int>(found->second.use_count()) - 1 : 0;
}

// ---- Items

// Returns the package, and leaves the name of the item in `address`.
const Packages::Package* Packages::FindPackage(std::string_view& address) const {
    if (!address.starts_with(Start)) return nullptr;
    const std::string_view rest = address.substr(Start.size());
    const std::size_t end = rest.find('/');
    if (end == std::string_view::npos) {
        const auto other = otherAddresses_.find(rest);
        if (other == otherAddresses_.end()) return nullptr;
        // From here `address` points into `otherAddresses_`, so it is valid only until that entry
        // is replaced or removed.
        address = other->second.second;
        return &packages_.find(other->second.first)->second;
    }
    const auto found = packages_.find(rest.substr(0, end));
    if (found == packages_.end()) return nullptr;
    address = rest.substr(end + 1);
    return &found->second;
}

// The item is put into the address as it was given, so a short name gives a short address.
std::string Packages::AddressOf(std::string_view package, std::string_view item) const {
    const auto found = packages_.find(package);
    if (found == packages_.end()) return {};
    if (!found->second.Components.contains(item) && !found->second.Pictures.contains(item)) return {};
    return std::string(Start).append(package).append("/").append(item);
}

std::shared_ptr<const Picture> Packages::TryPicture(std::string_view address) const {
    if (const Package* const package = FindPackage(address))
        if (const auto found = package->Pictures.find(address); found != package->Pictures.end())
            return found->second;
    return nullptr;
}

std::shared_ptr<const Picture> Packages::FindPicture(std::string_view address) const {
    if (auto found = TryPicture(address)) return found;
    Log().Error("There is no picture \"" + std::string(address) + "\"");
    return nullptr;
}

std::shared_ptr<const TextStyle> Packages::FindStyle(std::string_view name) const {
    if (const auto found = styles_.find(name); found != styles_.end()) return found->second;
    Log().Error("There is no text style \"" + std::string(name) + "\"");
    return nullptr;
}

std::shared_ptr<const TextStyle> Packages::DefaultStyle() {
    // Never destroyed, so the style can still be used while other static objects are torn down at
    // exit.
    static const auto& style = *new std::shared_ptr<const TextStyle>(std::make_shared<TextStyle>());
    return style;
}

// ---- Components

Ref<Component> Packages::Create(std::string_view address) {
    return Create(address, nullptr);
}

Ref<Component> Packages::Create(std::string_view address, const Creation& creation) {
    std::string_view item = address;
    const Package* const package = FindPackage(item);
    // Without a package there is no map to take an iterator from, so an empty one of the same type
    // stands in. The test below looks at `package` first and never compares it.
    const auto found = package ? package->Components.find(item) : decltype(package->Components.end())();
    if (!package || found == package->Components.end()) {
        Log().Error("There is no component \"" + std::string(address) + "\"");
        return nullptr;
    }
    // Only the outermost call starts a new count. Calls from MakeChild, or from a hook that runs
    // meanwhile, add to the same total.
    if (depth_ == 0) made_ = 0;
    // A component that contains itself ends at the depth limit. The number of nodes is looked at
    // only before each component, so the children of one component can carry it past MostNodes.
    // MakeChild puts an empty component in place of a refused one.
    if (depth_ >= Varnis::DepthLimit || made_ > MostNodes) {
        Log().Error("The component \"" + std::string(address) + "\" has too much in it");
        return nullptr;
    }
    ++depth_;
    try {
        const Ref<Component> component = Make(*package, package->Plan->Components[found->second], creation);
        --depth_;
        return component;
    } catch (...) {
        // Without this an exception would leave `depth_` above 0 for good, and `made_` would never
        // be reset.
        --depth_;
        throw;
    }
}

namespace {

Ref<Component> MakeOfKind(NodeKind kind) {
    switch (kind) {
        case NodeKind::Button:
            return MakeRef<Button>();
        case NodeKind::Label:
            return MakeRef<Label>();
        case NodeKind::Progress:
            return MakeRef<ProgressBar>();
        case NodeKind::Slider:
            return MakeRef<Slider>();
        case NodeKind::ComboBox:
            return MakeRef<ComboBox>();
        case NodeKind::List:
            return MakeRef<List>();
        default:
            return MakeRef<Component>();
    }
}

// Lets Make reject a bound or requested class that cannot take what a plan of this kind sets, such
// as the mode of a button.
bool IsOfKind(const Ref<Component>& component, NodeKind kind) {
    switch (kind) {
        case NodeKind::Button:
            return static_cast<bool>(component.As<Button>());
        case NodeKind::Label:
            return static_cast<bool>(component.As<Label>());
        case NodeKind::Progress:
            return static_cast<bool>(component.As<ProgressBar>());
        case NodeKind::Slider:
            return static_cast<bool>(component.As<Slider>());
        case NodeKind::ComboBox:
            return static_cast<bool>(component.As<ComboBox>());
        default:
            return true;
    }
}

}  // namespace

Ref<Component> Packages::Make(const Package& package, const ComponentPlan& plan, const Creation& creation) {
    // Held here, since callbacks may load packages or change the language meanwhile.
    const std::shared_ptr<const PackagePlan> held = package.Plan;
    const std::string address = std::string(Start) + held->Name + "/" + plan.Path;
    const std::string name = plan.Path.substr(plan.Path.rfind('/') + 1);
    auto bound = bound_.find(address);
    if (bound == bound_.end()) bound = bound_.find(std::string(Start) + held->Name + "/" + name);
    Ref<Component> component = creation                ? creation()
                               : bound != bound_.end() ? bound->second()
                                                       : MakeOfKind(plan.Kind);
    // The replacement is not the class that was asked for, so Create<T> can return null after this
    // error.
    if (!IsOfKind(component, plan.Kind)) {
        Log().Error("The class made for \"" + address + "\" is of another kind than its source");
        component = MakeOfKind(plan.Kind);
    }
    ++made_;
    component->plan_ = held;
    // Add makes an origin for each package and nothing erases it, so the lookup finds one.
    component->origin_ = origins_.find(held->Name)->second;
    component->address_ = address;
    component->SetName(name);
    component->size_ = plan.Size;
    component->isClipped_ = plan.IsClipped;
    component->frame_ = plan.Frame;
    component->closeButton_ = plan.CloseButton;
    component->notes_ = plan.Notes;
    component->SetScrolls(plan.Scrolls);
    if (const auto box = component.As<ComboBox>()) box->SetPanel(plan.Panel);
    if (const auto button = component.As<Button>()) button->SetMode(plan.Mode);
    // Plans name controllers by their index, so the list must keep the order of the plan.
    for (const ControllerPlan& controller : plan.Controllers) {
        const auto made = MakeRef<Controller>(controller.Name, controller.Pages, controller.Selected);
        made->component_ = component.Get();
        component->controllers_.push_back(made);
    }
    AddChildren(plan, component, package.Sheets.empty() ? nullptr : package.Sheets.front());
    // Each transition points to its own part of the plan but shares ownership of the whole, so the
    // plan lives as long as the transition.
    for (const TransitionPlan& transition : plan.Transitions)
        component->transitions_.push_back(
            MakeRef<Transition>(*component, std::shared_ptr<const TransitionPlan>(held, &transition)));
    // Pages can only be shown once the children and transitions exist.
    for (const auto& controller : component->controllers_) component->ShowPages(*controller);
    if (const auto gauge = component.As<Gauge>()) gauge->ShowValue();
    // Comes last, so the hook finds the component complete inside. A nested component has no
    // parent yet, and MakeChild has not yet applied the values of its place.
    component->Constructed();
    return component;
}

void Packages::AddChildren(const ComponentPlan& plan, const Ref<Component>& component,
                           const std::shared_ptr<const Sheet>& sheet) {
    component->children_.reserve(plan.Children.size());
    for (const NodePlan& childPlan : plan.Children) {
        const Ref<Node> child = MakeChild(childPlan);
        if (const auto graph = child.As<Graph>()) graph->SetSheet(sheet);
        // A nested component has the origin of its own package already. Plain nodes, and the empty
        // components that replace missing items, take that of the component around them.
        if (!child->origin_) child->origin_ = component->origin_;
        child->parent_ = component.Get();
        // The index is good for `children_` because each plan adds exactly one child, in order.
        // ReadPackage has checked that it names an earlier child of kind Group, which the static
        // cast depends on.
        if (childPlan.Group >= 0)
            child->group_ = std::static_pointer_cast<Group>(component->children_[childPlan.Group].Shared());
        component->children_.push_back(child);
        component->links_.Add(child.Shared(), childPlan);
    }
}

Ref<Node> Packages::MakeChild(const NodePlan& plan) {
    const auto make = [&]() -> Ref<Node> {
        switch (plan.Kind) {
            case NodeKind::Group:
                return MakeRef<Group>();
            case NodeKind::Image:
                return MakeRef<Image>();
            case NodeKind::Loader:
                return loader_ ? loader_() : MakeRef<Loader>();
            case NodeKind::Text:
                return MakeRef<TextField>();
            case NodeKind::Graph:
                return MakeRef<Graph>();
            case NodeKind::Input:
                return MakeRef<TextInput>();
            default:
                break;
        }
        // A missing item still gives a node, since leaving it out would shift the indexes by which
        // groups and transitions name children.
        Ref<Component> item = plan.Item.empty() ? nullptr : Create(plan.Item);
        return item ? item : MakeOfKind(plan.Kind);
    };
    ++made_;
    const Ref<Node> node = make();
    // For a nested component this runs after Make, so the values of its place come on top of those
    // of the item.
    node->Build(plan);
    return node;
}

}  // namespace Kui
