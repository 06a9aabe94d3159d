#pragma once

#include <cstdint>
#include <exception>
#include <functional>
#include <memory>

#include "base/events/SharedEvent.h"
#include "zone/replica/LayerZone.h"

namespace Varnis::Game3D::Slave::Runtime {

// Connects a zone with its server. Derived classes bring messages to Layer()->ProcessMessage, and what the
// player does to the server. Each frame, their owner calls BeginUpdate and then Update.
class AbstractBattle : public Disposable,
                       public Layer::ILayerZoneListener,
                       public std::enable_shared_from_this<AbstractBattle> {
public:
    using BattleTask = std::function<void(AbstractBattle&)>;

    static TypeAllocRecorder& Alloc();
    static int ActiveZoneLayerCount() { return Alloc().ActiveCount(); }
    static int AllocZoneLayerCount() { return Alloc().AllocCount(); }

    ~AbstractBattle() override;

    const Ref<Layer::LayerZone>& Layer() const noexcept { return layer_; }
    const Ref<EditorTemplates>& DataRoot() const noexcept { return layer_->DataRoot(); }
    // Null until the server has said who it is.
    const Ref<Layer::LayerPlayer>& Actor() const noexcept { return layer_->Actor(); }
    std::int32_t CurrentPing() const noexcept { return layer_->CurrentPing(); }

    virtual bool IsNet() const = 0;
    // Messages so far.
    virtual std::int64_t RecvPackages() const = 0;
    virtual std::int64_t SendPackages() const = 0;

    virtual void BeginUpdate(std::int32_t intervalMS) { layer_->BeginUpdate(intervalMS); }
    // Tasks, then the zone.
    virtual void Update();
    // Run by the next Update. May be called by any thread.
    void QueueTask(BattleTask task);

    // Derived classes raise them, the last one from any thread.
    SharedEvent<AbstractBattle&> OnStart;
    SharedEvent<AbstractBattle&> OnEnd;
    SharedEvent<AbstractBattle&, const std::exception_ptr&> OnError;

protected:
    explicit AbstractBattle(const Ref<EditorTemplates>& datas);
    // Classes that override it call it.
    void Disposing() override;

private:
    const Ref<Layer::LayerZone> layer_;
    MessageQueue<BattleTask> tasks_;
};

}  // namespace Varnis::Game3D::Slave::Runtime
