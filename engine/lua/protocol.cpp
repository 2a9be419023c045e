// Module "pb": messages of protocol buffers as Lua tables.
//
//   pb.load(schema [, name])     -> true; text of a .proto file, or what `protoc --descriptor_set_out` wrote; name: how others import it.
//                                Loaded again it may have changed; then load those that import it again, too
//   pb.encode(type, table)       -> bytes
//   pb.decode(type, bytes)       -> table; a field that was not sent is nil if the schema tells absent from default, else its default
//
// Enumerations are numbers when read, numbers or names when written.
#include "engine/lua/stack.h"
#include <google/protobuf/compiler/parser.h>
#include <google/protobuf/descriptor.h>
#include <google/protobuf/descriptor.pb.h>
#include <google/protobuf/dynamic_message.h>
#include <google/protobuf/io/tokenizer.h>
#include <google/protobuf/io/zero_copy_stream_impl_lite.h>
#include <list>
#include <map>
#include <memory>
#include <stdexcept>
#include <string>

namespace engine {
namespace {

namespace proto = google::protobuf;
using proto::FieldDescriptor;
using Fault = std::runtime_error;

struct FirstError : proto::io::ErrorCollector, proto::DescriptorPool::ErrorCollector {
    std::string text;
    void AddError(int line, int column, const std::string& message) override {
        if (text.empty()) text = "line " + std::to_string(line + 1) + ", column " + std::to_string(column + 1) + ": " + message;
    }
    void AddError(const std::string&, const std::string& element, const proto::Message*, ErrorLocation,
                  const std::string& message) override {
        if (text.empty()) text = element + ": " + message;
    }
};

struct Schemas {
    std::list<proto::DescriptorPool> pools{1};  // the last one counts: what has changed goes into another, above the others
    std::map<std::string, std::string> known;   // the schemas as they were loaded last, by name
    proto::DynamicMessageFactory factory;

