/*
 * Divides the walkable layers of a terrain into rectangular spaces, links the spaces that touch,
 * and finds ways over that graph. Build makes the nodes from the generator's spaces, points the
 * layers at them through MapNode and then links them; Load restores the same state from a stream,
 * in that same order, because links are found and checked through MapNode. FindWay first tries a
 * straight line with IsStraight, and otherwise searches the graph and lets Optimize turn the row
 * of spaces into positions on the ground. Nodes and links lie in two arrays of the graph, and
 * layers, links and spans point into them, so neither array may be reallocated once it is in use.
 */
#include "framework/voxel/paths/SpaceAstar.h"

#include <algorithm>
#include <cstdlib>
#include <functional>
#include <utility>

#include "base/geometry/shapes/ShapeTests.h"
#include "framework/voxel/paths/SpaceAstarGenerator.h"
#include "framework/voxel/terrain/VoxelStream.h"

namespace Varnis::Voxel::Data::PathFinder {

using Geometry::BoundingBox;
using Geometry::Vector2;
using Geometry::Vector3;

namespace {

// Whether a straight way leads from `srcP` on the layer `src` to `dstP` on `dst`, for bodies with any stride.
// It has to follow the links from layer to layer; where it passes close to a corner, it needs them on both
// sides.
bool IsStraight(const VoxelLayer& src, const Vector2& srcP, const VoxelLayer& dst, const Vector2& dstP) {
    // Tracks the crossing of cell borders along one axis, with places given as shares of the whole
    // way from 0 to 1. With cells of size 1 and a way from X 0.5 to 2.5, Left is 2, Next is 0.25
    // and Across is 0.5, so the borders are crossed at 0.25 and 0.75.
    struct Axis {
        Axis(int cell, int lastCell, float from, float to, float size)
            : Step(lastCell > cell ? 1 : -1), Left(std::abs(lastCell - cell)) {
            const float border = static_cast<float>(lastCell > cell ? cell + 1 : cell) * size;
            // If both ends have the same coordinate this divides by zero, but Left is then 0 and
            // the loop does not use Next.
            Next = (border - from) / (to - from);
            Across = size / std::abs(to - from);
        }
        int Step;
        int Left;      // borders that are still to be crossed
        float Next;    // the share of the way at which the next border lies
        float Across;  // the share of the way that one cell takes
    };
    const float size = src.OwnerCell().Terrain().GridCellSize();
    Axis x(src.X(), dst.X(), srcP.X, dstP.X, size), y(src.Y(), dst.Y(), srcP.Y, dstP.Y, size);
    // A quarter of a cell, as a share of the way, so that it can be compared with the differences
    // between crossings.
    const float close = size / 4 / Vector2::Distance(srcP, dstP);

    const VoxelLayer* current = &src;
    const VoxelLayer* before = nullptr;
    bool cameOverX = false;
    float entered = 0;
    while (x.Left > 0 || y.Left > 0) {
        // Takes the axis whose border comes first. Once an axis has no borders left, the other one
        // is used whatever its Next says. On a tie Y goes first.
        const bool isX = y.Left == 0 || (x.Left > 0 && x.Next < y.Next);
        Axis& axis = isX ? x : y;
        const int ox = isX ? axis.Step : 0, oy = isX ? 0 : axis.Step;
        const VoxelLayer* const next = current->GetNextNode(ox, oy);
        // A layer on which one must not walk belongs to no space.
        if (next == nullptr || next->MapNode == nullptr) return false;
        // A change of axis means that the way cuts round a corner, from `before` through `current`
        // to `next`. The layer before the turn must then also be linked diagonally to the one
        // after it.
        if (before != nullptr && cameOverX != isX) {
            if (before->GetNextNode(x.Step, y.Step) != next) return false;
            const VoxelLayer* const beside = before->GetNextNode(ox, oy);
            // The way stays in `current` from `entered` to `axis.Next`. If that stretch is shorter
            // than a quarter of a cell, the way nearly touches the corner, so the cell on its
            // other side must lead to the same layer too.
            const bool isClose = axis.Next - entered < close;
            if (isClose && (beside == nullptr || beside->GetNextNode(x.Step - ox, y.Step - oy) != next))
                return false;
        }
        entered = axis.Next;
        axis.Next += axis.Across;
        --axis.Left;
        cameOverX = isX;
        before = std::exchange(current, next);
    }
    // The right cell has been reached, but a cell can have several layers, so the links may have
    // led to one above or below `dst`.
    return current == &dst;
}

bool LeadsOverCorner(const SpaceMapNode::Link& link) {
    return link.thisLink->X() != link.nextLink->X() && link.thisLink->Y() != link.nextLink->Y();
}

// Leads a way through the links between its spaces, from `srcP` on the layer `src` to `dstP` on `dst`.
void Optimize(SpaceWayPoint& head, const VoxelLayer& src, const Vector3& srcP, const VoxelLayer& dst,
              const Vector3& dstP, SpaceMapNode& target) {
    const auto insertBehind = [](SpaceWayPoint& point, const Vector3& position) -> SpaceWayPoint& {
        // The new point gets the space of the point it follows, so that links can still be looked
        // up from it by Node.
        const auto inserted = MakeRef<SpaceWayPoint>(*point.Node);
        inserted->SetPosition(position);
        point.InsertNext(inserted);
        return *inserted;
    };
    head.SetPosition(srcP);
    if (!head.Next()) return;
    if (head.Next()->Node == head.Node) return head.Next()->SetPosition(dstP);

    // Each space in between is entered at one link and left at the next one.
    SpaceWayPoint* before = &head;
    // A way over the spaces A, B, C becomes A, entry of B, exit of B, C. `point` moves on to the
    // inserted exit; otherwise the next round would take that exit for another space.
    for (SpaceWayPoint* point = head.Next().Get(); point->Next(); point = point->Next().Get()) {
        if (const auto* const link = before->Node->FindLink(*point->Node))
            point->SetPosition(link->nextLink->UpwardCenterPos());
        if (const auto* const link = point->Node->FindLink(*point->Next()->Node))
            point = &insertBehind(*point, link->thisLink->UpwardCenterPos());
        before = point;
    }
    // The sides of a cell can be crossed from anywhere in it, but a corner only from its middle.
    const auto* const exit = head.Node->FindLink(*head.Next()->Node);
    // This is done after the loop, because the loop takes the point behind the head for the next
    // space. The extra point is needed if the link starts on another layer than `src`, or crosses
    // a corner.
    if (exit != nullptr && (exit->thisLink != &src || LeadsOverCorner(*exit)))
        insertBehind(head, exit->thisLink->UpwardCenterPos());

    SpaceWayPoint& tail = head.Tail();
    // If the way ends in another space than the target, `dstP` is not added to it.
    if (tail.Node != &target) return;
    if (const auto* const entry = tail.Prev()->Node->FindLink(target))
        tail.SetPosition(
            entry->nextLink == &dst && !LeadsOverCorner(*entry) ? dstP : entry->nextLink->UpwardCenterPos());
    // The tail stands at `dstP` already if the last space is entered over a side and right on
    // `dst`. Otherwise the last stretch runs within the target space, from the entry to `dstP`.
    if (tail.Position() != dstP) insertBehind(tail, dstP);
}

}  // namespace

// ---- Spaces

const SpaceMapNode::Link* SpaceMapNode::FindLink(const SpaceMapNode& next) const noexcept {
    const auto found = std::ranges::find(links_, &next, &Link::next);
    return found != links_.end() ? &*found : nullptr;
}

// The visit ends as soon as the action returns true, and the result tells whether that happened.
bool SpaceMapNode::ForEachNext(VisitorRef<IMapNode&> action) const {
    return std::ranges::any_of(links_, [&](const Link& link) { return action(*link.next); });
}

void SpaceMapNode::ForEachNextLinks(
    VisitorRef<const IVoxelMapNode&, const VoxelLayer&, const VoxelLayer&> action) const {
    for (const Link& link : links_)
        if (action(*link.next, *link.thisLink, *link.nextLink)) return;
}

SpaceSceneGraph::~SpaceSceneGraph() {
    terrain_->ForEachLayers([this](VoxelLayer& layer) {
        // Layers that a newer graph has taken over fail this test and keep their MapNode. The
        // others must be cleared before nodes_ goes away, or they would point to freed nodes.
        if (GetMapNode(layer) != nullptr) layer.MapNode = nullptr;
    });
}

void SpaceSceneGraph::ForEachNodes(VisitorRef<SpaceMapNode&> action) const {
    for (const SpaceMapNode& node : nodes_)
        if (action(const_cast<SpaceMapNode&>(node))) return;
}

SpaceMapNode* SpaceSceneGraph::GetMapNode(const VoxelLayer& layer) const noexcept {
    // Only graphs of this kind set MapNode.
    auto* const node = static_cast<SpaceMapNode*>(layer.MapNode);
    // MapNode may point into the array of another graph, and the built-in `<` gives no dependable
    // order for pointers into different arrays, while std::less does. With no nodes at all, both
    // bounds are the same and nothing passes.
    const std::less<const SpaceMapNode*> less;
    const SpaceMapNode* const begin = nodes_.data();
    return less(node, begin) || !less(node, begin + nodes_.size()) ? nullptr : node;
}

void SpaceSceneGraph::SetMapNode(VoxelLayer& layer, int node) {
    // The number can come straight from a stream, so it is checked before it is used as an index.
    // The range test looks at X and Y, not at the height of the layer.
    if (node < 0 || node >= TotalNodeCount() ||
        !nodes_[static_cast<std::size_t>(node)].Range().Contains(layer.X(), layer.Y()))
        throw InvalidDataException("A layer does not lie in its space.");
    layer.MapNode = &nodes_[static_cast<std::size_t>(node)];
}

bool SpaceSceneGraph::LeadsRound(const VoxelLayer& from, const VoxelLayer& to) const {
    const int ox = to.X() - from.X(), oy = to.Y() - from.Y();
    // Goes first to the cell at the offset (x, y) and from there by what remains of the offset.
    // From (3, 3) to (4, 4) the two detours lead over (4, 3) and (3, 4). A cell beside the corner
    // counts only if its layer has a space in this graph.
    const auto leadsOver = [&](int x, int y) {
        const VoxelLayer* const beside = from.GetNextNode(x, y);
        return beside != nullptr && GetMapNode(*beside) != nullptr &&
               beside->GetNextNode(ox - x, oy - y) == &to;
    };
    return leadsOver(ox, 0) || leadsOver(0, oy);
}

void SpaceSceneGraph::LinkNodes(Concurrent::IRangeValue* progress) {
    std::vector<std::size_t> ends;
    // For each other node, where the link from the current node to it stands in links_, plus 1. 0 if there is
    // none.
    std::vector<std::size_t> places(nodes_.size());
    std::vector<float> distances;
    // Two passes are made for each node, first over the sides of the cells and then over the
    // corners. At most one link is kept for each pair of node and neighbour.
    for (SpaceMapNode& node : nodes_) {
        const std::size_t begin = links_.size();
        // Links before this place are settled.
        std::size_t open = begin;
        distances.clear();
        const auto consider = [&](VoxelLayer& layer, VoxelLayer& next) {
            SpaceMapNode* const other = GetMapNode(next);
            if (other == nullptr || other == &node) return;
            std::size_t& place = places[static_cast<std::size_t>(other - nodes_.data())];
            // If links_ held 10 links before this node and the side pass added two, their places
            // are 11 and 12 and `open` becomes 12. The corner pass then leaves both alone, while a
            // new neighbour gets place 13 and can still be improved.
            if (place != 0 && place <= open) return;
            const float distance = Vector3::DistanceSquared(layer.UpwardCenterPos(), other->position_);
            if (place == 0) {
                links_.push_back({other, &layer, &next});
                distances.push_back(distance);
                place = links_.size();
            } else if (distance < distances[place - 1 - begin]) {
                // Keeps the link that is nearest to the centre of the other space.
                links_[place - 1] = {other, &layer, &next};
                distances[place - 1 - begin] = distance;
            }
        };
        const Array2D<VoxelLayer*> plane =
            terrain_->GetVoxelLayersPlane(node.Root(), node.XCount(), node.YCount());
        for (VoxelLayer* const layer : plane)
            layer->ForEachNextCrossNodes([&](VoxelLayer& next) { consider(*layer, next); });
        // A link over a corner only counts if none leads over a side, or round the corner.
        open = links_.size();
        for (VoxelLayer* const layer : plane)
            layer->ForEachNextNodes([&](VoxelLayer& next) {
                if (GetMapNode(next) != &node && !LeadsRound(*layer, next)) consider(*layer, next);
            });
        // Clears just the entries that this node has set, which spares a run over all nodes each
        // time.
        for (std::size_t i = begin; i < links_.size(); ++i)
            places[static_cast<std::size_t>(links_[i].next - nodes_.data())] = 0;
        ends.push_back(links_.size());
        if (progress != nullptr) progress->Add(1);
    }
    // The spans are handed out at the end, since links_ may move in memory while it grows.
    SetLinks(ends);
}

void SpaceSceneGraph::LoadLinks(IO::InputStream& input) {
    const auto read = [&] {
        // X and Y are read in statements of their own because C++ does not fix the order in which
        // arguments are evaluated. Just one read may stand in the call below.
        const int x = input.GetS16();
        const int y = input.GetS16();
        return terrain_->GetVoxelLayer(x, y, input.GetS16());
    };
    const auto nodeOf = [this](const VoxelLayer* layer) {
        return layer != nullptr ? GetMapNode(*layer) : nullptr;
    };
    std::vector<std::size_t> ends;
    for (const SpaceMapNode& node : nodes_) {
        const int count = input.GetS32();
        for (int i = 0; i < count; ++i) {
            // The neighbour is stored as its root layer and found again through MapNode, so
            // SetMapNode must have run for the layers before.
            SpaceMapNode* const next = nodeOf(read());
            VoxelLayer* const thisLink = read();
            VoxelLayer* const nextLink = read();
            if (next == nullptr || nodeOf(thisLink) != &node || nodeOf(nextLink) != next)
                throw InvalidDataException("A space is linked to one that is not there.");
            links_.push_back({next, thisLink, nextLink});
        }
        ends.push_back(links_.size());
    }
    SetLinks(ends);
}

void SpaceSceneGraph::SetLinks(std::span<const std::size_t> ends) {
    // This may move the links, so it has to come before the spans are taken. links_ must not
    // change afterwards.
    links_.shrink_to_fit();
    std::size_t begin = 0;
    // With `ends` of 3 and 5, the first node gets the links 0 to 2 and the second one 3 and 4.
    // `begin` takes the old end just before `i` moves on.
    for (std::size_t i = 0; i < nodes_.size(); begin = ends[i++])
        nodes_[i].links_ = std::span<const SpaceMapNode::Link>(links_).subspan(begin, ends[i] - begin);
}

// ---- The path finder

SpaceAstar::SpaceAstar(Ref<VoxelTerrain3D> terrain, Concurrent::IRangeValue* progress)
    : TerrainAstar(std::move(terrain)) {
    // Build has to come first, as it creates the graph that the calls below use.
    Build(progress);
    InitGraph(graph_);
    if (progress != nullptr) progress->Reset(graph_->TotalNodeCount());
    InitCloseArea(*graph_, progress);
    SetIsGZip(terrain_->IsGZip());
}

void SpaceAstar::Build(Concurrent::IRangeValue* progress) {
    const SpaceAstarGenerator generator(*terrain_, progress);
    std::vector<SpaceMapNode::Seed> seeds;
    // Maps the generator's number of a space to the index of its node, or -1 until a layer of that
    // space is met. This puts the nodes in the order of ForEachLayers.
    std::vector<int> nodeOf(generator.Spaces().size(), -1);
    const float size = terrain_->GridCellSize();
    terrain_->ForEachLayers([&](const VoxelLayer& layer) {
        const int space = generator.GetSpace(layer);
        if (space < 0 || nodeOf[static_cast<std::size_t>(space)] >= 0) return;
        nodeOf[static_cast<std::size_t>(space)] = static_cast<int>(seeds.size());
        const auto& [root, xcount, ycount] = generator.Spaces()[static_cast<std::size_t>(space)];
        // The middle of the rectangle along one axis: a start of 4 and a count of 3 with cells of
        // size 1 give 4 + 1.5 = 5.5.
        const auto center = [size](int start, int count) {
            return size * static_cast<float>(start) + size * static_cast<float>(count) * 0.5F;
        };
        const float height = generator.LayerAt(space, xcount / 2, ycount / 2).Upward();
        const Vector3 position(center(root->X(), xcount), center(root->Y(), ycount), height);
        seeds.push_back({root, xcount, ycount, position, 0, 1});
    });
    graph_ = MakeRef<SpaceSceneGraph>(terrain_, seeds);
    // A second run over the layers is needed because MapNode points into the finished node array,
    // which is built from the complete list of seeds.
    terrain_->ForEachLayers([&](VoxelLayer& layer) {
        const int space = generator.GetSpace(layer);
        if (space >= 0) graph_->SetMapNode(layer, nodeOf[static_cast<std::size_t>(space)]);
    });
    if (progress != nullptr) progress->Reset(graph_->TotalNodeCount());
    graph_->LinkNodes(progress);
}

SpaceAstar::SpaceAstar(Ref<VoxelTerrain3D> terrain, IO::InputStream& inputP)
    : TerrainAstar(std::move(terrain)) {
    // InitCloseArea is not called here, unlike after Build, because the area of each space is read
    // from the stream.
    VoxelStream::Load(inputP, FILE_HEAD, flags_, [this](IO::InputStream& body) { Load(body); });
    InitGraph(graph_);
}

void SpaceAstar::Load(IO::InputStream& input) {
    std::vector<SpaceMapNode::Seed> seeds;
    const int count = input.GetS32();
    for (int i = 0; i < count; ++i) {
        SpaceMapNode::Seed seed{};
        const int x = input.GetS16();
        const int y = input.GetS16();
        seed.root = terrain_->GetVoxelLayer(x, y, input.GetS16());
        seed.xcount = input.GetS16();
        seed.ycount = input.GetS16();
        seed.position = input.GetStruct<Vector3>();
        seed.area = input.GetS32();
        seed.weight = input.GetF32();
        // The root is checked before the graph is made, because the node binds a reference to it.
        // The sums keep the rectangle within the terrain: with an XCount of 64, a space at X 60
        // may be at most 4 cells wide.
        if (seed.root == nullptr || seed.xcount < 1 || seed.ycount < 1 ||
            x + seed.xcount > terrain_->XCount() || y + seed.ycount > terrain_->YCount())
            throw InvalidDataException("A space does not lie in its terrain.");
        seeds.push_back(seed);
    }
    graph_ = MakeRef<SpaceSceneGraph>(terrain_, seeds);
    // The stream has one flag for each layer and no coordinates, so the terrain must yield its
    // layers in the same order as when it was saved.
    terrain_->ForEachLayers([&](VoxelLayer& layer) {
        if (input.GetBool()) graph_->SetMapNode(layer, input.GetS32());
    });
    graph_->LoadLinks(input);
}

void SpaceAstar::Save(IO::OutputStream& outputP) const {
    VoxelStream::Save(outputP, FILE_HEAD, flags_, [this](IO::OutputStream& body) { SaveBody(body); });
}

// Writes the nodes, then the space of each layer, then the links. Load reads these parts in the
// same order and with the same widths, so the two must be changed together.
void SpaceAstar::SaveBody(IO::OutputStream& output) const {
    const auto write = [&](const VoxelLayer& layer) {
        output.PutS16(static_cast<std::int16_t>(layer.X()));
        output.PutS16(static_cast<std::int16_t>(layer.Y()));
        output.PutS16(static_cast<std::int16_t>(layer.Layer()));
    };
    output.PutS32(graph_->TotalNodeCount());
    const SpaceMapNode* first = nullptr;
    graph_->ForEachNodes([&](const SpaceMapNode& node) {
        if (first == nullptr) first = &node;
        write(node.root_);
        output.PutS16(node.xcount_);
        output.PutS16(node.ycount_);
        output.PutStruct(node.position_);
        output.PutS32(node.area_);
        output.PutF32(node.weight_);
    });
    terrain_->ForEachLayers([&](const VoxelLayer& layer) {
        const SpaceMapNode* const node = graph_->GetMapNode(layer);
        output.PutBool(node != nullptr);
        // The index is the distance from the first node, which works because ForEachNodes runs
        // through one contiguous array from its start.
        if (node != nullptr) output.PutS32(static_cast<std::int32_t>(node - first));
    });
    graph_->ForEachNodes([&](const SpaceMapNode& node) {
        output.PutS32(node.NextCount());
        for (const SpaceMapNode::Link& link : node.links_) {
            write(link.next->root_);
            write(*link.thisLink);
            write(*link.nextLink);
        }
    });
}

void SpaceAstar::CombineMesh(const Geometry::Triangles& trangles, float weight) {
    // Weights from an earlier call are dropped, so meshes do not add up over several calls.
    graph_->ForEachNodes([](SpaceMapNode& node) { node.weight_ = 1; });
    trangles.ForEachTrangles([&](const Geometry::Triangle& triangle) {
        const BoundingBox box = triangle.AABB();
        terrain_->ForEachCellsRectF(box.Min.X, box.Min.Y, box.Max.X, box.Max.Y, [&](const VoxelCell& cell) {
            for (const VoxelLayer& layer : cell.Layers()) {
                SpaceMapNode* const node = graph_->GetMapNode(layer);
                const BoundingBox space = layer.GetFullBoundingBox();
                // The cheap box test comes before the exact one. A single layer that is hit sets
                // the weight of its whole space. As costs are divided by the weight, 2 halves the
                // cost of a space and 0.5 doubles it.
                if (node != nullptr && space.Intersects(box) &&
                    CMath::IntersectRectTriangle(space.Min, space.Max, triangle.A, triangle.B, triangle.C))
                    node->weight_ = weight;
            }
        });
    });
}

Ref<SpaceWayPoint> SpaceAstar::FindWay(const Place& from, const Place& to, const FindPathParams* args) {
    // A short way is tried without a search.
    const auto squares = [](const SpaceMapNode& node) {
        return node.XCount() * node.XCount() + node.YCount() * node.YCount();
    };
    const auto isStraight = [&] {
        const int distance = TruncateTo<int>(Vector2::DistanceSquared(from.position, to.position));
        // Limits how long a line is worth testing. For spaces of 6 by 8 and 3 by 4 cells the limit
        // is 100 + 25 = 125, so a distance of 10 is tried (100) and one of 12 is not (144).
        return distance <= squares(from.node) + squares(to.node) &&
               IsStraight(from.layer, from.position, to.layer, to.position);
    };
    // Within one space no test is needed, as one can walk anywhere in it. Either way the result
    // has just two points, the start and the end.
    if (&from.node == &to.node || isStraight()) {
        const Ref<SpaceWayPoint> head = GenWayPoint(from.node);
        head->SetPosition(from.position);
        head->LinkNext(GenWayPoint(to.node));
        head->Next()->SetPosition(to.position);
        return head;
    }
    const Ref<SpaceWayPoint> head = FindPath(from.node, to.node, args);
    // If the search finds nothing, the null result goes back to the caller as it is.
    if (head) Optimize(*head, from.layer, from.position, to.layer, to.position, to.node);
    return head;
}

}  // namespace Varnis::Voxel::Data::PathFinder
