#include "app/core/ConsumeManager.h"
#include "client/modules/BagModule.h"
#include "framework/sdk/SimpleSDK.h"
#include "gate/server/Goods.h"
#include "platform/publisher/SdkStandIn.h"
#include "tests/app/game/Evening.h"

namespace Quen {
namespace {

constexpr std::int32_t kDiamonds = 3;

// A client on a phone and a server, which both keep what they know in a folder.
class KeptEvening : public Evening {
public:
    using Screen = Publisher::SdkStandIn::Screen;
    using Evening::home;
    using Evening::TryTap;
    using Evening::Until;

    explicit KeptEvening(const std::filesystem::path& kept, std::function<void(KeptEvening&)> pay = nullptr)
        : Evening({.persistentData = kept / "phone",
                   .java = std::make_shared<Publisher::SdkStandIn>(
                       [this](Publisher::SdkStandIn& sdk, Screen screen) {
                           order_ = sdk.Asked().Id;
                           if (screen == Screen::Payment && pay_) pay_(*this);
                           Publisher::SdkStandIn::AgreeToAll(sdk, screen);
                       })},
                  true, kept / "home"),
          pay_(std::move(pay)) {
        TapLogin("Ann");
        // What Ann has paid for may show above the hub at once.
        Until([] { return IsOpen(UITag::HUD) && GameGlobal::CharacterModule()->RoleInfo; });
    }

    void Buy() {
        UIManager::Instance().CloseAll(true);
        UIManager::Instance().OpenUI(UITag::Welfare);
        Tap("ConsumePage/list/0");
    }
    // The number of payments to which the server has not agreed yet.
    static std::size_t Unsettled() {
        const auto& character = GameGlobal::CharacterModule();
        return Global::Common::SDK::SimpleSDK::Instance().GetOrderList(character->GetRoleId()).size();
    }
    std::int64_t Diamonds() {
        std::int64_t count = 0;
        home.Server().WithPlayers([&](Gate::Server::Players& players) {
            count = Gate::Server::Bags::Count(*players.All().front(), kDiamonds);
        });
        return count;
    }
    void Answer(bool answers) {
        home.Server().Change([&](auto& rules) { rules.Faults.NoAnswers = !answers; });
    }
    // A new phone does not know who has begun to pay.
    void ChangePhones() { application.Preferences().Remove("payer/" + order_); }

private:
    void TestBody() override {}

    const std::function<void(KeptEvening&)> pay_;
    std::string order_;
};

// A moment at which the power fails, for phone and server alike.
struct Moment {
    const char* Name;
    // Runs when the publisher asks for the payment.
    void (*Pay)(KeptEvening&);
    // Whether the moment has come.
    bool (*HasCome)(KeptEvening&);
};

class PaymentTest : public testing::TestWithParam<Moment> {};

TEST_P(PaymentTest, SurvivesAPowerCut) {
    const TempFolder kept, left;
    {
        KeptEvening evening(kept.Path(), GetParam().Pay);
        evening.Buy();
        evening.Until([&] { return KeptEvening::Unsettled() == 1 && GetParam().HasCome(evening); });
        // The copy fails when a file takes the place of another one meanwhile.
        evening.Until([&] {
            std::error_code error;
            std::filesystem::remove_all(left.Path() / "now", error);
            std::filesystem::copy(kept.Path(), left.Path() / "now", std::filesystem::copy_options::recursive,
                                  error);
            return !error;
        });
    }
    for (int night = 0; night < 2; ++night) {
        KeptEvening next(left.Path() / "now");
        next.Until([&] { return KeptEvening::Unsettled() == 0; });
        EXPECT_EQ(next.Diamonds(), 60);
        next.Until([&] { return GameGlobal::BagModule()->GetItemAmountByTemplateID(kDiamonds) == 60; });
    }
}

const Moment kMoments[] = {
    {"BeforeTheServerHears", [](KeptEvening& evening) { evening.home.Server().Cut(); },
     [](KeptEvening& evening) { return evening.Diamonds() == 0; }},
    {"BeforeItIsOnTheDisk", [](KeptEvening& evening) { evening.Answer(false); },
     [](KeptEvening& evening) { return evening.Diamonds() == 60; }},
    {"BeforeTheAnswer", [](KeptEvening& evening) { evening.Answer(false); },
     [](KeptEvening& evening) {
         if (evening.Diamonds() == 0) return false;
         evening.home.Server().WithPlayers([](Gate::Server::Players& players) { players.Save(); });
         return true;
     }},
};
INSTANTIATE_TEST_SUITE_P(Payments, PaymentTest, testing::ValuesIn(kMoments),
                         [](const auto& info) { return std::string(info.param.Name); });

// After a lost connection, players have what they paid for before they can tap again.
TEST(PaymentsTest, ALostConnectionCostsNothing) {
    const TempFolder kept;
    for (const bool hasHeard : {false, true}) {
        SCOPED_TRACE(hasHeard);
        const std::int64_t expected = hasHeard ? 120 : 60;
        KeptEvening evening(kept.Path(), [&](KeptEvening& now) {
            if (hasHeard)
                now.Answer(false);
            else
                now.home.Server().Cut();
        });
        evening.Buy();
        if (hasHeard) {
            evening.Until([&] { return evening.Diamonds() == expected; });
            evening.Answer(true);
            evening.home.Server().Cut();
        }
        evening.Until([&] { return evening.TryTap("onlyConfBtn"); });
        evening.Until([&] { return KeptEvening::Unsettled() == 0 && evening.Diamonds() == expected; });
    }
}

TEST(PaymentsTest, ANewPhoneCostsNothing) {
    const TempFolder kept;
    KeptEvening evening(kept.Path(), [](KeptEvening& now) { now.ChangePhones(); });
    evening.Buy();
    evening.Until([&] { return evening.Diamonds() == 60; });
}

// An error of the server does not count as a refusal, since a later answer could be another one.
TEST(PaymentsTest, OneThatIsRefusedForGoodIsNotToldAgain) {
    const TempFolder kept;
    KeptEvening evening(kept.Path());
    Global::Common::SDK::SimpleSDK::Instance().SaveOrder(GameGlobal::CharacterModule()->GetRoleId(),
                                                         R"({"sdkOrderID":"paid","cpOrderId":"forgotten"})");
    for (const int code : {500, 200}) {
        evening.home.Server().Change([&](auto& rules) { rules.GameCode = code; });
        const auto report = ConsumeManager::Report();
        evening.Until([&] { return report.IsCompleted(); });
        EXPECT_EQ(KeptEvening::Unsettled(), code == 500 ? 1u : 0u);
    }
}

}  // namespace
}  // namespace Quen
