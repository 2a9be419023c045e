#pragma once
// Hands configuration tables to the scripts. With T the table they give and `id` a table's number:
//
//     T[id][2][1 …]          the records, each a table by field name; lists count from 0
//     T[id][1][0 …][1 …]     the same for each index
//     T[id].iRecordLen
#include "framework/main/datacenter/DataSet.h"

namespace basetools {

// One Lua state. The operations are those of its C interface.
class ILuaInstance {
public:
    virtual ~ILuaInstance() = default;
    virtual int lua_gettop() = 0;
    virtual void lua_settop(int top) = 0;
    virtual void lua_newtable() = 0;
    virtual void lua_pop(int count) = 0;
    virtual void lua_gettable(int index) = 0;
    virtual void lua_settable(int index) = 0;
    virtual void lua_pushnumber(int value) = 0;
    virtual void lua_pushnumber(double value) = 0;
    virtual void lua_pushstring(std::string_view text) = 0;
    virtual bool lua_isnil(int index) = 0;
    virtual bool lua_istable(int index) = 0;
};

class IDataCenterLite {
public:
    virtual ~IDataCenterLite() = default;
    virtual std::string GetLastError() const = 0;
    // Once. The file system must live as long as this; none: the device's files.
    virtual bool OpenDataSet(const std::string& description, const std::string& binaryFolder, IExternalFileSystem* pFileSystem) = 0;
    // Into the table at that place of the stack. A negative id: all tables, up to the first that fails.
    virtual bool ExportDataToLua(ILuaInstance& lua, int iTablePos, int iFileID) = 0;
};

class IBaseToolsLib {
public:
    virtual ~IBaseToolsLib() = default;
    virtual std::unique_ptr<IResScript2> CreateResScript(uint32_t startId) = 0;
    virtual std::unique_ptr<IDataCenterLite> CreateDataCenter() = 0;
};

struct CBaseToolsExporter {
    static std::unique_ptr<IBaseToolsLib> CreateBaseToolsLib();
};

}
