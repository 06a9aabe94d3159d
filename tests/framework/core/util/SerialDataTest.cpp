/*
 * Checks how serial numbers are given to a graph of linked objects. The type descriptions written
 * here tell GenAllSerialNumber which fields a Node has and how to step through a NodeList, so the
 * walk can start from a single Value and reach the rest. A number already set is kept unless
 * another object met earlier has it.
 */
#include <cstddef>
#include <gtest/gtest.h>

#include "framework/core/util/SerialData.h"

using namespace Varnis;

namespace {

// A numbered object that refers to a list of others and to a next one.
struct Node : SerialData {
    explicit Node(std::uint32_t number = 0) {
        // ioBefore asks its input for the number, so a tiny input that answers U32 with the wanted
        // one is enough to set mSN.
        struct {
            std::uint32_t number;
            void U32(std::uint32_t& value) { value = number; }
        } input{number};
        ioBefore(input);
    }
    const TypeInfo& GetType() const override;

    Ref<std::vector<Ref<Node>>> Children = MakeRef<std::vector<Ref<Node>>>();
    Ref<Node> Next;
    Ref<Node> Hidden;
};

using NodeList = std::vector<Ref<Node>>;

}  // namespace

template <>
struct Varnis::TypeEntry<Node> {
    static const TypeInfo& Get() {
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Winvalid-offsetof"
        static const FieldInfo fields[] = {
            {"Children", &AccessTo<Ref<NodeList>>, offsetof(Node, Children)},
            {"Next", &AccessTo<Ref<Node>>, offsetof(Node, Next)},
            {"Hidden", &AccessTo<Ref<Node>>, offsetof(Node, Hidden), FieldFlags::Private},
        };
#pragma GCC diagnostic pop
        static const TypeInfo type({.FullName = "Node", .Base = &TypeOf<SerialData>, .Fields = fields});
        return type;
    }
};

template <>
struct Varnis::TypeEntry<NodeList> {
    static const TypeInfo& Get() {
        static const ContainerAccess access = [] {
            ContainerAccess list{};
            list.Count = [](const void* nodes) {
                return static_cast<std::int32_t>(static_cast<const NodeList*>(nodes)->size());
            };
            list.GetAt = [](const void* nodes, std::int32_t index) {
                return Value((*static_cast<const NodeList*>(nodes))[index]);
            };
            return list;
        }();
        static const TypeInfo type({.Kind = TypeKind::List, .FullName = "Nodes", .Container = &access});
        return type;
    }
};

// Defined down here because the specialization of TypeEntry for Node has to be declared before
// TypeOf uses it.
const TypeInfo& Node::GetType() const {
    return TypeOf<Node>();
}

TEST(SerialData, NumbersWhatHasNoneOfItsOwn) {
    const Ref<Node> nodes[] = {MakeRef<Node>(0), MakeRef<Node>(3), MakeRef<Node>(3), MakeRef<Node>(0)};
    // One node is reached twice, and there is a way back to the first node. Numbers are given in the order of
    // the walk.
    *nodes[0]->Children = {nodes[1], nullptr, nodes[2], nodes[1]};
    nodes[0]->Next = nodes[3];
    nodes[3]->Next = nodes[0];
    nodes[3]->Hidden = MakeRef<Node>(0);

    const auto numbers = [&] {
        std::vector<std::uint32_t> all;
        for (const Ref<Node>& node : nodes) all.push_back(node->mSN);
        return all;
    };
    SerialData::GenAllSerialNumber(nodes[0]);
    // The first node gets 1 and the second keeps its 3. The third also has 3, which is taken, and
    // gets 2. The last one skips 3 and gets 4.
    EXPECT_EQ(numbers(), (std::vector<std::uint32_t>{1, 3, 2, 4}));
    SerialData::GenAllSerialNumber(nodes[0]);
    EXPECT_EQ(numbers(), (std::vector<std::uint32_t>{1, 3, 2, 4}));
    EXPECT_EQ(nodes[3]->Hidden->mSN, 0u);

    // Cuts the circle between the first and the last node, whose references would otherwise keep
    // each other alive.
    nodes[3]->Next = nullptr;

    // An empty value and a plain number contain nothing to number; the calls just have to return.
    SerialData::GenAllSerialNumber(Value());
    SerialData::GenAllSerialNumber(5);
}
