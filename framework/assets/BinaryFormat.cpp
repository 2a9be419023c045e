#include "framework/assets/BinaryFormat.h"
#include "engine/data/record.h"
#include "framework/assets/FileList.h"
#include <deque>

using namespace engine;
using Dravo::Base::hashCheck;

DESCRIBE(BinaryFormat) { METHODS(Serialize, Deserialize) }

namespace {

// A stream is a row of records. Lists and maps stand each for itself, and what holds them names them by their number.
enum Record : uint8_t {
    Header = 0,
    SystemClass = 4,
    ClassWithLibrary = 5,
    String = 6,
    Primitive = 8,
    Reference = 9,
    Null = 10,
    End = 11,
    Library = 12,
    Nulls = 13,
    PrimitiveArray = 15,
    ObjectArray = 16,
    StringArray = 17
};
enum MemberType : uint8_t { PlainMember = 0, TextMember = 1, AnyMember = 2 };
enum PrimitiveType : uint8_t { Boolean = 1, Byte = 2, Double = 6, Int32 = 8, Int64 = 9, Single = 11 };

const std::string fileList = "Dravo.Base.hashCheck", map = "System.Collections.Generic.Dictionary`2[[System.String],[System.Object]]";
// A flag or number that is the whole stream stands as the one member of its class.
const std::map<PrimitiveType, std::string> boxes = {
    {Boolean, "System.Boolean"}, {Double, "System.Double"}, {Int32, "System.Int32"}, {Int64, "System.Int64"}};
constexpr int deepest = 50;

// ---- writing ---------------------------------------------------------------------------------------------------------------------------

class Writer {
public:
    static std::string Write(const Json& root, bool isFileList) {
        Writer w;
        w.Put(Header, root.isNull() ? 0 : 1, -1, 1, 0);  // the root's number, no headers, version 1.0
        if (isFileList) w.Class(++w.lastId, fileList, root);
        else if (IsPlain(root)) w.Class(++w.lastId, boxes.at(TypeOf(root)), Json::object().Set("m_value", root));
        else if (root.isText()) w.Item(root);
        else if (!root.isNull()) w.waiting.emplace_back(++w.lastId, root);
        for (; !w.waiting.empty(); w.waiting.pop_front()) w.Collection(w.waiting.front().first, w.waiting.front().second);
        w.Put(End);
        return w.bytes;
    }

private:
    static bool IsPlain(const Json& json) { return json.isNumber() || json.kind() == Json::Kind::Bool; }
    static PrimitiveType TypeOf(const Json& json) {
        if (!json.isNumber()) return Boolean;
        if (!json.isWhole()) return Double;
        return json.integer() == int32_t(json.integer()) ? Int32 : Int64;
    }

    void Collection(int id, const Json& json) {
        if (json.isList()) {
            Put(ObjectArray, id, int(json.size()));
            for (auto& item : json.items()) Item(item);
            return;
        }
        Json keys = Json::list(), values = Json::list();
        for (auto& m : json.members()) {
            keys.Add(m.name);
            values.Add(m.value);
        }
        Class(id, map, Json::object().Set("keys", keys).Set("values", values));
    }

    void Class(int id, const std::string& name, const Json& object) {
        const int library = name == fileList ? ++lastId : 0;
        if (library) {
            Put(Library, library);
            Text("Base");
        }
        Put(library ? ClassWithLibrary : SystemClass, id);
        Text(name);
        Put(int(object.size()));
        for (auto& m : object.members()) Text(m.name);
        for (auto& m : object.members()) Put(IsPlain(m.value) ? PlainMember : AnyMember);
        for (auto& m : object.members())
            if (IsPlain(m.value)) Put(TypeOf(m.value));
        if (library) Put(library);
        for (auto& m : object.members()) IsPlain(m.value) ? Plain(m.value) : Item(m.value);
    }

