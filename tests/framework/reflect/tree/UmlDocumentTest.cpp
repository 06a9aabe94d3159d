/*
 * Checks the tree of nodes that a document builds over an object and the functions that compare or
 * align such structures. FullCage supplies data with a structure, an object, arrays, a list and a
 * map, some of them with null elements. Nodes are found by paths made of field names, indexes and
 * map keys, and setting the value of a node writes through to the object that owns it. After such
 * a change the nodes below are new, so they have to be looked up again.
 */
#include <gtest/gtest.h>

#include "framework/core/types/ContainerTypes.h"
#include "framework/reflect/tree/UmlUtils.h"
#include "tests/framework/core/base/ErrorOf.h"
#include "tests/framework/reflect/tree/Zoo.schema.h"

using namespace Varnis;
using namespace Samples::Zoo;

namespace {

Ref<Animal> Named(const char* name) {
    const auto animal = MakeRef<Animal>();
    animal->name = name;
    return animal;
}

// The guest is a bird in a field that also takes other animals, so tests can tell the type of the
// value from that of the field. The list, the grid and the map contain nulls, which get no node.
// Twelve toys are enough to show how the names 2 and 10 are sorted.
Ref<Cage> FullCage() {
    const auto cage = MakeRef<Cage>();
    cage->size = {3, 4};
    cage->guest = MakeRef<Bird>();
    cage->toys = MakeRef<Array<std::int32_t>>(12);
    cage->grid = MakeRef<Array2D<Ref<Animal>>>(2, 2);
    (*cage->grid)(1, 0) = Named("lion");
    cage->flock =
        MakeRef<ArrayList<Ref<Animal>>>(std::initializer_list<Ref<Animal>>{Named("a"), nullptr, Named("c")});
    cage->byName = MakeRef<HashMap<Text, Ref<Animal>>>();
    cage->byName->Add("b", Named("bear"));
    cage->byName->Add("a", nullptr);
    return cage;
}

// Lists the children in the order in which the node keeps them.
std::string NamesBelow(const Ref<UmlNode>& node) {
    std::string names;
    for (const auto& child : node->ChildNodes()) names += child->Name() + " ";
    return names;
}

}  // namespace

TEST(UmlDocumentTest, HasANodeForEachValue) {
    const auto cage = FullCage();
    const UmlDocument document(cage);
    EXPECT_EQ(document.Name(), "Cage");
    std::string paths;
    for (const auto& node : UmlUtils::ListElements(document)) {
        const auto value = node.Cast<UmlValueNode>();
        EXPECT_EQ(value->Root(), &document);
        // A path ends with the separator too, as in "size.width.". The field next is null and does
        // not turn up among the leaves.
        if (value->IsLeaf()) paths += value->GetUMLPath(".") + "=" + value->Value().ToString() + " ";
    }
    // Children are sorted by name as text, so toys.10 comes before toys.2. Cells of the grid are
    // numbered row by row: (1, 0) in a grid of two columns is 1 * 2 + 0 = 2. The null name of the
    // bird is written as an empty value.
    EXPECT_EQ(paths,
              "byName.b.legs.=4 byName.b.name.=bear flock.0.legs.=4 flock.0.name.=a flock.2.legs.=4 "
              "flock.2.name.=c grid.2.legs.=4 grid.2.name.=lion guest.legs.=4 guest.name.= guest.wings.=2 "
              "size.height.=4 size.width.=3 toys.0.=0 toys.1.=0 toys.10.=0 toys.11.=0 toys.2.=0 toys.3.=0 "
              "toys.4.=0 toys.5.=0 toys.6.=0 toys.7.=0 toys.8.=0 toys.9.=0 ");
}

