/*
 * Writes a value as a stream of tagged binary records and reads such a stream back. Both ways go
 * through Json: Serialize turns tables into it with ToPlain and lets Writer emit the records,
 * while Deserialize has Reader rebuild the Json and turns it into plain values with FromPlain. A
 * file list is the one special class, written under its own name with a library record in front
 * and accepted by Reader just at the root. Writer and Reader must agree on the order and width of
 * each field, since the stream carries no other description.
 */
#include "framework/core/utility/BinaryFormat.h"
#include "engine/data/record.h"
#include "engine/lua/lua.h"
#include "framework/assets/FileList.h"

using namespace engine;
using Dravo::Base::hashCheck;

DESCRIBE(BinaryFormat) { METHODS(Serialize, Deserialize) }

namespace {

enum Record : uint8_t {
    // These numbers, like those of PrimitiveType, are the bytes in the stream, so changing one
    // makes data already written unreadable.
    Header = 0, SystemClass = 4, ClassWithLibrary = 5, String = 6, Primitive = 8, Reference = 9, Null = 10, End = 11, Library = 12, ObjectArray = 16, StringArray = 17
};
enum PrimitiveType : uint8_t { Boolean = 1, Double = 6, Int32 = 8, Int64 = 9 };
// Both names are written out and compared letter by letter on reading.
const std::string fileList = "Dravo.Base.hashCheck", map = "System.Collections.Generic.Dictionary`2[[System.String],[System.Object]]";

// ---- writing -----------------------------------------------------------------------------------------------------------------------------

class Writer {
public:
    std::string bytes;
    // One byte and four ints, 17 bytes; Reader checks the first and skips the other 16.
    Writer() { Put<uint8_t>(Header), Put(1), Put(-1), Put(1), Put(0); }

