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

// Brings the answers of a server to those who asked. T is what an answer is: Ref<Response>, BinaryMessage …
//
//     std::int32_t sendID = 0;
//     if (listener.Listen(OnAnswer, sendID)) Send(request, sendID);
//
// Its owner passes every answer to OnHandleResponse, calls CheckRequestTimeout now and then, and Dispose when
// the connection ends. Any thread may call any of this. Each callback is called once, on the thread of that
// call and without a lock.
template <class T>
class RequestListener {
public:
    // Without an answer `response` is T's default, and `error` says why.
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
        // Only the first call reaches the callback, which is let go then: it may keep the error that keeps
        // this request.
        void Invoke(T rsp, std::exception_ptr err) {
            if (const Callback callback = std::exchange(callback_, nullptr))
                callback(std::move(rsp), std::move(err));
        }

    private:
        Callback callback_;
    };

    // Why a request got no answer:
    class RequestException : public Exception {
    public:
        const Ref<RequestHandler>& Request() const noexcept { return request_; }

    protected:
        RequestException(const std::string& name, Ref<RequestHandler> request)
            : Exception(name + " : " + std::to_string(request->SendID)), request_(std::move(request)) {}

    private:
        Ref<RequestHandler> request_;
    };
    // none came in time,
    class RequestTimeoutException : public RequestException {
    public:
        explicit RequestTimeoutException(Ref<RequestHandler> request)
            : RequestException("RequestTimeoutException", std::move(request)) {}
    };
    // or the connection ended before.
    class RequestInterruptedException : public RequestException {
    public:
        explicit RequestInterruptedException(Ref<RequestHandler> request)
            : RequestException("RequestInterruptedException", std::move(request)) {}
    };

    explicit RequestListener(std::int32_t requestTimeoutMS) : timeoutMS_(requestTimeoutMS) {}
    RequestListener(const RequestListener&) = delete;
    RequestListener& operator=(const RequestListener&) = delete;

    // `sendID` counts up from 1. False, and 0, for a null callback, and for an id that is still taken when
    // the numbers have run through.
    bool Listen(Callback cb, std::int32_t& sendID) {
        sendID = 0;
        if (!cb) return false;
        const std::int32_t id = req_id_gen_.GetAndIncrement();
        const std::scoped_lock lock(lock_);
        if (!response_map_.TryAdd(id, MakeRef<RequestHandler>(*this, id, std::move(cb)))) return false;
        sendID = id;
        return true;
    }

    // False when no request waits under this id. What the callback throws is logged.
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

    // Ends every request that has waited longer than the time-out. All their callbacks are called; then the
    // first error that one of them threw reaches the caller.
    void CheckRequestTimeout() {
        const std::int64_t now = CUtils::TickTimeMS();
        End<RequestTimeoutException>(
            [&](const RequestHandler& handler) { return handler.CheckTimeout(timeoutMS_, now); });
    }

    // The same for every request. The listener can be used again.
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
