#include "framework/main/datacenter/DataSet.h"

#include "engine/data/text.h"

#include <bit>
#include <cstring>

using namespace engine;

namespace basetools::DataCenterLite {

const char* const CBasetype::arrOrmTypeName[] = {"int8",   "int16",  "int32", "int64",  "uint8", "uint16",
                                                 "uint32", "uint64", "float", "double", "data",  "string"};
const char* const CBasetype::arrCSTypeName[] = {"sbyte", "short", "int",   "long",   "byte",    "ushort",
                                                "uint",  "ulong", "float", "double", "byte []", "string"};

// ---- structures ------------------------------------------------------------------------------------------------------------

EN_DATATYPE_ID CStructFieldElement::EffectiveType() const {
    auto type = m_pFieldType->m_enBaseTypeID;
    return type == en_DATATYPE_INT8 && m_bIsPointer ? en_DATATYPE_STRING : type;
}

const CStructFieldElement* CStructElement::GetFieldByName(std::string_view name) const {
    for (auto& field : m_arrField)
        if (field.m_strName == name) return &field;
    return nullptr;
}

bool CStructElement::AddField(CStructFieldElement field) {
    if (GetFieldByName(field.m_strName)) return false;
    m_arrField.push_back(std::move(field));
    return true;
}

CStructElementMgr::CStructElementMgr() {
    for (int id = en_DATATYPE_MIN; id < en_DATATYPE_MAX; ++id)
        m_mapStructDef[CBasetype::arrOrmTypeName[id]] = {CBasetype::arrOrmTypeName[id], EN_DATATYPE_ID(id), {}};
    for (std::string type : {"int8", "uint8", "int16", "uint16", "int32", "uint32", "int64", "uint64", "float", "double"}) {
        std::string name = "T" + Upper(type.substr(0, 1)) + type.substr(1) + "Array";
        CStructFieldElement count{"count", GetStructByName("int32"), 0, false}, data{"data", GetStructByName(type), 0, true};
        m_mapStructDef[name] = {name, en_DATATYPE_MAX, {count, data}};
    }
}

const CStructElement* CStructElementMgr::GetStructByName(const std::string& name) const {
    auto found = m_mapStructDef.find(name);
    return found == m_mapStructDef.end() ? nullptr : &found->second;
}

bool CStructElementMgr::LoadStruct(IResObject2* pStructInfoNode) {
    if (!pStructInfoNode) return Fail("pStructInfoNode == null");
    for (int i = 0; i < pStructInfoNode->GetSubObjectCount(); ++i) {
        auto& node = *pStructInfoNode->GetSubObjectByIndex(i);
        auto& name = node.GetObjectName();
        if (GetStructByName(name)) return Fail(Format("{}  定义已经存在", name));
        CStructElement made{name, en_DATATYPE_MAX, {}};
        for (int k = 0; k < node.GetSubObjectCount(); ++k) {
            auto& field = *node.GetSubObjectByIndex(k);
            auto fieldName = field.GetPropertyString("NAME"), typeName = field.GetPropertyString("FIELD_TYPE");
            if (fieldName.empty()) return Fail(Format("{} 结构中, 第{}个字段的名称为空", name, k));
            auto* type = GetStructByName(typeName);
            if (!type) return Fail(Format("{}.{} 数据类型异常,  Type:{}  ", name, fieldName, typeName));
            int count = field.GetPropertyInt("FIELD_COUNT", 1);
            if (!made.AddField({fieldName, type, count == 1 ? 0 : count, field.GetPropertyInt("IS_POINTER") != 0}))
                return Fail(Format("{}.{} ({})无法添加到结构定义中, 请联系开发人员查证.", name, fieldName, typeName));
        }
        m_mapStructDef.emplace(name, std::move(made));
    }
    return true;
}

// ---- reading ---------------------------------------------------------------------------------------------------------------

[[noreturn]] static void AtEnd() { throw Error("已达数据流尾"); }

CStreamReader CStreamReader::Part(int64_t start, int64_t length) const {
    auto part = *this;
    part.m_iStart = std::min<int64_t>(start, std::ssize(m_arrStream));
    part.m_iLen = std::min(length, std::ssize(m_arrStream) - part.m_iStart);
    part.m_iCurrentPos = 0;
    return part;
}

int64_t CStreamReader::Left() const { return m_iCurrentPos < 0 ? 0 : std::max<int64_t>(m_iLen - m_iCurrentPos, 0); }

const char* CStreamReader::Take(int64_t size) {
    if (size > Left()) AtEnd();
    auto* at = m_arrStream.data() + m_iStart + m_iCurrentPos;
    m_iCurrentPos += size;
    return at;
}

template<class T> T CStreamReader::Read() {
    char bytes[sizeof(T)];
    std::memcpy(bytes, Take(sizeof(T)), sizeof(T));
    if (littleEndian != (std::endian::native == std::endian::little)) std::reverse(bytes, bytes + sizeof(T));
    T value;
    std::memcpy(&value, bytes, sizeof(T));
    return value;
}

std::string CStreamReader::ReadSTRING(int capacity) {
    if (capacity > Left()) AtEnd();
    auto rest = Left() ? m_arrStream.substr(size_t(m_iStart + m_iCurrentPos), size_t(Left())) : "";
    size_t end = capacity > 0 && rest[size_t(capacity - 1)] == 0 ? size_t(capacity - 1) : rest.find('\0');
    if (end == rest.npos) throw Error("字符串读取错误, 流数据中未发现结束符");
    m_iCurrentPos += int64_t(end) + 1;

    auto text = rest.substr(0, end);
    if (std::ranges::all_of(text, [](uint8_t c) { return c < 0x80; })) return std::string(text);
    auto decoded = gbk ? FromEncoding(text, "GB18030") : ValidUtf8(text);
    if (!decoded) throw Error("字符编码转换错误");
    return std::move(*decoded);
}

namespace {

class CDataChunkImporter : public IDataChunk {
public:
    CDataChunkImporter(CStreamReader main, CStreamReader variable) : m_pMainData(std::move(main)), m_pVarLenData(std::move(variable)) {}

#define DATA_READ(name, type)                                       \
    type Read##name() override { return m_pMainData.Read<type>(); } \
    std::vector<type> Read##name##_Array(int length) override { return ReadArray<type>(length); }
    DATA_NUMBERS(DATA_READ)
#undef DATA_READ

