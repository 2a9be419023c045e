#include "framework/assets/package/BundleCipher.h"

#include "engine/data/codec.h"

#include <utf8.h>

using namespace engine;

namespace Dravo::Base {

namespace {

std::string VectorOf(std::string_view name) { return Hex(Md5(name)).substr(8, 16); }

}

const std::string& BundleKey() {
    static const std::string key = Hex(Md5(BUNDLE_PASS_PHRASE));
    return key;
}

std::string EncryptBundle(std::string_view bytes, std::string_view bundle) { return AesEncrypt(bytes, BundleKey(), VectorOf(bundle)); }
std::string DecryptBundle(std::string_view bytes, std::string_view bundle) { return AesDecrypt(bytes, BundleKey(), VectorOf(bundle)); }

std::string EncryptDescription(const std::string& json, std::string_view fileName) {
    std::string bytes;
    for (char16_t unit : utf8::utf8to16(json)) {
        bytes += char(unit & 0xff);
        bytes += char(unit >> 8);
    }
    return EncryptBundle(bytes, fileName);
}

std::string DecryptDescription(std::string_view encrypted, std::string_view fileName) {
    const std::string bytes = DecryptBundle(encrypted, fileName);
    std::u16string units;
    for (size_t i = 0; i + 1 < bytes.size(); i += 2) units += char16_t(uint8_t(bytes[i]) | uint8_t(bytes[i + 1]) << 8);
    try {
        return utf8::utf16to8(units);
    } catch (const std::exception&) {
        throw Error("a damaged update description");
    }
}

}
