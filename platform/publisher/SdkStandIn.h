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

// Plays the Java side of a phone on which the publisher's SDK is installed, so that consent, login and
// payment can be tried without one. Give it to the application as its Java side. Main thread only.
//
// It also plays what the engine driver asks of the phone itself: the files in the app's package, and letters.
//
// Events arrive at the beginning of the next frame. What the SDK would show or do on a phone goes as a line
// to Application::Show.
class SdkStandIn final : public Engine::IJavaSide {
public:
    // The screens that the SDK opens over the game.
    enum class Screen { Privacy, Login, Payment };

    // What the player does when a screen opens: one of the calls below, now or later.
    using Player = std::function<void(SdkStandIn& sdk, Screen screen)>;
    // Agrees to everything at once, and logs in as the one who plays here.
    static void AgreeToAll(SdkStandIn& sdk, Screen screen);

    // Without a font, the phone cannot write.
    explicit SdkStandIn(Player player = AgreeToAll, FontSource font = nullptr);

    // Whether there is somebody whom players can ask for help. Otherwise the game has no button for that.
    bool HasSupport = false;

    // Consent to the privacy terms. The game may ask for it as often as it likes; the screen opens once.
    void AcceptPrivacy();
    void LogIn(std::string userId);
    // What the last payment screen was for.
    struct Order {
        std::string Id;  // empty once it is paid
        std::string Product;
        std::string Price;
    };
    const Order& Asked() const noexcept { return order_; }
    // For that order; nothing when it is paid already.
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
    std::string userId_;  // empty while nobody is logged in
    Order order_;
};

}  // namespace Publisher
