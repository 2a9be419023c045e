#include "engine/math/color.h"
#include <map>

namespace engine {

bool ParseColor(std::string_view text, Color& color) {
    static const std::map<std::string_view, uint32_t> names = {
        {"red", 0xff0000ff},    {"cyan", 0x00ffffff},   {"blue", 0x0000ffff},   {"darkblue", 0x0000a0ff}, {"lightblue", 0xadd8e6ff},
        {"purple", 0x800080ff}, {"yellow", 0xffff00ff}, {"lime", 0x00ff00ff},   {"fuchsia", 0xff00ffff},  {"white", 0xffffffff},
        {"clear", 0},           {"silver", 0xc0c0c0ff}, {"grey", 0x808080ff},   {"gray", 0x808080ff},     {"black", 0x000000ff},
        {"orange", 0xffa500ff}, {"brown", 0xa52a2aff},  {"maroon", 0x800000ff}, {"green", 0x008000ff},    {"olive", 0x808000ff},
        {"navy", 0x000080ff},   {"teal", 0x008080ff},   {"aqua", 0x00ffffff},   {"magenta", 0xff00ffff}};
    color = Color::clear;
    uint32_t v = 0;
    if (text.starts_with('#')) {
        size_t n = text.size() - 1, each = n < 5 ? 1 : 2;
        if (n != 3 && n != 4 && n != 6 && n != 8) return false;
        for (char c : text.substr(1)) {
            if (!std::isxdigit(static_cast<unsigned char>(c))) return false;
            uint32_t digit = c <= '9' ? c - '0' : (c | 32) - 'a' + 10;
            v = each == 1 ? v << 8 | digit * 17 : v << 4 | digit;
        }
        if (n == 3 || n == 6) v = v << 8 | 255;
    } else {
        std::string lower(text);
        for (char& c : lower) c = char(std::tolower(static_cast<unsigned char>(c)));
        auto found = names.find(lower);
        if (found == names.end()) return false;
        v = found->second;
    }
    color = {(v >> 24) / 255.f, (v >> 16 & 255) / 255.f, (v >> 8 & 255) / 255.f, (v & 255) / 255.f};
    return true;
}

std::string ColorText(Color c) {
    char text[7];
    auto byte = [](float v) { return uint8_t(RoundToInt(Clamp01(v) * 255)); };
    std::snprintf(text, sizeof text, "%02X%02X%02X", byte(c.r), byte(c.g), byte(c.b));
    return text;
}

}
