#include "gate/server/Lobby.h"

#include <asio/post.hpp>

#include "framework/core/base/Exceptions.h"
#include "framework/core/log/Console.h"
#include "framework/core/util/Format.h"
#include "framework/core/util/TextOrder.h"
#include "framework/core/util/TextUtils.h"
#include "gate/server/News.h"
#include "tables/sheets/Calendar.h"
#include "tables/sheets/UnkindWordList.h"

using namespace Varnis;

namespace Gate::Server {

namespace Calendar = Kavra::Data::Calendar;

Lobby::Lobby(Server::Players& players, asio::io_context& context, Settings settings)
    : Players(players),
      Clock(context, settings.StandsAt),
      UnkindWords(settings.Tables == nullptr
                      ? Kavra::Data::UnkindWords()
                      : Kavra::Data::LoadUnkindWords(settings.Tables->DataCenter()->DataRoot() + "/lang")),
      context_(context),
      settings_(std::move(settings)) {
    Players.lobby_ = this;
    BeginTime();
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

void Lobby::BeginTime() {
    constexpr std::int64_t mostAhead = 2;
    constexpr std::int64_t earliest = 19'723;  // the first day of 2024; a clock before it was never set
    const std::int64_t last = Players.Get<DaysBegun>().Last;
    wasAhead_ = Clock.Day() >= earliest && last > Clock.Day() + mostAhead;
    if (!wasAhead_) return Clock.BeginNoEarlierThan(ServerClock::At(Calendar::BeginOf(last)));
    Log::Console::Write(
        Format("The lobby was last open on {0}, by a clock that was ahead. It goes on from this machine's "
               "date, {1}.\n",
               Calendar::DateOf(last).ToString("yyyy-MM-dd"), Clock.Here().ToString("yyyy-MM-dd")));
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
