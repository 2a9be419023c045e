/*
 * Turns the binary files of a data set into Lua tables. Opening a data set loads the file list and
 * then the structure definitions; both are needed before anything can be exported. An export hands
 * a file's chunk an exporter, which is called back with the data of indices and of records. For
 * each such call the exporter derives build steps from a structure and runs them once per record,
 * reading from the chunk and pushing onto the Lua stack. A file ends up as table[id] = {[1] =
 * {[index id] = rows}, [2] = rows, iRecordLen = n}.
 */
#include "framework/main/datacenter/DataCenter.h"

using namespace engine;

namespace basetools {
namespace DataCenterLite {

// Makes Lua tables out of records of one structure. What each field needs is found out once.
class CLuaRecordBuilder : public LastError {
public:
    bool BuildRule(const CStructElement& structure);
    void BuildRecord(ILuaInstance& lua, IDataChunk& chunk) const;  // leaves the new table on the stack

private:
    using TBuildMethod = void (*)(ILuaInstance&, IDataChunk&, int length);  // pushes the field's value
    struct TBuildEnclosure {
        std::string strFieldName;
        int iStaticArrayLen;
        TBuildMethod fnValueBuilder;
    };
    TBuildMethod SelectMethod(const CStructFieldElement& field);

    std::vector<TBuildEnclosure> m_arrBuildSteps;
};

static void Push(ILuaInstance& lua, const std::string& value) { lua.lua_pushstring(value); }
template<class T> static void Push(ILuaInstance& lua, T value) {
    // Types under 4 bytes and int32_t fit an int. The others, uint32_t among them, go as double:
    // 4294967295 would become -1 as an int. 64-bit integers stay exact only up to 2^53 in
    // magnitude.
    if constexpr (std::is_integral_v<T> && (sizeof(T) < 4 || std::is_same_v<T, int32_t>)) lua.lua_pushnumber(int(value));
    else lua.lua_pushnumber(double(value));
}

template<class T> static void PushList(ILuaInstance& lua, const std::vector<T>& values) {
    lua.lua_newtable();
    // An absolute index, which still points at the list while a key and a value lie above it.
    int list = lua.lua_gettop(), i = 0;
    for (auto& value : values) {
        // Keys start at 0: the values 7 and 8 become {[0] = 7, [1] = 8}, and ipairs in Lua doesn't
        // visit the first. Records are numbered from 1 instead.
        lua.lua_pushnumber(i++);
        Push(lua, value);
        lua.lua_settable(list);
    }
}

// Binds a pair of reader methods at compile time, so that each mix of type and shape is a plain
// function with the signature of TBuildMethod. Each has to leave exactly one value on the stack,
// which BuildRecord then stores.
template<class T, auto Read, auto ReadArray> struct Build {
    static void Scalar(ILuaInstance& lua, IDataChunk& chunk, int) { Push(lua, (chunk.*Read)()); }
    static void Static(ILuaInstance& lua, IDataChunk& chunk, int length) { PushList(lua, (chunk.*ReadArray)(length)); }
    static void Dynamic(ILuaInstance& lua, IDataChunk& chunk, int) {
        // -1 stands where Static passes a fixed length; the count is taken from what comes back.
        // The values 5 and 6 give {count = 2, data = {[0] = 5, [1] = 6}}, and an empty array still
        // gets both keys.
        auto values = (chunk.*ReadArray)(-1);
        lua.lua_newtable();
        int table = lua.lua_gettop();
        lua.lua_pushstring("count");
        lua.lua_pushnumber(int(values.size()));
        lua.lua_settable(table);
        lua.lua_pushstring("data");
        PushList(lua, values);
        lua.lua_settable(table);
    }
};

// Returns null when nothing fits, with the message kept for GetLastError. A structure counts as a
// dynamic array if it has a "data" field, whose type is then that of the elements.
CLuaRecordBuilder::TBuildMethod CLuaRecordBuilder::SelectMethod(const CStructFieldElement& field) {
    enum { Scalar, Static, Dynamic };
    // Indexed by EN_DATATYPE_ID, so the rows have to follow the order of that enum. A type added
    // there needs its row at the same place here.
    static constexpr TBuildMethod methods[en_DATATYPE_MAX][3] = {
#define DATA_BUILD(name, type)                                                       \
    {&Build<type, &IDataChunk::Read##name, &IDataChunk::Read##name##_Array>::Scalar, \
     &Build<type, &IDataChunk::Read##name, &IDataChunk::Read##name##_Array>::Static, \
     &Build<type, &IDataChunk::Read##name, &IDataChunk::Read##name##_Array>::Dynamic},
        DATA_NUMBERS(DATA_BUILD)
#undef DATA_BUILD
            {},  // "data" can't be read
        {&Build<std::string, &IDataChunk::ReadSTRING, &IDataChunk::ReadSTRING_Array>::Scalar,
         &Build<std::string, &IDataChunk::ReadSTRING, &IDataChunk::ReadSTRING_Array>::Static,
         &Build<std::string, &IDataChunk::ReadSTRING, &IDataChunk::ReadSTRING_Array>::Dynamic}};

    auto choose = [&](EN_DATATYPE_ID type, int kind, const char* otherwise) {
        // The bound is tested first because en_DATATYPE_MAX is one past the last row.
        auto method = type < en_DATATYPE_MAX ? methods[type][kind] : nullptr;
        if (!method) Fail(Format(otherwise, field.m_pFieldType->GetName()));
        return method;
    };
    constexpr auto noStatic = "__SelectMethod 类型发生未预期情况. 发现非基础类型的静态数组 pFieldType={}";
    constexpr auto noData = "__SelectMethod 类型发生未预期情况. 预期的动态数组类型不带data字段.  pFieldType={}";
    constexpr auto noDynamic = "__SelectMethod 类型发生未预期情况. 发现非基础类型的动态数组 pFieldType={}";
    // Comes before the test for a base type: a number with a count of 4 would otherwise be read as
    // a single value. A count of 1 doesn't make an array.
    if (field.m_iCountProperty > 1) return choose(field.EffectiveType(), Static, noStatic);
    if (field.m_pFieldType->IsBaseType()) return choose(field.EffectiveType(), Scalar, noDynamic);
    auto* data = field.m_pFieldType->GetFieldByName("data");
    // Without a "data" field, en_DATATYPE_MAX sends choose down its failing path, with a text of
    // its own.
    return data ? choose(data->EffectiveType(), Dynamic, noDynamic) : choose(en_DATATYPE_MAX, Dynamic, noData);
}

// Stops at the first field without a method. The steps gathered so far remain, so a builder that
// returned false must not build records.
bool CLuaRecordBuilder::BuildRule(const CStructElement& structure) {
    m_arrBuildSteps.clear();
    for (auto& field : structure.m_arrField) {
        auto method = SelectMethod(field);
        if (!method) return false;
        m_arrBuildSteps.push_back({field.m_strName, field.m_iCountProperty, method});
    }
    return true;
}

void CLuaRecordBuilder::BuildRecord(ILuaInstance& lua, IDataChunk& chunk) const {
    lua.lua_newtable();
    int record = lua.lua_gettop();
    // The readers get neither a name nor an offset, so only the order of the steps ties a value to
    // its field.
    for (auto& step : m_arrBuildSteps) {
        lua.lua_pushstring(step.strFieldName);
        step.fnValueBuilder(lua, chunk, step.iStaticArrayLen);
        lua.lua_settable(record);
    }
}

// A table that can't be made; a file that can't be read is the reader's affair.
struct ExportError : Error {
    using Error::Error;
};

// One export.
class CExportDataToLua : public IDataObjectCreator {
public:
    CExportDataToLua(const CStructElementMgr& structs, const CFileManager& files, ILuaInstance& lua, int iTablePos)
        : m_pStructMgr(structs), m_pDataFileMgr(files), m_pLuaInstance(lua), m_iTablePos(iTablePos) {}

    bool OnCreateIndexObject(int iFileID, int iIndexID, IDataChunk& chunk, int count) override {
        return Try([&] {
            auto& info = Info(iFileID);
            if (iIndexID >= info.arrIndexStruct.count())
                throw ExportError(
                    Format("{} 号文件对应的不存在{}号索引, 请检查数据文件的索引项.  file:{}", iFileID, iIndexID, info.strBinFileName));
            // Made before the Lua tables are touched, so an unknown structure adds no entry for
            // the file.
            auto builder = Builder(iFileID, info.arrIndexStruct[size_t(iIndexID)]);
            PushOwnTable(iFileID);
            constexpr auto notIndices = "__PushIndicesArea失败, 栈顶对象类型不是table";
            PushEntry(1, notIndices);
            Fetch(iIndexID);
            // The first export of an index finds nil and adds its table; a later one fills the
            // table that is there.
            bool missing = m_pLuaInstance.lua_isnil(-1);
            m_pLuaInstance.lua_pop(1);
            if (missing) {
                m_pLuaInstance.lua_pushnumber(iIndexID);
                m_pLuaInstance.lua_newtable();
                m_pLuaInstance.lua_settable(-3);
            }
            PushEntry(iIndexID, notIndices);
            MakeObjects(builder, chunk, count);
        });
    }

    bool OnCreateDataObject(int iFileID, IDataChunk& chunk, int count) override {
        return Try([&] {
            auto& info = Info(iFileID);
            PushOwnTable(iFileID);
            m_pLuaInstance.lua_pushstring("iRecordLen");
            m_pLuaInstance.lua_pushnumber(int(info.dwRecordLen));
            m_pLuaInstance.lua_settable(-3);
            // The file's table exists by now, so a failure here leaves it in place with iRecordLen
            // set.
            auto builder = Builder(iFileID, info.strStructName);
            PushEntry(2, "__PushDataArea失败, 栈顶对象类型不是table");
            MakeObjects(builder, chunk, count);
        });
    }

    std::string GetLastError() const override { return m_strLastError; }

private:
    // Runs one callback and drops whatever it left on the stack, so the work needs no pops of its
    // own, even when it throws halfway. Tables already stored are not undone. Only ExportError is
    // caught; other exceptions go on to the caller.
    template<class F> bool Try(F work) {
        int top = m_pLuaInstance.lua_gettop();
        try {
            work();
        } catch (const ExportError& e) {
            m_strLastError = e.what();
        }
        m_pLuaInstance.lua_settop(top);
        return m_strLastError.empty();
    }

    const TDataFileInfo& Info(int id) const {
        auto* info = m_pDataFileMgr.GetFileInfo(id);
        if (!info) throw ExportError(Format("{} 号文件对应的配置信息不存在, 请检查文件ID是否正确. ", id));
        return *info;
    }

    CLuaRecordBuilder Builder(int id, const std::string& name) const {
        auto* structure = m_pStructMgr.GetStructByName(name);
        if (!structure) throw ExportError(Format("{} 号文件对应的结构定义{}不存在. ", id, name));
        CLuaRecordBuilder builder;
        if (!builder.BuildRule(*structure)) throw ExportError(builder.GetLastError());
        return builder;
    }

    // The entry of the table on top.
    void Fetch(int key) {
        // Pushing the key moves the table from -1 to -2.
        m_pLuaInstance.lua_pushnumber(key);
        m_pLuaInstance.lua_gettable(-2);
    }
    void PushEntry(int key, const char* otherwise) {
        Fetch(key);
        if (!m_pLuaInstance.lua_istable(-1)) throw ExportError(otherwise);
    }

    // Leaves the file's table on top. A new one gets both parts at once, 1 for the indices and 2
    // for the records, as PushEntry throws if a part isn't a table.
    void PushOwnTable(int id) {
        auto& lua = m_pLuaInstance;
        lua.lua_pushnumber(id);
        lua.lua_gettable(m_iTablePos);
        if (lua.lua_isnil(-1)) {
            lua.lua_pop(1);
            lua.lua_pushnumber(id);
            lua.lua_newtable();
            for (int part : {1, 2}) {
                lua.lua_pushnumber(part);
                lua.lua_newtable();
                lua.lua_settable(-3);
            }
            lua.lua_settable(m_iTablePos);
            // lua_settable popped the new table, so it is fetched again.
            lua.lua_pushnumber(id);
            lua.lua_gettable(m_iTablePos);
        }
        if (!lua.lua_istable(-1)) throw ExportError("创建文件时校验失败, 栈顶对象类型不是table");
    }

    // Expects the table to fill on top of the stack. Rows 1 to count are set, and a count of 0
    // changes nothing.
    void MakeObjects(const CLuaRecordBuilder& builder, IDataChunk& chunk, int count) {
        int area = m_pLuaInstance.lua_gettop();
        for (int i = 1; i <= count; ++i) {
            m_pLuaInstance.lua_pushnumber(i);
            builder.BuildRecord(m_pLuaInstance, chunk);
            m_pLuaInstance.lua_settable(area);
        }
    }

    const CStructElementMgr& m_pStructMgr;
    const CFileManager& m_pDataFileMgr;
    ILuaInstance& m_pLuaInstance;
    // Has to be absolute, since it is used with a varying number of values on the stack.
    int m_iTablePos;
    // Not cleared between callbacks: after one failure, Try returns false for the rest of this
    // exporter's life.
    std::string m_strLastError;
};

class CDataCenterLite : public IDataCenterLite, private LastError {
public:
    explicit CDataCenterLite(IBaseToolsLib& lib) : m_pBaseLib(lib) {}
    std::string GetLastError() const override { return LastError::GetLastError(); }

    bool OpenDataSet(const std::string& description, const std::string& binaryFolder, IExternalFileSystem* pFileSystem) override {
        if (!pFileSystem) pFileSystem = &m_device;
        auto script = m_pBaseLib.CreateResScript(0);
        if (!script->LoadResScript(description, pFileSystem)) return Fail(script->GetLastError());
        auto* root = script->GetResObjectRoot();
        auto* files = root->GetSubObjectByName("FileInfo");
        if (!files) return Fail(Format("数据集文件损坏, 找不到{}结点", "FileInfo"));
        // The file list is loaded first and stays loaded if the structures then fail.
        if (!m_pDataFileMgr.LoadFileList(files, binaryFolder, *pFileSystem)) return Fail(m_pDataFileMgr.GetLastError());
        auto* structs = root->GetSubObjectByName("StructDefine");
        if (!structs) return Fail(Format("数据集文件损坏, 找不到{}结点", "StructDefine"));
        return m_pStructMgr.LoadStruct(structs) || Fail(m_pStructMgr.GetLastError());
    }

    bool ExportDataToLua(ILuaInstance& lua, int iTablePos, int iFileID) override {
        // With 3 values on the stack, -1 becomes -1 + 3 + 1 = 3.
        if (iTablePos < 0) iTablePos += lua.lua_gettop() + 1;
        CExportDataToLua exporter(m_pStructMgr, m_pDataFileMgr, lua, iTablePos);
        if (iFileID >= 0) return ExportOne(exporter, iFileID);
        // File ids have to run from 0 without gaps, as a missing one ends the export. Files
        // exported before a failure keep their tables.
        for (int id = 0; id < m_pDataFileMgr.GetFileNums(); ++id)
            if (!ExportOne(exporter, id)) return false;
        return true;
    }

private:
    bool ExportOne(CExportDataToLua& exporter, int id) {
        auto* info = m_pDataFileMgr.GetFileInfo(id);
        if (!info) return Fail(Format("指定的数据文件不存在, id = {}", id));
        auto* chunk = m_pDataFileMgr.GetDataChunk(id);
        if (!chunk) return Fail(Format("指定的数据文件不存在, iFileID={}   FileName:{}", id, info->strBinFileName));
        // The exporter has a text only if a table couldn't be made; otherwise the failure is the
        // chunk's own.
        return chunk->LoadDataArea(exporter) || Fail(exporter.GetLastError().empty() ? chunk->GetLastError() : exporter.GetLastError());
    }

    IBaseToolsLib& m_pBaseLib;  // that made this, and outlives it
    CFileManager m_pDataFileMgr;
    CStructElementMgr m_pStructMgr;
    CDefaultFileSystem m_device;
};

}

// The caller owns what is created here, but has to drop a data center before its library, which it
// calls each time a data set is opened.
class CBaseToolsLib : public IBaseToolsLib {
public:
    std::unique_ptr<IResScript2> CreateResScript(uint32_t startId) override { return std::make_unique<CResScript2>(startId); }
    std::unique_ptr<IDataCenterLite> CreateDataCenter() override { return std::make_unique<DataCenterLite::CDataCenterLite>(*this); }
};

std::unique_ptr<IBaseToolsLib> CBaseToolsExporter::CreateBaseToolsLib() { return std::make_unique<CBaseToolsLib>(); }

}
