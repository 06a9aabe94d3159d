/*
 * Brings two objects of the same class closer to the same structure by copying into each what only
 * the other has. Balance visits the fields of a pair of objects, BalanceField fills nulls and
 * evens out the lengths of collections, and BalanceElements leads back to Balance for each pair of
 * elements. Either side may be changed. Maps that both sides have are left alone, as are pairs
 * whose types differ.
 */
#include <algorithm>
#include <cstdint>

#include "framework/core/base/DepthLimit.h"
#include "framework/core/base/Exceptions.h"
#include "framework/core/collections/Untyped.h"
#include "framework/reflect/tree/UmlUtils.h"
#include "framework/reflect/xml/XmlObjects.h"

namespace Varnis::UmlUtils {

namespace {

// Each function returns whether it has changed anything.
class UmlBalancer {
public:
    bool Balance(const Value& src, const Value& dst) {
        // Also covers null elements of collections, which stay null, unlike null fields.
        if (src.IsNull() || dst.IsNull() || src.Address() == dst.Address()) return false;
        if (src.Type() != dst.Type() || src.Type().Kind() != TypeKind::Class) return false;
        // Stops graphs that lead back to themselves. An error leaves `depth_` raised, so a
        // balancer serves one outer call only.
        if (++depth_ > DepthLimit) throw Exception(NestingOverflow());
        bool isChanged = false;
        for (const FieldInfo* field : src.Type().Fields()) {
            if (field->Has(FieldFlags::Private) || !field->CanWrite()) continue;
            // `|=` always evaluates its right side, so later fields are still balanced after a
            // change.
            isChanged |= BalanceField(*field, src, dst);
        }
        --depth_;
        return isChanged;
    }

private:
    bool BalanceField(const FieldInfo& field, const Value& srcOwner, const Value& dstOwner) {
        const TypeKind kind = field.Type().Kind();
        // The comparison relies on List and Map coming after Array in TypeKind.
        const bool isObject = kind == TypeKind::Class || kind == TypeKind::Any || kind >= TypeKind::Array;
        if (!isObject) return false;

        Value src = field.Get(srcOwner.Address());
        Value dst = field.Get(dstOwner.Address());
        if (src.IsNull() || dst.IsNull()) {
            // At most one of these two lines acts. Copying keeps the two objects from sharing the
            // value.
            if (!dst.IsNull()) field.Set(srcOwner.Address(), XmlUtil::CloneObject(dst));
            if (!src.IsNull()) field.Set(dstOwner.Address(), XmlUtil::CloneObject(src));
            return src.IsNull() != dst.IsNull();
        }
        if (kind == TypeKind::Map) return false;
        if (kind != TypeKind::Array && kind != TypeKind::List) return Balance(src, dst);

        const int difference = CountOf(src) - CountOf(dst);
        // With 2 elements in src and 5 in dst the difference is -3, and src gets copies of
        // elements 2 to 4. The local value is replaced too, because BalanceElements needs equal
        // counts.
        if (difference < 0) field.Set(srcOwner.Address(), src = Lengthened(src, dst));
        if (difference > 0) field.Set(dstOwner.Address(), dst = Lengthened(dst, src));
        // BalanceElements comes first, since `||` would skip it after a change of length.
        return BalanceElements(src, dst) || difference != 0;
    }

    bool BalanceElements(const Value& src, const Value& dst) {
        bool isChanged = false;
        for (int i = 0; i < CountOf(src); ++i) isChanged |= Balance(ElementOf(src, i), ElementOf(dst, i));
        return isChanged;
    }

    // The shorter collection with copies of the elements that only the longer one has. A list is extended
    // itself; an array is replaced by a new one, in the shape of the longer one.
    static Value Lengthened(const Value& shorter, const Value& longer) {
        const ContainerAccess& access = *longer.Type().Container();
        const int count = CountOf(shorter);
        const auto copyOf = [&](int index) { return XmlUtil::CloneObject(ElementOf(longer, index)); };
        if (longer.Type().Kind() == TypeKind::List) {
            for (int i = count; i < CountOf(longer); ++i) access.Add(shorter.Address(), copyOf(i));
            return shorter;
        }
        const Value array = access.New(longer.Type(), access.Lengths(longer.Address()));
        // Existing elements move over as they are; only the added ones are copies.
        for (int i = 0; i < CountOf(longer); ++i)
            access.SetAt(array.Address(), i, i < count ? ElementOf(shorter, i) : copyOf(i));
        return array;
    }

    static Value ElementOf(const Value& elements, int index) {
        return elements.Type().Container()->GetAt(elements.Address(), index);
    }

    int depth_ = 0;
};

}  // namespace

// Changes the objects in place; true if either of them was changed.
bool StructEquationBalancer(const Value& src, const Value& dst) {
    return UmlBalancer().Balance(src, dst);
}

}  // namespace Varnis::UmlUtils
