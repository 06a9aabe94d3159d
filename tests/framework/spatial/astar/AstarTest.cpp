#include <algorithm>
#include <gtest/gtest.h>
#include <limits>
#include <memory>
#include <random>
#include <stdexcept>
#include <string>
#include <vector>

#include "framework/spatial/astar/Astar.h"
#include "framework/spatial/astar/FastTempMapNode.h"
#include "tests/framework/core/base/ErrorOf.h"

namespace Varnis::Astar {
namespace {

constexpr float Nan = std::numeric_limits<float>::quiet_NaN();
constexpr float Infinite = std::numeric_limits<float>::infinity();

class Node : public IMapNode {
public:
    struct Link {
        Node* next;
        float cost;
    };

    explicit Node(int name) : Name(name) {}

    int CloseAreaIndex() const override { return area_; }
    void SetCloseAreaIndex(int index) override { area_ = index; }
    Value Tag() const override { return {}; }
    void SetTag(Value) override {}
    int NextCount() const override { return static_cast<int>(Links.size()); }
    bool ForEachNext(VisitorRef<IMapNode&> action) const override {
        ++Expansions;
        return std::any_of(Links.begin(), Links.end(), [&](const Link& link) { return action(*link.next); });
    }
    bool TestCross(const IMapNode& other) const override {
        return std::find(Closed.begin(), Closed.end(), &other) == Closed.end();
    }
    float GetFatherG(const IMapNode& father) const override {
        if (Breaks) throw std::runtime_error("broken node");
        for (const Link& link : static_cast<const Node&>(father).Links)
            if (link.next == this) return link.cost;
        return 0;
    }
    float GetTargetH(const IMapNode&) const override { return Estimate; }
    void Dispose() override { Links.clear(); }

    const int Name;
    std::vector<Link> Links;
    // Nodes from which this one cannot be entered.
    std::vector<const IMapNode*> Closed;
    float Estimate = 0;
    bool Breaks = false;
    mutable int Expansions = 0;
    ITempMapNode* Record = nullptr;

private:
    int area_ = 0;
};

struct Graph : IAstarGraph<Node> {
    explicit Graph(int count) {
        for (int i = 0; i < count; ++i) Nodes.push_back(std::make_unique<Node>(i));
    }
    int TotalNodeCount() const override { return static_cast<int>(Nodes.size()); }
    void ForEachNodes(VisitorRef<Node&> action) const override {
        for (const auto& node : Nodes) action(*node);
    }
    void Dispose() override {
        ForEachNodes([](Node& node) { node.Dispose(); });
    }

    void Link(int from, int to, float cost = 1) { Nodes[from]->Links.push_back({Nodes[to].get(), cost}); }
    void LinkBoth(int a, int b, float cost = 1) {
        Link(a, b, cost);
        Link(b, a, cost);
    }

    std::vector<std::unique_ptr<Node>> Nodes;
};

struct Step : IWayPoint<Node, Step> {
    using IWayPoint::IWayPoint;
    bool PosEquals(const Step& w) const override { return Node == w.Node; }
};

// Returns the names along a path. Checks that the path is the same when it is followed backwards.
std::string NamesOf(const Ref<Step>& head) {
    if (!head) return "none";
    std::string names;
    for (const Step& step : *head) names += (names.empty() ? "" : " ") + std::to_string(step.Node->Name);
    std::string back;
    for (Ref<Step> step = head->Tail().shared_from_this(); step; step = step->Prev())
        back = std::to_string(step->Node->Name) + (back.empty() ? "" : " ") + back;
    EXPECT_EQ(back, names);
    return names;
}

class Search : public Astar<Node, Step> {
public:
    explicit Search(Ref<Graph> graph, bool isFast = false) : graph_(std::move(graph)), isFast_(isFast) {
        InitGraph(graph_);
    }

