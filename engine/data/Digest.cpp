#include "engine/data/Digest.h"

#include <openssl/evp.h>
#include <openssl/rand.h>

#include "engine/core/Base.h"

namespace engine {

static std::string ToHex(const unsigned char* bytes, std::size_t count) {
    std::string hex;
    for (std::size_t i = 0; i < count; i++) {
        hex += "0123456789abcdef"[bytes[i] >> 4];
        hex += "0123456789abcdef"[bytes[i] & 15];
    }
    return hex;
}
static std::string Digest(const EVP_MD* how, std::string_view text) {
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned length = 0;
    EVP_Digest(text.data(), text.size(), digest, &length, how, nullptr);
    return ToHex(digest, length);
}
std::string Md5(std::string_view text) { return Digest(EVP_md5(), text); }
std::string Sha256(std::string_view text) { return Digest(EVP_sha256(), text); }
std::string RandomHex(int digits) {
    std::vector<unsigned char> bytes(std::size_t(digits + 1) / 2);
    if (RAND_bytes(bytes.data(), int(bytes.size())) != 1) Fail("no random number could be made");
    return ToHex(bytes.data(), bytes.size()).substr(0, std::size_t(digits));
}

}  // namespace engine
