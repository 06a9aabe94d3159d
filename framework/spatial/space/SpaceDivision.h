#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <concepts>
#include <cstdint>
#include <functional>
#include <limits>
#include <memory>
#include <ranges>
#include <utility>

#include "base/events/Event.h"
#include "base/geometry/CMath.h"
#include "base/geometry/Location2D.h"
#include "base/geometry/numbers/Numbers.h"
#include "framework/core/base/Disposable.h"
#include "framework/core/base/Throw.h"
#include "framework/core/collections/AnyCollection.h"
#include "framework/core/collections/ArrayList.h"
#include "framework/core/collections/ArrayND.h"
#include "framework/core/collections/FastLinkList.h"
#include "framework/core/collections/Visitors.h"

namespace Varnis::Space {

// Finds the objects near a place. The world from (0, 0) to its width and height is divided into equal cells,
// and every object has an entry in the cell where it is.
//
//     SpaceDivision<Unit> division(worldWidth, worldHeight, 10, 10);
//     division.Init();
//     const auto entry = division.CreateUserTag(unit);    // kept beside the unit
//     division.SwapSpace(*entry, unit.X, unit.Y, true);   // whenever the unit has moved
//     Unit* hit = division.ForEachNearObjects(x, y, r, [&](Unit& near) { return IsHit(near); });
//
// Queries offer all objects of the cells around a place, also some that are further away: the visitor has to
// measure. A query ends when the visitor returns true, and returns that object; otherwise it returns null.
// With a type, as in ForEachNearObjects<Monster>(...), objects of other classes are left out.
//
// Visitors may move, clear and delete any object, also the current one. Objects that stay are still offered.
// An object that enters a cell is offered there unless the query has already begun with that cell.
//
// Entries and the division may be destroyed in any order. A position outside the grid, or not finite, is in
// no cell.
template <class TAG>
class SpaceDivision : public Disposable {
public:
    class SpaceUserTag;
    class SpaceCellNode;

    // Columns and rows of cells, both ends included. Empty if an end lies before its beginning.
    struct CellRange {
        int x1 = 0;
        int y1 = 0;
        int x2 = -1;
        int y2 = -1;

        friend bool operator==(const CellRange&, const CellRange&) = default;
    };

    // The steps from a cell to its neighbours. Walks go through this table from the end.
    static constexpr std::array<Geometry::Location2D, 8> NEAR_TABLE{
        {{-1, -1}, {0, -1}, {1, -1}, {-1, 0}, {1, 0}, {-1, 1}, {0, 1}, {1, 1}}};

    // Cells at the far edges may reach beyond the world. Raises ArgumentException for sizes that are negative
    // or not finite, for a cell size of 0, and for more than 2^24 cells.
    SpaceDivision(float total_w, float total_h, float cellSizeW, float cellSizeH)
        : cellW_(cellSizeW), cellH_(cellSizeH) {
        for (const float size : {total_w, total_h, cellSizeW, cellSizeH})
            if (!std::isfinite(size) || size < 0) Throw<ArgumentException>();
        if (cellSizeW == 0 || cellSizeH == 0) Throw<ArgumentException>();
        xCount_ = CMath::RoundMod(total_w, cellSizeW);
        yCount_ = CMath::RoundMod(total_h, cellSizeH);
        if (std::int64_t{xCount_} * yCount_ > MaxCells) Throw<ArgumentException>();
    }

    // Makes the cells. Call it once, right after the construction.
    virtual void Init() {
        cells_ = Array2D<std::unique_ptr<SpaceCellNode>>(xCount_, yCount_);
        for (int cx = 0; cx < xCount_; ++cx) {
            for (int cy = 0; cy < yCount_; ++cy) {
                cells_(cx, cy) = CreateSpaceCellNode(cx, cy);
                cells_(cx, cy)->division_ = this;
            }
        }
    }

    float SpaceCellW() const noexcept { return cellW_; }
    float SpaceCellH() const noexcept { return cellH_; }
    int SpaceXCount() const noexcept { return xCount_; }
    int SpaceYCount() const noexcept { return yCount_; }

    // ---- Entries

