#pragma once

#include <shared_mutex>

#include "framework/core/threading/Monitor.h"

namespace Varnis {

// Many readers or one writer. One thread at a time may also hold the upgradeable read lock: it reads beside
// the others and can start to write, in the middle of its reading, before any other writer. A thread that
// holds a plain read lock must not ask for another mode, and a writer must not lock again.
class ReaderWriterLock {
public:
    void EnterRead() { data_.lock_shared(); }
    void ExitRead() { data_.unlock_shared(); }

    void EnterUpgradeableRead() { writers_.lock(); }
    void ExitUpgradeableRead() { writers_.unlock(); }

    // Inside an upgradeable read this is the upgrade.
    void EnterWrite() {
        writers_.lock();
        data_.lock();
    }
    void ExitWrite() {
        data_.unlock();
        writers_.unlock();
    }

private:
    // Held by the writer and by the upgradeable reader. Nobody can write without it, so the upgradeable
    // reader needs no read lock on `data_`.
    Monitor writers_;
    std::shared_mutex data_;
};

// Guards that give back exactly the mode that they took, at the latest when their scope ends.
namespace ReaderWriterLockSlimLocker {

template <void (ReaderWriterLock::*Exit)()>
class [[nodiscard]] Guard {
public:
    explicit Guard(ReaderWriterLock& held) : locker_(&held) {}
    Guard(const Guard&) = delete;
    Guard& operator=(const Guard&) = delete;
    ~Guard() { Dispose(); }

    void Dispose() {
        if (locker_ != nullptr) (locker_->*Exit)();
        locker_ = nullptr;
    }

private:
    ReaderWriterLock* locker_;
};

using Write = Guard<&ReaderWriterLock::ExitWrite>;
using Read = Guard<&ReaderWriterLock::ExitRead>;
using UpgradeableRead = Guard<&ReaderWriterLock::ExitUpgradeableRead>;

inline Write EnterWrite(ReaderWriterLock& locker) {
    locker.EnterWrite();
    return Write(locker);
}

inline Read EnterRead(ReaderWriterLock& locker) {
    locker.EnterRead();
    return Read(locker);
}

inline UpgradeableRead EnterUpgradeableRead(ReaderWriterLock& locker) {
    locker.EnterUpgradeableRead();
    return UpgradeableRead(locker);
}

}  // namespace ReaderWriterLockSlimLocker

}  // namespace Varnis
