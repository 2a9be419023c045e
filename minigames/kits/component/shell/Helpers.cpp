#include "minigames/kits/component/shell/Helpers.h"
#include "engine/data/codec.h"
#include "engine/data/text.h"
#include "generated/kit-keys.h"
#include <numeric>
#include <random>

namespace trelm {

// ---- chance ----------------------------------------------------------------------------------------------------------------------

int RandomHelper::GetRandomSeed() { return Time::driven() > 0 ? Random::Range(0, INT32_MAX) : int(std::random_device()()); }

int RandomHelper::PickOne(const List<int>& weights, int add) {
    List<int> sums;
    for (int weight : weights) sums.Add((sums.empty() ? 0 : sums.Last()) + std::max(weight + add, 0));
    if (sums.empty() || sums.Last() <= 0) return -1;
    return int(std::ranges::upper_bound(sums, Random::Range(0, sums.Last())) - sums.begin());
}

List<int> RandomHelper::PickSome(const List<int>& weights, int count) {
    const int maxValue = std::max(1, std::accumulate(weights.begin(), weights.end(), weights.count()));
    std::mt19937 generator(GetRandomSeed());
    List<int> keys, order;
    for (int weight : weights) {
        order.Add(keys.count());
        keys.Add(weight + int(generator() % unsigned(maxValue)) + 1);
    }
    std::ranges::stable_sort(order, std::greater(), [&](int i) { return keys[i]; });
    order.resize(std::max(count, 0));
    return order;
}

// ---- numbers ---------------------------------------------------------------------------------------------------------------------

static std::string WithKOrM(float value, float steps, const char* gap) {
    const float unit = value > 1e6f ? 1e6f : value > 1e3f ? 1e3f : 0;
    const float shown = unit ? std::floor(value / (unit / steps)) / steps : value;
    char digits[32];
    std::snprintf(digits, sizeof digits, "%.7G", shown);
    return Replace(digits, ".", ",") + (unit ? Format("{}{}", gap, unit == 1e6f ? "M" : "K") : "");
}

std::string MathfHelper::KMFormart2Vriant(float value) { return WithKOrM(value, 100, " "); }
std::string MathfHelper::KMFormart2(float value) { return WithKOrM(value, 100, ""); }
std::string MathfHelper::KMFormart1(float value) { return WithKOrM(value, 10, ""); }
std::string MathfHelper::KMFormart0(float value) { return WithKOrM(value, 1, ""); }

int MathfHelper::NumFormat(float value, float mult, int Section) {
    return Section ? Section * FloorToInt(value * mult / float(Section)) : 0;
}
float MathfHelper::Root(float d, float intensity) { return std::copysign(std::pow(std::abs(d), 1 / intensity), d); }

// ---- ciphers ---------------------------------------------------------------------------------------------------------------------

const std::string EncryptHelper::AESKey = COMPONENT_AES_KEY, EncryptHelper::DESKey = COMPONENT_DES_KEY;

static std::string OrEmpty(const std::function<std::string()>& decrypt) {
    try {
        return ValidUtf8(decrypt());
    } catch (const Error&) {
        return "";
    }
}

std::string EncryptHelper::AESEncrypt(Text value, Text key) { return Base64(AesEncrypt(value, key.empty() ? AESKey : key)); }
std::string EncryptHelper::DESEncrypt(Text value, Text key) { return Base64(DesEncrypt(value, key.empty() ? DESKey : key)); }
std::string EncryptHelper::AESDecrypt(Text value, Text key) {
    return OrEmpty([&] { return AesDecrypt(FromBase64(value), key.empty() ? AESKey : key); });
}
std::string EncryptHelper::DESDecrypt(Text value, Text key) {
    return OrEmpty([&] { return DesDecrypt(FromBase64(value), key.empty() ? DESKey : key); });
}
std::string EncryptHelper::MD5(Text value) { return Hex(Md5(value), true); }
std::string EncryptHelper::HMACMD5(Text value, Text key) { return Hex(HmacSha1(value, key), true); }
std::string EncryptHelper::Base64Encode(Text value) { return Base64(value); }
std::string EncryptHelper::Base64Decode(Text value) { return ValidUtf8(FromBase64(value)); }

// ---- the rest --------------------------------------------------------------------------------------------------------------------

List<Json> JsonHelper::Pieces(const std::string& text, const std::string& separators) {
    List<Json> pieces;
    for (size_t at = 0, end; at < text.size(); at = end + 1) {
        end = std::min(text.find_first_of(separators, at), text.size());
        if (Json piece = Json::Parse(text.substr(at, end - at)); !piece.isNull()) pieces.Add(std::move(piece));
    }
    return pieces;
}

bool ArrayTraverse::Step() {
    for (int i = 0; i < Position.count(); ++i) {
        if (Position[i] + 1 >= lengths[i]) continue;
        ++Position[i];
        std::fill_n(Position.begin(), i, 0);
        return true;
    }
    return false;
}

void ArrayTraverse::ForEach(const List<int>& lengths, const std::function<void(const List<int>&)>& action) {
    if (lengths.empty() || std::ranges::min(lengths) < 1) return;
    ArrayTraverse walker{lengths};
    do action(walker.Position);
    while (walker.Step());
}

}

DESCRIBE(trelm::MathfHelper) { METHODS(KMFormart2Vriant, KMFormart2, KMFormart1, KMFormart0, NumFormat, Root) }
DESCRIBE(trelm::RandomHelper) { METHODS(GetRandomSeed) }
DESCRIBE(trelm::EncryptHelper) {
    CONSTANTS(AESKey, DESKey)
    METHODS(AESEncrypt, AESDecrypt, DESEncrypt, DESDecrypt, MD5, HMACMD5, Base64Encode, Base64Decode)
}
