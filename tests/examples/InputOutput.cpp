// Declares the names that the examples in the headers of framework/io and framework/reflect use.

#include "framework/core/stream/FileStream.h"
#include "framework/io/Properties.h"
#include "framework/io/codec/BinaryEncoder.h"
#include "framework/io/codec/MessageFactoryGenerator.h"
#include "framework/io/files/ExternalizableFileHeadStruct.h"
#include "framework/io/files/Section.h"
#include "framework/io/files/TextAppend.h"
#include "framework/io/messages/NotifyInvokers.h"
#include "framework/io/messages/RequestListener.h"
#include "framework/io/stream/FixedEdian.h"
#include "framework/io/stream/OutputArchive.h"
#include "framework/io/stream/StructLayout.h"
#include "framework/reflect/text/TextRegionIterator.h"
#include "tests/framework/io/messages/Room.schema.io.h"

using namespace Varnis;
using namespace Varnis::IO;

namespace {

struct Settings {
    static inline std::int32_t Volume;
    static inline Text Language;
};
void PropertiesExample() {
#include "framework/io/Properties.h.example"
}

void BinaryEncoderExample(BinaryEncoder& encoder, const std::vector<Ref<Object>>& notifies){
#include "framework/io/codec/BinaryEncoder.h.example"
}

std::span<const GenCode> RoomCodecs();
std::span<const GenCode> ChatCodecs();
struct Serializer : MessageFactoryGenerator {
    Serializer();
};
#include "framework/io/codec/MessageFactoryGenerator.h.example"

using Mesh = Samples::Account;
struct MeshCodec {
    static Ref<const IExternalizableFactory> Shared();
};
#include "framework/io/files/ExternalizableFileHeadStruct.h.example"
void FileHeadStructExample(const MeshFile& mesh, const std::filesystem::path& path) {
#include "framework/io/files/FileHeadStruct.h.example"
}

void WriteBody(Stream& stream);
void SectionExample(FileStream& stream) {
#include "framework/io/files/Section.h.example"
}

void TextAppendExample(TextWriter& writer, int x, int y) {
    using namespace IOUtil;
#include "framework/io/files/TextAppend.h.example"
}

using MailNotify = Samples::ChatNotify;
void OnMail(const Ref<Object>& notify);
void NotifyInvokersExample(Utils::NotifyInvokers& invokers) {
#include "framework/io/messages/NotifyInvokers.h.example"
}

void OnAnswer(const Ref<Object>& response, const std::exception_ptr& error);
void Send(const Ref<Object>& request, std::int32_t sendID);
void RequestListenerExample(Utils::RequestListener<Ref<Object>>& listener, const Ref<Object>& request) {
#include "framework/io/messages/RequestListener.h.example"
}

void FixedEdianExample(std::span<const std::uint8_t> header, std::size_t position, Stream& stream) {
#include "framework/io/stream/FixedEdian.h.example"
}

struct NestedStream : InputStream {
    void IOStreamExample() {
#include "framework/io/stream/IOStream.h.example"
    }
};

void OutputArchiveExample(IOutputStream& output, const Ref<Samples::Account>& player) {
#include "framework/io/stream/OutputArchive.h.example"
}

struct Point {
    float X, Y;
#include "framework/io/stream/StructLayout.h.example"
};

void Use(std::string_view region);
void TextRegionIteratorExample(std::string_view text) {
#include "framework/reflect/text/TextRegionIterator.h.example"
}

}  // namespace
