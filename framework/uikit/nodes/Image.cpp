/*
 * Keeps a picture together with the address it came from, and draws it over the node's whole area,
 * whether it was looked up in the packages or handed in directly.
 */
#include "framework/uikit/nodes/Image.h"

#include "framework/uikit/drawing/Canvas.h"
#include "framework/uikit/nodes/Root.h"

namespace Kui {

void Image::SetIcon(const std::string& address) {
    if (IsDisposed() || address == address_) return;
    SetPicture(address.empty() ? nullptr : Kui::Root::Current().Packages().FindPicture(address), address);
}

void Image::SetPicture(std::shared_ptr<const Kui::Picture> picture) {
    // The address becomes empty, so a later SetIcon with the former address is not taken for a
    // repeat and looks the picture up again.
    SetPicture(std::move(picture), {});
}

void Image::SetPicture(std::shared_ptr<const Kui::Picture> picture, std::string address) {
    if (IsDisposed()) return;
    address_ = std::move(address);
    picture_ = std::move(picture);
    MarkChanged();
}

void Image::SetMix(Engine::Overlay::Mix mix) {
    mix_ = mix;
    MarkChanged();
}

void Image::Draw(Canvas& canvas) {
    if (picture_) canvas.Draw(*picture_, {0, 0, Size().X, Size().Y}, mix_);
}

void Image::Disposing() {
    Node::Disposing();
    picture_ = nullptr;
}

void Image::Build(const NodePlan& plan) {
    Node::Build(plan);
    SetIcon(plan.Icon);
}

}  // namespace Kui
