#pragma once

#include <atomic>
#include <exception>
#include <memory>
#include <optional>
#include <string>

#include "platform/engine/AsyncOperation.h"
#include "platform/engine/bundles/BundleAssembly.h"

namespace Engine {

// A load that takes its time (Bundles::LoadLater). Its listeners hear of the end at the beginning of a frame.
class BundleLoad final : public AsyncOperation {
public:
    // There from the frame before it is done, since other bundles find it then. Null when it failed; the log
    // tells why.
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
    // All but what the graphics device can get later. Waits for the thread.
    void Hurry(Scenes& scenes, Log& log);
    void Assemble(Scenes& scenes, Log& log);
    void End();
    bool IsReady() const noexcept {
        return assembly_ && isAssembled_ && prepared_ == assembly_->Bundle()->Items().size();
    }

    const std::string place_;  // for people
    const std::shared_ptr<Reading> reading_ = std::make_shared<Reading>();
    std::optional<BundleAssembly> assembly_;
    bool isAssembled_ = false;
    std::size_t prepared_ = 0;  // assets that are on the graphics device
    std::shared_ptr<Engine::Bundle> bundle_;
    bool isOver_ = false;  // with or without a bundle
};

}  // namespace Engine
