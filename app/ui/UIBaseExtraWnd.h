#pragma once

#include "app/ui/UIBaseWnd.h"
#include "app/ui/content/GContent.h"

namespace Quen {

// A window in three steps: it finds its parts once, binds them whenever it shows, and lets go of them when it
// closes or is disposed of. On its first opening the hooks run in the order in which they stand here.
//
// A window that the manager closes, because another one below it closed, keeps what it has bound, and binds
// it again when it shows. So binding has to be the same twice, as it is with listeners that are methods.
class UIBaseExtraWnd : public UIBaseWnd {
public:
    void Show() override;
    void Close() override;

protected:
    // For whoever wants it.
    Varnis::Ref<GContent> _gContent;

    virtual void InitComponents() {}
    virtual void RefreshFirstUI() {}
    virtual void BindButtonEvent() {}
    virtual void BindListenEvent() {}
    virtual void RefreshUI() {}
    // Also after the window was disposed of, and more than once.
    virtual void ReleaseButtonEvent() {}
    virtual void ReleaseListenEvent() {}

    Varnis::Task<> OnAwake() override;
    void Disposing() override;
};

}  // namespace Quen
