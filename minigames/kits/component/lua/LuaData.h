#pragma once
#include "minigames/kits/component/lua/LuaMono.h"
#include "minigames/kits/component/shell/ConfigMgr.h"

// What brings values into the tables of scripts.
namespace DezoroRevo::lib_Belmoran {

// Values that a template gives to an instance, under the names that its class lists: _DefineList = {{name = "speed", type =
// LuaData.SingleType}}.
class LuaData : public Component {
public:
    struct SerializedObjValue {
        std::string key;
        Ref<Object> value;
    };
    struct SerializedValue {
        std::string key, jsonStr;
    };
    Ref<LuaMono> luaMono;
    bool autoUpdate = true, callEventOnInspectorChange = false;  // for scripts, as the next
    std::string LuaScriptPath;
    List<SerializedObjValue> SerializedObjValues;
    List<SerializedValue> SerializedValues;
    LuaTable luaInstance;
    Callback<void(LuaTable)> onEnableFunc, onDisableFunc;  // for scripts
    std::map<std::string, Value> infoDict;                 // the declared names and types

    void InitLua(LuaTable instance);
    void SyncToLua(const std::string& key);
    void SerializedValuesRemoveSameKey();  // the last value stays, at the first one's place
    void InspectorAutoUpdate() {}
    void Awake() override;
    void OnDestroy() override;

    // A type is a class, or the name of a simple one. Numbers, vectors and colours are written plainly, as (1, 2, 3) and
    // RGBA(1, 0, 0, 1); all else as JSON: {"obj": …}.
    static Value JsonToValue(const std::string& json, const Value& type);
    static std::string ValueToJson(const Value& value);

    static bool V2ConvertFromString(const std::string& text, Vector2& value);
    static bool V3ConvertFromString(const std::string& text, Vector3& value);
    static bool V4ConvertFromString(const std::string& text, Vector4& value);
    static bool V2IntConvertFromString(const std::string& text, Vector2Int& value);
    static bool V3IntConvertFromString(const std::string& text, Vector3Int& value);
    static bool ColorConvertFromString(const std::string& text, Color& value);
    static bool Color32ConvertFromString(const std::string& text, Color32& value);
};

// Tables whose row 0 names the types of the columns.
class ConfigMgr : public TrelmMonoSingleton {
public:
    DataTable ConvertCSVtoDataTable(const std::string& text);
    void SetLuaValue(const DataTable& dataTable, int index, LuaTable lua);
};

struct LuaDataLoader {
    static std::optional<std::string> CustomLoader(const std::string&) { return {}; }  // it knows no module
    static std::optional<std::string> SafeReadAllBytes(const std::string& inFile);
};

}
