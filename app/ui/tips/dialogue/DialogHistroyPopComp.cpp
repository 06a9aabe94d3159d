#include "app/ui/tips/dialogue/DialogHistroyPopComp.h"

#include <utility>

namespace Quen {

namespace {

constexpr float kBelow = 16;

}  // namespace

void DialogHistroyPopComp::Constructed() {
    CloseButton()->OnClick().Add<&DialogHistroyPopComp::OnCloseClick>(this);
    lines_.Begin(Child<Kui::List>("infoList"), [](const DialogHistroyItem& line, Kui::Component& row) {
        row.Child("nameTxt")->SetText(line.Name);
        const auto info = row.Child("infoTxt");
        info->SetText(line.Info);
        // The row grows until the whole text fits.
        row.SetSize({row.Size().X, info->Position().Y + info->Size().Y + kBelow});
    });
}

void DialogHistroyPopComp::SetRole(const std::string& url) {
    Child<Kui::Loader>("roleLoader")->SetIcon(url);
}

void DialogHistroyPopComp::Refresh(std::vector<DialogHistroyItem> lines) {
    lines_.Fill(std::move(lines));
}

void DialogHistroyPopComp::OnCloseClick() {
    Hide();
    if (const auto call = std::exchange(closeCall_, nullptr)) call();
}

}  // namespace Quen
