// Configuration tables, written by a program in another language and read by a script.
#include "engine/data/text.h"
#include "engine/lua/lua.h"
#include "framework/main/datacenter/LuaInstance.h"
#include "tests/peer.h"

#include <gmock/gmock.h>

using namespace engine;
using namespace basetools;

namespace {

constexpr const char* Same = R"(
    function same(a, b, path)
        if type(a) ~= "table" or type(b) ~= "table" then
            if a ~= b then error(path .. ": " .. tostring(a) .. " is not " .. tostring(b), 0) end
            return
        end
        for k, v in pairs(a) do same(v, b[k], path .. "." .. k) end
        for k in pairs(b) do if a[k] == nil then error(path .. "." .. k .. " is missing", 0) end end
    end)";

struct Tables : testing::Test {
    TemporaryFolder folder;
    LuaState lua;
    LuaInstance raw{lua.raw()};
    std::unique_ptr<IBaseToolsLib> lib = CBaseToolsExporter::CreateBaseToolsLib();

    void Write(const std::string& how) {
        ASSERT_EQ(std::system(("python3 tests/framework/main/tables.py " + folder.path + " " + how).c_str()), 0);
    }
    std::string Read(const std::string& name) { return *CDefaultFileSystem().ReadAllBytes(folder.path + "/" + name); }
    // "" or why it failed. The exported tables are the global T.
    std::string Export(int id) {
        auto center = lib->CreateDataCenter();
        if (!center->OpenDataSet(folder.path + "/set.dsr", folder.path, nullptr)) return center->GetLastError();
        lua_getglobal(lua.raw(), "T");
        bool good = center->ExportDataToLua(raw, -1, id);
        lua_settop(lua.raw(), 0);
        return good ? "" : center->GetLastError();
    }
};

}

TEST_F(Tables, ArriveAsTheyWereWritten) {
    lua.Run(Same, "same");
    for (std::string how :
         {"little gbk script 0x5A17C3E9 20", "big gbk raw 0 20", "little utf8 raw 0x5A17C3E9 20", "big utf8 script 0 20"}) {
        Write(how);
        lua.Run("T = {}", "T");
        EXPECT_EQ(Export(-1), "") << how;
        lua.globals().Set("expected", lua.Run(Read("expected.lua"), "expected")[0]);
        EXPECT_NO_THROW(lua.Run("same(expected, T, 'T')", "compare")) << how;
    }
}

// Whatever arrives instead of a table: an error or other values, never a read outside of the file.
TEST_F(Tables, DamagedOnesAreRefused) {
    Write("little gbk raw 0 3");
    auto good = Read("rows.bin");
    lua.Run("T = {}", "T");
    auto refusal = testing::MatchesRegex(
        "加载.*发生异常.  File:.*rows.bin     Reason:"
        "(已达数据流尾|字符串读取错误, 流数据中未发现结束符|文件识别标记错误)");
    for (size_t length = 0; length < good.size(); length += length < 120 ? 1 : 7) {
        folder.Write("rows.bin", good.substr(0, length));
        EXPECT_THAT(Export(0), refusal) << length;
    }
    for (size_t at = 0; at < good.size(); at += at < 100 ? 1 : 7)
        for (char flipped : {'\x80', '\x7f', '\xff'}) {
            auto bad = good;
            bad[at] = char(bad[at] ^ flipped);
            folder.Write("rows.bin", bad);
            EXPECT_THAT(Export(0), testing::AnyOf("", refusal, testing::HasSubstr("号索引"))) << at;
        }
    folder.Write("rows.bin", good.substr(0, 60));
    EXPECT_EQ(Export(0), "加载索引头结构发生异常.  File:" + folder.path + "/rows.bin     Reason:已达数据流尾");
    folder.Write("rows.bin", std::string(60, 'x').append(1, 0));
    EXPECT_EQ(Export(0), "加载数据块头结构发生异常.  File:" + folder.path + "/rows.bin     Reason:文件识别标记错误");
}

