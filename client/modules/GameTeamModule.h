#pragma once

#include <cstdint>

#include "client/modules/ServiceModule.h"
#include "protocol/messages/team/GameTeams.schema.h"

namespace Kavra::Client::Modules {

// The team with which the player enters a match. What the player has chosen to play is in the GameDataModule.
// A team arrives as a push, before the request for it is answered.
class GameTeamModule : public ServiceModule {
public:
    using Text = Varnis::Text;
    template <class T>
    using Ref = Varnis::Ref<T>;
    template <class T>
    using Task = Varnis::Task<T>;

    explicit GameTeamModule(KavraClient& client);

    // The team as the server pushed it last. Null after the player has left it.
    const Ref<Data::Info::GameTeamData>& GameTeam() const noexcept { return gameTeam_; }
    bool IsClubGameTeam() const;

    // These return whether the server has agreed.
    Task<bool> CreateGameTeam(std::int32_t teamTemplateId);
    Task<bool> CreateSingleGameTeam(std::int32_t teamTemplateId);
    Task<bool> JoinGameTeam(Text gameTeamId);
    // `UUid` is the player's own, or that of a member whom the leader sends away.
    Task<bool> LeaveGameTeam(Text UUid);
    Task<bool> GameTeamPrepare(bool isCancel);
    Task<bool> StartGameTeamMatch();
    // Null when there is no such team.
    Task<Ref<Data::Info::GameTeamData>> SearchGameTeam(Text gameTeamId);

    // These objects are filled and sent anew each time.
    Ref<Data::Info::CLCreateGameTeamReq> last_CLCrateGameTeamReq =
        Varnis::MakeRef<Data::Info::CLCreateGameTeamReq>();
    Ref<Data::Info::CLJoinGameTeamReq> last_CLJoinTeamReq = Varnis::MakeRef<Data::Info::CLJoinGameTeamReq>();
    Ref<Data::Info::CLLeaveGameTeamReq> last_CLLeaveGameTeamReq =
        Varnis::MakeRef<Data::Info::CLLeaveGameTeamReq>();
    Ref<Data::Info::CLGameTeamPrepareReq> last_CLGameTeamPrepareReq =
        Varnis::MakeRef<Data::Info::CLGameTeamPrepareReq>();
    Ref<Data::Info::CLGameTeamStartMatchReq> last_CLGameTeamStartMatchReq =
        Varnis::MakeRef<Data::Info::CLGameTeamStartMatchReq>();
    Ref<Data::Info::CLCreateSingleGameTeamReq> last_CLCreateSingleGameTeamReq =
        Varnis::MakeRef<Data::Info::CLCreateSingleGameTeamReq>();
    Ref<Data::Info::CLExistGameTeameReq> last_CLExistGameTeameReq =
        Varnis::MakeRef<Data::Info::CLExistGameTeameReq>();

protected:
    void Disposing() override {
        Drop(last_CLCrateGameTeamReq, last_CLJoinTeamReq, last_CLLeaveGameTeamReq, last_CLGameTeamPrepareReq,
             last_CLGameTeamStartMatchReq, last_CLCreateSingleGameTeamReq, last_CLExistGameTeameReq,
             gameTeam_);
    }

private:
    Ref<Data::Info::GameTeamData> gameTeam_;
};

}  // namespace Kavra::Client::Modules
