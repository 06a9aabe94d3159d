/*
 * Turns a component into a tree of parts that can be looked up by name. The constructor of
 * GContent wraps controllers, transitions and children; OfName or OfType picks the kind from one
 * table, and what fits none goes to Nested, which builds another GContent. So the whole tree is
 * read at once, except the insides of buttons and progress bars, which Inside reads on demand.
 */
#include "app/ui/content/GContent.h"

namespace Quen {

using Kui::Ref;
using Varnis::MakeRef;

namespace {

using Node = GContentObject::Node;

// As a part of its own kind; a component in it can be reached through its root.
template <class Part, auto Member>
Node Holding(const Ref<Kui::Node>& child) {
    const auto node = MakeRef<GContentObject>();
    (*node).*Member = child.As<Part>();
    // Inside builds its GContent from this root, so without it these two kinds could not be
    // opened.
    if constexpr (std::is_same_v<Part, Kui::Button> || std::is_same_v<Part, Kui::ProgressBar>)
        node->root = child.As<Kui::Component>();
    return node;
}

// In the order in which they are tried, since loaders are images, too.
struct Kind {
    std::string_view Suffix;
    Node (*Make)(const Ref<Kui::Node>&);
    bool (*Fits)(const Kui::Node&);
};
template <class Part, auto Member>
constexpr Kind KindOf(std::string_view suffix) {
    // The cast also accepts classes derived from Part, which is why the order of the table matters
    // to OfType.
    return {suffix, Holding<Part, Member>,
            [](const Kui::Node& node) { return dynamic_cast<const Part*>(&node) != nullptr; }};
}
constexpr Kind Kinds[] = {
    KindOf<Kui::Button, &GContentObject::button>("Btn"),
    KindOf<Kui::TextField, &GContentObject::textField>("Txt"),
    KindOf<Kui::Loader, &GContentObject::loader>("Loader"),
    KindOf<Kui::Graph, &GContentObject::graph>("Graph"),
    KindOf<Kui::Image, &GContentObject::image>("Img"),
    KindOf<Kui::List, &GContentObject::list>("List"),
    KindOf<Kui::List, &GContentObject::list>("list"),
    KindOf<Kui::Group, &GContentObject::group>("Group"),
    KindOf<Kui::ProgressBar, &GContentObject::progress>("Progress"),
};

Node Nested(const Ref<Kui::Node>& child, bool parseWithType) {
    const auto component = child.As<Kui::Component>();
    // Components whose names are empty or only spaces are left out, together with everything in
    // them. Null also stands for children that are no components, and the constructor skips it.
    if (!component || component->Name().find_first_not_of(' ') == std::string::npos) return nullptr;
    return MakeRef<GContent>(component, parseWithType);
}

}  // namespace

Node GContentObject::GetChild(std::string_view name) const {
    throw Varnis::NullReferenceException("Nothing can be looked up in a single part: " + std::string(name));
}

Node GContentObject::TryGetChild(std::string_view /*name*/) const {
    return nullptr;
}

// Made at the first call and then kept. It needs a root, because the constructor of GContent reads
// the component at once. It sorts by type, so the names in there need no special endings.
const Varnis::Ref<GContent>& GContentObject::Inside() {
    if (!inside_) inside_ = MakeRef<GContent>(root, true);
    return inside_;
}

GContent::GContent(const Ref<Kui::Component>& component, bool parseWithType) {
    // Set before any part is added, since Add names the root's path in its exception.
    root = component;
    for (const auto& own : component->Controllers()) {
        const auto node = MakeRef<GContentObject>();
        node->controller = own;
        Add(own->Name(), node);
    }
    for (const auto& own : component->Transitions()) {
        const auto node = MakeRef<GContentObject>();
        node->transtion = own;
        Add(own->Name(), node);
    }
    for (const Ref<Kui::Node>& child : component->Children())
        if (const Node node = parseWithType ? OfType(child) : OfName(child)) Add(child->Name(), node);
}

void GContent::Add(const std::string& name, Node node) {
    // Controllers, transitions and children share one map, so a controller "show" and a child
    // "show" collide as well. The exception leaves the constructor, and no GContent is made.
    if (!contentTree_.emplace(name, std::move(node)).second)
        throw Varnis::DuplicateKeyException("Two parts of " + root->Path() + " are called " + name);
}

Node GContent::OfType(const Ref<Kui::Node>& child) {
    for (const Kind& kind : Kinds)
        if (kind.Fits(*child)) return kind.Make(child);
    return Nested(child, true);
}

// Goes by the ending alone, and case counts: "goodslist" is found only through the entry "list". A
// name such as "title" fits none and is dropped unless it is a component.
Node GContent::OfName(const Ref<Kui::Node>& child) {
    for (const Kind& kind : Kinds)
        if (child->Name().ends_with(kind.Suffix)) return kind.Make(child);
    return Nested(child, false);
}

// Searches only this level; parts further down are reached through the GContent of their
// component.
Node GContent::TryGetChild(std::string_view name) const {
    const auto found = contentTree_.find(name);
    return found != contentTree_.end() ? found->second : nullptr;
}

Node GContent::GetChild(std::string_view name) const {
    const Node found = TryGetChild(name);
    // Records the missing name but still returns null, so callers have to check. Nothing is
    // recorded once the component is disposed of. TryGetChild is for parts that may be absent.
    if (!found && root && !root->IsDisposed()) Kui::MissingNames::Add(*root, name, "GContentObject");
    return found;
}

}  // namespace Quen
