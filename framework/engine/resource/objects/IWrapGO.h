#pragma once

#include "framework/engine/resource/pool/Pooled.h"
#include "platform/engine/scene/GameObject.h"

namespace Code::System::Resource {

// Owns something in a scene, together with what it was made from.
class IWrapGO : public Pool::IPoolable {
public:
    // Null when there is none, or it has been destroyed.
    virtual const Engine::Handle<Engine::GameObject>& SceneObject() const = 0;

    // Its owner needs it no more: it goes into its cache after so many seconds. Without one it ends at once.
    virtual void CacheOrClear(float delaySec) = 0;
};

// The object that a wrapper owns. Null when there is none, or no wrapper.
template <class Wrap>
const Engine::Handle<Engine::GameObject>& SceneObjectOf(const Pool::Pooled<Wrap>& wrap) {
    static const auto& none = *new Engine::Handle<Engine::GameObject>();
    return wrap ? wrap->SceneObject() : none;
}

}  // namespace Code::System::Resource
