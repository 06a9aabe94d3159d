#include "app/core/figures/GraphEffect.h"

#include <utility>

#include "app/core/Log.h"
#include "app/core/figures/ModelManager.h"

namespace Quen {

using Varnis::Ref;
using Varnis::Task;

namespace {

Task<> LogFailure(Task<GraphEffect::ObjectHandle> task, std::string name) {
    try {
        co_await task;
    } catch (const std::exception& error) {
        Log().Error("The effect " + name + " is left out", error);
    }
}

}  // namespace

void GraphEffect::Play(const Ref<Kui::Graph>& graph, const std::string& effectPath) {
    static_cast<void>(LogFailure(Show(graph, ModelManager::Instance().LoadUiEffect(effectPath)), effectPath));
}

Task<GraphEffect::ObjectHandle> GraphEffect::Show(Ref<Kui::Graph> graph, Task<ObjectHandle> loading) {
    Stop();
    return Arrive(state_, state_->Wish, std::move(graph), std::move(loading));
}

Task<GraphEffect::ObjectHandle> GraphEffect::Arrive(std::shared_ptr<State> state, int wish,
                                                    Ref<Kui::Graph> graph, Task<ObjectHandle> loading) {
    const ObjectHandle object = co_await loading;
    if (!object) co_return nullptr;
    if (state->Wish != wish || graph->IsDisposed()) {
        object->Destroy();
        co_return nullptr;
    }
    object->SetActive(true);
    graph->Show(object);
    state->Shown = object;
    co_return object;
}

void GraphEffect::Stop() {
    ++state_->Wish;
    if (state_->Shown) state_->Shown->Destroy();
}

}  // namespace Quen
