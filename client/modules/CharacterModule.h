#pragma once

#include <cstdint>

#include "client/modules/ServiceModule.h"
#include "framework/core/collections/ArrayND.h"
#include "protocol/data/GameEnums.schema.h"
#include "protocol/messages/friend/Friends.schema.h"
#include "protocol/messages/rank/Rankings.schema.h"
#include "protocol/messages/role/Players.schema.h"
#include "protocol/messages/role/RoleMessages.schema.h"
#include "protocol/messages/role/Roles.schema.h"
#include "tables/sheets/GameDataManager.h"

namespace Kavra::Client::Modules {

// The steps of the tutorial that a new player goes through, for GuidanceTypeValue.
struct GuidanceType {
    enum : std::int32_t {
        PlayerWorld1 = 0,
        PlayerWorld2 = 1,
        SelectGame1 = 3,
        SelectGame2,
        SelectGame3,
        End = 99,
    };
};

// The player's own role and changes to it, questions about other players, and flags: numbers that the server
// keeps for the player. The server pushes a change before it answers, so RoleInfo has it by then.
class CharacterModule : public ServiceModule {
public:
    using Int32 = std::int32_t;
    using UInt32 = std::uint32_t;
    using Text = Varnis::Text;
    template <class T>
    using Ref = Varnis::Ref<T>;
    template <class T = void>
    using Task = Varnis::Task<T>;
    using QuenRoleInfo = Data::Info::QuenRoleInfo;
    using QuenRoleSnap = Data::Info::QuenRoleSnap;
    using AvatarInfo = Data::Info::AvatarInfo;
    using SeasonInfo = Varnis::HashMap<Data::SeasonInfoEnum, Int32>;
    using Flags = Varnis::HashMap<Text, Int32>;
    using Ranking = Ref<Varnis::Array<Ref<Data::Info::RankPersonInfo>>>;

    explicit CharacterModule(KavraClient& client);

    // Null until the game was entered. Each push brings a new one; other modules write into it.
    Ref<QuenRoleInfo> RoleInfo;
    // The last push, with what changed.
    Ref<Data::Info::ServerRoleInfoNotify> RoleInfoNotify;
    // The roles of the account by their uuid, in the order in which they came.
    Ref<Varnis::HashMap<Text, Ref<Gate::Data::RoleSnap>>> CharacterList;

    bool IsFirstLogin = true;
    bool RunNewAccount = false;
    Int32 ModelRotationTimerId = 0;
    Int32 GuidanceTypeValue = GuidanceType::PlayerWorld1;

    Varnis::Event<> OnGameEnter;
    EventHandle<Ref<Data::Info::ServerRoleInfoNotify>> OnRoleInfoChange;

    // ---- The way into the game

    // Returns whether the server has agreed.
    Task<bool> C2S_GetCharacterRequest();
    Task<Reply<Gate::Data::Protocol::ClientCreateRoleResponse>> C2S_CreateCharacterRequest(
        Text name, Ref<QuenRoleInfo> info);
    // Enters the game with a role of CharacterList. Errors are only logged.
    Task<> C2S_CharacterEnterGameRequest(Text uuid, Text token);
    // Does nothing: the server counts the experience itself.
    Task<> C2S_CharacterAddExp(Int32) { co_return; }

    // ---- Who the player is. These raise NullReferenceException as long as there is no RoleInfo.

    bool IsNew() const { return RoleInfo->isNew; }
    const Text& GetRoleId() const { return RoleInfo->uuid; }
    const Text& GetUuid() const { return RoleInfo->uuid; }
    const Text& GetDigitId() const { return RoleInfo->digitID; }
    const Text& GetAccountUuid() const { return RoleInfo->account_uuid; }
    const Text& GetServerId() const { return RoleInfo->server_id; }
    Text GetRoleName() const { return GetRoleNameWithColor(*RoleInfo); }
    UInt32 GetSkinId() const { return (*RoleInfo->Avatar->skins)[0]; }
    Data::GameDataManager::LevelProgress GetLevelAndExp() const;
    std::int64_t GetExp() const { return RoleInfo->exp; }
    Ref<QuenRoleSnap> GetRoleSnap() const { return RoleInfo->ToSnap(); }
    const Ref<AvatarInfo>& GetAvatarInfo() const { return RoleInfo->Avatar; }
    Int32 GetAvatarSex() const;

