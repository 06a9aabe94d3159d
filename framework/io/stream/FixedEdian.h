#pragma once

#include <bit>
#include <cstddef>
#include <cstdint>
#include <limits>
#include <span>
#include <string>
#include <utility>

#include "framework/core/base/Symbols.h"
#include "framework/core/base/Text.h"
#include "framework/core/collections/ArrayList.h"
#include "framework/core/types/Value.h"
#include "framework/io/stream/ByteArray.h"
#include "framework/io/stream/IOUtil.h"
#include "framework/io/stream/NumberBytes.h"

namespace Varnis::IO {

// Single values in a fixed byte order, for formats that are not those of OutputStream:
//
//     const std::uint32_t width = LittleEdian::GetU32(header, position);
//     BigEdian::PutU16(stream, 7);
//
// Each operation works on an array, where it moves `pos` behind what it has read or written, or on a byte
// stream. Beyond the end of an array it raises IndexOutOfRangeException, beyond that of a stream
// EOFException.
template <std::endian Order>
class FixedEdian {
public:
    using Input = std::span<const std::uint8_t>;
    using Output = std::span<std::uint8_t>;

    // ---- Numbers. Floats are always little-endian.

    static bool GetBool(Input data, std::size_t& pos) { return GetU8(data, pos) != 0; }
    static std::uint8_t GetU8(Input data, std::size_t& pos) { return Get<std::uint8_t>(data, pos); }
    static std::int8_t GetS8(Input data, std::size_t& pos) { return Get<std::int8_t>(data, pos); }
    static std::uint16_t GetU16(Input data, std::size_t& pos) { return Get<std::uint16_t>(data, pos); }
    static std::int16_t GetS16(Input data, std::size_t& pos) { return Get<std::int16_t>(data, pos); }
    static std::uint32_t GetU32(Input data, std::size_t& pos) { return Get<std::uint32_t>(data, pos); }
    static std::int32_t GetS32(Input data, std::size_t& pos) { return Get<std::int32_t>(data, pos); }
    static std::uint64_t GetU64(Input data, std::size_t& pos) { return Get<std::uint64_t>(data, pos); }
    static std::int64_t GetS64(Input data, std::size_t& pos) { return Get<std::int64_t>(data, pos); }

    static void PutBool(Output data, std::size_t& pos, bool value) { PutU8(data, pos, value); }
    static void PutU8(Output data, std::size_t& pos, std::uint8_t value) { PutNumber(value, data, pos); }
    static void PutS8(Output data, std::size_t& pos, std::int8_t value) { PutNumber(value, data, pos); }
    static void PutU16(Output data, std::size_t& pos, std::uint16_t value) { PutNumber(value, data, pos); }
    static void PutS16(Output data, std::size_t& pos, std::int16_t value) { PutNumber(value, data, pos); }
    static void PutU32(Output data, std::size_t& pos, std::uint32_t value) { PutNumber(value, data, pos); }
    static void PutS32(Output data, std::size_t& pos, std::int32_t value) { PutNumber(value, data, pos); }
    static void PutU64(Output data, std::size_t& pos, std::uint64_t value) { PutNumber(value, data, pos); }
    static void PutS64(Output data, std::size_t& pos, std::int64_t value) { PutNumber(value, data, pos); }

    static bool GetBool(Stream& data) { return GetU8(data) != 0; }
    static std::uint8_t GetU8(Stream& data) { return IOUtil::TryReadByte(data); }
    static std::int8_t GetS8(Stream& data) { return Get<std::int8_t>(data); }
    static std::uint16_t GetU16(Stream& data) { return Get<std::uint16_t>(data); }
    static std::int16_t GetS16(Stream& data) { return Get<std::int16_t>(data); }
    static std::uint32_t GetU32(Stream& data) { return Get<std::uint32_t>(data); }
    static std::int32_t GetS32(Stream& data) { return Get<std::int32_t>(data); }
    static std::uint64_t GetU64(Stream& data) { return Get<std::uint64_t>(data); }
    static std::int64_t GetS64(Stream& data) { return Get<std::int64_t>(data); }
    static float GetF32(Stream& data) { return Get<float, std::endian::little>(data); }
    static double GetF64(Stream& data) { return Get<double, std::endian::little>(data); }

    static void PutBool(Stream& data, bool value) { PutU8(data, value); }
    static void PutU8(Stream& data, std::uint8_t value) { data.WriteByte(value); }
    static void PutS8(Stream& data, std::int8_t value) { PutNumber(value, data); }
    static void PutU16(Stream& data, std::uint16_t value) { PutNumber(value, data); }
    static void PutS16(Stream& data, std::int16_t value) { PutNumber(value, data); }
    static void PutU32(Stream& data, std::uint32_t value) { PutNumber(value, data); }
    static void PutS32(Stream& data, std::int32_t value) { PutNumber(value, data); }
    static void PutU64(Stream& data, std::uint64_t value) { PutNumber(value, data); }
    static void PutS64(Stream& data, std::int64_t value) { PutNumber(value, data); }
    static void PutF32(Stream& data, float value) { data.Write(NumberBytes(value)); }
    static void PutF64(Stream& data, double value) { data.Write(NumberBytes(value)); }

