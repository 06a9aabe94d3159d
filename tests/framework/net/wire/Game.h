#pragma once

#include "framework/io/codec/MessageFactoryGenerator.h"
#include "tests/framework/net/wire/Game.schema.h"

namespace Samples::Game {

class GameCodec : public Varnis::IO::MessageFactoryGenerator {
public:
    GameCodec() { RegistCodeGenFields({Varnis::GameCodecs()}); }

    static Varnis::Ref<const Varnis::IO::IExternalizableFactory> Shared() {
        static const auto& codec =
            *new Varnis::Ref<const Varnis::IO::IExternalizableFactory>(Varnis::MakeRef<GameCodec>());
        return codec;
    }
};

inline Varnis::Ref<JoinRequest> Join(const char* token = "secret") {
    auto request = Varnis::MakeRef<JoinRequest>();
    request->token = token;
    return request;
}

inline Varnis::Ref<JoinResponse> Joined(int room) {
    auto response = Varnis::MakeRef<JoinResponse>();
    response->room = room;
    return response;
}

template <class T = ChatNotify>
Varnis::Ref<T> Say(const char* text) {
    auto notify = Varnis::MakeRef<T>();
    notify->text = text;
    return notify;
}

}  // namespace Samples::Game
