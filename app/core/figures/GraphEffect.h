#pragma once

#include <memory>
#include <string>

#include "framework/core/threading/Task.h"
#include "framework/uikit/nodes/Graph.h"
#include "platform/engine/scene/GameObject.h"

namespace Quen {

// Shows an object of the scene, such as an effect or a puppet, in a cell of a window. Only the last call
// counts: what arrives for an earlier one, or when the cell is gone, is destroyed. The cell has this as a
// member:
//
//     light_.Play(graph, "item/shine");
//     …
//     light_.Stop();
class GraphEffect {
public:
    using ObjectHandle = Engine::Handle<Engine::GameObject>;

    GraphEffect() = default;
    ~GraphEffect() {
        Stop();
        state_->Graph = nullptr;
    }
    GraphEffect(const GraphEffect&) = delete;
    GraphEffect& operator=(const GraphEffect&) = delete;

    // Shows an effect of ModelManager::LoadUiEffect. If it is missing, the log gets an error.
    void Play(const Varnis::Ref<Kui::Graph>& graph, const std::string& effectPath);
    // Shows any object that was loaded for this cell alone. Gives the object once it is shown, or null when
    // it came too late. Without a graph, it is not seen until MoveTo. It stays when the scene changes.
    Varnis::Task<ObjectHandle> Show(const Varnis::Ref<Kui::Graph>& graph, Varnis::Task<ObjectHandle> loading);
    // Moves the object to another graph, also while it is loading. Null for no graph.
    void MoveTo(const Varnis::Ref<Kui::Graph>& graph);
    void Stop();

    // The shown object; null when there is none.
    const ObjectHandle& Shown() const noexcept { return state_->Shown; }
    const Varnis::Ref<Kui::Graph>& Graph() const noexcept { return state_->Graph; }

private:
    // Shared with loads, which may end after the cell.
    struct State {
        int Wish = 0;
        Varnis::Ref<Kui::Graph> Graph;
        ObjectHandle Shown;
    };

    static Varnis::Task<ObjectHandle> Arrive(std::shared_ptr<State> state, int wish,
                                             Varnis::Task<ObjectHandle> loading);

    const std::shared_ptr<State> state_ = std::make_shared<State>();
};

}  // namespace Quen