    Ref<Step> GenWayPoint(Node& node) override { return MakeRef<Step>(node); }
    Ref<Step> Find(int from, int to, const FindPathParams* args = nullptr) {
        return FindPath(*graph_->Nodes[from], *graph_->Nodes[to], args);
    }
    std::string Way(int from, int to, const FindPathParams* args = nullptr) {
        return NamesOf(Find(from, to, args));
    }
    std::vector<int> Label(Concurrent::IRangeValue* progress = nullptr) {
        return InitCloseArea(*graph_, progress).ToArray();
    }

protected:
    void SetTempNode(IMapNode& node, ITempMapNode& temp) override { static_cast<Node&>(node).Record = &temp; }
    ITempMapNode* GetTempNode(const IMapNode& node) const override {
        return static_cast<const Node&>(node).Record;
    }
    std::unique_ptr<IOpenList> GenOpenList() const override {
        if (isFast_) return std::make_unique<FastTempMapNode::FastOpenList>();
        return Astar::GenOpenList();
    }

private:
    Ref<Graph> graph_;
    bool isFast_;
};

TEST(Astar, FindsTheCheapestWays) {
    constexpr int count = 40;
    std::mt19937 random(1);
    for (int round = 0; round < 50; ++round) {
        const Ref<Graph> graph = MakeRef<Graph>(count);
        std::vector<std::vector<float>> costs(count, std::vector<float>(count, Infinite));
        for (int i = 0; i < count; ++i) costs[i][i] = 0;
        for (int i = 0; i < 100; ++i) {
            const int from = static_cast<int>(random() % count);
            const int to = static_cast<int>(random() % count);
            if (costs[from][to] != Infinite) continue;
            costs[from][to] = static_cast<float>(random() % 9 + 1);
            graph->Link(from, to, costs[from][to]);
        }
        for (int over = 0; over < count; ++over)
            for (int a = 0; a < count; ++a)
                for (int b = 0; b < count; ++b)
                    costs[a][b] = std::min(costs[a][b], costs[a][over] + costs[over][b]);

        Search search(graph);
        for (int target = 0; target < count; ++target) {
            // Estimates must never be higher than the real cost.
            for (int i = 0; i < count; ++i)
                graph->Nodes[i]->Estimate = std::min(costs[i][target], 50.0F) * 0.5F;
            const Ref<Step> way = search.Find(0, target);
            float cost = 0;
            for (const Step& step : *way)
                if (const Ref<Step> before = step.Prev()) cost += step.Node->GetFatherG(*before->Node);
            if (costs[0][target] == Infinite) {
                EXPECT_NE(way->Tail().Node->Name, target);
            } else {
                EXPECT_EQ(way->Tail().Node->Name, target);
                EXPECT_EQ(cost, costs[0][target]);
            }
        }
    }
}

// Nodes 0 to 4 in a row, and node 5 without links.
Ref<Graph> Row() {
    Ref<Graph> graph = MakeRef<Graph>(6);
    for (int i = 0; i < 4; ++i) graph->LinkBoth(i, i + 1);
    return graph;
}

TEST(Astar, EndsWhereItCannotGoOn) {
    const Ref<Graph> graph = Row();
    Search search(graph);
    EXPECT_EQ(search.Way(0, 4), "0 1 2 3 4");
    EXPECT_EQ(search.Way(4, 1), "4 3 2 1");
    EXPECT_EQ(search.Way(2, 2), "2");
    // Without a path to the target, the result leads to the node that was examined last.
    EXPECT_EQ(search.Way(0, 5), "0 1 2 3 4");
    for (const auto& [limit, way] : {std::pair{-1, "0"}, {0, "0 1"}, {1, "0 1 2"}, {10000, "0 1 2 3 4"}}) {
        const FindPathParams params{.StepLimit = limit, .TestCross = {}};
        EXPECT_EQ(search.Way(0, 4, &params), way) << limit;
    }

    graph->Nodes[3]->Closed = {graph->Nodes[2].get()};
    EXPECT_EQ(search.Way(0, 4), "0 1 2");
    EXPECT_EQ(search.Way(4, 0), "4 3 2 1 0");
    const FindPathParams params{.TestCross = [](const IMapNode& next, const IMapNode& current) {
        return !(static_cast<const Node&>(next).Name == 1 && static_cast<const Node&>(current).Name == 2);
    }};
    EXPECT_EQ(search.Way(4, 0, &params), "4 3 2");

    EXPECT_EQ(search.Label(), (std::vector<int>{0, 5, 1}));
    EXPECT_EQ(search.CloseAreaCount(), 2);
    EXPECT_EQ(search.Way(0, 5), "none");
}

TEST(Astar, ASearchLeavesNothingBehind) {
    for (const bool isFast : {false, true}) {
        const Ref<Graph> graph = Row();
        Search search(graph, isFast);
        // A link from a node to itself. Its cost must not add up from search to search.
        graph->Link(0, 0, 1e30F);
        for (int i = 0; i < 3; ++i) {
            EXPECT_EQ(search.Way(0, 4), "0 1 2 3 4");
            EXPECT_EQ(graph->Nodes[0]->Record->G, 1e30F);
        }
        graph->Nodes[2]->Breaks = true;
        EXPECT_EQ(ErrorOf([&] { search.Way(0, 4); }), "broken node");
        graph->Nodes[2]->Breaks = false;
        EXPECT_EQ(search.Way(0, 4), "0 1 2 3 4");
    }
}

TEST(Astar, NodesWithoutAUsableCostAreNeverTaken) {
    for (const bool isFast : {false, true}) {
        for (const float odd : {Nan, Infinite, std::numeric_limits<float>::max()}) {
            const Ref<Graph> graph = Row();
            Search search(graph, isFast);
            graph->Nodes[2]->Estimate = odd;
            EXPECT_EQ(search.Way(0, 4), "0 1") << odd;
            // The other nodes are still taken in the order of their costs.
            graph->LinkBoth(1, 5, 7);
            graph->LinkBoth(5, 4, 7);
            EXPECT_EQ(search.Way(0, 4), "0 1 5 4") << odd;
            EXPECT_EQ(search.Way(2, 0), "2") << odd;
            graph->Nodes[2]->Estimate = 0;
            EXPECT_EQ(search.Way(0, 4), "0 1 2 3 4") << odd;
        }
    }
}

TEST(Astar, LabelsAreas) {
    EXPECT_EQ(Search(MakeRef<Graph>(0)).Label(), std::vector<int>{});
    EXPECT_EQ(Search(MakeRef<Graph>(3)).Label(), (std::vector<int>{0, 1, 1, 1}));

    // A recursion over so many nodes would overflow the stack.
    constexpr int count = 100'000;
    const Ref<Graph> graph = MakeRef<Graph>(count);
    for (int i = 0; i + 2 < count; ++i) graph->LinkBoth(i, i + 2);
    Search search(graph);
    Concurrent::AtomicRangeValue progress(0, 0, count * 2);
    EXPECT_EQ(search.Label(&progress), (std::vector<int>{0, count / 2, count / 2}));
    EXPECT_EQ(progress.Value(), count);
    EXPECT_EQ(graph->Nodes[count - 1]->CloseAreaIndex(), 2);
}

TEST(Astar, DisposesItsGraphOnce) {
    const Ref<Graph> graph = Row();
    Search search(graph);
    search.Way(0, 4);
    search.Dispose();
    search.Dispose();
    EXPECT_EQ(graph->Nodes[1]->NextCount(), 0);
    EXPECT_EQ(graph->Nodes[1]->Record->Father, nullptr);
    EXPECT_THROW(search.TotalNodeCount(), NullReferenceException);
}

// Makes records with a given priority for an open list.
class OpenListTest : public testing::Test {
protected:
    ITempMapNode& Record(IOpenList& list, float f) {
        records_.push_back(list.GenTempNode(node_));
        records_.back()->F = f;
        return *records_.back();
    }

