/*
 * Gives every key a named constant, so that code which fills or reads an SDKEventData need not
 * spell the text. Being inline and constexpr, the constants are shared by all sources that include
 * them and need no work at start. The compiler checks a constant's name but not its text: with a
 * wrong text the program still builds, and Get just returns an empty text. Some texts are in
 * snake_case and others in camelCase, so look a text up here and do not derive it from the name.
 */
#pragma once

#include <string_view>

// The keys of the JSON that the publisher's SDK reads and writes.
namespace Global::Common::SDK::SDKKey {

// The application.
inline constexpr std::string_view AppName = "app_name";
inline constexpr std::string_view AppKey = "app_key";
inline constexpr std::string_view AppId = "app_id";
inline constexpr std::string_view ChannelId = "channel_id";
inline constexpr std::string_view PayKeystore = "pay_keystore";
inline constexpr std::string_view PayPassword = "pay_password";
inline constexpr std::string_view CpId = "cp_id";
inline constexpr std::string_view SdkCpId = "sdk_cp_id";
inline constexpr std::string_view BuglyId = "bugly_id";
inline constexpr std::string_view PlatformId = "platform_id";
inline constexpr std::string_view SdkName = "sdk_name";
inline constexpr std::string_view SdkVersion = "sdk_version";
// A key of its own beside "platform_id"; setting one does not set the other.
inline constexpr std::string_view Platform = "platform";
// Separate from "sdk_version", "app_version_name" and "system_version", which have their own
// constants.
inline constexpr std::string_view Version = "version";
inline constexpr std::string_view BundleIdentifier = "bundle_identifier";
inline constexpr std::string_view BundleName = "bundle_name";
inline constexpr std::string_view ProductPackageName = "product_package_name";
// The text says "product", although the constant says Produce.
inline constexpr std::string_view ProduceKey = "product_key";
inline constexpr std::string_view ProductId = "product_id";
inline constexpr std::string_view AuthUrl = "auth_url";
inline constexpr std::string_view BundleDisplayName = "bundle_display_name";
inline constexpr std::string_view PayCallBackUrl = "pay_call_back_url";
inline constexpr std::string_view PayBaseRate = "pay_base_rate";
inline constexpr std::string_view PayBaseValue = "pay_base_value";
inline constexpr std::string_view Extra = "extra";
// For this flag and the next two, SDKEventData::Set writes a bool as "1" or "0", and GetAsBool
// accepts only 1. The text "true" would therefore count as false.
inline constexpr std::string_view IsLongComet = "is_long_comet";
inline constexpr std::string_view IsOpenRecharge = "is_open_recharge";
inline constexpr std::string_view IsLogoutAutoLogin = "is_logout_auto_login";
inline constexpr std::string_view CloseRechargeMsg = "close_recharge_msg";

// The user and their role.
inline constexpr std::string_view UserName = "user_name";
inline constexpr std::string_view UserPassWord = "user_pass_word";
// WithoutToken searches for this text and removes the entries under it at every depth. A login
// token has to travel under this key to be kept out of the log.
inline constexpr std::string_view UserToken = "user_token";
inline constexpr std::string_view UserSessionId = "user_session_id";
inline constexpr std::string_view UserId = "user_id";
inline constexpr std::string_view UserHeadId = "user_head_id";
inline constexpr std::string_view UserHeadUrl = "user_head_url";
// The text is "data_type", so a search for "date_type" does not lead here.
inline constexpr std::string_view DateType = "data_type";
inline constexpr std::string_view RoleId = "role_id";
inline constexpr std::string_view RoleName = "role_name";
// A number given to Set is stored as text: level 12 is sent as "12", and GetAsInt turns it back
// into 12.
inline constexpr std::string_view RoleLevel = "role_level";
inline constexpr std::string_view RoleCreateTime = "role_create_time";
inline constexpr std::string_view RoleLevelupTime = "role_levelup_time";
inline constexpr std::string_view ZoneId = "zone_id";
inline constexpr std::string_view ZoneName = "zone_name";
inline constexpr std::string_view ServerId = "server_id";
inline constexpr std::string_view ServerName = "server_name";

// Payment.
inline constexpr std::string_view PayAmount = "amount";
// From here to PayProductDesc, the prefix Pay belongs only to the constant. Texts of more than one
// word are in camelCase.
inline constexpr std::string_view PayOrderID = "cpOrderId";
// Not the place where SDKEventData::FreshSign leaves its result; that one is kept under "sign".
inline constexpr std::string_view PaySignature = "signature";
inline constexpr std::string_view PayAccountID = "accountId";
inline constexpr std::string_view PaySellID = "sellId";
inline constexpr std::string_view PayProductName = "productName";
inline constexpr std::string_view PayProductDesc = "productDesc";
inline constexpr std::string_view RoleType = "role_type";
// The text shares only its last word with the constant: the SDK's key is "saved_balance".
inline constexpr std::string_view RoleBalance = "saved_balance";
inline constexpr std::string_view VipLevel = "vip_level";
inline constexpr std::string_view ClubName = "club_name";
inline constexpr std::string_view RealPrice = "real_price";
// Written "orgin_price" in the text as well; a value stored under "origin_price" is not found
// through this constant.
inline constexpr std::string_view OrginPrice = "orgin_price";
inline constexpr std::string_view Discount = "discount";
inline constexpr std::string_view ItemCount = "item_count";
inline constexpr std::string_view ItemLocalId = "item_local_id";
inline constexpr std::string_view ItemServerId = "item_server_id";
inline constexpr std::string_view ItemName = "item_name";
inline constexpr std::string_view ItemDesc = "item_desc";
inline constexpr std::string_view BillNumber = "bill_number";
// This key and the next are in camelCase between neighbours in snake_case, and this text is longer
// than the constant's name.
inline constexpr std::string_view NeedSign = "needSignature";
inline constexpr std::string_view QueryOrder = "queryOrder";
inline constexpr std::string_view PayResult = "pay_result";
inline constexpr std::string_view PayResultReason = "pay_result_reason";
inline constexpr std::string_view PayResultData = "pay_result_data";

// Events for analytics.
inline constexpr std::string_view CustomEvent = "onCustomEvent";
// Here the text drops the word Custom.
inline constexpr std::string_view CustomEventName = "event_name";
// From here to EventOneUpdateComplete, the text is the constant's name with a small first letter.
inline constexpr std::string_view EventOneSplashImage = "eventOneSplashImage";
inline constexpr std::string_view EventTutorialStart = "eventTutorialStart";
inline constexpr std::string_view EventTutorialComplete = "eventTutorialComplete";
inline constexpr std::string_view EventOneLoadStart = "eventOneLoadStart";
inline constexpr std::string_view EventOneLoadComplete = "eventOneLoadComplete";
inline constexpr std::string_view EventCharacterName = "eventCharacterName";
inline constexpr std::string_view EventOneCallLogin = "eventOneCallLogin";
inline constexpr std::string_view EventOneUpdateStart = "eventOneUpdateStart";
inline constexpr std::string_view EventOneUpdateComplete = "eventOneUpdateComplete";

// Local push.
inline constexpr std::string_view PushType = "push_type";
inline constexpr std::string_view PushTypeData = "push_type_data";
inline constexpr std::string_view PushId = "push_id";
// The key is "push_tile", letter for letter. Both sides must use the same text, so changing it
// here alone would lose the title.
inline constexpr std::string_view PushTitle = "push_tile";
inline constexpr std::string_view PushInfo = "push_info";
// Set has an overload for SDKPushIntervalType, which stores the number of the enum value as
// decimal text.
inline constexpr std::string_view PushRepeatInterval = "push_repeat_interval";
inline constexpr std::string_view PushAlertDate = "push_alert_date";
// A bool given to Set arrives as "1" or "0", as with the flags of the application.
inline constexpr std::string_view PushNeedNotify = "push_need_notify";
inline constexpr std::string_view PushReceiveType = "push_receive_type";
inline constexpr std::string_view PushReceiveInfo = "push_receive_info";

// The device.
inline constexpr std::string_view AppVersionName = "app_version_name";
inline constexpr std::string_view CurrentTimezone = "current_timezone";
inline constexpr std::string_view CurrentTime = "current_time";
inline constexpr std::string_view CurrentLanguage = "current_language";
inline constexpr std::string_view SimOperatorName = "sim_operator_name";
inline constexpr std::string_view NetworkType = "network_type";
inline constexpr std::string_view PhoneIp = "phone_ip";
inline constexpr std::string_view PhoneModel = "phone_model";
inline constexpr std::string_view PhoneProductor = "phone_productor";
inline constexpr std::string_view CpuType = "cpu_type";
inline constexpr std::string_view SystemVersion = "system_version";
inline constexpr std::string_view ScreenHeight = "screen_height";
inline constexpr std::string_view ScreenWidth = "screen_width";
inline constexpr std::string_view RootAuth = "root_auth";
inline constexpr std::string_view MemoryTotalMb = "memory_total_mb";
inline constexpr std::string_view MacAddress = "mac_address";
// All capitals, unlike the snake_case texts around it.
inline constexpr std::string_view IMEI = "IMEI";
inline constexpr std::string_view SimSerialNumber = "sim_serial_number";
inline constexpr std::string_view AndroidId = "android_id";

// Anything else.
inline constexpr std::string_view Result = "result";
inline constexpr std::string_view Key = "key";
// Names as short as Key, Data and Version clash easily, for example with the members of
// SDKEventArgs. Write them with SDKKey:: in front and do not import the whole namespace.
inline constexpr std::string_view Data = "data";
inline constexpr std::string_view ExternFunctionKey = "extern_function_key";
inline constexpr std::string_view ExternFunctionValue = "extern_function_value";
// The digit has an underscore before it in the text, but not in the constant.
inline constexpr std::string_view ExternFunctionValue2 = "extern_function_value_2";
// Ends in a capital "ID", whereas "cpOrderId" ends in "Id". The two are different keys, each with
// its own order number.
inline constexpr std::string_view SDKOrderID = "sdkOrderID";

}  // namespace Global::Common::SDK::SDKKey
