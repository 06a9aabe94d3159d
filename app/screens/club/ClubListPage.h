#pragma once

#include <string>

#include "app/ui/IPage.h"
#include "app/ui/content/Rows.h"
#include "protocol/messages/club/Clubs.schema.h"

namespace Quen {

// All clubs, for a player without one, who can apply here.
class ClubListPage : public IPage {
public:
    // The player wants to found a club.
    Varnis::Event<> FoundWanted;

protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;

private:
    using Club = Varnis::Ref<Kavra::Data::Info::ClubSnap>;
    using Clubs = Varnis::Ref<Varnis::Array<Club>>;

    // Clubs from index `offset` on. Null when the server gives no answer.
    static Varnis::Task<Clubs> Find(int offset);
    void Fill(const Clubs& clubs, const char* whyEmpty);
    static void ShowRow(const Club& club, Kui::Component& row);
    void ShowChosen();
    Varnis::Task<> Search(std::string text);
    Varnis::Task<> Apply();

    Rows<Club> clubs_;
    std::string wanted_;  // what the last search was for; empty for all clubs
};

}  // namespace Quen
