#pragma once

#include <span>
#include <string>
#include <vector>

#include "framework/uikit/lists/RowLines.h"
#include "framework/uikit/nodes/Component.h"

namespace Kui {

// Rows that are all made of the same component: one below another, side by side or in a grid, as the source
// says. What does not fit is scrolled.
//
//     list->OnRender().Add([=](int index, const Ref<Component>& row) { row->SetText(names[index]); });
//     list->SetVirtual();
//     list->SetCount(static_cast<int>(names.size()));
//     list->On(Events::RowClick).Add([=] { std::cout << names.at(list->Selected()); });
//
// A plain list has an object for each row, which are its children. A virtual one has objects for the rows in
// view only, and uses them again for others; it can have any number of rows.
//
// A tap on a row selects it. Then Events::RowClick is told, with the row as its value (Ref<Component>).
class List : public Component {
public:
    // Who fills a row. All are called in their order; one that fails is logged. A row comes to them in the
    // size of its source, and they may give it another one. A disposed list keeps nobody.
    struct Render : Varnis::Event<int, const Ref<Component>&> {
        using Event::Add;
        void Add(Varnis::Listener<int, const Ref<Component>&> call) {
            if (!IsClosed) Event::Add(std::move(call));
        }
        bool IsClosed = false;
    };
    Render& OnRender() noexcept { return onRender_; }

    int Count() const noexcept { return isVirtual_ ? count_ : ChildCount(); }
    // Draws all rows anew, also when there are as many as before: of a virtual list those in view. It has
    // happened when this returns, whether somebody sees the list or not. Called by who fills a row, it
    // happens after the others are filled. The selection stays, and the place.
    void SetCount(int count);
    // Once it is virtual it stays so. The rows of its source go.
    void SetVirtual();
    bool IsVirtual() const noexcept { return isVirtual_; }

    // Null when there is no such row, or when it is out of view in a virtual list.
    Ref<Component> RowAt(int index) const;
    // Of a row, or of whatever stands in it; -1 for others.
    int IndexOfRow(const Node& node) const;
    // Another row at the end of a plain list, which nobody fills: one that was there before, or a new one.
    Ref<Component> AddRow();

    // ---- Selection. By code nobody hears of it, except the controller that its source ties to it.

    Kui::Choice Choice() const noexcept { return how_.Choice; }
    void SetChoice(Kui::Choice choice) noexcept { how_.Choice = choice; }
    // The first one; -1 for none.
    int Selected() const noexcept { return selected_.empty() ? -1 : selected_.front(); }
    // In their order.
    std::span<const int> AllSelected() const noexcept { return selected_; }
    // This one only; -1 for none. A row that is not there may be there later.
    void Select(int index);
    // Beside the others, when the list allows several.
    void SetSelected(int index, bool isSelected);

    // ---- Place

    // So far that the row is seen as a whole; with `first` so far that it comes first, if there are enough
    // after it. With `moves` one sees it go there.
    void ScrollToRow(int index, bool moves = false, bool first = false);
    // Takes the size that so many rows need.
    void FitTo(int count);
    // Between columns, and between lines.
    const Vector2& Gap() const noexcept { return how_.Gap; }

    // ---- For the toolkit

    Vector2 ContentSize() const override;
    void HearScroll() override {
        if (isVirtual_) Update();
    }
    void HearChild() override;
    void HearClickOn(const Ref<Node>& child) override;

protected:
    void Build(const NodePlan& plan) override;
    void HearResize(const Vector2& formerSize) override;
    void Disposing() override;

private:
    // Rows from First up to before Last.
    struct Range {
        int First = 0;
        int Last = 0;
        bool operator==(const Range&) const = default;
    };

    // Lists scroll along the way in which their lines follow each other.
    bool IsSideways() const noexcept { return how_.Layout == ListLayout::Row; }
    float Along(const Vector2& size) const noexcept { return IsSideways() ? size.X : size.Y; }
    float Aside(const Vector2& size) const noexcept { return IsSideways() ? size.Y : size.X; }
    Vector2 Join(float along, float aside) const noexcept {
        return IsSideways() ? Vector2(along, aside) : Vector2(aside, along);
    }
    float MarginBefore() const noexcept { return IsSideways() ? how_.Margin.Left : how_.Margin.Top; }

    // How many rows a line has.
    int Columns();
    int LinesFor(int rows) { return (rows + Columns() - 1) / Columns(); }
    const Vector2& OwnRowSize();
    // As rows come to those who fill them.
    Vector2 RowSize();

    Ref<Component> TakeRow();
    void Release(const Ref<Component>& row);

    void Update();
    Range RowsInView(bool anew);
    bool ShowRows(const Range& range, bool anew);
    void FillRow(int index);
    void ShowSelection(int index);
    void SetSelection(std::vector<int> selected);

    template <class Call>
    void ForEachPlacedRow(const Call& call);
    void MeasureLines(int anchor);
    void PlaceRows();

    ListPlan how_;
    Render onRender_;
    std::vector<Ref<Component>> pool_;
    std::vector<int> selected_;
    RowLines lines_;
    Vector2 ownSize_;  // of a row, by its source
    bool isVirtual_ = false;
    int count_ = 0;
    int wanted_ = 0;
    int first_ = 0;  // the row that the first child shows
    int shown_ = 0;  // how many children there were after the last look
    bool isStale_ = false;
    bool isUpdating_ = false;
};

}  // namespace Kui
