#pragma once
#include <map>
#include <memory>
#include <string>

// Named switches; false for a name that isn't there.
class BConfig {
public:
    static std::shared_ptr<BConfig> Instance();
    bool operator[](const std::string& name) const { return GetConfig(name); }
    bool GetConfig(const std::string& name) const;

    std::map<std::string, bool> cDic = {{"IsSMCombineOn", true}, {"IsOfflineOn", true}};
};

struct ConfigUti {
    static void CheckDir(const std::string& path);  // makes the folder that a file belongs into
};

template<class K1, class K2, class V> class MultiKeyDictionary {
public:
    std::map<K2, V>& operator[](const K1& k1) { return all[k1]; }
    bool ContainsKey(const K1& k1, const K2& k2) const {
        auto found = all.find(k1);
        return found != all.end() && found->second.contains(k2);
    }

private:
    std::map<K1, std::map<K2, V>> all;
};
