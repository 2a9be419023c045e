#pragma once
// Configuration tables. A resource script describes them: "FileInfo" names a binary file a table, "StructDefine" the records.
// A table's file holds, in the byte order that its description names:
//
//     head      u32 0xFFEEDDBB · u32 file size · u16 indexes · u32 bytes a record · u32 records · char[33] digest of the source
//     heads     for each index: u32 start · u32 bytes · u32 bytes a record
//     indexes   their records, one index after the other
//     records
//     the rest  texts and lists, which records name by their offset from here
//
// A record is its fields in order, without gaps: a number; a text's u32 offset; so many numbers or offsets; or the i32 offset of
// an i32 count with as many numbers behind it.
#include "framework/main/datacenter/ResScript.h"

namespace basetools {

enum EN_STRING_ENCODING { enStringEncoding_gbk, enStringEncoding_utf8, enStringEncoding_max };

}

namespace basetools::DataCenterLite {

// The numbers that records hold, in the order of their ids.
#define DATA_NUMBERS(N) \
    N(INT8, int8_t)     \
    N(INT16, int16_t)   \
    N(INT32, int32_t)   \
    N(INT64, int64_t) N(UINT8, uint8_t) N(UINT16, uint16_t) N(UINT32, uint32_t) N(UINT64, uint64_t) N(FLOAT, float) N(DOUBLE, double)

enum EN_DATATYPE_ID {
    en_DATATYPE_MIN,
    en_DATATYPE_INT8 = en_DATATYPE_MIN,
    en_DATATYPE_INT16,
    en_DATATYPE_INT32,
    en_DATATYPE_INT64,
    en_DATATYPE_UINT8,
    en_DATATYPE_UINT16,
    en_DATATYPE_UINT32,
    en_DATATYPE_UINT64,
    en_DATATYPE_FLOAT,
    en_DATATYPE_DOUBLE,
    en_DATATYPE_DATA,
    en_DATATYPE_STRING,
    en_DATATYPE_MAX  // a structure
};

struct CBasetype {
    static const char* const arrOrmTypeName[en_DATATYPE_MAX];  // in descriptions
    static const char* const arrCSTypeName[en_DATATYPE_MAX];   // in messages
    static constexpr int arrTypeSize[] = {1, 2, 4, 8, 1, 2, 4, 8, 4, 8, 1, 4};
};

class CStructElement;

struct CStructFieldElement {
    std::string m_strName;
    const CStructElement* m_pFieldType = nullptr;
    int m_iCountProperty = 0;  // above 1: so many, one behind the other
    bool m_bIsPointer = false;

    // Of a pointer to characters: a text.
    EN_DATATYPE_ID EffectiveType() const;
};

class CStructElement {
public:
    std::string m_strName;
    EN_DATATYPE_ID m_enBaseTypeID = en_DATATYPE_MAX;
    std::vector<CStructFieldElement> m_arrField;

    std::string GetName() const { return IsBaseType() ? CBasetype::arrCSTypeName[m_enBaseTypeID] : m_strName; }
    bool IsBaseType() const { return m_enBaseTypeID != en_DATATYPE_MAX; }
    const CStructFieldElement* GetFieldByName(std::string_view name) const;
    bool AddField(CStructFieldElement field);  // false when there is one of that name
};

class CStructElementMgr : public LastError {
public:
    CStructElementMgr();
    bool LoadStruct(IResObject2* pStructInfoNode);
    const CStructElement* GetStructByName(const std::string& name) const;

private:
    std::map<std::string, CStructElement> m_mapStructDef;
};

struct TDataFileInfo {
    int iFileID = 0;
    std::string strBinFileName;
    int iIndexNums = 0;
    uint32_t dwRecordLen = 0;
    int iStringEncoding = 0;  // 0: GBK
    int iIsLittleEndian = 1;
    std::string strStructName;
    List<std::string> arrIndexStruct;
};

// A view of a file's bytes that never reads outside of it.
class CStreamReader {
public:
    CStreamReader(std::string_view bytes, bool littleEndian, bool gbk) : m_arrStream(bytes), littleEndian(littleEndian), gbk(gbk) {}
    CStreamReader Part(int64_t start, int64_t length) const;  // of the same file, as far as that has it

    void SetPosition(int64_t position) { m_iCurrentPos = position; }
    int64_t GetPosition() const { return m_iCurrentPos; }
    int64_t Left() const;  // how much can be read from here
    template<class T> T Read();
    std::string ReadSTRING(int capacity = 0);  // 0: up to its end mark

private:
    const char* Take(int64_t size);

    std::string_view m_arrStream;
    int64_t m_iStart = 0, m_iLen = int64_t(m_arrStream.size()), m_iCurrentPos = 0;
    bool littleEndian, gbk;
};

// Reads the fields of record after record. Each operation throws Error when the file doesn't have what it should.
class IDataChunk {
public:
    virtual ~IDataChunk() = default;
    // A length of −1: as many as the file says.
#define DATA_READ(name, type)      \
    virtual type Read##name() = 0; \
    virtual std::vector<type> Read##name##_Array(int length) = 0;
    DATA_NUMBERS(DATA_READ)
#undef DATA_READ
    virtual std::string ReadSTRING() = 0;
    virtual std::vector<std::string> ReadSTRING_Array(int length) = 0;
};

class IDataObjectCreator {
public:
    virtual ~IDataObjectCreator() = default;
    virtual bool OnCreateDataObject(int iFileID, IDataChunk& chunk, int count) = 0;
    virtual bool OnCreateIndexObject(int iFileID, int iIndexID, IDataChunk& chunk, int count) = 0;
    virtual std::string GetLastError() const = 0;
};

struct TDataTrunkHead {
    uint32_t dwMagic = 0, dwFileSize = 0;
    uint16_t wIndexNums = 0;
    uint32_t dwRecordLen = 0, dwRecordNums = 0;
    std::string szSrcMd5;
};

struct TDataIndexHead {
    uint32_t dwStartByte = 0, dwLen = 0, dwKeyLen = 0;
};

// One table's file, read anew each time.
class CDataChunk : public LastError {
public:
    bool Init(int iFileID, const std::string& path, IExternalFileSystem& pFileSystem, bool littleEndian, EN_STRING_ENCODING encoding);
    bool LoadDataArea(IDataObjectCreator& creator);  // the indexes, then the records

    TDataTrunkHead m_stTrunkHead;

private:
    int m_iFileID = 0;
    std::string m_strDataFile;
    IExternalFileSystem* m_pFileSystem = nullptr;
    bool m_bLittleEndian = true;
    EN_STRING_ENCODING m_enCodePage = enStringEncoding_gbk;
};

class CFileManager : public LastError {
public:
    bool LoadFileList(IResObject2* pFileInfoNode, const std::string& binaryFolder, IExternalFileSystem& pFileSystem);
    int GetFileNums() const { return int(m_arrFileInfo.size()); }
    const TDataFileInfo* GetFileInfo(int id) const;  // none when there is no such table
    CDataChunk* GetDataChunk(int id);

private:
    std::vector<std::optional<TDataFileInfo>> m_arrFileInfo;
    std::vector<std::optional<CDataChunk>> m_arrDataChunk;
};

}
