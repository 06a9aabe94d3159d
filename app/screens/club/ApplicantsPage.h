#pragma once

#include "app/ui/IPage.h"
#include "app/ui/content/Rows.h"
#include "protocol/messages/role/Roles.schema.h"

namespace Quen {

// Players who want to join the player's club. Once answered, an applicant leaves the list at once.
class ApplicantsPage : public IPage {
protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;

private:
    using Applicant = Varnis::Ref<Kavra::Data::Info::QuenRoleSnap>;

    void Fill(std::vector<Applicant> applicants);
    void ShowApplicant(const Applicant& applicant, Kui::Component& row);
    Varnis::Task<> Answer(bool isIn, std::vector<Applicant> applicants);

    Rows<Applicant> applicants_;
    int answers_ = 0;
};

}  // namespace Quen
