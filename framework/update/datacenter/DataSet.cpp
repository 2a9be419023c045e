#include "framework/update/datacenter/DataSet.h"

#include "engine/data/text.h"

#include <bit>
#include <cstring>

using namespace engine;

namespace basetools::DataCenterLite {

const char* const CBasetype::arrOrmTypeName[] = {"int8", "int16", "int32", "int64", "uint8", "uint16", "uint32", "uint64", "float", "double", "data", "string"};
const char* const CBasetype::arrCSTypeName[] = {"sbyte", "short", "int", "long", "byte", "ushort", "uint", "ulong", "float", "double", "byte []", "string"};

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
        m_mapStructDef[name] = {name, en_DATATYPE_MAX, {{"count", GetStructByName("int32"), 0, false}, {"data", GetStructByName(type), 0, true}}};
    }
}

const CStructElement* CStructElementMgr::GetStructByName(const std::string& name) const {
    auto found = m_mapStructDef.find(name);
    return found == m_mapStructDef.end() ? nullptr : &found->second;
}

bool CStructElementMgr::LoadStruct(IResObject2* pStructInfoNode) {
    auto fail = [&](std::string why) { return m_strLastError = std::move(why), false; };
    if (!pStructInfoNode) return fail("pStructInfoNode == null");
    for (int i = 0; i < pStructInfoNode->GetSubObjectCount(); ++i) {
        auto& node = *pStructInfoNode->GetSubObjectByIndex(i);
        auto& name = node.GetObjectName();
        if (GetStructByName(name)) return fail(Format("{}  定义已经存在", name));
        CStructElement made{name, en_DATATYPE_MAX, {}};
        for (int k = 0; k < node.GetSubObjectCount(); ++k) {
            auto& field = *node.GetSubObjectByIndex(k);
            auto fieldName = field.GetPropertyString("NAME"), typeName = field.GetPropertyString("FIELD_TYPE");
            if (fieldName.empty()) return fail(Format("{} 结构中, 第{}个字段的名称为空", name, k));
            auto* type = GetStructByName(typeName);
            if (!type) return fail(Format("{}.{} 数据类型异常,  Type:{}  ", name, fieldName, typeName));
            int count = field.GetPropertyInt("FIELD_COUNT", 1);
            if (!made.AddField({fieldName, type, count == 1 ? 0 : count, field.GetPropertyInt("IS_POINTER") != 0}))
                return fail(Format("{}.{} ({})无法添加到结构定义中, 请联系开发人员查证.", name, fieldName, typeName));
        }
        m_mapStructDef.emplace(name, std::move(made));
    }
    return true;
}

// ---- reading ---------------------------------------------------------------------------------------------------------------

[[noreturn]] static void AtEnd() { throw Error("已达数据流尾"); }

CStreamReader CStreamReader::Part(int64_t start, int64_t length) const {
    auto part = *this;
    part.m_iStart = start, part.m_iLen = length, part.m_iCurrentPos = 0;
    return part;
}

int64_t CStreamReader::Left() const {
    if (m_iCurrentPos < 0) return 0;
    return std::max<int64_t>(std::min(m_iLen, int64_t(m_arrStream.size()) - m_iStart) - m_iCurrentPos, 0);
}

const char* CStreamReader::Take(int64_t size) {
    if (m_iCurrentPos < 0 || size > Left()) AtEnd();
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
    std::string_view text;
    if (capacity > 0) {
        text = {Take(capacity), size_t(capacity)};
        if (text.back() == 0) text.remove_suffix(1);
        else m_iCurrentPos -= capacity, capacity = 0;
    }
    if (capacity <= 0) {
        int64_t left = Left();
        auto* start = m_arrStream.data() + m_iStart + m_iCurrentPos;
        auto* end = left ? static_cast<const char*>(std::memchr(start, 0, size_t(left))) : nullptr;
        if (!end) throw Error("字符串读取错误, 流数据中未发现结束符");
        text = {start, size_t(end - start)};
        m_iCurrentPos += end - start + 1;
    }
    bool plain = std::none_of(text.begin(), text.end(), [](char c) { return c < 0; });
    return plain ? std::string(text) : gbk ? FromGbk(text) : ValidUtf8(text);
}

