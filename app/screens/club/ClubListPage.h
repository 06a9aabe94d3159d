#pragma once

#include "app/ui/IPage.h"
#include "app/ui/content/Rows.h"
#include "protocol/messages/club/Clubs.schema.h"

namespace Quen {

// All clubs, for who is in none: he looks at one and applies.
class ClubListPage : public IPage {
public:
    // He would rather found one.
    Varnis::Event<> FoundWanted;

protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;

private:
    using Club = Varnis::Ref<Kavra::Data::Info::ClubSnap>;
    using Clubs = Varnis::Ref<Varnis::Array<Club>>;

    // Those from this place on, or null when the server does not tell.
    static Varnis::Task<Clubs> Find(int offset);
    void Fill(const Clubs& clubs, const char* whyEmpty);
    static void ShowRow(const Club& club, Kui::Component& row);
    void ShowChosen();
    Varnis::Task<> Search();
    Varnis::Task<> Apply();

    Rows<Club> clubs_;
};

}  // namespace Quen