    // Raised with the entry, its new cell and its old cell; null stands for no cell. Not raised for an entry
    // that is destroyed.
    Event<SpaceUserTag&, SpaceCellNode*, SpaceCellNode*> OnObjectSwapped;

    // Makes an entry that is in no cell yet.
    virtual std::unique_ptr<SpaceUserTag> CreateUserTag(TAG& obj) {
        return std::make_unique<SpaceUserTag>(obj);
    }

    // Moves an entry to the cell at (x, y). Returns whether that is another cell than before. Only a change
    // with `posDirty` shows in IsNearPosDirty.
    bool SwapSpace(SpaceUserTag& entry, float x, float y, bool posDirty) {
        if (posDirty) posDirty_ = true;
        SpaceCellNode* const oldCell = entry.SpaceCell();
        SpaceCellNode* const newCell = GetSpaceCellNode(x, y);
        if (oldCell == newCell) return false;
        if (oldCell != nullptr) oldCell->Remove(entry, posDirty);
        if (newCell != nullptr) newCell->Add(entry, posDirty);
        OnObjectSwapped(entry, newCell, oldCell);
        return true;
    }
    void ClearSpace(SpaceUserTag& entry) {
        posDirty_ = true;
        SpaceCellNode* const oldCell = entry.SpaceCell();
        if (oldCell == nullptr) return;
        oldCell->Remove(entry, true);
        OnObjectSwapped(entry, nullptr, oldCell);
    }

    // ---- Objects

    // Offers the objects in the cell of a point and in the cells next to it; with `r`, all within that
    // distance. A point outside the grid has no cell: there the query offers nothing, unless `r` is at least
    // as long as a side of a cell.
    template <class T = TAG, class Visitor>
    T* ForEachNearObjects(float x, float y, Visitor action) const {
        return FirstObject<T>(action, [&](auto inCell) { VisitNear(x, y, inCell); });
    }
    template <class T = TAG, class Visitor>
    T* ForEachNearObjects(float x, float y, float r, Visitor action) const {
        return FirstObject<T>(action, [&](auto inCell) { VisitNear(x, y, r, inCell); });
    }
    // Offers the objects around a rectangle, which is given by any two opposite corners.
    template <class T = TAG, class Visitor>
    T* ForEachNearObjectsRect(float x1, float y1, float x2, float y2, Visitor action) const {
        return FirstObject<T>(action, [&](auto inCell) { VisitRange(ClampNear(x1, y1, x2, y2), inCell); });
    }
    // The rectangle is made larger by `wide` on every side.
    template <class T = TAG, class Visitor>
    T* ForEachNearObjectsRectWide(float x1, float y1, float x2, float y2, float wide, Visitor action) const {
        CMath::NormalRect(x1, y1, x2, y2, x1, y1, x2, y2);
        const CellRange range = RangeOf(x1 - wide, y1 - wide, x2 + wide, y2 + wide, 1);
        return FirstObject<T>(action, [&](auto inCell) { VisitRange(range, inCell); });
    }

    // Returns how many objects a query around a point offers, but at least 10, to reserve memory for its
    // result.
    int GetNearObjectsCapacity(float x, float y) const {
        int count = 0;
        VisitNear(x, y, [&](const SpaceCellNode& cell) { count += cell.Count(); });
        return std::max(count, 10);
    }

    // ---- What has changed since the last ClearPosDirty

    void MarkPosDirty(SpaceUserTag& entry) {
        if (entry.SpaceCell() != nullptr) entry.SpaceCell()->MarkPosDirty();
        posDirty_ = true;
    }
    void ClearPosDirty() {
        posDirty_ = false;
        ForEachSpaceCellNodes([](SpaceCellNode& cell) { cell.ClearPosDirty(); });
    }
    // Whether any entry has moved, also within its cell.
    bool IsNearPosDirty() const noexcept { return posDirty_; }
    // Whether an entry has entered or left one of the cells that the query with the same arguments visits.
    bool IsNearPosDirty(float x, float y) const { return posDirty_ && VisitNear(x, y, IsDirty) != nullptr; }
    bool IsNearPosDirty(float x, float y, float r) const {
        return posDirty_ && VisitNear(x, y, r, IsDirty) != nullptr;
    }
    bool IsNearPosDirty(float x1, float y1, float x2, float y2) const {
        return posDirty_ && VisitRange(ClampNear(x1, y1, x2, y2), IsDirty) != nullptr;
    }

