#include "framework/update/datacenter/ResScript.h"

#include "engine/data/text.h"

#include <cstring>
#include <filesystem>
#include <fstream>

#include <pugixml.hpp>

using namespace engine;

namespace basetools {

std::optional<std::string> CDefaultFileSystem::ReadAllBytes(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    std::string bytes(std::istreambuf_iterator<char>(file), {});
    if (file.good() || file.eof()) return bytes;
    m_strLastError = Format("读取文件时发生异常({}) .  File:{}", std::strerror(errno), path);
    return std::nullopt;
}

bool CDefaultFileSystem::IsFileExist(const std::string& path) { return std::filesystem::is_regular_file(path); }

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

static uint32_t Word(std::string_view bytes, size_t at) {
    uint32_t word = 0;
    for (size_t i = 0; i < 4; ++i) word |= uint32_t(uint8_t(bytes[at + i])) << 8 * i;
    return word;
}

// The head: u32 magic, u32 version, i8 width of a character, four reserved i32, u32 length of the plain text.
std::optional<std::string> CResScriptFileEncrypt::Decrypt(std::string_view bytes) {
    constexpr size_t head = 29;
    if (bytes.size() < head || Word(bytes, 0) != 0xC9B2F1BA || Word(bytes, 4) != 1) return std::nullopt;
    size_t length = Word(bytes, 25);
    auto body = bytes.substr(head);
    if (body.size() % 4) throw Error("数据解码异常.   bit align fail.");
    if (length > body.size()) throw Error("the plain text is longer than the file");
    std::string plain(body.size(), 0);
    for (size_t i = 0; i < body.size(); i += 4) {
        uint32_t word = Word(body, i) ^ (i ? Word(body, i - 4) : uint32_t(RESOURCE_SCRIPT_KEY));
        for (size_t k = 0; k < 4; ++k) plain[i + k] = char(word >> 8 * k);
    }
    plain.resize(length);
    return plain;
}

// ---- the tree ------------------------------------------------------------------------------------------------------------

// As editors write it: ids and names are attributes, and whatever isn't an element ends the children.
static void CopyScript(const pugi::xml_node& from, CResObject2& to) {
    to.SetObjectName(from.attribute(CReserveKey::name).value());
    to.SetID(uint32_t(ToInteger(from.attribute(CReserveKey::id).value()).value_or(0)));
    for (auto& attribute : from.attributes()) to.SetPropertyString(attribute.name(), attribute.value());
    for (auto child = from.first_child(); child.type() == pugi::node_element; child = child.next_sibling())
        CopyScript(child, to.CreateChildObject());
}

// Any other document.
static void CopyRaw(const pugi::xml_node& from, CResObject2& to) {
    to.SetObjectName(from.name());
    for (auto& attribute : from.attributes()) to.SetPropertyString(attribute.name(), attribute.value());
    for (auto& child : from.children())
        if (child.type() == pugi::node_element) CopyRaw(child, to.CreateChildObject());
}

// Chinese tools write GBK; the parser knows only Unicode.
static std::string ToUnicode(std::string xml) {
    if (!xml.starts_with("<?xml")) return xml;
    auto declaration = Lower(xml.substr(0, xml.find("?>")));
    bool gbk = declaration.find("gbk") != declaration.npos || declaration.find("gb2312") != declaration.npos;
    return gbk ? FromGbk(xml) : xml;
}

CResScript2::CResScript2(uint32_t startId) : m_dwMaxNodeID(startId), m_pRootObject(*this, nullptr, "root", startId) {
    RegisterNode(startId, m_pRootObject);
}

void CResScript2::RegisterNode(uint32_t id, CResObject2& object) {
    if (!m_mapAllObjects.emplace(id, &object).second) throw Error(Format("注册结点时发现重复的ObjID: {}", id));
}

void CResScript2::RegisterAll(CResObject2& object) {
    RegisterNode(object.GetID(), object);
    if (object.GetID() > m_dwMaxNodeID) throw Error(Format("注册结点时ID产生异常,  ObjID: {}     MaxObjID:{} ", object.GetID(), m_dwMaxNodeID));
    for (int i = 0; i < object.GetSubObjectCount(); ++i) RegisterAll(*object.GetSubObjectByIndex(i));
}

bool CResScript2::LoadResScript(const std::string& file, IExternalFileSystem* pFileSystem) {
    CDefaultFileSystem device;
    if (!pFileSystem) pFileSystem = &device;
    try {
        auto bytes = pFileSystem->ReadAllBytes(file);
        if (!bytes) throw Error(pFileSystem->GetLastError());
        std::optional<std::string> plain;
        try {
            plain = CResScriptFileEncrypt::Decrypt(*bytes);
        } catch (const Error&) {
            throw Error(Format("解密文件时发生错误.   file:{}", file));
        }
        m_bEncrypt = plain.has_value();

        pugi::xml_document document;
        auto xml = ToUnicode(plain ? std::move(*plain) : std::move(*bytes));
        auto result = document.load_buffer(xml.data(), xml.size(), pugi::parse_default | pugi::parse_comments | pugi::parse_pi | pugi::parse_declaration,
                                           xml.starts_with("<?xml") ? pugi::encoding_utf8 : pugi::encoding_auto);
        if (!result) throw Error(result.description());
        auto first = document.first_child();
        m_enFileEncode = first.type() != pugi::node_declaration || Lower(first.attribute("encoding").value()) == "utf-8" ? enUtf8 : enAnsi;

        m_pRootObject.ClearAllChildren();
        m_pRootObject.ClearAllPropertys();
        auto top = document.document_element();
        if (std::string_view(top.attribute("magic").value()) != "xd107") {
            CopyRaw(top, m_pRootObject);
            return true;
        }
        if (top.first_child().type() != pugi::node_element)
            throw Error("RootElement 结点为null, 脚本文件已经损坏. 如果不是手工编辑文件, 请联系开发人员.");
        CopyScript(top.first_child(), m_pRootObject);
        m_dwMaxNodeID = uint32_t(ToInteger(top.attribute("maxobjid").value()).value_or(0));
        m_mapAllObjects.clear();
        RegisterAll(m_pRootObject);
        return true;
    } catch (const std::exception& e) {
        m_strLastError = e.what();
        return false;
    }
}

}
