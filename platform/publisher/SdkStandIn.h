#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "platform/engine/JavaSide.h"
#include "platform/publisher/JavaTable.h"
#include "platform/publisher/SystemLetters.h"

namespace Publisher {

// Stands for the Java side of a phone on which the publisher's SDK is installed, so that consent, login and
// payment work without a phone. Give it to the application as Settings::java. Main thread only.
//
// It also stands for the classes of the engine driver: files in the app's package, and texts in the font of
// the phone.
//
// Events reach the game at the beginning of the next frame. Screens and other effects of the SDK are reported
// as a line to Application::Show.
class SdkStandIn final : public Engine::IJavaSide {
public:
    // The screens that the SDK opens over the game.
    enum class Screen { Privacy, Login, Payment };

    // Called when a screen opens. It answers as a player would, by AcceptPrivacy, LogIn or Pay, now or later.
    using Player = std::function<void(SdkStandIn& sdk, Screen screen)>;
    // Accepts and pays everything at once, and logs in with an account that stays the same on this machine.
    static void AgreeToAll(SdkStandIn& sdk, Screen screen);

    // A null `player` leaves all screens unanswered. Without a font, texts cannot be drawn.
    explicit SdkStandIn(Player player = AgreeToAll, FontSource font = nullptr);

    // Whether the publisher offers customer support. Without it, the game shows no button for it.
    bool HasSupport = false;

    // Accepts the privacy terms. The screen for it opens once, however often the game asks.
    void AcceptPrivacy();
    void LogIn(std::string userId);
    // The order for which the last payment screen was opened.
    struct Order {
        std::string Id;  // empty once it is paid
        std::string Product;
        std::string Price;
    };
    const Order& Asked() const noexcept { return order_; }
    // Pays the order of the last payment screen. Does nothing when it is paid already.
    void Pay();

    std::shared_ptr<Engine::IJavaClass> OpenClass(std::string_view name) override;
    std::shared_ptr<Engine::IJavaObject> MakeListener(std::string_view interfaceName,
                                                      Listener listener) override;

private:
    JavaTable::Methods Methods();
    void Open(Screen screen);
    void LogOut();

    const Player player_;
    const std::shared_ptr<Engine::IJavaClass> playerClass_;
    const std::shared_ptr<Engine::IJavaClass> systemLetters_;
    bool hasAskedForConsent_ = false;
    bool isPrivacyAccepted_ = false;
    std::string userId_;  // empty when nobody is logged in
    Order order_;
};

}  // namespace Publisher
