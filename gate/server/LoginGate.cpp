#include "gate/server/LoginGate.h"

#include <asio/co_spawn.hpp>
#include <asio/detached.hpp>
#include <asio/steady_timer.hpp>
#include <asio/use_awaitable.hpp>
#include <chrono>

#include "gate/server/Words.h"

using namespace Varnis;
using asio::awaitable;
using asio::use_awaitable;

namespace Gate::Server {

namespace {

constexpr std::size_t kLongestAccount = 100;

Ref<Array<Ref<Data::RoleIDSnap>>> RolesOf(const Account& account) {
    auto roles = MakeRef<Array<Ref<Data::RoleIDSnap>>>(account.Roles->Count());
    int index = 0;
    for (const Ref<KeptRole>& role : *account.Roles) {
        auto snap = MakeRef<Data::RoleIDSnap>();
        snap->roleUUID = role->Info->uuid;
        snap->lv = role->Info->Level;
        snap->name = role->Info->name;
        (*roles)[index++] = snap;
    }
    return roles;
}

}  // namespace

void LoginGate::Welcome(Connection& connection) {
    connection.OnHandshake = [this, &connection](const Ref<Object>& user) {
        const auto request = user.Cast<Request>();
        const Ref<Answer> answer = Check(*request, connection);
        connection.Acknowledge(answer);
        const bool hasKey = Data::Passport::Read(request->c2s_token).has_value();
        // Everybody else leaves when he has the answer.
        if (!answer->IsInQueue()) return;
        // The player is known, and may wait for long.
        connection.OnTrusted();
        asio::co_spawn(context_, Queue(connection.shared_from_this(), answer, hasKey), asio::detached);
    };
}

Ref<LoginGate::Answer> LoginGate::Check(const Request& request, const Connection& connection) {
    auto answer = MakeRef<Answer>();
    answer->s2c_code = rules_.GateCode;
    if (!answer->IsSuccess()) return answer;
    if (!Words::IsName(request.c2s_account) || request.c2s_account.View().size() > kLongestAccount) {
        answer->s2c_code = Answer::CODE_NO_ACCOUNT;
        answer->s2c_msg = "先写下账号，不要太长！";
        return answer;
    }
    Account& account = lobby_.Players.GetOrAdd(request.c2s_account);
    const Gatekeeper::Door door = Gatekeeper::DoorOf(connection);
    answer->s2c_code = keeper_.Check(account, request.c2s_token, door);
    if (!answer->IsSuccess()) {
        const bool mustWait = Gatekeeper::MustWait(account, door);
        answer->s2c_msg = mustWait ? "试了太多次，先歇一会儿吧！" : "账户或密码错误！";
        return answer;
    }
    if (account.IsDamaged) {
        answer->s2c_code = Answer::CODE_NO_ACCOUNT;
        answer->s2c_msg = "账户的数据坏了，请联系大厅的主人！";
        return answer;
    }
    if (request.c2s_clientInfo != nullptr && lobby_.Speaks(request.c2s_clientInfo->region))
        account.Language = request.c2s_clientInfo->region;
    const bool hasKey = Data::Passport::Read(request.c2s_token).has_value();
    // A client that has shown a key gets a ticket in place of this token, and a question.
    if (!hasKey) account.GateToken = Players::NewToken();
    answer->s2c_accountUUID = account.Uuid;
    ShowWay(account, hasKey, *answer);
    answer->s2c_lastLoginRoleID = account.LastRoleID;
    answer->s2c_roleIDList = RolesOf(account);
    if (rules_.QueueLength > 0) {
        answer->s2c_code = Answer::CODE_OK_IN_QUEUE;
        answer->s2c_queueCount = rules_.QueueLength;
        answer->s2c_queuetTime = TimeSpan::FromMilliseconds(rules_.QueueLength * rules_.QueueStepMS);
        // The queue sends them at its end.
        answer->s2c_connectToken = answer->s2c_lastLoginToken = nullptr;
    }
    return answer;
}

// Tells the way to the game server. Both the gate's answer and the end of its queue do so.
template <class Message>
void LoginGate::ShowWay(const Account& account, bool hasKey, Message& message) {
    // Stands for the host of the gate.
    message.s2c_connectHost = "0.0.0.0";
    message.s2c_connectPort = gamePort_;
    message.s2c_connectToken = hasKey ? Gatekeeper::NewTicket() : account.GateToken;
    message.s2c_lastLoginToken = hasKey ? keeper_.Ask(account, message.s2c_connectToken) : Text();
}

awaitable<void> LoginGate::Queue(std::shared_ptr<Connection> connection, Ref<Answer> answer, bool hasKey) {
    asio::steady_timer step(context_);
    for (std::int32_t ahead = answer->s2c_queueCount - 1; ahead >= 0; --ahead) {
        step.expires_after(std::chrono::milliseconds(rules_.QueueStepMS));
        co_await step.async_wait(use_awaitable);
        auto notify = MakeRef<Data::Protocol::ClientEnterGateInQueueNotify>();
        notify->IsEnetered = ahead == 0;
        notify->QueueIndex = ahead;
        notify->ExpectTime = TimeSpan::FromMilliseconds(ahead * rules_.QueueStepMS);
        if (notify->IsEnetered) {
            const Account* const account = lobby_.Players.FindByUuid(answer->s2c_accountUUID);
            // Accounts without a role are forgotten when many others log in meanwhile.
            if (account == nullptr) co_return connection->Close();
            ShowWay(*account, hasKey, *notify);
        }
        connection->Push(notify);
    }
}

}  // namespace Gate::Server
