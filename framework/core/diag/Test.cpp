#include "framework/core/diag/Test.h"

#include <algorithm>
#include <array>
#include <exception>
#include <limits>
#include <vector>

#include "framework/core/types/ContainerTypes.h"
#include "framework/core/types/ReflectionExt.h"
#include "framework/core/types/TypeRegistry.h"
#include "framework/core/util/NumberText.h"
#include "framework/core/util/RandomChoice.h"

namespace Varnis::Test {

namespace {

// How deep objects and collections may be nested. Real data seldom goes deeper, and a class with two fields
// of its own type doubles its size at each level.
constexpr int kDeepest = 8;

class Generator {
public:
    Generator(Random& random, std::int32_t lengthMin, std::int32_t lengthMax)
        : random_(random), lengthMin_(lengthMin), lengthMax_(std::max(lengthMin, lengthMax)) {}

    // Null after any error.
    Value Make(const TypeInfo& type) {
        Value value;
        ++depth_;
        try {
            value = MakeByKind(type);
        } catch (const std::exception&) {
        }
        --depth_;
        return value;
    }

    void Fill(const Value& object) {
        for (const FieldInfo* field : object.Type().Fields()) {
            if (!field->Has(FieldFlags::Private)) field->Set(object.Address(), MakeForPlace(field->Type()));
        }
    }

private:
    Value MakeByKind(const TypeInfo& type) {
        switch (type.Kind()) {
            case TypeKind::Any:
                return MakeOfAnyKind();
            case TypeKind::Text:
                return ToText(Next());
            case TypeKind::Bool:
                return Next() % 2 == 1;
            case TypeKind::U8:
                return static_cast<std::uint8_t>(Next());
            case TypeKind::S8:
                return static_cast<std::int8_t>(Next());
            case TypeKind::U16:
                return static_cast<std::uint16_t>(Next());
            case TypeKind::S16:
                return static_cast<std::int16_t>(Next());
            case TypeKind::U32:
                return static_cast<std::uint32_t>(Next());
            case TypeKind::S32:
                return Next();
            case TypeKind::U64:
                return static_cast<std::uint64_t>(Next());
            case TypeKind::S64:
                return static_cast<std::int64_t>(Next());
            case TypeKind::F32:
                return static_cast<float>(random_.NextDouble());
            case TypeKind::F64:
                return random_.NextDouble();
            case TypeKind::Char:
                return static_cast<char16_t>(u'0' + random_.Next(10));
            case TypeKind::DateTime:
                return DateTime::Now();
            case TypeKind::TimeSpan:
                return TimeSpan::FromMilliseconds(Next());
            case TypeKind::BigInteger:
                return BigInteger(Next());
            case TypeKind::Enum:
                return Value::OfEnum(type, CUtils::GetRandomInArray(random_, type.Members()).Number);
            case TypeKind::Array:
            case TypeKind::List:
            case TypeKind::Map:
            case TypeKind::Class:
                return depth_ <= kDeepest ? MakeShared(type) : Value();
            default:
                return Value();
        }
    }

    Value MakeOfAnyKind() {
        static constexpr auto kinds = std::to_array<TypeFunction>(
            {&TypeOf<Value>, &TypeOf<Text>, &TypeOf<bool>, &TypeOf<std::uint8_t>, &TypeOf<char16_t>,
             &TypeOf<Decimal>, &TypeOf<double>, &TypeOf<std::int16_t>, &TypeOf<std::int32_t>,
             &TypeOf<std::int64_t>, &TypeOf<std::int8_t>, &TypeOf<float>, &TypeOf<std::uint16_t>,
             &TypeOf<std::uint32_t>, &TypeOf<std::uint64_t>, &TypeOf<Array<std::uint8_t>>, &TypeOf<DateTime>,
             &TypeOf<TimeSpan>, &TypeOf<BigInteger>});
        const TypeInfo& type = CUtils::GetRandomInArray(random_, kinds)();
        return type.Kind() == TypeKind::Any ? type.Create() : Make(type);
    }

    Value MakeShared(const TypeInfo& type) {
        const TypeInfo* key = nullptr;
        const TypeInfo* element = nullptr;
        if (type.Kind() == TypeKind::Array) return MakeArray(type, *type.Arguments()[0]);
        if (ReflectionExt::IsGenericList(type, element)) return MakeList(type, *element);
        if (ReflectionExt::IsGenericMap(type, key, element)) return MakeMap(type, *key, *element);
        if (type.IsAbstract()) {
            const TypeInfo* concrete =
                CUtils::GetRandomInArray(random_, ReflectionUtil::GetNoneVirtualSubTypes(type));
            return concrete != nullptr ? MakeShared(*concrete) : Value();
        }
        const Value object = type.Create();
        Fill(object);
        return object;
    }

    Value MakeArray(const TypeInfo& type, const TypeInfo& element) {
        std::vector<std::int32_t> lengths(static_cast<std::size_t>(type.Rank()));
        for (std::int32_t& length : lengths) {
            length = NextLength();
            if (length < 0) return Value();
        }
        const ContainerAccess& access = *type.Container();
        const Value array = access.New(type, lengths);
        const std::int32_t count = access.Count(array.Address());
        for (std::int32_t i = 0; i < count; ++i) access.SetAt(array.Address(), i, MakeForPlace(element));
        return array;
    }

    Value MakeList(const TypeInfo& type, const TypeInfo& element) {
        const std::int32_t length = NextLength();
        if (length < 0) return Value();
        const Value list = type.Create();
        for (std::int32_t i = 0; i < length; ++i)
            type.Container()->Add(list.Address(), MakeForPlace(element));
        return list;
    }

    Value MakeMap(const TypeInfo& type, const TypeInfo& key, const TypeInfo& element) {
        const std::int32_t length = NextLength();
        if (length < 0) return Value();
        // A key that is drawn again takes the later value.
        HashMap<Value, Value> entries;
        for (std::int32_t i = 0; i < length; ++i) {
            Value drawn = MakeForPlace(key);
            entries.Put(std::move(drawn), MakeForPlace(element));
        }
        const Value map = type.Create();
        for (const auto& [drawn, value] : entries) type.Container()->AddEntry(map.Address(), drawn, value);
        return map;
    }

    // Decimals and structures get their first value where there is no null.
    Value MakeForPlace(const TypeInfo& type) {
        Value value = Make(type);
        return value.IsNull() && !type.HasNull() ? type.Create() : value;
    }

    std::int32_t Next() { return random_.Next(std::numeric_limits<std::int32_t>::max()); }
    std::int32_t NextLength() { return random_.Next(lengthMin_, lengthMax_); }

    Random& random_;
    const std::int32_t lengthMin_;
    const std::int32_t lengthMax_;
    int depth_ = 0;
};

}  // namespace

Value GetRandomValue(Random& random, const TypeInfo& type, std::int32_t arrayLengthMin,
                     std::int32_t arrayLengthMax) {
    return Generator(random, arrayLengthMin, arrayLengthMax).Make(type);
}

Value FillRandomValue(Random& random, const Value& ret, std::int32_t arrayLengthMin,
                      std::int32_t arrayLengthMax) {
    try {
        Generator(random, arrayLengthMin, arrayLengthMax).Fill(ret);
        return ret;
    } catch (const std::exception&) {
        return Value();
    }
}

}  // namespace Varnis::Test
