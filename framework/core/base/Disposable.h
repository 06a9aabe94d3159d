#pragma once

#include <atomic>
#include <cstdint>

namespace Varnis {

// Base of objects that hold resources or registrations and release them exactly once. Owners call Dispose as
// often as they like; derived classes put their release work into Disposing. Nothing disposes an object by
// itself: the destructor never runs Disposing.
class Disposable {
public:
    virtual ~Disposable() = default;
    Disposable(const Disposable&) = delete;
    Disposable& operator=(const Disposable&) = delete;

    // True from the moment in which a Dispose call has claimed the object, also inside Disposing.
    bool IsDisposed() const noexcept { return disposed_.load(std::memory_order_relaxed) != 0; }
    bool IsDisposing() const noexcept { return disposing_.load(std::memory_order_relaxed); }

    // Runs Disposing on the first call. What Disposing throws reaches that caller; the object stays disposed.
    void Dispose() {
        disposing_.store(true, std::memory_order_relaxed);
        if (synchronized_) {
            std::int32_t live = 0;
            if (!disposed_.compare_exchange_strong(live, 1)) return;
        } else {
            if (IsDisposed()) return;
            disposed_.store(1, std::memory_order_relaxed);
        }
        Disposing();
    }

protected:
    Disposable() = default;

    // For the constructor of a class whose objects may be disposed by several threads at once.
    void AsSynchronizedDisposing() noexcept { synchronized_ = true; }

    virtual void Disposing() = 0;

private:
    std::atomic<std::int32_t> disposed_{0};
    std::atomic<bool> disposing_{false};
    bool synchronized_ = false;
};

}  // namespace Varnis
