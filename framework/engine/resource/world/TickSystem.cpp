#include "framework/engine/resource/world/TickSystem.h"

#include <algorithm>
#include <iterator>

namespace Code::System::Tick {

using Pool::ObjectPool;
using Pool::Pooled;

void Ticker::Dispose() {
    Clear();
    ObjectPool<Ticker>::Release(*this);
}

std::int64_t TickSystemImpl::Tick(float intervalTime, TickHandler callback, std::int32_t count) {
    if (intervalTime <= 0 && count == 0) {
        callback(0, 0);
        return 0;
    }
    const Pooled<Ticker> ticker = ObjectPool<Ticker>::Get();
    ticker->Serial = World::WorldSystem::GenerateSerial();
    ticker->IntervalTime = intervalTime;
    ticker->Callback = std::move(callback);
    ticker->Count = count;
    ticker->PastTime = 0;
    ticker->Index = 0;
    (intervalTime > 0 ? temps_ : datas_).push_back(ticker);
    snap_.emplace(ticker->Serial, ticker);
    return ticker->Serial;
}

void TickSystemImpl::TickCancel(std::int64_t serial) {
    const auto found = snap_.find(serial);
    if (found == snap_.end()) return;
    const Pooled<Ticker> ticker = found->second;
    snap_.erase(found);
    ticker.Dispose();
}

void TickSystemImpl::OnUpdate(float deltaTime) {
    for (std::size_t i = NextLive(0); i < datas_.size();) {
        // A ticker that is added while the last one fires waits for the next pass.
        const std::size_t next = NextLive(i + 1);
        const bool isLast = next == datas_.size();
        Update(Pooled<Ticker>(datas_[i]), deltaTime);
        if (isLast) break;
        i = NextLive(next);
    }
    std::erase(datas_, nullptr);
    std::erase(temps_, nullptr);
    std::ranges::move(temps_, std::back_inserter(datas_));
    temps_.clear();
}

std::size_t TickSystemImpl::NextLive(std::size_t place) const {
    while (place < datas_.size() && !datas_[place]) ++place;
    return place;
}

void TickSystemImpl::Update(const Pooled<Ticker>& ticker, float deltaTime) {
    ticker->PastTime += deltaTime;
    if (ticker->PastTime < ticker->IntervalTime) return;
    // Moved out of the ticker, because the callback may end the ticker.
    TickHandler callback = std::move(ticker->Callback);
    World::WorldSystem::Call([&] { callback(ticker->Serial, ticker->Index); });
    if (!ticker) return;
    ticker->Callback = std::move(callback);
    ticker->Index += 1;
    ticker->PastTime -= ticker->IntervalTime;
    if (ticker->Count >= 1 && ticker->Index >= ticker->Count) TickCancel(ticker->Serial);
}

void TickSystemImpl::Disposing() {
    snap_.clear();
    datas_.clear();
    temps_.clear();
}

}  // namespace Code::System::Tick
