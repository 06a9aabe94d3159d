#include <functional>
#include <iostream>
#include <map>
#include <memory>
#include <optional>
#include <sstream>
#include <string>
#include <string_view>
#include <thread>

#include "framework/core/base/Exceptions.h"
#include "framework/core/util/Help.h"
#include "framework/core/util/NumberText.h"
#include "gate/server/LobbyServer.h"
#include "protocol/codec/Serializer.h"
#include "protocol/messages/gate/GateMessages.schema.h"

using namespace Varnis;
using Gate::Server::LobbyServer;

namespace {

constexpr std::string_view Usage =
    R"(gateserver [ORDER...]    a gate at 127.0.0.1:9100 with the lobby behind it, until it is stopped

Orders are arguments, or lines that you type while it runs:

    gate CODE            what the gate answers: 200, or 404, 501, 502, 503, 504
    queue COUNT          so many have to wait before a player may enter; one of them enters in each second
    push KEY VALUE       tells everybody in the game that something of theirs has changed
    kick TEXT            throws everybody out, with a reason
    cut                  ends all connections to the game without a word
    heartbeats on|off    answers those of clients, or not
    answers on|off       answers anything, or nothing
    delay MS             waits before each answer
    connections on|off   lets clients connect, or not
    restart              stops, and starts again with the same players
)";

class Commander {
public:
    Commander() { Start(); }

    void Follow(const std::string& line) {
        std::istringstream words(line);
        std::string name;
        if (!(words >> name)) return;
        std::string rest;
        std::getline(words >> std::ws, rest);
        if (name == "push") {
            Push(rest);
        } else if (name == "kick") {
            server_->Kick(rest);
        } else if (name == "cut") {
            server_->Cut();
        } else if (name == "restart") {
            server_.reset();
            Start();
        } else {
            server_->Change([&](LobbyServer::Rules& rules) { Change(rules, name, rest); });
        }
    }

private:
    void Start() {
        server_.emplace(settings_);
        std::cout << "gate at port " << server_->GatePort() << ", game server at port " << server_->GamePort()
                  << std::endl;
    }

    void Push(const std::string& rest) {
        const std::size_t space = rest.find(' ');
        auto notify = MakeRef<Gate::Data::Protocol::PlayerDynamicNotify>();
        notify->s2c_data = MakeRef<ArrayList<Ref<Gate::Data::PropertyStruct>>>();
        notify->s2c_data->Add(MakeRef<Gate::Data::PropertyStruct>(
            rest.substr(0, space), space == std::string::npos ? "" : rest.substr(space + 1), false));
        server_->Push(notify);
    }

    static void Change(LobbyServer::Rules& rules, const std::string& name, const std::string& value) {
        if (name == "gate") {
            rules.GateCode = Number(value);
        } else if (name == "queue") {
            rules.QueueLength = Number(value);
        } else if (name == "heartbeats") {
            rules.Faults.NoHeartbeats = !IsOn(value);
        } else if (name == "answers") {
            rules.Faults.NoAnswers = !IsOn(value);
        } else if (name == "delay") {
            rules.Faults.AnswerDelayMS = Number(value);
        } else if (name == "connections") {
            rules.RefusesConnections = !IsOn(value);
        } else {
            throw ArgumentException("There is no order " + name + ".\n" + std::string(Usage));
        }
    }

    static std::int32_t Number(const std::string& text) {
        std::int32_t number = 0;
        if (!TryParseNumber(text, number)) throw ArgumentException("\"" + text + "\" is no number.");
        return number;
    }
    static bool IsOn(const std::string& text) {
        if (text != "on" && text != "off") throw ArgumentException("It is on or off.");
        return text == "on";
    }

    const LobbyServer::Settings settings_{
        .GatePort = 9100,
        .GamePort = 9101,
        .Lobby = {.Tables = std::make_shared<Kavra::Data::GameDataManager>(
                      MakeRef<Kavra::Gen::Client::Serializer>(), "data", false)}};
    std::optional<LobbyServer> server_;
};

}  // namespace

int main(int count, char** arguments) {
    if (Varnis::ShowsHelp(count, arguments, Usage)) return 0;
    try {
        Commander commander;
        for (int i = 1; i < count; ++i) commander.Follow(arguments[i]);
        for (std::string line; std::getline(std::cin, line);) {
            try {
                commander.Follow(line);
            } catch (const std::exception& error) {
                std::cout << error.what() << std::endl;
            }
        }
        // Without a terminal there is no input to wait for.
        while (true) std::this_thread::sleep_for(std::chrono::hours(1));
    } catch (const std::exception& error) {
        std::cerr << "gateserver: " << error.what() << "\n";
        return 1;
    }
}
