/*
 * Writes and reads the fields of a Record one after another, with nothing between them to mark
 * where a field begins. The order and the types of the calls are therefore the format. The stream
 * overloads and the two templates for the plain classes each spell it out, so a change to one has
 * to be made in all four.
 */
#include "benchmarks/framework/io/RecordCodec.h"

using namespace Varnis::IO;

// As for real messages, the codecs use only the abstract streams, and are compiled apart from their callers.
namespace Samples {

namespace {

// Put takes its width from the type of the field. The first eight fields need 32 bytes, and in
// full width the last three need 16 more, so a record takes 48.
void WritePlain(auto& output, const Record& record) {
    output.Put(record.IsReady);
    output.Put(record.Kind);
    output.Put(record.Angle);
    output.Put(record.Score);
    output.Put(record.Flags);
    output.Put(record.Time);
    output.Put(record.Speed);
    output.Put(record.Distance);
    output.PutV(record.Team);
    output.PutV(record.Owner);
    output.PutV(record.Coins);
}

void ReadPlain(auto& input, Record& record) {
    // Reads a byte and compares it, because copying a byte other than 0 or 1 into a bool would be
    // undefined.
    record.IsReady = input.template Get<std::uint8_t>() != 0;
    record.Kind = input.template Get<std::uint8_t>();
    record.Angle = input.template Get<std::int16_t>();
    record.Score = input.template Get<std::int32_t>();
    record.Flags = input.template Get<std::uint32_t>();
    record.Time = input.template Get<std::int64_t>();
    record.Speed = input.template Get<float>();
    record.Distance = input.template Get<double>();
    // The type has to be named here, as there is no argument to deduce it from. It must be that of
    // the field, or the fields behind it would be read from the wrong place.
    record.Team = input.template GetV<std::int32_t>();
    record.Owner = input.template GetV<std::uint32_t>();
    record.Coins = input.template GetV<std::int64_t>();
}

}  // namespace

void Write(IOutputStream& output, const Record& record) {
    output.PutBool(record.IsReady);
    output.PutU8(record.Kind);
    output.PutS16(record.Angle);
    output.PutS32(record.Score);
    output.PutU32(record.Flags);
    output.PutS64(record.Time);
    output.PutF32(record.Speed);
    output.PutF64(record.Distance);
    // Whether these three are really varints depends on the USE_VLQ setting of the stream, while
    // the plain classes fix it at compile time.
    output.PutVS32(record.Team);
    output.PutVU32(record.Owner);
    output.PutVS64(record.Coins);
}
void Write(PlainWriter<false>& output, const Record& record) {
    WritePlain(output, record);
}
void Write(PlainWriter<true>& output, const Record& record) {
    WritePlain(output, record);
}

// Fills a record that the caller provides and can use again, so reading needs no new record.
void Read(IInputStream& input, Record& record) {
    record.IsReady = input.GetBool();
    record.Kind = input.GetU8();
    record.Angle = input.GetS16();
    record.Score = input.GetS32();
    record.Flags = input.GetU32();
    record.Time = input.GetS64();
    record.Speed = input.GetF32();
    record.Distance = input.GetF64();
    record.Team = input.GetVS32();
    record.Owner = input.GetVU32();
    record.Coins = input.GetVS64();
}
void Read(PlainReader<false>& input, Record& record) {
    ReadPlain(input, record);
}
void Read(PlainReader<true>& input, Record& record) {
    ReadPlain(input, record);
}

}  // namespace Samples