    // The name with the markup of its colour, if it has one.
    static Text GetRoleNameWithColor(UInt32 nameColorId, const Text& name);
    static Text GetRoleNameWithColor(const QuenRoleInfo& role) {
        return GetRoleNameWithColor(role.nameColorId, role.name);
    }
    static Text GetRoleNameWithColor(const QuenRoleSnap& role) {
        return GetRoleNameWithColor(role.nameColorId, role.name);
    }
    // Asks the server for the name of any role. Raises an error for an unknown one.
    Task<Text> GetRoleNameWithColor(Text roleUid);

    // ---- Changes to the profile. A bool tells whether the server has agreed.

    Task<Reply<Data::Info::ClientUpdateNameResponse>> ChangeNameRequest(Text nameStr);
    Task<bool> ChangeSignRequest(Text signStr);
    Task<bool> ChangeShowAvatarRequest(UInt32 avatarId, bool isShow);
    Task<bool> ChangeIconRequest(Int32 iconId, Int32 iconFrameId);
    Task<bool> ChangeTagRequest(Ref<Varnis::ArrayList<UInt32>> tagIds);
    Task<bool> ChangeShowBgRequest(UInt32 bgId);
    Task<bool> ChangeShowTitleRequest(UInt32 titleId);
    // Returns false, without asking the server, when nothing would change.
    Task<bool> ChangeHideDataRequest(bool isHide);
    Task<bool> BuyMonthCardRequest();
    Task<bool> ClaimMonthCardRequest();

    // ---- Other players. These return null when the server refuses.

    Task<Ref<QuenRoleInfo>> GetOtherPlayerInfo(Text uuid);
    Task<Ref<QuenRoleSnap>> GetOtherPlayerSnap(Text uuid);
    Task<Ref<Varnis::Array<Ref<QuenRoleSnap>>>> GetMultiplayerSnap(Ref<Varnis::Array<Text>> uuid);
    Task<Ref<Data::Info::ClientGetPlayerDetailInfoResponse>> GetOtherPlayerDetailInfo(Text uuid);
    Task<Ref<SeasonInfo>> MatchDetailInfoRequest(Int32 matchId, Text uuid);
    Task<Ref<Data::Info::QuenRankInfo>> GetRankInfo(Text roleId);
    // Gives each row of a ranking its player's QuenRoleSnap. Some servers send only ids and faces with it.
    Task<Ranking> WithSnaps(Ranking rows);
    // Returns 200 for a success, otherwise 500.
    Task<Int32> DoLikeReq(Text roleId);

    // ---- Flags of the own role

    // Null when the server refuses.
    Task<Ref<Flags>> GetFlag(Ref<Varnis::Array<Text>> keys);
    Task<bool> SetFlag(Ref<Flags> flags);

    // ---- What was last sent and answered

    // Null before the first role was created here.
    Ref<Gate::Data::RoleSnap> last_CreateRole() const;