    Node node_{0};
    std::vector<std::unique_ptr<ITempMapNode>> records_;
};

TEST_F(OpenListTest, AmongEqualsTheFirstOneLeavesFirst) {
    constexpr float values[] = {1, 2, 3, -1, 0, -0.0F, -Infinite, Nan, Infinite, 3.4028235e38F};
    LinkTempMapNode::TempMapNodeList list;
    std::vector<ITempMapNode*> waiting;
    std::mt19937 random(1);
    int taken = 0;
    for (int i = 0; i < 20'000; ++i) {
        const float f = values[random() % std::size(values)];
        if (random() % 2 == 0) {
            waiting.push_back(&Record(list, f));
            list.Push(*waiting.back());
        } else if (!waiting.empty() && random() % 2 == 0) {
            ITempMapNode& changed = *waiting[random() % waiting.size()];
            changed.F = f;
            list.ReSort(changed);
        } else {
            auto best = waiting.end();
            float least = std::numeric_limits<float>::max();
            for (auto each = waiting.begin(); each != waiting.end(); ++each)
                if ((*each)->F < least) least = (*(best = each))->F;
            ITempMapNode* const popped = list.Pop();
            ASSERT_EQ(popped, best == waiting.end() ? nullptr : *best);
            if (popped == nullptr) continue;
            waiting.erase(best);
            EXPECT_FALSE(list.Contains(*popped));
            ++taken;
        }
        ASSERT_EQ(list.IsEmpty(), waiting.empty());
    }
    EXPECT_GT(taken, 1000);
}

TEST_F(OpenListTest, TheFastListIsAPlainHeap) {
    FastTempMapNode::FastOpenList list;
    std::vector<ITempMapNode*> pushed;
    for (const float f : {2, 1, 1, 2, 1}) {
        pushed.push_back(&Record(list, f));
        list.Push(*pushed.back());
    }
    std::string order;
    while (!list.IsEmpty())
        order += std::to_string(std::find(pushed.begin(), pushed.end(), list.Pop()) - pushed.begin());
    EXPECT_EQ(order, "14230");
}

TEST_F(OpenListTest, ARecordIsInOneListAtATime) {
    LinkTempMapNode::TempMapNodeList list, other;
    ITempMapNode& record = Record(list, 1);
    list.Push(record);
    EXPECT_EQ(ErrorOf([&] { other.Push(record); }), "Node is already in a List !");
    record.Dispose();
    EXPECT_EQ(ErrorOf([&] { list.Pop(); }), "Node is not contains in this list !");
    list.Clear();
    EXPECT_EQ(list.Pop(), nullptr);
    other.Push(record);
    EXPECT_TRUE(other.Contains(record));
}

class WayPointTest : public testing::Test {
protected:
    Ref<Step> Way(const std::vector<int>& names) {
        Ref<Step> head;
        for (auto name = names.rbegin(); name != names.rend(); ++name) {
            const Ref<Step> step = MakeRef<Step>(*graph_.Nodes[*name]);
            step->LinkNext(head);
            head = step;
        }
        return head;
    }

