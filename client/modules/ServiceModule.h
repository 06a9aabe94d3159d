#pragma once

#include <cstdint>
#include <memory>
#include <utility>

#include "client/modules/KavraClient.h"
#include "framework/io/messages/Messages.schema.h"

namespace Kavra::Client::Modules {

// The answer to a request, and the forms in which an operation returns it. A missing answer is no success.
//
// An operation returns the whole Reply when its callers need the reason of a refusal, or several fields.
// Windows take them from there, never from what a module keeps: another answer may have arrived in between.
//
// A Reply also keeps the client, and with it all modules: others may have dropped them while the request was
// on its way, and the waiting coroutine still needs them.
template <class RSP>
class Reply {
public:
    static constexpr std::int32_t OK = Varnis::Protocol::Response::CODE_OK;

    Reply(Varnis::Ref<RSP> answer, std::shared_ptr<KavraClient> client)
        : answer_(std::move(answer)), client_(std::move(client)) {}

    RSP* operator->() const { return answer_.operator->(); }
    operator const Varnis::Ref<RSP>&() const& { return answer_; }

    // True for codes from 200 to 299.
    bool IsSuccess() const { return Varnis::Protocol::Response::CheckSuccess(answer_); }
    // 200 for a success, otherwise the code of the answer.
    std::int32_t Status() const { return IsSuccess() ? OK : answer_->s2c_code; }
    // 200 for a success, otherwise 500.
    std::int32_t FixedCode() const { return IsSuccess() ? OK : Varnis::Protocol::Response::CODE_ERROR; }
    // The code of the answer as it came.
    std::int32_t Code() const { return answer_->s2c_code; }
    // The whole answer of a success, otherwise null.
    Varnis::Ref<RSP> Whole() const { return IsSuccess() ? answer_ : nullptr; }
    // A field of a success, otherwise null or 0.
    template <class T>
    T Data(T RSP::*field) const {
        return IsSuccess() ? (*answer_).*field : T();
    }

private:
    Varnis::Ref<RSP> answer_;
    std::shared_ptr<KavraClient> client_;
};

// What a Reply consists of, before its type is known.
struct Answer {
    Varnis::Ref<Varnis::Object> Whole;
    std::shared_ptr<KavraClient> Client;
};

// A wait for a Reply. It is no Task, since the compiler would make all functions of a task anew for each of
// hundreds of types.
template <class RSP>
class Asked {
public:
    // Also keeps the answer in `last`, unless that is null.
    explicit Asked(Varnis::Task<Answer> answer, Varnis::Ref<RSP>* last = nullptr)
        : answer_(std::move(answer)), last_(last) {}

    auto operator co_await() && { return Awaiter{Varnis::Detail::TaskAwaiter(std::move(answer_)), last_}; }

private:
    struct Awaiter {
        Varnis::Detail::TaskAwaiter<Answer> Wait;
        Varnis::Ref<RSP>* Last;

        bool await_ready() const { return Wait.await_ready(); }
        template <class Promise>
        bool await_suspend(std::coroutine_handle<Promise> waiting) noexcept {
            return Wait.await_suspend(waiting);
        }
        Reply<RSP> await_resume() {
            Answer answer = Wait.await_resume();
            Reply<RSP> reply(std::move(answer.Whole).template As<RSP>(), std::move(answer.Client));
            if (Last != nullptr) *Last = reply;
            return reply;
        }
    };

    Varnis::Task<Answer> answer_;
    Varnis::Ref<RSP>* last_;
};

// What all modules for the services of the game have in common. An operation is a coroutine that fills a
// request, sends it and gives one of the forms of a Reply:
//
//     Task<bool> NameModule::Change(Text name) {
//         const auto request = MakeRef<ClientUpdateNameRequest>();
//         request->name = std::move(name);
//         co_return (co_await Ask<ClientUpdateNameResponse>(request)).IsSuccess();
//     }
//
// Many modules keep a request object and fill it anew for each call. It is sent at once, so the next call
// need not wait for the answer.
class ServiceModule : public Gate::Client::GateClientModuleOf<KavraClient> {
public:
    using GateClientModuleOf::GateClientModuleOf;

protected:
    void Disposing() override {}

    // Ends with the answer, or with the error of the connection when there is none in time.
    template <class RSP>
    Asked<RSP> Ask(Varnis::Ref<Varnis::Object> request) {
        return Asked<RSP>(AskAny(std::move(request), GameSession.Is<RSP>));
    }
    // Also keeps the answer in `last`, a field of the module.
    template <class RSP>
    Asked<RSP> Ask(Varnis::Ref<Varnis::Object> request, Varnis::Ref<RSP>& last) {
        return Asked<RSP>(AskAny(std::move(request), GameSession.Is<RSP>), &last);
    }

    // Sets fields to null, for Disposing.
    template <class... T>
    static void Drop(Varnis::Ref<T>&... kept) {
        ((kept = nullptr), ...);
    }

private:
    Varnis::Task<Answer> AskAny(Varnis::Ref<Varnis::Object> request,
                                Varnis::WireClient::WireClient::ResponseCheck isExpected);
};

}  // namespace Kavra::Client::Modules
