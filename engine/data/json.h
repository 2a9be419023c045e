#pragma once
#include <concepts>
#include <cstdint>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace engine {

// A JSON document, or a value in one. Members keep the order of the file, also those of equal names (two components of
// one class are two members), and each value knows its line, so that whoever reads the document can name the place of a
// mistake. Asking a value for what it isn't gives the default, never an error: `doc["hero"]["speed"].number(3)`.
class Json {
public:
    enum class Kind { Null, Bool, Number, Text, List, Object };
    struct Member;

    Json() = default;
    Json(std::nullptr_t);
    Json(bool value);
    Json(std::integral auto value);
    Json(float value);
    Json(double value);
    Json(std::string value);
    Json(std::string_view value);
    Json(const char* value);
    Json(std::vector<Json> items);
    static Json list();
    static Json object();

    // Reads a text with `//` and `/* */` comments; an empty one is null. Throws the Error "menu.prefab:12: …" for a malformed
    // text, or one that nests deeper than any sane document.
    static Json Parse(std::string_view text, std::string_view file = "json");

    // Compact, or one value a line with that many blanks a level. What `Parse` reads back is equal.
    std::string Write(int indent = 0) const;

    Kind kind() const;
    bool isNull() const { return kind() == Kind::Null; }
    bool isNumber() const { return kind() == Kind::Number; }
    bool isText() const { return kind() == Kind::Text; }
    bool isList() const { return kind() == Kind::List; }
    bool isObject() const { return kind() == Kind::Object; }
    bool isWhole() const { return std::holds_alternative<int64_t>(value); }   // a number written without a fraction
    bool isLarge() const { return std::holds_alternative<uint64_t>(value); }  // the same from 2^63 on

    bool boolean(bool otherwise = false) const;
    int64_t integer(int64_t otherwise = 0) const;  // cuts a fraction off
    uint64_t natural() const;                      // the same for ids up to 2^64
    double number(double otherwise = 0) const;
    const std::string& text() const;
    std::string text(std::string_view otherwise) const;

    const std::vector<Json>& items() const;               // of a list
    const std::vector<Member>& members() const;           // of an object
    size_t size() const;                                  // of either
    const Json& operator[](size_t index) const;           // null where there is none
    const Json& operator[](std::string_view name) const;  // the last of that name; a walk over all
    const Json& operator[](const char* name) const { return (*this)[std::string_view(name)]; }
    const Json& operator[](int index) const { return (*this)[size_t(index)]; }
    bool Has(std::string_view name) const;

    Json& Add(Json item);                           // to a list
    Json& Set(std::string_view name, Json member);  // of an object: replaces, or adds at the end
    Json& Append(std::string name, Json member);    // of an object: adds without looking
    Json& Remove(std::string_view name);

    bool operator==(const Json& other) const;  // whatever the lines

    int line = 0;
    int file = 0;  // for whoever joins several files

private:
    // A float stays one, since its shortest text differs from that of the equal double.
    std::variant<std::monostate, bool, int64_t, double, float, std::string, std::vector<Json>, std::vector<Member>, uint64_t>
        value;  // the last only from 2^63 on
};

struct Json::Member {
    std::string name;
    Json value;

    bool operator==(const Member&) const = default;
};

// They want to know what a member is.
inline Json::Json(std::nullptr_t) {}
inline Json::Json(bool value) : value(value) {}
inline Json::Json(std::integral auto value) : value(int64_t(value)) {
    if (value > 0 && int64_t(value) < 0) this->value = uint64_t(value);
}
inline Json::Json(float value) : value(value) {}
inline Json::Json(double value) : value(value) {}
inline Json::Json(std::string value) : value(std::move(value)) {}
inline Json::Json(std::string_view value) : value(std::string(value)) {}
inline Json::Json(const char* value) : value(std::string(value)) {}
inline Json::Json(std::vector<Json> items) : value(std::move(items)) {}
inline Json Json::list() { return std::vector<Json>(); }
inline Json Json::object() {
    Json object;
    object.value = std::vector<Member>();
    return object;
}

}
