#pragma once

#include <atomic>
#include <exception>
#include <memory>
#include <optional>
#include <string>

#include "platform/engine/AsyncOperation.h"
#include "platform/engine/bundles/BundleAssembly.h"

namespace Engine {

// A load in the background (Bundles::LoadLater). Its listeners are called at the beginning of a frame.
class BundleLoad final : public AsyncOperation {
public:
    // Set one frame before the load is done, since other bundles can use its assets from then on. Null after
    // a failure, which the log explains.
    const std::shared_ptr<Engine::Bundle>& Bundle() const noexcept { return bundle_; }

private:
    friend class Bundles;

    // Shared with the reading thread, which may outlive the load.
    struct Reading {
        std::optional<BundleContents> Contents;
        std::exception_ptr Error;
        std::atomic<bool> IsDone = false;
    };

    BundleLoad(const FrameLoop& loop, std::unique_ptr<IByteSource> bytes, std::string place,
               const AssetKinds& kinds);

    // Does a small part of the work that needs the main thread. False when nothing is left to do in this
    // frame. Throws when the bundle is broken.
    bool Step(Scenes& scenes, Log& log);
    // Waits for the reading thread and does all remaining work, except copying assets to the graphics device,
    // which happens when they are drawn.
    void Hurry(Scenes& scenes, Log& log);
    void Assemble(Scenes& scenes, Log& log);
    void End();
    bool IsReady() const noexcept {
        return assembly_ && isAssembled_ && prepared_ == assembly_->Bundle()->Items().size();
    }

    const std::string place_;  // for messages in the log
    const std::shared_ptr<Reading> reading_ = std::make_shared<Reading>();
    std::optional<BundleAssembly> assembly_;
    bool isAssembled_ = false;
    std::size_t prepared_ = 0;  // assets that are on the graphics device
    std::shared_ptr<Engine::Bundle> bundle_;
    bool isOver_ = false;  // loaded or failed
};

}  // namespace Engine
