#include "engine/data/text.h"
#include "engine/data/encoding.h"
#include "engine/core/describe.h"
#include "engine/core/clock.h"
#include <charconv>
#include <chrono>
#include <cmath>
#include <fast_float/fast_float.h>
#include <iconv.h>
#include <map>
#include <utf8.h>
#include <utf8proc.h>

namespace engine {

// ---- numbers -------------------------------------------------------------------------------------------------------------------

namespace {

// A number by its shortest digits, so that rounding sees 0.15 where the machine holds 0.1499….
struct Decimal {
    std::string digits;  // without zeros at the ends
    int point = 0;       // so many digits stand before it
    bool negative = false;

    template<class T> explicit Decimal(T v) {
        negative = std::signbit(v);
        char text[64];
        auto end = std::to_chars(text, std::end(text), std::abs(v), std::chars_format::scientific).ptr;
        auto e = std::find(text, end, 'e');
        for (auto c = text; c != e; ++c)
            if (*c != '.') digits += *c;
        point = std::atoi(std::string(e + 1, end).c_str()) + 1;
        Strip();
    }
    void Strip() {
        while (!digits.empty() && digits.back() == '0') digits.pop_back();
        if (digits.empty()) point = 0;
    }
    void Round(int decimals) {  // halves go up
        int keep = point + decimals;
        if (keep >= int(digits.size())) return;
        bool up = keep >= 0 && digits[size_t(keep)] >= '5';
        digits.resize(size_t(std::max(keep, 0)));
        if (up) {
            int i = keep - 1;
            while (i >= 0 && digits[size_t(i)] == '9') digits[size_t(i--)] = '0';
            if (i >= 0) ++digits[size_t(i)];
            else {
                digits.insert(0, "1");
                ++point;
            }
        }
        Strip();
    }
    std::string Whole() const {
        if (point <= 0) return "0";
        std::string whole = digits.substr(0, size_t(point));
        return whole + std::string(size_t(point) - whole.size(), '0');
    }
    std::string Fraction() const {
        if (point < 0) return std::string(size_t(-point), '0') + digits;
        return int(digits.size()) > point ? digits.substr(size_t(point)) : "";
    }
};

std::string Thousands(std::string whole) {
    for (int i = int(whole.size()) - 3; i > 0; i -= 3) whole.insert(size_t(i), ",");
    return whole;
}

// "0", "000", "0.0#", "#,##0": zeros are always shown, the rest as far as there is something to show.
std::string Picture(Decimal number, std::string_view picture) {
    size_t first = picture.find_first_of("0#"), last = picture.find_last_of("0#");
    if (first == picture.npos) return std::string(picture);
    std::string_view middle = picture.substr(first, last - first + 1);
    size_t dot = std::min(middle.find('.'), middle.size());
    auto whole = middle.substr(0, dot), fraction = dot < middle.size() ? middle.substr(dot + 1) : std::string_view();
    number.Round(int(fraction.size()));
    std::string left = number.point > 0 ? number.Whole() : "", right = number.Fraction();
    size_t least = 0;
    for (char place : whole.substr(std::min(whole.find('0'), whole.size()))) least += place != ',';
    if (left.size() < least) left.insert(0, least - left.size(), '0');
    if (whole.find(',') != whole.npos) left = Thousands(left);
    if (size_t zeros = fraction.rfind('0') + 1; right.size() < zeros) right.append(zeros - right.size(), '0');
    std::string sign = number.negative && !number.digits.empty() ? "-" : "";
    return sign + std::string(picture.substr(0, first)) + left + (right.empty() ? "" : ".") + right + std::string(picture.substr(last + 1));
}

std::string Formatted(const FormatValue& v, std::string_view format) {
    if (format.empty() || v.kind == FormatValue::Text || v.kind == FormatValue::Bool) {
        if (v.kind == FormatValue::Bool) return v.u ? "True" : "False";
        return FormatValues("{}", &v, 1);
    }
    bool whole = v.kind == FormatValue::Signed || v.kind == FormatValue::Unsigned;
    int digits = -1;
    char kind = char(std::toupper(format[0]));
    if (auto rest = format.substr(1); kind >= 'A' && kind <= 'Z' && (rest.empty() || ToInteger(rest)))
        digits = rest.empty() ? -1 : int(*ToInteger(rest));
    else kind = 0;
    if (digits > 99) throw Error(Format("the format {} has too many digits", format));

    if (!whole && (kind == 'D' || kind == 'X') && v.f == std::floor(v.f) && std::abs(v.f) < 1e15)
        return Formatted(int64_t(v.f), format);  // scripts know no integers
    if (whole && (kind == 'D' || kind == 'X')) {
        char text[128];
        unsigned long long magnitude = v.kind == FormatValue::Signed && v.i < 0 && kind == 'D' ? 0 - v.u : v.u;
        if (kind == 'X' && v.kind == FormatValue::Signed && v.i < 0 && v.i >= INT32_MIN) magnitude = uint32_t(v.i);
        std::snprintf(text, sizeof text, kind == 'D' ? "%0*llu" : format[0] == 'X' ? "%0*llX" : "%0*llx", std::max(digits, 1), magnitude);
        return (kind == 'D' && v.kind == FormatValue::Signed && v.i < 0 ? "-" : "") + std::string(text);
    }
    double value = v.kind == FormatValue::Signed ? double(v.i) : v.kind == FormatValue::Unsigned ? double(v.u) : v.f;
    if (!std::isfinite(value)) return FormatValues("{}", &v, 1);
    Decimal number = v.kind == FormatValue::Float ? Decimal(float(value)) : Decimal(value);
    if (kind == 'P') number.point += number.digits.empty() ? 0 : 2;
    switch (kind) {
    case 'F':
    case 'N':
    case 'P': {
        if (digits < 0) digits = 2;
        number.Round(digits);
        std::string fraction = number.Fraction();
        fraction.resize(size_t(digits), '0');
        const char* sign = number.negative && !number.digits.empty() ? "-" : "";
        return sign + (kind == 'F' ? number.Whole() : Thousands(number.Whole())) + (digits ? "." : "") + fraction +
               (kind == 'P' ? "%" : "");
    }
    case 'G': return FormatValues("{}", &v, 1);
    case 0: return Picture(std::move(number), format);
    default: throw Error(Format("the format {} is unknown", format));
    }
}

}

std::string FillValues(std::string_view format, const FormatValue* values, size_t count) {
    std::string out;
    for (size_t i = 0; i < format.size(); ++i) {
        char c = format[i];
        if (c != '{' && c != '}') {
            out += c;
            continue;
        }
        if (i + 1 < format.size() && format[i + 1] == c) {
            out += c;
            ++i;
            continue;
        }
        size_t end = c == '{' ? format.find('}', i) : format.npos;
        auto inner = end == format.npos ? std::string_view() : format.substr(i + 1, end - i - 1);
        size_t colon = std::min(inner.find(':'), inner.size()), comma = std::min(inner.find(','), colon);
        auto index = ToInteger(inner.substr(0, comma));
        auto width = comma < colon ? ToInteger(inner.substr(comma + 1, colon - comma - 1)) : 0;
        if (!index || !width || *index < 0 || size_t(*index) >= count || std::abs(*width) > 1000)
            throw Error(Format("\"{}\" can't be filled with {} values", format, count));
        std::string text = Formatted(values[*index], colon < inner.size() ? inner.substr(colon + 1) : std::string_view());
        size_t length = ToUtf16(text).size(), room = size_t(std::abs(*width));
        if (length < room) text.insert(*width > 0 ? 0 : text.size(), room - length, ' ');
        out += text;
        i = end;
    }
    return out;
}

template<class T> std::optional<T> Spelt(std::string_view text, int base) {
    if (base == 10 && text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
    T value{};
    const char *begin = text.data(), *end = begin + text.size();
    if constexpr (std::is_integral_v<T>) {
        auto [rest, error] = std::from_chars(begin, end, value, base);
        if (error != std::errc() || rest != end) return std::nullopt;
    } else {
        auto [rest, error] = fast_float::from_chars(begin, end, value);
        const bool tooSmall = error == std::errc::result_out_of_range && value == 0;  // newer versions of the library tell
        if ((error != std::errc() && !tooSmall) || rest != end) return std::nullopt;
        if (std::isinf(value) && text.find_first_of("0123456789") != text.npos) return std::nullopt;  // too large
    }
    return value;
}
template std::optional<int> Spelt(std::string_view, int);
template std::optional<uint32_t> Spelt(std::string_view, int);
template std::optional<int64_t> Spelt(std::string_view, int);
template std::optional<float> Spelt(std::string_view, int);
template std::optional<double> Spelt(std::string_view, int);

std::optional<int64_t> ToInteger(std::string_view text) { return Spelt<int64_t>(Trim(text)); }
std::optional<double> ToNumber(std::string_view text) { return Spelt<double>(Trim(text)); }

// ---- pieces of text ------------------------------------------------------------------------------------------------------------

List<std::string> Split(std::string_view text, std::string_view separator) {
    List<std::string> parts;
    for (size_t at = 0;;) {
        size_t end = separator.empty() ? text.npos : text.find(separator, at);
        parts.emplace_back(text.substr(at, end - at));
        if (end == text.npos) return parts;
        at = end + separator.size();
    }
}

std::string Replace(std::string_view text, std::string_view what, std::string_view with) {
    std::string out;
    for (size_t at = 0;;) {
        size_t end = what.empty() ? text.npos : text.find(what, at);
        out += text.substr(at, end - at);
        if (end == text.npos) return out;
        out += with;
        at = end + what.size();
    }
}

std::string_view Trim(std::string_view text) {
    size_t from = text.find_first_not_of(" \t\r\n\v\f");
    if (from == text.npos) return {};
    return text.substr(from, text.find_last_not_of(" \t\r\n\v\f") - from + 1);
}

std::string Lower(std::string_view text) {
    std::string out(text);
    for (char& c : out)
        if (c >= 'A' && c <= 'Z') c += 'a' - 'A';
    return out;
}
std::string Upper(std::string_view text) {
    std::string out(text);
    for (char& c : out)
        if (c >= 'a' && c <= 'z') c -= 'a' - 'A';
    return out;
}

// ---- encodings -----------------------------------------------------------------------------------------------------------------

std::string ValidUtf8(std::string_view bytes) {
    std::string out;
    utf8::replace_invalid(bytes.begin(), bytes.end(), std::back_inserter(out));
    return out;
}

std::u16string ToUtf16(std::string_view text) {
    std::u16string out;
    std::string valid;
    if (utf8::find_invalid(text.begin(), text.end()) != text.end()) text = valid = ValidUtf8(text);
    utf8::utf8to16(text.begin(), text.end(), std::back_inserter(out));
    return out;
}

std::string FromUtf16(std::u16string_view text) {
    std::string out;
    for (size_t i = 0; i < text.size(); ++i) {
        uint32_t c = text[i];
        bool high = c >= 0xd800 && c < 0xdc00, pair = high && i + 1 < text.size() && text[i + 1] >= 0xdc00 && text[i + 1] < 0xe000;
        if (pair) c = 0x10000 + ((c - 0xd800) << 10) + (text[++i] - 0xdc00u);
        else if (c >= 0xd800 && c < 0xe000) c = 0xfffd;
        utf8::append(c, std::back_inserter(out));
    }
    return out;
}

std::string Composed(std::string_view text) {
    const std::string valid = ValidUtf8(text);  // else bad bytes would be refused
    uint8_t* made = nullptr;
    const auto form = utf8proc_option_t(UTF8PROC_STABLE | UTF8PROC_COMPOSE);
    const auto size = utf8proc_map(reinterpret_cast<const uint8_t*>(valid.data()), ptrdiff_t(valid.size()), &made, form);
    const std::unique_ptr<uint8_t, void (*)(void*)> freed(made, std::free);
    if (size < 0) throw Error("a text can't be normalised");
    return {made, made + size};
}

std::string ToUtf16Bytes(std::string_view text) {
    std::string bytes;
    for (char16_t unit : ToUtf16(text)) bytes += {char(unit & 0xff), char(unit >> 8)};
    return bytes;
}

std::string_view WithoutByteOrderMark(std::string_view text) { return text.substr(text.starts_with("\xef\xbb\xbf") ? 3 : 0); }

std::optional<std::string> FromEncoding(std::string_view bytes, const std::string& name) {
    struct Converter {
        iconv_t handle;
        explicit Converter(const std::string& from) : handle(iconv_open("UTF-8", from.c_str())) {}
        Converter(const Converter&) = delete;
        ~Converter() {
            if (handle != iconv_t(-1)) iconv_close(handle);
        }
    };
    thread_local std::map<std::string, Converter> converters;  // opening one takes longer than most texts
    if (name.empty()) return {};
    iconv_t handle = converters.try_emplace(name, name).first->second.handle;
    if (handle == iconv_t(-1)) return {};
    iconv(handle, nullptr, nullptr, nullptr, nullptr);
    std::string out;
    char* in = const_cast<char*>(bytes.data());
    for (size_t left = bytes.size(); left;) {
        char buffer[1024], *to = buffer;
        size_t room = sizeof buffer;
        bool bad = iconv(handle, &in, &left, &to, &room) == size_t(-1) && errno != E2BIG;
        out.append(buffer, to);
        if (bad) {
            out += "\xef\xbf\xbd";
            ++in;
            --left;
        }
    }
    return out;
}
std::optional<std::string> ToEncoding(std::string_view text, const std::string& name) {
    iconv_t handle = iconv_open(name.c_str(), "UTF-8");
    if (handle == iconv_t(-1)) return {};
    std::string out(4 * text.size() + 4, 0);  // the widest encoding, with its mark
    char *in = const_cast<char*>(text.data()), *to = out.data();
    size_t left = text.size(), room = out.size();
    iconv(handle, &in, &left, &to, &room);
    iconv_close(handle);
    return left ? std::nullopt : std::optional(out.substr(0, out.size() - room));
}
std::string FromGbk(std::string_view bytes) {
    auto text = FromEncoding(bytes, "GB18030");
    if (!text) throw Error("this system can't read GBK");
    return std::move(*text);
}

// ---- dates ---------------------------------------------------------------------------------------------------------------------

static Date DateIn(std::tm* (*calendar)(const std::time_t*, std::tm*), int64_t milliseconds) {
    const std::time_t seconds = milliseconds / 1000 - (milliseconds % 1000 < 0);
    std::tm t{};
    calendar(&seconds, &t);
    return {t.tm_year + 1900, t.tm_mon + 1, t.tm_mday, t.tm_hour, t.tm_min, t.tm_sec, int((milliseconds % 1000 + 1000) % 1000)};
}
Date Date::Local(int64_t milliseconds) { return DateIn(localtime_r, milliseconds); }
Date Date::Utc(int64_t milliseconds) { return DateIn(gmtime_r, milliseconds); }
Date Date::Now() { return Local(Time::wallMilliseconds()); }

int64_t Date::localMilliseconds() const {
    std::tm parts{second, minute, hour, day, month - 1, year - 1900, 0, 0, -1, 0, nullptr};
    return int64_t(std::mktime(&parts)) * 1000 + millisecond;
}

static std::chrono::year_month_day Day(const Date& d) {
    return std::chrono::year(d.year) / std::chrono::month(unsigned(d.month)) / std::chrono::day(unsigned(d.day));
}
int64_t Date::ticks() const {
    int64_t days = std::chrono::sys_days(Day(*this)).time_since_epoch().count() + 719'162;
    return ((((days * 24 + hour) * 60 + minute) * 60 + second) * 1000 + millisecond) * 10'000;
}

// Walks a pattern: runs of one letter stand for a part of the date, everything else for itself.
template<class Part, class Other> static void Walk(std::string_view pattern, Part part, Other other) {
    for (size_t i = 0; i < pattern.size();) {
        size_t end = std::min(pattern.find_first_not_of(pattern[i], i), pattern.size());
        if (std::string_view("yMdHhmsf").find(pattern[i]) != std::string_view::npos) part(pattern[i], int(end - i));
        else other(pattern.substr(i, end - i));
        i = end;
    }
}

std::string Date::Text(std::string_view pattern) const {
    std::string out;
    auto add = [&](int value, int digits) {
        std::string text = std::to_string(value);
        if (int(text.size()) < digits) text.insert(0, size_t(digits) - text.size(), '0');
        out += text;
    };
    Walk(
        pattern,
        [&](char letter, int count) {
            switch (letter) {
            case 'y': add(count > 2 ? year : year % 100, count); break;
            case 'M': add(month, count); break;
            case 'd': add(day, count); break;
            case 'H': add(hour, count); break;
            case 'h': add((hour + 11) % 12 + 1, count); break;
            case 'm': add(minute, count); break;
            case 's': add(second, count); break;
            case 'f': add(count == 1 ? millisecond / 100 : count == 2 ? millisecond / 10 : millisecond, std::min(count, 3)); break;
            }
        },
        [&](std::string_view text) { out += text; });
    return out;
}

std::optional<Date> Date::Parse(std::string_view text, std::string_view pattern) {
    Date date;
    bool good = true;
    Walk(
        pattern,
        [&](char letter, int count) {
            size_t most = count > 1 ? size_t(count) : 2, length = 0;
            while (length < std::min(most, text.size()) && text[length] >= '0' && text[length] <= '9') ++length;
            if (!length || (count > 1 && length < size_t(count))) {
                good = false;
                return;
            }
            int value = std::atoi(std::string(text.substr(0, length)).c_str());
            text.remove_prefix(length);
            switch (letter) {
            case 'y': date.year = count > 2 ? value : 2000 + value; break;
            case 'M': date.month = value; break;
            case 'd': date.day = value; break;
            case 'H':
            case 'h': date.hour = value; break;
            case 'm': date.minute = value; break;
            case 's': date.second = value; break;
            case 'f': date.millisecond = length == 1 ? value * 100 : length == 2 ? value * 10 : value; break;
            }
        },
        [&](std::string_view other) {
            if (text.starts_with(other)) text.remove_prefix(other.size());
            else good = false;
        });
    if (!good || !text.empty() || !Day(date).ok() || date.hour > 23 || date.minute > 59 || date.second > 59) return {};
    return date;
}

}

DESCRIBE(engine::Date) { FIELDS(year, month, day, hour, minute, second, millisecond) }
