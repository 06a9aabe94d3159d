#pragma once

#include <concepts>
#include <memory>
#include <utility>
#include <vector>

#include "framework/core/base/Disposable.h"
#include "framework/core/base/Ref.h"
#include "framework/core/base/Throw.h"
#include "framework/core/collections/ArrayList.h"
#include "framework/core/collections/HashMap.h"
#include "framework/core/threading/AtomicRangeValue.h"
#include "framework/spatial/astar/FindPathParams.h"
#include "framework/spatial/astar/IAstarGraph.h"
#include "framework/spatial/astar/IWayPoint.h"
#include "framework/spatial/astar/LinkTempMapNode.h"

namespace Varnis::Astar {

// Finds the cheapest way through a graph, as long as no estimate of its nodes is too high.
//
// A derived class makes the graph, calls InitGraph once, and has public searches of its own, which call
// FindPath. It also keeps one record for each node, best in the node itself, since searches ask for it all
// the time.
//
// One object runs one search at a time.
template <std::derived_from<IMapNode> N, class W>
class Astar : public Disposable {
public:
    int TotalNodeCount() const { return terrain_->TotalNodeCount(); }
    // The number of areas that InitCloseArea has found.
    int CloseAreaCount() const noexcept { return areaCount_; }

    // Makes the step of a way that stands at `node`.
    virtual Ref<W> GenWayPoint(N& node) = 0;

protected:
    // Null once the search is disposed.
    const Ref<IAstarGraph<N>>& SceneGraph() const noexcept { return terrain_; }

    virtual void SetTempNode(IMapNode& node, ITempMapNode& temp) = 0;
    // Null for a node that is not in the graph.
    virtual ITempMapNode* GetTempNode(const IMapNode& node) const = 0;

    // Called twice: for the nodes that wait, and for those that are done. An override may return a
    // FastOpenList.
    virtual std::unique_ptr<IOpenList> GenOpenList() const {
        return std::make_unique<LinkTempMapNode::TempMapNodeList>();
    }

    virtual void InitGraph(Ref<IAstarGraph<N>> map) {
        terrain_ = std::move(map);
        openList_ = GenOpenList();
        closeList_ = GenOpenList();
        const int count = terrain_->TotalNodeCount();
        openList_->Reserve(count);
        closeList_->Reserve(count);
        terrain_->ForEachNodes([this](N& node) {
            records_.push_back(openList_->GenTempNode(node));
            SetTempNode(node, *records_.back());
        });
    }

    // Gives all nodes that can reach each other a common number, from 1 on, so that no search looks for a way
    // where none can be. Follows the neighbours that nodes list, without asking TestCross. Returns the number
    // of nodes in each area, by its number. `progress` may be null; it grows by 1 for each node.
    virtual ArrayList<int> InitCloseArea(const IAstarGraph<N>& graph, Concurrent::IRangeValue* progress) {
        const ArrayList<N*> nodes = Utils::GetAllNodes(graph);
        HashMap<N*, bool> pending(nodes.Count());
        for (N* const node : nodes) {
            node->SetCloseAreaIndex(0);
            pending.Add(node, true);
        }

        ArrayList<int> counts;
        std::vector<N*> reached;
        reached.reserve(static_cast<std::size_t>(nodes.Count()));
        const auto reach = [&](IMapNode& next) {
            N& node = static_cast<N&>(next);
            if (!pending.Remove(&node)) return;
            if (progress != nullptr) progress->Add(1);
            reached.push_back(&node);
        };
        areaCount_ = 0;
        for (N* const seed : nodes) {
            reach(*seed);
            if (reached.empty()) continue;
            ++areaCount_;
            while (counts.Count() <= areaCount_) counts.Add(0);
            while (!reached.empty()) {
                N& node = *reached.back();
                reached.pop_back();
                node.SetCloseAreaIndex(areaCount_);
                ++counts[areaCount_];
                node.ForEachNext(reach);
            }
        }
        return counts;
    }

