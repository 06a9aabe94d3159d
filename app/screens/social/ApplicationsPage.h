#pragma once

#include <vector>

#include "app/ui/IPage.h"
#include "app/ui/content/Rows.h"
#include "protocol/messages/mail/Mails.schema.h"

namespace Quen {

// Players who want to be friends. The player can accept or refuse each, or refuse all.
class ApplicationsPage final : public IPage {
protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;

private:
    using Mail = Varnis::Ref<Gate::Data::MailData>;

    void ShowApplicant(const Mail& mail, Kui::Component& row);
    Varnis::Task<> Accept(Mail mail);
    Varnis::Task<> Refuse(std::vector<Mail> mails);

    Rows<Mail> mails_;
};

}  // namespace Quen