    void Add(const proto::FileDescriptorProto& file) {
        const std::string bytes = file.SerializeAsString();
        const auto& now = pools.back();
        auto* there = now.FindFileByName(file.name());
        bool same = there && known[file.name()] == bytes;
        for (int i = 0; same && i < there->dependency_count(); ++i)
            same = there->dependency(i) == now.FindFileByName(there->dependency(i)->name());
        for (int i = 0; same && i < there->message_type_count(); ++i)  // another file may have replaced them
            same = there->message_type(i) == now.FindMessageTypeByName(there->message_type(i)->full_name());
        if (same) return;
        FirstError clash, error;
        if ((there && there->pool() == &now) || !pools.back().BuildFileCollectingErrors(file, &clash)) {
            pools.emplace_back(&pools.back());
            if (!pools.back().BuildFileCollectingErrors(file, &error)) {
                pools.pop_back();
                throw Fault("schema '" + file.name() + "': " + error.text);
            }
        }
        known[file.name()] = bytes;
    }
    void Load(const char* data, size_t size, const std::string& name) {
        proto::FileDescriptorSet compiled;
        if (size && *data == '\n' && compiled.ParseFromArray(data, int(size)) && compiled.file_size() &&
            compiled.unknown_fields().empty()) {
            for (auto& file : compiled.file()) Add(file);
            return;
        }
        FirstError error;
        proto::io::ArrayInputStream text(data, int(size));
        proto::io::Tokenizer words(&text, &error);
        proto::compiler::Parser parser;
        parser.RecordErrorsTo(&error);
        proto::FileDescriptorProto file;
        file.set_name(name);
        if (!parser.Parse(&words, &file) || !error.text.empty()) throw Fault("schema '" + name + "', " + error.text);
        Add(file);
    }
    std::unique_ptr<proto::Message> Make(const std::string& type) {
        auto* d = pools.back().FindMessageTypeByName(type);
        if (!d) throw Fault("no message type '" + type + "' in the loaded schemas");
        return std::unique_ptr<proto::Message>(factory.GetPrototype(d)->New());
    }
};

// ---- table -> message ----------------------------------------------------------------------------
void Write(lua_State* L, int table, proto::Message& message);

[[noreturn]] void Wrong(lua_State* L, int at, const FieldDescriptor* f) {
    throw Fault("field '" + f->full_name() + "' can't take a " + luaL_typename(L, at));
}

int64_t Integer(lua_State* L, int at, const FieldDescriptor* f, int64_t low, int64_t high) {
    int64_t v;
    if (!TakeInteger(L, at, v)) Wrong(L, at, f);
    if (v < low || v > high) throw Fault("field '" + f->full_name() + "': " + std::to_string(v) + " is out of its range");
    return v;
}

std::string Bytes(lua_State* L, int at, const FieldDescriptor* f) {
    if (lua_type(L, at) != LUA_TSTRING) Wrong(L, at, f);
    size_t n;
    const char* s = lua_tolstring(L, at, &n);
    return {s, n};
}

int EnumNumber(lua_State* L, int at, const FieldDescriptor* f) {
    if (lua_type(L, at) != LUA_TSTRING) return int(Integer(L, at, f, INT32_MIN, INT32_MAX));
    auto* v = f->enum_type()->FindValueByName(lua_tostring(L, at));
    if (!v) throw Fault("field '" + f->full_name() + "': no value '" + lua_tostring(L, at) + "'");
    return v->number();
}

// The value at the top of the stack goes into the field: set, or added if the field is repeated.
void WriteValue(lua_State* L, proto::Message& m, const FieldDescriptor* f) {
    auto* r = m.GetReflection();
    int at = lua_gettop(L);
    bool add = f->is_repeated();
    auto put = [&](auto set, auto append, auto value) { add ? (r->*append)(&m, f, value) : (r->*set)(&m, f, value); };
    using R = proto::Reflection;
    switch (f->cpp_type()) {
    case FieldDescriptor::CPPTYPE_INT32: return put(&R::SetInt32, &R::AddInt32, int32_t(Integer(L, at, f, INT32_MIN, INT32_MAX)));
    case FieldDescriptor::CPPTYPE_UINT32:  // a negative number is the signed form that the bit library gives
        return put(&R::SetUInt32, &R::AddUInt32, uint32_t(Integer(L, at, f, INT32_MIN, UINT32_MAX)));
    case FieldDescriptor::CPPTYPE_INT64: return put(&R::SetInt64, &R::AddInt64, Integer(L, at, f, INT64_MIN, INT64_MAX));
    case FieldDescriptor::CPPTYPE_UINT64: return put(&R::SetUInt64, &R::AddUInt64, uint64_t(Integer(L, at, f, INT64_MIN, INT64_MAX)));
    case FieldDescriptor::CPPTYPE_ENUM: return put(&R::SetEnumValue, &R::AddEnumValue, EnumNumber(L, at, f));
    case FieldDescriptor::CPPTYPE_FLOAT:
    case FieldDescriptor::CPPTYPE_DOUBLE:
        if (lua_type(L, at) != LUA_TNUMBER) Wrong(L, at, f);
        if (f->cpp_type() == FieldDescriptor::CPPTYPE_FLOAT) return put(&R::SetFloat, &R::AddFloat, float(lua_tonumber(L, at)));
        return put(&R::SetDouble, &R::AddDouble, lua_tonumber(L, at));
    case FieldDescriptor::CPPTYPE_BOOL:
        if (!lua_isboolean(L, at)) Wrong(L, at, f);
        return put(&R::SetBool, &R::AddBool, bool(lua_toboolean(L, at)));
    case FieldDescriptor::CPPTYPE_STRING: return add ? r->AddString(&m, f, Bytes(L, at, f)) : r->SetString(&m, f, Bytes(L, at, f));
    case FieldDescriptor::CPPTYPE_MESSAGE:
        if (!lua_istable(L, at)) Wrong(L, at, f);
        return Write(L, at, add ? *r->AddMessage(&m, f) : *r->MutableMessage(&m, f));
    }
}

void Write(lua_State* L, int table, proto::Message& message) {
    if (table > 300) throw Fault("a message nested too deeply, or in itself");  // each level stands higher on the stack
    auto* type = message.GetDescriptor();
    lua_checkstack(L, 8);
    for (lua_pushnil(L); lua_next(L, table); lua_pop(L, 1)) {
        auto* f = lua_type(L, -2) == LUA_TSTRING ? type->FindFieldByName(lua_tostring(L, -2)) : nullptr;
        if (!f) {
            lua_pushvalue(L, -2);
            throw Fault("'" + type->full_name() + "' has no field '" + (lua_tostring(L, -1) ? lua_tostring(L, -1) : "?") + "'");
        }
        if (!f->is_repeated()) {
            WriteValue(L, message, f);
            continue;
        }
        int items = lua_gettop(L);
        if (!lua_istable(L, items)) Wrong(L, items, f);
        if (f->is_map()) {
            auto* entry = f->message_type();
            for (lua_pushnil(L); lua_next(L, items); lua_pop(L, 1)) {
                auto* pair = message.GetReflection()->AddMessage(&message, f);
                WriteValue(L, *pair, entry->map_value());
                lua_pushvalue(L, -2);
                if (entry->map_key()->type() == FieldDescriptor::TYPE_STRING) {  // parsed JSON has its "101" as 101
                    if (int64_t id; lua_type(L, -1) == LUA_TNUMBER && TakeInteger(L, -1, id)) {
                        lua_pushstring(L, std::to_string(id).c_str());
                        lua_replace(L, -2);
                    }
                    lua_tostring(L, -1);
                }
                WriteValue(L, *pair, entry->map_key());
                lua_pop(L, 1);
            }
        } else {
            for (int i = 1, n = int(lua_objlen(L, items)); i <= n; ++i) {
                lua_rawgeti(L, items, i);
                WriteValue(L, message, f);
                lua_pop(L, 1);
            }
        }
    }
}

// ---- message -> table ----------------------------------------------------------------------------
void Read(lua_State* L, const proto::Message& message);

void ReadValue(lua_State* L, const proto::Message& m, const FieldDescriptor* f, int i) {  // i: the place in a repeated field, or -1
    auto* r = m.GetReflection();
    auto get = [&](auto one, auto item) { return i < 0 ? (r->*one)(m, f) : (r->*item)(m, f, i); };
    using R = proto::Reflection;
    switch (f->cpp_type()) {
    case FieldDescriptor::CPPTYPE_INT32: return lua_pushnumber(L, get(&R::GetInt32, &R::GetRepeatedInt32));
    case FieldDescriptor::CPPTYPE_UINT32: return lua_pushnumber(L, get(&R::GetUInt32, &R::GetRepeatedUInt32));
    case FieldDescriptor::CPPTYPE_INT64: return PushInteger(L, get(&R::GetInt64, &R::GetRepeatedInt64));
    case FieldDescriptor::CPPTYPE_UINT64: return PushUnsigned(L, get(&R::GetUInt64, &R::GetRepeatedUInt64));
    case FieldDescriptor::CPPTYPE_ENUM: return lua_pushnumber(L, get(&R::GetEnumValue, &R::GetRepeatedEnumValue));
    case FieldDescriptor::CPPTYPE_FLOAT: return lua_pushnumber(L, get(&R::GetFloat, &R::GetRepeatedFloat));
    case FieldDescriptor::CPPTYPE_DOUBLE: return lua_pushnumber(L, get(&R::GetDouble, &R::GetRepeatedDouble));
    case FieldDescriptor::CPPTYPE_BOOL: return lua_pushboolean(L, get(&R::GetBool, &R::GetRepeatedBool));
    case FieldDescriptor::CPPTYPE_STRING: {
        std::string s = get(&R::GetString, &R::GetRepeatedString);
        return lua_pushlstring(L, s.data(), s.size());
    }
    case FieldDescriptor::CPPTYPE_MESSAGE: return Read(L, i < 0 ? r->GetMessage(m, f) : r->GetRepeatedMessage(m, f, i));
    }
}

void Read(lua_State* L, const proto::Message& m) {
    auto* type = m.GetDescriptor();
    auto* r = m.GetReflection();
    luaL_checkstack(L, 8, "message nested too deeply");
    lua_createtable(L, 0, type->field_count());
    for (int k = 0; k < type->field_count(); ++k) {
        auto* f = type->field(k);
        if (f->is_repeated()) {
            int n = r->FieldSize(m, f);
            lua_createtable(L, f->is_map() ? 0 : n, f->is_map() ? n : 0);
            for (int i = 0; i < n; ++i) {
                if (f->is_map()) {
                    auto& pair = r->GetRepeatedMessage(m, f, i);
                    ReadValue(L, pair, f->message_type()->map_key(), -1);
                    ReadValue(L, pair, f->message_type()->map_value(), -1);
                    lua_rawset(L, -3);
                } else {
                    ReadValue(L, m, f, i);
                    lua_rawseti(L, -2, i + 1);
                }
            }
        } else if (f->has_presence() && !r->HasField(m, f)) {
            continue;
        } else {
            ReadValue(L, m, f, -1);
        }
        lua_setfield(L, -2, f->name().c_str());
    }
}

// ---- the module ------------------------------------------------------------------------------------
std::string Text(lua_State* L, int at) {
    if (lua_type(L, at) != LUA_TSTRING) throw Fault("argument " + std::to_string(at) + " must be a string");
    size_t n;
    const char* s = lua_tolstring(L, at, &n);
    return {s, n};
}

int Load(lua_State* L) {
    auto text = Text(L, 1);
    auto& schemas = Kept<Schemas>(L);
    auto name = lua_isnoneornil(L, 2) ? "schema" + std::to_string(std::hash<std::string>()(text)) + ".proto" : Text(L, 2);
    schemas.Load(text.data(), text.size(), name);
    lua_pushboolean(L, true);
    return 1;
}
int Encode(lua_State* L) {
    auto m = Kept<Schemas>(L).Make(Text(L, 1));
    if (!lua_istable(L, 2)) throw Fault("argument 2 must be a table");
    Write(L, 2, *m);
    if (!m->IsInitialized()) throw Fault("missing in '" + m->GetDescriptor()->full_name() + "': " + m->InitializationErrorString());
    auto bytes = m->SerializeAsString();
    lua_pushlstring(L, bytes.data(), bytes.size());
    return 1;
}
int Decode(lua_State* L) {
    auto m = Kept<Schemas>(L).Make(Text(L, 1));
    if (!m->ParsePartialFromString(Text(L, 2))) throw Fault("these bytes are no '" + m->GetDescriptor()->full_name() + "'");
    if (!m->IsInitialized()) throw Fault("missing in '" + m->GetDescriptor()->full_name() + "': " + m->InitializationErrorString());
    Read(L, *m);
    return 1;
}

// A Lua error must not jump over live messages, and an exception that reaches Lua would lose its text.
template<int (*F)(lua_State*)> int Guarded(lua_State* L) {
    try {
        return F(L);
    } catch (const Fault& e) {
        lua_pushfstring(L, "pb: %s", e.what());
    }
    return lua_error(L);
}

}

int OpenProtocolBuffers(lua_State* L) {
    proto::SetLogHandler(nullptr);  // what matters is raised as an error
    lua_newtable(L);
    PushKept<Schemas>(L);
    const luaL_Reg functions[] = {{"load", Guarded<Load>}, {"encode", Guarded<Encode>}, {"decode", Guarded<Decode>}};
    for (auto& f : functions) {
        lua_pushvalue(L, -1);
        lua_pushcclosure(L, f.func, 1);
        lua_setfield(L, -3, f.name);
    }
    lua_pop(L, 1);
    return 1;
}

}
