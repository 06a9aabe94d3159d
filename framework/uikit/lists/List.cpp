#include "framework/uikit/lists/List.h"

#include <algorithm>
#include <utility>

#include "base/geometry/numbers/Numbers.h"
#include "framework/uikit/lists/Scroller.h"
#include "framework/uikit/nodes/Button.h"
#include "framework/uikit/nodes/Root.h"

namespace Kui {

namespace {

// In units. If lines had no height, all of them would be in view.
constexpr float LeastLine = 1;

}  // namespace

// ---- Rows

void List::SetCount(int count) {
    if (IsDisposed()) return;
    wanted_ = std::max(count, 0);
    isStale_ = true;
    Update();
}

void List::SetVirtual() {
    if (isVirtual_ || IsDisposed()) return;
    const bool wasUpdating = std::exchange(isUpdating_, true);
    while (ChildCount() > 0) Release(RowAt(ChildCount() - 1));
    isUpdating_ = wasUpdating;
    isVirtual_ = true;
    lines_.Clear(Along(how_.Gap));
}

Ref<Component> List::RowAt(int index) const {
    return ChildAt(index - first_).As<Component>();
}

int List::IndexOfRow(const Node& node) const {
    Ref<Component> parent = node.Parent();
    if (parent.Get() != this) return parent ? IndexOfRow(*parent) : -1;
    return first_ + IndexOf(node);
}

Ref<Component> List::TakeRow() {
    if (!pool_.empty()) {
        const Ref<Component> row = pool_.back();
        pool_.pop_back();
        return row;
    }
    const Ref<Component> row = how_.Row.empty() ? nullptr : Kui::Root::Current().Packages().Create(how_.Row);
    if (row) ownSize_ = row->Size();
    return row;
}

void List::Release(const Ref<Component>& row) {
    RemoveChild(row);
    if (!row->IsDisposed()) pool_.push_back(row);
}

// ---- What is in view

// Every change ends here. Callbacks that fill rows may change the list again, which takes another pass.
void List::Update() {
    if (isUpdating_ || IsDisposed()) return;
    // A pass in which all rows are filled takes more of this.
    int patience = 100;
    const Ref<Node> held = shared_from_this();
    isUpdating_ = true;
    while (!IsDisposed()) {
        const bool anew = std::exchange(isStale_, false);
        patience -= anew ? 10 : 1;
        if (patience < 0) {
            Log().Error("Who fills the rows of " + Path() + " changes them each time");
            break;
        }
        if (anew) {
            if (wanted_ < count_ && Stage()) Stage()->Touches().HearRowsMove(*this);
            count_ = wanted_;
            if (isVirtual_) lines_.Resize(LinesFor(count_), std::max(Along(RowSize()), LeastLine));
        }
        const Range former{first_, first_ + ChildCount()},
            range = isVirtual_ || anew ? RowsInView(anew) : former;
        // A row that was there before stays in its place on the screen. If there is none, the first visible
        // row does.
        const bool wasThere = former.First < range.Last && former.Last > range.First;
        const int anchor = wasThere ? std::max(former.First, range.First)
                                    : lines_.At(Along(Scrolled()) - MarginBefore()) * Columns();
        if (!ShowRows(range, anew) || IsDisposed()) break;
        MeasureLines(anchor);
        PlaceRows();
        if (Scrolling()) Scrolling()->KeepInside();
        if (!isStale_ && (!isVirtual_ || RowsInView(false) == range)) break;
    }
    isUpdating_ = false;
}

List::Range List::RowsInView(bool anew) {
    if (!isVirtual_) return {0, count_};
    if (lines_.Count() == 0) return {};
    const float place = Along(Scrolled()) - MarginBefore();
    int first = lines_.At(place), last = lines_.At(place + Along(Size())) + 1;
    // No row goes while the list is scrolled: it would soon come again, and a finger may be on it.
    const int shown = anew ? 0 : LinesFor(ChildCount());
    first = std::min(first, std::max(lines_.Count() - shown, 0));
    last = std::max(last, std::min(first + shown, lines_.Count()));
    return {first * Columns(), std::min(last * Columns(), count_)};
}

// Rows that stay in view keep their objects; the other objects are used for new rows, as far as there are
// enough. False if a row could not be made.
bool List::ShowRows(const Range& range, bool anew) {
    Range staying{std::max(first_, range.First), std::min(first_ + ChildCount(), range.Last)};
    if (staying.First >= staying.Last) {
        first_ = range.First;
        staying = {};
    }
    while (first_ < staying.First && !IsDisposed()) {
        const Ref<Component> row = RowAt(first_);
        if (first_ + ChildCount() < range.Last)
            AddChild(row);
        else
            Release(row);
        ++first_;
    }
    while (first_ + ChildCount() > range.Last && !IsDisposed()) {
        const Ref<Component> row = RowAt(first_ + ChildCount() - 1);
        if (first_ > range.First)
            AddChild(row, 0), --first_;
        else
            Release(row);
    }
    while (first_ > range.First || first_ + ChildCount() < range.Last) {
        const Ref<Component> row = IsDisposed() ? nullptr : TakeRow();
        if (!row) return false;
        const bool isAbove = first_ > range.First;
        AddChild(row, isAbove ? 0 : ChildCount());
        if (isAbove) --first_;
    }
    for (int index = range.First; index < range.Last && !IsDisposed(); ++index) {
        const Ref<Component> row = RowAt(index);
        const bool isOther = index < staying.First || index >= staying.Last;
        // A finger may have come down on the row that used this object before.
        if (isOther && row && Stage()) Stage()->Touches().HearRowsMove(*row);
        if (isOther || anew) FillRow(index);
    }
    shown_ = ChildCount();
    return true;
}

void List::HearChild() {
    // Code has taken a row out, and all rows after it have moved up.
    if (isVirtual_ && !isUpdating_ && ChildCount() != shown_) isStale_ = true;
    Update();
}

void List::FillRow(int index) {
    const Ref<Component> row = RowAt(index);
    if (!row) return;
    row->SetSize(RowSize());
    ShowSelection(index);
    const auto log = [&](const std::exception_ptr& error) {
        Log().Error("Row " + std::to_string(index) + " of " + Path() + " could not be filled", error);
    };
    onRender_.CallEach(log, index, row);
}

// ---- Places

int List::Columns() {
    if (how_.Layout != ListLayout::Grid) return 1;
    if (how_.Columns > 0) return how_.Columns;
    const float room = Size().X - how_.Margin.Left - how_.Margin.Right + how_.Gap.X;
    return std::max(Varnis::TruncateTo<int>(room / std::max(OwnRowSize().X + how_.Gap.X, 1.0f)), 1);
}

const Vector2& List::OwnRowSize() {
    if (ownSize_ == Vector2())
        if (const Ref<Component> row = TakeRow()) pool_.push_back(row);
    return ownSize_;
}

Vector2 List::RowSize() {
    const Vector2 own = OwnRowSize();
    if (!how_.Stretches) return own;
    const int columns = Columns();
    const float room = Aside(Size() - how_.Margin.Sum()) - Aside(how_.Gap) * static_cast<float>(columns - 1);
    return Join(Along(own), std::max(room / static_cast<float>(columns), 0.0f));
}

// Calls `call` with each row and the number of its place. Hidden rows of a plain list take no place.
template <class Call>
void List::ForEachPlacedRow(const Call& call) {
    int place = first_;
    for (const Ref<Node>& row : Children())
        if (isVirtual_ || row->Shows()) call(*row, place++);
}

// Makes each line as large as the largest of its rows. If lines before the row `anchor` change their size,
// the list is scrolled by the difference.
void List::MeasureLines(int anchor) {
    const int columns = Columns();
    if (!isVirtual_) lines_.Clear(Along(how_.Gap));
    int line = -1;
    float size = 0, moved = 0;
    const auto end = [&] {
        if (line < 0) return;
        if (!isVirtual_) return lines_.Resize(line + 1, size);
        const float more = lines_.SetSize(line, std::max(size, LeastLine));
        if (line < anchor / columns) moved += more;
    };
    ForEachPlacedRow([&](const Node& row, int place) {
        if (place / columns != line) {
            end();
            line = place / columns;
            size = 0;
        }
        size = std::max(size, Along(row.Size()));
    });
    end();
    if (moved != 0 && Scrolling()) Scrolling()->Shift(Join(moved, 0));
}

void List::PlaceRows() {
    const int columns = Columns();
    const Sides& margin = how_.Margin;
    const Vector2 room = Size() - margin.Sum(), cell = RowSize();
    const Align along = IsSideways() ? how_.Across : how_.Down,
                aside = IsSideways() ? how_.Down : how_.Across;
    const float before = Before(along, std::max(Along(room) - lines_.Length(), 0.0f));
    const int used = std::min(columns, std::max(isVirtual_ ? count_ : ChildCount(), 1));
    const float width = Aside(cell + how_.Gap) * static_cast<float>(used) - Aside(how_.Gap);
    ForEachPlacedRow([&](Node& row, int place) {
        const float taken = columns == 1 ? Aside(row.Size()) : width;
        const float start =
            Before(aside, Aside(room) - taken) + Aside(cell + how_.Gap) * static_cast<float>(place % columns);
        row.SetPosition(Vector2(margin.Left, margin.Top) +
                        Join(before + static_cast<float>(lines_.Start(place / columns)), start));
    });
}

Vector2 List::ContentSize() const {
    return how_.Margin.Sum() + Join(lines_.Length(), 0);
}

void List::HearResize(const Vector2&) {
    if (ChildCount() == 0 && count_ == 0) return;
    if (how_.Stretches) {
        const bool wasUpdating = std::exchange(isUpdating_, true);
        const float aside = Aside(RowSize());
        for (const Ref<Node>& row : std::vector(Children().begin(), Children().end()))
            row->SetSize(Join(Along(row->Size()), aside));
        isUpdating_ = wasUpdating;
    }
    if (isVirtual_ && lines_.Count() != LinesFor(count_)) {
        lines_.Clear(Along(how_.Gap));
        lines_.Resize(LinesFor(count_), std::max(Along(RowSize()), LeastLine));
    }
    Update();
}

void List::ScrollToRow(int index, bool moves, bool first) {
    const Ref<Scroller> scroller = Scrolling();
    if (!scroller || index < 0 || index >= Count()) return;
    const auto target = [this, index, first] {
        const int place = isVirtual_ ? index
                                     : static_cast<int>(std::ranges::count_if(
                                           Children().first(std::min(index, ChildCount())), &Node::Shows));
        const int line = std::min(place / Columns(), lines_.Count() - 1);
        if (line < 0) return Vector2();
        const float start = static_cast<float>(lines_.Start(line)), scrolled = Along(Scrolled());
        // The first and the last line are shown with the margin.
        const float top = line > 0 ? MarginBefore() + start : 0;
        const float bottom =
            line + 1 < lines_.Count() ? MarginBefore() + start + lines_.Size(line) : Along(ContentSize());
        if (first || top < scrolled) return Join(top, 0);
        return Join(std::max(scrolled, std::min(bottom - Along(Size()), top)), 0);
    };
    scroller->Follow(target, moves);
}

void List::FitTo(int count) {
    if (IsDisposed() || count < 0) return;
    const int lines = LinesFor(count), known = std::min(lines, lines_.Count());
    float length = lines_.LengthOf(known);
    const int others = lines - known;
    length += static_cast<float>(others) * Along(RowSize()) +
              static_cast<float>(known > 0 ? others : std::max(others - 1, 0)) * Along(how_.Gap);
    SetSize(Join(length + Along(how_.Margin.Sum()), Aside(Size())));
}

// ---- Selection

void List::Select(int index) {
    SetSelection(index < 0 ? std::vector<int>() : std::vector<int>{index});
}

void List::SetSelected(int index, bool isSelected) {
    if (index < 0) return;
    if (isSelected && how_.Choice != Choice::Several) return Select(index);
    std::vector<int> selected = selected_;
    const auto place = std::ranges::lower_bound(selected, index);
    const bool isThere = place != selected.end() && *place == index;
    if (isThere == isSelected) return;
    if (isSelected)
        selected.insert(place, index);
    else
        selected.erase(place);
    SetSelection(std::move(selected));
}

void List::SetSelection(std::vector<int> selected) {
    if (IsDisposed() || selected == selected_) return;
    selected_ = std::move(selected);
    for (int i = 0; i < ChildCount(); ++i) ShowSelection(first_ + i);
    if (const Ref<Component> parent = Parent()) parent->SelectPageOf(*this, Selected());
}

void List::ShowSelection(int index) {
    if (how_.Choice == Choice::None) return;
    if (const Ref<Button> button = ChildAt(index - first_).As<Button>())
        button->SetSelected(std::ranges::binary_search(selected_, index));
}

void List::HearClickOn(const Ref<Node>& child) {
    const int index = IndexOfRow(*child);
    if (index < 0) return;
    if (how_.Choice == Choice::One) Select(index);
    if (how_.Choice == Choice::Several) SetSelected(index, !std::ranges::binary_search(selected_, index));
    // The click may have changed the button's own state.
    ShowSelection(index);
    Tell(Events::RowClick, child.As<Component>());
}

// ---- Life

void List::Build(const NodePlan& plan) {
    if (!plan.List.empty()) how_ = plan.List.front();
    const std::vector<RowPlan> rows = std::exchange(how_.Rows, {});
    lines_.Clear(Along(how_.Gap));
    if (how_.Scrolls) SetScrolls(IsSideways() ? Scrolls::Across : Scrolls::Down);
    Component::Build(plan);
    isUpdating_ = true;
    for (const RowPlan& rowPlan : rows) {
        const Ref<Component> row = TakeRow();
        if (!row) break;
        row->SetName(rowPlan.Name);
        if (!rowPlan.Text.empty()) row->SetText(rowPlan.Text);
        if (!rowPlan.Icon.empty()) row->SetIcon(rowPlan.Icon);
        row->SetSize(RowSize());
        AddChild(row);
    }
    isUpdating_ = false;
    Update();
}

void List::Disposing() {
    Component::Disposing();
    for (const Ref<Component>& row : std::exchange(pool_, {})) row->Dispose();
    onRender_.Clear();
    onRender_.IsClosed = true;
}

}  // namespace Kui
