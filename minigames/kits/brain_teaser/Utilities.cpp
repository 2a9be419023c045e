#include "minigames/kits/brain_teaser/Utilities.h"

namespace brainteaser {

template<int count> static std::array<float, count> Pieces(const std::string& text, char separator) {
    const auto pieces = Split(text, std::string(1, separator));
    std::array<float, count> numbers;
    for (int i = 0; i < count; ++i) {
        const auto number = i < pieces.count() ? ToNumber(pieces[i]) : std::nullopt;
        if (!number) throw Error(Format("{} numbers are expected, not \"{}\"", count, text));
        numbers[size_t(i)] = float(*number);
    }
    return numbers;
}

Color Parse::StringToColor(const std::string& text, char separator) {
    const auto [r, g, b, a] = Pieces<4>(text, separator);
    return {r, g, b, a};
}
Vector3 Parse::StringToVector3(const std::string& text, char separator) {
    const auto [x, y, z] = Pieces<3>(text, separator);
    return {x, y, z};
}
Vector2 Parse::StringToVector2(const std::string& text, char separator) {
    const auto [x, y] = Pieces<2>(text, separator);
    return {x, y};
}
Vector3 Parse::FormatFloat(Vector3 v, int decimals) {
    const double scale = std::pow(10, decimals);
    auto rounded = [&](float f) { return float(std::nearbyint(double(f) * scale) / scale); };
    return {rounded(v.x), rounded(v.y), rounded(v.z)};
}

uint64_t ShiftRandom::lfsr113() {
    struct Register {
        int in, out, on;
        uint32_t mask;
    };
    static constexpr Register registers[] = {
        {6, 13, 18, 0xFFFFFFFE}, {2, 27, 2, 0xFFFFFFF8}, {13, 21, 7, 0xFFFFFFF0}, {3, 12, 13, 0xFFFFFF80}};
    uint32_t mixed = 0;
    for (size_t i = 0; i < z_.size(); ++i) {
        const auto& r = registers[i];
        const uint32_t z = uint32_t(z_[i]), feedback = ((z << r.in) ^ z) >> r.out;
        z_[i] = ((z & r.mask) << r.on) ^ feedback;
        mixed ^= uint32_t(z_[i]);
    }
    return mixed;
}

}