    // ---- Cells

    // Null outside the grid.
    SpaceCellNode* GetSpaceCell(int cx, int cy) const {
        if (cx < 0 || cy < 0 || cx >= cells_.Length(0) || cy >= cells_.Length(1)) return nullptr;
        return cells_(cx, cy).get();
    }
    SpaceCellNode* GetSpaceCellNodeByBlock(int cx, int cy) const { return GetSpaceCell(cx, cy); }
    SpaceCellNode* GetSpaceCellNode(float x, float y) const {
        const Geometry::Location2D place = Clamp(x, y);
        return GetSpaceCell(place.X, place.Y);
    }

    // The column and row of a point, also outside the grid. The first cell also covers positions up to one
    // cell size below 0.
    Geometry::Location2D Clamp(float x, float y) const noexcept {
        return {IndexOf(x, cellW_), IndexOf(y, cellH_)};
    }

    // The cells of an area, limited to the grid. Integers are columns and rows, floats are positions.
    CellRange Clamp(int x, int y, int r) const noexcept {
        return Limited(std::int64_t{x} - r, std::int64_t{y} - r, std::int64_t{x} + r, std::int64_t{y} + r);
    }
    CellRange Clamp(int x1, int y1, int x2, int y2) const noexcept {
        CMath::NormalRect(x1, y1, x2, y2, x1, y1, x2, y2);
        return Limited(x1, y1, x2, y2);
    }
    CellRange Clamp(float x, float y, float r) const noexcept {
        return RangeOf(x - r, y - r, x + r, y + r, 0);
    }
    CellRange Clamp(float x1, float y1, float x2, float y2) const noexcept {
        CMath::NormalRect(x1, y1, x2, y2, x1, y1, x2, y2);
        return RangeOf(x1, y1, x2, y2, 0);
    }
    // As Clamp, with one more cell on every side.
    CellRange ClampNear(float x, float y, float r) const noexcept {
        return RangeOf(x - r, y - r, x + r, y + r, 1);
    }
    CellRange ClampNear(float x1, float y1, float x2, float y2) const noexcept {
        CMath::NormalRect(x1, y1, x2, y2, x1, y1, x2, y2);
        return RangeOf(x1, y1, x2, y2, 1);
    }

    // Appends all cells to a list.
    template <class List>
    void ListSpaceCellNodes(List& list) const {
        ForEachSpaceCellNodes([&](SpaceCellNode& cell) { AddTo(list, &cell); });
    }

    // These visit cells, column by column, until `action` returns true. Their arguments are those of Clamp
    // or, for cells near a place, of ClampNear.
    template <class Visitor>
    SpaceCellNode* ForEachSpaceCellNodes(Visitor action) const {
        return VisitRange({0, 0, xCount_ - 1, yCount_ - 1}, action);
    }
    template <class Visitor>
    SpaceCellNode* ForEachSpaceCellNodes(int x, int y, int r, Visitor action) const {
        return VisitRange(Clamp(x, y, r), action);
    }
    template <class Visitor>
    SpaceCellNode* ForEachSpaceCellNodes(int x1, int y1, int x2, int y2, Visitor action) const {
        return VisitRange(Clamp(x1, y1, x2, y2), action);
    }
    // Visits the cell of a point first, then those next to it. Visits none if the point is outside the grid.
    template <class Visitor>
    SpaceCellNode* ForEachNearSpaceCellNodes(float x, float y, Visitor action) const {
        return VisitNear(x, y, action);
    }
    template <class Visitor>
    SpaceCellNode* ForEachNearSpaceCellNodes(float x, float y, float r, Visitor action) const {
        return VisitRange(ClampNear(x, y, r), action);
    }
    template <class Visitor>
    SpaceCellNode* ForEachNearSpaceCellNodesRect(float x1, float y1, float x2, float y2,
                                                 Visitor action) const {
        return VisitRange(ClampNear(x1, y1, x2, y2), action);
    }

protected:
    virtual std::unique_ptr<SpaceCellNode> CreateSpaceCellNode(int cx, int cy) {
        return std::make_unique<SpaceCellNode>(cx, cy);
    }

