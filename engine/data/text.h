#pragma once
#include "engine/core/list.h"
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

// Texts are UTF-8. What players read is formatted here, the same in every country: "." before the fraction, "," in thousands.
namespace engine {

// Fill("{0:D2}:{1:F1}", 7, 2.25) is "07:2.3": placeholders as in tables and language files, with an index, a width if need be,
// and a format: D F N X with a number of digits, or a picture like 000 or 0.0#. {{ is a brace. Throws Error for a bad placeholder.
std::string FillValues(std::string_view format, const FormatValue* values, size_t count);
template<class... A> std::string Fill(std::string_view format, const A&... a) {
    const FormatValue values[] = {FormatValue(a)..., FormatValue(0)};
    return FillValues(format, values, sizeof...(A));
}

// The number that the whole text spells, blanks around it aside.
std::optional<int64_t> ToInteger(std::string_view text);
std::optional<double> ToNumber(std::string_view text);
// The same without blanks, as an int, a uint32_t, an int64_t, a float or a double; a plus only before decimal digits. It stands for
// std::from_chars, which phones lack for fractions.
template<class T> std::optional<T> Spelt(std::string_view text, int base = 10);

List<std::string> Split(std::string_view text, std::string_view separator);
std::string Replace(std::string_view text, std::string_view what, std::string_view with);
std::string_view Trim(std::string_view text);
std::string Lower(std::string_view text);  // ASCII letters only
std::string Upper(std::string_view text);

std::string ValidUtf8(std::string_view bytes);  // bad bytes become U+FFFD
std::string Composed(std::string_view text);    // normalisation form C: a letter and its accent as one
std::u16string ToUtf16(std::string_view text);  // positions and lengths of many rules count its units
std::string FromUtf16(std::u16string_view text);
std::string ToUtf16Bytes(std::string_view text);               // lowest byte first; back by FromEncoding
std::string_view WithoutByteOrderMark(std::string_view text);  // which editors put before a table
std::string FromGbk(std::string_view bytes);
std::optional<std::string> FromEncoding(std::string_view bytes, const std::string& name);  // "utf-8", "gbk"; none: no such encoding

// A moment as a calendar and a clock show it.
struct Date {
    int year = 1970, month = 1, day = 1, hour = 0, minute = 0, second = 0, millisecond = 0;

    static Date Local(int64_t milliseconds);  // since 1970, as Time::wallMilliseconds()
    static Date Utc(int64_t milliseconds);
    static Date Now();                  // local
    int64_t localMilliseconds() const;  // since 1970, of a local date
    int64_t ticks() const;              // of 100 nanoseconds since the year 1

    std::string Text(std::string_view pattern = "yyyy-MM-dd HH:mm:ss") const;  // letters: yyyy yy MM M dd d HH H hh h mm m ss s f to fff
    static std::optional<Date> Parse(std::string_view text, std::string_view pattern = "yyyy-MM-dd HH:mm:ss");

    auto operator<=>(const Date&) const = default;
};

}
