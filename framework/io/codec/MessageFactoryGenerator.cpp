/*
 * Keeps the codecs of message types and finds them by type, id or name. Every registration ends in
 * Add, which enters the codec in names_ and, if it has an id of its own, also in types_ and ids_.
 * Codecs come from generated tables, from a scan of modules, from single calls or from another
 * factory.
 */
#include "framework/io/codec/MessageFactoryGenerator.h"

#include <algorithm>
#include <exception>
#include <map>
#include <set>

#include "framework/core/base/Symbols.h"
#include "framework/core/log/LoggerFactory.h"
#include "framework/core/util/Format.h"
#include "framework/core/util/TextOrder.h"
#include "framework/io/stream/MemoryInputStream.h"
#include "framework/io/stream/MemoryOutputStream.h"

namespace Varnis::IO {

namespace {

// All types of one generic definition share its codec.
std::string_view NameOf(const TypeInfo& type) {
    return type.Definition().empty() ? std::string_view(type.FullName()) : type.Definition();
}

int ThreeWay(std::int32_t x, std::int32_t y) {
    // A subtraction would overflow for ids far apart, such as 2147483647 and -1. Here 2 and 5 give
    // -1, and 5 and 5 give 0.
    return x < y ? -1 : static_cast<int>(x > y);
}

[[noreturn]] void ThrowReserved(const TypeInfo& type, std::int32_t msgid, const char* name) {
    throw Exception(Format("Type [{0}] MessageTypeID [{1}] {2} !!!", type.FullName(), msgid, name));
}

}  // namespace

const TypeCodec* MessageFactoryGenerator::GetCodec(const TypeInfo& type) const {
    if (type.Definition().empty()) return types_.Get(&type);
    const TypeCodec* const codec = GetCodecByName(type.Definition());
    // names_ also holds codecs without an id, which types_ never gets; this check makes both ways
    // answer alike.
    return codec != nullptr && codec->MessageID != IOStream::INVALID_MESSAGE_CODE ? codec : nullptr;
}

std::int32_t MessageFactoryGenerator::GetTypeID(const TypeInfo& type) const {
    const TypeCodec* const codec = GetCodec(type);
    return codec != nullptr ? codec->MessageID : IOStream::INVALID_MESSAGE_CODE;
}

const TypeCodec* MessageFactoryGenerator::GetCodecByName(const Text& name) const {
    const Ref<const TypeCodec>* const codec = names_.Find(name);
    return codec != nullptr ? codec->Get() : nullptr;
}

std::vector<Ref<const TypeCodec>> MessageFactoryGenerator::AllTypes() const {
    return {names_.Values().begin(), names_.Values().end()};
}

std::string MessageFactoryGenerator::ListAll(std::string_view prefix) const {
    std::vector<Ref<const TypeCodec>> codecs = AllTypes();
    std::sort(codecs.begin(), codecs.end(),
              [this](const auto& x, const auto& y) { return Compare(*x, *y) < 0; });
    // With the prefix "> ", an id of 255 gives a line that begins "> 0x000000FF - ".
    std::string list;
    for (const auto& codec : codecs)
        list += Format("{0}0x{1:X8} - {2}\n", prefix, codec->MessageID, codec->MessageType.FullName());
    return list;
}

int MessageFactoryGenerator::Compare(const TypeInfo& x, const TypeInfo& y) const {
    const std::int32_t xId = TypeCodec::GetAttributeRoute(x);
    const std::int32_t yId = TypeCodec::GetAttributeRoute(y);
    if (xId == 0 && yId == 0) return CompareText(x.FullName(), y.FullName());
    // Types without a route come first: if x has route 5 and y has none, the result is 1.
    if (xId == 0 || yId == 0) return xId != 0 ? 1 : -1;
    return ThreeWay(xId, yId);
}

int MessageFactoryGenerator::Compare(const TypeCodec& x, const TypeCodec& y) const {
    const int byId = ThreeWay(x.MessageID, y.MessageID);
    return byId != 0 ? byId : Compare(x.MessageType, y.MessageType);
}

bool MessageFactoryGenerator::TryAddType(Ref<const TypeCodec> codec) {
    // Taken now, because the codec has been moved away by the time the catch block runs.
    const std::string& name = codec->MessageType.FullName();
    try {
        return Add(std::move(codec));
    } catch (const std::exception&) {
        Log().Error("Add codec Error : " + name);
        throw;
    }
}

bool MessageFactoryGenerator::Add(Ref<const TypeCodec> codec) {
    const TypeInfo& type = codec->MessageType;
    const std::int32_t id = codec->MessageID;
    if (type.IsAbstract()) throw Exception(Format("Can Not Regist Abstract Class: {0} ", type.FullName()));
    if (type.Kind() == TypeKind::Class && !type.CanCreate())
        Log().WarnFormat("No default null arguments constructor : {0}\n    {1}();", type.FullName(),
                         type.Name());

    // names_ holds the reference that keeps the codec alive, while types_ and ids_ are given the
    // bare pointer. A codec must therefore be in names_ before it is entered there.
    const bool isNew = names_.TryAdd(std::string(NameOf(type)), codec);
    // Without an id the type can be found by name only. The result is true even if the name was
    // there before.
    if (id == IOStream::INVALID_MESSAGE_CODE) {
        if (verbose_) Log().InfoFormat("RegistClass : {0}", type.FullName());
        return true;
    }
    // The name already has a codec, for example from another type of the same generic definition.
    // If that one came with id 7 and this one has 8, then 7 stays and 8 is not entered.
    if (!isNew) return true;
    // An id must belong to one type, since a reader has only the id to choose the codec by.
    if (const TypeInfo* const other = GetType(id)) {
        if (*other == type) return false;
        throw Exception(Format("Duplicate Type : id = 0x{0:X} with \"{1}\" - \"{2}\"", id, type.FullName(),
                               other->FullName()));
    }
    types_.Add(&type, codec.Get());
    ids_.Add(id, codec.Get());
    if (verbose_) Log().InfoFormat("RegistClass : 0x{0:X8} : {1}", id, type.FullName());
    return true;
}

bool MessageFactoryGenerator::RegistClass(std::int32_t msgid, const TypeInfo& type, TypeCodec::ReadBody read,
                                          TypeCodec::WriteBody write) {
    // Both reserved values are refused here. RegistExternalizable refuses just the first, because
    // the second is how it takes a type without an id.
    if (msgid == IOStream::NULL_MESSAGE_CODE) ThrowReserved(type, msgid, "NULL_MESSAGE_CODE");
    if (msgid == IOStream::INVALID_MESSAGE_CODE) ThrowReserved(type, msgid, "INVALID_MESSAGE_CODE");
    return TryAddType(MakeRef<TypeCodec>(type, msgid, std::move(read), std::move(write)));
}

bool MessageFactoryGenerator::RegistExternalizable(const TypeInfo& type, std::int32_t msgid) {
    if (!TypeOf<IExternalizable>().IsAssignableFrom(type))
        throw Exception(Format("Type [{0}] Not a IExternalizable !!!", type.FullName()));
    const std::int32_t declared = TypeCodec::GetAttributeRoute(type);
    // The route declared on the type wins: route 32 with a `msgid` of 5 registers 32.
    if (declared != 0) msgid = declared;
    if (msgid == IOStream::NULL_MESSAGE_CODE) ThrowReserved(type, msgid, "NULL_MESSAGE_CODE");
    // Both functions hold `this`, so the codec can be used only while this factory lives.
    return TryAddType(MakeRef<TypeCodec>(
        type, msgid,
        [this](IInputStream& input, Object& object) { DoReadExternal(input, AsExternalizable(object)); },
        [this](IOutputStream& output, Object& object) {
            DoWriteExternal(output, AsExternalizable(object));
        }));
}

void MessageFactoryGenerator::RegistExternalizableAssembly(
    const std::vector<const Assembly*>& modules, const std::function<bool(const TypeInfo& type)>& filter) {
    for (const Assembly* module : modules) {
        if (verbose_) Log().Info("Get Assembly Types : " + module->FullName());
        for (const TypeInfo* type : module->Types()) {
            if (type->IsAbstract() || !TypeOf<IExternalizable>().IsAssignableFrom(*type)) continue;
            if (filter && !filter(*type)) continue;
            try {
                RegistExternalizable(*type, IOStream::INVALID_MESSAGE_CODE);
            } catch (const std::exception& error) {
                // The first failure ends the scan. The new exception adds the type's name to the
                // message and carries the original one.
                const Exception named(error.what() + ("@" + type->FullName()), std::current_exception());
                Log().Error(named.Message(), named);
                throw named;
            }
        }
    }
}

void MessageFactoryGenerator::RegistCodeGenFields(std::initializer_list<std::span<const GenCode>> tables) {
    const std::string codecName = FullNameOf(typeid(*this));
    // Gathering all tables first finds a repeated id before anything is registered. The map also
    // makes registration run by rising id, whatever the order of the tables.
    std::map<std::int32_t, const GenCode*> codes;
    for (const std::span<const GenCode> table : tables) {
        for (const GenCode& code : table) {
            if (code.MessageTypeID == IOStream::INVALID_MESSAGE_CODE) continue;
            if (codes.emplace(code.MessageTypeID, &code).second) continue;
            Log().Error("Regist codec Error : Codec=" + codecName +
                        " Field=" + code.MessageType().FullName());
            throw DuplicateKeyException();
        }
    }

    std::set<const TypeInfo*> done;
    for (const auto& [id, code] : codes) {
        const TypeInfo& type = code->MessageType();
        try {
            if (RegistClass(id, type, code->Read, code->Write)) done.insert(&type);
        } catch (const std::exception&) {
            Log().ErrorFormat("Regist codec Error : Codec={0} MessageTypeID={1} MessageType={2}", codecName,
                              id, type.FullName());
            throw;
        }
    }
    // The second pass takes in types that appear only as fields. It must follow the first, so that
    // types with generated functions keep them. A field type used by two messages is registered at
    // the first and skipped at the second, through `done`.
    for (const auto& [id, code] : codes) {
        for (const FieldInfo* field : code->MessageType().Fields()) {
            const TypeInfo& type = field->Type();
            if (field->Has(FieldFlags::Private) || !TypeOf<IExternalizable>().IsAssignableFrom(type))
                continue;
            const std::int32_t declared = TypeCodec::GetAttributeRoute(type);
            if (declared != 0 && done.insert(&type).second) RegistExternalizable(type, declared);
        }
    }
}

void MessageFactoryGenerator::RegistCodec(Ref<const IExternalizableFactory> codec) {
    // A type that is already registered here with an id keeps its codec.
    for (const Ref<const TypeCodec>& type : codec->AllTypes())
        if (!types_.ContainsKey(&type->MessageType)) TryAddType(type);
    // Keeps the other factory alive, because functions in its codecs may refer back to it.
    others_.push_back(std::move(codec));
}

Ref<Object> MessageFactoryGenerator::DoCloneExternal(const Ref<const IExternalizableFactory>& factory,
                                                     const Ref<Object>& src) const {
    MemoryOutputStream output(factory);
    output.EncodeExternalizable(AsExternalizable(*src));
    MemoryInputStream input(output.Buffer(), factory);
    // The reader shares the writer's buffer, whose position stands behind the written data.
    input.Reset();
    const Ref<Object> copy = src->GetType().Create().As<Ref<Object>>();
    input.DecodeExternalizable(AsExternalizable(*copy));
    return copy;
}

Log::Logger& MessageFactoryGenerator::Log() {
    // Made on first use: in the constructor, typeid would still name the class under construction
    // and not the derived one.
    if (log_ == nullptr) {
        const std::string name = FullNameOf(typeid(*this));
        // Keeps what follows the last dot, so "A.B.C" gives "C". Without a dot, rfind returns
        // npos, npos + 1 is 0, and the whole name stays.
        log_ = Log::LoggerFactory::GetLogger(name.substr(name.rfind('.') + 1));
    }
    return *log_;
}

}  // namespace Varnis::IO
