/*
 * Matches responses to requests by message number. Begin puts a request into a table and sends it;
 * then either messageReceived or the check that runs once a second takes it out again, and the one
 * that got it runs the handler. Connect hands the client itself to the session as the listener.
 * When the session closes or the client is disposed, the table is emptied and the handlers are
 * dropped uncalled.
 */
#include "framework/net/sockets/NetClient.h"

#include <chrono>
#include <vector>

#include "framework/core/collections/HashMap.h"
#include "framework/core/log/LazyLogger.h"
#include "framework/core/threading/Monitor.h"
#include "framework/core/threading/ThreadPool.h"
#include "framework/core/util/Clock.h"

namespace Varnis::Net::Client {

namespace {

Log::Logger& RequestLog() {
    static auto& log = *new Log::LazyLogger("NetClient.Request");
    return log;
}

}  // namespace

// ---- One request

NetClient::Request::Request(NetClient& client, Ref<IMessage> message, OnResponseHandler handler,
                            OnRequestTimeoutHandler timeout, std::int32_t timeOutMS)
    : RequestMessage(std::move(message)),
      MessageID(client.MessageIDGen.GetAndIncrement()),
      TimeOutMS(timeOutMS),
      SendTime(CUtils::TickTimeMS()),
      EndTime(SendTime + timeOutMS),
      client_(client.weak_from_this()),
      mHandler(std::move(handler)),
      mTimeout(std::move(timeout)) {
    // The message must carry the number before Begin sends it. Using one message object for two
    // requests overwrites the number of the first. With a SendTime of 10000 and a time-out of
    // 3000, EndTime is 13000.
    RequestMessage->SetMessageID(MessageID);
}

Ref<IMessage> NetClient::Request::ResponseMessage() const {
    const std::scoped_lock lock(lock_);
    return response_;
}

void NetClient::Request::onRecivedMessage(const Ref<IMessage>& msg) {
    {
        // Stored before the handler runs, which reads it through ResponseMessage. That method
        // takes the same lock, so the lock is released first.
        const std::scoped_lock lock(lock_);
        response_ = msg;
    }
    End(mHandler);
}

void NetClient::Request::onTimeout() {
    End(mTimeout);
}

void NetClient::Request::End(const std::function<void(Request& request)>& handler) {
    try {
        // A throw ends here, so it can't stop the time-outs of other requests or disturb the
        // receiving thread.
        if (handler) handler(*this);
    } catch (...) {
        RequestLog().Error(std::current_exception(), std::current_exception());
    }
    // The handlers may hold an object that holds this request.
    mHandler = nullptr;
    // `handler` refers to one of these two members, so they are cleared after the call and not
    // before it.
    mTimeout = nullptr;
}

// ---- The requests that wait for a response

class NetClient::Requests {
public:
    void Add(const Ref<Request>& request) {
        const std::scoped_lock lock(lock_);
        pending_.Add(request->MessageID, request);
    }

    // Removes a request and returns it. Null if there is no such request.
    Ref<Request> Take(std::int32_t id) {
        // Finding and removing under one lock decides between a response and a time-out: the
        // second caller gets null.
        const std::scoped_lock lock(lock_);
        return pending_.RemoveByKey(id);
    }

    void Forget() {
        // Declared first, so that the requests are destroyed after the lock is released.
        HashMap<std::int32_t, Ref<Request>> forgotten;
        const std::scoped_lock lock(lock_);
        // Destroying a request destroys what its handlers captured, and that may call this class
        // again.
        std::swap(forgotten, pending_);
    }

    // Returns false when no more checks are needed.
    bool CheckTimeout() {
        const std::scoped_lock checking(checking_);
        const std::int64_t now = CUtils::TickTimeMS();
        // Collected first, because Take changes the table that is being walked.
        std::vector<Ref<Request>> expired;
        {
            const std::scoped_lock lock(lock_);
            for (const Ref<Request>& request : pending_.Values())
                if (request->EndTime < now) expired.push_back(request);
        }
        // Meanwhile its response may have arrived, or another handler may have made the client forget it.
        for (const Ref<Request>& request : expired)
            if (Take(request->MessageID) != nullptr) request->onTimeout();
        // A handler above may have called Dispose on this thread. The remaining Takes then return
        // null, and this ends the checks.
        return !isOver_;
    }

    void Dispose() {
        const std::scoped_lock checking(checking_);
        isOver_ = true;
        Forget();
    }

private:
    // Held while time-outs are handled. lock_ is free then, so that a handler can close the session, whose
    // threads call this class.
    Monitor checking_;
    bool isOver_ = false;

    std::mutex lock_;
    HashMap<std::int32_t, Ref<Request>> pending_;
};

// ---- The client

NetClient::NetClient(Ref<INetSession> session, Ref<Protocol::INetPackageCodec> codec)
    : Session(std::move(session)), Codec(std::move(codec)), mListenRequests(std::make_shared<Requests>()) {
    constexpr std::chrono::milliseconds kPeriod(1000);
    // The timer holds the table weakly, so it doesn't prolong its life. Once the client is gone,
    // lock() gives null and the repetition ends.
    ThreadPool::Repeat(
        [waiting = std::weak_ptr(mListenRequests)] {
            const std::shared_ptr<Requests> requests = waiting.lock();
            return requests != nullptr && requests->CheckTimeout();
        },
        kPeriod, kPeriod);
}

void NetClient::Dispose() {
    // Comes first, so that requests pending now don't time out while the session closes. The
    // sessionClosed that follows then finds nothing to forget.
    mListenRequests->Dispose();
    Session->Close();
    Session->Dispose();
}

bool NetClient::Connect(const std::string& url) {
    // shared_from_this throws unless a shared pointer owns the client.
    return Session->Open(url, Codec, Ref<NetClient>(shared_from_this()));
}

void NetClient::Send(const Ref<IMessage>& message) {
    Session->Send(message.Cast<Object>());
}

void NetClient::SendResponse(const Ref<IMessage>& message, std::int32_t requestID) {
    // The other side finds its request by this number: request 7 needs a response numbered 7.
    message->SetMessageID(requestID);
    Send(message);
}

Ref<NetClient::Request> NetClient::SendRequest(const Ref<IMessage>& message,
                                               Request::OnResponseHandler handler,
                                               Request::OnRequestTimeoutHandler timeout,
                                               std::int32_t timeOutMS) {
    auto request = MakeRef<Request>(*this, message, std::move(handler), std::move(timeout), timeOutMS);
    Begin(request);
    return request;
}

void NetClient::Begin(const Ref<Request>& request) {
    // Must come before Send. The response may arrive on the receiving thread before Send returns,
    // and would find no request.
    mListenRequests->Add(request);
    Send(request->RequestMessage);
}

void NetClient::sessionClosed(INetSession&) {
    mListenRequests->Forget();
}

void NetClient::messageReceived(INetSession&, const Ref<Object>& data) {
    const Ref<IMessage> message = data.As<IMessage>();
    if (message == nullptr) return;
    // A number that isn't in the table, such as that of a response after its time-out, is passed
    // over here.
    if (const Ref<Request> request = mListenRequests->Take(message->MessageID()))
        request->onRecivedMessage(message);
}

}  // namespace Varnis::Net::Client