TEST(UmlDocumentTest, FindsNodesByPath) {
    const UmlDocument document(FullCage());
    const auto guest = document.GetPath("guest");
    // The type of the value counts here, not that of the field.
    EXPECT_EQ(guest->ValueType(), TypeOf<Bird>());
    EXPECT_EQ(document.GetPath("guest.name")->FieldDesc()->Desc, "what it is called");
    EXPECT_EQ(document.GetPath("guest.name")->OwnerObject(), guest->Value());
    EXPECT_NE(document.GetPath("flock")->ListDesc(), nullptr);
    // An element of a list belongs to no field; the description of the list is found at its
    // parent.
    EXPECT_EQ(document.GetPath("flock.0")->FieldDesc(), nullptr);
    EXPECT_EQ(document.DocumentElement()->GetUMLPath(";"), "");
    // None of these leads to a node: the root has no path of its own, empty steps are not skipped,
    // flock.1 is null and the secret field is left out of the tree.
    for (const char* path : {"", "guest.", "guest..name", "flock.1", "guest.secret", "Document"})
        EXPECT_EQ(document.GetPath(path), nullptr) << path;

    // A null value has the type of its field.
    const auto next = document.GetPath("next");
    EXPECT_EQ(next->ValueType(), TypeOf<Cage>());
    EXPECT_TRUE(next->Value().IsNull());
    EXPECT_TRUE(next->ChildNodes().empty());

    EXPECT_EQ(document.DataTypeDesc(), nullptr);
    EXPECT_EQ(UmlDocument(MakeRef<Bird>()).DataTypeDesc()->PrimaryKey, "name");
}

TEST(UmlDocumentTest, WritesValuesIntoTheData) {
    const auto cage = FullCage();
    const UmlDocument document(cage);
    document.GetPath("guest.legs")->SetValue(3);
    EXPECT_EQ(cage->guest->legs, 3);
    document.GetPath("toys.10")->SetValue(7);
    EXPECT_EQ((*cage->toys)[10], 7);
    document.GetPath("flock.2")->SetValue(Named("crow"));
    EXPECT_EQ((*cage->flock)[2]->name, "crow");
    // The new bird has its own nodes, so the path now leads to its name and not to that of the old
    // element.
    EXPECT_EQ(document.GetPath("flock.2.name")->Value(), Value("crow"));
    // Index 2 is turned back into row 1 and column 0.
    document.GetPath("grid.2")->SetValue(nullptr);
    EXPECT_EQ((*cage->grid)(1, 0), nullptr);
    document.GetPath("byName.b")->SetValue(Named("boar"));
    EXPECT_EQ(cage->byName->Get("b")->name, "boar");
    EXPECT_EQ(document.GetPath("byName.b.name")->Value(), Value("boar"));

    // SetValue makes new nodes below this one. A node from before can still be used, but belongs to no
    // document.
    const auto old = document.GetPath("guest.legs");
    document.GetPath("guest")->SetValue(nullptr);
    EXPECT_EQ(cage->guest, nullptr);
    EXPECT_EQ(document.GetPath("guest.legs"), nullptr);
    EXPECT_EQ(old->ParentNode(), nullptr);
    // Must not fail, although the node has lost its parent.
    old->SetValue(5);

    // A structure is only changed in the node, not in the data. The root cannot be replaced.
    document.GetPath("size.width")->SetValue(9);
    EXPECT_EQ(document.GetPath("size")->Value().As<Size>().width, 9);
    EXPECT_EQ(cage->size.width, 3);
    // Has no effect and throws nothing, as the next check shows.
    document.DocumentElement()->SetValue(nullptr);
    EXPECT_EQ(document.Data(), Value(cage));

    // A node keeps its type, so it refuses an object without the fields of that type.
    document.GetPath("next")->SetValue(MakeRef<Cage>());
    // The node was null and had no children. With a cage in it, nodes for the fields exist, even
    // for the guest, which is null.
    EXPECT_NE(document.GetPath("next.guest"), nullptr);
    // The guest was set to null above, so a new bird is needed. A new document then gives the node
    // the type Bird, which a plain animal does not satisfy.
    cage->guest = MakeRef<Bird>();
    EXPECT_THROW(UmlDocument(cage).GetPath("guest")->SetValue(Named("snake")), InvalidCastException);
    EXPECT_THROW(document.GetPath("toys.1")->SetValue("text"), InvalidCastException);
}

TEST(UmlDocumentTest, NodesHaveOneParentAndOwnNames) {
    const auto parent = MakeRef<UmlNode>("p");
    const auto child = MakeRef<UmlNode>("c");
    parent->AppendChild(child);
    // The failed call leaves the child with its first parent.
    EXPECT_EQ(ErrorOf([&] { MakeRef<UmlNode>("q")->AppendChild(child); }),
              "Child already have a parent : child=c parent=p");
    EXPECT_THROW(parent->AppendChild(MakeRef<UmlNode>("c")), DuplicateKeyException);
    for (const char* name : {"b", "10", "B", "2"}) parent->AppendChild(MakeRef<UmlNode>(name));
    // Digits come first and are compared as text. Small and capital letters are sorted together,
    // the small one first; by character codes, B would come before b.
    EXPECT_EQ(NamesBelow(parent), "10 2 b B c ");
    // Releases the children, so that the same child can be given to another parent.
    parent->ClearChilds();
    MakeRef<UmlNode>("q")->AppendChild(child);
    // The parent q was a temporary and is gone after its statement. A child does not keep its
    // parent alive.
    EXPECT_EQ(child->ParentNode(), nullptr);
}

