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

// A connection with a thread that reads from it and one that writes to it, and the messages that wait for the
// latter. Sessions that wait in their threads make a new one each time they connect.
class ThreadedConnection : public std::enable_shared_from_this<ThreadedConnection> {
public:
    // What the threads do. Errors that they let out go to the process's failure handler.
    struct Work {
        // Called first, by the thread that writes.
        std::function<void()> Open;
        // When one of these returns, the connection is closed.
        std::function<void()> Read;
        std::function<void()> Write;
        // Called last, by the thread that writes, when the other one has told all that it had to tell.
        std::function<void()> Closed;
    };

    explicit ThreadedConnection(const TcpClient::Settings& settings) : Client(settings) {}

    // Starts the threads. They keep the connection alive, and begin when those of `previous` have ended, so
    // that nobody hears of two connections at once.
    void Start(std::weak_ptr<ThreadedConnection> previous, Work work);

    // False when somebody has closed it before.
    bool Close();
    // Also waits for the end of each thread, for 1000 ms at most. If the one that writes has not ended then,
    // `onLeft` is called for each message that still waits for it.
    //
    // The threads themselves may call this, too. They do not wait for themselves, and have told all then; for
    // the one that writes, Closed is called in here.
    void CloseAndWait(const std::function<void(const Ref<Object>&)>& onLeft = nullptr);

    void Enqueue(Ref<Object> message);
    // Waits for messages and moves up to `most` of them to `batch`, the oldest first. False when the
    // connection is closed.
    bool Take(std::vector<Ref<Object>>& batch, std::size_t most);

    TcpClient Client;

private:
    struct Thread {
        std::thread::id ID;
        bool IsRunning = false;
        // Nobody hears of it any more.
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

// The connection that a session holds, from the attempt to connect until somebody closes the session. Any
// thread may call it.
class HeldConnection {
public:
    using ConnectionRef = std::shared_ptr<ThreadedConnection>;

    // False when there is one already. Otherwise calls `then` before anybody can put another in its place.
    bool TryHold(ConnectionRef connection, const std::function<void()>& then = nullptr);
    // Starts the threads of a connection that has come about, behind those of the one before it.
    // SocketException when it is not held any more.
    void Start(const ConnectionRef& connection, ThreadedConnection::Work work);
    // Lets go of it and waits, as CloseAndWait says. False when there is none.
    bool Close(const std::function<void(const Ref<Object>&)>& onLeft = nullptr);

    // These two are null without a connection.
    ConnectionRef Get() const;
    std::shared_ptr<const TcpClient> Client() const;
    bool IsConnected() const;

private:
    mutable std::mutex lock_;
    ConnectionRef connection_;
    std::weak_ptr<ThreadedConnection> previous_;
};

}  // namespace Varnis::Net::Sockets