    void Item(const Json& json) {
        if (json.isNull()) {
            Put(Null);
        } else if (IsPlain(json)) {
            Put(Primitive, TypeOf(json));
            Plain(json);
        } else if (json.isText()) {
            Put(String, ++lastId);
            Text(json.text());
        } else {
            Put(Reference, ++lastId);
            waiting.emplace_back(lastId, json);
        }
    }

    void Plain(const Json& json) {
        switch (TypeOf(json)) {
        case Boolean: return Put(json.boolean());
        case Int32: return Put(int32_t(json.integer()));
        case Int64: return Put(json.integer());
        default: return Put(json.number());
        }
    }
    void Text(const std::string& text) {
        size_t n = text.size();
        for (; n > 127; n >>= 7) Put(uint8_t(n | 128));
        Put(uint8_t(n));
        bytes += text;
    }
    void Put(auto... values) { (bytes.append(reinterpret_cast<const char*>(&values), sizeof values), ...); }

    std::string bytes;
    int lastId = 0;
    std::deque<std::pair<int, Json>> waiting;  // named, and not yet written
};

// ---- reading ---------------------------------------------------------------------------------------------------------------------------

class Reader {
public:
    explicit Reader(std::string_view bytes) : left(bytes), allowance(bytes.size() * 2 + (1 << 20)) {
        if (Take<uint8_t>() != Header) throw Error("no such stream");
        root = Take<int>();
        Bytes(12);
        while (!left.starts_with(char(End))) Next(Take<uint8_t>(), 0);
    }
    bool isFileList() { return root && objects[root].className == fileList; }
    Json value() { return root ? Resolve({root}, 0) : Json(); }

private:
    struct Item {
        int id = 0;  // of an object; 0: the plain value
        Json plain;
    };
    struct Object {
        bool read = false;
        std::string className;  // of neither a text nor a list
        std::optional<std::string> text;
        std::vector<std::string> names;
        std::vector<Item> items;
    };

    Item Next(uint8_t record, int depth) {
        if (depth > deepest) throw Error("nested too deeply");
        switch (record) {
        case Null: return {};
        case Primitive: return {0, Plain(Take<uint8_t>())};
        case Reference: return {Take<int>()};
        case Library:
            Bytes(4);
            Text();
            return Next(Take<uint8_t>(), depth + 1);
        }
        const int id = Take<int>();
        Object object{true};
        switch (record) {
        case String: object.text = Text(); break;
        case PrimitiveArray:
        case ObjectArray:
        case StringArray: ReadList(object, record, depth); break;
        case SystemClass:
        case ClassWithLibrary: ReadClass(object, record, depth); break;
        default: throw Error(Format("an unknown record {}", record));
        }
        objects[id] = std::move(object);
        return {id};
    }

    void ReadList(Object& list, uint8_t record, int depth) {
        const size_t count = Count();
        const uint8_t type = record == PrimitiveArray ? Take<uint8_t>() : 0;
        while (list.items.size() < count) {
            if (type) list.items.push_back({0, Plain(type)});
            else if (const auto next = Take<uint8_t>(); next != Nulls) list.items.push_back(Next(next, depth + 1));
            else list.items.resize(std::min(count, list.items.size() + Spend(Take<uint8_t>())));
        }
    }

    void ReadClass(Object& object, uint8_t record, int depth) {
        const std::string name = object.className = Text();
        const bool isBox = std::any_of(boxes.begin(), boxes.end(), [&](auto& box) { return box.second == name; });
        if (name != map && name != fileList && !isBox) throw Error("a " + name + " is not read");
        object.names.resize(Count());
        for (auto& member : object.names) member = Text();
        std::vector<uint8_t> plainTypes;  // 0: a record follows
        for (char type : Bytes(object.names.size())) {
            if (uint8_t(type) > AnyMember) throw Error("a member of an unknown kind");
            plainTypes.push_back(type == PlainMember ? Take<uint8_t>() : 0);
        }
        if (record == ClassWithLibrary) Bytes(4);
        for (uint8_t type : plainTypes) object.items.push_back(type ? Item{0, Plain(type)} : Next(Take<uint8_t>(), depth + 1));
    }

