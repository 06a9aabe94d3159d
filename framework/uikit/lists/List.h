#pragma once

#include <span>
#include <string>
#include <vector>

#include "framework/uikit/lists/RowLines.h"
#include "framework/uikit/nodes/Component.h"

namespace Kui {

// Rows that are all made from the same component: one below another, side by side or in a grid, as the source
// says. If they do not fit, the list scrolls.
//
//     list->OnRender().Add([=](int index, const Ref<Component>& row) { row->SetText(names[index]); });
//     list->SetVirtual();
//     list->SetCount(static_cast<int>(names.size()));
//     list->On(Events::RowClick).Add([=] { std::cout << names.at(list->Selected()); });
//
// A plain list has an object for each row; these are its children. A virtual list only has objects for the
// rows in view, and uses them again for others, so it can have any number of rows.
//
// A tap on a row selects it. Then Events::RowClick is raised, with the row as its value (Ref<Component>).
class List : public Component {
public:
    // The callbacks that fill a row, called in the order in which they were added. If one fails, that is
    // logged. A row comes to them in the size of its source, or as wide as the list if that stretches its
    // rows, and they may change that. A disposed list takes no callbacks.
    struct Render : Varnis::Event<int, const Ref<Component>&> {
        using Event::Add;
        void Add(Varnis::Listener<int, const Ref<Component>&> call) {
            if (!IsClosed) Event::Add(std::move(call));
        }
        bool IsClosed = false;
    };
    Render& OnRender() noexcept { return onRender_; }

    int Count() const noexcept { return isVirtual_ ? count_ : ChildCount(); }
    // Fills all rows again, even if their number is the same; of a virtual list, only those in view. This is
    // done when SetCount returns, whether the list is visible or not. If a callback that fills a row calls
    // SetCount, it is done after the other rows are filled. Selection and place stay.
    void SetCount(int count);
    // Makes the list virtual for good, and removes all rows that it has.
    void SetVirtual();

    // Null if there is no such row, or if it is out of view in a virtual list.
    Ref<Component> RowAt(int index) const;
    // The index of a row, or of the row in which `node` stands. -1 for other nodes.
    int IndexOfRow(const Node& node) const;

    // ---- Selection. A selection by code raises no event, but changes the controller that the source ties to
    // the list.

    // The first selected row, or -1.
    int Selected() const noexcept { return selected_.empty() ? -1 : selected_.front(); }
    // In ascending order.
    std::span<const int> AllSelected() const noexcept { return selected_; }
    // Selects this row only, or none for -1. The row may still be missing.
    void Select(int index);
    // Leaves the other rows selected if the list allows several.
    void SetSelected(int index, bool isSelected);

    // ---- Place

    // Scrolls until the whole row is visible. With `first`, the row comes first, if there are enough rows
    // after it. With `moves`, one sees the list move.
    void ScrollToRow(int index, bool moves = false, bool first = false);
    // Makes the list as long as `count` rows need.
    void FitTo(int count);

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
    // Rows from First up to, but not including, Last.
    struct Range {
        int First = 0;
        int Last = 0;
        bool operator==(const Range&) const = default;
    };

    // A list scrolls along the direction in which its lines follow each other; aside is across that.
    bool IsSideways() const noexcept { return how_.Layout == ListLayout::Row; }
    float Along(const Vector2& size) const noexcept { return IsSideways() ? size.X : size.Y; }
    float Aside(const Vector2& size) const noexcept { return IsSideways() ? size.Y : size.X; }
    Vector2 Join(float along, float aside) const noexcept {
        return IsSideways() ? Vector2(along, aside) : Vector2(aside, along);
    }
    float MarginBefore() const noexcept { return IsSideways() ? how_.Margin.Left : how_.Margin.Top; }

    // How many rows stand in one line.
    int Columns();
    int LinesFor(int rows) { return (rows + Columns() - 1) / Columns(); }
    const Vector2& OwnRowSize();
    // The size that rows have when they come to the callbacks.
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
    Vector2 ownSize_;  // the size of a row in its source
    bool isVirtual_ = false;
    int count_ = 0;
    int wanted_ = 0;
    int first_ = 0;  // the row that the first child shows
    int shown_ = 0;  // how many children there were after the last update
    bool isStale_ = false;
    bool isUpdating_ = false;
};

}  // namespace Kui
