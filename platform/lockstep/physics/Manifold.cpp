#include "platform/lockstep/physics/Manifold.h"

#include <algorithm>
#include <cstdlib>

#include "platform/lockstep/numbers/FixedMath.h"

namespace Lockstep {
namespace {

using FixedMath::Clamp;
using Precise::One;

using Local = Precise::Vector;  // a place or a direction, by the axes of a box

// --- Round solids: the skins around two lines, or points ---

struct NearestPoints {
    FixedVector3 First;
    FixedVector3 Second;
};

// The points where two lines are nearest to each other. Each line goes from its middle by its half length to
// both sides.
NearestPoints FindNearest(const FixedVector3& first, const Direction& firstAxis, Fixed firstHalf,
                          const FixedVector3& second, const Direction& secondAxis,
                          Fixed secondHalf) noexcept {
    const FixedVector3 offset = first - second;
    const Fixed onFirst = -Along(offset, firstAxis), onSecond = Along(offset, secondAxis);
    const std::int64_t cosine = Precise::Dot(firstAxis, secondAxis);
    const auto turned = [cosine](Fixed length) {
        return Fixed::FromRaw(Precise::Multiply(length.Raw, cosine));
    };
    Fixed s = onFirst, t = 0;
    if (firstHalf > 0 && secondHalf > 0) {
        const std::int64_t sine = One - Precise::Multiply(cosine, cosine);
        if (sine > One / 4096) {
            s = Fixed::FromRaw(((turned(onSecond) + onFirst).Raw << 30) / sine);
        } else {
            // Parallel lines are near each other all along: take the middle of that part.
            const Fixed low = FixedMath::Max(-firstHalf, onFirst - secondHalf);
            const Fixed high = FixedMath::Min(firstHalf, onFirst + secondHalf);
            s = Fixed::FromRaw((low + high).Raw / 2);
        }
    }
    s = Clamp(s, -firstHalf, firstHalf);
    t = Clamp(onSecond + turned(s), -secondHalf, secondHalf);
    s = Clamp(onFirst + turned(t), -firstHalf, firstHalf);
    return {first + Times(firstAxis, s), second + Times(secondAxis, t)};
}

bool TouchRound(const Solid& first, const Solid& second, Fixed reach, Manifold& manifold) noexcept {
    const NearestPoints nearest =
        FindNearest(first.Centre, first.Axes[1], first.Half.Y, second.Centre, second.Axes[1], second.Half.Y);
    const FixedVector3 between = nearest.First - nearest.Second;
    manifold.Normal = DirectionOf(between);
    if (manifold.Normal == Direction{}) manifold.Normal = AxisBeside(second.Axes[1]);
    const Fixed depth = first.Radius + second.Radius - Along(between, manifold.Normal);
    if (depth <= -reach) return false;
    manifold.Count = manifold.NearestCount = 1;
    manifold.Contacts[0] = {nearest.Second + Times(manifold.Normal, second.Radius), depth};
    return true;
}

// --- A round solid and a box ---

// The middle line of a round solid, and how its distance to a box changes along it.
class LineAtBox {
public:
    LineAtBox(const Solid& round, const Solid& box) noexcept
        : middle_(ToParts(box.ToLocal(round.Centre))), half_(ToParts(box.Half)), reach_(round.Half.Y.Raw) {
        for (int i = 0; i < 3; ++i) direction_[i] = Precise::Dot(round.Axes[1], box.Axes[i]);
    }

    Local At(std::int64_t place) const noexcept {
        Local point;
        for (int i = 0; i < 3; ++i) point[i] = middle_[i] + Precise::Multiply(direction_[i], place);
        return point;
    }
    Local Nearest(const Local& point) const noexcept {
        Local nearest;
        for (int i = 0; i < 3; ++i) nearest[i] = std::clamp(point[i], -half_[i], half_[i]);
        return nearest;
    }
    // The part of the line that is nearest to the box. Lines that lie almost along a face are near it all
    // along, so that a capsule does not tip from one end to the other.
    std::pair<std::int64_t, std::int64_t> NearestPart() const noexcept {
        if (reach_ == 0) return {0, 0};
        const int low = Slope(-reach_);
        if (low > 0) return {-reach_, -reach_};
        const int high = Slope(reach_);
        if (high < 0) return {reach_, reach_};
        const std::int64_t begin = low == 0 ? -reach_ : FindStep([](int slope) { return slope >= 0; });
        const std::int64_t end = high == 0 ? reach_ : FindStep([](int slope) { return slope > 0; });
        return {begin, std::max(begin, end)};
    }

private:
    // Whether the distance to the box grows there (1), shrinks (-1) or neither (0).
    int Slope(std::int64_t place) const noexcept {
        const Local point = At(place), nearest = Nearest(point);
        std::int64_t growth = 0, size = 0;
        for (int i = 0; i < 3; ++i) {
            growth += (point[i] - nearest[i]) * direction_[i];
            size += std::abs(point[i] - nearest[i]);
        }
        const std::int64_t even = size * (One / 64);
        return (growth > even) - (growth < -even);
    }
    // The first place for which `isBehind` holds, for slopes that only rise.
    template <class TCondition>
    std::int64_t FindStep(const TCondition& isBehind) const noexcept {
        std::int64_t before = -reach_, behind = reach_;
        while (behind - before > 8) {
            const std::int64_t middle = (before + behind) / 2;
            (isBehind(Slope(middle)) ? behind : before) = middle;
        }
        return behind;
    }

