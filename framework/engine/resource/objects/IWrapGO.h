#pragma once

#include "framework/engine/resource/pool/Pooled.h"
#include "platform/engine/scene/GameObject.h"

namespace Code::System::Resource {

// Owns something in a scene, together with what it was made from.
class IWrapGO : public Pool::IPoolable {
public:
    // Null when there is no object, or when it was destroyed.
    virtual const Engine::Handle<Engine::GameObject>& SceneObject() const = 0;

    // To be called when the owner needs the object no more. After `delaySec` seconds it goes into its cache.
    // Without a cache it ends at once.
    virtual void CacheOrClear(float delaySec) = 0;
};

// The object that a wrapper owns. Null when there is no object, or no wrapper.
template <class Wrap>
const Engine::Handle<Engine::GameObject>& SceneObjectOf(const Pool::Pooled<Wrap>& wrap) {
    static const auto& none = *new Engine::Handle<Engine::GameObject>();
    return wrap ? wrap->SceneObject() : none;
}

}  // namespace Code::System::Resource
