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
    Varnis::Task<Reply<RSP>> Ask(Varnis::Ref<Varnis::Object> request) {
        const std::shared_ptr<KavraClient> client = Client.shared_from_this();
        Varnis::Ref<RSP> answer = co_await GameSession.RequestAsync<RSP>(std::move(request));
        co_return Reply<RSP>(std::move(answer), client);
    }
    // Also keeps the answer in `last`, a field of the module.
    template <class RSP>
    Varnis::Task<Reply<RSP>> Ask(Varnis::Ref<Varnis::Object> request, Varnis::Ref<RSP>& last) {
        Reply<RSP> reply = co_await Ask<RSP>(std::move(request));
        last = reply;
        co_return reply;
    }

    // Sets fields to null, for Disposing.
    template <class... T>
    static void Drop(Varnis::Ref<T>&... kept) {
        ((kept = nullptr), ...);
    }
};

}  // namespace Kavra::Client::Modules
