#pragma once

#include <atomic>
#include <exception>
#include <memory>
#include <optional>
#include <string>

#include "platform/engine/AsyncOperation.h"
#include "platform/engine/bundles/BundleAssembly.h"

namespace Engine {

// A load that takes its time (Bundles::LoadLater). It is done as soon as others find what is in the bundle;
// its listeners hear of that at the beginning of the next frame.
class BundleLoad final : public AsyncOperation {
public:
    bool IsDone() const noexcept override { return bundle_ != nullptr || AsyncOperation::IsDone(); }

    // Null until it is done, and when it failed; then the log tells why.
    const std::shared_ptr<Engine::Bundle>& Bundle() const noexcept { return bundle_; }

private:
    friend class Bundles;

    // What the thread that reads shares with the load, and may outlive it.
    struct Reading {
        std::optional<BundleContents> Contents;
        std::exception_ptr Error;
        std::atomic<bool> IsDone = false;
    };

    BundleLoad(const FrameLoop& loop, std::unique_ptr<IByteSource> bytes, std::string place,
               const AssetKinds& kinds);

    // Does a little of what belongs to the main thread. False when there is nothing left to do in this frame.
    // What is wrong with the bundle is thrown.
    bool Step(Scenes& scenes, Log& log);
    bool IsReady() const noexcept {
        return assembly_ && isAssembled_ && prepared_ == assembly_->Bundle()->Items().size();
    }

    const std::string place_;  // for people
    const std::shared_ptr<Reading> reading_ = std::make_shared<Reading>();
    std::optional<BundleAssembly> assembly_;
    bool isAssembled_ = false;
    std::size_t prepared_ = 0;  // assets that are on the graphics device
    std::shared_ptr<Engine::Bundle> bundle_;
};

}  // namespace Engine
