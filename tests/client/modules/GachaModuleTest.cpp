#include "client/modules/BagModule.h"
#include "client/modules/GachaModule.h"
#include "client/modules/StoreModule.h"
#include "tests/client/modules/EveryCall.h"

using namespace Varnis;
using namespace Kavra::Data::Info;

namespace Kavra::Client {
namespace {

using Modules::GachaModule;

constexpr std::int32_t kDiamonds = 3;
constexpr std::int32_t kTicket = 4;

class GachaModuleThreads : public LobbyFixture {
protected:
    GachaModuleThreads() { Result(ann_.BagModule->C2S_GetBagInfo()); }

    std::int64_t Has(std::int32_t item) { return ann_.BagModule->GetItemAmountByTemplateID(item); }
    void Get(std::int32_t item, std::int64_t count) {
        Give(ann_, item, count);
        Until([&] { return Has(item) >= count; });
    }
    std::int32_t DrawnToday(std::int32_t machine = 1) {
        return Result(gacha_.GetGachaInfo(machine))->LeftGachaCount;
    }
    std::int32_t Draw(std::int32_t machine, std::int32_t count) {
        auto request = MakeRef<CLGachaReq>();
        request->GachaId = machine;
        request->Count = count;
        return Result(ann_.GameSession().RequestAsync<CLGachaRsp>(request))->s2c_code;
    }

    KavraClient& ann_ = Join("ann");
    GachaModule& gacha_ = *ann_.GachaModule;
};

TEST_F(GachaModuleThreads, EggsCostTicketsAndMissingOnesDiamonds) {
    Get(kTicket, 5);
    Get(kDiamonds, 30 * 5 + 7);
    const auto one = Result(gacha_.GachaponOnce(1));
    ASSERT_EQ(one->Count(), 1);
    EXPECT_GE(Has((*one)[0]->id), 1);
    EXPECT_EQ(Has(kTicket), 4);
    EXPECT_EQ(Has(kDiamonds), 157);

    const auto ten = Result(gacha_.GachaponTen(1));
    ASSERT_EQ(ten->Count(), 10);
    for (const auto& egg : *ten) EXPECT_GE(Has(egg->id), 1);
    EXPECT_EQ(Has(kTicket), 0);
    EXPECT_EQ(Has(kDiamonds), 7) << "ten cost nine tickets, and five were missing";
    EXPECT_EQ(DrawnToday(), 11);

    EXPECT_EQ(Result(gacha_.GachaponOnce(1)), nullptr);
    EXPECT_EQ(Has(kDiamonds), 7);
    EXPECT_EQ(DrawnToday(), 11);
}

TEST_F(GachaModuleThreads, ClothesFitTheOutfit) {
    Get(kTicket, 18);
    for (const std::uint32_t sex : {0u, 1u}) {
        WithPlayer(ann_, [&](auto& ann) { ann.Role->Avatar->Sex = sex; });
        for (const auto& egg : *Result(gacha_.GachaponTen(1)))
            EXPECT_EQ(Tables()->GetAvatarTemplate(static_cast<std::uint32_t>(egg->id))->Sex, sex) << egg->id;
    }
}

TEST_F(GachaModuleThreads, MachinesHaveTheirLimits) {
    Get(kTicket, 100);
    for (const auto& [machine, count] : {std::pair(1, 0), {1, -10}, {1, 2}, {1, 100}, {7, 1}})
        EXPECT_NE(Draw(machine, count), 200) << machine << " x " << count;
    EXPECT_EQ(Has(kTicket), 100);
    for (int i = 0; i < 4; ++i) EXPECT_EQ(Draw(1, 10), 200);
    EXPECT_TRUE(Result(ann_.StoreModule->RequestServerGetRandomCard(1, 10))) << "boxes are these machines";
    EXPECT_EQ(ann_.StoreModule->last_ClientOpenBlindBoxResponse->Items->Count(), 10);
    EXPECT_EQ(Draw(1, 1), KavraResponse::CODE_ERROR_GameCountNotEnough);
    EXPECT_EQ(Draw(2, 1), 200) << "another one";
    EXPECT_EQ(Has(kTicket), 100 - 5 * 9 - 1);
    EXPECT_EQ(Result(gacha_.GetGachaInfo(1))->MaxGachaCount, 50);
    server_.Advance(TimeSpan::FromHours(12));
    EXPECT_EQ(DrawnToday(), 0);
    EXPECT_EQ(Draw(1, 1), 200);

    const auto machine = Tables()->TryGetGachaTemplate(2);
    WithPlayer(ann_, [&](auto&&) { machine->DateClose = "2024-05-15 23:59:59"; });
    EXPECT_EQ(Draw(2, 1), KavraResponse::CODE_ERROR_OPEN_ACTIVITY) << "it closed at midnight";
    WithPlayer(ann_, [&](auto&&) {
        machine->DateClose = "2099-12-31 23:59:59";
        machine->Sex = 1;
    });
    EXPECT_EQ(Draw(2, 1), KavraResponse::CODE_ERROR_ERRORSEX) << "for boys";
    WithPlayer(ann_, [&](auto&&) { machine->Sex = -1; });
}

INSTANTIATE_TEST_SUITE_P(
    Gacha, EveryCallThreads,
    testing::Values(Calls{
        {"GetGachaInfo", [](KavraClient& client) { return client.GachaModule->GetGachaInfo(1); }},
        {"GachaponOnce", [](KavraClient& client) { return client.GachaModule->GachaponOnce(1); }},
        {"GachaponTen", [](KavraClient& client) { return client.GachaModule->GachaponTen(1); }},
    }));

}  // namespace
}  // namespace Kavra::Client
