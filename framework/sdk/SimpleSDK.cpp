/*
 * Picks the SDK for the platform, passes the game's calls on to it, and keeps a list of order ids
 * for each player in the preferences. Init must run before the calls that reach the SDK, since
 * these use sdkInstance_ without a check. The order methods don't touch the SDK: a change loads
 * the whole list, edits the copy and writes all of it back.
 */
#include "framework/sdk/SimpleSDK.h"

#include <algorithm>

#include "framework/core/util/Format.h"
#include "framework/reflect/json/PlainJson.h"
#include "framework/sdk/SimpleAndroid.h"
#include "framework/sdk/SimpleStandalone.h"
#include "framework/sdk/Utils.h"
#include "platform/engine/Application.h"

namespace Global::Common::SDK {

namespace {

// The uuid "42" gives the key "42-order.db", which names an entry in the preferences, not a file.
std::string OrderListKey(std::string_view uuid) {
    return Varnis::Format("{0}-order.db", uuid);
}

void SaveOrderList(std::string_view uuid, const std::vector<std::string>& orders) {
    const auto list = Varnis::MakeRef<Varnis::ArrayList<Varnis::Value>>();
    for (const std::string& order : orders) list->Add(order);
    Utils::SavePersistence(OrderListKey(uuid), list);
    // SavePersistence just sets the entry; Save is what puts it on the disk.
    Engine::Application::Current().Preferences().Save();
}

}  // namespace

void SimpleSDK::Init() {
    Notification::Init();
    if (const auto& java = Engine::Application::Current().Java()) {
        sdkInstance_ = Varnis::MakeRef<SimpleAndroid>(*java);
    } else {
        sdkInstance_ = Varnis::MakeRef<SimpleStandalone>();
    }
}

void SimpleSDK::Login(bool isAuto) {
    Engine::Application::Current().Log().Information("Show sdk login");
    sdkInstance_->ShowLogin(isAuto);
}

void SimpleSDK::Pay(const Varnis::Ref<SDKEventData::Map>& data, PayCallback onPay) {
    payCallback_ = std::move(onPay);
    // A local object, which is gone when Pay returns, so an SDK must not keep a reference to it.
    SDKEventData item(data);
    sdkInstance_->PayItem(item);
}

void SimpleSDK::UpdatePlayerInfo(const Varnis::Ref<GamePlayerInfo>& info) {
    const std::string json = Varnis::JsonUtil::ToPlainJson(Varnis::Value(info));
    Engine::Application::Current().Log().Information("======= upload infp(GamePlayerInfo) \n" + json);
    SDKEventData data(json);
    sdkInstance_->SetPlayerInfo(data);
}

void SimpleSDK::Fire(const std::string& message) {
    Engine::Application::Current().Log().Information("========= do fire");
    Notification::Fire(message);
}

std::vector<std::string> SimpleSDK::GetOrderList(std::string_view uuid) const {
    // A player without an entry gets an empty list.
    const auto list = Utils::LoadPersistence<Varnis::ArrayList<Varnis::Value>>(OrderListKey(uuid));
    std::vector<std::string> orders;
    for (const Varnis::Value& order : *list) orders.push_back(Varnis::JsonUtil::TextOfJson(order));
    return orders;
}

void SimpleSDK::SaveOrder(std::string_view uuid, std::string_view orderID) {
    std::vector<std::string> orders = GetOrderList(uuid);
    // An id is stored at most once, so RemoveOrder needs to erase just a single entry.
    if (std::find(orders.begin(), orders.end(), orderID) != orders.end()) return;
    orders.emplace_back(orderID);
    SaveOrderList(uuid, orders);
}

void SimpleSDK::RemoveOrder(std::string_view uuid, std::string_view orderID) {
    std::vector<std::string> orders = GetOrderList(uuid);
    const auto found = std::find(orders.begin(), orders.end(), orderID);
    // An unknown id ends here, without a write to the disk.
    if (found == orders.end()) return;
    orders.erase(found);
    SaveOrderList(uuid, orders);
}

}  // namespace Global::Common::SDK
