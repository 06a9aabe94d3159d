#pragma once

#include <memory>
#include <string>

#include "framework/core/threading/Task.h"
#include "framework/uikit/nodes/Graph.h"
#include "platform/engine/scene/GameObject.h"

namespace Quen {

// What a cell of a window shows of the scene: an effect, a puppet. The last wish counts: whatever arrives for
// an earlier one, or when the cell has ended, is destroyed. A cell has it as a member:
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

    // An effect as ModelManager::LoadUiEffect has it. One that is missing is an error in the log.
    void Play(const Varnis::Ref<Kui::Graph>& graph, const std::string& effectPath);
    // Any object that somebody loads for this cell alone. Gives it once it shows, and null when it came too
    // late. Without a graph, nobody sees it until MoveTo. It stays when the scene changes.
    Varnis::Task<ObjectHandle> Show(const Varnis::Ref<Kui::Graph>& graph, Varnis::Task<ObjectHandle> loading);
    // To another graph, also while it loads; null for none.
    void MoveTo(const Varnis::Ref<Kui::Graph>& graph);
    void Stop();

    // Null while there is nothing to see.
    const ObjectHandle& Shown() const noexcept { return state_->Shown; }
    const Varnis::Ref<Kui::Graph>& Graph() const noexcept { return state_->Graph; }

private:
    // Loads go on when the cell has ended.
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
