/*
 * Stateless helpers for packages, items, times and coloured texts. Whatever needs a package goes
 * through GetUIInfo, so an undefined tag throws there before the package list is asked. Item
 * helpers take a row or an id, and the pictures come from the package of Common2. The time
 * formatters cut off fractions and do not round.
 */
#include "app/ui/Utilities.h"

#include <algorithm>
#include <charconv>

#include "app/core/Log.h"
#include "app/core/UITag.h"
#include "framework/core/await/Awaiter.h"
#include "framework/core/util/Format.h"
#include "framework/uikit/nodes/Root.h"
#include "platform/engine/Application.h"

namespace Quen::Utilities {

using Kavra::Data::GameDataManager;
using Varnis::Format;
namespace Awaiter = Global::Common::CoroutineAwaiter::Awaiter;

// ---- Packages

const UIBaseInfo& GetUIInfo(UITag tag) {
    const auto& map = UIDefine::Map();
    const auto found = std::ranges::find(map, tag, &UIBaseInfo::Tag);
    if (found == map.end()) throw Varnis::InvalidOperationException("未定义的UI：" + NameOf(tag));
    return *found;
}

// An empty icon gives an empty address without a log entry; only a name that was asked for and not
// found is reported.
std::string GetItemUrl(UITag tag, std::string_view icon) {
    const std::string package = GetUIInfo(tag).PackageName();
    std::string address = Kui::Root::Current().Packages().AddressOf(package, icon);
    if (address.empty() && !icon.empty()) Log().Error("There is no " + std::string(icon) + " in " + package);
    return address;
}

// Nothing is put between path and name, so PackagePath has to end with its own separator.
Kui::Ref<Kui::Component> GetGComponent(UITag tag, std::string_view objectName) {
    return Kui::Root::Current().Packages().Create("ui://" + GetUIInfo(tag).PackagePath() +
                                                  std::string(objectName));
}

// ---- Items

std::string GetItemIconUrl(const Varnis::Ref<ItemInfo>& itemDetail) {
    return itemDetail ? GetItemUrl(UITag::Common2, itemDetail->Icon) : std::string();
}

std::string GetItemIconUrl(std::int32_t itemId) {
    return GetItemIconUrl(GameDataManager::Instance().GetItemDetail(itemId));
}

std::string GetItemCountStr(const Varnis::Ref<Item>& item) {
    return item ? GetItemCountStr(item->id, item->num) : std::string();
}

std::string GetItemCountStr(std::int32_t itemId, std::int64_t count) {
    const auto item = GameDataManager::Instance().GetItemDetail(itemId);
    // An unknown item gives no text at all, not even its count.
    if (!item) return {};
    return Format("<img src='ui://{0}/{1}' width='50' height='50'/> X{2}",
                  GetUIInfo(UITag::Common2).PackageName(), item->Icon, count);
}

std::string GetPlayerOnlineStatus(std::int32_t status) {
    return status == 1 ? "[color=#00ff00]在线[/color]" : "[color=#1D3764]离线[/color]";
}

// ---- Times

Varnis::DateTime GetTime(std::int64_t timeStamp) {
    const Varnis::DateTime begin(1970, 1, 1);
    return (begin + Varnis::TimeSpan::FromSeconds(static_cast<double>(timeStamp))).ToLocalTime();
}

// For 65432 the parts are 65432 / 60000 = 1, 65 % 60 = 5 and 432 / 10 = 43. Minutes do not wrap,
// so an hour is "60:00.00", and 1 to 9 ms show as "00:00.00".
std::string GetTimeTxt(std::int32_t milliseconds) {
    if (milliseconds < 1) return "--:--.--";
    return Format("{0:D2}:{1:D2}.{2:D2}", milliseconds / 60'000, milliseconds / 1000 % 60,
                  milliseconds % 1000 / 10);
}

// Counters call this in each frame, so it makes no text that is long enough to allocate memory.
std::string GetFormatTime(std::int32_t seconds, bool needHour) {
    const auto twoDigits = [](std::int32_t number) {
        return (number >= 0 && number < 10 ? "0" : "") + std::to_string(number);
    };
    // For 3725 seconds the minutes are 62 % 60 = 2 and the seconds 5, and the hour below is 1,
    // which makes "01:02:05". With 90000 seconds the hour is 25 % 24 = 1.
    const std::string minutes = twoDigits(seconds / 60 % 60) + ":" + twoDigits(seconds % 60);
    return needHour ? twoDigits(seconds / 3600 % 24) + ":" + minutes : minutes;
}

std::string GetFormatMillTime(std::int64_t milliseconds, bool needHour) {
    return GetFormatTime(static_cast<std::int32_t>(milliseconds) / 1000, needHour);
}

// Adds up frame times until the sum exceeds `seconds`: 0.05 at 0.02 a frame ends after the third
// frame, at 0.06. The check comes after the wait, so even 0 waits for a frame, and frames that
// last 0 seconds do not bring the end nearer.
Varnis::Task<> Delay(float seconds) {
    const Engine::FrameLoop& loop = Engine::Application::Current().Loop();
    double passed = 0;
    do {
        co_await Awaiter::NextFrame();
        passed += loop.FrameSeconds();
    } while (passed <= seconds);
}

// ---- Texts

std::vector<Kui::Colour> ColoursIn(std::string_view text) {
    constexpr std::size_t kLength = 6;
    std::vector<Kui::Colour> colours;
    // Goes on right behind each "#", not behind the colour, so in "##0090FF" the first mark fails
    // and the second still gives its colour.
    for (std::size_t at = text.find('#'); at != std::string_view::npos; at = text.find('#', at + 1)) {
        const std::string_view digits = text.substr(at + 1, kLength);
        std::uint32_t value = 0;
        const auto read = std::from_chars(digits.data(), digits.data() + digits.size(), value, 16);
        // Only six hexadecimal digits bring the pointer this far. "#12G456" stops after two digits
        // and a text that ends too early cannot reach it, so both are skipped. Further digits are
        // ignored: "#0090FFCC" counts as 0090FF.
        if (read.ptr == digits.data() + kLength) colours.push_back(Kui::Colour::Of(value));
    }
    return colours;
}

void SetupGradientText(const Kui::Ref<Kui::TextField>& text, const std::map<std::string, std::any>& json) {
    const auto gradient = json.find("gradient");
    if (!text || gradient == json.end()) return;
    // The pointer form of any_cast gives null for a value of another type, where the other form
    // would throw.
    const auto* const value = std::any_cast<std::string>(&gradient->second);
    if (value == nullptr) return;
    const std::vector<Kui::Colour> colours = ColoursIn(*value);
    if (colours.size() == 4) text->SetColours({colours[0], colours[1], colours[2], colours[3]});
}

}  // namespace Quen::Utilities
