/*
 * Keeps named texts in memory and mirrors them to one encrypted file. The constructor mends the
 * secrets and key files from their copies, decrypts, and splits the plain text into names and
 * values. Each change in Set or Remove goes through Save, which packs the whole map again,
 * encrypts it and writes the file anew. Decrypt doubles as the test of whether a key and a file
 * belong together, for mending and for IsKeyOf.
 */
#include "platform/engine/Secrets.h"

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <memory>
#include <openssl/evp.h>
#include <openssl/rand.h>
#include <optional>
#include <stdexcept>
#include <utility>
#include <vector>

#include "platform/engine/FileWithCopy.h"
#include "platform/engine/Log.h"
#include "platform/engine/SecretsKey.h"
#include "platform/engine/WholeFile.h"

namespace Engine {

namespace {

// The file consists of a random nonce, a tag that detects changes, and the encrypted texts (AES-256 in GCM).
constexpr std::size_t kKeySize = 32;
constexpr std::size_t kNonceSize = 12;
constexpr std::size_t kTagSize = 16;

const unsigned char* BytesOf(std::string_view text) {
    return reinterpret_cast<const unsigned char*>(text.data());
}
unsigned char* BytesOf(std::string& text) {
    return reinterpret_cast<unsigned char*>(text.data());
}

// The OpenSSL calls wrapped in this return 1 on success. The exception ends up in Save, which logs
// it.
void Expect(int result) {
    if (result != 1) throw std::runtime_error("the machine cannot encrypt");
}

std::string Random(std::size_t size) {
    std::string bytes(size, '\0');
    Expect(RAND_bytes(BytesOf(bytes), static_cast<int>(size)));
    return bytes;
}

using Cipher = std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)>;
Cipher NewCipher() {
    return {EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free};
}

std::string Encrypt(std::string_view key, std::string_view text) {
    // GCM needs a new nonce for each encryption under the same key, since a repeated one would
    // expose relations between the texts. It is stored in the open, as Decrypt needs it.
    const std::string nonce = Random(kNonceSize);
    std::string tag(kTagSize, '\0');
    std::string encrypted(text.size(), '\0');
    int size = 0;
    const Cipher cipher = NewCipher();
    Expect(EVP_EncryptInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, BytesOf(key), BytesOf(nonce)));
    Expect(EVP_EncryptUpdate(cipher.get(), BytesOf(encrypted), &size, BytesOf(text),
                             static_cast<int>(text.size())));
    Expect(EVP_EncryptFinal_ex(cipher.get(), BytesOf(encrypted) + size, &size));
    // The tag exists only after the final call, so this step cannot move up.
    Expect(EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_GET_TAG, kTagSize, tag.data()));
    // The nonce takes bytes 0 to 11, the tag 12 to 27, and the rest starts at 28. GCM adds no
    // padding, so 5 bytes of text give a file of 33.
    return nonce + tag + encrypted;
}

// Null when the file was encrypted with another key, or changed since.
std::optional<std::string> Decrypt(std::string_view key, std::string_view file) {
    // The cipher reads 32 key bytes and 12 nonce bytes through bare pointers, so both sizes are
    // checked first. A file of exactly 28 bytes passes: it holds an empty text.
    if (key.size() != kKeySize || file.size() < kNonceSize + kTagSize) return {};
    std::string tag(file.substr(kNonceSize, kTagSize));
    const std::string_view encrypted = file.substr(kNonceSize + kTagSize);
    std::string text(encrypted.size(), '\0');
    int size = 0;
    const Cipher cipher = NewCipher();
    // The tag has to be set before the final call, which compares it. Until that succeeds, the
    // decrypted bytes are unverified and must not leave this function.
    const bool isGenuine =
        EVP_DecryptInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, BytesOf(key), BytesOf(file)) == 1 &&
        EVP_DecryptUpdate(cipher.get(), BytesOf(text), &size, BytesOf(encrypted),
                          static_cast<int>(encrypted.size())) == 1 &&
        EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_SET_TAG, kTagSize, tag.data()) == 1 &&
        EVP_DecryptFinal_ex(cipher.get(), BytesOf(text) + size, &size) == 1;
    if (!isGenuine) return {};
    return text;
}

