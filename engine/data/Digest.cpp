#include "engine/data/Digest.h"

#include <openssl/evp.h>

namespace engine {

static std::string Hex(const EVP_MD* how, std::string_view text) {
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned length = 0;
    EVP_Digest(text.data(), text.size(), digest, &length, how, nullptr);
    std::string hex;
    for (unsigned i = 0; i < length; i++)
        hex += "0123456789abcdef"[digest[i] >> 4], hex += "0123456789abcdef"[digest[i] & 15];
    return hex;
}
std::string Md5(std::string_view text) { return Hex(EVP_md5(), text); }
std::string Sha256(std::string_view text) { return Hex(EVP_sha256(), text); }

}  // namespace engine
