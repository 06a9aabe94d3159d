// Declares the names that the examples in the headers of framework/net use.

#include "framework/io/DefaultResourceLoader.h"
#include "framework/net/NetworkOf.h"
#include "framework/net/Strangers.h"
#include "framework/net/TcpListener.h"
#include "framework/net/http/EngineWebClient.h"
#include "framework/net/http/ResourceHttpClient.h"
#include "framework/net/http/WebClient.h"
#include "framework/net/http/server/CertificateAuthority.h"
#include "framework/net/http/server/HttpServer.h"
#include "framework/net/sockets/AbstractSocketSession.h"
#include "framework/net/sockets/NetClient.h"
#include "framework/net/sockets/NetSession.h"
#include "framework/net/sockets/ReceiveBuffer.h"
#include "framework/net/wire/MessagePool.h"
#include "framework/net/wire/ProtocolDecoding.h"
#include "framework/net/wire/RecvMessage.h"
#include "framework/net/wire/SendMessage.h"
#include "framework/net/wire/WireClient.h"
#include "platform/engine/Application.h"
#include "tests/framework/net/wire/FakeTransport.h"
#include "tests/framework/net/wire/Game.schema.h"

using namespace Varnis;

namespace {

using Codec = Ref<const IO::IExternalizableFactory>;

void Serve(asio::ip::tcp::socket socket);
void TcpListenerExample(asio::io_context& context) {
    using Net::TcpListener;
#include "framework/net/TcpListener.h.example"
}

struct Guest {
    void Close();
};
void StrangersExample(Guest& guest, const asio::ip::address& address) {
    using namespace Net;
#include "framework/net/Strangers.h.example"
}
void EngineWebClientExample() {
#include "framework/net/http/EngineWebClient.h.example"
}
void ResourceHttpClientExample() {
#include "framework/net/http/ResourceHttpClient.h.example"
}
void Read(IO::Stream& input);
void WebClientExample() {
    using namespace Http;
#include "framework/net/http/WebClient.h.example"
}
void CertificateAuthorityExample() {
    using namespace Http;
#include "framework/net/http/server/CertificateAuthority.h.example"
}
void HttpServerExample() {
    using namespace Http;
#include "framework/net/http/server/HttpServer.h.example"
}

namespace SocketExamples {

using namespace Net;
#include "framework/net/sockets/AbstractSocketSession.h.example"

using Client::NetClient;
void Show(const Ref<Protocol::IMessage>& answer);
void Show(const char* text);
void NetClientExample(Ref<Protocol::INetPackageCodec> codec, Ref<Protocol::IMessage> question) {
#include "framework/net/sockets/NetClient.h.example"
}

using Sockets::NetSession;
void NetSessionExample(Ref<Protocol::INetPackageCodec> codec, Ref<INetSessionListener> listener,
                       Ref<Object> hello) {
#include "framework/net/sockets/NetSession.h.example"
}

void ReceiveBufferExample(Utils::ReceiveBuffer& buffer, std::span<const std::uint8_t> piece) {
#include "framework/net/sockets/ReceiveBuffer.h.example"
}

}  // namespace SocketExamples

namespace WireExamples {

using namespace Wire;
using namespace Varnis::WireClient;
using Samples::Game::ChatNotify;
using Varnis::WireClient::WireClient;
using RoomResponse = Samples::Game::JoinResponse;

struct Socket;
bool Receive(Socket& socket, std::span<const std::uint8_t>& bytes);
void Write(Socket& socket, std::span<const std::uint8_t> bytes);
void OnPackage(RecvMessage& message, const std::exception_ptr& error);
void ProtocolDecodingExample(Codec codec, std::int32_t limit, Socket& socket,
                             std::span<const std::uint8_t> bytes) {
#include "framework/net/wire/ProtocolDecoding.h.example"
}

void Handle(const Ref<Object>& message);
void RecvMessageExample(RecvMessage& message, std::span<const std::uint8_t> bytes) {
#include "framework/net/wire/RecvMessage.h.example"
}
void SendMessageExample(SendMessage& message, Socket& socket, RecvMessage& request, Ref<Object> response) {
#include "framework/net/wire/SendMessage.h.example"
}

void Show(const Text& text);
void WireConnectorExample(Codec codec, Ref<Object> login, Ref<Object> question) {
#include "framework/net/wire/WireConnector.h.example"
}
void FakeTransportExample(Codec codec, Ref<Object> user, Ref<Object> token) {
#include "tests/framework/net/wire/FakeTransport.h.example"
}

}  // namespace WireExamples

}  // namespace
