/*
 * Checks the heap that holds all lists and dictionaries of a frame in one run of bytes, together
 * with the inspection of foreign bytes and the checksum. Lists are compared with std::vector over
 * random steps, and dictionaries with a fixed order of entries. Handles are plain numbers that a
 * heap resolves into views, and a copied heap accepts the same handles. Use drives a heap through
 * its functions in a repeatable way, so two equal heaps must stay equal byte for byte.
 * HeapInspection takes bytes first, then the claims of owners, and Finish comes last.
 */
#include <random>

#include "platform/lockstep/memory/Checksum.h"
#include "platform/lockstep/memory/FrameHeap.h"

namespace Lockstep {
namespace {

struct Point {
    std::int64_t X;
    std::int32_t Y;
    std::int32_t Z;
    friend bool operator==(const Point&, const Point&) = default;
};

// Twelve bytes of fields in a size of 16: the last four are padding with no defined value. Such
// bytes would end up in snapshots and checksums, so FrameRecord refuses the type. Point fills its
// 16 bytes completely.
struct Padded {
    std::int64_t A;
    std::int32_t B;
};
static_assert(FrameRecord<Point> && !FrameRecord<Padded> && !FrameRecord<float>);

std::vector<std::byte> Snapshot(const FrameHeap& heap) {
    return {heap.Bytes().begin(), heap.Bytes().end()};
}

TEST(FrameList, BehavesLikeAVector) {
    FrameHeap heap;
    std::mt19937 random(7);
    std::vector<Point> expected;
    const auto handle = heap.AllocateList<Point>();
    // Resolved once and kept through all the steps, so the view has to follow the list when its
    // elements move to a larger block.
    const FrameList<Point> list = heap.Resolve(handle);
    for (int step = 0; step < 3000; ++step) {
        const int index = expected.empty() ? 0 : static_cast<int>(random() % expected.size());
        const Point value{step, -step, index};
        switch (expected.empty() ? 0 : random() % 8) {
            case 0:
            case 1:
            case 2:
                list.Add(value);
                expected.push_back(value);
                break;
            case 3:
                // The new value is a reference into the list itself. It has to be copied before
                // elements shift or move, or the wrong one would be inserted.
                list.Insert(index, list[index]);
                expected.insert(expected.begin() + index, Point(expected[index]));
                break;
            case 4:
                list.RemoveAt(index);
                expected.erase(expected.begin() + index);
                break;
            case 5:
                // The last element fills the gap, so the order changes. If index is the last one,
                // it is simply dropped.
                list.RemoveBySwap(index);
                expected[index] = expected.back();
                expected.pop_back();
                break;
            case 6:
                list[index] = value;
                expected[index] = value;
                break;
            case 7:
                // Inserting a copy of an element makes duplicates, and IndexOf must give the first
                // of them.
                ASSERT_EQ(list.IndexOf(expected[index]),
                          std::find(expected.begin(), expected.end(), expected[index]) - expected.begin());
        }
        ASSERT_TRUE(std::equal(list.begin(), list.end(), expected.begin(), expected.end())) << step;
    }
    EXPECT_EQ(list.IndexOf({-1, -1, -1}), -1);

    // The calls below miss the range by one. Insert accepts Count() itself as the end, so Count()
    // + 1 is its first bad index. None of them may change a byte of the heap.
    const auto before = Snapshot(heap);
    EXPECT_THROW(list[-1], std::out_of_range);
    EXPECT_THROW(list.RemoveAt(list.Count()), std::out_of_range);
    EXPECT_THROW(list.Insert(list.Count() + 1, {}), std::out_of_range);
    EXPECT_THROW(list.RemoveBySwap(-1), std::out_of_range);
    EXPECT_EQ(Snapshot(heap), before);
}

TEST(FrameList, AllHoldersOfAHandleSeeOneList) {
    FrameHeap heap;
    const auto handle = heap.AllocateList<int>(1);
    const FrameList<int> one = heap.Resolve(handle), other = heap.Resolve(handle);
    const std::byte* const block = heap.Bytes().data();
    // The list starts with room for one element and grows many times. The second view still sees
    // every element, since neither view holds a copy of the count.
    for (int i = 0; i < 100000; ++i) one.Add(i);
    EXPECT_EQ(other.Count(), 100000);
    EXPECT_EQ(other[99999], 99999);
    EXPECT_EQ(heap.Bytes().data(), block) << "the block never moves";

    heap.Free(heap.AllocateList<int>());
    heap.Free(handle);
    // Freeing a handle a second time does nothing.
    heap.Free(handle);
    EXPECT_FALSE(heap.TryResolve(handle));
    // A view of a freed list looks empty when read, but writing through it throws.
    EXPECT_EQ(one.Count(), 0);
    EXPECT_THROW(one.Add(1), std::invalid_argument);
    EXPECT_THROW(heap.Resolve(handle), std::invalid_argument);
    // The empty handle, one far beyond the heap, and a real list of another element type are all
    // refused.
    EXPECT_FALSE(heap.TryResolve(ListHandle<int>{}));
    EXPECT_FALSE(heap.TryResolve(ListHandle<int>{4000000000}));
    EXPECT_FALSE(heap.TryResolve(ListHandle<Point>{heap.AllocateList<int>().Value})) << "other elements";
}

TEST(FrameList, CopiesIntoTheRoomThatIsThere) {
    FrameHeap heap;
    const FrameList<int> from = heap.Resolve(heap.AllocateList<int>()),
                         to = heap.Resolve(heap.AllocateList<int>(8));
    for (int i = 0; i < 8; ++i) from.Add(i), to.Add(-i);
    // Leaves 1 to 7, one fewer than before, so the copy fits into the room for 8 and the heap need
    // not grow.
    from.RemoveAt(0);
    const std::size_t size = heap.Bytes().size();
    to.CopyFrom(from);
    EXPECT_TRUE(std::equal(to.begin(), to.end(), from.begin(), from.end()));
    EXPECT_EQ(heap.Bytes().size(), size);
    to.Clear();
    // Copying a list onto itself must work, here even with no elements.
    to.CopyFrom(to);
    EXPECT_EQ(to.Count(), 0);
}

TEST(FrameDictionary, KeepsTheOrderOfItsKeys) {
    enum class Kind : std::uint8_t { A, B, C, D };
    FrameHeap heap;
    const auto handle = heap.AllocateDictionary<Kind, Point>(1);
    const auto dictionary = heap.Resolve(handle);
    EXPECT_TRUE(dictionary.Add(Kind::C, {1, 0, 0}));
    EXPECT_TRUE(dictionary.Add(Kind::A, {2, 0, 0}));
    EXPECT_TRUE(dictionary.Add(Kind::D, {3, 0, 0}));
    EXPECT_FALSE(dictionary.Add(Kind::A, {9, 0, 0})) << "the first one stays";
    // A key that exists keeps its place and only its value changes; B is new and goes to the end.
    // The order is now C, A, D, B.
    dictionary.Set(Kind::A, {4, 0, 0});
    dictionary.Set(Kind::B, {5, 0, 0});
    // The later entries move up in order, which leaves A, D, B. Filling the gap with the last
    // entry would have put B first.
    EXPECT_TRUE(dictionary.Remove(Kind::C));
    EXPECT_FALSE(dictionary.Remove(Kind::C));
    // Find gives a pointer to the stored value, so this writes into the dictionary.
    dictionary.Find(Kind::D)->Y = 7;
    EXPECT_EQ(dictionary.Find(Kind::C), nullptr);

    std::vector<std::pair<Kind, Point>> entries;
    for (const auto [key, value] : std::as_const(heap).Resolve(handle)) entries.emplace_back(key, value);
    EXPECT_EQ(entries, (std::vector<std::pair<Kind, Point>>{
                           {Kind::A, {4, 0, 0}}, {Kind::D, {3, 7, 0}}, {Kind::B, {5, 0, 0}}}));
    dictionary.Clear();
    EXPECT_EQ(dictionary.Count(), 0);
    EXPECT_FALSE(dictionary.Contains(Kind::A));
}

TEST(FrameHeap, GivesZerosAndUsesFreedMemoryAgain) {
    FrameHeap heap;
    for (std::uint32_t size = 0; size < 600; ++size) {
        const std::uint32_t offset = heap.Allocate(size);
        ASSERT_EQ(offset % 8, 0u);
        ASSERT_TRUE(
            std::all_of(heap.At<char>(offset), heap.At<char>(offset + size), [](char c) { return !c; }));
        // Leaves ones behind, so the check for zeros meets used memory when a later size gets the
        // same block.
        std::memset(heap.At<char>(offset), 1, size);
        heap.Free(offset);
        const std::size_t used = heap.Bytes().size();
        // A freed block goes to the next request of the same size, so the heap does not grow. This
        // holds for size 0 too, which gets an offset like the others.
        ASSERT_EQ(heap.Allocate(size), offset);
        ASSERT_EQ(heap.Bytes().size(), used);
        heap.Free(offset);
    }
    EXPECT_THROW(heap.Allocate(FrameHeap::MaxSize), std::bad_alloc);
    // The elements alone would need about 34 billion bytes. The size must not wrap around in 32
    // bits and pass for a small request.
    EXPECT_THROW(heap.AllocateList<Point>(INT_MAX), std::bad_alloc);
}

// Uses all functions of a heap, some of them with handles that do not exist.
std::vector<std::byte> Use(FrameHeap& heap) {
    // The fixed seed makes each run do the same, so a difference in the result can only come from
    // the heap.
    std::mt19937 random(1);
    for (int i = 0; i < 300; ++i) {
        // Numbers below 70 hit lists, dictionaries, freed handles and places where nothing is.
        // TryResolve has to sort them out by element type.
        const ListHandle<int> list{static_cast<std::uint32_t>(random() % 70)};
        const DictionaryHandle<int, Point> dictionary{static_cast<std::uint32_t>(random() % 70)};
        if (const auto found = heap.TryResolve(list)) found.Count() < 1000 ? found.Add(i) : found.Clear();
        if (const auto found = heap.TryResolve(dictionary)) found.Set(i, {i, i, i});
        if (i % 3 == 0) heap.AllocateList<int>(i % 20);
        if (i % 5 == 0) heap.AllocateDictionary<int, Point>(i % 20);
        if (i % 7 == 0) heap.Free(list);
        if (i % 7 == 0) heap.Free(dictionary);
    }
    return Snapshot(heap);
}

TEST(HeapInspection, AcceptsEveryHeapThatWasMade) {
    FrameHeap heap;
    Use(heap);
    HeapInspection inspection(heap.Bytes());
    // Lists and dictionaries own their blocks themselves, so Finish needs no claims here.
    inspection.Finish();

    const std::uint32_t owned = heap.Allocate(100);
    FrameHeap copy;
    // The copy is larger than its source beforehand; nothing of that may show after CopyFrom.
    copy.AllocateList<Point>(100000);
    copy.CopyFrom(heap);
    EXPECT_EQ(Use(copy), Use(heap)) << "a copy continues like the first";

    HeapInspection other(Snapshot(heap));
    EXPECT_THROW(other.Finish(), std::invalid_argument) << "a block without owner";
    // A claim must name the start of a block and fit into it. A refused claim leaves the block
    // unclaimed, so the correct one below still succeeds, but only once.
    EXPECT_THROW(other.Claim(owned, 500), std::invalid_argument);
    EXPECT_THROW(other.Claim(owned + 8, 8), std::invalid_argument);
    other.Claim(owned, 100);
    EXPECT_THROW(other.Claim(owned, 100), std::invalid_argument);
    other.Finish();
}

TEST(HeapInspection, LeavesNoDangerInBrokenBytes) {
    FrameHeap heap;
    Use(heap);
    std::vector<std::byte> bytes = Snapshot(heap);
    EXPECT_THROW(HeapInspection({bytes.data(), bytes.size() - 8}), std::invalid_argument);
    EXPECT_THROW(HeapInspection({bytes.data(), 4}), std::invalid_argument);
    int refused = 0;
    // Covers each of the first 600 bytes and then every 97th, flipping two bits in turn.
    for (std::size_t i = 0; i < bytes.size(); i += i < 600 ? 1 : 97) {
        for (const int bit : {1, 5}) {
            const std::byte flipped{static_cast<unsigned char>(1 << bit)};
            bytes[i] ^= flipped;
            try {
                HeapInspection inspection(bytes);
                inspection.Finish();
                FrameHeap loaded;
                loaded.CopyFrom(inspection.Heap());
                // Bytes that passed the inspection must withstand all this work. Only
                // invalid_argument is caught, so another exception from here fails the test.
                Use(loaded);
            } catch (const std::invalid_argument&) {
                ++refused;
            }
            bytes[i] ^= flipped;
        }
    }
    EXPECT_GT(refused, 500);
}

TEST(Checksum, SeesEveryBitAndTheLength) {
    // The length is no multiple of 8, so the sum also has to take in the last three bytes.
    std::vector<std::byte> bytes(131);
    // The plain sum, one with another second argument and one over a byte less. With the 1048
    // flipped bits that makes 1051 sums, and after sorting no two neighbours may be equal.
    std::vector<std::uint64_t> sums{Checksum(bytes), Checksum(bytes, 1), Checksum({bytes.data(), 130})};
    for (std::size_t bit = 0; bit < bytes.size() * 8; ++bit) {
        const std::byte flipped{static_cast<unsigned char>(1 << bit % 8)};
        bytes[bit / 8] ^= flipped;
        sums.push_back(Checksum(bytes));
        bytes[bit / 8] ^= flipped;
    }
    std::sort(sums.begin(), sums.end());
    EXPECT_EQ(std::adjacent_find(sums.begin(), sums.end()), sums.end());
    // The length of 8 leaves out the zero that ends the literal.
    EXPECT_EQ(Checksum(std::as_bytes(std::span("lockstep", 8))), 16794898557812833203u)
        << "the same on every machine";
}

}  // namespace
}  // namespace Lockstep