    void Members(const std::string& name, const Json& object, bool inLibrary) {
        if (inLibrary) Put<uint8_t>(Library), Put(library), Text("Base");
        // The class record lists the names, then one kind per member, then a type byte for each
        // flag alone, then the values. For ok = true and n = 5 the kinds are 0 and 2, a single
        // Boolean byte follows, and the values are a bare 1 for ok and a full Primitive record for
        // n.
        Put<uint8_t>(inLibrary ? ClassWithLibrary : SystemClass), Put(++lastId), Text(name), Put(int(object.size()));
        for (auto& m : object.members()) Text(m.name);
        for (auto& m : object.members()) Put<uint8_t>(m.value.kind() == Json::Kind::Bool ? 0 : 2);             // a plain flag, or any object
        for (auto& m : object.members()) if (m.value.kind() == Json::Kind::Bool) Put<uint8_t>(Boolean);
        if (inLibrary) Put(library);
        for (auto& m : object.members()) m.value.kind() == Json::Kind::Bool ? Put<uint8_t>(m.value.boolean()) : Any(m.value);
    }
    void Any(const Json& json) {
        switch (json.kind()) {
        case Json::Kind::Null: return Put<uint8_t>(Null);
        case Json::Kind::Bool: return Put<uint8_t>(Primitive), Put<uint8_t>(Boolean), Put<uint8_t>(json.boolean());
        case Json::Kind::Text: return Put<uint8_t>(String), Put(++lastId), Text(json.text());
        case Json::Kind::Number:
            Put<uint8_t>(Primitive);
            if (!json.isWhole()) return Put<uint8_t>(Double), Put(json.number());
            // The cast shows whether the number fits: 5 survives it, while 3000000000 becomes
            // -1294967296, differs and is written as Int64.
            if (json.integer() == int32_t(json.integer())) return Put<uint8_t>(Int32), Put(int32_t(json.integer()));
            return Put<uint8_t>(Int64), Put(json.integer());
        case Json::Kind::List:
            // The number is taken before the items are written, so a list has a lower one than the
            // texts and lists inside it.
            Put<uint8_t>(ObjectArray), Put(++lastId), Put(int(json.size()));
            for (auto& item : json.items()) Any(item);
            return;
        case Json::Kind::Object: {
            // A map becomes a class with two members, keys and values, two lists in the same
            // order; Reader pairs them again by index.
            Json keys = Json::list(), values = Json::list(), members = Json::object();
            for (auto& m : json.members()) keys.Add(m.name), values.Add(m.value);
            members.Set("keys", keys), members.Set("values", values);
            return Members(map, members, false);
        }
        }
    }
    // The type of the argument decides how many bytes go out: Put(1) writes four, Put<uint8_t>(1)
    // one. The bytes are in the machine's own order, as Take expects them.
    template<class T> void Put(T value) { bytes.append(reinterpret_cast<const char*>(&value), sizeof value); }

private:
    void Text(const std::string& text) {
        size_t n = text.size();
        // The length goes out in groups of 7 bits, lowest first, with the top bit set while more
        // follow. 300 becomes 172 and 2, since 300 = 44 + 2 * 128 and 44 + 128 = 172.
        for (; n > 127; n >>= 7) Put<uint8_t>(uint8_t(n | 128));
        Put<uint8_t>(uint8_t(n));
        bytes += text;
    }
    static constexpr int library = 1 << 30;                    // a number that no object has
    int lastId = 0;
};

// ---- reading -----------------------------------------------------------------------------------------------------------------------------

class Reader {
public:
    explicit Reader(std::string_view bytes) : all(bytes.size()), left(bytes) {
        if (Take<uint8_t>() != Header) throw Error("no such stream");
        Skip(16);
    }
    // Names the class of a file list; everything else needs none.
    Json Any(std::string* isClass = nullptr, int depth = 0) {
        // Bounds the recursion, so that a crafted or broken stream ends in an error and not in an
        // exhausted stack.
        if (depth > 50) throw Error("nested too deeply");
        const size_t before = Read();
        const auto record = Take<uint8_t>();
        switch (record) {
        // The library's number and name aren't needed. The record that follows is read in its
        // place, with isClass passed on, so a file list may still come behind it.
        case Library: Skip(4), Text(); return Any(isClass, depth + 1);
        case Null: return {};
        case Primitive: return Plain(Take<uint8_t>());
        case String: { const int id = Take<int>(); return Keep(id, Text(), before); }
        case Reference: {
            auto found = known.find(Take<int>());
            if (found == known.end()) throw Error("a reference to nothing");
            // The whole size of the value is charged at each use, not the few bytes of the
            // reference.
            if ((repeated += found->second.size) > mostRepeated) throw Error("too many references");
            return found->second.value;
        }
        case ObjectArray: case StringArray: {
            const int id = Take<int>();
            Json list = Json::list();
            for (int n = Count(); n > 0; --n) list.Add(Any(nullptr, depth + 1));
            return Keep(id, list, before);
        }
        case SystemClass: case ClassWithLibrary: {
            const int id = Take<int>();
            const auto name = Text();
            // Nested values are read with isClass null, so a file list inside a list or map is
            // refused, as is any class but the two known ones.
            if (name != map && (name != fileList || !isClass)) throw Error("a " + name + " is not read");
            std::vector<std::string> names;
            for (int n = Count(); n > 0; --n) names.push_back(Text());
            std::vector<uint8_t> types(names.size()), plain(names.size());
            for (auto& t : types) t = Take<uint8_t>();
            for (size_t i = 0; i < types.size(); ++i) {
                // Just members of kind 0 have a type byte here; kinds 1 and 2 are followed by a
                // full record among the values.
                if (types[i] == 0) plain[i] = Take<uint8_t>();
                else if (types[i] > 2) throw Error("a member of an unknown kind");
            }
            if (record == ClassWithLibrary) Skip(4);
            Json object = Json::object();
            for (size_t i = 0; i < names.size(); ++i) object.Set(names[i], types[i] == 0 ? Plain(plain[i]) : Any(nullptr, depth + 1));
            // Returned as it is, without Keep: the caller learns from isClass that it has to build
            // a file list from it.
            if (name == fileList) return *isClass = name, object;
            Json members = Json::object();
            // The two lists are found by name, so other members of the stored map class are read
            // past and dropped.
            for (size_t i = 0; i < object["keys"].size(); ++i) members.Append(object["keys"][i].text(), object["values"][i]);
            return Keep(id, members, before);
        }
        default: throw Error(Format("an unknown record {}", record));
        }
    }

private:
    // A few bytes could name one value again and again until the memory ends, so what references repeat is counted.
    static constexpr size_t mostRepeated = 8 << 20;
    struct Known { Json value; size_t size; };
    // Bytes consumed so far plus those charged for references. The difference between two calls is
    // therefore the expanded size of a value: a list of 100 bytes that refers to a text of 1000
    // counts as 1100.
    size_t Read() const { return all - left.size() + repeated; }
    // Called once the contents are complete, so a list or map that refers to itself finds no entry
    // yet and is refused.
    Json Keep(int id, Json value, size_t before) { return known[id] = {value, Read() - before}, value; }

