#include "framework/io/stream/IInputStream.h"

#include <string>

#include "framework/core/types/TypeRegistry.h"
#include "framework/core/util/Format.h"

namespace Varnis::IO {

namespace {

template <class T, class Read>
void ReadBodyOf(IInputStream& input, T& value, bool hasHooks, Read read) {
    const IOStream::Nesting<IOException> nesting(input);
    if (!hasHooks) return read();
    if (auto* const before = dynamic_cast<IBeforeExternalizable*>(&value)) before->BeforeRead(input);
    read();
    if (auto* const after = dynamic_cast<IAfterExternalizable*>(&value)) after->AfterRead(input);
}

// `type` is null for an unknown type.
Ref<Object> Make(const TypeInfo* type, const Text& name) {
    if (type == nullptr || type->IsAbstract()) throw IOException("Can Not Resolve Type Name : " + name.Str());
    Ref<Object> object = type->CreateToRead().TakeObject();
    if (object == nullptr) throw InvalidCastException();
    return object;
}

// All types of one generic definition share a codec, so the type of the place tells which of them is meant.
const TypeInfo& ClosedBy(const TypeInfo& place, const TypeInfo& known) {
    return !known.Definition().empty() && known.Definition() == place.Definition() ? place : known;
}

// The data class of that name if the place can hold it, otherwise the type of the place.
const TypeInfo& Named(const Text& name, const TypeInfo& place) {
    const TypeInfo* const named = ReflectionUtil::GetDataType(name);
    return named != nullptr && place.IsAssignableFrom(*named) ? *named : place;
}

}  // namespace

DateTime IInputStream::GetDateTime() {
    return DateTime::FromBinary(GetVS64());
}

TimeSpan IInputStream::GetTimeSpan() {
    const std::uint64_t milliseconds = GetVU64();
    constexpr std::uint64_t kEnd = 922'337'203'685'477;
    if (milliseconds >= kEnd) throw OverflowException();
    return TimeSpan::FromMilliseconds(static_cast<std::int64_t>(milliseconds));
}

BigInteger IInputStream::GetBigInt() {
    return BigInteger::FromBytes(GetBytes()->AsSpan());
}

bool IInputStream::ResolveHead(const TypeCodec*& codec, Text& name) {
    const std::int32_t id = GetS32();
    if (id == NULL_MESSAGE_CODE) return false;
    if (id == INVALID_MESSAGE_CODE) {
        name = GetUTF();
        SetLastResolvedHead(name.Str());
        codec = Factory()->GetCodecByName(name);
        return true;
    }
    codec = CodecOf(id);
    if (codec == nullptr)
        throw IOException(
            Format("Can Not Resolve Message : 0x{0:X} : Last Resolved = {1}", id, LastResolvedHead()));
    SetLastResolvedHead(codec->MessageType);
    return true;
}

Ref<Object> IInputStream::GetObject(const TypeInfo& type, const Ref<Object>& instance) {
    const TypeCodec* codec = nullptr;
    Text name;
    if (!ResolveHead(codec, name)) return nullptr;
    const TypeInfo& found = codec != nullptr ? ClosedBy(type, codec->MessageType) : Named(name, type);
    if (!type.IsAssignableFrom(found)) throw InvalidCastException();
    const bool isGiven =
        codec != nullptr && instance != nullptr && found.IsAssignableFrom(instance->GetType());
    Ref<Object> value = isGiven ? instance : Make(&found, name);
    ReadBody(codec, *value);
    return value;
}

Ref<Object> IInputStream::GetObject(const TypeInfo* expected) {
    const TypeCodec* codec = nullptr;
    Text name;
    if (!ResolveHead(codec, name)) return nullptr;
    const TypeInfo* const type = codec != nullptr ? &codec->MessageType : ReflectionUtil::GetDataType(name);
    if (type != nullptr && expected != nullptr && !expected->IsAssignableFrom(*type))
        throw InvalidCastException();
    Ref<Object> value = Make(type, name);
    ReadBody(codec, *value);
    return value;
}

void IInputStream::ReadBody(const TypeCodec* codec, Object& object) {
    if (codec != nullptr && !codec->IsExternalizable) return DecodeSerializable(*codec, object);
    IExternalizable& value = CastTo<IExternalizable>(object);
    ReadBodyOf(*this, value, codec == nullptr || codec->HasHooks, [&] { value.ReadExternal(*this); });
}

void IInputStream::DecodeExternalizable(IExternalizable& value) {
    ReadBodyOf(*this, value, true, [&] { value.ReadExternal(*this); });
}

void IInputStream::DecodeSerializable(const TypeCodec& codec, Object& value) {
    SetLastResolvedHead(codec.MessageType);
    ReadBodyOf(*this, value, codec.HasHooks, [&] { codec.DoRead(*this, value); });
}

Ref<Array<Text>> IInputStream::GetUTFArray() {
    return GetArray<Text>([this] { return GetUTF(); });
}

Ref<ArrayList<Text>> IInputStream::GetUTFList() {
    return GetList<Text>([this] { return GetUTF(); });
}

std::int32_t IInputStream::GetCount() {
    const std::int32_t count = GetAnyCount();
    if (count < -1) throw IOException("Collection underflow : " + std::to_string(count));
    return count;
}

std::int32_t IInputStream::GetAnyCount() {
    const std::int32_t count = GetVS32();
    if (count > ARRAY_LIMIT) RefuseCount(count);
    return count;
}

}  // namespace Varnis::IO
