/*
 * Walks two graphs side by side and records where they differ, with a path to each place. Classes
 * and containers are split into keyed parts, which are matched by key and compared in turn; other
 * values are compared whole. The results gather in one GraphComparison while the recursion runs.
 * The graphs must have no cycles, because visited objects are not remembered.
 */
#include "framework/reflect/graphs/Differences.h"

#include <algorithm>

#include "framework/core/collections/ObjectParts.h"

namespace Varnis {

namespace {

struct Part {
    MemberKey Key;
    Value Content;
};

std::vector<Part> KeyedPartsOf(const Value& value) {
    std::vector<Part> parts;
    ForEachPart(value, [&](const MemberKey& key, const Value& part) {
        parts.push_back({key, part});
        return false;
    });
    return parts;
}

// From "guests", the key 1 gives "guests[1]", and the member "name" then gives "guests[1].name".
// At the root, where the owner is empty, a member has no leading dot.
std::string PathOf(const std::string& owner, const MemberKey& key) {
    if (key.Member == nullptr) return owner + "[" + key.Key.ToString() + "]";
    return owner.empty() ? std::string(key.Member->Name) : owner + "." + std::string(key.Member->Name);
}

// A structure that is no container is not split, so a change in one of its fields is reported for
// the whole structure.
bool IsHolder(const TypeInfo& type) {
    return type.Kind() == TypeKind::Class || type.Container() != nullptr;
}

// Tells arrays of 2 x 3 and 3 x 2 apart, which both have six parts. Empty for values without such
// lengths.
std::vector<std::int32_t> LengthsOf(const Value& value) {
    const ContainerAccess* const access = value.Type().Container();
    return access != nullptr && access->Lengths != nullptr ? access->Lengths(value.Address())
                                                           : std::vector<std::int32_t>();
}

// Compares two values that have no parts.
bool AreEqual(const Value& a, const Value& b) {
    // Two dates can be equal although one is local time and one is not. Here that is a difference.
    if (a.Type().Kind() == TypeKind::DateTime)
        return a == b && a.As<DateTime>().Kind() == b.As<DateTime>().Kind();
    return a == b;
}

class Comparer {
public:
    void Compare(const std::string& path, const Value& written, const Value& read) {
        ++result.Compared;
        if (written.IsNull() && read.IsNull()) return;
        // Values of different types are reported once, here, and their parts are not compared.
        if (written.IsNull() || read.IsNull() || written.Type() != read.Type())
            return Add(DifferenceKind::Value, path, written, read);
        if (!IsHolder(written.Type())) {
            if (!AreEqual(written, read)) Add(DifferenceKind::Value, path, written, read);
            return;
        }
        const std::vector<Part> parts = KeyedPartsOf(written);
        const std::vector<Part> others = KeyedPartsOf(read);
        if (parts.size() != others.size() || LengthsOf(written) != LengthsOf(read))
            return Add(DifferenceKind::Value, path, written, read);

        bool isInOrder = true;
        for (std::size_t i = 0; i < parts.size(); ++i) {
            const MemberKey& key = parts[i].Key;
            // Searches by key and not by position, so that maps in another order still have their
            // entries compared with the right partners.
            const auto other = std::ranges::find_if(others, [&](const Part& part) {
                return part.Key.Member == key.Member && part.Key.Key == key.Key;
            });
            if (other == others.end()) return Add(DifferenceKind::Value, path, written, read);
            if (other != others.begin() + static_cast<std::ptrdiff_t>(i)) isInOrder = false;
            Compare(PathOf(path, key), parts[i].Content, other->Content);
        }
        // With the keys a, b written and b, a read, a is found at position 1 instead of 0, which
        // gives one Order difference besides those of the contents.
        if (!isInOrder) Add(DifferenceKind::Order, path, written, read);
    }

    GraphComparison result;

private:
    void Add(DifferenceKind kind, const std::string& path, const Value& written, const Value& read) {
        result.Differences.push_back({kind, path, written, read});
    }
};

}  // namespace

GraphComparison CompareGraphs(const Value& written, const Value& read) {
    Comparer comparer;
    comparer.Compare("", written, read);
    // A member of a local object is not moved on return by itself, hence the explicit move.
    return std::move(comparer.result);
}

std::vector<Value> PartsOf(const Value& value) {
    std::vector<Value> values;
    for (Part& part : KeyedPartsOf(value)) values.push_back(std::move(part.Content));
    return values;
}

}  // namespace Varnis