    Json Plain(uint8_t type) {
        switch (type) {
        case Boolean: return Take<uint8_t>() != 0;
        case Double: return Take<double>();
        case Int32: return Take<int32_t>();
        case Int64: return Take<int64_t>();
        default: throw Error(Format("an unknown number of kind {}", type));
        }
    }
    int Count() {                                              // each item takes a byte at least
        const int n = Take<int>();
        // Checked before anything is sized or looped by the count, so a few bytes can't ask for a
        // huge allocation.
        if (n < 0 || size_t(n) > left.size()) throw Error("more items than bytes");
        return n;
    }
    std::string Text() {
        size_t n = 0;
        for (int shift = 0;; shift += 7) {
            const auto part = Take<uint8_t>();
            n |= size_t(part & 127) << shift;
            if (part < 128) break;
            if (shift > 28) throw Error("a text of no sane length");
        }
        // substr stops at the end of the bytes, so an excessive length copies no more than is
        // there, and Skip then throws.
        std::string text(left.substr(0, n));
        Skip(n);
        return text;
    }
    void Skip(size_t n) {
        if (n > left.size()) throw Error("the bytes end too soon");
        left.remove_prefix(n);
    }
    template<class T> T Take() {
        T value;
        if (left.size() < sizeof value) throw Error("the bytes end too soon");
        std::memcpy(&value, left.data(), sizeof value);
        left.remove_prefix(sizeof value);
        return value;
    }
    const size_t all;
    size_t repeated = 0;
    std::string_view left;
    std::map<int, Known> known;
};

Json ToPlain(const Value& value, int depth = 0) {
    // Also ends the walk through a table that contains itself. The error reaches the caller of
    // Serialize.
    if (depth > 50) throw Error("tables nested too deeply");
    if (!value) return {};
    auto* table = value.If<LuaTable>();
    if (!table) return ToJson(value.data(), *value.type());
    const int length = table->length();                        // a list, or else a map by text
    Json list = Json::list(), members = Json::object();
    // As soon as the table has a length, just 1 to length are taken: {10, 20, n = 5} becomes the
    // list 10, 20. An empty table has length 0 and becomes an empty map.
    for (int i = 1; i <= length; ++i) list.Add(ToPlain(table->Get(i), depth + 1));
    if (length == 0) table->Each([&](const Value& key, const Value& item) { members.Append(key.text(), ToPlain(item, depth + 1)); });
    return length ? list : members;
}

Value FromPlain(const Json& json) {
    switch (json.kind()) {
    case Json::Kind::Null: return {};
    case Json::Kind::Bool: return json.boolean();
    case Json::Kind::Text: return json.text();
    case Json::Kind::Number:
        if (!json.isWhole()) return json.number();
        // Narrowed by the same test as in Writer, so whole numbers come back as 32 bits wherever
        // they fit.
        return json.integer() == int32_t(json.integer()) ? Value(int32_t(json.integer())) : Value(json.integer());
    case Json::Kind::List: {
        List<Value> list;
        for (auto& item : json.items()) list.Add(FromPlain(item));
        return list;
    }
    case Json::Kind::Object: {
        // Sorted by key, so the order of the stream is lost, and of equal names the last one
        // stays. Tables don't come back as Lua tables but as this map or a List.
        std::map<std::string, Value> members;
        for (auto& m : json.members()) members[m.name] = FromPlain(m.value);
        return members;
    }
    }
    return {};
}

}

std::string BinaryFormat::Serialize(const Value& obj) {
    REPLACEABLE_STATIC(Serialize, obj);
    Writer writer;
    // A file list is written through its own Json form; an empty pointer to one is treated like
    // other values.
    if (auto* list = obj.If<std::shared_ptr<hashCheck>>(); list && *list) writer.Members(fileList, Json::Parse((*list)->ToJson()), true);
    else writer.Any(ToPlain(obj));
    // Closes the stream. Reader stops after the root value and doesn't look for this byte.
    writer.Put<uint8_t>(End);
    return writer.bytes;
}

Value BinaryFormat::Deserialize(const std::string& bytes, int index, int size) {
    REPLACEABLE_STATIC(Deserialize, bytes, index, size);
    const size_t length = std::min(bytes.size(), size_t(std::max(size, 0)));
    // Thrown outside the try, so a wrong window reaches the caller, while unreadable contents are
    // logged and give an empty value, the same as a stored null.
    if (index < 0 || size < 0 || size_t(index) + length > bytes.size()) throw Error("Deserialize: the window lies outside the bytes");
    try {
        std::string isClass;
        const auto json = Reader(std::string_view(bytes).substr(size_t(index), length)).Any(&isClass);
        if (isClass.empty()) return FromPlain(json);
        // The class builds itself from Json text, the counterpart of ToJson in Serialize.
        return hashCheck::Read(json.Write());
    } catch (const std::exception& e) {
        LogError(std::string("Deserialize error:") + e.what());
        return {};
    }
}
