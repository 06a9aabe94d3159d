#include "tests/protocol/codec/Filler.h"

#include "framework/core/types/ContainerTypes.h"
#include "framework/core/types/NumberKinds.h"
#include "framework/io/stream/IExternalizable.h"

using namespace Varnis;

namespace {

// The most objects inside each other. Deeper ones are null.
constexpr int kDeepest = 4;

bool IsContainer(const TypeInfo& type) {
    return type.Container() != nullptr;
}

// Whether the fields of a class are written with their names.
bool IsRawRecord(const TypeInfo& type) {
    return type.Kind() == TypeKind::Class && !TypeOf<IO::ISerializable>().IsAssignableFrom(type);
}

Value Choose(Varnis::Random& random, std::initializer_list<Value> values) {
    return values.begin()[random.Next(static_cast<std::int32_t>(values.size()))];
}

}  // namespace

Ref<Object> Filler::Make(const TypeInfo& type, Content content) {
    const Value object = type.Create();
    Fill(type, object, content, 0);
    return object.As<Ref<Object>>();
}

void Filler::Fill(const TypeInfo& type, const Value& object, Content content, int depth) {
    const bool isRaw = IsRawRecord(type);
    for (const FieldInfo* field : type.Fields()) {
        if (field->Has(FieldFlags::Private) || field->Has(FieldFlags::Local)) continue;
        const Value value = MakeValue(field->Type(), content, depth, isRaw);
        // In such a record, null fields are left out and read as their defaults.
        if (isRaw && value.IsNull() && !field->Get(object.Address()).IsNull()) continue;
        if (content == Content::Random || field->Type().HasNull()) field->Set(object.Address(), value);
    }
    // Some types write all their fields only if these have the right values.
    if (content == Content::Null) return;
    if (const FieldInfo* const code = type.Field("s2c_code")) code->Set(object.Address(), 201);
    if (const FieldInfo* const entered = type.Field("IsEnetered")) entered->Set(object.Address(), true);
}

Value Filler::MakeValue(const TypeInfo& type, Content content, int depth, bool isRaw) {
    const bool isMissing = type.HasNull() && random_.Next(8) == 0;
    if (content == Content::Null || (content == Content::Random && isMissing)) return nullptr;
    if (IsContainer(type)) return MakeContainer(type, content, depth, isRaw);
    if (content == Content::Empty) return type.Kind() == TypeKind::Text ? Value("") : Value();
    return MakeRandom(type, depth, isRaw);
}

Value Filler::MakeRandom(const TypeInfo& type, int depth, bool isRaw) {
    Value value;
    if (VisitNumberKind(type.Kind(), [&]<class T>(T) {
            if constexpr (std::integral<T>) {
                value = static_cast<T>(Bits());
            } else {
                value = static_cast<T>(static_cast<double>(random_.Next(-1'000'000, 1'000'000)) / 64);
            }
        }))
        return value;
    switch (type.Kind()) {
        case TypeKind::Bool:
            return random_.Next(2) == 1;
        case TypeKind::Text:
            return Choose(random_,
                          {"", "a", "两个字", "\xF0\x9F\x8E\xB2 dice", std::string(300, 'x').c_str()});
        case TypeKind::DateTime:
            return DateTime(random_.Next(1950, 2100), random_.Next(1, 13), random_.Next(1, 29), 12,
                            random_.Next(60), random_.Next(60), random_.Next(1000),
                            static_cast<DateTimeKind>(random_.Next(3)));
        case TypeKind::TimeSpan:
            return TimeSpan::FromMilliseconds(random_.Next(1 << 30));
        case TypeKind::Enum: {
            if (!isRaw) return Value::OfEnum(type, static_cast<std::int32_t>(Bits()));
            const auto count = static_cast<std::int32_t>(type.Members().size());
            return Value::OfEnum(type, type.Members()[static_cast<std::size_t>(random_.Next(count))].Number);
        }
        case TypeKind::Any:
            return Choose(random_, {7, "seven", 7.5, true, DateTime(2024, 2, 29)});
        default:
            return MakeObject(type, depth + 1, isRaw);
    }
}

Value Filler::MakeContainer(const TypeInfo& type, Content content, int depth, bool isRaw) {
    const ContainerAccess& access = *type.Container();
    const std::int32_t count = content == Content::Empty || depth == kDeepest ? 0 : random_.Next(4);
    const Value container = access.New(type, std::span(&count, 1));
    const auto make = [&](const TypeInfo& part) {
        // Raw data cannot express null in a collection, and keys are never null.
        const bool isRawPart = isRaw || part.Kind() == TypeKind::Any || IsRawRecord(part);
        const bool isKey = type.Kind() == TypeKind::Map && &part == type.Arguments()[0];
        return isRawPart || isKey ? MakeRandom(part, depth, isRawPart)
                                  : MakeValue(part, content, depth, false);
    };
    for (std::int32_t i = 0; i < count; ++i) {
        const TypeInfo& first = *type.Arguments()[0];
        if (type.Kind() == TypeKind::Map) {
            const Value key = make(first);
            access.PutEntry(container.Address(), key, make(*type.Arguments()[1]));
        } else if (type.Kind() == TypeKind::Array) {
            access.SetAt(container.Address(), i, make(first));
        } else {
            access.Add(container.Address(), make(first));
        }
    }
    return container;
}

Value Filler::MakeObject(const TypeInfo& place, int depth, bool isRaw) {
    if (depth > kDeepest && !isRaw) return nullptr;
    std::vector<const TypeInfo*> fitting;
    for (const TypeInfo* type : types_)
        if (place.IsAssignableFrom(*type)) fitting.push_back(type);
    const TypeInfo& type =
        fitting.empty() ? place
                        : *fitting[static_cast<std::size_t>(random_.Next(static_cast<int>(fitting.size())))];
    const Value object = type.Create();
    Fill(type, object, depth > kDeepest ? Content::Empty : Content::Random, depth);
    return object;
}

std::uint64_t Filler::Bits() {
    const auto half = [&] { return static_cast<std::uint64_t>(random_.Next(1 << 30)); };
    const std::uint64_t bits = half() << 34 ^ half() << 15 ^ half();
    // A quarter of the numbers have all bits set, or none.
    return random_.Next(4) == 0 ? bits % 2 - 1 : bits;
}
