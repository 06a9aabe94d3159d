#include <algorithm>
#include <array>
#include <limits>
#include <string_view>

#include "framework/core/util/TextOrder.h"
#include "framework/core/util/TextUtils.h"
#include "gate/server/Flags.h"
#include "gate/server/Goods.h"
#include "gate/server/Services.h"
#include "protocol/messages/role/Players.schema.h"

using namespace Varnis;
using namespace Kavra::Data::Info;
using Kavra::Data::ItemSourceEnum;

namespace Gate::Server {

namespace {

// A player can redeem one code of each kind.
struct RedeemCode {
    std::string_view Key;
    std::int32_t Id;
    std::string_view Kind;
    std::int32_t Gift;
    int Players;  // how many players can redeem it
};
constexpr int kEverybody = std::numeric_limits<int>::max();
constexpr std::array kCodes = {
    RedeemCode{"HOPHOP", 1, "fRedeemed_welcome", 2012, kEverybody},
    RedeemCode{"SPLASH", 2, "fRedeemed_welcome", 2016, kEverybody},
    RedeemCode{"EARLYBIRD", 3, "fRedeemed_first", 2001, 100},
};

std::string_view Redeem(Player& player, std::string_view typed) {
    const std::string_view key = CUtils::Trim(typed);
    const auto code =
        std::ranges::find_if(kCodes, [&](const RedeemCode& one) { return EqualsIgnoreCase(one.Key, key); });
    if (code == kCodes.end()) return CLCDKeyRsp::WRONG;
    const auto has = [&](const Player* who) { return Flags::Get(*who, code->Kind) == code->Id; };
    if (has(&player)) return CLCDKeyRsp::ALREADY_REDEEMED;
    if (Flags::Get(player, code->Kind) != 0) return CLCDKeyRsp::HAD_ONE_OF_THIS_KIND;
    if (std::ranges::count_if(player.Lobby().Players.All(), has) >= code->Players)
        return CLCDKeyRsp::ALL_GONE;
    Flags::Set(player, code->Kind, code->Id);
    Bags::Give(player, Goods(code->Gift, 1), ItemSourceEnum::None);
    return CLCDKeyRsp::REDEEMED;
}

std::int32_t RedeemKey(Player& player, const CLCDKeyReq& request, CLCDKeyRsp& answer) {
    answer.Code = Redeem(player, request.Key.View());
    return answer.Code == answer.REDEEMED ? OK : answer.CODE_ERROR;
}

}  // namespace

void AddRedeemCodes(Services& services) {
    services.Handle(RedeemKey);
}

}  // namespace Gate::Server
