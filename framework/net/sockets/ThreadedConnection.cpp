/*
 * Runs a connection on two threads that share one mutex and one condition variable. The writer
 * leads: it waits for the previous connection's threads to end, calls Open, lets the reader go,
 * writes, and calls Closed once the reader is done. HeldConnection guards with its own mutex which
 * connection is current, and remembers the last one started so that the next can wait for it.
 */
#include "framework/net/sockets/ThreadedConnection.h"

#include <algorithm>
#include <chrono>
#include <utility>

#include "framework/core/threading/Task.h"

namespace Varnis::Net::Sockets {

using std::chrono::milliseconds;

void ThreadedConnection::Start(std::weak_ptr<ThreadedConnection> previous, Work work) {
    closed_ = std::move(work.Closed);
    Run(reader_, [this, read = std::move(work.Read)] {
        Wait(canRead_);
        read();
    });
    try {
        Run(writer_, [this, previous, open = std::move(work.Open), write = std::move(work.Write)] {
            // Each of its threads owns a reference, so an expired pointer means that both are
            // done.
            if (const auto before = previous.lock()) {
                std::unique_lock lock(before->lock_);
                before->changed_.wait(
                    lock, [&] { return !before->reader_.IsRunning && !before->writer_.IsRunning; });
            }
            open();
            Set(canRead_);
            write();
            TakeAll();
            Wait(reader_.HasTold);
            CallClosed();
        });
    } catch (...) {
        // Without a writer, nothing else would end the reader's wait. The exception tells the
        // caller of the failure, so Closed is dropped.
        closed_ = nullptr;
        Close();
        Set(canRead_);
        throw;
    }
}

void ThreadedConnection::Wait(const bool& flag) {
    std::unique_lock lock(lock_);
    changed_.wait(lock, [&] { return flag; });
}

void ThreadedConnection::Set(bool& flag) {
    const std::scoped_lock lock(lock_);
    flag = true;
    changed_.notify_all();
}

void ThreadedConnection::Run(Thread& thread, std::function<void()> action) {
    // Held until ID and IsRunning are set. Otherwise a quick thread could clear IsRunning first,
    // and the late true would keep others waiting.
    const std::scoped_lock lock(lock_);
    std::thread started([self = shared_from_this(), &thread, action = std::move(action)]() mutable {
        try {
            action();
        } catch (...) {
            ReportTaskFailure(std::current_exception());
        }
        // Destroyed before the waiting threads go on, so that they find everything released that the action
        // held.
        action = nullptr;
        // The other thread must not wait for one that has failed.
        self->Close();
        self->Set(self->canRead_);
        self->Set(thread.HasTold);
        const std::scoped_lock lock(self->lock_);
        thread.IsRunning = false;
        self->changed_.notify_all();
    });
    thread.ID = started.get_id();
    thread.IsRunning = true;
    started.detach();
}

bool ThreadedConnection::Close() {
    const bool hasClosed = Client.Close();
    // Under the lock, the wake-up cannot fall between the check in Take and its sleep, where it
    // would be lost.
    const std::scoped_lock lock(lock_);
    changed_.notify_all();
    return hasClosed;
}

void ThreadedConnection::CloseAndWait(const std::function<void(const Ref<Object>&)>& onLeft) {
    Close();
    Set(canRead_);
    const auto self = std::this_thread::get_id();
    // The writer waits for this flag, while the reader, in this call, is about to wait for the
    // writer.
    if (self == reader_.ID) Set(reader_.HasTold);
    for (const Thread* const thread : {&reader_, &writer_}) {
        std::unique_lock lock(lock_);
        changed_.wait_for(lock, milliseconds(1000), [&] { return !thread->IsRunning || self == thread->ID; });
    }
    for (const Ref<Object>& message : TakeAll())
        if (onLeft) onLeft(message);
    // Otherwise Closed would be called later, when the caller may have begun the next connection.
    if (self == writer_.ID) CallClosed();
}

std::deque<Ref<Object>> ThreadedConnection::TakeAll() {
    const std::scoped_lock lock(lock_);
    return std::exchange(queue_, {});
}

void ThreadedConnection::CallClosed() {
    // Emptied before the call, so a second pass, as when the writer ends after its own
    // CloseAndWait, calls nothing.
    if (const auto closed = std::exchange(closed_, nullptr)) closed();
}

void ThreadedConnection::Enqueue(Ref<Object> message) {
    const std::scoped_lock lock(lock_);
    queue_.push_back(std::move(message));
    changed_.notify_all();
}

bool ThreadedConnection::Take(std::vector<Ref<Object>>& batch, std::size_t most) {
    std::unique_lock lock(lock_);
    // If only the client is closed, the reading thread ends, which wakes this one.
    changed_.wait(lock, [&] { return !queue_.empty() || !Client.IsConnected(); });
    if (!Client.IsConnected()) return false;
    // With 20 messages waiting and a limit of 16, 16 move and 4 stay for the next call.
    const auto end = queue_.begin() + static_cast<std::ptrdiff_t>(std::min(most, queue_.size()));
    std::move(queue_.begin(), end, std::back_inserter(batch));
    queue_.erase(queue_.begin(), end);
    return true;
}

// ---- The connection that a session holds

bool HeldConnection::TryHold(ConnectionRef connection, const std::function<void()>& then) {
    const std::scoped_lock lock(lock_);
    if (connection_ != nullptr) return false;
    connection_ = std::move(connection);
    // Runs under the lock, which is not recursive, so it must not call this object.
    if (then) then();
    return true;
}

void HeldConnection::Start(const ConnectionRef& connection, ThreadedConnection::Work work) {
    const std::scoped_lock lock(lock_);
    if (connection_ != connection) TcpClient::ThrowIf(asio::error::operation_aborted);
    connection->Start(previous_, std::move(work));
    previous_ = connection;
}

bool HeldConnection::Close(const std::function<void(const Ref<Object>&)>& onLeft) {
    ConnectionRef connection;
    {
        const std::scoped_lock lock(lock_);
        if (connection_ == nullptr) return false;
        connection = std::exchange(connection_, nullptr);
    }
    // Waits without the lock, so that listeners on the connection's threads can still use this
    // object.
    connection->CloseAndWait(onLeft);
    return true;
}

HeldConnection::ConnectionRef HeldConnection::Get() const {
    const std::scoped_lock lock(lock_);
    return connection_;
}

std::shared_ptr<const TcpClient> HeldConnection::Client() const {
    const ConnectionRef connection = Get();
    // Shares ownership of the whole connection, so the client outlives a Close.
    return connection != nullptr ? std::shared_ptr<const TcpClient>(connection, &connection->Client)
                                 : nullptr;
}

bool HeldConnection::IsConnected() const {
    const ConnectionRef connection = Get();
    return connection != nullptr && connection->Client.IsConnected();
}

}  // namespace Varnis::Net::Sockets