    Ref<Gate::Data::Protocol::ClientGetRolesRequest> last_ClientGetRolesRequest =
        Varnis::MakeRef<Gate::Data::Protocol::ClientGetRolesRequest>();
    Ref<Gate::Data::Protocol::ClientGetRolesResponse> last_ClientGetRolesResponse;
    Ref<Data::Info::ClientUpdateNameRequest> last_ClientUpdateNameRequest =
        Varnis::MakeRef<Data::Info::ClientUpdateNameRequest>();
    Ref<Data::Info::ClientUpdateNameResponse> last_ClientUpdateNameResponse;
    Ref<Data::Info::ClientUpdateSignRequest> last_ClientUpdateSignRequest =
        Varnis::MakeRef<Data::Info::ClientUpdateSignRequest>();
    Ref<Data::Info::ClientUpdateSignResponse> last_ClientUpdateSignResponse;
    Ref<Data::Info::ClientUpdateShowAvatarRequest> last_ClientUpdateShowAvatarRequest =
        Varnis::MakeRef<Data::Info::ClientUpdateShowAvatarRequest>();
    Ref<Data::Info::ClientUpdateShowAvatarResponse> last_ClientUpdateShowAvatarResponse;
    Ref<Data::Info::ClientUpdateTagRequest> last_ClientUpdateTagRequest =
        Varnis::MakeRef<Data::Info::ClientUpdateTagRequest>();
    Ref<Data::Info::ClientUpdateTagResponse> last_ClientUpdateTagResponse;
    Ref<Data::Info::ClientUpdateShowBgRequest> last_ClientUpdateShowBgRequest =
        Varnis::MakeRef<Data::Info::ClientUpdateShowBgRequest>();
    Ref<Data::Info::ClientUpdateShowBgResponse> last_ClientUpdateShowBgResponse;
    Ref<Data::Info::ClientUpdateShowTitleRequest> last_ClientUpdateShowTitleRequest =
        Varnis::MakeRef<Data::Info::ClientUpdateShowTitleRequest>();
    Ref<Data::Info::ClientUpdateShowTitleResponse> last_ClientUpdateShowTitleResponse;
    Ref<Data::Info::ClientUpdateIconRequest> last_ClientUpdateIconRequest =
        Varnis::MakeRef<Data::Info::ClientUpdateIconRequest>();
    Ref<Data::Info::ClientUpdateIconResponse> last_ClientUpdateIconResponse;
    Ref<Data::Info::ClientUpdateHideDataRequest> last_ClientUpdateHideDataRequest =
        Varnis::MakeRef<Data::Info::ClientUpdateHideDataRequest>();
    Ref<Data::Info::ClientUpdateHideDataResponse> last_ClientUpdateHideDataResponse;
    Ref<Data::Info::ClientBuyMonthCardRequest> last_ClientBuyMonthCardRequest =
        Varnis::MakeRef<Data::Info::ClientBuyMonthCardRequest>();
    Ref<Data::Info::ClientBuyMonthCardResponse> last_ClientBuyMonthCardResponse;
    Ref<Data::Info::ClientClaimMonthCardRequest> last_ClientClaimMonthCardRequest =
        Varnis::MakeRef<Data::Info::ClientClaimMonthCardRequest>();
    Ref<Data::Info::ClientClaimMonthCardResponse> last_ClientClaimMonthCardResponse;
    Ref<Data::Info::ClientGetPlayerInfoRequest> last_ClientGetPlayerInfoRequest =
        Varnis::MakeRef<Data::Info::ClientGetPlayerInfoRequest>();
    Ref<Data::Info::ClientGetPlayerInfoResponse> last_ClientGetPlayerInfoResponse;
    Ref<Data::Info::ClientGetPlayerSnapRequest> last_ClientGetPlayerSnapRequest =
        Varnis::MakeRef<Data::Info::ClientGetPlayerSnapRequest>();
    Ref<Data::Info::ClientGetPlayerSnapResponse> last_ClientGetPlayerSnapResponse;
    Ref<Data::Info::ClientGetMultiplayerSnapRequest> last_ClientGetMultiplayerSnapRequest =
        Varnis::MakeRef<Data::Info::ClientGetMultiplayerSnapRequest>();
    Ref<Data::Info::ClientGetMultiplayerSnapResponse> last_ClientGetMultiplayerSnapResponse;
    Ref<Data::Info::ClientGetPlayerDetailInfoRequest> last_ClientGetPlayerDetailInfoRequest =
        Varnis::MakeRef<Data::Info::ClientGetPlayerDetailInfoRequest>();
    Ref<Data::Info::ClientGetPlayerDetailInfoResponse> last_ClientGetPlayerDetailInfoResponse;
    Ref<Data::Info::ClientMatchDetailInfoReq> last_ClientMatchDetailInfoReq =
        Varnis::MakeRef<Data::Info::ClientMatchDetailInfoReq>();
    Ref<Data::Info::ClientMatchDetailInfoRsp> last_ClientMatchDetailInfoRsp;
    // Null until a role is created.
    Ref<Gate::Data::Protocol::ClientCreateRoleRequest> last_ClientCreateRoleRequest;
    Ref<Gate::Data::Protocol::ClientCreateRoleResponse> last_ClientCreateRoleResponse;
    Ref<Data::Info::CLDoLikeReq> last_CLDoLikeReq = Varnis::MakeRef<Data::Info::CLDoLikeReq>();
    Ref<Data::Info::CLGetRankInfoReq> last_CLGetRankInfoReq = Varnis::MakeRef<Data::Info::CLGetRankInfoReq>();
    Ref<Data::Info::CLGetFlagReq> last_CLGetFlagReq = Varnis::MakeRef<Data::Info::CLGetFlagReq>();
    Ref<Data::Info::CLSetFlagReq> last_CLSetFlagReq = Varnis::MakeRef<Data::Info::CLSetFlagReq>();

protected:
    void Disposing() override;

private:
    void OnGameConnected(Varnis::WireClient::WireClient&,
                         const Ref<Gate::Data::Protocol::ClientEnterServerResponse>& response);
    void S2C_RoleInfoChangeNotify(const Ref<Data::Info::ServerRoleInfoNotify>& notify);
    void OnEnterGame() override { OnGameEnter(); }
};

}  // namespace Kavra::Client::Modules
