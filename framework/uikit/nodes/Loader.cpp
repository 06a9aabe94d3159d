/*
 * Finds a picture by its address and draws it fitted to the node, in full or as a share of it.
 * Package addresses go straight to Image, while others pass through a task that may end later and
 * then checks whether its address is still wanted. Drawing first settles the area and the part of
 * the picture, then reduces both by the amount.
 */
#include "framework/uikit/nodes/Loader.h"

#include <algorithm>

#include "framework/uikit/drawing/Canvas.h"

namespace Kui {

void Loader::SetIcon(const std::string& address) {
    if (IsDisposed() || address == Icon()) return;
    if (address.empty() || address.starts_with("ui://")) return Image::SetIcon(address);
    // The address is stored before loading starts, because ShowExternal compares it with Icon()
    // when the picture arrives.
    SetPicture(nullptr, address);
    static_cast<void>(ShowExternal(address));
}

Varnis::Task<void> Loader::ShowExternal(std::string address) {
    // Keeps the node alive while the task waits.
    const Ref<Node> held = shared_from_this();
    External picture;
    try {
        picture = co_await LoadExternal(address);
        if (!picture) Log().Error("There is no picture \"" + address + "\" for " + Path());
    } catch (...) {
        Log().Error("The picture \"" + address + "\" cannot be loaded", std::current_exception());
    }
    if (Icon() == address) SetPicture(std::move(picture), address);
}

Varnis::Task<Loader::External> Loader::LoadExternal(std::string /*address*/) {
    return Varnis::Task<External>::FromResult(nullptr);
}

void Loader::SetFill(Kui::Fill fill) {
    fill_ = fill;
    MarkChanged();
}

void Loader::SetSweep(Kui::Sweep sweep) {
    sweep_ = sweep;
    MarkChanged();
}

void Loader::SetAmount(float amount) {
    if (amount == amount_ || !Accepts(Vector2(amount), "amount")) return;
    amount_ = std::clamp(amount, 0.0f, 1.0f);
    MarkChanged();
}

void Loader::Draw(Canvas& canvas) {
    if (!Picture()) return;
    const Vector2 whole = Picture()->Size;
    const bool isWhole = sweep_ == Sweep::None || amount_ == 1;
    if (isWhole && (fill_ == Fill::Stretch || whole.X <= 0 || whole.Y <= 0)) return Image::Draw(canvas);
    Rectangle area(0, 0, Size().X, Size().Y);
    Canvas::Part part;
    const Vector2 times = Size() / whole;
    if (fill_ == Fill::Whole) {
        // The smaller factor lets the picture fit both ways: 200 x 100 in a node of 100 x 100
        // gives 100 x 50 at (0, 25).
        const Vector2 size = whole * std::min(times.X, times.Y), corner = (Size() - size) * 0.5f;
        area = {corner.X, corner.Y, size.X, size.Y};
        if (isWhole) return canvas.Draw(*Picture(), area, Mix());
    } else if (fill_ == Fill::Cover) {
        // Cuts away on both sides what reaches beyond the area.
        const Vector2 shown = times / std::max(times.X, times.Y);
        // The same picture covering that node shows from 0.25 to 0.75 across and in full height.
        part = {(Vector2(1) - shown) * 0.5f, (Vector2(1) + shown) * 0.5f};
    }
    if (!isWhole && sweep_ == Sweep::Round) return canvas.DrawSector(*Picture(), area, part, amount_, Mix());
    if (!isWhole) Cut(area, part);
    canvas.DrawPart(*Picture(), area, part, Mix());
}

// Reduces both to the share that the amount says.
void Loader::Cut(Rectangle& area, Canvas::Part& part) const {
    const Vector2 shown(sweep_ == Sweep::Right || sweep_ == Sweep::Left ? amount_ : 1,
                        sweep_ == Sweep::Down || sweep_ == Sweep::Up ? amount_ : 1);
    const Vector2 start(sweep_ == Sweep::Left ? 1 - amount_ : 0, sweep_ == Sweep::Up ? 1 - amount_ : 0);
    // Area and part shrink alike, so the picture is uncovered, not squeezed. With Left and 0.25,
    // an area 100 wide becomes 25 wide, starting at 75.
    const Vector2 corner = area.Location() + area.Size() * start, size = area.Size() * shown;
    area = {corner.X, corner.Y, size.X, size.Y};
    const Vector2 range = part.Last - part.First;
    part.First = part.First + range * start;
    part.Last = part.First + range * shown;
}

void Loader::Build(const NodePlan& plan) {
    Image::Build(plan);
    fill_ = plan.Fill;
    sweep_ = plan.Sweep;
}

}  // namespace Kui