    // Takes every entry out of its cell, without an event.
    void Disposing() override {
        OnObjectSwapped.Clear();
        ForEachSpaceCellNodes([](SpaceCellNode& cell) { cell.Dispose(); });
    }

private:
    static constexpr std::int64_t MaxCells = 1 << 24;

    static constexpr auto IsDirty = [](const SpaceCellNode& cell) { return cell.IsPosDirty(); };

    // Returns a column or row outside every grid if the position is not a number.
    static int IndexOf(float position, float cellSize) noexcept {
        return std::isnan(position) ? -1 : TruncateTo<int>(position / cellSize);
    }

    CellRange Limited(std::int64_t x1, std::int64_t y1, std::int64_t x2, std::int64_t y2) const noexcept {
        constexpr std::int64_t lowest = std::numeric_limits<int>::min();
        constexpr std::int64_t highest = std::numeric_limits<int>::max();
        return {static_cast<int>(std::clamp<std::int64_t>(x1, 0, highest)),
                static_cast<int>(std::clamp<std::int64_t>(y1, 0, highest)),
                static_cast<int>(std::clamp<std::int64_t>(x2, lowest, xCount_ - 1)),
                static_cast<int>(std::clamp<std::int64_t>(y2, lowest, yCount_ - 1))};
    }
    // The cells between two positions and `wider` more on every side.
    CellRange RangeOf(float x1, float y1, float x2, float y2, int wider) const noexcept {
        for (const float bound : {x1, y1, x2, y2})
            if (std::isnan(bound)) return {};
        const Geometry::Location2D first = Clamp(x1, y1);
        const Geometry::Location2D last = Clamp(x2, y2);
        return Limited(std::int64_t{first.X} - wider, std::int64_t{first.Y} - wider,
                       std::int64_t{last.X} + wider, std::int64_t{last.Y} + wider);
    }

    template <class Visitor>
    SpaceCellNode* VisitRange(const CellRange& range, Visitor&& action) const {
        for (int cx = range.x1; cx <= range.x2; ++cx) {
            for (int cy = range.y1; cy <= range.y2; ++cy) {
                SpaceCellNode* const cell = GetSpaceCell(cx, cy);
                if (cell != nullptr && StopsAt(action, *cell)) return cell;
            }
        }
        return nullptr;
    }
    template <class Visitor>
    SpaceCellNode* VisitBeside(int cx, int cy, Visitor&& action) const {
        for (const Geometry::Location2D& step : NEAR_TABLE | std::views::reverse) {
            SpaceCellNode* const cell = GetSpaceCell(cx + step.X, cy + step.Y);
            if (cell != nullptr && StopsAt(action, *cell)) return cell;
        }
        return nullptr;
    }
    template <class Visitor>
    SpaceCellNode* VisitNear(float x, float y, Visitor&& action) const {
        SpaceCellNode* const cell = GetSpaceCellNode(x, y);
        if (cell == nullptr || StopsAt(action, *cell)) return cell;
        return VisitBeside(cell->BX(), cell->BY(), action);
    }
    // Everything within one cell size of the point lies in the cells next to it.
    template <class Visitor>
    SpaceCellNode* VisitNear(float x, float y, float r, Visitor&& action) const {
        if (r < cellW_ && r < cellH_) return VisitNear(x, y, action);
        return VisitRange(ClampNear(x, y, r), action);
    }

    // `walk` calls a function for each cell of a query.
    template <class T, class Visitor, class Walk>
    static T* FirstObject(Visitor& action, Walk walk) {
        T* found = nullptr;
        walk([&](SpaceCellNode& cell) {
            found = cell.template ForEachChild<T>(std::ref(action));
            return found != nullptr;
        });
        return found;
    }

    float cellW_;
    float cellH_;
    int xCount_;
    int yCount_;
    bool posDirty_ = true;
    Array2D<std::unique_ptr<SpaceCellNode>> cells_;
};

// The entry of one object. It belongs to the owner of the object, and must not outlive the object.
template <class TAG>
class SpaceDivision<TAG>::SpaceUserTag : public FastLinkNode {
public:
    class Iterator;

