#include "app/ui/tips/dialogue/DialogHistroyPopComp.h"

#include <utility>

namespace Quen {

namespace {

constexpr float kBelow = 16;

}  // namespace

void DialogHistroyPopComp::Constructed() {
    CloseButton()->OnClick().Add<&DialogHistroyPopComp::OnCloseClick>(this);
    infoList_.emplace(Child<Kui::List>("infoList"));
    infoList_->SetVirtualList({}, [](int, const DialogHistroyItem& line, const Varnis::Ref<GContent>& row) {
        (row > "nameTxt")->text(line.Name);
        const auto& info = (row > "infoTxt")->textField;
        info->SetText(line.Info);
        // As high as its words need.
        row->root->SetSize({row->root->Size().X, info->Position().Y + info->Size().Y + kBelow});
    });
}

void DialogHistroyPopComp::SetRole(const std::string& url) {
    Child<Kui::Loader>("roleLoader")->SetIcon(url);
}

void DialogHistroyPopComp::Refresh(std::vector<DialogHistroyItem> lines) {
    infoList_->Refresh(std::move(lines));
}

void DialogHistroyPopComp::OnCloseClick() {
    Hide();
    if (const auto call = std::exchange(closeCall_, nullptr)) call();
}

}  // namespace Quen