namespace {

class CDataChunkImporter : public IDataChunk {
public:
    CDataChunkImporter(CStreamReader main, CStreamReader variable) : m_pMainData(std::move(main)), m_pVarLenData(std::move(variable)) {}

#define DATA_READ(name, type) \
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

bool CDataChunk::Init(int iFileID, const std::string& path, IExternalFileSystem& pFileSystem, bool littleEndian, EN_STRING_ENCODING encoding) {
    if (!pFileSystem.IsFileExist(path)) return strLastError = Format("{}文件不存在", path), false;
    if (encoding != enStringEncoding_gbk && encoding != enStringEncoding_utf8)
        return strLastError = Format("遇到了不支持的字符编码  {}", int(encoding)), false;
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
        std::vector<uint32_t> counts;
        int64_t indexBytes = 0;
        for (int i = 0; i < head.wIndexNums; ++i) {
            file.Read<uint32_t>();
            auto length = file.Read<uint32_t>(), keyLength = file.Read<uint32_t>();
            indexBytes += length;
            counts.push_back(keyLength ? length / keyLength : 0);
        }
        int64_t recordBytes = int64_t(head.dwRecordLen) * head.dwRecordNums;
        if (recordBytes < 0 || head.dwRecordNums > INT32_MAX) AtEnd();
        auto indexes = file.Part(file.GetPosition(), indexBytes);
        auto records = file.Part(file.GetPosition() + indexBytes, recordBytes);
        int64_t rest = std::min(file.GetPosition() + indexBytes, INT64_MAX - recordBytes) + recordBytes;
        auto variable = file.Part(rest, std::max<int64_t>(int64_t(bytes->size()) - rest, 0));

        step = "加载索引数据发生异常.  File:{}";
        CDataChunkImporter indexImporter(indexes, variable);
        for (int i = 0; i < head.wIndexNums; ++i)
            if (!creator.OnCreateIndexObject(m_iFileID, i, indexImporter, int(counts[size_t(i)]))) throw Error(creator.GetLastError());

        step = "加载记录数据发生异常.  File:{}";
        CDataChunkImporter recordImporter(records, variable);
        if (!creator.OnCreateDataObject(m_iFileID, recordImporter, int(head.dwRecordNums))) throw Error(creator.GetLastError());
        return true;
    } catch (const std::exception& e) {
        strLastError = Format("{}     Reason:{}", Format(step, m_strDataFile), e.what());
        return false;
    }
}

// ---- the tables' files -------------------------------------------------------------------------------------------------------

bool CFileManager::LoadFileList(IResObject2* pFileInfoNode, const std::string& binaryFolder, IExternalFileSystem& pFileSystem) {
    auto fail = [&](std::string why) { return strLastError = std::move(why), false; };
    if (!pFileInfoNode) return fail("pFileInfoNode == null");
    int count = pFileInfoNode->GetSubObjectCount();
    m_arrFileInfo.assign(size_t(count), std::nullopt);
    m_arrDataChunk.assign(size_t(count), {});
    for (int i = 0; i < count; ++i) {
        auto& node = *pFileInfoNode->GetSubObjectByIndex(i);
        TDataFileInfo info{node.GetPropertyInt("FILEID"),
                           node.GetPropertyString("BIN_FILE_NAME"),
                           node.GetPropertyInt("INDEX_NUMS"),
                           uint32_t(node.GetPropertyInt("RECORD_LEN")),
                           node.GetPropertyInt("STR_ENCODING"),
                           node.GetPropertyInt("LITTLE_ENDIAN", 1),
                           node.GetPropertyString("STRCUT_NAME"),
                           {}};
        for (int k = 0;; ++k) {
            auto index = node.GetPropertyString("INDEX_NAME_" + std::to_string(k));
            if (index.empty()) break;
            info.arrIndexStruct.Add(index);
        }
        int id = info.iFileID;
        if (id < 0 || id >= count) return fail(Format("文件ID异常.  iFileID:{}  > {}", id, count));
        if (m_arrFileInfo[size_t(id)]) return fail(Format("存在多个ID相同的数据块.  iFileID:{}", id));
        if (info.strBinFileName.empty()) return fail("bin文件名为NULL");

        auto path = binaryFolder.empty() ? info.strBinFileName : binaryFolder + "/" + info.strBinFileName;
        auto encoding = info.iStringEncoding == 0 ? enStringEncoding_gbk : enStringEncoding_utf8;
        CDataChunk chunk;
        bool good = chunk.Init(id, path, pFileSystem, info.iIsLittleEndian != 0, encoding);
        m_arrFileInfo[size_t(id)] = std::move(info);
        if (!good) return fail(Format("加载数据文件发生错误.  FileID:{}   Reason:{}", id, chunk.strLastError));
        m_arrDataChunk[size_t(id)] = std::move(chunk);
    }
    return true;
}

const TDataFileInfo* CFileManager::GetFileInfo(int id) const {
    return id >= 0 && id < GetFileNums() && m_arrFileInfo[size_t(id)] ? &*m_arrFileInfo[size_t(id)] : nullptr;
}

CDataChunk* CFileManager::GetDataChunk(int id) { return id >= 0 && id < GetFileNums() ? &m_arrDataChunk[size_t(id)] : nullptr; }

}
