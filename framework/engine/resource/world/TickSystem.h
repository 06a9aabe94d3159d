#pragma once

#include <cstdint>
#include <functional>
#include <unordered_map>
#include <utility>
#include <vector>

#include "framework/engine/resource/pool/ObjectPool.h"
#include "framework/engine/resource/world/SingleSystem.h"

namespace Code::System::Tick {

// Gets the serial of the ticker, and how many times it has fired before.
using TickHandler = std::function<void(std::int64_t serial, std::int32_t index)>;

class Ticker final : public Pool::IPoolable {
public:
    std::int64_t Serial = 0;
    float IntervalTime = 0;
    TickHandler Callback;
    std::int32_t Count = 0;
    float PastTime = 0;
    std::int32_t Index = 0;

    void Clear() override { Callback = nullptr; }
    void Dispose() override;
};

class TickSystemImpl final : public World::SingleSystem<TickSystemImpl> {
public:
    std::int64_t Tick(float intervalTime, TickHandler callback, std::int32_t count);
    void TickCancel(std::int64_t serial);
    std::size_t Count() const noexcept { return snap_.size(); }

private:
    void Disposing() override;
    void OnUpdate(float deltaTime) override;
    void Update(const Pool::Pooled<Ticker>& ticker, float deltaTime);
    std::size_t NextLive(std::size_t place) const;

    std::unordered_map<std::int64_t, Pool::Pooled<Ticker>> snap_;
    // Some of these tickers may have ended since the last pass.
    std::vector<Pool::Pooled<Ticker>> datas_;
    std::vector<Pool::Pooled<Ticker>> temps_;  // these begin to count after the next pass
};

// Calls back at intervals of game time:
//
//     TickSystem::Tick(0.5f, [](std::int64_t, std::int32_t index) { Blink(index); }, 3);
//
// Main thread only.
class TickSystem {
public:
    // Fires every `intervalTime` seconds, but at most once a frame. The rest of a longer frame counts for the
    // next ones. With 0 or less it fires in every frame. The ticker ends after `count` times. If `count` is 0
    // or less, it ends when it is cancelled. If `intervalTime` is 0 or less and `count` is 0, the callback is
    // called at once, and the serial is 0.
    static std::int64_t Tick(float intervalTime, TickHandler callback, std::int32_t count) {
        return TickSystemImpl::Inst().Tick(intervalTime, std::move(callback), count);
    }

    // May be called at any time, even for a ticker that has ended.
    static void TickCancel(std::int64_t serial) {
        if (TickSystemImpl* const system = TickSystemImpl::Find()) system->TickCancel(serial);
    }
};

}  // namespace Code::System::Tick
