#pragma once

#include <cstdint>
#include <exception>
#include <functional>
#include <mutex>
#include <string>
#include <utility>
#include <vector>

#include "framework/core/base/Exceptions.h"
#include "framework/core/base/Ref.h"
#include "framework/core/collections/HashMap.h"
#include "framework/core/log/LazyLogger.h"
#include "framework/core/threading/AtomicNumber.h"
#include "framework/core/threading/Monitor.h"
#include "framework/core/util/Clock.h"

namespace Varnis::IO::Utils {

// Passes the answers of a server to the callbacks of the requests. T is the type of an answer: Ref<Response>,
// BinaryMessage …
//
//     std::int32_t sendID = 0;
//     if (listener.Listen(OnAnswer, sendID)) Send(request, sendID);
//
// The owner of a listener passes every answer to OnHandleResponse, calls CheckRequestTimeout regularly, and
// Dispose when the connection ends. Any thread may call any of these. Each callback runs once, on the thread
// of that call, and no lock is held meanwhile.
template <class T>
class RequestListener {
public:
    // Without an answer `response` is T's default, and `error` has the reason.
    using Callback = std::function<void(T response, std::exception_ptr error)>;

    // A request that waits for its answer.
    class RequestHandler {
    public:
        RequestHandler(RequestListener& owner, std::int32_t sendID, Callback callback)
            : Owner(owner), SendID(sendID), callback_(std::move(callback)) {}

        RequestListener& Owner;
        const std::int32_t SendID;
        const std::int64_t StartTimeMS = CUtils::TickTimeMS();

        bool CheckTimeout(std::int32_t timeout_ms, std::int64_t current_time_ms) const noexcept {
            return StartTimeMS + timeout_ms < current_time_ms;
        }
        // Only the first call reaches the callback. The callback is released then, because it may hold the
        // error that holds this request.
        void Invoke(T rsp, std::exception_ptr err) {
            if (const Callback callback = std::exchange(callback_, nullptr))
                callback(std::move(rsp), std::move(err));
        }

    private:
        Callback callback_;
    };

    // The error of a request that got no answer.
    class RequestException : public Exception {
    public:
        const Ref<RequestHandler>& Request() const noexcept { return request_; }

    protected:
        RequestException(const std::string& name, Ref<RequestHandler> request)
            : Exception(name + " : " + std::to_string(request->SendID)), request_(std::move(request)) {}

    private:
        Ref<RequestHandler> request_;
    };
    // The answer did not come in time.
    class RequestTimeoutException : public RequestException {
    public:
        explicit RequestTimeoutException(Ref<RequestHandler> request)
            : RequestException("RequestTimeoutException", std::move(request)) {}
    };
    // The connection ended before the answer came.
    class RequestInterruptedException : public RequestException {
    public:
        explicit RequestInterruptedException(Ref<RequestHandler> request)
            : RequestException("RequestInterruptedException", std::move(request)) {}
    };

    explicit RequestListener(std::int32_t requestTimeoutMS) : timeoutMS_(requestTimeoutMS) {}
    RequestListener(const RequestListener&) = delete;
    RequestListener& operator=(const RequestListener&) = delete;

    // `sendID` counts up from 1. False, and a `sendID` of 0, for a null callback; also if the numbers have
    // started again from the lowest and the id is still in use.
    bool Listen(Callback cb, std::int32_t& sendID) {
        sendID = 0;
        if (!cb) return false;
        const std::int32_t id = req_id_gen_.GetAndIncrement();
        const std::scoped_lock lock(lock_);
        if (!response_map_.TryAdd(id, MakeRef<RequestHandler>(*this, id, std::move(cb)))) return false;
        sendID = id;
        return true;
    }

    // False if no request waits under this id. An error of the callback is logged.
    bool OnHandleResponse(std::int32_t sendID, T response, std::exception_ptr err) {
        Ref<RequestHandler> handler;
        {
            const std::scoped_lock lock(lock_);
            if (!response_map_.TryRemove(sendID, handler)) return false;
        }
        try {
            handler->Invoke(std::move(response), std::move(err));
        } catch (...) {
            log_.Error(std::current_exception());
        }
        return true;
    }

    // Ends every request that has waited longer than the time-out. Calls all their callbacks, then throws the
    // first error that came out of one.
    void CheckRequestTimeout() {
        const std::int64_t now = CUtils::TickTimeMS();
        End<RequestTimeoutException>(
            [&](const RequestHandler& handler) { return handler.CheckTimeout(timeoutMS_, now); });
    }

    // Ends all requests in the same way. The listener can be used again afterwards.
    void Dispose() {
        End<RequestInterruptedException>([](const RequestHandler&) { return true; });
    }

private:
    template <class Error, class Choose>
    void End(Choose choose) {
        std::vector<Ref<RequestHandler>> ended;
        {
            const std::scoped_lock lock(lock_);
            for (const Ref<RequestHandler>& handler : response_map_.Values()) {
                if (choose(*handler)) ended.push_back(handler);
            }
            for (const Ref<RequestHandler>& handler : ended) response_map_.Remove(handler->SendID);
        }
        std::exception_ptr first;
        for (const Ref<RequestHandler>& handler : ended) {
            try {
                handler->Invoke(T(), std::make_exception_ptr(Error(handler)));
            } catch (...) {
                if (!first) first = std::current_exception();
            }
        }
        if (first) std::rethrow_exception(first);
    }

    Log::LazyLogger log_{"RequestListener"};
    const std::int32_t timeoutMS_;
    Concurrent::AtomicInteger req_id_gen_{1};
    Monitor lock_;
    HashMap<std::int32_t, Ref<RequestHandler>> response_map_;
};

}  // namespace Varnis::IO::Utils
