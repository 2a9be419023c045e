#pragma once
// Resource scripts: trees of named objects with text properties, in XML that may be scrambled behind a head of 29 bytes.
#include "engine/core/list.h"

#include <map>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>

namespace basetools {
using engine::List;

// How the library fails: an operation gives false or none, and keeps the reason.
class LastError {
public:
    const std::string& GetLastError() const { return strLastError; }

protected:
    bool Fail(std::string why) {
        strLastError = std::move(why);
        return false;
    }

private:
    std::string strLastError;
};

class IExternalFileSystem {
public:
    virtual ~IExternalFileSystem() = default;
    virtual std::optional<std::string> ReadAllBytes(const std::string& path) = 0;
    virtual bool IsFileExist(const std::string& path) = 0;
    virtual std::string GetLastError() const = 0;
};

class CDefaultFileSystem : public IExternalFileSystem {
public:
    std::optional<std::string> ReadAllBytes(const std::string& path) override;
    bool IsFileExist(const std::string& path) override;
    std::string GetLastError() const override { return m_strLastError; }

private:
    std::string m_strLastError;
};

class IResObject2 {
public:
    virtual ~IResObject2() = default;
    virtual const std::string& GetObjectName() const = 0;
    virtual uint32_t GetID() const = 0;
    virtual int GetSubObjectCount() const = 0;
    virtual IResObject2* GetSubObjectByName(std::string_view name) const = 0;  // the first one, or none
    virtual IResObject2* GetSubObjectByIndex(int index) const = 0;             // none outside
    virtual std::string GetPropertyString(const std::string& name, const std::string& otherwise = "") const = 0;
    virtual int GetPropertyInt(const std::string& name, int otherwise = 0) const = 0;
};

class IResScript2 {
public:
    virtual ~IResScript2() = default;
    virtual bool LoadResScript(const std::string& file, IExternalFileSystem* pFileSystem) = 0;  // none: the device's files
    virtual IResObject2* GetResObjectRoot() = 0;
    virtual std::string GetLastError() const = 0;
};

class CResScript2;

// What carries an element's id and name in a file, and is no property.
struct CReserveKey {
    static constexpr const char *id = "_r_nid_", *name = "_r_nname_";
    static bool IsReserveKey(std::string_view key) { return key == id || key == name; }
};

class CResObject2 : public IResObject2 {
public:
    CResObject2(CResScript2& script, CResObject2* parent, std::string name, uint32_t id)
        : m_strObjName(std::move(name)), m_iID(id), m_oParentObj(parent), m_oScript(script) {}

    const std::string& GetObjectName() const override { return m_strObjName; }
    uint32_t GetID() const override { return m_iID; }
    int GetSubObjectCount() const override { return int(m_lsChildren.size()); }
    CResObject2* GetSubObjectByName(std::string_view name) const override;
    CResObject2* GetSubObjectByIndex(int index) const override;
    std::string GetPropertyString(const std::string& name, const std::string& otherwise = "") const override;
    int GetPropertyInt(const std::string& name, int otherwise = 0) const override;

    void SetObjectName(std::string name) { m_strObjName = std::move(name); }
    void SetID(uint32_t id) { m_iID = id; }
    CResObject2& CreateChildObject();
    bool SetPropertyString(const std::string& name, const std::string& value);  // false for a reserved name
    void ClearAllPropertys() { m_mapProperty.clear(); }
    void ClearAllChildren() { m_lsChildren.clear(); }

private:
    std::string m_strObjName;
    uint32_t m_iID;
    CResObject2* m_oParentObj;
    CResScript2& m_oScript;
    std::vector<std::unique_ptr<CResObject2>> m_lsChildren;
    std::map<std::string, std::string> m_mapProperty;
};

class CResScript2 : public IResScript2 {
public:
    enum ENCODE_MODE { enAnsi, enUtf8 };

    explicit CResScript2(uint32_t startId = 0);
    bool LoadResScript(const std::string& file, IExternalFileSystem* pFileSystem = nullptr) override;
    CResObject2* GetResObjectRoot() override { return &m_pRootObject; }
    std::string GetLastError() const override { return m_strLastError; }
    uint32_t AllocNodeID() { return ++m_dwMaxNodeID; }
    void RegisterNode(uint32_t id, CResObject2& object);  // throws Error for an id that is taken

    ENCODE_MODE m_enFileEncode = enUtf8;
    bool m_bEncrypt = false;  // whether the file was scrambled

private:
    void RegisterAll(CResObject2& object);

    uint32_t m_dwMaxNodeID;
    CResObject2 m_pRootObject;
    std::map<uint32_t, CResObject2*> m_mapAllObjects;
    std::string m_strLastError;
};

// In front of a scrambled file, little-endian.
struct TResScriptEncryptHead {
    static constexpr size_t GetSizeof() { return 29; }
    uint32_t dwMagic = 0xC9B2F1BA, dwVer = 1;
    int8_t cCharSize = 1;
    int32_t arrRevert0 = 0, arrRevert1 = 0, arrRevert2 = 0, arrRevert3 = 0;
    uint32_t dwDecryptDataLen = 0;  // of the plain text

    bool Serialize(bool load, std::span<char> bytes);  // from them or into them; false when they are too few
};

struct CResScriptFileEncrypt {
    // The plain text, or none when the bytes aren't scrambled. Throws Error when they are, and damaged.
    static std::optional<std::string> Decrypt(std::string bytes);
};

}
