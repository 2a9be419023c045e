#include "framework/main/datacenter/ResScript.h"

#include "engine/data/archive.h"
#include "engine/data/text.h"
#include "generated/release.h"

#include <bit>
#include <cstring>

#include <pugixml.hpp>

using namespace engine;

namespace basetools {

std::optional<std::string> CDefaultFileSystem::ReadAllBytes(const std::string& path) {
    try {
        return FileBytes(path);
    } catch (const std::exception& e) {
        m_strLastError = Format("读取文件时发生异常({}) .  File:{}", e.what(), path);
        return std::nullopt;
    }
}

bool CDefaultFileSystem::IsFileExist(const std::string& path) {
    std::error_code unknown;
    return std::filesystem::is_regular_file(path, unknown);
}

CResObject2* CResObject2::GetSubObjectByName(std::string_view name) const {
    for (auto& child : m_lsChildren)
        if (child->m_strObjName == name) return child.get();
    return nullptr;
}

CResObject2* CResObject2::GetSubObjectByIndex(int index) const {
    return index >= 0 && index < GetSubObjectCount() ? m_lsChildren[size_t(index)].get() : nullptr;
}

std::string CResObject2::GetPropertyString(const std::string& name, const std::string& otherwise) const {
    auto found = m_mapProperty.find(name);
    return found == m_mapProperty.end() ? otherwise : found->second;
}

int CResObject2::GetPropertyInt(const std::string& name, int otherwise) const {
    auto number = ToInteger(GetPropertyString(name));
    return number && *number == int(*number) ? int(*number) : otherwise;
}

CResObject2& CResObject2::CreateChildObject() {
    auto& child = *m_lsChildren.emplace_back(std::make_unique<CResObject2>(m_oScript, this, "", m_oScript.AllocNodeID()));
    m_oScript.RegisterNode(child.m_iID, child);
    return child;
}

bool CResObject2::SetPropertyString(const std::string& name, const std::string& value) {
    if (CReserveKey::IsReserveKey(name)) return false;
    m_mapProperty[name] = value;
    return true;
}

// ---- scrambled files -----------------------------------------------------------------------------------------------------

static_assert(std::endian::native == std::endian::little);

bool TResScriptEncryptHead::Serialize(bool load, std::span<char> bytes) {
    if (bytes.size() < GetSizeof()) return false;
    auto move = [&, at = bytes.data()](auto& field) mutable {
        load ? std::memcpy(&field, at, sizeof field) : std::memcpy(at, &field, sizeof field);
        at += sizeof field;
    };
    move(dwMagic);
    move(dwVer);
    move(cCharSize);
    for (auto* reserved : {&arrRevert0, &arrRevert1, &arrRevert2, &arrRevert3}) move(*reserved);
    move(dwDecryptDataLen);
    return true;
}

// Each word is joined with the scrambled one before it, the first with the key.
std::optional<std::string> CResScriptFileEncrypt::Decrypt(std::string bytes) {
    TResScriptEncryptHead head, expected;
    if (!head.Serialize(true, bytes) || head.dwMagic != expected.dwMagic || head.dwVer != expected.dwVer) return std::nullopt;
    bytes.erase(0, head.GetSizeof());
    if (bytes.size() % 4) throw Error("数据解码异常.   bit align fail.");
    if (head.dwDecryptDataLen > bytes.size()) throw Error("the plain text is longer than the file");
    uint32_t before = RESOURCE_SCRIPT_KEY;
    for (size_t i = 0; i < bytes.size(); i += 4) {
        uint32_t word;
        std::memcpy(&word, &bytes[i], 4);
        uint32_t plain = word ^ std::exchange(before, word);
        std::memcpy(&bytes[i], &plain, 4);
    }
    bytes.resize(head.dwDecryptDataLen);
    return bytes;
}

// ---- the tree ------------------------------------------------------------------------------------------------------------

namespace {

// Files are downloaded: none may use up the stack.
int Deeper(int depth) {
    if (depth >= 200) throw Error("the document is nested too deeply");
    return depth + 1;
}

// An element as editors write it: ids and names are attributes, and whatever isn't an element ends the children.
struct CXMLNodeAccessor {
    pugi::xml_node node;

    bool IsResScriptXML() const { return std::string_view(node.attribute("magic").value()) == "xd107"; }
    CXMLNodeAccessor GetFirstChild() const { return {node.first_child()}; }
    uint32_t GetMaxNodeID() const { return Number("maxobjid"); }
    uint32_t Number(const char* attribute) const { return uint32_t(ToInteger(node.attribute(attribute).value()).value_or(0)); }

