#include "platform/engine/WebRequest.h"

#include <array>
#include <charconv>
#include <chrono>
#include <fstream>
#include <string_view>
#include <utility>

#include "platform/engine/FrameLoop.h"

namespace Engine {

namespace {

std::string DecodeEscapes(std::string_view text) {
    std::string decoded;
    decoded.reserve(text.size());
    for (std::size_t i = 0; i < text.size(); ++i) {
        unsigned char byte = 0;
        const char* const digits = text.data() + i + 1;
        if (text[i] == '%' && i + 2 < text.size() &&
            std::from_chars(digits, digits + 2, byte, 16).ptr == digits + 2) {
            decoded.push_back(static_cast<char>(byte));
            i += 2;
        } else {
            decoded.push_back(text[i]);
        }
    }
    return decoded;
}

}  // namespace

std::shared_ptr<WebRequest> WebRequest::Get(FrameLoop& loop, std::string address) {
    const std::shared_ptr<WebRequest> request(new WebRequest(loop, std::move(address)));
    // The frame loop keeps the predicate, and so the request, until the reading is over.
    loop.Wait(Until([request] {
                  return request->reading_.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
              }),
              *request);
    return request;
}

WebRequest::WebRequest(const FrameLoop& loop, std::string address)
    : AsyncOperation(loop), reading_(std::async(std::launch::async, Read, std::move(address))) {}

std::span<const std::uint8_t> WebRequest::Bytes() const noexcept {
    return {reinterpret_cast<const std::uint8_t*>(response_.body.data()), response_.body.size()};
}

WebRequest::Response WebRequest::Read(const std::string& address) {
    constexpr std::string_view kFileScheme = "file://";
    const bool isFileAddress = address.starts_with(kFileScheme);
    std::ifstream file(isFileAddress ? DecodeEscapes(address.substr(kFileScheme.size())) : address,
                       std::ios::binary);
    Response response{200, {}};
    std::array<char, 64 * 1024> part;
    while (file.read(part.data(), part.size()), file.gcount() > 0) {
        response.body.append(part.data(), static_cast<std::size_t>(file.gcount()));
    }
    // A folder opens well and fails to be read.
    if (!file.is_open() || file.bad()) return {404, {}};
    return response;
}

void WebRequest::OnWaitEnded(std::exception_ptr) {
    try {
        response_ = reading_.get();
    } catch (const std::exception&) {
        // Too large for the memory.
        response_.code = 404;
    }
    Complete();
}

}  // namespace Engine