TEST(UmlDocumentTest, CirclesEndInAnError) {
    const auto cage = MakeRef<Cage>();
    cage->next = cage;
    EXPECT_THROW(UmlDocument{cage}, Exception);
    const auto other = MakeRef<Cage>();
    other->next = other;
    // Both objects run in circles here, so walking them side by side would not end either without
    // a limit.
    EXPECT_THROW(UmlUtils::StructEquationBalancer(cage, other), Exception);
    // Opens both circles, so that the objects no longer hold themselves.
    cage->next = other->next = nullptr;
}

TEST(UmlUtilsTest, ComparesTheStructureOfNodes) {
    // The document is a temporary, so the nodes in the list outlive it.
    const auto nodes = [](const Ref<Cage>& cage) { return UmlUtils::ListElements(UmlDocument(cage)); };
    const auto plain = MakeRef<Cage>();
    plain->guest = Named("a");
    const auto same = MakeRef<Cage>();
    same->guest = Named("b");
    // The names differ, but only the structure is compared.
    EXPECT_TRUE(UmlUtils::StructEquals(nodes(plain), nodes(same)));
    EXPECT_FALSE(UmlUtils::StructEquals(nodes(plain), nodes(MakeRef<Cage>())));
    // Elements of collections only match if both lists contain the same nodes.
    const auto full = nodes(FullCage());
    EXPECT_TRUE(UmlUtils::StructEquals(full, full));
    // Two cages of the same shape still have different nodes for their elements.
    EXPECT_FALSE(UmlUtils::StructEquals(full, nodes(FullCage())));
}

TEST(UmlUtilsTest, MakesObjectsAlikeInShape) {
    const auto full = FullCage();
    const auto cage = MakeRef<Cage>();
    // One toy with the value 5 shows that growing to twelve places keeps what was there.
    cage->toys = MakeRef<Array<std::int32_t>>(1);
    (*cage->toys)[0] = 5;
    cage->grid = MakeRef<Array2D<Ref<Animal>>>(1, 1);
    cage->flock = MakeRef<ArrayList<Ref<Animal>>>();
    // Kept to show below that the list is filled in place and not replaced.
    const auto flock = cage->flock;
    cage->byName = MakeRef<HashMap<Text, Ref<Animal>>>();
    full->next = MakeRef<Cage>();
    cage->next = MakeRef<Cage>();
    // Works in the other direction: only the first cage has a guest here, and the second one has
    // to receive it.
    cage->next->guest = Named("fox");

    // Returns true because something was changed. The second call below finds both alike and
    // returns false.
    EXPECT_TRUE(UmlUtils::StructEquationBalancer(cage, full));
    EXPECT_EQ(cage->toys->Count(), 12);
    EXPECT_EQ((*cage->toys)[0], 5);
    EXPECT_EQ((*cage->grid)(1, 0)->name, "lion");
    // The missing objects are created anew, so the two cages do not share them.
    EXPECT_NE((*cage->grid)(1, 0), (*full->grid)(1, 0));
    EXPECT_EQ(cage->flock, flock);
    EXPECT_EQ((*flock)[2]->name, "c");
    EXPECT_NE((*flock)[2], (*full->flock)[2]);
    EXPECT_NE(cage->guest.As<Bird>(), nullptr);
    EXPECT_EQ(full->next->guest->name, "fox");
    // Maps and single values stay unchanged.
    EXPECT_EQ(cage->byName->Count(), 0);
    EXPECT_EQ(cage->size.width, 0);

    EXPECT_FALSE(UmlUtils::StructEquationBalancer(cage, full));
    EXPECT_FALSE(UmlUtils::StructEquationBalancer(cage, cage));
    // Objects of different classes are not aligned, even if one class extends the other.
    EXPECT_FALSE(UmlUtils::StructEquationBalancer(Named("a"), MakeRef<Bird>()));
    EXPECT_FALSE(UmlUtils::StructEquationBalancer(cage, nullptr));
}
