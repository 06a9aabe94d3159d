#pragma once

#include "app/ui/IPage.h"
#include "framework/uikit/text/TextInput.h"

namespace Quen {

// Lets the leader write the club's notice.
class NoticePage : public IPage {
protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;

private:
    void ShowLength() const;
    Varnis::Task<> Save();

    Kui::Ref<Kui::TextInput> text_;
};

}  // namespace Quen
