#pragma once
#include "engine/lua/lua.h"
#include <span>

namespace engine {

// A table that native code reads in place, without keeping it alive.
class WeakLuaTable {
public:
    WeakLuaTable() = default;
    explicit WeakLuaTable(const LuaTable& table);

    const void* address() const;  // none once the table has been collected, or its state closed
    // Its array part from index 0 on, as the virtual machine stores it. Any script that runs may move or free it.
    std::span<uint64_t> slots() const;

private:
    LuaTable holder_;  // has the table as its one weak value
};

}
