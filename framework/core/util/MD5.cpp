#include "framework/core/util/MD5.h"

#include <array>
#include <memory>
#include <openssl/evp.h>

#include "framework/core/base/Exceptions.h"
#include "framework/core/stream/FileStream.h"
#include "framework/core/util/Hex.h"
#include "framework/core/util/Utf16.h"

namespace Varnis::CMD5 {

namespace {

class Hasher {
public:
    Hasher() { Require(context_ != nullptr && EVP_DigestInit_ex(context_.get(), EVP_md5(), nullptr)); }

    void Add(std::span<const std::uint8_t> data) {
        Require(EVP_DigestUpdate(context_.get(), data.data(), data.size()));
    }

    std::string Finish() {
        std::array<std::uint8_t, 16> digest;
        Require(EVP_DigestFinal_ex(context_.get(), digest.data(), nullptr));
        return ToHexString(digest);
    }

private:
    static void Require(bool done) {
        if (!done) throw NotSupportedException("MD5 is not available on this system.");
    }

    struct Free {
        void operator()(EVP_MD_CTX* context) const { EVP_MD_CTX_free(context); }
    };
    std::unique_ptr<EVP_MD_CTX, Free> context_{EVP_MD_CTX_new()};
};

}  // namespace

std::string CalculateMD5(IO::Stream& stream) {
    Hasher hasher;
    std::array<std::uint8_t, 16384> chunk;
    while (const std::size_t count = stream.Read(chunk)) hasher.Add(std::span(chunk).first(count));
    return hasher.Finish();
}

std::string CalculateMD5(std::span<const std::uint8_t> data) {
    Hasher hasher;
    hasher.Add(data);
    return hasher.Finish();
}

std::string CalculateMD5(std::string_view text) {
    return CalculateMD5(BytesOf(text));
}

std::string CalculateMD5(std::string_view text,
                         const std::function<std::string(std::string_view)>& encoding) {
    return CalculateMD5(encoding(text));
}

std::string CalculateMD5(const std::filesystem::directory_entry& file) {
    IO::FileStream stream(file.path(), IO::FileMode::Read);
    return CalculateMD5(stream);
}

std::string ToHexString(std::span<const std::uint8_t> data) {
    return CUtils::BinToHex(data);
}

}  // namespace Varnis::CMD5
