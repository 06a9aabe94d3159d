#pragma once

#include <chrono>
#include <gtest/gtest.h>
#include <memory>
#include <utility>

#include "client/modules/KavraClientManager.h"
#include "framework/core/CoreAssembly.h"
#include "framework/core/util/Format.h"
#include "framework/io/IOAssembly.h"
#include "framework/reflect/ReflectionUtil.h"
#include "gate/server/LobbyServer.h"
#include "protocol/codec/CodecAssembly.h"
#include "protocol/data/DataAssembly.h"
#include "protocol/messages/MessagesAssembly.h"
#include "tests/framework/core/stream/TempFolder.h"
#include "tests/framework/core/threading/RecordedLog.h"
#include "tests/framework/core/threading/StepUntil.h"

namespace Kavra::Client {

using Gate::Server::LobbyServer;

// Clients without design tables, and a server on this machine. The list of servers has it with the id 1.
class ClientFixture : public testing::Test {
protected:
    using Config = Gate::Client::GateClientConfig;

    static void SetUpTestSuite() {
        for (const Varnis::Assembly* assembly : {&Varnis::CoreAssembly(), &Varnis::IO::IOAssembly(),
                                                 &DataAssembly(), &MessagesAssembly(), &CodecAssembly()})
            Varnis::ReflectionUtil::RegistAssembly(*assembly);
    }

    ClientFixture() : ClientFixture(LobbyServer::Settings()) { manager_ = nullptr; }
    explicit ClientFixture(LobbyServer::Settings settings) : server_(std::move(settings)) {
        List(server_);
        folder_.Write("lang/en/lang.properties", "hat = Hat");
        Config::ClientCodecClass = "Kavra.Gen.Client.Serializer";
        Config::ServerListUrl = (folder_ / "serverlist.xml").string();
        Config::LanguageRootDir = (folder_ / "lang").string();
        Config::DataRootDir = nullptr;
    }
    ~ClientFixture() override { Data::GameDataManager::SetLangManager(nullptr); }

    // Makes `server` the one that clients find in the list of servers.
    void List(const LobbyServer& server) const {
        folder_.Write("serverlist.xml",
                      Varnis::Format(R"(<servers><serverList><server id="1" address="127.0.0.1:{0}"/>
                                     </serverList></servers>)",
                                     server.GatePort()));
    }
    // Steps the client until the condition holds.
    template <class Condition>
    static void Wait(KavraClient& client, Condition condition) {
        Varnis::StepUntil(condition, [&] { client.Update(1); });
    }

    // What clients with design tables have in common. It stays until a test without them begins, since the
    // tables take longer to read than most tests.
    static inline std::unique_ptr<KavraClientManager> manager_;

    const TempFolder folder_;
    LobbyServer server_;
};

}  // namespace Kavra::Client
