/*
 * Brings a loaded object into a graph, or destroys it when it is no longer wanted. Show calls
 * Stop, which raises Wish, and hands the new number to Arrive, which compares it again after the
 * load.
 */
#include "app/core/figures/GraphEffect.h"

#include <utility>

#include "app/core/Log.h"
#include "app/core/figures/ModelManager.h"
#include "framework/uikit/drawing/Canvas.h"

namespace Quen {

using Varnis::Ref;
using Varnis::Task;

namespace {

// Play does not wait for the task, so an error would go unnoticed without this. The name is a
// copy, as the caller's string may be gone by then.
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

Task<GraphEffect::ObjectHandle> GraphEffect::Show(const Ref<Kui::Graph>& graph, Task<ObjectHandle> loading) {
    Stop();
    state_->Graph = graph;
    return Arrive(state_, state_->Wish, std::move(loading));
}

Task<GraphEffect::ObjectHandle> GraphEffect::Arrive(std::shared_ptr<State> state, int wish,
                                                    Task<ObjectHandle> loading) {
    const ObjectHandle object = co_await loading;
    if (!object) co_return nullptr;
    // Read only after the wait, so that a MoveTo during the load counts.
    const Ref<Kui::Graph> graph = state->Graph;
    if (state->Wish != wish || (graph && graph->IsDisposed())) {
        object->Destroy();
        co_return nullptr;
    }
    object->KeepAcrossScenes();
    Kui::Canvas::TakeFromWorld(*object);
    object->SetActive(true);
    if (graph) graph->Show(object);
    state->Shown = object;
    co_return object;
}

void GraphEffect::MoveTo(const Ref<Kui::Graph>& graph) {
    const Ref<Kui::Graph> former = std::exchange(state_->Graph, graph);
    if (!state_->Shown || former == graph) return;
    // The former graph may show something else by now, which must stay.
    if (former && former->ShownObject() == state_->Shown) former->ShowOwn();
    if (graph) graph->Show(state_->Shown);
}

void GraphEffect::Stop() {
    ++state_->Wish;
    if (state_->Shown) state_->Shown->Destroy();
}

}  // namespace Quen