    // Written as one byte, whatever the width of the enumeration.
    template <class T>
    static T GetEnum8(Stream& data, const TypeInfo& enumType = TypeOf<T>()) {
        if (enumType.Kind() != TypeKind::Enum) throw InvalidCastException();
        const std::uint8_t number = GetU8(data);
        const bool isSigned = enumType.Underlying().Kind() == TypeKind::S8;
        return Value::OfEnum(enumType, isSigned ? static_cast<std::int8_t>(number) : number).template As<T>();
    }
    static void PutEnum8(Stream& data, const Value& enumData) {
        if (!enumData.Integer()) throw InvalidCastException();
        PutU8(data, static_cast<std::uint8_t>(*enumData.Integer()));
    }

    // ---- Bytes and texts

    // The bytes without a length.
    static void Get(Input data, std::size_t& pos, Output value);
    static void Put(Output data, std::size_t& pos, Input value);

    // S32 length and bytes. Null is written as empty; a negative length reads as null.
    static Ref<ByteArray> GetBytes(Input data, std::size_t& pos);
    static Ref<ByteArray> GetBytes(Stream& data);
    static void PutBytes(Output data, std::size_t& pos, const Ref<ByteArray>& value);
    static void PutBytes(Stream& data, const Ref<ByteArray>& value);

    // U16 count of UTF-8 bytes, at most 65535, and the bytes. Empty and null are both written as 0, which
    // reads as null.
    static Text GetUTF(Input data, std::size_t& pos);
    static Text GetUTF(Stream& data);
    static void PutUTF(Output data, std::size_t& pos, const Text& value);
    static void PutUTF(Stream& data, const Text& value);

    // ---- Arrays and lists: U16 count, then what action(data) reads or action(data, element) writes for each
    // element. Null is written as empty.

    template <class T, class GetData>
    static Ref<ArrayList<T>> GetList(Stream& data, GetData action) {
        const auto list = MakeRef<ArrayList<T>>();
        for (int count = GetU16(data); count > 0; --count) list->Add(action(data));
        return list;
    }
    template <class T, class GetData>
    static Ref<Array<T>> GetArray(Stream& data, GetData action) {
        const Ref<ArrayList<T>> list = GetList<T>(data, std::move(action));
        const auto array = MakeRef<Array<T>>(list->Count());
        std::ranges::move(list->AsSpan(), array->AsSpan().begin());
        return array;
    }
    template <class T, class PutData>
    static void PutList(Stream& data, const Ref<ArrayList<T>>& list, PutData action) {
        PutElements(data, list, action, "PutList overflow : ");
    }
    template <class T, class PutData>
    static void PutArray(Stream& data, const Ref<Array<T>>& array, PutData action) {
        PutElements(data, array, action, "PutArray overflow : ");
    }

private:
    static constexpr std::size_t kMost = std::numeric_limits<std::uint16_t>::max();

    template <class T>
    static T Get(Input data, std::size_t& pos) {
        std::array<std::uint8_t, sizeof(T)> bytes;
        Get(data, pos, bytes);
        return LoadNumber<T, Order>(bytes.data());
    }
    template <class T, std::endian NumberOrder = Order>
    static T Get(Stream& data) {
        std::array<std::uint8_t, sizeof(T)> bytes;
        IOUtil::ReadToEnd(data, bytes);
        return LoadNumber<T, NumberOrder>(bytes.data());
    }
    static void PutNumber(auto value, Output data, std::size_t& pos) {
        Put(data, pos, NumberBytes<Order>(value));
    }
    static void PutNumber(auto value, Stream& data) { data.Write(NumberBytes<Order>(value)); }

    template <class Elements, class PutData>
    static void PutElements(Stream& data, const Ref<Elements>& elements, PutData& action,
                            const char* overflow) {
        if (!elements) return PutU16(data, 0);
        const auto count = static_cast<std::size_t>(elements->Count());
        if (count > kMost)
            throw IOException(overflow + FullNameOf(typeid(Elements)) + "\nSize=" + std::to_string(count));
        PutU16(data, static_cast<std::uint16_t>(count));
        for (const auto& element : elements->AsSpan()) action(data, element);
    }
};

using LittleEdian = FixedEdian<std::endian::little>;
using BigEdian = FixedEdian<std::endian::big>;

extern template class FixedEdian<std::endian::little>;
extern template class FixedEdian<std::endian::big>;

}  // namespace Varnis::IO
