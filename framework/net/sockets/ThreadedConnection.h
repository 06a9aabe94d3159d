#pragma once

#include <condition_variable>
#include <cstddef>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <thread>
#include <vector>

#include "framework/core/types/TypeInfo.h"
#include "framework/net/TcpClient.h"

namespace Varnis::Net::Sockets {

// A connection with a thread that reads and a thread that writes, and the queue of messages to write.
// Sessions with threads make a new one each time they connect.
class ThreadedConnection : public std::enable_shared_from_this<ThreadedConnection> {
public:
    // What the threads do. Errors that these functions throw go to the process's failure handler.
    struct Work {
        // Called first, on the writing thread.
        std::function<void()> Open;
        // When one of these two returns, the connection is closed.
        std::function<void()> Read;
        std::function<void()> Write;
        // Called last, on the writing thread, after the reading one has reported everything.
        std::function<void()> Closed;
    };

    explicit ThreadedConnection(const TcpClient::Settings& settings) : Client(settings) {}

    // Starts the threads, which keep the connection alive. They begin after those of `previous` have ended,
    // so that the reports of two connections do not mix.
    void Start(std::weak_ptr<ThreadedConnection> previous, Work work);

    // False if the connection was closed already.
    bool Close();
    // Closes the connection and waits for each thread, at most 1000 ms. If the writing thread has not ended
    // by then, calls `onLeft` for each message that still waits.
    //
    // The threads themselves may call this, too. A thread does not wait for itself, and counts as having
    // reported everything; the writing thread calls Closed in here.
    void CloseAndWait(const std::function<void(const Ref<Object>&)>& onLeft = nullptr);

    void Enqueue(Ref<Object> message);
    // Waits for messages and moves up to `most` of them to `batch`, the oldest first. False if the connection
    // is closed.
    bool Take(std::vector<Ref<Object>>& batch, std::size_t most);

    TcpClient Client;

private:
    struct Thread {
        std::thread::id ID;
        bool IsRunning = false;
        // The thread will report nothing more.
        bool HasTold = false;
    };

    void CallClosed();
    std::deque<Ref<Object>> TakeAll();
    void Run(Thread& thread, std::function<void()> action);
    void Wait(const bool& flag);
    void Set(bool& flag);

    std::mutex lock_;
    std::condition_variable changed_;
    std::deque<Ref<Object>> queue_;
    Thread reader_;
    Thread writer_;
    bool canRead_ = false;
    std::function<void()> closed_;
};

// The connection that a session holds, from the attempt to connect until the session is closed. Any thread
// may call it.
class HeldConnection {
public:
    using ConnectionRef = std::shared_ptr<ThreadedConnection>;

    // False if a connection is held already. Otherwise calls `then` before another thread can hold the next
    // one.
    bool TryHold(ConnectionRef connection, const std::function<void()>& then = nullptr);
    // Starts the threads of a connection that is now established, after those of the previous one. Raises
    // SocketException if the connection is no longer held.
    void Start(const ConnectionRef& connection, ThreadedConnection::Work work);
    // Releases the connection and waits, see CloseAndWait. False if there is no connection.
    bool Close(const std::function<void(const Ref<Object>&)>& onLeft = nullptr);

    // These two return null if there is no connection.
    ConnectionRef Get() const;
    std::shared_ptr<const TcpClient> Client() const;
    bool IsConnected() const;

private:
    mutable std::mutex lock_;
    ConnectionRef connection_;
    // The last one whose threads were started.
    std::weak_ptr<ThreadedConnection> previous_;
};

}  // namespace Varnis::Net::Sockets
