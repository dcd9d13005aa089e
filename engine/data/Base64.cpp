#include "engine/data/Base64.h"

#include <openssl/evp.h>

#include "engine/core/Base.h"

namespace engine {

std::string ToBase64(std::string_view bytes) {
    std::string text((bytes.size() + 2) / 3 * 4 + 1, 0);  // EVP_EncodeBlock also writes a closing 0
    text.resize(std::size_t(EVP_EncodeBlock(reinterpret_cast<unsigned char*>(text.data()),
                                            reinterpret_cast<const unsigned char*>(bytes.data()), int(bytes.size()))));
    return text;
}
std::string FromBase64(std::string_view text) {
    std::string bytes(text.size() / 4 * 3, 0);
    std::size_t end = std::min(text.find('='), text.size()), padding = text.size() - end;
    bool isPaddingSound = padding == 0 || (padding <= 2 && text.back() == '=');
    bool hasOtherSigns = text.find_first_of(" \t\r\n-") != text.npos;  // EVP_DecodeBlock would skip them
    bool isSound = text.size() % 4 == 0 && isPaddingSound && !hasOtherSigns;
    if (!isSound || EVP_DecodeBlock(reinterpret_cast<unsigned char*>(bytes.data()),
                                    reinterpret_cast<const unsigned char*>(text.data()), int(text.size())) < 0)
        Fail("this text is no Base64");
    bytes.resize(bytes.size() - padding);
    return bytes;
}

}  // namespace engine
