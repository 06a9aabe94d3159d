#include "gate/server/Lobby.h"

#include <asio/post.hpp>

#include "framework/core/base/Exceptions.h"
#include "framework/core/util/TextOrder.h"
#include "framework/core/util/TextUtils.h"
#include "gate/server/News.h"
#include "tables/sheets/Calendar.h"
#include "tables/sheets/UnkindWordList.h"

using namespace Varnis;

namespace Gate::Server {

Lobby::Lobby(Server::Players& players, asio::io_context& context, Settings settings)
    : Players(players),
      Clock(context, settings.StandsAt),
      UnkindWords(settings.Tables == nullptr
                      ? Kavra::Data::UnkindWords()
                      : Kavra::Data::LoadUnkindWords(settings.Tables->DataCenter()->DataRoot() + "/lang")),
      context_(context),
      settings_(std::move(settings)) {
    Players.lobby_ = this;
    Clock.BeginNoEarlierThan(ServerClock::At(Kavra::Data::Calendar::BeginOf(Players.Get<DaysBegun>().Last)));
    WaitForTheNextDay();
}

Lobby::~Lobby() {
    Players.lobby_ = nullptr;
}

const Kavra::Data::GameDataManager& Lobby::Tables() const {
    if (!HasTables()) throw InvalidOperationException("This server has no design tables.");
    return *settings_.Tables;
}

Text Lobby::Lang(const Player& reader, const Text& key) const {
    const Ref<LanguageManager>* const texts = settings_.Texts.Find(ToLower(reader.Role->local_code));
    return texts == nullptr ? key : CUtils::ReplaceAll((*texts)->GetString(key), "\\n", "\n");
}

void Lobby::Post(std::function<void()> action) {
    asio::post(context_, [this, action = std::move(action)] {
        Clock.GoOn();
        action();
    });
}

void Lobby::WaitForTheNextDay() {
    Players.Get<DaysBegun>().Last = Clock.Day();
    Clock.After(ServerClock::At(Clock.EndOfDay()) - Clock.Now(), [this] {
        for (Player* const player : Players.All())
            if (player->IsInGame()) On<DayBegan>()(*player, DayBegan{});
        WaitForTheNextDay();
    });
}

}  // namespace Gate::Server