    void AssignToResObject(CResObject2& to, int depth = 0) const {
        to.SetObjectName(node.attribute(CReserveKey::name).value());
        to.SetID(Number(CReserveKey::id));
        for (auto& attribute : node.attributes()) to.SetPropertyString(attribute.name(), attribute.value());
        for (auto child = node.first_child(); child.type() == pugi::node_element; child = child.next_sibling())
            CXMLNodeAccessor{child}.AssignToResObject(to.CreateChildObject(), Deeper(depth));
    }
};

// One of any other document.
struct CRawXMLNodeAccessor {
    pugi::xml_node node;

    void AssignToResObject(CResObject2& to, int depth = 0) const {
        to.SetObjectName(node.name());
        for (auto& attribute : node.attributes()) to.SetPropertyString(attribute.name(), attribute.value());
        for (auto& child : node.children())
            if (child.type() == pugi::node_element) CRawXMLNodeAccessor{child}.AssignToResObject(to.CreateChildObject(), Deeper(depth));
    }
};

struct CResScriptSerializer {
    // Throws Error.
    static pugi::xml_document LoadFromFile(const std::string& file, IExternalFileSystem& files, bool& scrambled) {
        auto bytes = files.ReadAllBytes(file);
        if (!bytes) throw Error(files.GetLastError());
        std::optional<std::string> plain;
        try {
            plain = CResScriptFileEncrypt::Decrypt(*bytes);
        } catch (const Error&) {
            throw Error(Format("解密文件时发生错误.   file:{}", file));
        }
        scrambled = plain.has_value();

        auto xml = plain ? std::move(*plain) : std::move(*bytes);
        if (DeclaresGbk(xml)) xml = FromGbk(xml);  // Chinese tools write it, the parser doesn't know it
        pugi::xml_document document;
        constexpr auto kept = pugi::parse_default | pugi::parse_comments | pugi::parse_pi | pugi::parse_declaration;
        if (auto result = document.load_buffer(xml.data(), xml.size(), kept); !result) throw Error(result.description());
        return document;
    }

    static bool DeclaresGbk(std::string_view xml) {
        auto declaration = xml.starts_with("<?xml") ? Lower(xml.substr(0, xml.find("?>"))) : "";
        return declaration.find("gbk") != declaration.npos || declaration.find("gb2312") != declaration.npos;
    }

    static CResScript2::ENCODE_MODE GetXmlEncoding(const pugi::xml_document& document) {
        auto first = document.first_child();
        bool utf8 = first.type() != pugi::node_declaration || Lower(first.attribute("encoding").value()) == "utf-8";
        return utf8 ? CResScript2::enUtf8 : CResScript2::enAnsi;
    }
};

}

CResScript2::CResScript2(uint32_t startId) : m_dwMaxNodeID(startId), m_pRootObject(*this, nullptr, "root", startId) {
    RegisterNode(startId, m_pRootObject);
}

void CResScript2::RegisterNode(uint32_t id, CResObject2& object) {
    if (!m_mapAllObjects.emplace(id, &object).second) throw Error(Format("注册结点时发现重复的ObjID: {}", id));
}

void CResScript2::RegisterAll(CResObject2& object) {
    RegisterNode(object.GetID(), object);
    if (object.GetID() > m_dwMaxNodeID)
        throw Error(Format("注册结点时ID产生异常,  ObjID: {}     MaxObjID:{} ", object.GetID(), m_dwMaxNodeID));
    for (int i = 0; i < object.GetSubObjectCount(); ++i) RegisterAll(*object.GetSubObjectByIndex(i));
}

bool CResScript2::LoadResScript(const std::string& file, IExternalFileSystem* pFileSystem) {
    CDefaultFileSystem device;
    try {
        auto document = CResScriptSerializer::LoadFromFile(file, pFileSystem ? *pFileSystem : device, m_bEncrypt);
        m_enFileEncode = CResScriptSerializer::GetXmlEncoding(document);
        m_pRootObject.ClearAllChildren();
        m_pRootObject.ClearAllPropertys();

        CXMLNodeAccessor top{document.document_element()};
        if (!top.IsResScriptXML()) {
            CRawXMLNodeAccessor{top.node}.AssignToResObject(m_pRootObject);
            return true;
        }
        auto root = top.GetFirstChild();
        if (root.node.type() != pugi::node_element)
            throw Error("RootElement 结点为null, 脚本文件已经损坏. 如果不是手工编辑文件, 请联系开发人员.");
        root.AssignToResObject(m_pRootObject);
        m_dwMaxNodeID = top.GetMaxNodeID();
        m_mapAllObjects.clear();
        RegisterAll(m_pRootObject);
        return true;
    } catch (const std::exception& e) {
        m_strLastError = e.what();
        return false;
    }
}

}