    std::string ReadSTRING() override {
        m_pVarLenData.SetPosition(m_pMainData.Read<uint32_t>());
        return m_pVarLenData.ReadSTRING();
    }
    std::vector<std::string> ReadSTRING_Array(int length) override {
        if (length < 0) throw Error("动态不支持字符串类型");
        if (int64_t(length) * 4 > m_pMainData.Left()) AtEnd();
        std::vector<std::string> texts;
        for (int i = 0; i < length; ++i) texts.push_back(ReadSTRING());
        return texts;
    }

private:
    template<class T> std::vector<T> ReadArray(int length) {
        auto* from = &m_pMainData;
        if (length == -1) {
            m_pVarLenData.SetPosition(m_pMainData.Read<int32_t>());
            from = &m_pVarLenData;
            length = from->Read<int32_t>();
        }
        if (length < 0 || length * int64_t(sizeof(T)) > from->Left()) AtEnd();
        std::vector<T> values(static_cast<size_t>(length));
        for (auto& value : values) value = from->Read<T>();
        return values;
    }

    CStreamReader m_pMainData, m_pVarLenData;
};

}

bool CDataChunk::Init(int iFileID, const std::string& path, IExternalFileSystem& pFileSystem, bool littleEndian,
                      EN_STRING_ENCODING encoding) {
    if (!pFileSystem.IsFileExist(path)) return Fail(Format("{}文件不存在", path));
    if (encoding != enStringEncoding_gbk && encoding != enStringEncoding_utf8)
        return Fail(Format("遇到了不支持的字符编码  {}", int(encoding)));
    m_iFileID = iFileID;
    m_strDataFile = path;
    m_pFileSystem = &pFileSystem;
    m_bLittleEndian = littleEndian;
    m_enCodePage = encoding;
    return true;
}

bool CDataChunk::LoadDataArea(IDataObjectCreator& creator) {
    const char* step = "";
    try {
        step = "读取文件时发生异常.  File:{}";
        auto bytes = m_pFileSystem->ReadAllBytes(m_strDataFile);
        if (!bytes) throw Error("");

        step = "加载数据块头结构发生异常.  File:{}";
        CStreamReader file(*bytes, m_bLittleEndian, m_enCodePage == enStringEncoding_gbk);
        auto& head = m_stTrunkHead;
        head.dwMagic = file.Read<uint32_t>();
        head.dwFileSize = file.Read<uint32_t>();
        head.wIndexNums = file.Read<uint16_t>();
        head.dwRecordLen = file.Read<uint32_t>();
        head.dwRecordNums = file.Read<uint32_t>();
        head.szSrcMd5 = file.ReadSTRING(33);
        if (head.dwMagic != 0xFFEEDDBB) throw Error("文件识别标记错误");

        step = "加载索引头结构发生异常.  File:{}";
        std::vector<TDataIndexHead> indexHeads(head.wIndexNums);
        int64_t indexBytes = 0;
        for (auto& index : indexHeads) {
            index = {file.Read<uint32_t>(), file.Read<uint32_t>(), file.Read<uint32_t>()};
            indexBytes += index.dwLen;
        }
        const int64_t size = std::ssize(*bytes), start = file.GetPosition();
        const auto recordBytes = int64_t(std::min(uint64_t(head.dwRecordLen) * head.dwRecordNums, uint64_t(size)));
        auto variable = file.Part(start + indexBytes + recordBytes, size);
        auto countOf = [&](uint32_t claimed) {  // even records without fields can't outnumber the bytes
            if (claimed > size) AtEnd();
            return int(claimed);
        };

        step = "加载索引数据发生异常.  File:{}";
        CDataChunkImporter indexes(file.Part(start, indexBytes), variable);
        for (int i = 0; auto& index : indexHeads)
            if (!creator.OnCreateIndexObject(m_iFileID, i++, indexes, countOf(index.dwKeyLen ? index.dwLen / index.dwKeyLen : 0)))
                throw Error(creator.GetLastError());

        step = "加载记录数据发生异常.  File:{}";
        CDataChunkImporter records(file.Part(start + indexBytes, recordBytes), variable);
        if (!creator.OnCreateDataObject(m_iFileID, records, countOf(head.dwRecordNums))) throw Error(creator.GetLastError());
        return true;
    } catch (const std::exception& e) {
        return Fail(Format("{}     Reason:{}", Format(step, m_strDataFile), e.what()));
    }
}

// ---- the tables' files -------------------------------------------------------------------------------------------------------

bool CFileManager::LoadFileList(IResObject2* pFileInfoNode, const std::string& binaryFolder, IExternalFileSystem& pFileSystem) {
    if (!pFileInfoNode) return Fail("pFileInfoNode == null");
    int count = pFileInfoNode->GetSubObjectCount();
    m_arrFileInfo.assign(size_t(count), std::nullopt);
    m_arrDataChunk.assign(size_t(count), std::nullopt);
    for (int i = 0; i < count; ++i) {
        auto& node = *pFileInfoNode->GetSubObjectByIndex(i);
        TDataFileInfo info{node.GetPropertyInt("FILEID"),         node.GetPropertyString("BIN_FILE_NAME"),
                           node.GetPropertyInt("INDEX_NUMS"),     uint32_t(node.GetPropertyInt("RECORD_LEN")),
                           node.GetPropertyInt("STR_ENCODING"),   node.GetPropertyInt("LITTLE_ENDIAN", 1),
                           node.GetPropertyString("STRCUT_NAME"), {}};
        for (int k = 0;; ++k) {
            auto index = node.GetPropertyString("INDEX_NAME_" + std::to_string(k));
            if (index.empty()) break;
            info.arrIndexStruct.Add(index);
        }
        int id = info.iFileID;
        if (id < 0 || id >= count) return Fail(Format("文件ID异常.  iFileID:{}  > {}", id, count));
        if (m_arrFileInfo[size_t(id)]) return Fail(Format("存在多个ID相同的数据块.  iFileID:{}", id));
        if (info.strBinFileName.empty()) return Fail("bin文件名为NULL");

        auto path = binaryFolder.empty() ? info.strBinFileName : binaryFolder + "/" + info.strBinFileName;
        auto encoding = info.iStringEncoding == 0 ? enStringEncoding_gbk : enStringEncoding_utf8;
        CDataChunk chunk;
        bool good = chunk.Init(id, path, pFileSystem, info.iIsLittleEndian != 0, encoding);
        m_arrFileInfo[size_t(id)] = std::move(info);
        if (!good) return Fail(Format("加载数据文件发生错误.  FileID:{}   Reason:{}", id, chunk.GetLastError()));
        m_arrDataChunk[size_t(id)] = std::move(chunk);
    }
    return true;
}

const TDataFileInfo* CFileManager::GetFileInfo(int id) const {
    return id >= 0 && id < GetFileNums() && m_arrFileInfo[size_t(id)] ? &*m_arrFileInfo[size_t(id)] : nullptr;
}

CDataChunk* CFileManager::GetDataChunk(int id) {
    return id >= 0 && id < GetFileNums() && m_arrDataChunk[size_t(id)] ? &*m_arrDataChunk[size_t(id)] : nullptr;
}

}
