#include <benchmark/benchmark.h>
#include <fstream>
#include <iterator>

#include "framework/core/util/TextOrder.h"
#include "framework/uikit/lists/List.h"
#include "framework/uikit/nodes/Root.h"
#include "framework/uikit/packages/BundledPackage.h"
#include "platform/engine/Application.h"
#include "platform/engine/assets/FontAsset.h"

namespace Kui {
namespace {

std::shared_ptr<Engine::Bundle> LoadBundle(const std::string& name) {
    std::ifstream file("build/art/res/" + name, std::ios::binary);
    const std::vector<char> bytes{std::istreambuf_iterator<char>(file), {}};
    return Engine::Application::Current().Bundles().Load(Engine::ByteSource(std::as_bytes(std::span(bytes))));
}

int CountShown(const Component& component) {
    int count = 0;
    for (const Ref<Node>& child : component.Children()) {
        if (!child->IsOnScreen()) continue;
        const auto* const inner = dynamic_cast<const Component*>(child.Get());
        count += inner ? CountShown(*inner) : 1;
    }
    return count;
}

// The window with the most nodes: some 20 buttons, two currencies and 20 lines of chat.
void HubDrawnAgain(benchmark::State& state) {
    Engine::Application application;
    const auto font = LoadBundle("font/game.ab")->Find<Engine::FontAsset>("game");
    const Ref<Root> root = MakeRef<Root>(*font->Font);
    for (const std::string name : {"CommonPackage", "HUDPackage"})
        AddPackage(root->Packages(), name, LoadBundle("ui/" + Varnis::ToLower(name) + ".ab"));
    const Ref<Component> hub = root->Packages().Create("ui://HUDPackage/HUDWnd");
    hub->Child<List>("coin_bar/list")->SetCount(2);
    const auto talk = hub->Child<List>("btn_chat_big/chat_list");
    talk->OnRender().Add(
        [](int, const Ref<Component>& row) { row->Child("content")->SetText("Wait for me"); });
    talk->SetCount(20);
    root->AddChild(hub);
    for (auto _ : state) {
        root->DrawAgain();
        benchmark::DoNotOptimize(root->Picture().Points.data());
    }
    state.counters["draw calls"] = static_cast<double>(root->Picture().Layers.size());
    state.counters["nodes that show"] = CountShown(*hub);
}
BENCHMARK(HubDrawnAgain)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Kui