// Appends the size of a text in four bytes, and the text.
void AddText(std::string& texts, std::string_view text) {
    // The size is stored in the byte order of the machine. The name "ab" takes 6 bytes: 4 for the
    // size and 2 for the text.
    const auto size = static_cast<std::uint32_t>(text.size());
    texts.append(reinterpret_cast<const char*>(&size), sizeof(size)).append(text);
}
std::string_view TakeText(std::string_view& texts) {
    std::uint32_t size = 0;
    // Expects a record made by AddText at the front. memcpy is used because the size may lie at
    // any address, aligned or not.
    std::memcpy(&size, texts.data(), sizeof(size));
    const std::string_view text = texts.substr(sizeof(size), size);
    texts.remove_prefix(sizeof(size) + size);
    return text;
}

// The secrets are whole when a key opens them, and the key is when it opens the secrets. So a file may be
// mended by the copy of either, and both are set aside together.
void Mend(const Secrets::Files& files, Log& log) {
    // Without secrets there is nothing to test a key against, so the key file is left as it is.
    if (!std::filesystem::is_regular_file(files.Secrets)) return;
    const std::vector<std::string> keys = ReadWithCopy(files.Key);
    const auto isOpened = [&](std::string_view secrets) {
        return std::ranges::any_of(keys, [&](const auto& key) { return Decrypt(key, secrets).has_value(); });
    };
    // The secrets come first and may match any of the keys read. The key is then tested against
    // the secrets that resulted, which is why they are read again below.
    MendByCopy(files.Secrets, isOpened, log);
    const std::string secrets = ReadWholeFile(files.Secrets);
    MendByCopy(
        files.Key, [&](std::string_view key) { return Decrypt(key, secrets).has_value(); }, log);
}

}  // namespace

bool IsKeyOf(const Secrets::Files& files) {
    return Decrypt(ReadWholeFile(files.Key), ReadWholeFile(files.Secrets)).has_value();
}

Secrets::Secrets(Files files, Log& log) : files_(std::move(files)), log_(log) {
    if (files_.Secrets.empty()) return;
    Mend(files_, log_);
    const std::optional<std::string> texts =
        Decrypt(ReadWholeFile(files_.Key), ReadWholeFile(files_.Secrets));
    // If the key does not open the file, the object starts without secrets.
    if (!texts) return;
    for (std::string_view left = *texts; !left.empty();) {
        // The name is taken in a statement of its own, because the order in which function
        // arguments are evaluated is not fixed and both calls advance the same view.
        const std::string_view name = TakeText(left);
        texts_.emplace(name, TakeText(left));
    }
}

std::string Secrets::Get(std::string_view name) const {
    const auto found = texts_.find(name);
    return found == texts_.end() ? "" : found->second;
}

void Secrets::Set(std::string_view name, std::string text) {
    texts_.insert_or_assign(std::string(name), std::move(text));
    Save();
}

void Secrets::Remove(std::string_view name) {
    const auto found = texts_.find(name);
    // An unknown name changes nothing, so the files are not written.
    if (found == texts_.end()) return;
    texts_.erase(found);
    Save();
}

void Secrets::Save() const {
    if (files_.Secrets.empty()) return;
    std::string texts;
    for (const auto& [name, text] : texts_) {
        AddText(texts, name);
        AddText(texts, text);
    }
    try {
        std::string key = ReadWholeFile(files_.Key);
        // A key of the wrong size is replaced. The new one is written before the secrets: if that
        // fails, the exception skips the second write, and no secrets are stored under a key that
        // was not kept.
        if (key.size() != kKeySize) {
            key = Random(kKeySize);
            WriteWithCopy(files_.Key, key);
        }
        WriteWithCopy(files_.Secrets, Encrypt(key, texts));
    } catch (const std::runtime_error& error) {
        // The change stays in memory even though it could not be written.
        log_.Error(std::string("A password or the like cannot be kept: ") + error.what());
    }
}

}  // namespace Engine