    explicit SpaceUserTag(TAG& obj) : obj_(&obj) {}
    virtual ~SpaceUserTag() {
        if (cell_ == nullptr) return;
        if (cell_->division_ != nullptr) cell_->division_->posDirty_ = true;
        cell_->Remove(*this, true);
    }

    TAG& UserTag() const noexcept { return *obj_; }
    // Null if the entry is in no cell.
    SpaceCellNode* SpaceCell() const noexcept { return cell_; }
    // The neighbours of this entry in its cell, in the order in which they came.
    SpaceUserTag* Next() const noexcept { return static_cast<SpaceUserTag*>(FastLinkNode::Next()); }
    SpaceUserTag* Prev() const noexcept { return static_cast<SpaceUserTag*>(FastLinkNode::Prev()); }

    // A mark for derived classes, which clear it themselves.
    virtual void MarkPosDirty() { posDirty_ = true; }
    bool IsPosDirty() const noexcept { return posDirty_; }

    // Visits this entry and those after it in its cell, until the visitor returns true.
    template <class Visitor>
    SpaceUserTag* ForEach(Visitor action) {
        for (Iterator entries(this); entries.MoveNext();) {
            SpaceUserTag* const entry = entries.CurrentEntry();
            if (StopsAt(action, *entry)) return entry;
        }
        return nullptr;
    }
    // As ForEach, with the objects of the entries.
    template <class T = TAG, class Visitor>
    T* ForEachUserObject(Visitor action) {
        for (Iterator entries(this); entries.MoveNext();) {
            T* const object = As<T>(entries.Current());
            if (object != nullptr && StopsAt(action, *object)) return object;
        }
        return nullptr;
    }

protected:
    bool posDirty_ = false;

private:
    friend SpaceCellNode;

    template <class T>
    static T* As(TAG* object) {
        if constexpr (std::derived_from<TAG, T>) {
            return object;
        } else {
            return dynamic_cast<T*>(object);
        }
    }

    TAG* obj_;
    SpaceCellNode* cell_ = nullptr;
};

// Goes through an entry and those that stand after it in its cell at the beginning. Entries that leave the
// cell or are destroyed meanwhile are left out.
template <class TAG>
class SpaceDivision<TAG>::SpaceUserTag::Iterator {
public:
    // `begin` is null if there are no entries.
    explicit Iterator(SpaceUserTag* begin) : begin_(begin), next_(begin), last_(begin) {
        if (begin == nullptr || begin->cell_ == nullptr) return;
        cell_ = begin->cell_;
        last_ = cell_->Tail();
        other_ = std::exchange(cell_->iterators_, this);
    }
    Iterator(const Iterator&) = delete;
    Iterator& operator=(const Iterator&) = delete;
    ~Iterator() {
        if (cell_ == nullptr) return;
        Iterator** place = &cell_->iterators_;
        while (*place != this) place = &(*place)->other_;
        *place = other_;
    }

    // Goes to the next entry. False if there is none.
    bool MoveNext() noexcept {
        current_ = next_;
        if (next_ != nullptr) next_ = next_ == last_ ? nullptr : next_->Next();
        return current_ != nullptr;
    }
    // Null before the first step, after the last one, and when the entry has left the cell.
    TAG* Current() const noexcept { return current_ == nullptr ? nullptr : current_->obj_; }
    SpaceUserTag* CurrentEntry() const noexcept { return current_; }
    // Starts over.
    void Reset() noexcept {
        next_ = begin_;
        current_ = nullptr;
    }

private:
    friend SpaceCellNode;

    void Leave(SpaceUserTag& entry) noexcept {
        SpaceUserTag* const behind = &entry == last_ ? nullptr : entry.Next();
        if (begin_ == &entry) begin_ = behind;
        if (next_ == &entry) next_ = behind;
        if (last_ == &entry) last_ = entry.Prev();
        if (current_ == &entry) current_ = nullptr;
    }

