#include "minigames/kits/component/lua/LuaData.h"
#include "engine/data/record.h"
#include "engine/data/text.h"
#include "engine/math/gradient.h"
#include <bit>
#include <filesystem>
#include <fstream>

#define LUA_DATA_TYPE(constant, name) GETTER(constant, [] { return std::string(name); })

DESCRIBE(DezoroRevo::lib_Belmoran::LuaData::SerializedObjValue) { FIELDS(key, value) }
DESCRIBE(DezoroRevo::lib_Belmoran::LuaData::SerializedValue) { FIELDS(key, jsonStr) }
DESCRIBE(DezoroRevo::lib_Belmoran::LuaData, engine::Component) {
    FIELDS(luaMono, autoUpdate, callEventOnInspectorChange, LuaScriptPath, SerializedObjValues, SerializedValues)
    STATE(luaInstance, onEnableFunc, onDisableFunc, infoDict)
    METHODS(InitLua, SyncToLua, SerializedValuesRemoveSameKey, InspectorAutoUpdate, JsonToValue, ValueToJson)
    METHODS(V2ConvertFromString, V3ConvertFromString, V4ConvertFromString, V2IntConvertFromString, V3IntConvertFromString)
    METHODS(ColorConvertFromString, Color32ConvertFromString)
    LUA_DATA_TYPE(StringType, "string")
    LUA_DATA_TYPE(BoolType, "bool")
    LUA_DATA_TYPE(Int32Type, "int")
    LUA_DATA_TYPE(Int64Type, "long")
    LUA_DATA_TYPE(SingleType, "float")
    LUA_DATA_TYPE(DoubleType, "double")
    LUA_DATA_TYPE(V3Type, "Vector3")
    LUA_DATA_TYPE(V2Type, "Vector2")
    LUA_DATA_TYPE(V4Type, "Vector4")
    LUA_DATA_TYPE(V3IntType, "Vector3Int")
    LUA_DATA_TYPE(V2IntType, "Vector2Int")
    LUA_DATA_TYPE(ColorType, "Color")
    LUA_DATA_TYPE(Color32Type, "Color32")
    NEEDS(DezoroRevo::lib_Belmoran::LuaMono)
}
#undef LUA_DATA_TYPE
DESCRIBE(trelm::DataTable) { FIELDS(columns, rows) }
DESCRIBE(DezoroRevo::lib_Belmoran::ConfigMgr, trelm::TrelmMonoSingleton) { METHODS(ConvertCSVtoDataTable, SetLuaValue) }
DESCRIBE(DezoroRevo::lib_Belmoran::LuaDataLoader) { METHODS(CustomLoader, SafeReadAllBytes) }

