#include "framework/uikit/nodes/Image.h"

#include "framework/uikit/drawing/Canvas.h"
#include "framework/uikit/nodes/Root.h"

namespace Kui {

void Image::SetIcon(const std::string& address) {
    if (IsDisposed() || address == address_) return;
    SetPicture(address.empty() ? nullptr : Kui::Root::Current().Packages().FindPicture(address));
    address_ = address;
}

void Image::SetPicture(std::shared_ptr<const Kui::Picture> picture) {
    if (IsDisposed()) return;
    address_.clear();
    picture_ = std::move(picture);
    MarkChanged();
}

void Image::Draw(Canvas& canvas) {
    if (picture_) canvas.Draw(*picture_, {0, 0, Size().X, Size().Y});
}

void Image::Build(const NodePlan& plan) {
    Node::Build(plan);
    SetIcon(plan.Icon);
}

}  // namespace Kui