    SpaceUserTag* begin_;
    SpaceUserTag* next_;
    SpaceUserTag* last_;
    SpaceUserTag* current_ = nullptr;
    SpaceCellNode* cell_ = nullptr;
    // The next iterator in the same cell.
    Iterator* other_ = nullptr;
};

// One cell with its entries, in the order in which they came.
template <class TAG>
class SpaceDivision<TAG>::SpaceCellNode {
public:
    SpaceCellNode(int six, int siy) : six_(six), siy_(siy) {}
    SpaceCellNode(const SpaceCellNode&) = delete;
    SpaceCellNode& operator=(const SpaceCellNode&) = delete;
    virtual ~SpaceCellNode() {
        Dispose();
        for (; iterators_ != nullptr; iterators_ = iterators_->other_) iterators_->cell_ = nullptr;
    }

    // Column and row.
    int BX() const noexcept { return six_; }
    int BY() const noexcept { return siy_; }

    int Count() const noexcept { return entries_.Count(); }
    // Null when the cell is empty.
    SpaceUserTag* Head() const noexcept { return entries_.Head(); }
    SpaceUserTag* Tail() const noexcept { return entries_.Last(); }

    // Whether an entry has come or gone since the last ClearPosDirty. Only changes with `posDirty` count.
    bool IsPosDirty() const noexcept { return posDirty_; }
    void MarkPosDirty() noexcept { posDirty_ = true; }
    void ClearPosDirty() noexcept { posDirty_ = false; }

    // Add raises an Exception if the entry is in a cell already, Remove if it is not in this cell.
    void Add(SpaceUserTag& cell, bool posDirty) {
        if (cell.cell_ != nullptr) Throw<Exception>("SpaceUserTag cell already exist");
        if (cell.Next() != nullptr || cell.Prev() != nullptr)
            Throw<Exception>("obj.mCurCellNode.Next != null || obj.mCurCellNode.Prev != null");
        entries_.Add(cell);
        cell.cell_ = this;
        if (posDirty) posDirty_ = true;
    }
    void Remove(SpaceUserTag& cell, bool posDirty) {
        if (cell.cell_ != this) Throw<Exception>("SpaceUserTag cell not exist");
        if (posDirty) posDirty_ = true;
        for (auto* each = iterators_; each != nullptr; each = each->other_) each->Leave(cell);
        entries_.Remove(cell);
        cell.cell_ = nullptr;
    }

    // Calls action(T&) for the objects of this cell until it returns true, and returns that object.
    template <class T = TAG, class Visitor>
    T* ForEachChild(Visitor action) const {
        return Head() == nullptr ? nullptr : Head()->template ForEachUserObject<T>(std::ref(action));
    }
    // Returns the objects of this cell as a new list, or appends them to a list.
    template <class T = TAG>
    ArrayList<T*> AsChildList() const {
        ArrayList<T*> list(Count());
        AsChildList<T>(list);
        return list;
    }
    template <class T = TAG, class List>
    void AsChildList(List& ret) const {
        ForEachChild<T>([&](T& object) { AddTo(ret, &object); });
    }
    // Appends the entries of this cell to a list.
    template <class List>
    void AsChildNodeList(List& ret) const {
        for (SpaceUserTag* const entry : entries_) AddTo(ret, entry);
    }

    // Calls action(SP*) for the cells next to this one. Cells of another class are passed as null.
    template <class SP = SpaceCellNode, class Action>
    void ForEachNears(Action action) const {
        if (division_ == nullptr) return;
        division_->VisitBeside(six_, siy_, [&](SpaceCellNode& near) { action(dynamic_cast<SP*>(&near)); });
    }

    // Takes out all entries, and forgets the cells next to this one.
    void Dispose() {
        while (Head() != nullptr) Remove(*Head(), false);
        division_ = nullptr;
    }

private:
    friend SpaceDivision;
    friend SpaceUserTag;
    friend typename SpaceUserTag::Iterator;

    const int six_;
    const int siy_;
    bool posDirty_ = false;
    SpaceDivision* division_ = nullptr;
    FastLinkList<SpaceUserTag> entries_;
    // The iterators that are going through this cell.
    typename SpaceUserTag::Iterator* iterators_ = nullptr;
};

}  // namespace Varnis::Space
