#include "framework/assets/package/BundleCipher.h"

#include "engine/data/codec.h"
#include "engine/data/text.h"
#include "generated/release.h"

using namespace engine;

namespace Dravo::Base {

namespace {

std::string VectorOf(std::string_view name) { return Hex(Md5(name)).substr(8, 16); }

}

const std::string& UpdateConfigEncryptKey() {
    static const std::string key = Hex(Md5(BUNDLE_PASS_PHRASE));
    return key;
}

std::string EncryptBundle(std::string_view bytes, std::string_view bundle) {
    return AesEncrypt(bytes, UpdateConfigEncryptKey(), VectorOf(bundle));
}
std::string DecryptBundle(std::string_view bytes, std::string_view bundle) {
    return AesDecrypt(bytes, UpdateConfigEncryptKey(), VectorOf(bundle));
}

std::string EncryptDescription(const std::string& json, std::string_view fileName) { return EncryptBundle(ToUtf16Bytes(json), fileName); }
std::string DecryptDescription(std::string_view bytes, std::string_view fileName) {
    return FromEncoding(DecryptBundle(bytes, fileName), "UTF-16LE").value();
}

}
