#pragma once

#include <cstdint>
#include <exception>
#include <functional>
#include <memory>
#include <string_view>

#include "base/events/SharedEvent.h"
#include "zone/replica/LayerZone.h"

namespace Varnis::Game3D::Slave::Runtime {

// Connects a zone with its server. Derived classes pass messages on to Layer()->ProcessMessage, and send the
// player's actions to the server. The owner calls BeginUpdate and then Update in each frame.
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
    // Null until the server has said which unit is the player's.
    const Ref<Layer::LayerPlayer>& Actor() const noexcept { return layer_->Actor(); }
    std::int32_t CurrentPing() const noexcept { return layer_->CurrentPing(); }

    virtual bool IsNet() const = 0;
    // The number of messages so far.
    virtual std::int64_t RecvPackages() const = 0;
    virtual std::int64_t SendPackages() const = 0;

    virtual void BeginUpdate(std::int32_t intervalMS) { layer_->BeginUpdate(intervalMS); }
    // Runs the queued tasks, then updates the zone.
    virtual void Update();
    // The next Update runs the task. Any thread may call this.
    void QueueTask(BattleTask task);

    // Derived classes raise these events; OnError may be raised by any thread.
    SharedEvent<AbstractBattle&> OnStart;
    SharedEvent<AbstractBattle&> OnEnd;
    SharedEvent<AbstractBattle&, const std::exception_ptr&> OnError;

protected:
    // The battle is counted as `className`: a literal, the name of its own class.
    AbstractBattle(const Ref<EditorTemplates>& datas, std::string_view className);
    // Overrides must call this function.
    void Disposing() override;

private:
    const Ref<Layer::LayerZone> layer_;
    const std::string_view className_;
    MessageQueue<BattleTask> tasks_;
};

}  // namespace Varnis::Game3D::Slave::Runtime
