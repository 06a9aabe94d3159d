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
    std::vector<Wrap> gone_;  // a member, so that its memory is used again
};

// Disposes of wrappers whose object was destroyed by other code, or by the end of a scene. This gives back
// the template from which the object was made. Every Pooled for such a wrapper is then empty. Main thread
// only.
class WrapGOWatchSystem {
public:
    // A wrapper without an object is an error in the log, and is disposed in the next pass.
    static void Add(const Wrap& wrap) { WrapGOWatchSystemImpl::Inst().Add(wrap); }
    static void Remove(const Wrap& wrap);
    // The watched wrapper of that object; null when there is none.
    static Wrap Get(const Engine::Handle<Engine::GameObject>& obj) {
        return WrapGOWatchSystemImpl::Inst().Get(obj);
    }
    // Does at once what otherwise happens in every frame.
    static void ForceUpdate() { WrapGOWatchSystemImpl::Inst().ForceUpdate(); }
};

}  // namespace Code::System::WrapGOWatch
