#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "framework/core/collections/ArrayList.h"
#include "framework/io/codec/IOStreamPool.h"
#include "framework/io/messages/INetPackageCodec.h"
#include "zone/data/root/TemplateManager.h"

namespace Orbel::Data {

namespace Message {

// A message together with its encoded form.
template <class T>
struct PreEncodeEntry {
    Ref<T> message;
    std::vector<std::uint8_t> binary;
};

}  // namespace Message

// Turns the messages of zones into bytes and back. Records of templates travel as their serial numbers, so
// both ends need the same data root.
//
//     BattleCodec codec(root->Templates(), false);
//     std::vector<std::uint8_t> bytes;
//     codec.doEncode(action, bytes);
//
// A message is the id of its type, followed by its body. A batch is several messages in a row. Data that
// cannot be read or written raise an error.
class BattleCodec : public IO::IOStreamPool,
                    public Varnis::Protocol::INetPackageCodec,
                    public Varnis::Protocol::IBinaryPackageCodec {
public:
    // Knows the types of ZoneDataFactory::Codec() and all messages. With `singleThread`, only one thread may
    // use the codec.
    BattleCodec(Template::TemplateManager& templates, bool singleThread);

    Template::TemplateManager& Templates() const noexcept { return templates_; }

    // ---- One message. The result is false for null. A stream can contain null; a vector stays empty for it.

    virtual bool doDecode(IO::IInputStream& input, Ref<Object>& message);
    virtual bool doEncode(IO::IOutputStream& output, const Ref<Object>& message);
    bool doDecode(IO::Stream& input, Ref<Object>& message) override;
    bool doEncode(IO::Stream& output, const Ref<Object>& message) override;
    bool doDecode(std::span<const std::uint8_t> input, Ref<Object>& message) override;
    bool doEncode(const Ref<Object>& message, std::vector<std::uint8_t>& output) override;

    // Writes the length of the message before it, as an S32, for transports that do not separate messages.
    bool doEncodeTo(const Ref<Object>& message, std::vector<std::uint8_t>& bytes);
    // Writes the same at the position of the buffer, and leaves the position there.
    bool doEncodeTo(const Ref<Object>& message, IO::MemoryStream& buffer);

    // ---- Several messages. Nulls are left out; a message of another class than T raises
    // InvalidCastException.

    template <class Messages>
    std::vector<std::uint8_t> Encode(const Messages& messages) {
        const auto stream = AllocStream();
        EncodeTo(*stream, messages);
        return stream->ToArray();
    }
    // Returns the number of messages.
    template <class Messages>
    std::int32_t EncodeTo(IO::Stream& stream, const Messages& messages) {
        const auto output = AllocOutputAutoRelease(IO::Borrow(stream), false);
        std::int32_t count = 0;
        for (const auto& message : messages) count += doEncode(*output, message);
        return count;
    }
    // Reads all messages up to the end of the stream. Returns their number.
    template <class T>
    std::int32_t DecodeAll(IO::Stream& stream, ArrayList<Ref<T>>& list) {
        const std::int32_t before = list.Count();
        while (const Ref<T> message = DecodeOne<T>(stream)) list.Add(message);
        return list.Count() - before;
    }
    // The next message. Null at the end of the stream.
    template <class T>
    Ref<T> DecodeOne(IO::Stream& stream) {
        Ref<Object> message;
        while (stream.Position() < stream.Length())
            if (doDecode(stream, message)) return message.Cast<T>();
        return nullptr;
    }

    // A copy, made by writing the object and reading it back.
    template <class T>
    Ref<T> Clone(const Ref<T>& src) {
        const auto stream = AllocStream();
        doEncode(*stream, src);
        stream->SetPosition(0);
        return DecodeOne<T>(*stream);
    }

private:
    Template::TemplateManager& templates_;
};

}  // namespace Orbel::Data
