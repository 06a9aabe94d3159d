#pragma once

#include <vector>

#include "app/ui/IPage.h"
#include "app/ui/content/Rows.h"
#include "protocol/messages/mail/Mails.schema.h"

namespace Quen {

// Who would like to be a friend. Each gets an answer here, or all of them a no.
class ApplicationsPage final : public IPage {
protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;

private:
    using Mail = Varnis::Ref<Gate::Data::MailData>;

    void OnApplied();
    void ShowApplicant(const Mail& mail, Kui::Component& row);
    Varnis::Task<> Accept(Mail mail);
    Varnis::Task<> Refuse(std::vector<Mail> mails);

    Rows<Mail> mails_;
};

}  // namespace Quen