TEST_F(Tables, WrongDescriptionsSayWhy) {
    folder.Write("a.bin", "");
    auto description = [](std::string files, std::string fields) {
        return "<d><FileInfo>" + files + "</FileInfo><StructDefine><Row>" + fields + "</Row></StructDefine></d>";
    };
    std::string file = "<f BIN_FILE_NAME=\"a.bin\"/>";
    struct {
        std::string text, error;
    } cases[] = {
        {"<d><FileInfo/>", "Start-end tags mismatch"},
        {"<d/>", "数据集文件损坏, 找不到FileInfo结点"},
        {description("<f FILEID=\"1\" BIN_FILE_NAME=\"a.bin\"/>", ""), "文件ID异常.  iFileID:1  > 1"},
        {description(file + file, ""), "存在多个ID相同的数据块.  iFileID:0"},
        {description("<f/>", ""), "bin文件名为NULL"},
        {description("<f BIN_FILE_NAME=\"b.bin\"/>", ""), "加载数据文件发生错误.  FileID:0   Reason:" + folder.path + "/b.bin文件不存在"},
        {description(file, "<x FIELD_TYPE=\"int8\"/>"), "Row 结构中, 第0个字段的名称为空"},
        {description(file, "<x NAME=\"a\" FIELD_TYPE=\"Row\"/>"), "Row.a 数据类型异常,  Type:Row  "},
        {"<s magic=\"xd107\" maxobjid=\"1\"><r><a _r_nid_=\"1\"/><b _r_nid_=\"1\"/></r></s>", "注册结点时发现重复的ObjID: 1"},
        {"<s magic=\"xd107\"><r><a _r_nid_=\"1\"/></r></s>", "注册结点时ID产生异常,  ObjID: 1     MaxObjID:0 "},
        {"<s magic=\"xd107\" maxobjid=\"2\"><r><a _r_nid_=\"1\"/><!-- ends the children --><b _r_nid_=\"2\" "
         "_r_nname_=\"FileInfo\"/></r></s>",
         "数据集文件损坏, 找不到FileInfo结点"},
        {Replace(std::string(100'000, 'x'), "x", "<a>") + Replace(std::string(100'000, 'x'), "x", "</a>"),
         "the document is nested too deeply"},
        {std::string("\xba\xf1\xb2\xc9\1\0\0\0", 8).append(31, 0), "解密文件时发生错误.   file:" + folder.path + "/set.dsr"},
    };
    lua.Run("T = {}", "T");
    for (auto& c : cases) {
        folder.Write("set.dsr", c.text);
        EXPECT_EQ(Export(0), c.error) << c.text.substr(0, 200);
    }
}

TEST_F(Tables, WhatCannotBeExportedSaysWhy) {
    Write("big utf8 raw 0 3");
    struct {
        const char* target;
        int id;
        const char* error;
    } cases[] = {
        {"T = {}", 2, "指定的数据文件不存在, id = 2"},
        {"T = {[1] = 5}", 1, "创建文件时校验失败, 栈顶对象类型不是table"},
        {"T = {[1] = {}}", 1, "__PushDataArea失败, 栈顶对象类型不是table"},
        {"T = {[0] = {{[0] = 5}, {}}}", 0, "__PushIndicesArea失败, 栈顶对象类型不是table"},
    };
    for (auto& c : cases) {
        lua.Run(c.target, "T");
        EXPECT_EQ(Export(c.id), c.error);
    }

    std::filesystem::remove(folder.path + "/empty.bin");  // a set that was opened only in part
    auto center = lib->CreateDataCenter();
    EXPECT_FALSE(center->OpenDataSet(folder.path + "/set.dsr", folder.path, nullptr));
    lua_getglobal(lua.raw(), "T");
    EXPECT_FALSE(center->ExportDataToLua(raw, -1, 1));
    EXPECT_EQ(center->GetLastError(), "指定的数据文件不存在, iFileID=1   FileName:empty.bin");
}
