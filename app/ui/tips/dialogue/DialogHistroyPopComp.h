#pragma once

#include <functional>
#include <string>
#include <vector>

#include "app/ui/content/Rows.h"
#include "app/ui/tips/dialogue/DialogPop.h"

namespace Quen {

// The lines of the scene so far, to read again.
class DialogHistroyPopComp : public FloatingPiece {
public:
    void SetRole(const std::string& url);
    void Refresh(std::vector<DialogHistroyItem> lines);
    // `call` runs after the component is hidden.
    void SetCloseCall(std::function<void()> call) { closeCall_ = std::move(call); }

protected:
    void Constructed() override;

private:
    void OnCloseClick();

    Rows<DialogHistroyItem> lines_;
    std::function<void()> closeCall_;
};

}  // namespace Quen
