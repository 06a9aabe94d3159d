#include "client/modules/CharacterModule.h"

#include <vector>

#include "framework/core/collections/ArrayOf.h"

using namespace Varnis;
using namespace Gate::Data::Protocol;
using namespace Kavra::Data::Info;
using Gate::Data::RoleSnap;
using Kavra::Data::GameDataManager;
using Varnis::Protocol::Response;

namespace Kavra::Client::Modules {

CharacterModule::CharacterModule(KavraClient& client)
    : ServiceModule(client), CharacterList(MakeRef<HashMap<Text, Ref<RoleSnap>>>()) {
    client.OnGameConnected.Add<&CharacterModule::OnGameConnected>(this);
    GameSession.Listen<ServerRoleInfoNotify>(
        [this](const Ref<ServerRoleInfoNotify>& notify) { S2C_RoleInfoChangeNotify(notify); });
}

void CharacterModule::Disposing() {
    Client.OnGameConnected.Remove<&CharacterModule::OnGameConnected>(this);
    CharacterList = nullptr;
    OnRoleInfoChange.Clear();
    Drop(last_ClientGetRolesRequest, last_ClientGetRolesResponse, last_ClientUpdateNameRequest,
         last_ClientUpdateNameResponse, last_ClientUpdateSignRequest, last_ClientUpdateSignResponse,
         last_ClientUpdateShowAvatarRequest, last_ClientUpdateShowAvatarResponse, last_ClientUpdateTagRequest,
         last_ClientUpdateTagResponse, last_ClientUpdateShowBgRequest, last_ClientUpdateShowBgResponse,
         last_ClientUpdateShowTitleRequest, last_ClientUpdateShowTitleResponse, last_ClientUpdateIconRequest,
         last_ClientUpdateIconResponse, last_ClientBuyMonthCardRequest, last_ClientBuyMonthCardResponse,
         last_ClientClaimMonthCardRequest, last_ClientClaimMonthCardResponse, last_ClientGetPlayerInfoRequest,
         last_ClientGetPlayerInfoResponse, last_ClientGetPlayerSnapRequest, last_ClientGetPlayerSnapResponse,
         last_ClientGetMultiplayerSnapRequest, last_ClientGetMultiplayerSnapResponse,
         last_ClientGetPlayerDetailInfoRequest, last_ClientGetPlayerDetailInfoResponse,
         last_ClientMatchDetailInfoReq, last_ClientMatchDetailInfoRsp, last_ClientCreateRoleRequest,
         last_ClientCreateRoleResponse, last_CLDoLikeReq, last_CLGetRankInfoReq, last_CLGetFlagReq,
         last_CLSetFlagReq);
}

void CharacterModule::OnGameConnected(WireClient::WireClient&,
                                      const Ref<ClientEnterServerResponse>& response) {
    if (Response::CheckSuccess(response)) log->Log("Client Enter Server Success");
}

void CharacterModule::S2C_RoleInfoChangeNotify(const Ref<ServerRoleInfoNotify>& notify) {
    RoleInfoNotify = notify;
    RoleInfo = notify->role;
    static_cast<void>(OnRoleInfoChange.InvokeAsync(notify));
}

// ---- The way into the game

Task<bool> CharacterModule::C2S_GetCharacterRequest() {
    const auto reply = co_await Ask(last_ClientGetRolesRequest, last_ClientGetRolesResponse);
    if (!reply.IsSuccess()) co_return false;
    for (const Ref<RoleSnap>& role : *reply->s2c_roles) CharacterList->TryAdd(role->uuid, role);
    co_return true;
}

Task<Reply<ClientCreateRoleResponse>> CharacterModule::C2S_CreateCharacterRequest(Text name,
                                                                                  Ref<QuenRoleInfo> info) {
    if (last_ClientCreateRoleRequest == nullptr)
        last_ClientCreateRoleRequest = MakeRef<ClientCreateRoleRequest>();
    last_ClientCreateRoleRequest->c2s_name = std::move(name);
    last_ClientCreateRoleRequest->c2s_extension_data = std::move(info);
    const auto reply = co_await Ask(last_ClientCreateRoleRequest, last_ClientCreateRoleResponse);
    if (reply.IsSuccess()) {
        log->InfoFormat("[Create Character] {0}", reply->ToString());
        CharacterList->Add(reply->s2c_role->uuid, reply->s2c_role);
    } else {
        log->ErrorFormat("Error :: {0} code:{1} msg:{2}", "last_ClientCreateRoleResponse", reply->s2c_code,
                         reply->s2c_msg);
    }
    co_return reply;
}

Task<> CharacterModule::C2S_CharacterEnterGameRequest(Text uuid, Text token) {
    if (uuid.IsNullOrEmpty()) {
        log->Error("character uuid cannot be null");
        co_return;
    }
    if (!CharacterList->ContainsKey(uuid)) {
        log->Error("character uuid isn't belong this account, check it.");
        co_return;
    }
    auto request = MakeRef<ClientEnterGameRequest>();
    request->c2s_roleUUID = std::move(uuid);
    request->c2s_sdkToken = std::move(token);
    const auto reply = co_await Ask<ClientEnterGameResponse>(request);
    if (!reply.IsSuccess()) log->Error(reply->s2c_msg);
}

Ref<RoleSnap> CharacterModule::last_CreateRole() const {
    return last_ClientCreateRoleResponse == nullptr ? nullptr : last_ClientCreateRoleResponse->s2c_role;
}

// ---- Who the player is

GameDataManager::LevelProgress CharacterModule::GetLevelAndExp() const {
    return GameDataManager::Instance().GetLevelAndExpByExp(RoleInfo->exp);
}

std::int32_t CharacterModule::GetAvatarSex() const {
    return GameDataManager::Instance().GetAvatarSex(*RoleInfo->Avatar->avatar);
}

Text CharacterModule::GetRoleNameWithColor(UInt32 nameColorId, const Text& name) {
    if (nameColorId == 0) return name;
    const Text color = GameDataManager::Instance().GetNameColorByItemId(static_cast<Int32>(nameColorId));
    if (color.IsNullOrEmpty()) return name;
    return "[color=" + color.Str() + "]" + name.Str() + "[/color]";
}

Task<Text> CharacterModule::GetRoleNameWithColor(Text roleUid) {
    if (roleUid == RoleInfo->uuid) co_return GetRoleNameWithColor(*RoleInfo);
    const Ref<QuenRoleSnap> snap = co_await GetOtherPlayerSnap(std::move(roleUid));
    co_return GetRoleNameWithColor(*snap);
}

// ---- Changes to the profile

Task<Reply<ClientUpdateNameResponse>> CharacterModule::ChangeNameRequest(Text nameStr) {
    log->Info("请求更换新名称=>" + nameStr.Str());
    last_ClientUpdateNameRequest->name = std::move(nameStr);
    co_return co_await Ask(last_ClientUpdateNameRequest, last_ClientUpdateNameResponse);
}

Task<bool> CharacterModule::ChangeSignRequest(Text signStr) {
    log->Info("请求更换新个性签名=>" + signStr.Str());
    last_ClientUpdateSignRequest->name = std::move(signStr);
    co_return (co_await Ask(last_ClientUpdateSignRequest, last_ClientUpdateSignResponse)).IsSuccess();
}

Task<bool> CharacterModule::ChangeShowAvatarRequest(UInt32 avatarId, bool isShow) {
    log->InfoFormat("请求更换显示装饰 =>{0} {1}", avatarId, isShow);
    last_ClientUpdateShowAvatarRequest->avatarId = static_cast<Int32>(avatarId);
    last_ClientUpdateShowAvatarRequest->isShow = isShow;
    co_return (co_await Ask(last_ClientUpdateShowAvatarRequest, last_ClientUpdateShowAvatarResponse))
        .IsSuccess();
}

Task<bool> CharacterModule::ChangeIconRequest(Int32 iconId, Int32 iconFrameId) {
    log->InfoFormat("请求更换新头像=>{0}", iconId);
    last_ClientUpdateIconRequest->iconId = iconId;
    last_ClientUpdateIconRequest->iconFrameId = iconFrameId;
    co_return (co_await Ask(last_ClientUpdateIconRequest, last_ClientUpdateIconResponse)).IsSuccess();
}

Task<bool> CharacterModule::ChangeTagRequest(Ref<ArrayList<UInt32>> tagIds) {
    log->InfoFormat("请求更换新标签=>{0}", tagIds);
    last_ClientUpdateTagRequest->tags = std::move(tagIds);
    co_return (co_await Ask(last_ClientUpdateTagRequest, last_ClientUpdateTagResponse)).IsSuccess();
}

Task<bool> CharacterModule::ChangeShowBgRequest(UInt32 bgId) {
    log->InfoFormat("请求更换新背景=>{0}", bgId);
    last_ClientUpdateShowBgRequest->ShowBg = bgId;
    co_return (co_await Ask(last_ClientUpdateShowBgRequest, last_ClientUpdateShowBgResponse)).IsSuccess();
}

Task<bool> CharacterModule::ChangeShowTitleRequest(UInt32 titleId) {
    log->InfoFormat("请求更换新称号=>{0}", titleId);
    last_ClientUpdateShowTitleRequest->ShowTitle = titleId;
    co_return (co_await Ask(last_ClientUpdateShowTitleRequest, last_ClientUpdateShowTitleResponse))
        .IsSuccess();
}

Task<bool> CharacterModule::ChangeHideDataRequest(bool isHide) {
    last_ClientUpdateHideDataRequest->IsHide = isHide;
    if (isHide == RoleInfo->is_hide_data) co_return false;
    log->InfoFormat("请求更换新隐藏数据=>{0}", isHide);
    co_return (co_await Ask(last_ClientUpdateHideDataRequest, last_ClientUpdateHideDataResponse)).IsSuccess();
}

Task<bool> CharacterModule::BuyMonthCardRequest() {
    co_return (co_await Ask(last_ClientBuyMonthCardRequest, last_ClientBuyMonthCardResponse)).IsSuccess();
}

Task<bool> CharacterModule::ClaimMonthCardRequest() {
    co_return (co_await Ask(last_ClientClaimMonthCardRequest, last_ClientClaimMonthCardResponse)).IsSuccess();
}

// ---- Others

Task<Ref<QuenRoleInfo>> CharacterModule::GetOtherPlayerInfo(Text uuid) {
    last_ClientGetPlayerInfoRequest->c2s_uuid = std::move(uuid);
    co_return (co_await Ask(last_ClientGetPlayerInfoRequest, last_ClientGetPlayerInfoResponse))
        .Data(&ClientGetPlayerInfoResponse::s2c_data);
}

Task<Ref<QuenRoleSnap>> CharacterModule::GetOtherPlayerSnap(Text uuid) {
    last_ClientGetPlayerSnapRequest->c2s_uuid = std::move(uuid);
    co_return (co_await Ask(last_ClientGetPlayerSnapRequest, last_ClientGetPlayerSnapResponse))
        .Data(&ClientGetPlayerSnapResponse::s2c_data);
}

Task<Ref<Array<Ref<QuenRoleSnap>>>> CharacterModule::GetMultiplayerSnap(Ref<Array<Text>> uuid) {
    last_ClientGetMultiplayerSnapRequest->c2s_uuids = std::move(uuid);
    co_return (co_await Ask(last_ClientGetMultiplayerSnapRequest, last_ClientGetMultiplayerSnapResponse))
        .Data(&ClientGetMultiplayerSnapResponse::s2c_array);
}

Task<Ref<ClientGetPlayerDetailInfoResponse>> CharacterModule::GetOtherPlayerDetailInfo(Text uuid) {
    last_ClientGetPlayerDetailInfoRequest->c2s_uuid = std::move(uuid);
    const auto reply =
        co_await Ask(last_ClientGetPlayerDetailInfoRequest, last_ClientGetPlayerDetailInfoResponse);
    co_return reply.Whole();
}

Task<Ref<CharacterModule::SeasonInfo>> CharacterModule::MatchDetailInfoRequest(Int32 matchId, Text uuid) {
    last_ClientMatchDetailInfoReq->MatchId = matchId;
    last_ClientMatchDetailInfoReq->uuid = std::move(uuid);
    co_return (co_await Ask(last_ClientMatchDetailInfoReq, last_ClientMatchDetailInfoRsp))
        .Data(&ClientMatchDetailInfoRsp::MatchDetailInfo);
}

Task<Ref<QuenRankInfo>> CharacterModule::GetRankInfo(Text roleId) {
    last_CLGetRankInfoReq->RoleId = std::move(roleId);
    co_return (co_await Ask<CLGetRankInfoRsp>(last_CLGetRankInfoReq)).Data(&CLGetRankInfoRsp::QuenRankInfo);
}

Task<CharacterModule::Ranking> CharacterModule::WithSnaps(Ranking rows) {
    if (rows == nullptr) co_return rows;
    std::vector<Text> unknown;
    for (const Ref<RankPersonInfo>& row : *rows) {
        if (row == nullptr || row->member == nullptr || row->roleSnap.As<QuenRoleSnap>() != nullptr) continue;
        const auto snap = MakeRef<QuenRoleSnap>();
        snap->uuid = row->member->role_id;
        snap->name = row->member->role_name;
        snap->iconId = row->member->icon_id;
        snap->iconFrameId = row->member->frame_id;
        row->roleSnap = snap;
        unknown.push_back(snap->uuid);
    }
    Ref<Array<Ref<QuenRoleSnap>>> snaps;
    try {
        if (!unknown.empty()) snaps = co_await GetMultiplayerSnap(ArrayOf(unknown));
    } catch (const Exception&) {
        // The names are there, and the ranking shows them.
    }
    if (snaps == nullptr) co_return rows;
    for (const Ref<QuenRoleSnap>& snap : *snaps)
        for (const Ref<RankPersonInfo>& row : *rows)
            if (snap != nullptr && row != nullptr && row->roleSnap != nullptr &&
                row->roleSnap->uuid == snap->uuid)
                row->roleSnap = snap;
    co_return rows;
}

Task<std::int32_t> CharacterModule::DoLikeReq(Text roleId) {
    last_CLDoLikeReq->RoleId = std::move(roleId);
    co_return (co_await Ask<CLDoLikeRsp>(last_CLDoLikeReq)).FixedCode();
}

// ---- Flags

Task<Ref<CharacterModule::Flags>> CharacterModule::GetFlag(Ref<Array<Text>> keys) {
    last_CLGetFlagReq->FlagKeys = std::move(keys);
    co_return (co_await Ask<CLGetFlagRsp>(last_CLGetFlagReq)).Data(&CLGetFlagRsp::FlagValues);
}

Task<bool> CharacterModule::SetFlag(Ref<Flags> flags) {
    last_CLSetFlagReq->Flags = std::move(flags);
    co_return (co_await Ask<CLSetFlagRsp>(last_CLSetFlagReq)).IsSuccess();
}

}  // namespace Kavra::Client::Modules
