#pragma once

#include <cstdint>
#include <functional>
#include <initializer_list>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "framework/core/collections/HashMap.h"
#include "framework/core/log/Logger.h"
#include "framework/core/types/Assembly.h"
#include "framework/io/codec/GenCode.h"
#include "framework/io/stream/IExternalizableFactory.h"

namespace Varnis::IO {

// The types that a codec can read and write. Each codec of the system derives from this class and registers
// its types in its constructor:
//
//     Serializer::Serializer() { RegistCodeGenFields({RoomCodecs(), ChatCodecs()}); }
//
// After that the codec does not change, and any number of threads may read it.
//
// A type is registered once: a second registration changes nothing. A type that cannot be registered is
// logged and raises an Exception; the types before it stay.
class MessageFactoryGenerator : public IExternalizableFactory {
public:
    MessageFactoryGenerator() = default;
    // Takes the types of another factory, but not its settings.
    explicit MessageFactoryGenerator(Ref<const IExternalizableFactory> other) {
        RegistCodec(std::move(other));
    }
    MessageFactoryGenerator(const MessageFactoryGenerator&) = delete;
    MessageFactoryGenerator& operator=(const MessageFactoryGenerator&) = delete;

    // ---- Settings of the streams that get this factory afterwards

    std::int32_t ArrayLimit() const override { return arrayLimit_; }
    void SetArrayLimit(std::int32_t limit) noexcept { arrayLimit_ = limit; }
    std::int32_t BytesLimit() const override { return bytesLimit_; }
    void SetBytesLimit(std::int32_t limit) noexcept { bytesLimit_ = limit; }
    bool UseVLQ() const override { return useVLQ_; }
    void SetUseVLQ(bool useVLQ) noexcept { useVLQ_ = useVLQ; }

    // Whether every registered type is logged.
    void SetVerbose(bool verbose) noexcept { verbose_ = verbose; }

    // ---- Questions

    const TypeCodec* GetCodec(std::int32_t id) const override { return ids_.Get(id); }
    const TypeInfo* GetType(std::int32_t id) const override { return TypeIn(GetCodec(id)); }
    const TypeCodec* GetCodec(const TypeInfo& type) const override;
    std::int32_t GetTypeID(const TypeInfo& type) const override;
    const TypeCodec* GetCodecByName(const Text& name) const override;
    const TypeInfo* GetTypeByName(const Text& name) const override { return TypeIn(GetCodecByName(name)); }

    std::vector<Ref<const TypeCodec>> AllTypes() const override;
    std::vector<Ref<const TypeCodec>> ListAllCodec() const { return AllTypes(); }
    // A line for each type, by id: the prefix, the id and the name.
    std::string ListAll(std::string_view prefix) const;

    // Negative if x comes before y. Types are ordered by their ids; types without an id come first, by name.
    virtual int Compare(const TypeInfo& x, const TypeInfo& y) const;
    virtual int Compare(const TypeCodec& x, const TypeCodec& y) const;

    // ---- Registration. An id of 0 makes a type known by its name only.

    // Does nothing for a type that is registered already.
    virtual bool TryAddType(Ref<const TypeCodec> codec);

    // Registers a class with functions that read and write its body.
    virtual bool RegistClass(std::int32_t msgid, const TypeInfo& type, TypeCodec::ReadBody read,
                             TypeCodec::WriteBody write);
    template <class T, class Read, class Write>
    bool RegistClass(std::int32_t msgid, Read read, Write write) {
        return RegistClass(
            msgid, TypeOf<T>(),
            [read](IInputStream& input, Object& object) { read(input, CastTo<T>(object)); },
            [write](IOutputStream& output, Object& object) { write(output, CastTo<T>(object)); });
    }

    // Registers a class that writes itself. An id that the class or its nearest base declares replaces
    // `msgid`.
    virtual bool RegistExternalizable(const TypeInfo& type, std::int32_t msgid);
    bool RegistExternalizable(std::int32_t msgid, const TypeInfo& type) {
        return RegistExternalizable(type, msgid);
    }
    // Registers all such classes of the modules. A `filter` that is not null chooses among them.
    virtual void RegistExternalizableAssembly(
        const std::vector<const Assembly*>& modules,
        const std::function<bool(const TypeInfo& type)>& filter = nullptr);

    // Registers every type in the tables, by ascending id; then the types of their fields that write
    // themselves and declare an id.
    void RegistCodeGenFields(std::initializer_list<std::span<const GenCode>> tables);

    // Adds the types of another factory that are not registered here yet, and keeps that factory alive.
    void RegistCodec(Ref<const IExternalizableFactory> codec);

    // ---- The bodies of classes that write themselves

    virtual void DoReadExternal(IInputStream& input, IExternalizable& data) const {
        data.ReadExternal(input);
    }
    virtual void DoWriteExternal(IOutputStream& output, IExternalizable& data) const {
        data.WriteExternal(output);
    }
    // A copy made by writing and reading the body.
    virtual Ref<Object> DoCloneExternal(const Ref<const IExternalizableFactory>& factory,
                                        const Ref<Object>& src) const;

private:
    static const TypeInfo* TypeIn(const TypeCodec* codec) {
        return codec != nullptr ? &codec->MessageType : nullptr;
    }

    bool Add(Ref<const TypeCodec> codec);
    // A logger with the name of the derived class.
    Log::Logger& Log();

    HashMap<const TypeInfo*, const TypeCodec*> types_;
    HashMap<std::int32_t, const TypeCodec*> ids_;
    HashMap<std::string, Ref<const TypeCodec>> names_;
    std::vector<Ref<const IExternalizableFactory>> others_;
    Ref<Log::Logger> log_;

    std::int32_t arrayLimit_ = IOStream::DEFAULT_ARRAY_LIMIT;
    std::int32_t bytesLimit_ = IOStream::DEFAULT_BYTES_LIMIT;
    bool useVLQ_ = false;
    bool verbose_ = false;
};

}  // namespace Varnis::IO