    // Returns the first step of the way between two nodes. Null if they lie in different areas. If the way
    // does not end at `dst_node`, there is none, or the steps ran out; it then leads to the node that was
    // examined last.
    virtual Ref<W> FindPath(N& src_node, N& dst_node, const FindPathParams* args) {
        return FindPathInternal(RecordOf(src_node), RecordOf(dst_node), args);
    }
    // Derived classes may check this before they search. This class does not call it.
    virtual bool CheckFindPath(const ITempMapNode& /*src_node*/, const ITempMapNode& /*dst_node*/,
                               const FindPathParams* /*args*/) const {
        return true;
    }

    virtual Ref<W> FindPathInternal(ITempMapNode& src_node, ITempMapNode& dst_node,
                                    const FindPathParams* args) {
        IMapNode& target = dst_node.MapNode;
        if (src_node.MapNode.CloseAreaIndex() != target.CloseAreaIndex()) return nullptr;
        const Ref<W> head = GenWayPoint(static_cast<N&>(src_node.MapNode));
        if (&src_node.MapNode == &target) return head;

        openList_->Clear();
        closeList_->Clear();
        const ListCleanup cleanup{*openList_, *closeList_};
        src_node.G = 0;
        src_node.SetFather(src_node, dst_node);
        openList_->Push(src_node);

        ITempMapNode* current = &src_node;
        const auto lookAt = [&](IMapNode& node) {
            ITempMapNode& next = RecordOf(node);
            if (!node.TestCross(current->MapNode)) return;
            if (args != nullptr && args->TestCross && !args->TestCross(node, current->MapNode)) return;
            if (closeList_->Contains(next)) return;
            if (!openList_->Contains(next)) {
                next.SetFather(*current, dst_node);
                openList_->Push(next);
            } else if (current->CheckNearly(next)) {
                next.SetFather(*current, dst_node);
                openList_->ReSort(next);
            }
        };
        for (int step = 0;; ++step) {
            ITempMapNode* const best = openList_->Pop();
            if (best == nullptr) break;
            current = best;
            closeList_->Push(*current);
            current->MapNode.ForEachNext(lookAt);
            if (&current->MapNode == &target || openList_->IsEmpty()) break;
            if (args != nullptr && step > args->StepLimit) break;
        }
        CurrentLinkHead(*head, *current, src_node);
        return head;
    }

    // Puts the way to `cur_node` behind `head`, the step at `src_node`.
    virtual void CurrentLinkHead(W& head, ITempMapNode& cur_node, ITempMapNode& src_node) {
        const int count = TotalNodeCount();
        Ref<W> way;
        ITempMapNode* current = &cur_node;
        for (int i = 0; i < count; ++i) {
            if (&current->MapNode == &src_node.MapNode || current->Father == current) {
                head.LinkNext(std::move(way));
                return;
            }
            const Ref<W> step = GenWayPoint(static_cast<N&>(current->MapNode));
            step->LinkNext(std::move(way));
            way = step;
            current = current->Father;
        }
    }

    // Disposes the records and the graph.
    void Disposing() override {
        if (!terrain_) return;
        terrain_->ForEachNodes([this](N& node) { RecordOf(node).Dispose(); });
        terrain_->Dispose();
        terrain_ = nullptr;
    }

private:
    struct ListCleanup {
        ~ListCleanup() {
            open.Cleanup();
            close.Cleanup();
        }
        IOpenList& open;
        IOpenList& close;
    };

    ITempMapNode& RecordOf(const IMapNode& node) const {
        ITempMapNode* const record = GetTempNode(node);
        if (record == nullptr) Throw<NullReferenceException>();
        return *record;
    }

    Ref<IAstarGraph<N>> terrain_;
    std::vector<std::unique_ptr<ITempMapNode>> records_;
    std::unique_ptr<IOpenList> openList_;
    std::unique_ptr<IOpenList> closeList_;
    int areaCount_ = 0;
};

}  // namespace Varnis::Astar