    Graph graph_{5};
};

TEST_F(WayPointTest, AWayCanBePutIntoAnother) {
    const Ref<Step> way = Way({0, 1});
    way->InsertNext(Way({2, 3}));
    EXPECT_EQ(NamesOf(way), "0 2 3 1");
    way->Tail().InsertNext(Way({4}));
    EXPECT_EQ(NamesOf(way), "0 2 3 1 4");
    EXPECT_THROW(way->InsertNext(nullptr), NullReferenceException);
    EXPECT_EQ(way->ToArray().Count(), 5);
    EXPECT_EQ(way->ToArray()[4].Get(), &way->Tail());
    EXPECT_EQ(way->NextWayPoint().Get(), way->Next().Get());

    way->Next()->LinkNext(nullptr);
    EXPECT_EQ(NamesOf(way), "0 2");
    auto steps = way->GetEnumerator();
    for (int round = 0; round < 2; ++round) {
        EXPECT_TRUE(steps.MoveNext());
        EXPECT_EQ(steps.Current(), way.Get());
        EXPECT_TRUE(steps.MoveNext());
        EXPECT_FALSE(steps.MoveNext());
    }
}

TEST_F(WayPointTest, ALongWayDiesStepByStep) {
    Ref<Step> way = Way(std::vector<int>(100'000, 1));
    Ref<Step> middle = way;
    for (int i = 0; i < 1000; ++i) middle = middle->Next();
    ASSERT_TRUE(middle->Prev());
    way = nullptr;
    EXPECT_FALSE(middle->Prev());
    EXPECT_EQ(middle->ToArray().Count(), 99'000);
    middle->Dispose();
    EXPECT_EQ(middle->Node, nullptr);
    EXPECT_FALSE(middle->Next());
}

}  // namespace
}  // namespace Varnis::Astar
