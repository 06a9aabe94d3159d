#pragma once

#include <memory>
#include <string>

#include "framework/engine/resource/bundles/WrapBundle.h"
#include "framework/engine/resource/objects/IWrapGO.h"
#include "platform/engine/scene/SceneLoad.h"

namespace Code::System::Resource {

// Owns a scene from a bundle, and the reference to that bundle. A scene that was added to others is removed
// when this ends. Main thread only.
class WrapScene final : public IWrapGO {
public:
    Pool::Pooled<AB::WrapBundle> Bundle;

    // Takes over the reference and begins to load the first scene of the bundle. False when it has none.
    bool Load(Pool::Pooled<AB::WrapBundle> bundle, bool additive);
    bool IsLoaded() const { return load_ && load_->IsDone(); }

    // The url of the bundle.
    const std::string& Url() const noexcept { return url_; }
    // Null while the scene loads, and when it has ended.
    Engine::Handle<Engine::Scene> Scene() const { return load_ ? load_->Scene() : nullptr; }
    // Always null: the objects of a scene have nothing above them.
    const Engine::Handle<Engine::GameObject>& SceneObject() const override;

    void CacheOrClear(float) override { Pool::Pooled(*this).Dispose(); }
    void Clear() override;
    void Dispose() override;

private:
    std::string url_;
    std::shared_ptr<Engine::SceneLoad> load_;
    bool isAdded_ = false;
};

}  // namespace Code::System::Resource
