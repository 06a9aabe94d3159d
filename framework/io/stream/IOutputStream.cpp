/*
 * Writes dates, big numbers, boxed enumerations and objects through the primitive operations.
 * PutObj first lets ResolveHead write the head and find the codec, then hands the body to that
 * codec or to the object's own WriteExternal. Object bodies pass through WriteBody, which counts
 * the nesting and runs the hooks around them.
 */
#include "framework/io/stream/IOutputStream.h"

#include <string>

namespace Varnis::IO {

namespace {

// The number of a boxed enumeration, which must have exactly that width.
std::int64_t EnumOf(const Value& value, TypeKind width) {
    const auto* held = std::get_if<Value::EnumNumber>(&value.Get());
    // Equal width means that the narrowing casts in PutEnum32 and PutEnum8 cut nothing off.
    if (held == nullptr || held->Type->Underlying().Kind() != width) throw InvalidCastException();
    return held->Number;
}

template <class T, class Write>
void WriteBody(IOutputStream& output, T& value, bool hasHooks, Write write) {
    // Held until the hooks and the body are done, so objects written by a hook count as nested
    // too.
    const IOStream::Nesting<IOException> nesting(output);
    if (!hasHooks) return write();
    if (auto* const before = dynamic_cast<IBeforeExternalizable*>(&value)) before->BeforeWrite(output);
    write();
    if (auto* const after = dynamic_cast<IAfterExternalizable*>(&value)) after->AfterWrite(output);
}

}  // namespace

void IOutputStream::PutDateTime(DateTime time) {
    PutVS64(time.ToBinary());
}

void IOutputStream::PutTimeSpan(TimeSpan span) {
    // The division drops what is below a millisecond: 1.9 ms is written as 1.
    PutVU64(static_cast<std::uint64_t>(span.Ticks() / TimeSpan::TicksPerMillisecond));
}

void IOutputStream::PutBigInt(const BigInteger& number) {
    PutBytes(std::span<const std::uint8_t>(number.ToBytes()));
}

void IOutputStream::PutEnum32(const Value& value) {
    PutS32(static_cast<std::int32_t>(EnumOf(value, TypeKind::S32)));
}

void IOutputStream::PutEnum8(const Value& value) {
    PutU8(static_cast<std::uint8_t>(EnumOf(value, TypeKind::U8)));
}

void IOutputStream::PutObj(Object* object) {
    const TypeCodec* codec = nullptr;
    if (!ResolveHead(object, codec)) return;
    if (codec != nullptr && !codec->IsExternalizable) return EncodeSerializable(*codec, *object);
    IExternalizable& value = CastTo<IExternalizable>(*object);
    // Without a codec nothing tells whether the type has hooks, so WriteBody must look for them by
    // dynamic_cast.
    WriteBody(*this, value, codec == nullptr || codec->HasHooks, [&] { value.WriteExternal(*this); });
}

bool IOutputStream::ResolveHead(const Object* value, const TypeCodec*& codec) {
    if (value == nullptr) {
        PutS32(NULL_MESSAGE_CODE);
        return false;
    }
    const TypeInfo& type = value->GetType();
    codec = CodecOf(type);
    if (codec != nullptr) {
        PutS32(codec->MessageID);
        return true;
    }
    // Checked before the first Put, so a refused type leaves no bytes of a head behind.
    if (dynamic_cast<const IExternalizable*>(value) == nullptr)
        throw IOException("Can Not Encode Message : " + type.FullName());
    PutS32(INVALID_MESSAGE_CODE);
    PutUTFView(type.FullName());
    return true;
}

void IOutputStream::EncodeExternalizable(IExternalizable& value) {
    WriteBody(*this, value, true, [&] { value.WriteExternal(*this); });
}

void IOutputStream::EncodeSerializable(const TypeCodec& codec, Object& value) {
    WriteBody(*this, value, codec.HasHooks, [&] { codec.DoWrite(*this, value); });
}

}  // namespace Varnis::IO
