#pragma once

#include "engine/core/list.h"

#include <map>
#include <memory>
#include <optional>
#include <string>

// Two tables that are built into the app. They never change once loaded, so any thread may look things up.
namespace Dravo::Common {
using engine::List;

// "bconfig": values that differ from package to package, such as how its bundles are scrambled.
class ResKey {
public:
    struct KeyValuePair {
        std::string key, value;
    };
    List<KeyValuePair> keys;

    static std::shared_ptr<const ResKey> Instance();               // none: there is no such table
    std::optional<std::string> Get(const std::string& key) const;  // of the first pair with that key
    std::string GetBytes(const std::string& key) const { return Get(key).value_or(""); }
    bool GetB(const std::string& key) const { return Get(key) == "1"; }
    int GetInt(const std::string& key) const;  // 0 for none

    // Inverts every `offset`th of the first `len` bytes, from the first on; done twice it restores them.
    static void CalContent(std::string& content, size_t len, int offset);

private:
    std::map<std::string, std::string> configs;
};

// "garbleABPath": under which names the package stores its files.
class ABPathKey {
public:
    struct KeyValuePair {
        std::string key, value;
    };
    List<KeyValuePair> keys;
    int singleEcryptWorker = 1;  // step of the byte inversion of single-encrypt bundles

    static inline const std::string luaStr = "luascript";
    static std::shared_ptr<const ABPathKey> Instance();
    std::optional<std::string> Get(const std::string& key) const;
    int GetInt(const std::string& key) const;
    static std::string GarbleABPathLogName();

private:
    std::map<std::string, std::string> configs;
};

}
