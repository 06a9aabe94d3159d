#include "app/ui/tips/CommonTipContainer.h"

#include <memory>
#include <utility>

#include "app/core/Log.h"
#include "app/core/figures/ModelManager.h"
#include "framework/uikit/nodes/Root.h"

namespace Quen {

void CommonTipContainer::LoadKuiComp(const std::string& package, const std::string& compName) {
    if (const auto component = Kui::Root::Current().Packages().Create("ui://" + package + "/" + compName))
        Fill(component);
}

Varnis::Task<> CommonTipContainer::LoadEffect(std::string path, std::string name) {
    const std::shared_ptr<Node> self = shared_from_this();
    const auto graph = Kui::MakeRef<Kui::Graph>();
    Fill(graph);
    try {
        co_await effect_.Show(graph, ModelManager::Instance().LoadEffect(std::move(path), std::move(name)));
    } catch (const std::exception& error) {
        Log().Error("An effect is left out", error);
    }
}

void CommonTipContainer::Fill(const Kui::Ref<Kui::Node>& content) {
    content->SetSize(Size());
    content->Follow(shared_from_this(), Kui::Relation::SameSize);
    AddChild(content);
}

}  // namespace Quen