    Json Resolve(const Item& item, int depth) {
        Spend(1);
        if (!item.id) return item.plain;
        const Object& object = objects[item.id];
        if (!object.read) throw Error("a reference to nothing");
        if (depth > deepest * 2) throw Error("nested too deeply, or in itself");
        if (object.text) {
            Spend(object.text->size());
            return *object.text;
        }
        Json all = object.className.empty() ? Json::list() : Json::object();
        for (auto& name : object.names) Spend(name.size());
        for (size_t i = 0; i < object.items.size(); ++i) {
            if (all.isList()) all.Add(Resolve(object.items[i], depth + 1));
            else all.Append(object.names[i], Resolve(object.items[i], depth + 1));
        }
        if (all.isList() || object.className == fileList) return all;
        if (object.className != map) return all["m_value"];
        const Json &keys = all["keys"], &values = all["values"];
        Json members = Json::object();
        for (size_t i = 0; i < keys.size(); ++i) members.Append(keys[i].text(), values[i]);
        return members;
    }

    // A few bytes could name one value again and again until the memory ends, so what is made of them is counted.
    size_t Spend(size_t amount) {
        if (amount > allowance) throw Error("too many references");
        allowance -= amount;
        return amount;
    }

    Json Plain(uint8_t type) {
        switch (type) {
        case Boolean: return Take<uint8_t>() != 0;
        case Byte: return Take<uint8_t>();
        case Double: return Take<double>();
        case Int32: return Take<int32_t>();
        case Int64: return Take<int64_t>();
        case Single: return double(Take<float>());
        default: throw Error(Format("an unknown number of kind {}", type));
        }
    }
    size_t Count() {
        const auto count = Take<uint32_t>();
        if (count > left.size()) throw Error("more items than bytes");
        return count;
    }
    std::string Text() {  // its length comes seven bits a byte
        size_t length = 0;
        for (int shift = 0; shift < 35; shift += 7) {
            const auto part = Take<uint8_t>();
            length |= size_t(part & 127) << shift;
            if (part < 128) return std::string(Bytes(length));
        }
        throw Error("a text of no sane length");
    }
    std::string_view Bytes(size_t count) {
        if (count > left.size()) throw Error("the bytes end too soon");
        return std::exchange(left, left.substr(count)).substr(0, count);
    }
    template<class T> T Take() {
        T value;
        std::memcpy(&value, Bytes(sizeof value).data(), sizeof value);
        return value;
    }

    std::string_view left;
    size_t allowance;
    int root = 0;
    std::map<int, Object> objects;
};

Value FromPlain(const Json& json) {
    switch (json.kind()) {
    case Json::Kind::Null: return {};
    case Json::Kind::Bool: return json.boolean();
    case Json::Kind::Text: return json.text();
    case Json::Kind::Number:
        if (!json.isWhole()) return json.number();
        return json.integer() == int32_t(json.integer()) ? Value(int32_t(json.integer())) : Value(json.integer());
    case Json::Kind::List: {
        List<Value> list;
        for (auto& item : json.items()) list.Add(FromPlain(item));
        return list;
    }
    case Json::Kind::Object: {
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
    auto* list = obj.If<std::shared_ptr<hashCheck>>();
    return list && *list ? Writer::Write(Json::Parse((*list)->ToJson()), true) : Writer::Write(ToJson(obj), false);
}

Value BinaryFormat::Deserialize(const std::string& bytes, int index, int size) {
    REPLACEABLE_STATIC(Deserialize, bytes, index, size);
    const size_t length = std::min(bytes.size(), size_t(std::max(size, 0)));
    if (index < 0 || size < 0 || size_t(index) + length > bytes.size()) throw Error("Deserialize: the window lies outside the bytes");
    try {
        Reader reader(std::string_view(bytes).substr(size_t(index), length));
        return reader.isFileList() ? Value(hashCheck::Read(reader.value().Write())) : FromPlain(reader.value());
    } catch (const std::exception& e) {
        LogError(std::string("Deserialize error:") + e.what());
        return {};
    }
}
