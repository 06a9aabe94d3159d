#pragma once

#include <memory>

#include "framework/engine/resource/bundles/LoaderBundle.h"

namespace Code::System::AB {

// Stands for one reference to a loaded bundle. Whoever gets a wrapper disposes of it once.
class WrapBundle final : public Pool::IPoolable {
public:
    Pool::Pooled<LoaderBundle> BundleLoader;

    std::shared_ptr<Engine::Bundle> Bundle() const { return BundleLoader ? BundleLoader->Bundle() : nullptr; }

    void Clear() override;
    void Dispose() override;
};

}  // namespace Code::System::AB