namespace DezoroRevo::lib_Belmoran {

// ---- the component ---------------------------------------------------------------------------------------------------------------

void LuaData::Awake() {
    if (!luaMono) luaMono = GetComponent<LuaMono>();
}
void LuaData::OnDestroy() {
    luaInstance.Release();
    onEnableFunc = onDisableFunc = {};
}

void LuaData::InitLua(LuaTable instance) {
    luaInstance = instance;
    const auto defined = instance.Get<LuaTable>(std::string("_DefineList"));
    if (!defined) return LogInfo("_DefineList null");
    infoDict.clear();
    for (int i = 1; i <= defined.length(); ++i)
        if (const auto entry = defined.Get<LuaTable>(i))
            infoDict[entry.Get<std::string>(std::string("name"))] = entry.Get(std::string("type"));
    for (auto& stored : SerializedObjValues)
        if (stored.value && infoDict.contains(stored.key)) luaInstance.Set(stored.key, stored.value);
    for (auto& stored : SerializedValues)
        if (infoDict.contains(stored.key)) luaInstance.Set(stored.key, JsonToValue(stored.jsonStr, infoDict[stored.key]));
}

void LuaData::SyncToLua(const std::string& key) {
    if (!luaInstance || infoDict.empty()) return;
    for (auto& stored : SerializedObjValues)
        if (stored.key == key) luaInstance.Set(key, stored.value);
    for (auto& stored : SerializedValues)  // a text needs its declared type
        if (stored.key == key && infoDict.contains(key)) luaInstance.Set(key, JsonToValue(stored.jsonStr, infoDict[key]));
}

void LuaData::SerializedValuesRemoveSameKey() {
    List<SerializedValue> kept;
    for (auto& stored : SerializedValues) {
        auto known = std::ranges::find(kept, stored.key, &SerializedValue::key);
        known == kept.end() ? kept.Add(stored) : void(*known = stored);
    }
    SerializedValues = std::move(kept);
}

// ---- values as text --------------------------------------------------------------------------------------------------------------

template<class N> static bool ReadNumber(std::string_view text, N& value) {
    const auto number = ToNumber(Trim(text));
    if (!number) return false;
    if constexpr (std::is_integral_v<N>)
        if (*number != std::floor(*number) || *number < double(std::numeric_limits<N>::min()) ||
            *number > double(std::numeric_limits<N>::max()))
            return false;
    value = N(*number);
    return true;
}

// The numbers between what goes before them and the closing bracket; all zero on failure.
template<class N, class T> static bool ReadTuple(std::string_view text, std::string_view before, T& value) {
    using Numbers = std::array<N, sizeof(T) / sizeof(N)>;
    Numbers numbers{};
    value = std::bit_cast<T>(numbers);
    if (text.size() <= before.size()) return false;
    const auto cells = Split(text.substr(before.size(), text.size() - before.size() - 1), ",");
    if (cells.size() != numbers.size()) return false;
    for (size_t i = 0; i < numbers.size(); ++i)
        if (!ReadNumber(cells[i], numbers[i])) return false;
    value = std::bit_cast<T>(numbers);
    return true;
}

template<class N, class T> static std::string WriteTuple(std::string_view before, const T& value) {
    std::string text(before);
    for (N number : std::bit_cast<std::array<N, sizeof(T) / sizeof(N)>>(value))
        text += Format(text.size() > before.size() ? ", {}" : "{}", +number);
    return text + ")";
}

#define TUPLES(TUPLE)                   \
    TUPLE(V2, Vector2, float, "(")      \
    TUPLE(V3, Vector3, float, "(")      \
    TUPLE(V4, Vector4, float, "(")      \
    TUPLE(V2Int, Vector2Int, int, "(")  \
    TUPLE(V3Int, Vector3Int, int, "(")  \
    TUPLE(Color, Color, float, "RGBA(") \
    TUPLE(Color32, Color32, uint8_t, "RGBA(")

#define DEFINE_CONVERTER(stem, T, N, before) \
    bool LuaData::stem##ConvertFromString(const std::string& text, T& value) { return ReadTuple<N>(text, before, value); }
TUPLES(DEFINE_CONVERTER)
#undef DEFINE_CONVERTER

static const Type* KnownType(const Value& declared) {
    static const std::pair<const char*, const Type*> all[] = {{"string", &typeOf<std::string>},
                                                              {"bool", &typeOf<bool>},
                                                              {"int", &typeOf<int>},
                                                              {"long", &typeOf<int64_t>},
                                                              {"float", &typeOf<float>},
                                                              {"double", &typeOf<double>},
                                                              {"Vector2", &typeOf<Vector2>},
                                                              {"Vector3", &typeOf<Vector3>},
                                                              {"Vector4", &typeOf<Vector4>},
                                                              {"Vector2Int", &typeOf<Vector2Int>},
                                                              {"Vector3Int", &typeOf<Vector3Int>},
                                                              {"Color", &typeOf<Color>},
                                                              {"Color32", &typeOf<Color32>},
                                                              {"Rect", &typeOf<Rect>},
                                                              {"Bounds", &typeOf<Bounds>},
                                                              {"Gradient", &typeOf<Gradient>},
                                                              {"int[]", &typeOf<List<int>>},
                                                              {"string[]", &typeOf<List<std::string>>},
                                                              {"Vector3[]", &typeOf<List<Vector3>>},
                                                              {"Color[]", &typeOf<List<Color>>}};
    const auto* name = declared.If<std::string>();
    const auto* cls = declared.If<const Class*>();
    for (auto& [known, type] : all)
        if (name ? *name == known : cls && type->cls == *cls) return type;
    return nullptr;
}

// None when the text is no plain one of this type.
static Value PlainValue(const std::string& text, const Type& type) {
    auto number = [&](auto n) { return ReadNumber(text, n) ? Value(n) : Value(); };
    switch (type.kind) {
    case Kind::Text: return text;
    case Kind::Bool: {
        std::string word(Trim(text));
        for (char& letter : word) letter = char(std::tolower(letter));
        return word == "true" ? Value(true) : word == "false" ? Value(false) : Value();
    }
    case Kind::Int32: return number(int());
    case Kind::Int64: {
        const auto whole = ToInteger(text);
        return whole ? Value(*whole) : Value();
    }
    case Kind::Float: return number(float());
    case Kind::Double: return number(double());
    default: break;
    }
#define READ_TUPLE(stem, T, N, before) \
    if (T value; type.cls == &classOf<T> && ReadTuple<N>(text, before, value)) return value;
    TUPLES(READ_TUPLE)
#undef READ_TUPLE
    return {};
}

Value LuaData::JsonToValue(const std::string& json, const Value& declared) {
    const Type* type = KnownType(declared);
    if (type)
        if (auto plain = PlainValue(json, *type)) return plain;
    try {
        const Json document = Json::Parse(json);
        if (!document.Has("obj")) throw Error("a value is missing");
        if (!type) {
            auto* cls = declared.If<const Class*>();
            if (!cls) throw Error("no such type");
            return FromJson(document["obj"], *cls);
        }
        const auto value = MakeShared(*type);
        JsonReading().Value(value.get(), *type, document["obj"]);
        return Value(*type, value.get());
    } catch (const std::exception& e) {
        auto* cls = declared.If<const Class*>();
        LogError(Format("{} : {} : {}", e.what(), cls && *cls ? (*cls)->name : declared.text(), json));
        throw;
    }
}

std::string LuaData::ValueToJson(const Value& value) {
    if (!value) return "";
    if (value.type()->kind <= Kind::Double || value.type()->kind == Kind::Text) return value.text();
#define WRITE_TUPLE(stem, T, N, before) \
    if (auto* tuple = value.If<T>()) return WriteTuple<N>(before, *tuple);
    TUPLES(WRITE_TUPLE)
#undef WRITE_TUPLE
    return "{\"obj\":" + ToJson(value.data(), *value.type()).Write() + "}";
}

// ---- tables ----------------------------------------------------------------------------------------------------------------------

DataTable ConfigMgr::ConvertCSVtoDataTable(const std::string& text) { return trelm::ConvertCSVtoDataTable(Replace(text, "\r", "")); }

void ConfigMgr::SetLuaValue(const DataTable& table, int index, LuaTable lua) {
    if (index == 0) return LogInfo("index cannot be 0");
    for (int i = 0; i < table.columns.count(); ++i) {
        std::string type = table.rows[0][i];
        const bool isList = type.ends_with("[]");  // for the script to split
        if (isList) type.resize(type.size() - 2);
        if (type != "int" && type != "float" && type != "bool" && type != "string") {
            LogInfo("not supported type : " + table.rows[0][i]);
            continue;
        }
        const std::string& cell = table.rows[index][i];
        const Value value = isList ? Value(cell) : PlainValue(cell, *KnownType(type));
        if (!value) throw Error(Format("\"{}\" in the column {} is no {}", cell, table.columns[i], type));
        if (lua) lua.Set(table.columns[i], value);
    }
}

std::optional<std::string> LuaDataLoader::SafeReadAllBytes(const std::string& inFile) {
    namespace fs = std::filesystem;
    try {
        if (inFile.empty() || !fs::exists(inFile)) return {};
        fs::permissions(inFile, fs::perms::owner_write, fs::perm_options::add);
        std::ifstream file(inFile, std::ios::binary);
        if (!file) throw Error("it can't be opened");
        return std::string(std::istreambuf_iterator<char>(file), {});
    } catch (const std::exception& e) {
        LogError(Format("SafeReadAllBytes failed! path = {} with err = {}", inFile, e.what()));
        return {};
    }
}

}