    Local middle_;
    Local half_;
    Local direction_;
    std::int64_t reach_;
};

// Finds the contacts of a round solid with a box. The normal points out of the box.
bool TouchBox(const Solid& round, const Solid& box, Fixed reach, Manifold& manifold) noexcept {
    const LineAtBox line(round, box);
    const auto [begin, end] = line.NearestPart();
    const Local middle = line.At((begin + end) / 2);
    const Local nearest = line.Nearest(middle);
    Local normal{middle[0] - nearest[0], middle[1] - nearest[1], middle[2] - nearest[2]};
    // A middle inside the box goes out through the nearest face.
    int face = -1;
    const Local half = ToParts(box.Half);
    if (normal == Local{}) {
        face = 0;
        for (int i = 1; i < 3; ++i)
            if (half[i] - std::abs(middle[i]) < half[face] - std::abs(middle[face])) face = i;
        normal[face] = middle[face] < 0 ? -One : One;
    } else {
        normal = Precise::Normalise(normal);
    }

    manifold.Count = 0;
    const auto add = [&](std::int64_t place) {
        const Local point = line.At(place);
        Local surface = line.Nearest(point);
        if (face >= 0) surface[face] = normal[face] < 0 ? -half[face] : half[face];
        const Local out{point[0] - surface[0], point[1] - surface[1], point[2] - surface[2]};
        const Fixed depth = round.Radius - Fixed::FromRaw(Precise::Dot(out, normal));
        if (depth > -reach) manifold.Contacts[manifold.Count++] = {box.ToWorld(FromParts(surface)), depth};
    };
    // When a longer part is near, a contact at each end keeps the solid from tipping.
    if ((end - begin) * 8 < round.Radius.Raw) {
        add((begin + end) / 2);
    } else {
        add(begin);
        add(end);
    }
    manifold.NearestCount = manifold.Count;
    if (manifold.Count == 0) return false;
    // An end that is a little farther away, before the same face, helps with that, too.
    for (const std::int64_t place : {-round.Half.Y.Raw, round.Half.Y.Raw}) {
        if (place >= begin && place <= end) continue;
        const Local point = line.At(place), surface = line.Nearest(point);
        const Local out{point[0] - surface[0], point[1] - surface[1], point[2] - surface[2]};
        const std::int64_t distance = Precise::Dot(out, normal);
        if (face < 0 && distance >= round.Radius.Raw + reach.Raw) continue;
        std::int64_t aside = 0;
        for (int i = 0; i < 3; ++i) aside += std::abs(out[i] - Precise::Multiply(normal[i], distance));
        if (aside * 8 <= distance) add(place);
    }
    for (int i = 0; i < 3; ++i)
        manifold.Normal[i] = Precise::Multiply(box.Axes[0][i], normal[0]) +
                             Precise::Multiply(box.Axes[1][i], normal[1]) +
                             Precise::Multiply(box.Axes[2][i], normal[2]);
    return true;
}

// --- Two boxes ---

// How far apart two boxes are along one direction. The largest gap counts: boxes touch only when they overlap
// along all directions.
struct Gap {
    std::int64_t Size = INT64_MIN;
    Direction Normal{};  // from the second box to the first
    int First = -1;      // the axes from which the direction comes; -1 for none
    int Second = -1;
};

// The part of a face that lies before a face of the other box.
class Outline {
public:
    void Add(const Local& corner) noexcept {
        if (count_ < 8) corners_[count_++] = corner;
    }
    // Keeps what is at most `limit` along the axis, or against it for a `sign` of -1.
    void Cut(int axis, int sign, std::int64_t limit) noexcept {
        const Outline old = *this;
        count_ = 0;
        for (int i = 0; i < old.count_; ++i) {
            const Local& from = old.corners_[i];
            const Local& to = old.corners_[(i + 1) % old.count_];
            const std::int64_t before = limit - sign * from[axis], after = limit - sign * to[axis];
            if (before >= 0) Add(from);
            if ((before < 0) == (after < 0)) continue;
            const std::int64_t share = (before << 30) / (before - after);
            Add({from[0] + Precise::Multiply(to[0] - from[0], share),
                 from[1] + Precise::Multiply(to[1] - from[1], share),
                 from[2] + Precise::Multiply(to[2] - from[2], share)});
        }
    }
    int Count() const noexcept { return count_; }
    const Local& operator[](int index) const noexcept { return corners_[index]; }

private:
    // Four corners, and one more from each of four cuts. If rounding bends an edge, Add leaves out the rest.
    std::array<Local, 8> corners_;
    int count_ = 0;
};

// Contacts of the face `axis` of one box with the other box. The normal points out of that face.
void TouchFace(const Solid& box, int axis, const Direction& normal, const Solid& other, Fixed reach,
               bool areOnFace, Manifold& manifold) noexcept {
    // The face of the other box that looks at this one.
    int facing = 0;
    std::int64_t best = -1, sign = 1;
    for (int i = 0; i < 3; ++i) {
        const std::int64_t cosine = Precise::Dot(other.Axes[i], normal);
        if (std::abs(cosine) <= best) continue;
        best = std::abs(cosine);
        facing = i;
        sign = cosine > 0 ? -1 : 1;
    }
    const Local size = ToParts(other.Half);
    const int u = (facing + 1) % 3, v = (facing + 2) % 3;
    Outline outline;
    for (const auto& [first, second] : {std::pair{1, 1}, {-1, 1}, {-1, -1}, {1, -1}}) {
        Local corner;
        corner[facing] = sign * size[facing];
        corner[u] = first * size[u];
        corner[v] = second * size[v];
        outline.Add(ToParts(box.ToLocal(other.ToWorld(FromParts(corner)))));
    }
    const Local half = ToParts(box.Half);
    const int a = (axis + 1) % 3, b = (axis + 2) % 3;
    for (const int side : {a, b})
        for (const int direction : {1, -1}) outline.Cut(side, direction, half[side]);

    const int out = Precise::Dot(box.Axes[axis], normal) < 0 ? -1 : 1;
    std::array<int, 8> below;
    int count = 0;
    const auto depthOf = [&](int corner) { return half[axis] - out * outline[corner][axis]; };
    for (int i = 0; i < outline.Count(); ++i)
        if (depthOf(i) > -reach.Raw) below[count++] = i;
    const auto add = [&](int corner) {
        Local point = outline[corner];
        const std::int64_t depth = depthOf(corner);
        if (areOnFace) point[axis] += out * depth;
        manifold.Contacts[manifold.Count++] = {box.ToWorld(FromParts(point)), Fixed::FromRaw(depth)};
    };
    manifold.Count = 0;
    if (count <= 4) {
        for (int i = 0; i < count; ++i) add(below[i]);
        return;
    }
    // The outermost four corners hold a box as well as all of them.
    std::array<int, 4> chosen;
    int used = 0;
    for (const auto& [first, second] : {std::pair{1, 1}, {-1, 1}, {-1, -1}, {1, -1}}) {
        int outermost = below[0];
        const auto distance = [&, x = first, y = second](int corner) {
            return x * outline[corner][a] + y * outline[corner][b];
        };
        for (int i = 1; i < count; ++i)
            if (distance(below[i]) > distance(outermost)) outermost = below[i];
        bool isNew = true;
        for (int i = 0; i < used; ++i) isNew = isNew && chosen[i] != outermost;
        if (!isNew) continue;
        chosen[used++] = outermost;
        add(outermost);
    }
}

bool TouchBoxes(const Solid& first, const Solid& second, Fixed reach, Manifold& manifold) noexcept {
    const FixedVector3 offset = first.Centre - second.Centre;
    const Local firstHalf = ToParts(first.Half), secondHalf = ToParts(second.Half);
    std::int64_t cosines[3][3];
    for (int i = 0; i < 3; ++i)
        for (int j = 0; j < 3; ++j) cosines[i][j] = Precise::Dot(first.Axes[i], second.Axes[j]);

    Gap face;
    const auto tryFace = [&](const Direction& axis, std::int64_t reachOfBoth, int ofFirst, int ofSecond) {
        const std::int64_t distance = Along(offset, axis).Raw;
        const std::int64_t size = std::abs(distance) - reachOfBoth;
        // An axis of the second box counts only when it is better by more than rounding.
        if (size > face.Size + (ofFirst < 0 ? 64 : 0))
            face = {size, distance < 0 ? Opposite(axis) : axis, ofFirst, ofSecond};
        return size < reach.Raw;
    };
    for (int i = 0; i < 3; ++i) {
        std::int64_t both = firstHalf[i];
        for (int j = 0; j < 3; ++j) both += Precise::Multiply(secondHalf[j], std::abs(cosines[i][j]));
        if (!tryFace(first.Axes[i], both, i, -1)) return false;
    }
    for (int j = 0; j < 3; ++j) {
        std::int64_t both = secondHalf[j];
        for (int i = 0; i < 3; ++i) both += Precise::Multiply(firstHalf[i], std::abs(cosines[i][j]));
        if (!tryFace(second.Axes[j], both, -1, j)) return false;
    }

    Gap edge;
    for (int i = 0; i < 3; ++i) {
        for (int j = 0; j < 3; ++j) {
            // Edges that are almost parallel add nothing to the faces.
            if (std::abs(cosines[i][j]) > One - One / 2048) continue;
            const Direction axis = Precise::Normalise(Precise::Cross(first.Axes[i], second.Axes[j]));
            const std::int64_t distance = Along(offset, axis).Raw;
            std::int64_t both = 0;
            for (int k = 0; k < 3; ++k) {
                both += Precise::Multiply(firstHalf[k], std::abs(Precise::Dot(first.Axes[k], axis)));
                both += Precise::Multiply(secondHalf[k], std::abs(Precise::Dot(second.Axes[k], axis)));
            }
            const std::int64_t size = std::abs(distance) - both;
            if (size >= reach.Raw) return false;
            if (size > edge.Size) edge = {size, distance < 0 ? Opposite(axis) : axis, i, j};
        }
    }

    // Contacts of faces keep a box from tipping, so an edge has to be clearly better.
    if (edge.Size > face.Size + Fixed::One.Raw / 64) {
        const auto middleOf = [&](const Solid& box, int along, int side) {
            Local corner = ToParts(box.Half);
            for (int k = 0; k < 3; ++k)
                if (side * Precise::Dot(box.Axes[k], edge.Normal) < 0) corner[k] = -corner[k];
            corner[along] = 0;
            return box.ToWorld(FromParts(corner));
        };
        const NearestPoints nearest =
            FindNearest(middleOf(first, edge.First, -1), first.Axes[edge.First],
                        Fixed::FromRaw(firstHalf[edge.First]), middleOf(second, edge.Second, 1),
                        second.Axes[edge.Second], Fixed::FromRaw(secondHalf[edge.Second]));
        manifold.Normal = edge.Normal;
        manifold.Count = manifold.NearestCount = 1;
        manifold.Contacts[0] = {nearest.Second, Fixed::FromRaw(-edge.Size)};
        return true;
    }
    manifold.Normal = face.Normal;
    if (face.First >= 0)
        TouchFace(first, face.First, Opposite(face.Normal), second, reach, false, manifold);
    else
        TouchFace(second, face.Second, face.Normal, first, reach, true, manifold);
    manifold.NearestCount = manifold.Count;
    return manifold.Count > 0;
}

}  // namespace

Fixed Manifold::Depth() const noexcept {
    Fixed depth = Contacts[0].Depth;
    for (int i = 1; i < Count; ++i) depth = FixedMath::Max(depth, Contacts[i].Depth);
    return depth;
}

FixedVector3 Manifold::Middle() const noexcept {
    if (NearestCount == 1) return Contacts[0].Point;
    FixedVector3 sum;
    for (int i = 0; i < NearestCount; ++i) sum += Contacts[i].Point;
    return {Fixed::FromRaw(sum.X.Raw / NearestCount), Fixed::FromRaw(sum.Y.Raw / NearestCount),
            Fixed::FromRaw(sum.Z.Raw / NearestCount)};
}

bool FindContacts(const Solid& first, const Solid& second, Fixed reach, Manifold& manifold) noexcept {
    if (!first.Exists() || !second.Exists()) return false;
    if (first.IsBox()) {
        if (second.IsBox()) return TouchBoxes(first, second, reach, manifold);
        if (!TouchBox(second, first, reach, manifold)) return false;
        // TouchBox had the solids the other way round: the points go to the surface of the round one, and the
        // normal turns.
        for (int i = 0; i < manifold.Count; ++i) {
            Manifold::Contact& contact = manifold.Contacts[i];
            contact.Point -= Times(manifold.Normal, contact.Depth);
        }
        manifold.Normal = Opposite(manifold.Normal);
        return true;
    }
    return second.IsBox() ? TouchBox(first, second, reach, manifold)
                          : TouchRound(first, second, reach, manifold);
}

}  // namespace Lockstep
