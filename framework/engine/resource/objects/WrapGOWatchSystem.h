#pragma once

#include <unordered_map>
#include <vector>

#include "framework/engine/resource/objects/IWrapGO.h"
#include "framework/engine/resource/world/SingleSystem.h"

namespace Code::System::WrapGOWatch {

using Wrap = Pool::Pooled<Resource::IWrapGO>;

class WrapGOWatchSystemImpl final : public World::SingleSystem<WrapGOWatchSystemImpl> {
public:
    void Add(const Wrap& wrap);
    void Remove(const Resource::IWrapGO& wrap) { wrapGoes_.erase(&wrap); }
    Wrap Get(const Engine::Handle<Engine::GameObject>& obj) const;
    void ForceUpdate();

private:
    void Disposing() override;
    void OnUpdate(float) override { ForceUpdate(); }

    std::unordered_map<const Resource::IWrapGO*, Wrap> wrapGoes_;
    std::vector<Wrap> gone_;  // keeps its memory
};

// Disposes of wrappers whose object somebody else has destroyed, as the end of a scene does, so that what the
// object was made from is given back. Whoever held the wrapper finds nothing from then on. Main thread only.
class WrapGOWatchSystem {
public:
    // One without an object is an error in the log, and goes with the next pass.
    static void Add(const Wrap& wrap) { WrapGOWatchSystemImpl::Inst().Add(wrap); }
    static void Remove(const Wrap& wrap);
    // The watched wrapper of that object; null when there is none.
    static Wrap Get(const Engine::Handle<Engine::GameObject>& obj) {
        return WrapGOWatchSystemImpl::Inst().Get(obj);
    }
    // What happens in each frame, at once.
    static void ForceUpdate() { WrapGOWatchSystemImpl::Inst().ForceUpdate(); }
};

}  // namespace Code::System::WrapGOWatch
